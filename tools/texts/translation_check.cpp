/*
 * Compares a language's folder with the English one and sorts the differences into missing, unfit
 * and stale. Three kinds of material go through this: texts with a number, words found in the
 * forms and in names.txt, and HTML pages. Numbered texts and words share one comparison, which
 * also checks printf conversions; pages are compared by path only, not by content.
 */
#include "translation_check.h"

#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>
#include <QXmlStreamReader>
#include <fstream>
#include <map>
#include <set>

#include "foundation/text_table.h"

namespace {

using Names = std::set<std::string>;

/// From the folder, which ends in a slash.
Names ListFiles(const std::string& folder, const QString& pattern) {
  // The set keeps the paths sorted, which the set differences in CheckTranslation rely on.
  Names files;
  QDirIterator walk(QString::fromStdString(folder), {pattern}, QDir::Files,
                    QDirIterator::Subdirectories);
  while (walk.hasNext()) files.insert(walk.next().toStdString().substr(folder.size()));
  return files;
}

/// Those that the form loader translates, without mere numbers and signs.
void AddFormWords(const std::string& form, Names& words) {
  // Only strings under these property names are gathered; others in a form are passed over.
  static const QStringList kProperties{"text",    "title",           "windowTitle",
                                       "toolTip", "placeholderText", "accessibleName"};
  // Two letters in a row, with room for a mnemonic between them: "O&K" counts as a word, "X" and
  // "10 %" don't.
  static const QRegularExpression kWord("[A-Za-z]&?[A-Za-z]");
  QFile file(QString::fromStdString(form));
  if (!file.open(QIODevice::ReadOnly)) return;
  QString property;
  for (QXmlStreamReader xml(&file); !xml.atEnd();) {
    if (xml.readNext() != QXmlStreamReader::StartElement) continue;
    if (xml.name() != u"string") {
      // Remembers the name of the enclosing element for the string that follows. An element
      // without a name clears it, so its string isn't taken for a text.
      property = xml.attributes().value("name").toString();
    } else if (kProperties.contains(property) && xml.attributes().value("notr") != u"true") {
      if (const QString text = xml.readElementText(); text.contains(kWord))
        words.insert(text.toStdString());
    }
  }
}

Names GetEnglishWords(const std::string& resources, const TextTable& english) {
  Names words;
  for (const std::string& form : ListFiles(resources + "/forms/", "*.ui"))
    AddFormWords(resources + "/forms/" + form, words);
  std::ifstream names(resources + "/en.lproj/names.txt");
  // A word that has a number in the English table is left out, because it is compared by that
  // number.
  for (std::string name; std::getline(names, name);)
    if (!name.empty() && !name.starts_with('#') && !english.FindId(name)) words.insert(name);
  return words;
}

Names GetEnglishPages(const std::string& resources) {
  Names pages;
  for (const std::string folder : {"help/", "Hints/"})
    for (const std::string& page : ListFiles(resources + '/' + folder, "*.html"))
      pages.insert(folder + page);
  return pages;
}

QStringList GetConversions(const std::string& text) {
  // "%d of %s" gives "%d" and "%s", and "%1$s" is taken whole. "100 % of %d" gives "%d" and a "%"
  // for the lone sign, while "50 %" gives nothing, as it is no format.
  static const QRegularExpression kConversion("%[-+#0-9.$]*(?:hh|h|ll|l|z)?[a-zA-Z%]");
  QStringList conversions;
  QString rest = QString::fromStdString(text);
  for (auto matches = kConversion.globalMatch(rest); matches.hasNext();)
    conversions += matches.next().captured();
  // In a format, a lone per cent sign would be one more.
  if (!conversions.empty() && rest.remove(kConversion).contains('%')) conversions += "%";
  return conversions;
}

// Backslashes go first; otherwise the one written for a line break would be doubled.
std::string Escape(const std::string& text) {
  return QString::fromStdString(text).replace("\\", "\\\\").replace("\n", "\\n").toStdString();
}

std::string Quote(const std::string& words) { return '"' + Escape(words) + '"'; }

}  // namespace

TranslationReport CheckTranslation(const std::string& resources,
                                   const std::string& languageFolder) {
  const std::string folder = resources + '/' + languageFolder + '/';
  TextTable english, own;
  english.Load(resources + "/en.lproj/texts.txt");
  own.Load(folder + "texts.txt");

  TranslationReport report;
  // An empty translation counts as missing. Conversions are compared in order, so swapping "%d"
  // and "%s" makes a text unfit.
  const auto compare = [&report](const std::string& key, const std::string& text,
                                 const std::string* translated) {
    if (!translated || translated->empty())
      report.missing.push_back(key + '\t' + Escape(text));
    else if (GetConversions(*translated) != GetConversions(text))
      report.unfit.push_back(key + '\t' + Escape(text));
  };
  // Copied into a map so that the report follows the order of the numbers.
  for (const auto& [id, text] : std::map(english.All().begin(), english.All().end()))
    compare(std::to_string(id), text, own.Find(id));
  for (const auto& [id, text] : own.All())
    if (!english.Find(id)) report.stale.push_back(std::to_string(id));

  const Names words = GetEnglishWords(resources, english);
  for (const std::string& text : words) compare(Quote(text), text, own.FindWords(text));
  for (const auto& [text, translated] : own.AllWords())
    if (!words.contains(text)) report.stale.push_back(Quote(text));

  const Names pages = GetEnglishPages(resources), ownPages = ListFiles(folder, "*.html");
  std::ranges::set_difference(pages, ownPages, std::back_inserter(report.missing));
  std::ranges::set_difference(ownPages, pages, std::back_inserter(report.stale));
  // Mixes numbers, words and pages, and sorts them as text, so "10" stands before "9".
  std::ranges::sort(report.stale);
  return report;
}
