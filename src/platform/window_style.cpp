/*
 * Draws the controls of windows in a flat look with the colours of each option's palette, and
 * leaves the rest to Fusion. Qt calls the methods of WindowStyle; the three draw methods choose a
 * function by element, and these build on DrawBox(), DrawLines() and Mix(). Sizes and places come
 * from pixelMetric(), sizeFromContents() and the two rectangle methods, which must agree with what
 * is drawn. The drawing functions keep nothing between calls, except for a timer that a busy
 * progress bar's widget owns. What depends on the pointer or the keyboard is refreshed by the
 * event filter and the connection that polish() installs on the application.
 */
#include "platform/window_style.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialogButtonBox>
#include <QGroupBox>
#include <QLineEdit>
#include <QPainter>
#include <QPointer>
#include <QScrollArea>
#include <QStyleOption>
#include <QTime>
#include <QTimer>
#include <QTreeView>
#include <QWidget>

namespace platform {
namespace {

constexpr qreal kRadius = 4;
constexpr int kControlHeight = 26;
constexpr int kButtonPadding = 9;  // beside its words
constexpr int kRowHeight = 24;     // of lists
constexpr int kCellPadding = 6;
constexpr int kBarThickness = 6;

// A share of 0 gives `a`, 1 gives `b`: from 200 to 100 with 0.3 is 170. The result is opaque,
// whatever the alpha of the two.
QColor Mix(const QColor& a, const QColor& b, qreal share) {
  const auto mix = [share](int from, int to) { return qRound(from + (to - from) * share); };
  return QColor(mix(a.red(), b.red()), mix(a.green(), b.green()), mix(a.blue(), b.blue()));
}

QColor Accent(const QStyleOption& option) { return option.palette.color(QPalette::Highlight); }

/// A line or groove that stands out from the window by this much.
QColor Line(const QStyleOption& option, qreal share) {
  // Mixing towards the text colour makes the line darker in a light window and lighter in a dark
  // one. A disabled control gets half the share: 0.28 becomes 0.14.
  return Mix(option.palette.color(QPalette::Window), option.palette.color(QPalette::WindowText),
             option.state & QStyle::State_Enabled ? share : share / 2);
}

/// The outline runs just inside the rectangle, sharp at every density.
void DrawBox(QPainter* painter, const QRectF& rect, qreal radius, const QBrush& fill,
             const QColor& outline = Qt::transparent, qreal width = 1) {
  painter->save();
  painter->setRenderHint(QPainter::Antialiasing);
  painter->setBrush(fill);
  painter->setPen(outline.alpha() ? QPen(outline, width) : QPen(Qt::NoPen));
  // A pen is centred on its path, so half of it would fall outside. With width 1 the path of a box
  // from 0 to 26 runs from 0.5 to 25.5, and the line covers whole pixels. Without an outline the
  // fill takes the whole rectangle.
  const qreal inset = outline.alpha() ? width / 2 : 0;
  painter->drawRoundedRect(rect.adjusted(inset, inset, -inset, -inset), radius, radius);
  painter->restore();
}

void DrawLines(QPainter* painter, const QPolygonF& points, const QColor& color, qreal width) {
  painter->save();
  painter->setRenderHint(QPainter::Antialiasing);
  painter->setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter->drawPolyline(points);
  painter->restore();
}

void DrawArrow(QPainter* painter, const QStyleOption& option, QStyle::PrimitiveElement element) {
  // QRect::center() would round to whole pixels: for 16 by 16 it gives 7, 7 and not 8, 8.
  const QPointF c = QRectF(option.rect).center();
  const qreal r = std::min({option.rect.width() / 2.0, option.rect.height() / 2.0, 3.5});
  // Points down, as y grows downwards; the other directions are turned from it. A small rectangle
  // makes it smaller than its usual half width of 3.5.
  QPolygonF arrow{{-r, -r / 2}, {0, r / 2}, {r, -r / 2}};
  // The turn, though added later, applies to the points first, so the arrow turns about its own
  // middle and is then moved into place.
  QTransform place = QTransform::fromTranslate(c.x(), c.y());
  if (element == QStyle::PE_IndicatorArrowUp) place.rotate(180);
  if (element == QStyle::PE_IndicatorArrowLeft) place.rotate(90);
  if (element == QStyle::PE_IndicatorArrowRight) place.rotate(-90);
  // The group is named outright, so an arrow keeps its colour in a window that isn't active.
  const auto group = option.state & QStyle::State_Enabled ? QPalette::Active : QPalette::Disabled;
  const auto role =
      option.state & QStyle::State_Selected ? QPalette::HighlightedText : QPalette::ButtonText;
  DrawLines(painter, place.map(arrow), option.palette.color(group, role), 1.5);
}

bool IsPrimary(const QStyleOption* option) {
  // The cast gives null for the options of combo boxes and tool buttons, which DrawButton() also
  // draws; they are never primary. Nor is a disabled button, which thus loses its accent.
  const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
  if (!button || !(option->state & QStyle::State_Enabled)) return false;
  // A form gives `accent` to a main button that Return must not press.
  return button->features & QStyleOptionButton::DefaultButton ||
         (option->styleObject && option->styleObject->property("accent").toBool());
}

void DrawButton(QPainter* painter, const QStyleOption& option) {
  const bool enabled = option.state & QStyle::State_Enabled;
  const QColor text = option.palette.color(QPalette::ButtonText);
  QColor fill = option.palette.color(QPalette::Button);
  QColor outline = Line(option, 0.28);
  // Primary goes before checked, so a checked main button keeps the full accent and not the
  // mixture.
  if (IsPrimary(&option)) {
    fill = Accent(option);
    outline = Mix(fill, Qt::black, 0.1);
  } else if (option.state & QStyle::State_On) {
    fill = Mix(fill, Accent(option), 0.3);
    outline = enabled ? Accent(option) : outline;
  }
  // Pressed goes before hovered, as a button under the pointer is usually both. Mixing towards the
  // text colour works in light and dark palettes alike.
  if (option.state & QStyle::State_Sunken) {
    fill = Mix(fill, text, 0.14);
  } else if (enabled && option.state & QStyle::State_MouseOver) {
    fill = Mix(fill, text, 0.06);
  }
  DrawBox(painter, option.rect, kRadius, fill, outline);
  const auto byKeyboard = QStyle::State_HasFocus | QStyle::State_KeyboardFocusChange;
  // Both flags are needed: a button that got the focus from a click shows no ring.
  if ((option.state & byKeyboard) != byKeyboard) return;
  // An accent ring would vanish on the accent fill. It is drawn in the text's colour instead, 2
  // pixels further in, with the radius reduced by the same 2 so that the corners stay parallel.
  if (IsPrimary(&option)) {
    DrawBox(painter, QRectF(option.rect).adjusted(2, 2, -2, -2), kRadius - 2, Qt::NoBrush,
            option.palette.color(QPalette::HighlightedText), 1.5);
  } else {
    DrawBox(painter, option.rect, kRadius, Qt::NoBrush, Accent(option), 2);
  }
}

// Without `filled` only the outline is drawn, and what is already inside stays visible.
void DrawField(QPainter* painter, const QStyleOption& option, bool filled) {
  const bool focus = option.state & QStyle::State_HasFocus;
  DrawBox(painter, option.rect, kRadius,
          filled ? option.palette.brush(QPalette::Base) : QBrush(Qt::NoBrush),
          focus ? Accent(option) : Line(option, 0.28), focus ? 1.5 : 1);
}

/// The box of a check box or the circle of a radio button, filled when it is on.
void DrawMark(QPainter* painter, const QStyleOption& option, qreal radius) {
  const bool enabled = option.state & QStyle::State_Enabled;
  // A partly checked box counts as on and is filled too; DrawCheckBox() then gives it a dash
  // instead of a tick.
  const bool on = option.state & (QStyle::State_On | QStyle::State_NoChange);
  const QColor fill = !on       ? option.palette.color(QPalette::Base)
                      : enabled ? Accent(option)
                                : Line(option, 0.5);
  const bool hover = enabled && option.state & QStyle::State_MouseOver;
  const QColor outline = option.state & QStyle::State_Selected  // in a row of the same colour
                             ? option.palette.color(QPalette::HighlightedText)
                             : on ? fill : Line(option, hover ? 0.6 : 0.36);
  DrawBox(painter, option.rect, radius, fill, outline);
}

void DrawCheckBox(QPainter* painter, const QStyleOption& option) {
  DrawMark(painter, option, 3);
  const QRectF r = option.rect;
  // Takes fractions of the box, so the marks grow with it: in a box of 16 pixels, 0.25 and 0.5
  // mean 4 to the right of its corner and 8 below it.
  const auto at = [&](qreal x, qreal y) {
    return QPointF(r.x() + r.width() * x, r.y() + r.height() * y);
  };
  // From the active group, also when the box is disabled, so the mark doesn't take on the disabled
  // text colour.
  const QColor white = option.palette.color(QPalette::Active, QPalette::HighlightedText);
  if (option.state & QStyle::State_NoChange) {
    DrawLines(painter, {at(0.28, 0.5), at(0.72, 0.5)}, white, 1.8);
  } else if (option.state & QStyle::State_On) {
    DrawLines(painter, {at(0.25, 0.52), at(0.43, 0.7), at(0.76, 0.32)}, white, 1.8);
  }
}

void DrawRadioButton(QPainter* painter, const QStyleOption& option) {
  const QRectF r = option.rect;
  // Half the width as radius turns the box into a circle, provided that the rectangle is square;
  // pixelMetric() gives it 16 by 16.
  DrawMark(painter, option, r.width() / 2);
  if (!(option.state & QStyle::State_On)) return;
  // Leaves 0.36 of the width for the dot, about 5.8 of 16 pixels. The radius passed below is
  // larger than needed; Qt cuts it to half the side, which gives a circle.
  const qreal inset = r.width() * 0.32;
  DrawBox(painter, r.adjusted(inset, inset, -inset, -inset), r.width(),
          option.palette.color(QPalette::Active, QPalette::HighlightedText));
}

/// The middle of a rectangle, as thick as a bar.
QRectF Bar(const QRectF& rect, bool horizontal, qreal thickness) {
  // Taken off both sides: a height of 26 and a thickness of 6 give 10, and 6 pixels remain in the
  // middle. A rectangle thinner than the bar makes this negative, and the result is then larger
  // than the rectangle.
  const qreal inset = ((horizontal ? rect.height() : rect.width()) - thickness) / 2;
  return horizontal ? rect.adjusted(0, inset, 0, -inset) : rect.adjusted(inset, 0, -inset, 0);
}

/// Moves what is animated on, as long as it is shown.
void DrawAgainSoon(QWidget* widget) {
  // The timer is a child of the widget, found again by this name at the next painting. So a widget
  // has one at most, and it goes when the widget goes.
  const QString name = QStringLiteral("drawAgain");
  auto* timer = widget->findChild<QTimer*>(name, Qt::FindDirectChildrenOnly);
  if (!timer) {
    timer = new QTimer(widget);
    timer->setObjectName(name);
    timer->setSingleShot(true);
    QObject::connect(timer, &QTimer::timeout, widget, qOverload<>(&QWidget::update));
  }
  constexpr int kOneStep = 25;  // milliseconds
  // The timeout calls update(), the painting that follows comes back here, and so it goes on. A
  // hidden widget isn't painted, which ends the chain. A running timer isn't started anew, or
  // frequent paintings would keep putting off the next step.
  if (!timer->isActive()) timer->start(kOneStep);
}

void DrawProgress(QPainter* painter, const QStyleOptionProgressBar& option, QWidget* widget) {
  const QRectF bar = Bar(option.rect, true, kBarThickness);
  QRectF done = bar;
  // Zero when minimum and maximum are equal, Qt's sign for work of unknown length; that goes to
  // the other branch and is never a divisor.
  const qreal range = option.maximum - option.minimum;
  if (range > 0) {
    // Progress 30 from 0 to 120 fills a quarter, 50 of 200 pixels. A bar that has been reset has a
    // value below its minimum; the clamp makes that 0, and nothing is drawn.
    done.setWidth(bar.width() * std::clamp((option.progress - option.minimum) / range, 0.0, 1.0));
    if (option.direction == Qt::RightToLeft) done.moveRight(bar.right());
    if (done.width() <= 0) return;
    // At least as wide as thick, so that the rounded ends keep their shape at the first steps.
    done.setWidth(std::max<qreal>(done.width(), kBarThickness));
  } else {
    // A piece that runs through again and again.
    constexpr int kOneRun = 1600;  // milliseconds
    // Taken from the clock and not counted, so late or additional paintings don't change the
    // speed, and several bars run in step.
    const qreal run = (QTime::currentTime().msecsSinceStartOfDay() % kOneRun) / qreal(kOneRun);
    const qreal piece = bar.width() * 0.3;
    // Starts just outside the left end and leaves at the right. With a bar of 200 the piece is 60
    // wide; halfway through the run its left edge is at -60 + 260 * 0.5 = 70. The intersection
    // cuts off what is outside the bar.
    done = QRectF(bar.left() - piece + (bar.width() + piece) * run, bar.top(), piece, bar.height())
               .intersected(bar);
    // Without a widget there is nothing to repaint, and the piece stands still.
    if (widget) DrawAgainSoon(widget);
  }
  DrawBox(painter, done, kBarThickness / 2.0, Accent(option));
}

void DrawSlider(QPainter* painter, const QStyleOptionSlider& option, const QRectF& groove,
                const QRectF& handle) {
  const bool horizontal = option.orientation == Qt::Horizontal;
  const bool enabled = option.state & QStyle::State_Enabled;
  const QRectF bar = Bar(groove, horizontal, 4);
  DrawBox(painter, bar, 2, Line(option, 0.22));
  QRectF below = bar;  // the part from the least value to the handle
  if (horizontal) {
    // `upsideDown` means that the least value is at the right or at the bottom. Qt sets it for an
    // ordinary vertical slider, whose filled part therefore reaches from the handle down.
    option.upsideDown ? below.setLeft(handle.center().x()) : below.setRight(handle.center().x());
  } else {
    option.upsideDown ? below.setTop(handle.center().y()) : below.setBottom(handle.center().y());
  }
  if (enabled) DrawBox(painter, below, 2, Accent(option));
  // The knob has a fixed size and takes only its middle from the handle's rectangle, in which the
  // base style decides.
  QRectF knob(0, 0, 14, 14);
  knob.moveCenter(handle.center());
  const bool marked = option.state & (QStyle::State_HasFocus | QStyle::State_MouseOver) ||
                      option.activeSubControls & QStyle::SC_SliderHandle;
  DrawBox(painter, knob, 7,
          Mix(option.palette.color(QPalette::Button), Qt::white, enabled ? 0.5 : 0),
          enabled && marked ? Accent(option) : Line(option, 0.4), marked ? 1.5 : 1);
}

void DrawScrollBar(QPainter* painter, const QStyleOptionSlider& option, const QRectF& handle) {
  painter->fillRect(option.rect, option.palette.brush(QPalette::Window));
  // Nothing to scroll: only the background is painted, so the bar looks empty but keeps its place.
  if (option.minimum == option.maximum) return;
  // The handle grows from 6 to 8 pixels and gets a stronger colour while the pointer is on it, not
  // elsewhere on the bar.
  const bool used = option.activeSubControls & QStyle::SC_ScrollBarSlider &&
                    option.state & (QStyle::State_MouseOver | QStyle::State_Sunken);
  const QRectF bar = Bar(handle, option.orientation == Qt::Horizontal, used ? 8 : 6);
  DrawBox(painter, bar, 4, Line(option, used ? 0.5 : 0.34));
}

void DrawTab(QPainter* painter, const QStyleOptionTab& option) {
  const bool selected = option.state & QStyle::State_Selected;
  // Other tabs get no background or border here; a tab stands out only by its line.
  if (!selected && !(option.state & QStyle::State_MouseOver)) return;
  QRectF mark = option.rect;
  // The line is 2 pixels thick and lies on the side that faces the page: at the top for tabs below
  // the page, at the bottom for the usual ones above it, which the default handles.
  switch (option.shape) {
    case QTabBar::RoundedSouth:
    case QTabBar::TriangularSouth:
      mark.setBottom(mark.top() + 2);
      break;
    case QTabBar::RoundedWest:
    case QTabBar::TriangularWest:
      mark.setLeft(mark.right() - 2);
      break;
    case QTabBar::RoundedEast:
    case QTabBar::TriangularEast:
      mark.setRight(mark.left() + 2);
      break;
    default:
      mark.setTop(mark.bottom() - 2);
      break;
  }
  DrawBox(painter, mark, 1, selected ? Accent(option) : Line(option, 0.25));
}

/// Whether the keyboard is in the list, text or drawing with this frame.
bool HasKeyboard(const QWidget* frame) {
  // The focus may be on the frame itself or on something within it, such as the editor of a cell.
  // A null frame fails the cast and gives false.
  const QWidget* focus = QApplication::focusWidget();
  return focus && qobject_cast<const QAbstractScrollArea*>(frame) &&
         !qobject_cast<const QScrollArea*>(frame) &&  // which holds other controls
         (focus == frame || frame->isAncestorOf(focus));
}

// The colour of a frame depends on HasKeyboard(), which can change when a widget inside gains or
// loses the focus, so the nearest frame around it is repainted. A null `focus`, as when the
// program loses the keyboard, does nothing.
void UpdateFrameAround(QWidget* focus) {
  for (; focus; focus = focus->parentWidget())
    if (qobject_cast<QAbstractScrollArea*>(focus)) return focus->update();
}

/// Qt doesn't tell a button that the pointer has left it while a menu or a modal window was open,
/// so it would stay lit. It is told when the pointer turns up elsewhere.
class HoverEnder : public QObject {
 public:
  using QObject::QObject;

