#include "ui/dialogs/printer.h"

#include <QBuffer>
#include <QComboBox>
#include <QDir>
#include <QLineEdit>
#include <QPageSetupDialog>
#include <QPainter>
#include <QPdfWriter>
#include <QPointer>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QPrinterInfo>
#include <QVBoxLayout>

#include <cups/cups.h>

#include "graphics/gfx_context2d.h"
#include "platform/file_replace.h"
#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/icon_image.h"
#include "ui/native/printer_impl.h"

namespace {

constexpr int kResolution = 600;
/// The property in which Qt's print dialog keeps them: names and values in turn.
constexpr auto kCupsOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00);

bool PaintStrips(QPainter& painter, const QPrinter& printer, double unitsPerInch,
                 const std::function<void(JOV_GfxContext2d&)>& draw) {
  constexpr long kStripPixels = 1 << 22;
  const QSize sheet = printer.pageLayout().fullRectPixels(kResolution).size();
  if (sheet.isEmpty()) return false;
  const QImage::Format format =
      printer.colorMode() == QPrinter::GrayScale ? QImage::Format_Grayscale8 : QImage::Format_RGB32;
  painter.setRenderHint(QPainter::LosslessImageRendering);  // JPEG would blur the marks
  const long height = std::max(kStripPixels / sheet.width(), 1L);
  // Some rows more, under the next strip, so that no seam shows on screens with far fewer rows.
  constexpr long kOverlap = 16;
  JOV_GfxContext2d strip;
  for (long top = 0; top < sheet.height(); top += height) {
    if (!strip.Create(sheet.width(), std::min(height + kOverlap, sheet.height() - top)))
      return false;
    strip.Erase(0xFFFFFF);
    strip.Save();
    strip.Translate(0, double(-top));
    strip.Zoom(kResolution / unitsPerInch, kResolution / unitsPerInch);
    strip.SetZoomFactor(kResolution / unitsPerInch);
    draw(strip);
    strip.Restore();
    painter.drawImage(QPoint(0, int(top)), ShareQImage(strip).convertToFormat(format));
  }
  return true;
}

}  // namespace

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

void JOV_Printer::PageSetup(JOV_Dialog* owner, bool bMillimeters) {
  QPrinter printer(QPrinter::HighResolution);
  m_pImpl->ApplyTo(printer);
  auto* view = owner ? NativeView<QWidget>(*owner) : nullptr;
  const QPointer<QWidget> behind = view ? view->window() : nullptr;
  const QPointer<QPageSetupDialog> dialog = new QPageSetupDialog(&printer, behind);
  const auto unit = bMillimeters ? QPageLayout::Millimeter : QPageLayout::Inch;
  if (auto* units = dialog->findChild<QComboBox*>(u"unitCombo"_qs)) {
    units->setCurrentIndex(units->findData(QVariant::fromValue(unit)));
    Q_EMIT units->activated(units->currentIndex());  // or the fields keep the unit that they had
  }
  const bool accepted = dialog->exec() == QDialog::Accepted;
  delete dialog;
  GiveKeysTo(behind);
  if (!accepted) return;
  m_pImpl->TakeFrom(printer);
  Refresh();
}

bool JOV_Printer::RunPrintDialog(JOV_Dialog* owner, const JOV_String& jobName,
                                 JOV_Dialog& options) {
  const auto printer = std::make_shared<QPrinter>(QPrinter::HighResolution);
  m_pImpl->ApplyTo(*printer);
  // Qt suggests a file by this name, but cuts off all behind its last dot.
  const QString file = QString::fromStdString(jobName.Std()).replace(u'/', u'-') + u".pdf"_qs;
  printer->setDocName(file);
  auto* view = owner ? NativeView<QWidget>(*owner) : nullptr;
  const QPointer<QWidget> behind = view ? view->window() : nullptr;
  const QPointer<QPrintDialog> dialog = new QPrintDialog(printer.get(), behind);
  dialog->setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize);
  // Except under X11, the dialog suggests a folder where it asks for a file.
  if (auto* field = dialog->findChild<QLineEdit*>(u"filename"_qs);
      field && !field->text().endsWith(u".pdf"))
    field->setText(QDir(field->text()).filePath(file));
  printer->setDocName(QString::fromStdString(jobName.Std()));
  // Above the buttons: the dialog's own tabs are folded away, and nobody would find the marks.
  QWidget* pane = NativeView<QWidget>(options);
  if (auto* column = qobject_cast<QVBoxLayout*>(dialog->layout()))
    column->insertWidget(column->count() - 1, pane);
  else
    dialog->setOptionTabs({pane});
  pane->show();
  const bool accepted = dialog->exec() == QDialog::Accepted;
  if (dialog) pane->setParent(nullptr);
  delete dialog;
  GiveKeysTo(behind);
  if (!accepted) return false;
  m_pImpl->TakeFrom(*printer);
  m_pImpl->m_pJob = printer;
  Refresh();
  return true;
}

