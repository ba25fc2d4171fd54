/*
 * Exercises the library, help, pattern, template, instruction, publishing and store windows
 * against real files in temporary and user folders. Most windows here are modal, so a test first
 * lays down its answers with Later, When, Answer, AnswerBox or AnswerFile and then runs the
 * command that blocks until they are given. The library is searched through managers that are
 * rescanned first, so results reflect the disk at that moment. User folders, settings and the
 * edition are shared state, which several tests and the fixture's destructor put back.
 */
#include <QDrag>
#include <QLabel>
#include <QMenu>
#include <QMimeData>
#include <QTextBrowser>
#include <QTreeView>
#include <filesystem>

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "app/main/edition.h"
#include "app/main/help_window.h"
#include "app/online/download_dialog.h"
#include "app/online/publish_dialog.h"
#include "app/online/store.h"
#include "app/projects/project_files.h"
#include "document/text/text_object.h"
#include "editing/text/text_defaults.h"
#include "foundation/files/path_list.h"
#include "library/views/canvas_dialog.h"
#include "library/views/libraries.h"
#include "library/views/library_dialog.h"
#include "library/views/patterns_dialog.h"
#include "platform/file_address.h"
#include "platform/folders.h"
#include "platform/main_queue.h"
#include "platform/timer.h"
#include "support/source_folder.h"
#include "support/test_home.h"
#include "support/test_server.h"
#include "support/waiting_user.h"
#include "ui/controls/web_browser.h"
#include "ui/file_drag.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_folders.h"

namespace {

class LibraryWindowTest : public WaitingUser {
 protected:
  LibraryWindowTest() { JOV_VektAppFolders::CreateFolders(); }
  // The edition is reached by reference and outlives the fixture. A store address set by one test
  // would otherwise still hold in the next.
  ~LibraryWindowTest() override { GetEdition() = {}; }

