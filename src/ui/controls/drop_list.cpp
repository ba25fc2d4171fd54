/*
 * Runs a QComboBox as a list of choices, with a popup that fits its entries, items drawn by a
 * callback, and numbers chosen by typing. Custom drawing needs two things: the mark that AddString
 * puts on an item and the delegate that EnableCustomDraw installs. Setting the index from the
 * program doesn't make Qt emit activated; NumberKeys and PerformSelectionAction therefore emit it
 * themselves.
 */
#include "ui/controls/drop_list.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QScreen>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <algorithm>
#include <cmath>

#include "foundation/number_text.h"
#include "ui/native/control_impl.h"
#include "ui/native/form_loader.h"
#include "ui/native/icon_image.h"
#include "ui/native/item_painter.h"

namespace {

constexpr int kCustomDrawRole = Qt::UserRole + 1;

/// Open, a list is as wide as its entries, however narrow its button is.
class DropList : public QComboBox {
 public:
  using QComboBox::QComboBox;

  void showPopup() override {
    // A scroll bar takes its room from the entries, so its width is added as soon as there are
    // more of them than the popup shows at once.
    const int bar =
        count() > maxVisibleItems() ? view()->verticalScrollBar()->sizeHint().width() : 0;
    view()->setMinimumWidth(view()->sizeHintForColumn(modelColumn()) + bar);
    // Repeated at each opening without harm: Qt keeps an object only once among the filters.
    view()->window()->installEventFilter(this);
    QComboBox::showPopup();
  }

  /// Keeps the open list as far from the screen's right edge as a menu.
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::Show && watched == view()->window()) {
      QWidget& list = *view()->window();
      const int edge = list.screen()->availableGeometry().right() -
                       style()->pixelMetric(QStyle::PM_MenuDesktopFrameWidth, nullptr, this);
      // With the limit at 1900, a list that ends at 1915 moves 15 to the left; one that ends
      // before the limit stays.
      const int beyond = list.geometry().right() - edge;
      if (beyond > 0) list.move(list.x() - beyond, list.y());
    }
    return QComboBox::eventFilter(watched, event);
  }
};
const ViewClassRow s_formView({"QComboBox",
                               [](QWidget* parent) -> QWidget* { return new DropList(parent); }});

/// Draws the items of the program's own and leaves the others to the list's usual delegate.
class CustomDelegate : public QStyledItemDelegate {
 public:
  // Must be made while the view still has its former delegate, which it keeps for unmarked items
  // and for sizes. Qt doesn't delete a delegate that is replaced. A second EnableCustomDraw thus
  // wraps the first: the newer callback draws, and the larger of both least sizes holds.
  CustomDelegate(QAbstractItemView* view, JOV_DrawItemCallback draw, QSize least)
      : QStyledItemDelegate(view),
        m_pUsual(view->itemDelegate()),
        m_Draw(std::move(draw)),
        m_Least(least) {}

  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& index) const override {
    if (!index.data(kCustomDrawRole).toBool()) return m_pUsual->paint(painter, option, index);
    const bool selected = option.state & QStyle::State_Selected;
    // Comes before the callback, which draws on top of the highlight.
    if (selected) painter->fillRect(option.rect, option.palette.highlight());
    DrawItem(m_Draw, *painter, option.rect, index.row(), selected);
  }
  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    return m_pUsual->sizeHint(option, index).expandedTo(m_Least);
  }

 private:
  QAbstractItemDelegate* m_pUsual;
  JOV_DrawItemCallback m_Draw;
  QSize m_Least;
};

/// A number that is typed into a list of numbers means just that one. Qt would go on from the
/// current entry to the next that begins so: from 3 to 10 for a 1.
class NumberKeys : public QObject {
 public:
  NumberKeys(QComboBox* list, QObject* parent) : QObject(parent), m_pList(list) {
    list->installEventFilter(this);
  }

