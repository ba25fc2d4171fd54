/*
 * Drives the open, save and folder dialogs with keys and clicks and checks the paths, formats and
 * folders that result. A modal test first hands its steps to Later and then calls DoModal, which
 * blocks; the steps run inside that call on the active modal window and have to bring about its
 * end, or the test hangs. The fixture supplies a folder with three small files, and its static
 * helpers look up the Qt widgets afresh at each call.
 */
#include "ui/dialogs/file_dialog.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QCompleter>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QTreeView>
#include <QWindow>

#include <gmock/gmock.h>

#include "foundation/localized_text.h"
#include "foundation/settings.h"
#include "graphics/gfx_context2d.h"
#include "imaging/image.h"
#include "support/test_home.h"
#include "ui/user.h"

using testing::ElementsAre;

namespace {

class FileDialog : public testing::Test {
 protected:
  void SetUp() override {
    LoadEnglishBundle();
    // Each file holds its own name as text, so reading a.png back shows whether a dialog has
    // overwritten it. None of them is a real picture.
    for (const char* name : {"a.png", "b.jpg", "c.txt"})
      ASSERT_TRUE(JOV_Path(folder + "/" + name).WriteFile(name, false));
  }

  static QFileDialog* Window() {
    // Null when no file dialog is the active modal window, and so also while a question lies on
    // top of it. Tests that bring up such a question keep their own pointer.
    return qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
  }
  // These object names belong to Qt's own widget dialog; a native one has no such children to
  // find.
  static QLineEdit* Name() { return Window()->findChild<QLineEdit*>("fileNameEdit"); }
  static QComboBox* Formats() { return Window()->findChild<QComboBox*>("fileTypeCombo"); }
  static void TypeName(const char* name) {
    Name()->selectAll();
    QTest::keyClicks(Name(), name);
  }
  static void ChooseFormat(int line) {
    const int steps = line - Formats()->currentIndex();
    for (int i = 0; i < std::abs(steps); ++i)
      QTest::keyClick(Formats(), steps > 0 ? Qt::Key_Down : Qt::Key_Up);
  }

  // The order matters: in the save tests PNG is 0 and JPEG is 1, both in the format list and in
  // nFilter.
  void AddPictures(JOV_FileDialog& dialog) {
    dialog.settings.initialPath = folder;
    dialog.settings.filters.AddFilterFromString("*.png");
    dialog.settings.filters.AddFilterFromString("*.jpg");
  }

  std::string folder = MakeTestFolder();
};

}  // namespace

TEST(FileFilter, KnowsTheSpellingsOfAFormat) {
  JOV_FileFilter filters;
  filters.AddFilterFromString("*.jpg");
  filters.AddAllFilesFilter();
  // Position 0 pushes the earlier filters back, so JPEG moves from 0 to 1 and the one for all
  // files from 1 to 2.
  filters.AddFilter("Vectors", {"*.svg", "*.svgz"}, 0);
  ASSERT_EQ(filters.GetCount(), 3u);
  EXPECT_EQ(filters.GetFilter(-1), nullptr);
  EXPECT_EQ(filters.GetFilter(3), nullptr);
  EXPECT_EQ(filters.GetFilter(1)->strTitle, "JPEG (*.jpg)");
  EXPECT_THAT(filters.GetFilter(1)->vExtensions, ElementsAre("jpg", "jpeg", "jfif"));
  EXPECT_TRUE(filters.GetFilter(1)->AcceptsExtension("JPEG"));
  EXPECT_FALSE(filters.GetFilter(1)->AcceptsExtension("png"));
  EXPECT_TRUE(filters.GetFilter(2)->AcceptsExtension("png"));
  EXPECT_EQ(filters.FindFilter("svgz"), 0);
  // The filter for all files accepts png, yet it isn't reported here: -1 means that no filter
  // names the extension itself.
  EXPECT_EQ(filters.FindFilter("png"), -1);
}