  // Waits for the scan to finish, so that a search right after it sees files which were just
  // written, moved or deleted.
  JOV_VektMyLibraryManager& Scanned(LibraryKind kind) {
    JOV_VektMyLibraryManager& library = workspace.Get<Libraries>().Get(kind);
    library.RefreshAndWait();
    return library;
  }
  /// Searches in a window, and clicks the first that is found.
  void Pick(const QWidget* in, const char* words) {
    // The words go into whatever the field already holds, so empty words leave an earlier search
    // standing and click its first result once more. The point (30, 30) has to lie in the first
    // thumbnail.
    QTest::keyClicks(Find('eFnd', in), words);
    QTest::mouseClick(Find('uThm', in), Qt::LeftButton, {}, {30, 30});
    Settle();
  }
};

TEST_F(LibraryWindowTest, ItStepsAsideForTheCutPreview) {
  ASSERT_TRUE(ChooseMenuItem('mWns'));
  const auto& library = workspace.Get<JOV_VektMyLibraryDialog>();
  ASSERT_TRUE(ChooseMenuItem('mPrv'));
  EXPECT_FALSE(library.IsVisible());
  ASSERT_TRUE(ChooseMenuItem('mPrv'));
  EXPECT_TRUE(library.IsVisible());
}

TEST_F(LibraryWindowTest, ABuiltInLayoutOpensIt) {
  workspace.Run('mWns');
  workspace.Run('mWns');
  workspace.Run('mWka');
  Settle();
  EXPECT_TRUE(workspace.Get<JOV_VektMyLibraryDialog>().IsVisible());
}

TEST_F(LibraryWindowTest, ItShowsTheFoldersOfThePreferencesOnce) {
  const std::string folder = MakeTestFolder();
  JOV_Path(folder + "/Zebu.svg").WriteFile("<svg/>", true);
  EXPECT_TRUE(Scanned(LibraryKind::kDesigns).Search("zebu").empty());
  // The same folder is given for both settings, and still the one file must be found once and not
  // twice.
  Later([&] {
    for (const long button : {'bLib', 'bArt'}) {
      AnswerFile(folder);
      ClickOn(button);
    }
    ClickOn('ok  ');
  });
  workspace.Run('pref');
  EXPECT_TRUE(workspace.GetSettings().GetArtworkFolder().Equals(folder));
  EXPECT_EQ(Scanned(LibraryKind::kDesigns).Search("zebu").size(), 1);

  // Resetting the folders takes the file out of the library but leaves it on the disk.
  Later([&] {
    for (const long button : {'bLi0', 'bAr0', 'ok  '}) ClickOn(button);
  });
  workspace.Run('pref');
  EXPECT_TRUE(Scanned(LibraryKind::kDesigns).Search("zebu").empty());
  EXPECT_TRUE(JOV_Path(folder + "/Zebu.svg").FileExists());
  // The command has stored the preferences, so the defaults are saved as well and not merely set
  // in memory.
  workspace.GetSettings().SetDefaults();
  workspace.GetSettings().SaveAll();
}

TEST_F(LibraryWindowTest, WhatIsOpenInTheTreeStaysOpenWhenFoldersChange) {
  const std::string own = Libraries::GetUserFolder(LibraryKind::kDesigns).GetPathText();
  std::filesystem::create_directories(own + "/Farm/Cows/Red");
  std::filesystem::create_directories(own + "/Ships");
  ASSERT_TRUE(ChooseMenuItem('mWns'));
  Scanned(LibraryKind::kDesigns);
  const auto* library = NativeView<QWidget>(workspace.Get<JOV_VektMyLibraryDialog>());
  auto* tree = qobject_cast<QTreeView*>(Find('uTre', library));
  // Looks a folder up by its exact name at any depth. The index is fetched anew each time, since
  // one that was kept could be stale after the tree has changed. It is invalid if there is no such
  // folder.
  const auto find = [tree](const char* name) {
    return tree->model()
        ->match(tree->model()->index(0, 0), Qt::DisplayRole, name, 1,
                Qt::MatchExactly | Qt::MatchRecursive)
        .value(0);
  };
  const auto click = [&](const char* name) {
    tree->scrollTo(find(name));
    QTest::mouseClick(tree->viewport(), Qt::LeftButton, {}, tree->visualRect(find(name)).center());
  };
  // Runs a command from a folder's context menu. All answers are prepared before the event is sent
  // at the end, because they have to come while the menu and the box after it are open. An empty
  // name means that no name will be asked for.
  const auto run = [&](const char* folder, long command, const char* name) {
    click(folder);
    // Captured by copy, as it runs after this statement is done. It waits for the popup, finds the
    // entry by its command and clicks in the middle of it.
    platform::PostToMain([=, this] {
      ASSERT_TRUE(QTest::qWaitFor([] { return QApplication::activePopupWidget(); }));
      auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
      const QList<QAction*> items = menu->actions();
      const auto item = std::ranges::find(items, command, GetViewId);
      QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(*item).center());
    });
    if (command == 'mDel') AnswerBox('ok  ');
    if (*name)
      When('eNam', [=, this] {
        TypeInto('eNam', name);
        ClickOn('ok  ');
      });
    const QPoint point = tree->visualRect(find(folder)).center();
    QContextMenuEvent event(QContextMenuEvent::Mouse, point, tree->viewport()->mapToGlobal(point));
    QApplication::sendEvent(tree->viewport(), &event);
  };
  tree->expand(find("Farm"));
  tree->expand(find("Cows"));
  // The new folder becomes the current one, which also opens Ships around it. That is why Ships is
  // expected to be open further down, though the test never expanded it.
  run("Ships", 'mNew', "Ferries");
  EXPECT_EQ(tree->currentIndex(), find("Ferries"));
  run("Farm", 'mRen', "Zoo");
  // Under its new name the folder is sorted again: Farm would stand before Ships, Zoo stands right
  // after it.
  EXPECT_EQ(find("Zoo").row(), find("Ships").row() + 1);
  run("Red", 'mDel', "");
  EXPECT_FALSE(find("Red").isValid());
  // Made behind the window's back, so that the rescan has to change the tree. The open folders
  // must survive this, including the renamed one.
  std::filesystem::create_directories(own + "/Cars");
  Scanned(LibraryKind::kDesigns);
  for (const char* name : {"Zoo", "Ships"}) EXPECT_TRUE(tree->isExpanded(find(name))) << name;
  EXPECT_TRUE(find("Cars").isValid());

  // The folder is clicked twice with a search in between. The second click is on the folder that
  // was clicked last, and it must still clear the search and show the folder.
  click("Zoo");
  QTest::keyClicks(Find('eFnd', library), "x");
  click("Zoo");
  EXPECT_EQ(qobject_cast<QLineEdit*>(Find('eFnd', library))->text(), "") << "it is shown again";
  std::filesystem::remove_all(own);
}

TEST_F(LibraryWindowTest, AProjectBringsItsInstructions) {
  const std::string folder = MakeTestFolder();
  const JOV_VektFileEntry entry{.path = folder + "/Box.mlu5"};
  Data().GetProjectInfo() = {.helpType = JOV_VektProjectInfo::kTextHelp, .helpText = "Fold it"};
  // The instructions are taken from the saved project file and not from the open document. The
  // help text ends up in an index.html in the given folder.
  ASSERT_TRUE(SaveDocument(workspace, entry.path) && entry.ExtractInstructions(folder));
  EXPECT_THAT(*JOV_Path(folder + "/index.html").ReadFile(), testing::HasSubstr("Fold it"));
}