bool JOV_Printer::PrintSheet(double unitsPerInch,
                             const std::function<void(JOV_GfxContext2d&)>& draw,
                             JOV_String& refusal) {
  const std::shared_ptr<QPrinter> printer = std::exchange(m_pImpl->m_pJob, nullptr);
  if (!printer) return false;
  printer->setFullPage(true);
  printer->setResolution(kResolution);
  const auto paint = [&](QPainter& painter) {
    return PaintStrips(painter, *printer, unitsPerInch, draw);
  };
  if (printer->outputFileName().isEmpty()) {
    // A queue may fit to the page unless it is told not to, and the cut would miss the print.
    QPrintEngine& engine = *printer->printEngine();
    engine.setProperty(kCupsOptions, engine.property(kCupsOptions).toStringList()
                                         << u"print-scaling"_qs << u"none"_qs);
    QPainter painter;
    if (!painter.begin(printer.get()) || !paint(painter)) {
      printer->abort();
      return false;
    }
    if (!painter.end() || printer->printerState() == QPrinter::Error) return false;
    // Qt doesn't tell what the queue has said to the job.
    if (cupsLastError() <= IPP_STATUS_OK_CONFLICTING) return true;
    refusal = cupsLastErrorString();
    return false;
  }

  // Qt would write over the old file, and not notice a full disk.
  QBuffer bytes;
  bytes.open(QIODevice::WriteOnly);
  QPdfWriter pdf(&bytes);
  pdf.setTitle(printer->docName());
  pdf.setResolution(kResolution);
  const QPageLayout layout = printer->pageLayout();
  pdf.setPageLayout({layout.pageSize(), layout.orientation(), {}});
  QPainter painter;
  return painter.begin(&pdf) && paint(painter) && painter.end() &&
         platform::WriteWholeFile(QFile::encodeName(printer->outputFileName()).toStdString(),
                                  {bytes.data().constData(), size_t(bytes.size())});
}

bool JOV_Printer::LoadDefaultPrinter() {
  const QPrinterInfo info = QPrinterInfo::defaultPrinter();
  if (info.isNull()) return false;
  m_pImpl->TakeFrom(QPrinter(info, QPrinter::HighResolution));
  Refresh();
  return true;
}

void JOV_Printer::EnsurePaper() {
  if (m_pImpl->Layout().isValid() || LoadDefaultPrinter()) return;
  m_pImpl->TakeFrom(QPrinter(QPrinter::HighResolution));
  Refresh();
}

void JOV_Printer::Refresh() {
  const QPageLayout& layout = m_pImpl->Layout();
  const QRectF paper = layout.fullRect(QPageLayout::Inch);
  if (paper.isEmpty()) return;
  const QRectF page = layout.paintRect(QPageLayout::Inch);
  m_Geometry.dResolutionX = m_Geometry.dResolutionY = m_pImpl->Resolution();
  m_Geometry.sPaperName = layout.pageSize().name().toStdString();
  m_Geometry.dWidth = paper.width();
  m_Geometry.dHeight = paper.height();
  m_Geometry.dMarginLeft = page.left() - paper.left();
  m_Geometry.dMarginTop = page.top() - paper.top();
  m_Geometry.dMarginRight = paper.right() - page.right();
  m_Geometry.dMarginBottom = paper.bottom() - page.bottom();
  m_Geometry.nOrientation = layout.orientation() == QPageLayout::Landscape ? kLandscape : kPortrait;
  m_strName = m_pImpl->PrinterName().toStdString();
}
