/*
 * Loads the forms in resources/forms and walks their child widgets. One test checks ids and the
 * names a screen reader gets, the other lets GiveAccessKeys work on dialogs and then looks for a
 * letter that two controls share. Both report a widget by class and object name.
 */
#include <QAccessible>
#include <QCheckBox>
#include <QDialog>
#include <QLabel>
#include <QWidget>
#include <filesystem>
#include <set>

#include <gtest/gtest.h>

#include "support/source_folder.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"

namespace fs = std::filesystem;

namespace {

std::string Describe(const QWidget* view) {
  return std::string(view->metaObject()->className()) + " " + view->objectName().toStdString();
}

std::string ReadName(QWidget* view) {
  QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(view);
  return reader ? reader->text(QAccessible::Name).toStdString() : "";
}

std::string ReadLetter(QWidget* view) {
  const auto* label = qobject_cast<QLabel*>(view);
  // A label's letter belongs to its buddy, so a label without one yields an empty text and no
  // letter. A text such as "&File" becomes "Alt+F".
  const QVariant text = label && !label->buddy() ? QVariant() : view->property("text");
  return QKeySequence::mnemonic(text.toString()).toString().toStdString();
}

// The ids are single, and a screen reader has a name for all that the keyboard reaches.
TEST(FormFiles, NameTheirControls) {
  for (const auto& file : fs::directory_iterator(InSourceTree("resources/forms"))) {
    SCOPED_TRACE(file.path().stem());
    const std::unique_ptr<QWidget> form(LoadForm(file.path().stem().c_str()));
    ASSERT_TRUE(form);
    std::set<long> ids;
    for (QWidget* view : form->findChildren<QWidget*>()) {
      // Widgets without a tag property are passed over, so they need neither id nor name here.
      if (!view->property("tag").isValid()) continue;
      EXPECT_NE(GetViewId(view), 0) << Describe(view) << " needs an id of four characters";
      EXPECT_TRUE(ids.insert(GetViewId(view)).second) << Describe(view) << " has another's id";
      if (view->focusPolicy() & Qt::TabFocus && !qobject_cast<QLabel*>(view)) {
        EXPECT_NE(ReadName(view), "") << Describe(view) << " needs a label, text or tool tip";
      }
      // A text of one or two characters may give way to the tool tip; a longer one has to be what
      // is read.
      if (const auto* box = qobject_cast<QCheckBox*>(view); box && box->text().size() > 2) {
        EXPECT_TRUE(box->toolTip().isEmpty() || ReadName(view) != box->toolTip().toStdString())
            << Describe(view) << " is read by its tip";
      }
    }
  }
}

TEST(Windows, HaveALetterForEachOfTheirControls) {
  for (const auto& file : fs::directory_iterator(InSourceTree("resources/forms"))) {
    SCOPED_TRACE(file.path().stem());
    const std::unique_ptr<QWidget> form(LoadForm(file.path().stem().c_str()));
    ASSERT_TRUE(form);
    if (!qobject_cast<QDialog*>(form.get())) continue;
    // Must run before ReadLetter, which sees the texts as this call leaves them.
    GiveAccessKeys(form.get());
    std::set<std::string> letters;
    for (QWidget* view : form->findChildren<QWidget*>())
      if (const std::string letter = ReadLetter(view); !letter.empty()) {
        EXPECT_TRUE(letters.insert(letter).second) << Describe(view) << " has another's " << letter;
      }
  }
}

}  // namespace
