#include <QAccessible>
#include <QFile>
#include <QLabel>
#include <QRegularExpression>
#include <filesystem>
#include <fstream>
#include <set>

#include "foundation/localized_text.h"
#include "foundation/path.h"
#include "support/test_home.h"
#include "ui/native/form_loader.h"
#include "ui/user.h"

namespace fs = std::filesystem;

namespace {

std::string Describe(const QWidget* view) {
  return std::string(view->metaObject()->className()) + " " + view->objectName().toStdString();
}

std::string ReadName(QWidget* view) {
  QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(view);
  if (!reader) return {};
  const QString name = reader->text(QAccessible::Name);
  return (name.isEmpty() ? reader->text(QAccessible::Value) : name).toStdString();
}

// Plain views take the places of those that belong to higher parts of the program.
void StandInForViews(const fs::path& form) {
  QFile file(form);
  ASSERT_TRUE(file.open(QIODevice::ReadOnly));
  static const QRegularExpression view("class=\"(\\w+NS_\\w+)\"");
  for (const auto& found : view.globalMatch(QString::fromUtf8(file.readAll())))
    RegisterFormView(found.captured(1).toStdString().c_str(),
                     [](QWidget* parent) { return new QWidget(parent); });
}

}  // namespace

// Of each form of the program: it can be read, its ids are single, and a screen reader has a name
// for all that the keyboard reaches.
TEST(Forms, AreCompleteAndAccessible) {
  int forms = 0;
  for (const auto& file : fs::directory_iterator(MARLUNE_SOURCE_DIR "/resources/forms")) {
    if (file.path().extension() != ".ui") continue;
    SCOPED_TRACE(file.path().stem());
    StandInForViews(file);
    const std::unique_ptr<QWidget> form(LoadForm(file.path().stem().c_str()));
    ASSERT_TRUE(form);
    ++forms;
    std::set<long> ids;
    for (QWidget* view : form->findChildren<QWidget*>()) {
      const QVariant tag = view->property("tag");
      if (!tag.isValid()) continue;
      EXPECT_NE(GetViewId(view), 0) << Describe(view) << " needs an id of four characters";
      EXPECT_TRUE(ids.insert(GetViewId(view)).second) << Describe(view) << " has another's id";
      if (view->focusPolicy() & Qt::TabFocus) {
        EXPECT_NE(ReadName(view), "") << Describe(view) << " needs a label, text or tool tip";
      }
    }
  }
  EXPECT_GT(forms, 0);
}

TEST(Forms, ALanguageCanHaveItsOwn) {
  const fs::path folder = fs::path(MakeTestFolder()) / "xx.lproj";
  fs::create_directories(folder / "forms");
  std::ofstream(folder / "texts.txt") << "10026\tJoo\n";
  fs::copy_file(TEST_FORM("address.ui"), folder / "forms" / "JOVNS_Error.ui");
  ASSERT_TRUE(LoadLanguageModule(JOV_Path(folder.string())));
  const std::unique_ptr<QWidget> own(LoadForm("JOVNS_Error"));
  const std::unique_ptr<QWidget> common(LoadForm("JOVNS_PleaseWaitWindowController"));
  UnloadLanguageModule();
  ASSERT_TRUE(own && common);
  EXPECT_EQ(own->objectName(), "address");
}