TEST_F(LibraryWindowTest, AProjectFromTheStoreTellsOfDesignsThatAreMissing) {
  const JOV_Path file = MakeTestFolder() + "/Card.mlu5";
  Data().GetProjectInfo().id = 12;
  AddBox(1, 1, 1, 1)->AddZ(4711);
  ASSERT_TRUE(SaveDocument(workspace, file) && OnCloseProject(workspace));
  // Opened once while no store address is set, where missing designs are no matter. The same file
  // is then opened with an address.
  ASSERT_TRUE(OpenDocument(workspace, file) && OnCloseProject(workspace));  // without a store
  // Names under .invalid are reserved and never resolve, so no server can answer here.
  GetEdition().sStore = "https://store.invalid";
  int questions = 0;
  platform::Timer user;
  user.Start(5, [&] {
    QWidget* modal = QApplication::activeModalWidget();
    // The progress window is modal too, but it is neither a question nor to be closed, so it is
    // passed over before counting.
    if (!modal || modal->objectName().contains(QLatin1String("PleaseWait"))) return;
    ++questions;
    modal->close();
  });
  EXPECT_TRUE(OpenDocument(workspace, file));
  EXPECT_EQ(questions, 1);
  // Declining the question must not keep the project from opening with what it has.
  EXPECT_FALSE(Page().IsEmpty());
}

TEST_F(LibraryWindowTest, AClickPutsAShippedShapeOnTheMatInOneStep) {
  ASSERT_TRUE(ChooseMenuItem('mWns'));
  Scanned(LibraryKind::kDesigns);
  auto& library = workspace.Get<JOV_VektMyLibraryDialog>();
  Pick(NativeView<QWidget>(library), "soft star");
  EXPECT_EQ(library.GetDesigns().GetView().GetEntries().size(), 1);
  ASSERT_EQ(Page().GetRoot().GetChildren().size(), 1);
  // The next lies beside it in the layers, not in it: nesting would take the two for one.
  Pick(NativeView<QWidget>(library), "");
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 2);
  // Two undos for two clicks: an empty page after them shows that each shape came in as a single
  // step.
  EXPECT_TRUE(workspace.Run('undV'));
  EXPECT_TRUE(workspace.Run('undV'));
  EXPECT_TRUE(Page().IsEmpty());

  library.ShowPage(library.kFonts);
  Settle();
  // Back on an empty page, so the one object expected here is what the click in the list of fonts
  // has added.
  QTest::mouseClick(Find('uStv', NativeView<QWidget>(library)), Qt::LeftButton, {}, {90, 20});
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 1);

  workspace.CloseDocument(Data());
  Settle();
  EXPECT_FALSE(library.IsVisible());
  workspace.NewDocument();
  Settle();
  EXPECT_TRUE(library.IsVisible());
  QTest::keyClick(NativeView<QWidget>(library), Qt::Key_Escape);
  Settle();
  // Closing by Escape must also clear the setting, unlike the closing of the document above, after
  // which the library returned by itself.
  EXPECT_FALSE(library.IsVisible() || workspace.GetSettings().lstwnd_shape_sh);
}

TEST_F(LibraryWindowTest, MovingReplacesNothingAndUnlinkingDeletesNothing) {
  const JOV_Path own = Libraries::GetUserFolder(LibraryKind::kDesigns), outside = MakeTestFolder();
  const JOV_Path heart = InSourceTree("resources/Library/Hearts/Heart.svg");
  JOV_Path theirs;
  // A file of the same name now lies in the target folder, and `theirs` receives its path. Both
  // moving and linking below must leave it alone.
  ASSERT_TRUE(heart.CopyTo(outside, {}, false, &theirs));
  LibraryFileCommands commands(workspace, LibraryKind::kDesigns, nullptr);
  const JOV_Path copy = commands.AddFiles({heart}, own);
  // The same file added again doesn't replace the first copy but gets the next free name.
  EXPECT_EQ(commands.AddFiles({heart}, own).GetFileName(), "Heart 2.svg");
  Answer('ok  ');
  // The target already has a Heart.svg, so the move is refused with a box and the copy stays where
  // it was.
  commands.OnMoveFolderChosen({.path = copy.GetPathText()}, outside);
  EXPECT_TRUE(copy.FileExists());

  Answer('ok  ');
  const JOV_Path link = commands.LinkFolder(outside, own);
  // The linked folder is found under its own name. Unlinking then removes the link in the library,
  // while the file behind it still exists.
  EXPECT_EQ(Scanned(LibraryKind::kDesigns).Search(outside.GetFileName()).size(), 1);
  commands.Unlink(link);
  EXPECT_TRUE(theirs.FileExists() && !link.FileExists());
  own.DeleteFolderContents(true);
}

