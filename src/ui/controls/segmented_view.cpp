/*
 * Draws and drives a row of exclusive buttons joined into one control. The buttons share one
 * parent, which is what makes Qt release the old one when another is pressed. Clicks and arrow
 * keys both end in SelectedByUser, which OnCreate passes on as a dialog command. A selection made
 * in code goes through setChecked alone and sends no command.
 */
#include "ui/controls/segmented_view.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QPainter>

#include "ui/native/control_impl.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"
#include "ui/native/pictures.h"
#include "ui/native/segmented_control.h"

namespace {

const FormView<JOVNS_NSSegmentedControl> s_formView;

class SegmentButton : public QAbstractButton {
 public:
  explicit SegmentButton(QWidget* parent) : QAbstractButton(parent) {
    setCheckable(true);
    setAutoExclusive(true);
    setFocusPolicy(Qt::NoFocus);
    setIconSize({16, 16});
    // Has Qt repaint the button when the mouse enters or leaves, which the lighter fill in
    // paintEvent relies on.
    setAttribute(Qt::WA_Hover);
    // The keyboard reaches the pressed one, and from there the others.
    connect(this, &QAbstractButton::toggled, this,
            [this](bool on) { setFocusPolicy(on ? Qt::TabFocus : Qt::NoFocus); });
  }

  QSize sizeHint() const override { return {34, 26}; }

 protected:
  // Left and right are left unhandled so that they reach the parent's keyPressEvent, which moves
  // the choice and reports it. QAbstractButton would otherwise deal with them itself.
  void keyPressEvent(QKeyEvent* event) override {
    if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right) return event->ignore();
    QAbstractButton::keyPressEvent(event);
  }

  void paintEvent(QPaintEvent*) override {
    const auto siblings =
        parent()->findChildren<QAbstractButton*>(QString(), Qt::FindDirectChildrenOnly);
    const bool first = siblings.front() == this;
    const bool last = siblings.back() == this;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);

    // The sides between two segments are drawn by the left one only.
    constexpr double kRadius = 4;
    // Inner sides are pushed 4 pixels past the widget, where the rounded corners are clipped off,
    // so only the row's outer ends look round. A middle segment 34 wide gets a shape from -4 to
    // 38, the first of several one from 0.5 to 38.
    QRectF shape =
        QRectF(rect()).adjusted(first ? 0.5 : -kRadius, 0.5, last ? -0.5 : kRadius, -0.5);
    QColor line = palette().color(QPalette::WindowText);
    line.setAlphaF(0.25f);
    QColor fill = palette().color(QPalette::Button);
    if (isChecked()) {
      fill = palette().color(QPalette::Highlight);
      fill.setAlphaF(0.3f);
    } else if (underMouse() || isDown()) {
      fill = fill.lighter(108);
    }
    painter.setPen(hasFocus() ? palette().color(QPalette::Highlight) : line);
    painter.setBrush(fill);
    painter.drawRoundedRect(shape, kRadius, kRadius);
    if (!last)
      painter.drawLine(QPointF(width() - 0.5, 0.5), QPointF(width() - 0.5, height() - 0.5));

    QRect picture({}, iconSize());
    picture.moveCenter(rect().center());
    icon().paint(&painter, picture, Qt::AlignCenter, isEnabled() ? QIcon::Normal : QIcon::Disabled);
  }
};

}  // namespace

JOVNS_NSSegmentedControl::JOVNS_NSSegmentedControl(QWidget* parent) : QWidget(parent) {
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(0, 0, 0, 0);
  row->setSpacing(0);
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

QAbstractButton* JOVNS_NSSegmentedControl::AddSegment() {
  auto* segment = new SegmentButton(this);
  // Tested before the append, so the first segment starts out pressed and the later ones don't.
  segment->setChecked(m_Segments.isEmpty());
  m_Segments.append(segment);
  layout()->addWidget(segment);
  connect(segment, &QAbstractButton::clicked, this, &JOVNS_NSSegmentedControl::SelectedByUser);
  return segment;
}

// A step past either end finds no segment, and the key goes on to QWidget. setChecked emits no
// clicked, so the signal is sent by hand here.
void JOVNS_NSSegmentedControl::keyPressEvent(QKeyEvent* event) {
  const int step = event->key() == Qt::Key_Left ? -1 : event->key() == Qt::Key_Right ? 1 : 0;
  QAbstractButton* next = step ? Segment(Selected() + step) : nullptr;
  if (!next) return QWidget::keyPressEvent(event);
  next->setChecked(true);
  next->setFocus();
  Q_EMIT SelectedByUser();
}

int JOVNS_NSSegmentedControl::Selected() const {
  for (int i = 0; i < m_Segments.size(); ++i)
    if (m_Segments[i]->isChecked()) return i;
  return 0;
}

void JOV_ControlSegmentedView::OnCreate() {
  if (auto* view = NativeView<JOVNS_NSSegmentedControl>(*this))
    QObject::connect(view, &JOVNS_NSSegmentedControl::SelectedByUser, GetImpl(),
                     [this, view] { JOVNS_Dialog_Impl::Command(view, GetId()); });
}

// A segment that isn't there yet is added at the end whatever its number, so new ones must be set
// in the order 0, 1, 2. The buttons show no words, so the tool tip serves as the accessible name
// too.
void JOV_ControlSegmentedView::SetSegmentImage(long segment, const char* image,
                                               const JOV_String& toolTip) {
  auto* view = NativeView<JOVNS_NSSegmentedControl>(*this);
  if (!view || segment < 0) return;
  QAbstractButton* button = view->Segment(int(segment));
  if (!button) button = view->AddSegment();
  button->setIcon(GetPicture(image));
  button->setToolTip(ToQString(toolTip));
  button->setAccessibleName(ToQString(toolTip));
}

long JOV_ControlSegmentedView::GetSelectedSegment() const {
  const auto* view = NativeView<JOVNS_NSSegmentedControl>(*this);
  return view ? view->Selected() : 0;
}

void JOV_ControlSegmentedView::SetSelectedSegment(long segment) {
  auto* view = NativeView<JOVNS_NSSegmentedControl>(*this);
  if (QAbstractButton* button = view ? view->Segment(int(segment)) : nullptr)
    button->setChecked(true);
}
