#include "ui/dialogs/printer.h"

#include <QBuffer>
#include <QChildEvent>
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
#include <QScreen>
#include <QVBoxLayout>

#include <cups/cups.h>

#include "graphics/gfx_context2d.h"
#include "platform/file_replace.h"
#include "ui/dialog.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_body.h"
#include "ui/native/icon_image.h"
#include "ui/native/page_fields.h"
#include "ui/native/printer_impl.h"

namespace {

constexpr int kResolution = 600;
/// The property in which Qt's print dialog keeps them: names and values in turn.
constexpr auto kCupsOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00);

/// Shows the page in the window of a printer's Properties, which Qt makes for each printer anew,
/// and reads it where that is confirmed.
class PropertiesPage : public QObject {
 public:
  PropertiesPage(QPrintDialog& dialog, JOVNS_Printer_Impl& page, bool bMillimeters)
      : m_dialog(dialog), m_page(page), m_bMillimeters(bMillimeters) {
    dialog.installEventFilter(this);
  }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::ChildPolished) {
      auto* window = qobject_cast<QDialog*>(static_cast<QChildEvent*>(event)->child());
      if (window && window->findChild<QWidget*>(u"pageSizeCombo"_qs)) {
        window->installEventFilter(this);
        connect(window, &QDialog::accepted, this, [this] { m_page.m_Choice = m_fields->Read(); });
      }
    } else if (event->type() == QEvent::Show && watched != &m_dialog) {
      m_fields.emplace(static_cast<QWidget&>(*watched), *m_dialog.printer(), m_page)
          .Show(m_bMillimeters);
    }
    return false;
  }

  QPrintDialog& m_dialog;
  JOVNS_Printer_Impl& m_page;
  const bool m_bMillimeters;
  std::optional<PageFields> m_fields;
};

/// Draws the sheet as it lies, or turned by a quarter to the right, picture by picture. Some
/// viewers and printers make whole dots of the edges of each and stretch what is in it. So they
/// begin at whole inches, and are shown a little within their edges.
bool PaintStrips(QPainter& painter, const QPrinter& printer, const QSize& sheet, bool bTurned,
                 double unitsPerInch, const std::function<void(JOV_GfxContext2d&)>& draw) {
  constexpr int kWidth = 9 * kResolution, kHeight = kResolution;  // larger ones take longer
  if (sheet.isEmpty()) return false;
  const QImage::Format format =
      printer.colorMode() == QPrinter::GrayScale ? QImage::Format_Grayscale8 : QImage::Format_RGB32;
  painter.setRenderHint(QPainter::LosslessImageRendering);  // JPEG would blur the marks
  // Some dots more, under the next one, so that no seam shows on screens with far fewer rows.
  // They are whole dots at the usual resolutions, and so is all that is drawn: it goes on beyond
  // the sheet.
  constexpr int kOverlap = 100;
  const auto roundUp = [](int dots) { return (dots + kOverlap - 1) / kOverlap * kOverlap; };
  const QRect area(0, 0, roundUp(sheet.width()), roundUp(sheet.height()));
  constexpr double kWithin = 0.02;
  JOV_GfxContext2d strip;
  for (int left = 0; left < sheet.width(); left += kWidth)
    for (int top = 0; top < sheet.height(); top += kHeight) {
      const QRect place = QRect(left, top, kWidth + kOverlap, kHeight + kOverlap) & area;
      if (!strip.Create(place.width(), place.height())) return false;
      strip.Erase(0xFFFFFF);
      strip.Save();
      strip.Translate(bTurned ? sheet.width() - left : -left, -top);
      if (bTurned) strip.Rotate(90);
      strip.Zoom(kResolution / unitsPerInch, kResolution / unitsPerInch);
      strip.SetZoomFactor(kResolution / unitsPerInch);
      draw(strip);
      strip.Restore();
      painter.drawImage(QRectF(place).adjusted(kWithin, kWithin, -kWithin, -kWithin),
                        ShareQImage(strip).convertToFormat(format));
    }
  return true;
}

}  // namespace

JOV_Printer::JOV_Printer() : m_pImpl(std::make_unique<JOVNS_Printer_Impl>()) {}

JOV_Printer::~JOV_Printer() = default;

