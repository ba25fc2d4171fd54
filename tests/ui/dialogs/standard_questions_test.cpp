/*
 * Puts modal questions to the code under test and answers them from within. A modal call doesn't
 * return until its window closes, so the tests queue the answer first, through AnswerLater or
 * Later, and then make the call, whose own event loop delivers it. The last test goes on to
 * compare three views of the same folders after adding, renaming and deleting: the tree, a map
 * from items to paths, and the disk.
 */
#include "ui/dialogs/standard_questions.h"

#include <QCheckBox>
#include <QTimer>

#include <gmock/gmock.h>

#include "support/test_home.h"
#include "ui/dialogs/folder_commands.h"
#include "ui/dialogs/rename_dialog.h"
#include "ui/user.h"

using testing::ElementsAre;

namespace {

/// Answers the next question by one of its buttons, from the left, or by Escape.
constexpr int kEscape = -1;
// The timer tries again after 5 ms until a modal widget is up that bears no "answered" mark. The
// mark lets two queued answers serve two boxes in turn, as the second passes over the box that the
// first has taken. Queue just one answer per expected box: a spare stays armed and would take the
// next one that opens.
void AnswerLater(int button, bool check = false) {
  QTimer::singleShot(5, [=] {
    QWidget* box = QApplication::activeModalWidget();
    if (!box || box->property("answered").isValid()) return AnswerLater(button, check);
    box->setProperty("answered", true);
    if (check) ClickView(box->findChild<QCheckBox*>());
    if (button == kEscape) {
      QTest::keyClick(box, Qt::Key_Escape);
    } else {
      // The number is added to the last character of the id, so 2 turns 'btn1' into 'btn3', the
      // third button.
      QTest::mouseClick(JOVNS_Dialog_Impl::Around(box)->FindView('btn1' + button), Qt::LeftButton);
    }
  });
}

}  // namespace

TEST(WarningDialog, IsShownUntilTheUserHasHadEnoughOfIt) {
  bool show = true;
  const auto warn = [&] { return JOV_WarningDialog::ShowWarning(nullptr, 10000, 3047, show); };
  AnswerLater(2);
  EXPECT_EQ(warn(), 'ok  ');
  EXPECT_TRUE(show);
  AnswerLater(kEscape, true);
  EXPECT_EQ(warn(), 'not!');
  EXPECT_TRUE(show) << "who calls it off has agreed to nothing";
  AnswerLater(2, true);
  EXPECT_EQ(warn(), 'ok  ');
  EXPECT_FALSE(show);
  // No answer is queued here, so a box that did appear would block the test.
  EXPECT_EQ(warn(), 'ok  ') << "without a window";
}

TEST(RenameDialog, ANameOfBlanksIsEmpty) {
  std::vector<std::string> typed;
  JOV_VektRenameRequest request{10000, 10000, "Sign", [&](const JOV_String& name, JOV_Dialog*) {
                                  typed.push_back(name.Std());
                                  return !name.IsEmpty();
                                }};
  JOV_VektRenameDialog dialog(request);
  Later([&] {
    // The blanks arrive as "" and the callback refuses them, which keeps the dialog open for the
    // second name; " Card " arrives trimmed, is accepted and ends Run.
    for (const char* name : {"  ", " Card "}) {
      Type(dialog, 'eNam', name);
      PressKey(dialog, Qt::Key_Return);
    }
  });
  EXPECT_TRUE(dialog.Run(nullptr));
  EXPECT_THAT(typed, ElementsAre("", "Card"));
  EXPECT_EQ(request.sName, "Card");
}

