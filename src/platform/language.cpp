/*
 * Asks Qt for the user's languages and swaps the translator for Qt's own texts.
 */
#include "platform/language.h"

#include <QCoreApplication>
#include <QLibraryInfo>
#include <QLocale>
#include <QPointer>
#include <QTranslator>

namespace platform {

std::vector<std::string> GetDesktopLanguages() {
  std::vector<std::string> languages;
  for (const QString& name : QLocale::system().uiLanguages())
    languages.push_back(name.toStdString());
  return languages;
}

void SetToolkitLanguage(const char* locale) {
  // The application owns the translator; the guarded pointer turns null when that destroys it, so
  // the next call deletes nothing twice.
  static QPointer<QTranslator> s_translator;
  delete s_translator.data();  // it takes itself out of the application
  if (!qApp) return;
  s_translator = new QTranslator(qApp);
  if (s_translator->load(QLatin1String("qtbase_") + QLatin1String(locale),
                         QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
    QCoreApplication::installTranslator(s_translator);
}

}  // namespace platform