TEST_F(LibraryWindowTest, WhatIsRefusedIsToldInOneWindow) {
  const JOV_Path own = Libraries::GetUserFolder(LibraryKind::kDesigns);
  const std::string folder = MakeTestFolder();
  std::vector<JOV_Path> files{InSourceTree("resources/Library/Hearts/Heart.svg")};
  for (const char* name : {"/a.txt", "/b.txt", "/c.zip", "/d.txt", "/e.txt", "/f.txt"}) {
    files.emplace_back(folder + name);
    ASSERT_TRUE(files.back().WriteFile("no design", true));
  }
  std::vector<std::string> told;
  // Two boxes are expected, one for the files that are no designs and one for the archive. Each
  // entry answers one box and keeps its text.
  for (int box = 0; box < 2; ++box)  // the archive is another's to open
    When('btn3', [&] {
      told.push_back(qobject_cast<QLabel*>(Find('text', Modal()))->text().toStdString());
      ClickOn('btn3');
    });
  LibraryFileCommands commands(workspace, LibraryKind::kDesigns, nullptr);
  EXPECT_EQ(commands.AddFiles(files, own).GetFileName(), "Heart.svg");
  ASSERT_EQ(told.size(), 2);
  // Five text files are refused. Three are named and the other two, e.txt and f.txt, are counted.
  // The archive between them isn't in this list, as it gets its own box.
  EXPECT_THAT(told[0], testing::StartsWith("a.txt, b.txt, d.txt and 2 more:"));
  EXPECT_THAT(told[1], testing::HasSubstr("archive of designs"));
  own.DeleteFolderContents(true);
}

TEST_F(LibraryWindowTest, AFolderThatIsOpenedIsToldToBelongThere) {
  const std::string folder = MakeTestFolder() + "/Hearts.mlu5";
  // A folder with the ending of a project, so only a look at the disk tells that it can't be
  // opened as one. The design beside it still has to come in.
  JOV_Path(folder).CreateFolder();
  std::string told;
  When('btn3', [&] {
    told = qobject_cast<QLabel*>(Find('text', Modal()))->text().toStdString();
    ClickOn('btn3');
  });
  OpenFiles(workspace, {folder, InSourceTree("resources/Library/Hearts/Heart.svg")});
  EXPECT_THAT(told, testing::StartsWith("Folders belong in the library."));
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 1);
}

TEST_F(LibraryWindowTest, APatternIsUsedAsSoonAsItIsAdded) {
  const std::string file = MakeTestFolder() + "/Dots.png";
  ASSERT_TRUE(QImage(8, 8, QImage::Format_RGB32).save(QString::fromStdString(file)));
  LibraryBrowser browser(workspace, LibraryKind::kPatterns);
  std::string used;
  // Attached before the file is dropped, since the event is what the test waits for. Adding the
  // file may end later than the call, hence the wait below.
  browser.m_EventUse.Attach([&](const JOV_Path& path) { used = path.GetFileName(); });
  browser.Create();
  static_cast<JOV_Dialog&>(browser).OnDropFile(file);
  EXPECT_TRUE(QTest::qWaitFor([&] { return used == "Dots.png"; }));
  Libraries::GetUserFolder(LibraryKind::kPatterns).DeleteFolderContents(true);
}

TEST_F(LibraryWindowTest, AnOpenProjectFollowsItsFileUnlessSomebodyElseHasWrittenIt) {
  const std::string first = MakeTestFolder(), second = MakeTestFolder();
  const JOV_Path here = first + "/Sign.mlu5", there = second + "/Sign.mlu5";
  LibraryFileCommands commands(workspace, LibraryKind::kProjects, nullptr);
  ASSERT_TRUE(SaveDocument(workspace, here));
  commands.OnMoveFolderChosen({.path = here.GetPathText()}, second);
  EXPECT_TRUE(Data().GetFilePath().Equals(there));
  AddBox(1, 1, 1, 1);
  // Saving must write to the new place. If the document had kept its old path, the file would
  // appear there again.
  EXPECT_TRUE(OnSave(workspace));
  EXPECT_FALSE(here.FileExists());

  // The projects below the folder are held while the folder still has its old name. The returned
  // function is called after each rename and gives the open document its path under the new one.
  const auto follow = commands.HoldProjects(second);
  std::filesystem::rename(second, second + " 2");
  follow(second + " 2");
  EXPECT_TRUE(Data().GetFilePath().Equals(second + " 2/Sign.mlu5"));
  std::filesystem::rename(second + " 2", second);
  follow(second);

  // Another time on the file looks as if somebody else had written it since. The document then
  // doesn't follow the move and keeps its path.
  std::filesystem::last_write_time(there.GetPathText(), {});
  commands.OnMoveFolderChosen({.path = there.GetPathText()}, first);
  EXPECT_TRUE(Data().GetFilePath().Equals(there));
}