TEST(FileReplaceDialog, AsksOnlyForFilesThatExist) {
  const JOV_Path file(MakeTestFolder() + "/sign.svg");
  const auto ask = [&] { return JOV_FileReplaceDialog::Ask(file, nullptr); };
  EXPECT_EQ(ask(), JOV_FileReplaceDialog::kNoFile);
  ASSERT_TRUE(file.CreateEmptyFile(false));
  struct {
    int button;
    bool check;
    JOV_FileReplaceDialog::Answer answer;
  } cases[] = {
      {2, false, JOV_FileReplaceDialog::kReplace}, {2, true, JOV_FileReplaceDialog::kReplaceAll},
      {0, false, JOV_FileReplaceDialog::kKeep},    {0, true, JOV_FileReplaceDialog::kKeepAll},
      {1, true, JOV_FileReplaceDialog::kStop},     {kEscape, false, JOV_FileReplaceDialog::kStop},
  };
  // The tick turns Replace and Keep into their lasting forms, but changes nothing about Stop,
  // which Escape gives as well.
  for (const auto& c : cases) {
    AnswerLater(c.button, c.check);
    EXPECT_EQ(ask(), c.answer);
  }
}

TEST(FolderCommands, KeepTreeAndDiskAlike) {
  JOV_Dialog window;
  JOV_ControlTree tree;
  ASSERT_TRUE(window.CreateModeless(TEST_FORM("lists")));
  window.AttachControl('tree', tree);
  std::map<const QV_TVITEM*, JOV_Path> folders;
  JOV_FolderCommands commands(
      tree, nullptr, [&](const QV_TVITEM& item) { return folders[&item]; },
      [&](QV_TVITEM& item, const JOV_Path& folder) { folders[&item] = folder; });
  QV_TVITEM* root = tree.AddItem("Patterns");
  const std::string place = MakeTestFolder();
  folders[root] = place;

  AnswerLater(2);  // "Choose a folder first."
  commands.AddFolder();

  const auto nameLater = [](const char* name) {
    Later([name] {
      QTest::keyClicks(QApplication::focusWidget(), name);
      QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    });
  };
  tree.SelectItem(root);
  nameLater("Flowers");
  commands.AddFolder();
  QV_TVITEM* flowers = tree.GetChildItem(root);
  ASSERT_TRUE(flowers);
  EXPECT_EQ(flowers->strText, "Flowers");
  EXPECT_TRUE(JOV_Path(place + "/Flowers").FolderExists());

  // The name is taken: a message, and the dialog stays.
  Later([&] {
    QWidget* dialog = QApplication::activeModalWidget();
    QTest::keyClicks(QApplication::focusWidget(), "Flowers");
    // Queued before Return is pressed, since the message opens while that key is being handled.
    AnswerLater(2);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    EXPECT_TRUE(dialog->isVisible());
    QTest::keyClick(dialog, Qt::Key_Escape);
  });
  commands.AddFolder(root);
  EXPECT_EQ(tree.GetNextSiblingItem(*flowers), nullptr);

  nameLater("Flowers and trees");
  commands.RenameFolder(flowers);
  EXPECT_EQ(flowers->strText, "Flowers and trees");
  EXPECT_TRUE(JOV_Path(place + "/Flowers and trees").FolderExists());

  AnswerLater(kEscape);
  commands.DeleteFolder(flowers);
  EXPECT_TRUE(folders[flowers].FolderExists()) << "silence is no consent";
  ASSERT_TRUE(JOV_Path(place + "/Flowers and trees/rose.svg").CreateEmptyFile(false));
  AnswerLater(2);
  // Two boxes are expected: the question, then the message that the folder still holds rose.svg.
  AnswerLater(2);
  commands.DeleteFolder(flowers);
  EXPECT_EQ(tree.GetChildItem(root), flowers) << "there was something in it";
  ASSERT_TRUE(JOV_Path(place + "/Flowers and trees/rose.svg").DeleteFile());
  AnswerLater(2);
  commands.DeleteFolder(flowers);
  EXPECT_EQ(tree.GetChildItem(root), nullptr);
  EXPECT_FALSE(JOV_Path(place + "/Flowers and trees").FolderExists());
}