TEST_F(FileDialog, GivesSavedFilesTheExtensionOfTheirFormat) {
  // Where filter equals format, the name is typed first and the format chosen after it, so
  // drawing.png becomes drawing.jpg. Where they differ, the name comes last: photo.JPEG keeps its
  // extension and moves the result from format 0 to 1. The .5 of "Plan 1.5" is part of the name,
  // so .jpg is added and doesn't replace it.
  struct {
    const char* typed;
    int format;
    const char* saved;
    long filter;
  } cases[] = {
      {"drawing", 0, "drawing.png", 0},
      {"drawing.png", 1, "drawing.jpg", 1},
      {"Plan 1.5", 1, "Plan 1.5.jpg", 1},
      {"photo.JPEG", 0, "photo.JPEG", 1},  // what is typed last counts
      {"Sign 12\"", 0, "Sign 12\".png", 0},
      {"the \"new\" one", 0, "the \"new\" one.png", 0},
  };
  for (const auto& c : cases) {
    JOV_FileSaveDialog dialog;
    AddPictures(dialog);
    Later([&] {
      if (c.filter == c.format) TypeName(c.typed);
      ChooseFormat(c.format);
      if (c.filter != c.format) TypeName(c.typed);
      QTest::keyClick(Name(), Qt::Key_Return);
    });
    EXPECT_TRUE(dialog.DoModal()) << c.typed;
    EXPECT_EQ(dialog.GetPath().GetPathText(), folder + "/" + c.saved);
    EXPECT_EQ(dialog.GetResult().nFilter, c.filter);
  }
}

TEST_F(FileDialog, ListsNamesAsAPartOfItsWindow) {
  JOV_FileOpenDialog dialog;
  Later([] {
    // Nothing has been typed yet, so the popup needs its window handle and its parent before it is
    // first shown.
    const QWindow* list = Name()->completer()->popup()->windowHandle();
    ASSERT_TRUE(list);
    EXPECT_EQ(list->transientParent(), Window()->windowHandle());
    QTest::keyClick(Window(), Qt::Key_Escape);
  });
  EXPECT_FALSE(dialog.DoModal());
}

TEST_F(FileDialog, AsksBeforeItReplacesAFile) {
  JOV_FileSaveDialog dialog;
  AddPictures(dialog);
  int questions = 0;
  Later([&] {
    QFileDialog* window = Window();
    // The reply is queued before Return is pressed, because the question is modal and the key
    // click doesn't come back until it is answered.
    const auto answer = [&](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
      Later([&, key, modifiers] {
        ++questions;
        QTest::keyClick(QApplication::activeModalWidget(), key, modifiers);
      });
      QTest::keyClick(window->findChild<QLineEdit*>("fileNameEdit"), Qt::Key_Return);
    };
    TypeName("a");
    // The typed "a" becomes a.png, which exists, so each Return in the name field asks. Escape and
    // Return both decline and leave the dialog open; it takes Alt+R to replace, which makes three
    // questions.
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return}) {
      answer(key);
      EXPECT_TRUE(window->isVisible());
    }
    answer(Qt::Key_R, Qt::AltModifier);
  });
  EXPECT_TRUE(dialog.DoModal());
  EXPECT_EQ(questions, 3);
  EXPECT_EQ(dialog.GetPath().GetFileName(), "a.png");
  EXPECT_EQ(JOV_Path(folder + "/a.png").ReadFile(), "a.png") << "the file is the caller's to write";
}