TEST_F(LibraryWindowTest, ADesignIsAddedMarkedAndMovedAndKeepsItsMarks) {
  const JOV_Path own = Libraries::GetUserFolder(LibraryKind::kDesigns);
  const JOV_Path outside = MakeTestFolder() + "/Zebu.svg", inner = own.GetPathText() + "/Farm";
  ASSERT_TRUE(outside.WriteFile("<svg/>", true) && inner.CreateFolder());
  const auto search = [this](const char* word) {
    return Scanned(LibraryKind::kDesigns).Search(word);
  };
  // Scans and searches on every use, because the path changes when the file is moved and the marks
  // when they are set. at(0) throws if the search finds nothing.
  const auto zebu = [&] { return JOV_VektFileEntry(*search("zebu").at(0)); };
  LibraryFileCommands commands(workspace, LibraryKind::kDesigns, &window);
  AnswerFile(outside.GetPathText());
  EXPECT_TRUE(commands.ChooseFiles(own).FileExists());
  commands.ToggleFavorite(zebu());
  When('eNam', [this] {
    TypeInto('eNam', "cattle");
    ClickOn('ok  ');
  });
  commands.EditTags(zebu());
  AnswerFile(inner.GetPathText());
  commands.ChooseMoveFolder(zebu());
  EXPECT_THAT(zebu().path, testing::EndsWith("/Farm/Zebu.svg"));
  // The tag isn't part of the name, so this search finds the file by its mark, which has to be
  // known under the new path as well.
  EXPECT_EQ(search("cattle").size(), 1);
  EXPECT_EQ(Scanned(LibraryKind::kDesigns).GetMarked(LibraryMarks::kFavorites).size(), 1);
  AnswerBox('ok  ');  // it has none
  commands.ShowInstructions(zebu());
  // Takes the favourite back, so that no mark stays behind for a file that is deleted next.
  commands.ToggleFavorite(zebu());
  own.DeleteFolderContents(true);
}

TEST_F(LibraryWindowTest, ADraggedFileArrivesUnderItsNameThoughThatIsNoUtf8) {
  // \xFC alone is no valid UTF-8, and the space and the # have meanings or need escaping in a URL.
  // The path must come out of the drag's data byte for byte. The r ends the escape, as it is no
  // hex digit.
  const std::string file = "/my designs/T\xFCr #1.svg";
  const auto& view = workspace.Get<JOV_VektMyLibraryDialog>().GetDesigns().GetView();
  DragFile(view, file, nullptr);
  const auto* drag = NativeView<QWidget>(view)->findChild<QDrag*>();
  ASSERT_TRUE(drag);
  EXPECT_THAT(platform::LocalFiles(*drag->mimeData()), testing::ElementsAre(file));
}

TEST_F(LibraryWindowTest, TheHelpOpensByItsKeyAndGoesBackAndForth) {
  Press(Qt::Key_F1);
  auto& help = workspace.Get<HelpWindow>();
  ASSERT_TRUE(help.IsVisible() && help.ShowHelpPage("scan/intro"));
  // An unknown page is refused and must not enter the history: the step back below leads to the
  // start page, which it couldn't if the failed page counted.
  EXPECT_FALSE(help.ShowHelpPage("nothing"));
  // The first entry names the pair's type, which the braced ones after it take over. They run in
  // this order, as "forward" needs the step back before it.
  for (const auto& [button, isIndex] : {std::pair('back', true), {'forw', false}, {'home', true}}) {
    Click(help, button);
    const QString page = qobject_cast<QTextBrowser*>(ViewOf(help, 'page'))->toPlainText();
    EXPECT_EQ(page.contains("Your first cut"), isIndex);
  }
}

TEST_F(LibraryWindowTest, APatternFillsTheSelectionUnlessItIsCancelled) {
  Scanned(LibraryKind::kPatterns);
  Select({AddBox(1, 1, 2, 2)});
  const auto look = [this] { return Page().GetRoot().GetChild(0)->GetAppearance(); };
  for (const long button : {'not!', 'ok  '}) {
    Later([&] {
      Pick(QApplication::activeModalWidget(), "polka");
      // The selection already shows the pattern while the window is open. Cancelling has to take
      // it back, together with the default for new shapes.
      EXPECT_EQ(look().fillType, FillType::kPattern);
      TypeInto('eWid', "0.5 in");
      ClickOn(button);
    });
    ASSERT_TRUE(workspace.Run('mFPt'));
    EXPECT_EQ(look().fillType == FillType::kPattern, button == 'ok  ');
    EXPECT_EQ(workspace.GetDefaultAppearance().pattern != nullptr, button == 'ok  ');
  }
  // The width was typed and the height is checked: the pattern keeps its proportions. One undo
  // then leads back to the colour, so search, choice and size are a single step.
  EXPECT_NEAR(look().pattern->m_fHeight, 0.5, 1e-3);
  EXPECT_TRUE(workspace.Run('undV'));
  EXPECT_EQ(look().fillType, FillType::kColor);
}