  // Watches the closed list and, once it has had the focus, the view of the open one. It takes a
  // key only if its text starts with a digit, point or comma and every entry reads as a number;
  // other keys go on to Qt.
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::FocusIn) {
      m_sTyped.clear();
      // Not earlier: it is made when it is asked for, and most lists are never opened.
      if (watched == m_pList) m_pList->view()->installEventFilter(this);
    }
    if (event->type() != QEvent::KeyPress) return false;
    std::string key = static_cast<QKeyEvent*>(event)->text().toStdString();
    if (key == ",") key = ".";
    // Keys without text, such as the arrows, give npos here and pass on too.
    if (key.find_first_of("0123456789.") != 0) return false;
    std::vector<double> numbers(size_t(m_pList->count()));
    for (size_t i = 0; i < numbers.size(); ++i)
      if (!TextToDoubleC(m_pList->itemText(int(i)).toStdString(), numbers[i])) return false;

    constexpr int kPauseMs = 1000;
    // A change of focus or a pause of over a second begins a new number. The entry current at that
    // moment is the one to fall back on.
    if (m_sTyped.empty() || m_LastKey.hasExpired(kPauseMs)) {
      m_sTyped.clear();
      m_nBefore = m_pList->currentIndex();
    }
    m_LastKey.start();
    m_sTyped += key;
    // As long as this stays NAN, which equals nothing, the search below finds no entry.
    double typed = NAN;
    TextToDoubleC(m_sTyped, typed);
    const auto meant = std::ranges::find(numbers, typed);
    // In a list of 1, 3 and 10 with 3 current, typing 1 gives row 0 and a 0 soon after makes it
    // 10, row 2. A 5 instead of the 0 makes 15, which isn't there, and returns to the 3 in row 1.
    const int row = meant == numbers.end() ? m_nBefore : int(meant - numbers.begin());
    // In the open list only the highlight moves, and nothing is picked yet. In the closed one the
    // entry is picked at once, and activated is sent only if the row changes.
    if (watched != m_pList) {
      m_pList->view()->setCurrentIndex(m_pList->model()->index(row, m_pList->modelColumn()));
    } else if (row != m_pList->currentIndex()) {
      m_pList->setCurrentIndex(row);
      Q_EMIT m_pList->activated(row);
    }
    // Keeps the key from Qt's own search, which would move the selection again.
    return true;
  }

 private:
  QComboBox* const m_pList;
  std::string m_sTyped;
  QElapsedTimer m_LastKey;
  int m_nBefore = -1;
};

}  // namespace

void JOV_ControlDropList::OnCreate() {
  if (auto* list = NativeView<QComboBox>(*this)) new NumberKeys(list, GetImpl());
}

long JOV_ControlDropList::AddString(const JOV_String& text, bool bCustomDraw) {
  auto* list = NativeView<QComboBox>(*this);
  if (!list) return -1;
  list->addItem(ToQString(text));
  if (bCustomDraw) list->setItemData(list->count() - 1, true, kCustomDrawRole);
  return list->count();
}

long JOV_ControlDropList::AddImageItem(const JOV_Image& image, const JOV_String& text) {
  auto* list = NativeView<QComboBox>(*this);
  if (!list) return -1;
  const QPixmap picture = QPixmap::fromImage(ToQImage(image));
  // All items share one icon size, so it only grows: from 16 by 16, a picture of 24 by 12 makes it
  // 24 by 16.
  list->setIconSize(list->iconSize().expandedTo(picture.size()));
  // The item's text stays empty, and so does GetCurText while it is current.
  list->addItem(QIcon(picture), QString());
  list->setItemData(list->count() - 1, ToQString(text), Qt::AccessibleTextRole);
  return list->count();
}

long JOV_ControlDropList::AddSeparator() {
  auto* list = NativeView<QComboBox>(*this);
  if (!list) return -1;
  list->insertSeparator(list->count());
  return list->count();
}

void JOV_ControlDropList::DeleteString(long index) {
  auto* list = NativeView<QComboBox>(*this);
  // Also covers DeleteLastString on an empty list, which passes -1.
  if (list && index >= 0) list->removeItem(int(index));
}

void JOV_ControlDropList::ResetContent() {
  if (auto* list = NativeView<QComboBox>(*this)) list->clear();
}

long JOV_ControlDropList::GetCount() const {
  const auto* list = NativeView<QComboBox>(*this);
  return list ? list->count() : 0;
}

void JOV_ControlDropList::SetCurSel(long index) {
  if (auto* list = NativeView<QComboBox>(*this)) list->setCurrentIndex(int(index));
}

long JOV_ControlDropList::GetCurSel() const {
  const auto* list = NativeView<QComboBox>(*this);
  return list ? list->currentIndex() : -1;
}

JOV_String JOV_ControlDropList::GetCurText() const {
  const auto* list = NativeView<QComboBox>(*this);
  return list ? list->currentText().toStdString() : std::string();
}

void JOV_ControlDropList::EnableCustomDraw(JOV_DrawItemCallback draw, long width, long height) {
  auto* list = NativeView<QComboBox>(*this);
  if (!list) return;
  list->view()->setItemDelegate(
      new CustomDelegate(list->view(), std::move(draw), {int(width), int(height)}));
}

void JOV_ControlDropList::PerformSelectionAction() {
  // Sent even when nothing is selected, with -1 then.
  if (auto* list = NativeView<QComboBox>(*this)) Q_EMIT list->activated(list->currentIndex());
}