  bool eventFilter(QObject* watched, QEvent* event) override {
    // Installed on the application, this sees the events of all its objects, so it leaves early
    // for anything but a pointer entering a widget. It returns false throughout, and the event
    // goes on as usual.
    if (event->type() != QEvent::Enter || !watched->isWidgetType()) return false;
    // Entering the same button again must not put out its light. underMouse() reads the attribute
    // that is cleared here.
    if (m_pButton && m_pButton != watched && m_pButton->underMouse()) {
      m_pButton->setAttribute(Qt::WA_UnderMouse, false);
      m_pButton->update();
    }
    // Null when the pointer enters something other than a button; there is then nothing to put out
    // next time.
    m_pButton = qobject_cast<QAbstractButton*>(watched);
    return false;
  }

 private:
  // Becomes null by itself if the button is deleted before the pointer turns up elsewhere.
  QPointer<QWidget> m_pButton;
};

/// Below the title, which has its place above the frame.
void DrawGroupFrame(QPainter* painter, const QStyleOption& option, const QWidget* widget) {
  // With a font 20 pixels high the frame begins at 23, and its bottom stays. A box without a title
  // keeps the whole rectangle.
  QRect frame = option.rect;
  const auto* box = qobject_cast<const QGroupBox*>(widget);
  // Not from the top of the rectangle, which since Qt 6.8 is below the title itself.
  if (box && !box->title().isEmpty()) frame.setTop(std::max(option.fontMetrics.height(), 16) + 3);
  DrawBox(painter, frame, 6, Qt::NoBrush, Line(option, 0.16));
}

}  // namespace

int ChosenStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                           QStyleHintReturn* answer) const {
  // One click only selects a row, even where the desktop's setting would have it open.
  if (hint == SH_ItemView_ActivateItemOnSingleClick) return false;
  return QProxyStyle::styleHint(hint, option, widget, answer);
}