TEST_F(LibraryWindowTest, APatternIsChosenByAClickWithAnUnsteadyHand) {
  Scanned(LibraryKind::kPatterns);
  Later([&] {
    QWidget* view = Find('uThm', QApplication::activeModalWidget());
    QTest::mousePress(view, Qt::LeftButton, {}, {30, 30});
    // A move names no button that changed, but the left one among those held. From (30, 30) to
    // (50, 50) is farther than Qt's usual distance for starting a drag, and still it must count as
    // a click.
    QMouseEvent move(QEvent::MouseMove, QPoint(50, 50), view->mapToGlobal(QPoint(50, 50)),
                     Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(view, &move);
    QTest::mouseRelease(view, Qt::LeftButton, {}, {50, 50});
    ClickOn('ok  ');
  });
  ASSERT_TRUE(workspace.Run('mFPt'));
  EXPECT_TRUE(workspace.GetDefaultAppearance().pattern);
}

TEST_F(LibraryWindowTest, LookingAtAPictureLeavesItAsItsShapesAreTurned) {
  JOV_Image image;
  ASSERT_TRUE(image.Create(4, 4, 24));
  JOV_VektPatternFill picture;
  picture.m_pPicture = JOV_VektPicture::FromImage(image);
  picture.m_bTransformSync = true;
  JOV_VektSelection::Objects boxes{AddBox(1, 1, 2, 2), AddBox(4, 1, 2, 2)};
  for (JOV_VektObject* box : boxes) {
    box->SetPatternFill(&picture);
    box->SetFillType(FillType::kPattern);
  }
  // Turned after the fill was set, so that the picture turns along. Both boxes now have different
  // angles, and confirming the window unchanged must not write one value to both.
  boxes[1]->RotateAboutCenter(30);
  Select(boxes);
  const auto turn = [&] { return boxes[1]->GetAppearance().pattern->m_fRotate; };
  const double before = turn();
  Answer('ok  ');
  ASSERT_TRUE(workspace.Run('mFPt'));
  // Makes sure that the turn reached the picture, without which the comparison after it would
  // prove nothing.
  EXPECT_NE(before, 0);
  EXPECT_EQ(turn(), before);
}

TEST_F(LibraryWindowTest, APhotographCoversEachShapeAndAPatternStartsAfresh) {
  Scanned(LibraryKind::kPatterns);
  const std::string file = MakeTestFolder() + "/photo.png";
  QImage photo(400, 200, QImage::Format_RGB32);
  // 2835 dots per metre are 72 per inch, so the photo would be about 5.56 by 2.78 inches by
  // itself. The sizes expected below are others and therefore come from the shapes.
  photo.setDotsPerMeterX(2835);
  photo.setDotsPerMeterY(2835);
  photo.fill(Qt::red);
  photo.save(QString::fromStdString(file));
  const JOV_VektSelection::Objects boxes{AddBox(1, 1, 2, 2), AddBox(4, 1, 6, 1)};
  boxes[1]->RotateAboutCenter(90);
  Select(boxes);
  const auto laid = [&](size_t i) { return *boxes[i]->GetAppearance().pattern; };
  Later([&] {
    AnswerFile(file);
    ClickOn('bFil');
    // The photo is twice as wide as high. To cover a box of 2 by 2 it has to be 4 wide, and 2
    // percent are added: 4.08 by 2.04. Centred, it begins at (2 - 4.08) / 2 = -1.04 and (2 - 2.04)
    // / 2 = -0.02 from the box's corner.
    EXPECT_NEAR(laid(0).m_fWidth, 4 * 1.02, 1e-3);
    EXPECT_NEAR(laid(0).m_fOriginX, -1.04, 1e-3);
    EXPECT_NEAR(laid(0).m_fOriginY, -0.02, 1e-3);
    // This box is 6 by 1 and turned upright, so the height decides: 6 * 1.02 = 6.12.
    EXPECT_NEAR(laid(1).m_fHeight, 6 * 1.02, 1e-3);
    // A pattern after a photo must not inherit the photo's size and offset. The photo chosen again
    // then has to be fitted anew to each shape.
    Pick(QApplication::activeModalWidget(), "polka");
    EXPECT_LE(laid(0).m_fWidth, 4);
    EXPECT_EQ(laid(0).m_fOriginX, 0);
    AnswerFile(file);
    ClickOn('bFil');
    ClickOn('ok  ');
  });
  ASSERT_TRUE(workspace.Run('mFPt'));
  EXPECT_NEAR(laid(0).m_fWidth, 4 * 1.02, 1e-3);
  EXPECT_NEAR(laid(1).m_fHeight, 6 * 1.02, 1e-3);

  // The next shape gets the fill as the last one has it, also by the eyedropper.
  const auto next = [this] { return *workspace.GetDefaultAppearance().pattern; };
  Select({boxes[0]});
  EXPECT_EQ(next().m_fWidth, laid(0).m_fWidth);
  EXPECT_EQ(next().m_fOriginX, laid(0).m_fOriginX);
  // Selecting nothing keeps the default of the last shape. The eyedropper then takes the fill of
  // the first box, which covers the point (2, 2).
  Select({boxes[1]});
  Select({});
  EXPECT_EQ(next().m_fWidth, laid(1).m_fWidth);
  ChooseTool(ToolId::kEyeDropper);
  ClickAt({2, 2});
  EXPECT_EQ(next().m_fWidth, laid(0).m_fWidth);

  // A field is for all of them, and the picture stays whole in the largest shape. Letters, on which
  // it isn't fitted, don't count.
  JOV_VektObjectGroupText& word = AddText(workspace, TextKind::kPlain, {1, 8});
  word.InsertText("ab", {});
  JOV_VektPatternFill large = laid(1);
  // Far larger than what the boxes need. If the letters counted as the largest shape, the result
  // would be 50 and not 6.12.
  large.m_fWidth = large.m_fHeight = 50;
  word.SetPatternFill(&large);
  word.SetFillType(FillType::kPattern);
  Select({&word, boxes[0], boxes[1]});
  Later([&] {
    TypeInto('eAng', "10");
    ClickOn('ok  ');
  });
  ASSERT_TRUE(workspace.Run('mFPt'));
  // The first box had a picture 2.04 high. A value typed for all of them gives it the same size as
  // the upright box, where 6.12 is needed to cover it.
  EXPECT_NEAR(laid(0).m_fHeight, 6 * 1.02, 1e-3);
  EXPECT_NEAR(laid(1).m_fHeight, 6 * 1.02, 1e-3);
}

TEST_F(LibraryWindowTest, ATemplateComesInItsTrueSize) {
  Scanned(LibraryKind::kTemplates);
  Later([&] {
    Pick(QApplication::activeModalWidget(), "card");
    // Typed as -270 and stored as 270, since the canvas counts the angle the other way round.
    TypeInto('eAng', "-270");
    ClickOn('cFlH');
    ClickOn('ok  ');
  });
  ASSERT_TRUE(workspace.Run('mCnv'));
  Later([&] {
    // Removal shows at once while the window is open, and cancelling brings the template back, as
    // the checks after the next window confirm.
    ClickOn('bRem');
    EXPECT_FALSE(Page().GetCanvasObject());
    ClickOn('not!');
  });
  ASSERT_TRUE(workspace.Run('mCnv'));
  // Another template starts without the flip that was set for the card. This choice is cancelled
  // too, so the card is still there below.
  Later([&] {
    Pick(QApplication::activeModalWidget(), "mug");
    EXPECT_FALSE(Page().GetCanvasObject()->GetSettings().flipHorizontal) << "of the one before";
    ClickOn('not!');
  });
  ASSERT_TRUE(workspace.Run('mCnv'));
  const JOV_VektObjectCanvas* canvas = Page().GetCanvasObject();
  ASSERT_TRUE(canvas && Page().IsCanvasVisible());
  EXPECT_EQ(canvas->GetSettings().angle, 270) << "which counts to the left";
  EXPECT_EQ(canvas->GetName(), "Card");
  EXPECT_NEAR(canvas->GetSize().x, 7, 1e-6);
  EXPECT_NEAR(canvas->GetCenter().y, Data().GetMatSizeOriented().y / 2, 1e-6);

  // Looking at it makes no step, and choosing it was one.
  const JOV_Rect<double> box = canvas->GetBounds();
  // Confirmed without a change. If that made a step, the one undo after it would take back that
  // step and leave the template on the page.
  Answer('ok  ');
  ASSERT_TRUE(workspace.Run('mCnv'));
  ASSERT_TRUE(workspace.Run('undV'));
  EXPECT_FALSE(Page().GetCanvasObject() || Page().IsCanvasVisible() || History().IsModified());
  ASSERT_TRUE(workspace.Run('redV'));
  ASSERT_TRUE(Page().GetCanvasObject() && Page().IsCanvasVisible());
  // Redo has to restore the whole choice: the place and size as well as the flip.
  EXPECT_EQ(Page().GetCanvasObject()->GetBounds(), box);
  EXPECT_TRUE(Page().GetCanvasObject()->GetSettings().flipHorizontal);
}

TEST_F(LibraryWindowTest, ATemplateInUserUnitsGoesByThePreferences) {
  const JOV_Path file(MakeTestFolder() + "/tag.svg");
  // The numbers carry no unit, so the preference decides: at 96 to the inch a width of 192 becomes
  // 2.
  file.WriteFile("<svg><rect width='192' height='96'/></svg>", true);
  workspace.GetSettings().svg_dpi = 2;  // 96
  Later([&] {
    AnswerFile(file.GetPathText());
    ClickOn('bFil');
    ClickOn('ok  ');
  });
  ASSERT_TRUE(workspace.Run('mCnv'));
  EXPECT_NEAR(Page().GetCanvasObject()->GetSize().x, 2, 1e-6);
  workspace.GetSettings().svg_dpi = 0;
}

TEST_F(LibraryWindowTest, InstructionsShowTheirPicturesAndReadNoPipe) {
  const std::string folder = MakeTestFolder();
  // Opening a pipe that nobody writes to blocks the reader. The page names it both as a style
  // sheet and as a picture, so a view that opened it would hang the test right here.
  ASSERT_EQ(mkfifo((folder + "/pipe").c_str(), 0600), 0);
  ASSERT_TRUE(QImage(7, 5, QImage::Format_Mono).save(QString::fromStdString(folder + "/a.png")));
  const JOV_Path page(folder + "/index.html");
  page.WriteFile(R"(<link rel="stylesheet" type="text/css" href="pipe"/>
                    <img src="a.png"><img src="pipe">Fold here)",
                 false);
  struct Instructions : JOV_Dialog {
    JOV_WebBrowserControl browser{this, 'page'};
  } dialog;
  ASSERT_TRUE(dialog.CreateModeless("JOVNS_VektInstructionsWindowController"));
  ASSERT_TRUE(dialog.browser.NavigateToFile(page));
  auto* view = NativeView<QTextBrowser>(dialog.browser);
  // Painting makes the view ask for its pictures, which merely loading the page need not do.
  view->grab();
  EXPECT_TRUE(view->toPlainText().contains("Fold here"));
  // The name is relative, so a width of 7 shows that it was resolved against the folder of the
  // page.
  const QVariant picture = view->document()->resource(QTextDocument::ImageResource, {"a.png"});
  EXPECT_EQ(picture.value<QPixmap>().width(), 7);
}

