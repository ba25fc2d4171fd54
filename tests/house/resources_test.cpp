/*
 * Compares the forms, pictures and icons in resources with the code that uses them. ReadForm takes
 * a form apart as plain XML, and the tests hold its lists against the window that LoadForm builds,
 * the ids in the sources, the picture table and the installed icon theme. Forms and ThemeIcons
 * read the disk on their first call and keep the result for later tests.
 */
#include <QFile>
#include <QWidget>
#include <QXmlStreamReader>
#include <filesystem>
#include <fstream>
#include <set>

#include <gmock/gmock.h>

#include "house/source_tree.h"
#include "imaging/picture_table.h"
#include "support/source_folder.h"
#include "ui/native/form_loader.h"

namespace fs = std::filesystem;

namespace {

const std::string kResources = InSourceTree("resources/");

const std::set<std::string>& ThemeIcons() {
  static const std::set<std::string> s_icons = [] {
    std::set<std::string> icons;
    // The iterator throws if this folder is missing, so the Breeze icons have to be installed
    // where the tests run. Icons go by file name without folder, so one file in whatever size is
    // enough.
    for (const auto& entry : fs::recursive_directory_iterator("/usr/share/icons/breeze"))
      if (entry.path().extension() == ".svg") icons.insert(entry.path().stem());
    return icons;
  }();
  return s_icons;
}

struct Form {
  struct View {
    std::string className, name;
  };

  std::string name;
  std::vector<View> views;
  std::set<std::string> ids;
  std::set<std::string> icons;     // of the theme
  std::set<std::string> pictures;  // of the program
};

Form ReadForm(const fs::path& path) {
  // The stem is the name that LoadForm takes and that sources quote.
  Form form{path.stem(), {}, {}, {}, {}};
  QFile file(QString::fromStdString(path));
  EXPECT_TRUE(file.open(QIODevice::ReadOnly));
  QXmlStreamReader xml(&file);
  while (!xml.atEnd()) {
    if (xml.readNext() != QXmlStreamReader::StartElement) continue;
    // Reads from the element where the reader stands, so it has to be called before the reader
    // moves on.
    const auto attribute = [&](const char* name) {
      return xml.attributes().value(QLatin1String(name)).toString().toStdString();
    };
    if (xml.name() == u"widget") {
      form.views.push_back({attribute("class"), attribute("name")});
    } else if (xml.name() == u"iconset" && !attribute("theme").empty()) {
      form.icons.insert(attribute("theme"));
    } else if (xml.name() == u"property" && attribute("name") == "tag") {
      // The value sits in a child element of the property. This steps into it, and readElementText
      // then stops at its end, from where the loop goes on.
      xml.readNextStartElement();
      form.ids.insert(xml.readElementText().toStdString());
    } else if (xml.name() == u"property" && attribute("name") == "picture") {
      xml.readNextStartElement();
      form.pictures.insert(xml.readElementText().toStdString());
    }
  }
  // The loop also ends at a syntax error, which would otherwise pass for a short form.
  EXPECT_FALSE(xml.hasError()) << form.name << ": " << xml.errorString().toStdString();
  return form;
}

const std::vector<Form>& Forms() {
  static const std::vector<Form> s_forms = [] {
    std::vector<Form> forms;
    for (const auto& entry : fs::directory_iterator(kResources + "forms"))
      forms.push_back(ReadForm(entry.path()));
    return forms;
  }();
  return s_forms;
}

TEST(FormFiles, EachLoadsWithEveryViewInIt) {
  ASSERT_FALSE(Forms().empty());
  for (const Form& form : Forms()) {
    const std::unique_ptr<QWidget> window(LoadForm(form.name.c_str()));
    ASSERT_TRUE(window) << form.name;
    for (const Form::View& view : form.views) {
      const QString name = QString::fromStdString(view.name);
      // findChild searches below the window and not the window itself, so the outermost widget is
      // told by its name.
      const bool isWindow = window->objectName() == name;
      const QWidget* made = isWindow ? window.get() : window->findChild<QWidget*>(name);
      EXPECT_TRUE(made && made->inherits(view.className.c_str()))
          << form.name << " has no " << view.className << " " << view.name;
    }
  }
}

// A dialog declares its controls and names its form in one pair of files: where it loads the form,
// or in the comment that shows how to run it.
TEST(FormFiles, HoldEveryIdThatTheirDialogsAttach) {
  std::map<std::string, std::set<std::string>> attached, offered;
  for (const SourceFile& file : SourceTree()) {
    // Header and source share a key: "ui/about.h" and "ui/about.cpp" both become "ui/about".
    const std::string pair = file.path.substr(0, file.path.rfind('.'));
    // The search uses the text with comments, since a form may be named in one. If a pair names
    // several forms, their ids are pooled.
    for (const Form& form : Forms())
      if (file.text.find('"' + form.name + '"') != std::string::npos)
        offered[pair].insert(form.ids.begin(), form.ids.end());
    // Behind either beginning stand the four characters of an id: "{this, 'ok  '" gives "ok  ".
    // The search then goes on from there.
    for (const std::string begin : {"{this, '", "AttachControl('"})
      for (size_t at = 0; (at = file.code.find(begin, at)) != std::string::npos;)
        attached[pair].insert(file.code.substr(at += begin.size(), 4));
  }
  // Pairs that name no form are not checked, whatever they attach.
  for (const auto& [pair, ids] : offered)
    for (const std::string& id : attached[pair])
      EXPECT_TRUE(ids.contains(id)) << pair << " attaches '" << id << "', which its forms lack";
}

TEST(PictureFiles, EveryPictureUsedExists) {
  for (const Form& form : Forms())
    for (const std::string& name : form.pictures)
      EXPECT_TRUE(FindPicture(name)) << form.name << " shows " << name;
  for (const SourceFile& file : SourceTree())
    for (const char* call : {"GetPicture", "SetImage", "LoadFile"})
      for (const auto& arguments : FindCalls(file.code, call)) {
        // A name that is not written as a literal comes out empty and is passed over.
        const std::string name = arguments.empty() ? "" : LiteralText(arguments[0]);
        EXPECT_TRUE(name.empty() || FindPicture(name)) << file.path << " shows " << name;
      }
}

TEST(PictureFiles, EveryThemeIconExists) {
  for (const Form& form : Forms())
    for (const std::string& icon : form.icons)
      EXPECT_TRUE(ThemeIcons().contains(icon)) << form.name << " shows " << icon;

  std::ifstream in(kResources + "pictures/theme.txt");
  for (std::string line; std::getline(in, line);) {
    if (line.empty() || line[0] == '#') continue;
    const std::string name = line.substr(0, line.find_first_of(" \t"));
    const auto source = FindPicture(name);
    // Stops the test here, because the next line reads through source.
    ASSERT_TRUE(source) << line;
    EXPECT_TRUE(ThemeIcons().contains(source->themeIcon)) << line;
  }
}

}  // namespace
