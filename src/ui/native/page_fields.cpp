/*
 * Fills the fields of a page setup window from the chosen page and reads them back. Show sets
 * unit, orientation, paper and margins in this order and only then connects the signals, so that
 * its own changes don't count as the user's. After that, a margin that the user changes goes into
 * m_Choice in millimetres, while another unit, paper or orientation reads everything, fits the
 * page to the printer and shows the margins anew.
 */
#include "ui/native/page_fields.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLineEdit>
#include <QSignalBlocker>

namespace {

// The order is that of the margins in m_Choice and of the values in ShowMargins, which share the
// index.
constexpr const char* kMargins[] = {"leftMargin", "topMargin", "rightMargin", "bottomMargin"};

template <typename View = QDoubleSpinBox>
View& Find(const QWidget& window, const char* name) {
  // The window must have a view of this class and name, as the result is a reference.
  return *window.findChild<View*>(QLatin1StringView(name));
}

/// Also of what is still being typed.
double GetValue(const QWidget& window, const char* name) {
  auto& field = Find(window, name);
  field.interpretText();
  return field.value();
}

void SetSilently(QDoubleSpinBox& field, double value) {
  const QSignalBlocker blocker(field);
  field.setValue(value);
}

// A row without a paper gives an invalid size, so positions here are also rows of the list.
QList<QPageSize> GetSizes(const QComboBox& list) {
  QList<QPageSize> sizes;
  for (int i = 0; i < list.count(); ++i) sizes << list.itemData(i).value<QPageSize>();
  return sizes;
}

}  // namespace

qsizetype FindPaper(const QList<QPageSize>& sizes, const QPageSize& paper) {
  // A printer may have one size several times, as with and without borders.
  if (const qsizetype index = sizes.indexOf(paper); index >= 0) return index;
  // Passes over the row for custom measures, whose size is invalid.
  for (qsizetype i = 0; i < sizes.size(); ++i)
    if (sizes[i].isValid() && sizes[i].isEquivalentTo(paper)) return i;
  return -1;
}

void PageFields::Show(bool bMillimeters) {
  // Or 304.8 becomes 304 as soon as its point is typed.
  for (auto* field : m_window.findChildren<QDoubleSpinBox*>()) field->setKeyboardTracking(false);

  // A page always fills its sheet at its true size, or the cut would miss the print.
  Find<QWidget>(m_window, "pagesPerSheetButtonGroup").hide();

  auto& units = Find<QComboBox>(m_window, "unitCombo");
  const auto unit = bMillimeters ? QPageLayout::Millimeter : QPageLayout::Inch;
  units.setCurrentIndex(units.findData(QVariant::fromValue(unit)));
  Q_EMIT units.activated(units.currentIndex());  // or the fields keep the unit that they had

  m_page.FitTo(m_printer);
  const QPageLayout& page = m_page.Layout();
  const bool isLandscape = page.orientation() == QPageLayout::Landscape;
  Find<QAbstractButton>(m_window, isLandscape ? "landscape" : "portrait").click();
  auto& papers = Find<QComboBox>(m_window, "pageSizeCombo");
  const QList<QPageSize> sizes = GetSizes(papers);
  const qsizetype index = FindPaper(sizes, page.pageSize());
  const int custom = int(sizes.indexOf(QPageSize()));
  {
    // Both measures at once: Qt takes the nearest usual paper, also with one that is still the old.
    const QSizeF size = page.fullRect(GetUnit()).size();
    SetSilently(Find(m_window, "pageWidth"), size.width());
    SetSilently(Find(m_window, "pageHeight"), size.height());
    const QSignalBlocker blocker(papers);
    // Coming from no row, the next choice is a change even if that row was current before, so its
    // signal is sent.
    papers.setCurrentIndex(-1);
  }
  papers.setCurrentIndex(index >= 0 ? int(index) : custom);
  // What the fields give back can differ from the chosen paper, by rounding or by a row that is
  // merely equivalent. Read compares with this to tell whether the user has changed it.
  m_shownPaper = GetPaper();
  m_chosenPaper = m_page.m_Choice.paper;
  ShowMargins();
  FollowMargins();
}