WindowStyle::WindowStyle() : ChosenStyle(QStringLiteral("Fusion")) {}

void WindowStyle::polish(QApplication* application) {
  QProxyStyle::polish(application);
  // The filter belongs to the style and is deleted with it, upon which Qt no longer calls it. The
  // connection below also ends with the style, its context object.
  application->installEventFilter(new HoverEnder(this));
  // Both sides need it: the frame left behind loses the accent, the new one gains it.
  connect(application, &QApplication::focusChanged, this, [](QWidget* before, QWidget* now) {
    UpdateFrameAround(before);
    UpdateFrameAround(now);
  });
}

// Qt polishes a widget after its constructor, in which a line edit has turned drops on, so turning
// them off here prevails. The line edits within combo and spin boxes come through here too.
void WindowStyle::polish(QWidget* view) {
  QProxyStyle::polish(view);
  // Words from another program would change a setting, and be deleted there.
  if (qobject_cast<QLineEdit*>(view)) view->setAcceptDrops(false);
}

void WindowStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option,
                                QPainter* painter, const QWidget* widget) const {
  switch (element) {
    case PE_PanelButtonCommand:
      return DrawButton(painter, *option);
    case PE_PanelButtonTool:
      // A tool button is flat until it is hovered, pressed or checked.
      if (option->state & (State_MouseOver | State_Sunken | State_On)) DrawButton(painter, *option);
      return;
    case PE_PanelLineEdit: {
      // A line edit without a frame, like the one in a spin box, gets only its background; the
      // control around it draws the outline.
      const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
      if (frame && frame->lineWidth > 0) return DrawField(painter, *option, true);
      return painter->fillRect(option->rect, option->palette.brush(QPalette::Base));
    }
    case PE_FrameLineEdit:
      return DrawField(painter, *option, false);
    case PE_IndicatorCheckBox:
      return DrawCheckBox(painter, *option);
    case PE_IndicatorRadioButton:
      return DrawRadioButton(painter, *option);
    case PE_IndicatorArrowUp:
    case PE_IndicatorArrowDown:
    case PE_IndicatorArrowLeft:
    case PE_IndicatorArrowRight:
      return DrawArrow(painter, *option, element);
    case PE_IndicatorBranch:
      // Rows without children get nothing, so a tree has no connecting lines. A closed branch
      // points in the direction of reading.
      if (option->state & State_Children)
        DrawArrow(painter, *option,
                  option->state & State_Open             ? PE_IndicatorArrowDown
                  : option->direction == Qt::RightToLeft ? PE_IndicatorArrowLeft
                                                         : PE_IndicatorArrowRight);
      return;
    case PE_IndicatorHeaderArrow:
      if (const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option))
        DrawArrow(painter, *option,
                  header->sortIndicator == QStyleOptionHeader::SortUp ? PE_IndicatorArrowUp
                                                                      : PE_IndicatorArrowDown);
      return;
    case PE_FrameFocusRect:
      // A focus that came from a click stays unmarked, as with buttons.
      if (option->state & State_KeyboardFocusChange)
        DrawBox(painter, QRectF(option->rect), kRadius, Qt::NoBrush, Accent(*option), 1.5);
      return;
    case PE_FrameGroupBox:
      return DrawGroupFrame(painter, *option, widget);
    case PE_FrameTabWidget:
      return DrawBox(painter, option->rect, kRadius, Qt::NoBrush, Line(*option, 0.16));
    case PE_Frame:
      if (HasKeyboard(widget))
        return DrawBox(painter, option->rect, 2, Qt::NoBrush, Accent(*option), 1.5);
      return DrawBox(painter, option->rect, 2, Qt::NoBrush, Line(*option, 0.28));
    default:
      return QProxyStyle::drawPrimitive(element, option, painter, widget);
  }
}

void WindowStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const {
  switch (element) {
    case CE_PushButtonLabel:
      // The words must stand out from the accent fill of DrawButton(), so both ask IsPrimary().
      // The option is constant, hence the copy with another text colour. A true answer also means
      // that the cast below can't give null.
      if (IsPrimary(option)) {
        QStyleOptionButton primary = *qstyleoption_cast<const QStyleOptionButton*>(option);
        primary.palette.setBrush(QPalette::ButtonText,
                                 primary.palette.brush(QPalette::HighlightedText));
        return QProxyStyle::drawControl(element, &primary, painter, widget);
      }
      break;
    case CE_ProgressBarGroove:
      // As thick as the part that DrawProgress() lays over it.
      return DrawBox(painter, Bar(option->rect, true, kBarThickness), kBarThickness / 2.0,
                     Line(*option, 0.16));
    case CE_ProgressBarContents:
      // The widget is constant here, but an animated bar needs it changeable for its timer and
      // update().
      if (const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option))
        return DrawProgress(painter, *bar, const_cast<QWidget*>(widget));
      break;
    case CE_TabBarTabShape:
      if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option))
        return DrawTab(painter, *tab);
      break;
    case CE_ShapedFrame:
      if (const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option)) {
        const bool horizontal = frame->frameShape == QFrame::HLine;
        if (horizontal || frame->frameShape == QFrame::VLine)
          return painter->fillRect(Bar(option->rect, horizontal, 1).toRect(), Line(*option, 0.14));
      }
      break;
    case CE_HeaderSection:
      painter->fillRect(option->rect, option->palette.brush(QPalette::Window));
      // Leaves the lowest row of pixels: with a height of 24 the top moves down by 23.
      return painter->fillRect(option->rect.adjusted(0, option->rect.height() - 1, 0, 0),
                               Line(*option, 0.2));
    default:
      break;
  }
  QProxyStyle::drawControl(element, option, painter, widget);
}

void WindowStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                     QPainter* painter, const QWidget* widget) const {
  // Asks this class's own method, so the scroll bar is drawn exactly where subControlRect() lets
  // it be clicked.
  const auto part = [&](SubControl which) {
    return subControlRect(control, option, which, widget);
  };
  if (control == CC_ComboBox) {
    const auto* list = qstyleoption_cast<const QStyleOptionComboBox*>(option);
    // One that can be typed into looks like a field, one that only opens a list like a button.
    if (list && list->editable) {
      DrawField(painter, *option, true);
    } else {
      DrawButton(painter, *option);
    }
    QStyleOption arrow = *option;
    arrow.rect = part(SC_ComboBoxArrow);
    arrow.state &= ~State_Selected;  // which a drop list is when it has the keyboard
    return DrawArrow(painter, arrow, PE_IndicatorArrowDown);
  }
  if (control == CC_SpinBox) {
    DrawField(painter, *option, true);
    // The arrows have no button behind them; DrawArrow() makes them fit the low rectangles.
    for (const auto& [button, direction] : {std::pair(SC_SpinBoxUp, PE_IndicatorArrowUp),
                                            std::pair(SC_SpinBoxDown, PE_IndicatorArrowDown)}) {
      QStyleOption arrow = *option;
      arrow.rect = part(button);
      DrawArrow(painter, arrow, direction);
    }
    return;
  }
  const auto* slider = qstyleoption_cast<const QStyleOptionSlider*>(option);
  if (slider && control == CC_ScrollBar)
    return DrawScrollBar(painter, *slider, part(SC_ScrollBarSlider));
  if (slider && control == CC_Slider) {
    // With the tick marks as its only part, the base style draws neither groove nor handle. They
    // come first, so that the knob lies over them.
    if (slider->subControls & SC_SliderTickmarks) {
      QStyleOptionSlider ticks = *slider;
      ticks.subControls = SC_SliderTickmarks;
      QProxyStyle::drawComplexControl(control, &ticks, painter, widget);
    }
    return DrawSlider(painter, *slider, part(SC_SliderGroove), part(SC_SliderHandle));
  }
  // A box's title is bold, like the headings of the forms that have no boxes.
  if (const auto* box = qstyleoption_cast<const QStyleOptionGroupBox*>(option)) {
    QFont font = painter->font();
    font.setBold(true);
    QStyleOptionGroupBox bold = *box;
    // The title's place is measured with the option's metrics but painted with the painter's font.
    // Both must be bold, or the wider letters might not fit.
    bold.fontMetrics = QFontMetrics(font);
    painter->save();
    painter->setFont(font);
    QProxyStyle::drawComplexControl(control, &bold, painter, widget);
    return painter->restore();
  }
  QProxyStyle::drawComplexControl(control, option, painter, widget);
}

