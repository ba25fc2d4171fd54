/*
 * Shows local HTML pages in a text browser and decides itself where a clicked link leads. OnCreate
 * gives the view a document that filters what a page may load, and takes over the links:
 * NavigateToFile shows local pages, Navigate hands web addresses to the desktop. Relative links
 * and pictures are resolved against the view's current source, which NavigateToFile sets.
 */
#include "ui/controls/web_browser.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QTextBrowser>

#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "ui/native/control_impl.h"

namespace {

/// Instructions come with other people's files. A "picture" that is a device or a pipe would be
/// read without end.
class Page : public QTextDocument {
 public:
  explicit Page(QTextBrowser& view) : QTextDocument(&view), m_View(view) {}

 private:
  QVariant loadResource(int type, const QUrl& name) override {
    constexpr qint64 kMostBytes = 64 << 20;
    const QUrl target = m_View.source().resolved(name);
    const QFileInfo file(target.toLocalFile());
    // A data address carries its content in itself and needs no file. A pipe or device fails
    // isFile, and a web address has an empty local path, so neither is read. The limit of 64 << 20
    // bytes is 64 MiB.
    if (name.scheme() == u"data" || (file.isFile() && file.size() > 0 && file.size() <= kMostBytes))
      return QTextDocument::loadResource(type, target);
    // Given nothing, the view would try the file by itself.
    QImage clear(1, 1, QImage::Format_ARGB32);
    clear.fill(Qt::transparent);
    return type == ImageResource ? QVariant(clear) : QVariant(QString());
  }

  QTextBrowser& m_View;
};

}  // namespace

void JOV_WebBrowserControl::OnCreate() {
  auto* view = NativeView<QTextBrowser>(*this);
  if (!view) return;
  // Otherwise the view would follow a link by itself, besides calling the handler below.
  view->setOpenLinks(false);
  view->setDocument(new Page(*view));
  view->document()->setDefaultFont(view->font());
  view->document()->setDocumentMargin(12);
  QObject::connect(view, &QTextBrowser::anchorClicked, GetImpl(), [this, view](const QUrl& link) {
    const QUrl target = view->source().resolved(link);
    // The path leaves out the fragment, so "intro.html#setup" counts as a page and is opened at
    // "setup". Local files with other endings are ignored.
    if (!target.isLocalFile())
      Navigate(ToText(target.toString()));
    else if (target.path().endsWith(u".html") || target.path().endsWith(u".htm"))
      NavigateToFile(target.toLocalFile().toStdString(), ToText(target.fragment()));
  });
}

bool JOV_WebBrowserControl::NavigateToFile(const JOV_Path& file, const JOV_String& anchor) {
  auto* view = NativeView<QTextBrowser>(*this);
  if (!view || !file.FileExists()) return false;
  QUrl url = QUrl::fromLocalFile(QString::fromStdString(file.GetPathText()));
  if (!anchor.IsEmpty()) url.setFragment(ToQString(anchor));
  view->setSource(url);
  return true;
}

bool JOV_WebBrowserControl::ShowHelpPage(const std::string& page, const JOV_String& anchor) {
  return NavigateToFile(GetLocalizedResource("help/" + page + ".html"), anchor);
}

bool JOV_WebBrowserControl::Navigate(const JOV_String& address) {
  const QUrl url(ToQString(address));
  return (url.scheme() == u"https" || url.scheme() == u"http") && QDesktopServices::openUrl(url);
}

void JOV_WebBrowserControl::GoBack() {
  if (auto* view = NativeView<QTextBrowser>(*this)) view->backward();
}

void JOV_WebBrowserControl::GoForward() {
  if (auto* view = NativeView<QTextBrowser>(*this)) view->forward();
}
