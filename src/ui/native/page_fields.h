#pragma once

#include <QPageSize>

#include "ui/native/printer_impl.h"

class QWidget;

/// The place of a paper in a list, or of one that is as large. -1 if there is none.
qsizetype FindPaper(const QList<QPageSize>& sizes, const QPageSize& paper);

/// Qt's fields for a page, in Page Setup and in a printer's Properties. They begin with the queue's
/// usual paper, and Qt drops a page whose margins it has rounded itself. So they only show a page
/// here, and what the user changes in them is read; nothing that Qt does with them counts.
class PageFields {
 public:
  explicit PageFields(const QWidget& window) : m_window(window) {}

  void Show(const QPageLayout& page);
  /// What was changed since then.
  void Read(PageChoice& choice) const;

 private:
  QPageLayout::Unit GetUnit() const;
  bool IsLandscape() const;
  QPageSize GetPaper() const;
  double GetMillimetres() const;  // in one of the unit
  PageChoice::Margins GetMargins() const;

  const QWidget& m_window;
  QPageSize m_shownPaper;
  PageChoice::Margins m_shownMargins{};
};
