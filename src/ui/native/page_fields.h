#pragma once

#include <QObject>
#include <QPageSize>

#include "ui/native/printer_impl.h"

class QWidget;

/// The place of a paper in a list, or of one that is as large. -1 if there is none.
qsizetype FindPaper(const QList<QPageSize>& sizes, const QPageSize& paper);

/// Qt's fields for a page, in Page Setup and in a printer's Properties. They begin with the queue's
/// usual paper, and Qt raises margins for one paper, keeps them for the next, and drops a page
/// whose margins it has rounded itself. So they only show a page here, and what the user changes in
/// them is read; nothing that Qt does with them counts.
class PageFields {
 public:
  PageFields(const QWidget& window, QPrinter& printer, const JOVNS_Printer_Impl& page)
      : m_window(window), m_printer(printer), m_page(page) {}

  void Show(bool bMillimeters);
  /// The page's, with what was changed since then.
  PageChoice Read();

 private:
  QPageLayout::Unit GetUnit() const;
  bool IsLandscape() const;
  QPageSize GetPaper() const;
  double GetMillimetres() const;  // in one of the unit
  void FollowMargins();
  void ShowMargins();

  const QWidget& m_window;
  QPrinter& m_printer;
  JOVNS_Printer_Impl m_page;
  QPageSize m_shownPaper, m_chosenPaper;  // at first
  bool m_bTyping = false;                 // a margin, that isn't in use yet
  bool m_bShowing = false;
  QObject m_context;  // of what follows the fields
};