QRect WindowStyle::subElementRect(SubElement element, const QStyleOption* option,
                                  const QWidget* widget) const {
  const QRect rect = QProxyStyle::subElementRect(element, option, widget);
  const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
  // The same condition under which drawPrimitive() draws a field with an outline; without one the
  // text keeps the whole width.
  const bool field = element == SE_LineEditContents && frame && frame->lineWidth > 0;
  return field ? rect.adjusted(3, 0, -3, 0) : rect;  // room between the text and the frame
}

// Scroll bars have no arrows at their ends.
QRect WindowStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option,
                                  SubControl part, const QWidget* widget) const {
  const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
  if (control != CC_ScrollBar || !bar)
    return QProxyStyle::subControlRect(control, option, part, widget);
  const bool horizontal = bar->orientation == Qt::Horizontal;
  const int length = horizontal ? bar->rect.width() : bar->rect.height();
  const int range = bar->maximum - bar->minimum;
  const int least = pixelMetric(PM_ScrollBarSliderMin, option, widget);
  const int handle =
      range > 0 ? std::clamp(int(qint64(length) * bar->pageStep / (qint64(range) + bar->pageStep)),
                             std::min(least, length), length)
                : length;
  // The handle travels over what it leaves free: in the example 300 - 90 = 210, so position 350 of
  // 700 starts it at 105. The pieces are then 0 to 105, 105 to 195 and 195 to 300, without a gap
  // or an overlap.
  const int start = sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition,
                                            length - handle, bar->upsideDown);
  const auto piece = [&](int from, int to) {
    const QRect rect = horizontal ? QRect(from, 0, to - from, bar->rect.height())
                                  : QRect(0, from, bar->rect.width(), to - from);
    // Pieces are counted from the bar's own corner, so they are moved to where the bar lies, and
    // mirrored when the direction is from right to left.
    return visualRect(bar->direction, bar->rect, rect.translated(bar->rect.topLeft()));
  };
  switch (part) {
    case SC_ScrollBarSlider:
      return piece(start, start + handle);
    case SC_ScrollBarSubPage:
      return piece(0, start);
    case SC_ScrollBarAddPage:
      return piece(start + handle, length);
    case SC_ScrollBarGroove:
      return bar->rect;
    default:
      // Empty for the arrows at the ends, so they can't be clicked either.
      return {};
  }
}