void JOV_Printer::PageSetup(JOV_Dialog* owner, bool bMillimeters) {
  QPrinter printer(QPrinter::HighResolution);
  JOVNS_Printer_Impl page = *m_pImpl;
  page.ApplyTo(printer);
  auto* view = owner ? NativeView<QWidget>(*owner) : nullptr;
  const QPointer<QWidget> behind = view ? view->window() : nullptr;
  const QPointer<QPageSetupDialog> dialog = new QPageSetupDialog(&printer, behind);
  PageFields fields(*dialog, printer, page);
  fields.Show(bMillimeters);
  const bool accepted = dialog->exec() == QDialog::Accepted;
  if (accepted) page.m_Choice = fields.Read();
  delete dialog;
  GiveKeysTo(behind);
  if (!accepted) return;
  page.FitTo(printer);
  *m_pImpl = page;
  Refresh();
}

bool JOV_Printer::RunPrintDialog(JOV_Dialog* owner, const JOV_String& jobName, JOV_Dialog& options,
                                 bool bMillimeters) {
  const auto printer = std::make_shared<QPrinter>(QPrinter::HighResolution);
  JOVNS_Printer_Impl page = *m_pImpl;
  page.ApplyTo(*printer);
  // Qt suggests a file by this name, but cuts off all behind its last dot.
  const QString file = QString::fromStdString(jobName.Std()).replace(u'/', u'-') + u".pdf"_qs;
  printer->setDocName(file);
  auto* view = owner ? NativeView<QWidget>(*owner) : nullptr;
  const QPointer<QWidget> behind = view ? view->window() : nullptr;
  const QPointer<QPrintDialog> dialog = new QPrintDialog(printer.get(), behind);
  dialog->setOptions(QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintShowPageSize);
  // A job is one sheet. Qt would show these again, but not in something that is hidden.
  auto* useless = new QWidget(dialog);
  useless->hide();
  for (const char* name : {"gbPrintRange", "reverse"})
    if (auto* view = dialog->findChild<QWidget*>(QLatin1StringView(name))) view->setParent(useless);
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
  // On a small screen with large letters its buttons would go below that when its tabs are
  // unfolded.
  constexpr int kUnfoldedHeight = 600;
  if (dialog->screen()->availableGeometry().height() < kUnfoldedHeight) FormBody::AddTo(dialog);
  for (const QLineEdit* field : dialog->findChildren<QLineEdit*>()) TieSuggestions(*field);
  const PropertiesPage properties(*dialog, page, bMillimeters);
  const bool accepted = dialog->exec() == QDialog::Accepted;
  if (dialog) pane->setParent(nullptr);
  delete dialog;
  GiveKeysTo(behind);
  if (!accepted) return false;
  page.FitTo(*printer);  // which has the queue's usual paper now
  page.m_pJob = printer;
  *m_pImpl = page;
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
  const QPageLayout layout = printer->pageLayout();
  const auto paint = [&](QPainter& painter, const QPageLayout& page) {
    return PaintStrips(painter, *printer, page.fullRectPixels(kResolution).size(),
                       page.orientation() != layout.orientation(), unitsPerInch, draw);
  };
  if (printer->outputFileName().isEmpty()) {
    // A queue may fit to the page unless it is told not to, and the cut would miss the print.
    QPrintEngine& engine = *printer->printEngine();
    engine.setProperty(kCupsOptions, engine.property(kCupsOptions).toStringList()
                                         << u"print-scaling"_qs << u"none"_qs);
    // Drivers turn a page either way. So it goes out as the paper lies in the printer, and it is
    // known which edges stay blank. Turned the other way it would lie on the mat upside down, and
    // be cut beside the print.
    printer->setPageOrientation(QPageLayout::Portrait);
    QPainter painter;
    if (!painter.begin(printer.get()) || !paint(painter, printer->pageLayout())) {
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
  pdf.setPageLayout({layout.pageSize(), layout.orientation(), {}});
  QPainter painter;
  return painter.begin(&pdf) && paint(painter, layout) && painter.end() &&
         platform::WriteWholeFile(QFile::encodeName(printer->outputFileName()).toStdString(),
                                  {bytes.data().constData(), size_t(bytes.size())});
}

bool JOV_Printer::LoadDefaultPrinter() {
  const QPrinterInfo info = QPrinterInfo::defaultPrinter();
  if (info.isNull()) return false;
  QPrinter printer(info, QPrinter::HighResolution);
  m_pImpl->FitTo(printer);
  Refresh();
  return true;
}

void JOV_Printer::EnsurePaper() {
  if (m_pImpl->Layout().isValid() || LoadDefaultPrinter()) return;
  QPrinter printer(QPrinter::HighResolution);
  m_pImpl->FitTo(printer);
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