TEST_F(FileDialog, StaysOpenForNamesThatCantBe) {
  JOV_FileSaveDialog dialog;
  AddPictures(dialog);
  int notices = 0;
  Later([&] {
    QFileDialog* window = Window();
    // The slash turns the first name into a path through a folder that isn't there, and 300
    // letters exceed the 255 bytes that common file systems allow. Each has to bring a notice.
    for (const std::string& name : {std::string("Sign 1/2"), std::string(300, 'x')}) {
      TypeName(name.c_str());
      Later([&] {
        ++notices;
        QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Return);
      });
      QTest::keyClick(Name(), Qt::Key_Return);
      EXPECT_TRUE(window->isVisible());
    }
    TypeName("Sign");
    QTest::keyClick(Name(), Qt::Key_Return);
  });
  EXPECT_TRUE(dialog.DoModal());
  EXPECT_EQ(notices, 2);
  EXPECT_EQ(dialog.GetPath().GetFileName(), "Sign.png");
}

TEST_F(FileDialog, EntersASelectedFolderBeforeItSaves) {
  ASSERT_TRUE(JOV_Path(folder + "/signs").CreateFolder());
  JOV_FileSaveDialog dialog;
  AddPictures(dialog);
  Later([&] {
    QFileDialog* window = Window();
    TypeName("Sign 12\"");
    auto* list = window->findChild<QTreeView*>("treeView");
    QModelIndex row;
    // The folder is listed in the background, so the row has to be waited for. Folders come before
    // files, which puts signs in row 0 ahead of a.png.
    ASSERT_TRUE(QTest::qWaitFor([&] {
      row = list->model()->index(0, 0, list->rootIndex());
      return row.data().toString() == "signs";
    }));
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(row).center());
    auto* save = window->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Save);
    // The first click only enters signs and must keep the name typed earlier; the second one saves
    // there.
    QTest::mouseClick(save, Qt::LeftButton);
    ASSERT_TRUE(window->isVisible());
    QTest::mouseClick(save, Qt::LeftButton);
  });
  EXPECT_TRUE(dialog.DoModal());
  EXPECT_EQ(dialog.GetPath().GetPathText(), folder + "/signs/Sign 12\".png");
}

TEST_F(FileDialog, OpensSeveralFilesOfAnyOfferedFormat) {
  JOV_FileOpenDialog dialog;
  AddPictures(dialog);
  dialog.settings.bMultiple = true;
  Later([&] {
    EXPECT_EQ(Formats()->currentText(), "All formats");
    // Each quoted name is a file of its own, in the order typed, so b.jpg ends up in vPaths[1].
    TypeName("\"a.png\" \"b.jpg\"");
    QTest::keyClick(Name(), Qt::Key_Return);
  });
  EXPECT_TRUE(dialog.DoModal());
  ASSERT_EQ(dialog.GetResult().vPaths.size(), 2u);
  EXPECT_EQ(dialog.GetResult().vPaths[1].GetFileName(), "b.jpg");
  EXPECT_EQ(dialog.GetResult().nFilter, 0);
}

TEST_F(FileDialog, OpensATypedPathInTheFolderThatIsShown) {
  ASSERT_TRUE(JOV_Path(folder + "/signs").CreateFolder());
  JOV_FileOpenDialog dialog;
  AddPictures(dialog);
  Later([&] {
    TypeName((folder + "/b.jpg").c_str());
    // A row may be selected by now.
    auto* list = Window()->findChild<QTreeView*>("treeView");
    QModelIndex row;
    ASSERT_TRUE(QTest::qWaitFor([&] {
      row = list->model()->index(0, 0, list->rootIndex());
      return row.data().toString() == "signs";
    }));
    // Selects the folder without a click. Return has to open the typed path all the same and not
    // enter signs.
    list->selectionModel()->select(row, QItemSelectionModel::Select | QItemSelectionModel::Rows);
    QTest::keyClick(Name(), Qt::Key_Return);
    // Had Return not closed the dialog, this makes DoModal return false, so the test fails and
    // doesn't hang.
    if (Window()) Window()->reject();
  });
  EXPECT_TRUE(dialog.DoModal());
  EXPECT_EQ(dialog.GetPath().GetFileName(), "b.jpg");
}