QSize WindowStyle::sizeFromContents(ContentsType type, const QStyleOption* option,
                                    const QSize& contents, const QWidget* widget) const {
  const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
  // expandedTo() takes the larger value in both directions, so the base style's size is never
  // reduced; the 0 leaves the width alone.
  if (type == CT_ItemViewItem || type == CT_HeaderSection) return size.expandedTo({0, kRowHeight});
  // Contents 80 pixels wide ask for at least 80 + 2 * 9 = 98. A button without words goes on to
  // the rule below and gets only the height.
  if (const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
      button && type == CT_PushButton && !button->text.isEmpty())
    return size.expandedTo({contents.width() + 2 * kButtonPadding, kControlHeight});
  const bool tall = type == CT_PushButton || type == CT_LineEdit || type == CT_ComboBox;
  return tall ? size.expandedTo({0, kControlHeight}) : size;
}

int WindowStyle::pixelMetric(PixelMetric metric, const QStyleOption* option,
                             const QWidget* widget) const {
  switch (metric) {
    case PM_ScrollBarExtent:
      // Leaves 3 pixels on both sides of the resting handle and 2 when it has grown to 8.
      return 12;
    case PM_TabBarTabShiftHorizontal:
    case PM_TabBarTabShiftVertical:
      // A selected tab isn't shifted against its neighbours; the line from DrawTab() marks it.
      return 0;
    case PM_ScrollBarSliderMin:
      // subControlRect() reads it as the least length of the handle.
      return 32;
    case PM_MenuDesktopFrameWidth:  // some desktops put what touches the screen's edge elsewhere
      return 3;
    case PM_HeaderMargin:
      return kCellPadding;
    case PM_FocusFrameHMargin:  // from which Qt takes the room beside the words of a row
      // Qt adds 1 to this for the margin of a cell's text, so the words line up with those of the
      // header, which has kCellPadding.
      if (qobject_cast<const QTreeView*>(widget)) return kCellPadding - 1;
      return QProxyStyle::pixelMetric(metric, option, widget);
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight:
      return 16;
    default:
      return QProxyStyle::pixelMetric(metric, option, widget);
  }
}

int WindowStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                           QStyleHintReturn* answer) const {
  // The second hint makes a combo box open a list below it rather than a menu over it.
  if (hint == SH_EtchDisabledText || hint == SH_ComboBox_Popup ||
      hint == SH_DialogButtonBox_ButtonsHaveIcons)
    return false;
  if (hint == SH_Menu_Scrollable) return true;  // the fonts would fill the screen with columns
  if (hint == SH_DialogButtonLayout) return QDialogButtonBox::GnomeLayout;  // "OK" is the last one
  // By way of ChosenStyle and not QProxyStyle, or its rule about single clicks would be lost.
  return ChosenStyle::styleHint(hint, option, widget, answer);
}

}  // namespace platform
