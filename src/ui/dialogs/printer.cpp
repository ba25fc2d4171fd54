#include "ui/dialogs/printer.h"

#include <QPageSetupDialog>
#include <QPointer>
#include <QPrinter>
#include <QPrinterInfo>

#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/printer_impl.h"

void JOVNS_Printer_Impl::ApplyTo(QPrinter& printer) const {
  if (!m_Layout.isValid()) return;
  if (!m_sPrinter.isEmpty()) printer.setPrinterName(m_sPrinter);
  printer.setPageLayout(m_Layout);
}

void JOVNS_Printer_Impl::TakeFrom(const QPrinter& printer) {
  m_Layout = printer.pageLayout();
  m_sPrinter = printer.printerName();
  m_nResolution = printer.resolution();
}

JOV_Printer::JOV_Printer() : m_pImpl(std::make_unique<JOVNS_Printer_Impl>()) {}

JOV_Printer::~JOV_Printer() = default;

void JOV_Printer::PageSetup(JOV_Dialog* owner) {
  QPrinter printer(QPrinter::HighResolution);
  m_pImpl->ApplyTo(printer);
  auto* view = owner ? NativeView<QWidget>(*owner) : nullptr;
  const QPointer<QPageSetupDialog> dialog =
      new QPageSetupDialog(&printer, view ? view->window() : nullptr);
  const bool accepted = dialog->exec() == QDialog::Accepted;
  delete dialog;
  if (!accepted) return;
  m_pImpl->TakeFrom(printer);
  Refresh();
}

bool JOV_Printer::LoadDefaultPrinter() {
  const QPrinterInfo info = QPrinterInfo::defaultPrinter();
  if (info.isNull()) return false;
  m_pImpl->TakeFrom(QPrinter(info, QPrinter::HighResolution));
  Refresh();
  return true;
}

void JOV_Printer::Refresh() {
  const QPageLayout& layout = m_pImpl->Layout();
  const QRectF paper = layout.fullRect(QPageLayout::Inch);
  if (paper.isEmpty()) return;
  const QRectF page = layout.paintRect(QPageLayout::Inch);
  m_Geometry.dResolutionX = m_Geometry.dResolutionY = m_pImpl->Resolution();
  m_Geometry.dWidth = paper.width();
  m_Geometry.dHeight = paper.height();
  m_Geometry.dMarginLeft = page.left() - paper.left();
  m_Geometry.dMarginTop = page.top() - paper.top();
  m_Geometry.dMarginRight = paper.right() - page.right();
  m_Geometry.dMarginBottom = paper.bottom() - page.bottom();
  m_Geometry.nOrientation = layout.orientation() == QPageLayout::Landscape ? kLandscape : kPortrait;
  m_strName = m_pImpl->PrinterName().toStdString();
}