TEST_F(FileDialog, OpensWhereFilesWereOpenedLastAndNotWhereOneWasSaved) {
  const std::string saved = MakeTestFolder();
  std::string start;
  QStringList recent;
  // Shows one dialog and notes where it starts before anything is typed. An empty file means
  // cancel, which must leave the remembered folders alone, so the test can look without changing
  // them.
  const auto choose = [&](JOV_FileDialog&& dialog, const std::string& file) {
    Later([&] {
      start = Window()->directory().path().toStdString();
      recent = Window()->history();
      if (file.empty()) return Window()->reject();
      TypeName(file.c_str());
      QTest::keyClick(Name(), Qt::Key_Return);
    });
    EXPECT_EQ(dialog.DoModal(), !file.empty());
  };
  // Opening and saving remember their folders separately: the next open dialog starts in folder,
  // the next save dialog in saved.
  choose(JOV_FileOpenDialog(), folder + "/a.png");
  choose(JOV_FileSaveDialog(), saved + "/sign.png");
  choose(JOV_FileOpenDialog(), "");
  EXPECT_EQ(start, folder);
  choose(JOV_FileSaveDialog(), "");
  EXPECT_EQ(start, saved);
  EXPECT_TRUE(recent.contains(QString::fromStdString(folder))) << "among the recent places";
  // Reads the file itself, since what is held in memory wouldn't last until the next start. The
  // quotes around each place make sure that the whole path is matched.
  const auto stored = JOV_Path(platform::Preferences::File(JOV_Settings::kDomain)).ReadFile();
  for (const std::string& place : {folder, saved})
    EXPECT_THAT(stored.value_or(""), testing::HasSubstr('"' + place + '"')) << "for the next start";
  // Missing places are passed over but not forgotten: without folder an open dialog falls back to
  // saved, without both it starts elsewhere, and once saved exists again it is used again.
  ASSERT_TRUE(JOV_Path(folder).DeleteFolder(true));
  choose(JOV_FileOpenDialog(), "");
  EXPECT_EQ(start, saved) << "the other has gone";
  ASSERT_TRUE(JOV_Path(saved).DeleteFolder(true));
  choose(JOV_FileOpenDialog(), "");
  EXPECT_NE(start, saved);
  ASSERT_TRUE(JOV_Path(saved).CreateFolder());
  choose(JOV_FileOpenDialog(), "");
  EXPECT_EQ(start, saved) << "a stick is back";
}

TEST_F(FileDialog, OpensSelectedFilesAfterATypedFolderOrAnErasedName) {
  // The first case starts in an empty folder and gets to the files by typing their folder; the
  // second types a letter and erases it. Neither may keep later clicks from choosing files.
  for (const auto& [from, typed, key] : {std::tuple(MakeTestFolder(), folder, Qt::Key_Return),
                                         std::tuple(folder, std::string("x"), Qt::Key_Backspace)}) {
    JOV_FileOpenDialog dialog;
    AddPictures(dialog);
    dialog.settings.initialPath = from;
    dialog.settings.bMultiple = true;
    Later([&] {
      TypeName(typed.c_str());
      QTest::keyClick(Name(), key);
      auto* list = Window()->findChild<QTreeView*>("treeView");
      const auto row = [&](int i) { return list->model()->index(i, 0, list->rootIndex()); };
      // Row 1 is looked up anew each time, because the root index changes when the dialog enters
      // another folder.
      ASSERT_TRUE(QTest::qWaitFor([&] { return row(1).data().toString() == "b.jpg"; }));
      // Ctrl adds the second row to the selection, where a plain click would replace the first.
      for (const int i : {0, 1})
        QTest::mouseClick(list->viewport(), Qt::LeftButton, Qt::ControlModifier,
                          list->visualRect(row(i)).center());
      QTest::mouseClick(Window()->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Open),
                        Qt::LeftButton);
      if (Window()) Window()->reject();
    });
    EXPECT_TRUE(dialog.DoModal()) << typed;
    EXPECT_EQ(dialog.GetResult().vPaths.size(), 2u);
  }
}