void PageFields::FollowMargins() {
  for (size_t edge = 0; edge < 4; ++edge) {
    const QDoubleSpinBox& field = Find(m_window, kMargins[edge]);
    // Sent for typing only, not for values set by code. Without keyboard tracking the value
    // follows when the field loses the keys, and hasFocus is false by then.
    QObject::connect(field.findChild<QLineEdit*>(), &QLineEdit::textEdited, &m_context,
                     [this] { m_bTyping = true; });
    QObject::connect(&field, &QDoubleSpinBox::editingFinished, &m_context,
                     [this] { m_bTyping = false; });
    // Half an inch is kept as 12.7 mm, so a change of unit leaves the choice alone.
    QObject::connect(&field, &QDoubleSpinBox::valueChanged, &m_context, [=, this, &field] {
      // Arrows and the wheel need the keys, too. When Qt changes a field, another one has them.
      if (!m_bShowing && (m_bTyping || field.hasFocus()))
        m_page.m_Choice.margins[edge] = field.value() * GetMillimetres();
    });
  }
  const auto showAnew = [this] {
    m_page.m_Choice = Read();
    m_page.FitTo(m_printer);
    ShowMargins();
  };
  QObject::connect(&Find<QComboBox>(m_window, "unitCombo"), &QComboBox::activated, &m_context,
                   showAnew);
  QObject::connect(&Find<QComboBox>(m_window, "pageSizeCombo"), &QComboBox::currentIndexChanged,
                   &m_context, showAnew);
  for (const char* button : {"portrait", "landscape"})
    QObject::connect(&Find<QAbstractButton>(m_window, button), &QAbstractButton::clicked,
                     &m_context, showAnew);
}

void PageFields::ShowMargins() {
  const QMarginsF margins = m_page.Layout().margins(QPageLayout::Millimeter);
  const double values[] = {margins.left(), margins.top(), margins.right(), margins.bottom()};
  // The layout's margins may differ from those that were typed. The flag keeps them out of
  // m_Choice.
  m_bShowing = true;
  for (size_t edge = 0; edge < 4; ++edge) {
    auto& field = Find(m_window, kMargins[edge]);
    // Before the value, which a higher minimum would raise.
    field.setMinimum(0);
    field.setValue(values[edge] / GetMillimetres());
  }
  m_bShowing = false;
}

PageChoice PageFields::Read() {
  // This may send valueChanged, which stores a margin still being typed in m_Choice. The copy
  // below must come after it.
  for (const char* margin : kMargins) Find(m_window, margin).interpretText();
  PageChoice choice = m_page.m_Choice;
  const QPageSize paper = GetPaper();
  // An untouched paper stays exactly the one chosen, not its reading from the fields.
  choice.paper = paper == m_shownPaper ? m_chosenPaper : paper;
  choice.orientation = IsLandscape() ? QPageLayout::Landscape : QPageLayout::Portrait;
  return choice;
}

QPageLayout::Unit PageFields::GetUnit() const {
  return Find<QComboBox>(m_window, "unitCombo").currentData().value<QPageLayout::Unit>();
}

bool PageFields::IsLandscape() const {
  return Find<QAbstractButton>(m_window, "landscape").isChecked();
}

QPageSize PageFields::GetPaper() const {
  const auto listed = Find<QComboBox>(m_window, "pageSizeCombo").currentData().value<QPageSize>();
  if (listed.isValid()) return listed;
  const QSizeF size(GetValue(m_window, "pageWidth"), GetValue(m_window, "pageHeight"));
  // The fields show the sheet as it lies, while a paper is kept upright: 300 by 200 in landscape
  // becomes 200 by 300. An exact match keeps Qt from taking a usual paper of nearly this size.
  return QPageSize(IsLandscape() ? size.transposed() : size, QPageSize::Unit(GetUnit()), {},
                   QPageSize::ExactMatch);
}

// How many millimetres the current unit has: 100 inches are 2540 mm, so 25.4. Converting a hundred
// at once makes any rounding in it count a hundredth as much.
double PageFields::GetMillimetres() const {
  const QPageSize size(QSizeF(100, 100), QPageSize::Unit(GetUnit()), {}, QPageSize::ExactMatch);
  return size.size(QPageSize::Millimeter).width() / 100;
}