TEST_F(LibraryWindowTest, TheStoreIsThereOnlyWithAnAddress) {
  // Without an address these commands neither stand in the menu nor can be run by their code.
  for (const long code : {'mBuy', 'mDWM', 'mSnc', 'mLgI', 'mUpd', 'mPub', 'mShP'})
    EXPECT_FALSE(MenuItem(code) || workspace.Run(code));

  TestServer server([](const std::string& request) {
    // Answers by kind: a login gets an account, other POST requests get an order of two files, and
    // the rest, the downloads, get a small drawing.
    return TestServer::Reply(
        request.starts_with("POST /account/login") ? "<account userid='7' token='t0ken'/>"
        : request.starts_with("POST")              ? "<order><file name='Bought.svg' path='/1'/>"
                                                     "<file name='run.desktop' path='/2'/></order>"
                                                   : "<svg/>");
  });
  GetEdition().sStore = server.GetUrl();
  AddBox(1, 1, 1, 1)->AddZ(4711);
  // The command finds nobody signed in and asks first, so the answers must be ready before it
  // runs.
  Later([&] {
    TypeInto('eUsr', "ada");
    TypeInto('ePwd', "secret");
    ClickOn('ok  ');
  });
  ASSERT_TRUE(workspace.Run('mSnc'));
  const JOV_VektDownloadManager& queue = workspace.Get<JOV_VektDownloadManagerDialog>().GetQueue();
  // Downloads go on after the command has returned. The requests can be counted only when the
  // queue is idle.
  platform::ServeMainUntil([&] { return queue.IsIdle(); });
  // Login, order and one download make three. The order names two files, so run.desktop was not
  // fetched, and one recent download is found below.
  ASSERT_EQ(server.GetRequests().size(), 3);
  // The number is the one given to the box above, so the order asks for the design which the open
  // document lacks.
  EXPECT_THAT(server.GetRequests()[1], testing::EndsWith("missing=4711"));
  EXPECT_EQ(Scanned(LibraryKind::kDesigns).GetMarked(LibraryMarks::kRecentDownloads).size(), 1);

  JOV_PathList preferences;
  JOV_Path(platform::GetFolder(platform::Folder::kPreferences)).GetChildPaths(preferences);
  // Neither the token nor the password may stand readable in a preferences file. The token must
  // still be known to LoadStoreAccount afterwards. A file that can't be read counts as empty.
  for (const JOV_Path& file : preferences)
    EXPECT_THAT(file.ReadFile().value_or(""), testing::Not(testing::ContainsRegex("t0ken|secret")));
  EXPECT_EQ(LoadStoreAccount().token, JOV_String("t0ken"));
  // For somebody who is signed in the same command signs out.
  ASSERT_TRUE(workspace.Run('mLgI'));
  EXPECT_FALSE(LoadStoreAccount().IsSignedIn());
}