TEST_F(FileDialog, TellsOfACancelAndMayBeDeletedThen) {
  // Lives on the heap because the callback deletes it. DoModal must therefore not touch the dialog
  // once the callback has run.
  auto* dialog = new JOV_FolderChooseDialog;
  dialog->settings.initialPath = folder;
  int calls = 0;
  Later([] { QTest::keyClick(Window(), Qt::Key_Escape); });
  EXPECT_FALSE(dialog->DoModal(nullptr, [&](JOV_FileDialog* closed) {
    ++calls;
    EXPECT_FALSE(closed->GetResult().bChosen);
    EXPECT_TRUE(closed->GetPath().IsEmpty());
    delete closed;
  }));
  EXPECT_EQ(calls, 1);
}

TEST_F(FileDialog, DrawsPicturesToFit) {
  // The picture is four times as wide as high. Even if it fills the width of 100 it is only 25
  // high and, when centred, covers about rows 37 to 62, so (50, 50) lies inside and (50, 30)
  // above.
  JOV_GfxContext2d wide;
  wide.Create(40, 10);
  wide.Erase(0x0000FF);
  const std::string file = folder + "/wide.png";
  ASSERT_TRUE(wide.SaveImage(file));

  JOV_GfxContext2d context;
  context.Create(100, 100);
  JOV_FileOpenDialog dialog;
  EXPECT_FALSE(dialog.DrawPreview(folder + "/c.txt", context));
  ASSERT_TRUE(dialog.DrawPreview(file, context));
  const JOV_Image image = context.CreateImage();
  uint32_t pixel = 0;
  EXPECT_TRUE(image.GetPixel(50, 50, pixel) && (pixel & 0xFFFFFF) == 0x0000FF);
  EXPECT_EQ(image.GetPixelPtr(50, 30)[3], 0) << "nothing above it";
  EXPECT_TRUE(dialog.DrawPreview(InSourceTree("tests/imaging/data/palette.tif"), context));
}

TEST_F(FileDialog, ListsTheFilesOfTheSuggestedFormat) {
  JOV_FileSaveDialog dialog;
  AddPictures(dialog);
  // The last part of the path is the suggested name. Its .jpeg selects JPEG, which hides a.png and
  // moves b.jpg up to row 0.
  dialog.settings.initialPath = folder + "/Plan 1.5.jpeg";
  Later([&] {
    EXPECT_EQ(Formats()->currentIndex(), 1);
    EXPECT_EQ(Name()->text(), "Plan 1.5.jpeg");
    const auto* list = Window()->findChild<QTreeView*>("treeView");
    EXPECT_TRUE(QTest::qWaitFor([&] {
      return list->model()->index(0, 0, list->rootIndex()).data().toString() == "b.jpg";
    }));
    Window()->reject();
  });
  dialog.DoModal();
}

TEST_F(FileDialog, GoesWithItsOwner) {
  auto owner = std::make_unique<JOV_Dialog>();
  ASSERT_TRUE(owner->CreateModeless(TEST_FORM("address")));
  owner->Show(true);
  JOV_FileOpenDialog dialog;
  // The pointer passed to DoModal dangles from here on, so the dialog has to end with its owner,
  // report no choice and not use the pointer again.
  Later([&] { owner.reset(); });
  EXPECT_FALSE(dialog.DoModal(owner.get()));
}

TEST_F(FileDialog, OutlivesAWindowThatWasClosedBeforeIt) {
  auto closed = std::make_unique<QWidget>();
  QApplication::setActiveWindow(closed.get());  // as it stays for a moment
  JOV_FileOpenDialog dialog;
  AddPictures(dialog);
  // No owner was passed, so losing the window that was active at the start must not close the
  // dialog.
  Later([&] {
    closed.reset();
    ASSERT_TRUE(Window());
    TypeName("a.png");
    QTest::keyClick(Name(), Qt::Key_Return);
  });
  EXPECT_TRUE(dialog.DoModal());
}
