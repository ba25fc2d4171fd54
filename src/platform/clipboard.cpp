/*
 * Reads and replaces the desktop's clipboard through Qt, and tells whether text offered beside a
 * picture is its content or only its address or source. Each reader fetches the current content
 * anew and gives an empty result when there is no application or no content. The text check takes
 * any MIME data, so it serves drops as well.
 */
#include "platform/clipboard.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QImage>
#include <QMimeData>

#include "platform/file_address.h"

namespace platform {
namespace {

const QMimeData* Content() { return qGuiApp ? QGuiApplication::clipboard()->mimeData() : nullptr; }

/// What some programs offer under the plain name has no accents but those of an old encoding.
std::string GetData(const QMimeData& content, const QString& format) {
  const QString unicode = format + QStringLiteral(";charset=utf-8");
  return content.data(content.hasFormat(unicode) ? unicode : format).toStdString();
}

}  // namespace

std::vector<std::string> ClipboardTypes() {
  std::vector<std::string> types;
  if (const QMimeData* content = Content())
    for (const QString& type : content->formats()) types.push_back(type.toStdString());
  return types;
}

std::optional<std::string> ClipboardData(const std::string& type) {
  const QMimeData* content = Content();
  const QString format = QString::fromStdString(type);
  if (!content || !content->hasFormat(format)) return std::nullopt;
  return GetData(*content, format);
}

std::optional<std::string> ClipboardPicture() {
  const QMimeData* content = Content();
  constexpr int kUncompressed = 100;  // it is read at once, and a photo would take many seconds
  QByteArray png;
  QBuffer buffer(&png);
  buffer.open(QIODevice::WriteOnly);
  // Without an image on offer the cast gives a null one, whose save fails, and the TIFF data is
  // tried.
  if (content && qvariant_cast<QImage>(content->imageData()).save(&buffer, "PNG", kUncompressed))
    return png.toStdString();
  return ClipboardData("image/tiff");  // which Qt reads only with a plug-in
}

std::vector<std::string> ClipboardFiles() {
  const QMimeData* content = Content();
  return content ? LocalFiles(*content) : std::vector<std::string>();
}

std::optional<std::string> ClipboardPicturedText() {
  const QMimeData* content = Content();
  return content ? PicturedText(*content) : std::nullopt;
}

std::optional<std::string> PicturedText(const QMimeData& data) {
  if (data.hasFormat(QStringLiteral("text/uri-list"))) return std::nullopt;
  const std::string text = GetData(data, QStringLiteral("text/plain"));
  const std::string words = QString::fromStdString(text).trimmed().toStdString();
  const bool isAddress = words.find_first_of(" \t\n") == words.npos &&
                         (words.find("://") != words.npos || words.starts_with("data:"));
  // A path may hold blanks but only one line, so "/a b.png" counts and two lines of cells don't.
  const bool isPath = words.starts_with('/') && words.find('\n') == words.npos;
  const bool isSource = words.starts_with("<?xml") || words.starts_with("<svg");
  if (words.empty() || isAddress || isPath || isSource) return std::nullopt;
  // Trimming served the checks alone; blanks and tabs at either end stay in the result.
  return text;
}

bool SetClipboard(const std::vector<ClipboardItem>& items) {
  if (!qGuiApp) return false;
  auto content = std::make_unique<QMimeData>();
  for (const ClipboardItem& item : items)
    content->setData(QString::fromStdString(item.type), QByteArray::fromStdString(item.data));
  // The clipboard takes ownership of the data here.
  QGuiApplication::clipboard()->setMimeData(content.release());
  return true;
}

}  // namespace platform