TEST_F(LibraryWindowTest, PublishingStoresOnlyWhatWasChanged) {
  JOV_VektPublishDialog dialog;
  dialog.items = {{.title = "Rose", .texts = {"Nature", "R-1"}},
                  {.title = "Tulip", .texts = {"", "T-2"}}};
  Later([&] {
    // A title may have 30 characters: 31 are refused by ApplyValues, and 30 are accepted.
    TypeInto('eTit', std::string(31, 'x').c_str());
    EXPECT_FALSE(dialog.ApplyValues(false));
    TypeInto('eTit', std::string(30, 'x').c_str());
    ViewOf(dialog, 'uLst')->setFocus();
    // With both items selected, a field holds for both. Only the one that is typed into may be
    // stored, as the other texts of the two differ.
    Press(Qt::Key_A, Qt::ControlModifier);
    TypeInto('eKy1', "flower");
    EXPECT_TRUE(dialog.ApplyValues(false));
    ClickOn('not!');
  });
  dialog.Run(nullptr);
  EXPECT_EQ(dialog.items[0].title.GetLength(), 30);
  // The second item keeps its empty first text and its "T-2" and gains "flower" as the third. The
  // list has grown from two to seven texts, of which the last four are not compared.
  EXPECT_THAT(dialog.items[1].texts,
              testing::ElementsAre(JOV_String(), JOV_String("T-2"), JOV_String("flower"),
                                   testing::_, testing::_, testing::_, testing::_));
}

}  // namespace
