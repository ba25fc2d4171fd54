#pragma once

#include <QPageLayout>
#include <QString>
#include <memory>

class QPrinter;

/// The page of a JOV_Printer in Qt's terms. Qt's own default would be asked of the print service,
/// which can take a while, so a new one knows no page until it takes one.
class JOVNS_Printer_Impl {
 public:
  void ApplyTo(QPrinter& printer) const;
  void TakeFrom(const QPrinter& printer);

  const QPageLayout& Layout() const { return m_Layout; }
  const QString& PrinterName() const { return m_sPrinter; }
  int Resolution() const { return m_nResolution; }

  /// From the print dialog until it is printed.
  std::shared_ptr<QPrinter> m_pJob;

 private:
  QPageLayout m_Layout;
  QString m_sPrinter;
  int m_nResolution = 300;
};
