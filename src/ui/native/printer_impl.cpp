/*
 * Lays a page out for a printer from what the user has chosen and what the printer allows. FitTo
 * settles the paper, sets it and the orientation on the QPrinter, reads the resulting layout back
 * through TakeFrom, and then works out the margins in millimetres. ApplyTo names the printer
 * first, because FitTo asks that printer for its papers and edges.
 */
#include "ui/native/printer_impl.h"

#include <QPrinter>
#include <QPrinterInfo>

#include "ui/native/page_fields.h"

namespace {

bool IsBetween(const QSize& size, const QSize& least, const QSize& most) {
  return size.boundedTo(most) == size && size.expandedTo(least) == size;
}

/// Invalid unless this printer can print on it. One without a list, as a file, takes any.
QPageSize FindPaper(const QPrinterInfo& printer, const QPageSize& paper) {
  const QList<QPageSize> sizes = printer.supportedPageSizes();
  if (const qsizetype index = FindPaper(sizes, paper); index >= 0) return sizes[index];
  const bool isCustom =
      printer.supportsCustomPageSizes() &&
      IsBetween(paper.sizePoints(), printer.minimumPhysicalPageSize().sizePoints(),
                printer.maximumPhysicalPageSize().sizePoints());
  return sizes.isEmpty() || isCustom ? paper : QPageSize();
}

/// The edges of a sheet as the page lies on it (JOV_Printer::PrintSheet turns it).
QMarginsF Turn(const QMarginsF& edges, QPageLayout::Orientation orientation) {
  if (orientation == QPageLayout::Portrait) return edges;
  // The sheet's top becomes the page's left, so 1, 2, 3, 4 from left to bottom turn into 2, 3, 4,
  // 1.
  return {edges.top(), edges.right(), edges.bottom(), edges.left()};
}

}  // namespace

void JOVNS_Printer_Impl::FitTo(QPrinter& printer) {
  const QPrinterInfo info(printer);
  QPageSize paper = FindPaper(info, m_Choice.paper);
  if (!paper.isValid()) paper = info.defaultPageSize();
  if (!paper.isValid()) paper = m_Layout.pageSize();
  if (paper.isValid()) printer.setPageSize(paper);
  printer.setPageOrientation(m_Choice.orientation);
  TakeFrom(printer);
  QPageLayout sheet = m_Layout;
  sheet.setUnits(QPageLayout::Millimeter);
  // For a file the edges of the last real printer stay, or the 3.5 mm of the beginning.
  if (printer.outputFormat() == QPrinter::NativeFormat) m_BlankEdges = sheet.minimumMargins();
  const QMarginsF own = Turn(m_BlankEdges, m_Choice.orientation);
  const auto& [left, top, right, bottom] = m_Choice.margins;
  const QMarginsF margins(left.value_or(own.left()), top.value_or(own.top()),
                          right.value_or(own.right()), bottom.value_or(own.bottom()));
  // The operator | takes the larger of each pair: a chosen 2 mm becomes 4 where the printer can't
  // print nearer to the edge than 4.
  m_Layout = {m_Layout.pageSize(), m_Choice.orientation,
              margins | Turn(sheet.minimumMargins(), m_Choice.orientation),
              QPageLayout::Millimeter};
}

void JOVNS_Printer_Impl::ApplyTo(QPrinter& printer) {
  if (!m_sPrinter.isEmpty()) printer.setPrinterName(m_sPrinter);
  FitTo(printer);
}

void JOVNS_Printer_Impl::TakeFrom(const QPrinter& printer) {
  m_Layout = printer.pageLayout();
  m_Choice.orientation = m_Layout.orientation();
  m_sPrinter = printer.printerName();
  m_nResolution = printer.resolution();
}
