#pragma once

#include <QMarginsF>
#include <QPageLayout>
#include <QString>
#include <array>
#include <memory>
#include <optional>

class QPrinter;

/// What the user has chosen of a page. All else of it is the printer's.
struct PageChoice {
  QPageSize paper;  // null: each printer's own
  QPageLayout::Orientation orientation = QPageLayout::Portrait;
  /// In millimetres, in the order of QMarginsF, of the page as it is turned. Null: the printer's
  /// own.
  using Margins = std::array<std::optional<double>, 4>;
  Margins margins{};
};

/// The page of a JOV_Printer in Qt's terms. Qt's own default would be asked of the print service,
/// which can take a while, so a new one knows no page until it takes one.
class JOVNS_Printer_Impl {
 public:
  /// Lays the chosen page out for this printer, and has it print so.
  void FitTo(QPrinter& printer);
  /// The same for the printer that it was last laid out for.
  void ApplyTo(QPrinter& printer);
  void TakeFrom(const QPrinter& printer);

  const QPageLayout& Layout() const { return m_Layout; }
  const QString& PrinterName() const { return m_sPrinter; }
  int Resolution() const { return m_nResolution; }

  PageChoice m_Choice;
  /// From the print dialog until it is printed.
  std::shared_ptr<QPrinter> m_pJob;

 private:
  QPageLayout m_Layout;
  /// Of the sheet as it lies in the last printer, in millimetres. A file is printed one day too.
  QMarginsF m_BlankEdges{3.5, 3.5, 3.5, 3.5};
  QString m_sPrinter;
  int m_nResolution = 300;
};
