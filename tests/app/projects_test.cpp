/*
 * Takes projects through saving, opening, closing, reverting and recovery by way of menu commands
 * and their windows, and checks the open documents, their undo state and the files on disk. A
 * command blocks while its window is open, so a test queues its replies first and a timer gives
 * them one after the other from inside the window's event loop. Replies that depend on more than a
 * button or a file name are run by Later instead. Change adds a step to the history that counts as
 * unsaved work until the document is saved.
 */
#include <QLineEdit>
#include <QPointer>
#include <QProcess>
#include <QTimer>
#include <deque>
#include <filesystem>

#include "app/files/import_files.h"
#include "app/main/running_processes.h"
#include "app/projects/project_files.h"
#include "app/projects/welcome.h"
#include "formats/format_table.h"
#include "platform/process.h"
#include "project/project_file.h"
#include "project/sample_project.h"
#include "support/full_disk.h"
#include "support/test_home.h"
#include "support/test_window.h"
#include "workspace/data_list.h"
#include "workspace/file_openers.h"
#include "workspace/recovery/auto_save.h"
#include "workspace/recovery/recovery.h"
#include "workspace/settings/app_folders.h"
#include "workspace/tables/list_table.h"

namespace {

using Folders = JOV_VektAppFolders;

struct Projects : testing::Test, TestWindow {
  Projects() {
    Folders::CreateFolders();
    // The welcome screen and the list of recent files show what earlier tests have opened, and the
    // tests click on the first entry.
    ClearRecentProjects();
    QObject::connect(&m_Timer, &QTimer::timeout, [this] { TakeTurn(); });
    m_Timer.start(2);
  }
  // A reply left over means that a window which the test expected did not come.
  ~Projects() override { EXPECT_TRUE(m_vAnswers.empty()); }

  /// What the user does in the next windows, one after the other: a button's words, or a file.
  void Answers(std::initializer_list<std::string> answers) { m_vAnswers = answers; }
  // Each call makes one undoable step and one more box, so CountObjects tells how many changes a
  // document holds.
  void Change() {
    UndoScope step(workspace, JOV_String("Box"));
    AddBox(1, 1, 1, 1);
    step.Commit();
    Settle();
  }
  size_t CountObjects() { return Page().GetRoot().GetChildren().size(); }
  int CountDocuments() { return workspace.GetDocuments().GetCount(); }

  const std::string folder = MakeTestFolder();
  const JOV_Path file{folder + "/sign.mlu5"};

 private:
  void TakeTurn() {
    QWidget* modal = QApplication::activeModalWidget();
    // With no reply queued the window is left alone, so that a function given to Later can deal
    // with it.
    if (!modal || m_vAnswers.empty()) return;
    const QString answer = QString::fromStdString(m_vAnswers.front());
    // A reply that begins with a slash is a path and goes into the file dialog's name field; it is
    // not compared with the buttons there.
    if (auto* name = modal->findChild<QLineEdit*>("fileNameEdit"); name && answer.startsWith('/')) {
      // Taken off before Return is sent, so that the next tick doesn't type the same name again.
      m_vAnswers.pop_front();
      name->setText(answer);
      QTest::keyClick(name, Qt::Key_Return);
      return;
    }
    // If no visible button has these words the reply stays in the queue and is tried again at the
    // next tick, when the right window may be up.
    for (auto* button : modal->findChildren<QAbstractButton*>())
      if (button->isVisible() && button->text().remove('&') == answer) {
        m_vAnswers.pop_front();
        // Posted, so that the click runs after this slot has returned. A window that the click
        // opens then doesn't hold up the timer that has to answer it.
        return platform::PostToMain([button] { button->click(); });
      }
  }

  std::deque<std::string> m_vAnswers;
  QTimer m_Timer;
};

TEST_F(Projects, AreSavedClosedAndOpenedFromTheWelcomeScreen) {
  Change();
  // Given without an extension, which the save has to add.
  Answers({folder + "/sign"});
  ASSERT_TRUE(ChooseMenuItem('save'));
  EXPECT_EQ(Data().GetFilePath().GetFileName(), "sign.mlu5");
  Change();
  ChooseMenuItem('save');
  ChooseMenuItem('clos');
  ASSERT_TRUE(Find('uThb'));
  // Clicks within the first thumbnail, that of the project just closed.
  QTest::mouseClick(Find('uThb'), Qt::LeftButton, {}, {60, 60});
  Settle();
  ASSERT_EQ(CountDocuments(), 1);
  // Both boxes are there, so the second save went into the same file without asking for a name.
  EXPECT_EQ(CountObjects(), 2u);
  EXPECT_FALSE(History().IsModified() || Find('uThb'));

  OpenFiles(workspace, {file});
  // Choosing a project that is open already must not open it twice.
  EXPECT_TRUE(ChooseFromMenuList(workspace, 'lRec', 0));
  EXPECT_EQ(CountDocuments(), 1);
}

TEST_F(Projects, WhatIsDroppedTogetherLiesSideBySideInEachProject) {
  Change();
  ASSERT_TRUE(SaveDocument(workspace, file) && OnCloseProject(workspace));
  const std::string a = folder + "/a.svg", b = folder + "/b.svg";
  for (const std::string& drawing : {a, b})
    JOV_Path(drawing).WriteFile("<svg><path d='M0 0h50v50z'/></svg>", true);
  // All five arrive before events are handled. The first two drawings share a document, the
  // project opens its own, and the last two join it there.
  for (const std::string& dropped : {a, b, file.GetPathText(), a, b}) window.OnDropFile(dropped);
  Settle();
  ASSERT_EQ(CountDocuments(), 2);
  // The box that the project was saved with and the two drawings.
  ASSERT_EQ(CountObjects(), 3u);
  const auto boxOf = [this](int document, size_t object) {
    return workspace.GetDocuments()
        .GetAt(document)
        ->GetCurrentPage()
        ->GetRoot()
        .GetChild(object)
        ->GetBounds();
  };
  // The gap is 9.6 units, a tenth of an inch at 96 to the inch.
  EXPECT_NEAR(boxOf(0, 1).left, boxOf(0, 0).right + 9.6, 1e-6);
  // In the project its own box is object 0, so the drawings are objects 1 and 2 and lie where they
  // do in the first document as 0 and 1.
  EXPECT_EQ(boxOf(1, 1), boxOf(0, 0));
  EXPECT_EQ(boxOf(1, 2), boxOf(0, 1));
}

TEST_F(Projects, OpenTakesDrawingsAndProjectsOfAnyName) {
  Change();
  ASSERT_TRUE(SaveDocument(workspace, file) && OnCloseProject(workspace));
  const std::string drawing = folder + "/a.svg", copy = folder + "/sign.bak";
  JOV_Path(drawing).WriteFile("<svg><path d='M0 0h50v50z'/></svg>", true);
  // The same bytes under another extension: a project has to be known by its content.
  JOV_Path(copy).WriteFile(*file.ReadFile(), true);
  for (const auto& [name, documents] : {std::pair(drawing, 1), {copy, 2}}) {
    Answers({name});
    ASSERT_TRUE(ChooseMenuItem('open'));
    EXPECT_EQ(CountDocuments(), documents);
    EXPECT_EQ(CountObjects(), 1u);
  }
}

TEST_F(Projects, NoneIsClosedBeforeAllQuestionsAreAnswered) {
  Change();
  // The file holds the first change, and the one below comes on top of it, so this document has
  // both a file and unsaved work.
  SaveDocument(workspace, file);
  Change();
  workspace.NewDocument();  // unchanged
  // Now there are four documents, three of them modified.
  for (int more = 0; more < 2; ++more) workspace.NewDocument(), Change();
  const auto countModified = [this] {
    int count = 0;
    for (int i = 0; i < CountDocuments(); ++i) {
      const JOV_VektDataList& documents = workspace.GetDocuments();
      count += documents.GetUndoManager(documents.GetAt(i))->IsModified();
    }
    return count;
  };
  Answers({"Don't Save", "Cancel"});
  EXPECT_FALSE(OnCloseAllProjects(workspace));
  // The first reply was to discard the work, but after Cancel that document is still open and
  // still modified.
  EXPECT_EQ(std::pair(CountDocuments(), countModified()), std::pair(4, 3));
  {
    // The save chosen in the second window fails for want of space, and OK confirms the message.
    // The block ends the shortage before the save that follows.
    const FullDisk full(100);
    Answers({"Don't Save", "Save", "OK"});
    EXPECT_FALSE(OnCloseAllProjects(workspace));
  }
  // The document whose save failed has become the current one and still has its file and its
  // changes.
  EXPECT_TRUE(Data().GetFilePath().Equals(file) && History().IsModified());
  ChooseMenuItem('save');
  EXPECT_EQ(std::pair(CountDocuments(), countModified()), std::pair(4, 2));

  // One that is saved in the file of another leaves that one without a file.
  workspace.SelectDocument(3);
  // Runs while the closing is under way, so the set of documents with unsaved work changes between
  // two questions.
  Later([this] {
    SaveDocument(workspace, file);
    Answers({"Don't Save", "Don't Save", "Cancel"});
  });
  EXPECT_FALSE(OnCloseAllProjects(workspace));
  // The count is the same but the documents are not: the fourth is now saved, and the first, whose
  // file it took, counts as modified in its place.
  EXPECT_EQ(std::pair(CountDocuments(), countModified()), std::pair(4, 2));
  Answers({"Don't Save", "Don't Save"});
  EXPECT_TRUE(OnCloseAllProjects(workspace));
  EXPECT_EQ(CountDocuments(), 0);
}

TEST_F(Projects, OneWhoseFileHasGoneIsSavedUnderANameThatTheUserChooses) {
  SaveDocument(workspace, file);
  JOV_Path renamed = file;
  // Renames the file on disk; the document still refers to the old name.
  renamed.RenameFile("sign 2026.mlu5");
  Change();
  Answers({folder + "/new"});
  ChooseMenuItem('save');
  // The save must not bring the file back under its old name.
  EXPECT_FALSE(History().IsModified() || file.FileExists());
  EXPECT_EQ(Data().GetTitle().Std(), "new");

  // The document has no new changes here. That its file is missing is enough for closing to ask.
  Data().GetFilePath().DeleteFile();
  Answers({"Save", folder + "/newer"});
  ChooseMenuItem('clos');
  EXPECT_EQ(CountDocuments(), 0);
  EXPECT_TRUE(JOV_Path(folder + "/newer.mlu5").FileExists());
}

TEST_F(Projects, OneWhoseFolderIsAwayStaysInItsFile) {
  const JOV_Path stick = folder + "/stick";
  ASSERT_TRUE(stick.CreateFolder() && SaveDocument(workspace, stick.GetPathText() + "/sign.mlu5"));
  JOV_Path away = stick;
  away.RenameFile("away");
  // The save can't succeed without the folder, and no other name is asked for. After the message
  // the project has to stay open.
  Answers({"Save", "OK"});
  ChooseMenuItem('clos');
  EXPECT_EQ(CountDocuments(), 1);
  away.RenameFile("stick");
  // With the folder back the file is found again, and closing needs no reply.
  ChooseMenuItem('clos');
  EXPECT_EQ(CountDocuments(), 0);
}

TEST_F(Projects, SaveAsksBeforeItReplacesWhatSomebodyElseHasSaved) {
  SaveDocument(workspace, file);
  Change();
  const std::filesystem::path own = file.GetPathText();
  const auto touch = [&own] {
    // The content stays the same and the time moves by a single millisecond, so the time alone has
    // to reveal the other save.
    last_write_time(own, last_write_time(own) + std::chrono::milliseconds(1));
  };
  touch();
  const std::string other = *file.ReadFile();
  // Return presses the default button, which must not be the one that replaces the file.
  Later([this] { Press(Qt::Key_Return); });
  ChooseMenuItem('save');
  EXPECT_TRUE(History().IsModified() && file.ReadFile() == other);
  Answers({"Replace"});
  ChooseMenuItem('save');
  EXPECT_FALSE(History().IsModified() || file.ReadFile() == other);
  // After the replacement the file's new time has to be the known one, or this save would ask
  // again.
  Change();
  ChooseMenuItem('save');
  EXPECT_FALSE(History().IsModified());

  ChooseMenuItem('clos');
  // Posted before the file is opened, so it runs once events are handled during the reading. The
  // time that is remembered must not hide this change from the save below.
  platform::PostToMain(touch);  // while it is read
  OpenFiles(workspace, {file});
  Change();
  Answers({"No"});
  ChooseMenuItem('save');
  EXPECT_TRUE(History().IsModified());
}

TEST_F(Projects, RevertKeepsTheWorkWhenTheFileCannotBeRead) {
  Change();
  SaveDocument(workspace, file);
  const std::string saved = *file.ReadFile();
  Change();
  // Cut off after 900 bytes, the file can't be read as a whole, so the revert has to give up
  // before it touches the document.
  file.WriteFile(saved.substr(0, 900), true);
  Answers({"Revert", "OK"});
  ChooseMenuItem('rvrt');
  EXPECT_EQ(CountObjects(), 2u);
  file.WriteFile(saved, true);
  Answers({"Revert"});
  ChooseMenuItem('rvrt');
  EXPECT_EQ(CountObjects(), 1u);
  EXPECT_EQ(CountDocuments(), 1);
}

TEST_F(Projects, OpeningAChangedOneAgainKeepsTheWorkUnlessRevertIsChosen) {
  SaveDocument(workspace, file);
  Change();
  // The default button leaves the open document as it is.
  Later([this] { Press(Qt::Key_Return); });
  OpenFiles(workspace, {file});
  EXPECT_EQ(CountObjects(), 1u);
  Answers({"Revert"});
  OpenFiles(workspace, {file});
  EXPECT_EQ(CountObjects(), 0u);
}

TEST_F(Projects, OpeningAnUnchangedOneAgainReadsWhatSomebodyElseHasSaved) {
  SaveDocument(workspace, file);
  // Kept from before the change, this text later stands for what somebody else has saved.
  const std::string newer = *file.ReadFile();
  Change();
  SaveDocument(workspace, file);
  OpenFiles(workspace, {file});
  // The file is the one the document was saved to, so opening it again must not read it and lose
  // the undo steps.
  EXPECT_TRUE(History().CanUndo());

  file.WriteFile(newer.substr(0, 900), true);
  // The damaged file gives a message, and the document that is open keeps its box.
  Answers({"OK"});
  OpenFiles(workspace, {file});
  EXPECT_EQ(CountObjects(), 1u);
  file.WriteFile(newer, true);
  OpenFiles(workspace, {file});
  // The whole file is read into the same document: its page is empty, the history starts anew and
  // no second document appears.
  EXPECT_EQ(CountObjects(), 0u);
  EXPECT_FALSE(History().CanUndo() || History().IsModified());
  EXPECT_EQ(CountDocuments(), 1);

  // This one can be read, but its path can't. It is opened as a document of its own and doesn't
  // replace the one that is complete.
  file.WriteFile(R"(<xml><kelvo><vekt5_data><pages><page><objects><shape><path_list><pth pts="M?"/>
      </path_list></shape></objects></page></pages></vekt5_data></kelvo></xml>)",
                 true);
  Answers({"OK"});
  OpenFiles(workspace, {file});
  EXPECT_EQ(CountDocuments(), 2);  // the whole one stays
}

TEST_F(Projects, RevertOfAProjectWithoutAFileCanBeUndone) {
  Change();
  Data().AppendNewPage();
  Change();
  Answers({"Revert"});
  ChooseMenuItem('rvrt');
  EXPECT_TRUE(Data().GetPageCount() == 1 && Page().IsEmpty() && !History().IsModified());
  // One step brings back both pages, and the page shown is again the second with its single box.
  ASSERT_TRUE(ChooseMenuItem('undV'));
  EXPECT_TRUE(Data().GetPageCount() == 2 && CountObjects() == 1 && History().IsModified());
}

TEST_F(Projects, WhatAnEarlierVersionLosesIsToldBeforehand) {
  const JOV_Path earlier = folder + "/sign.mlu4";
  Change();
  // A guide is something that the earlier format can't hold, and so it brings up the question.
  Page().GetGuides().Add({.x = 1});
  Answers({"Cancel"});
  EXPECT_FALSE(SaveDocument(workspace, earlier) || earlier.FileExists());
  EXPECT_TRUE(History().IsModified());
  // It lacks something, so the project isn't saved by it and stays in its own file.
  ASSERT_TRUE(SaveDocument(workspace, file));
  Change();
  Answers({"Save Anyway"});
  EXPECT_TRUE(SaveDocument(workspace, earlier));
  EXPECT_TRUE(History().IsModified() && Data().GetFilePath().Equals(file));
  // The project is still modified after saving to the earlier format, so closing it asks.
  Answers({"Don't Save"});
  ChooseMenuItem('clos');
  OpenFiles(workspace, {earlier});
  EXPECT_EQ(CountObjects(), 2u);
  EXPECT_FALSE(History().IsModified());
  // No reply is queued: what the earlier format can't hold was lost on the first save, and there
  // is nothing to ask now.
  ASSERT_TRUE(SaveDocument(workspace, earlier)) << "nothing is lost that wasn't before";
  EXPECT_FALSE(Data().HasFileChanged());
}

TEST_F(Projects, AreOfferedAnotherFolderOnceTheirsIsGone) {
  const JOV_Path stick = folder + "/stick";
  Change();
  ASSERT_TRUE(stick.CreateFolder() && SaveDocument(workspace, stick.GetPathText() + "/sign.mlu5"));
  EXPECT_EQ(SuggestFile(Data(), "mlu5", folder).GetPathText(), stick.GetPathText() + "/sign.mlu5");
  // Once the folder has gone, the name is kept and the folder given as the last argument takes its
  // place.
  stick.DeleteFolder(true);
  EXPECT_EQ(SuggestFile(Data(), "mlu5", folder).GetPathText(), folder + "/sign.mlu5");
}

TEST_F(Projects, ThePageIsSentOnlyToACompanionThatIsRunning) {
  std::vector<JOV_VektProcess> running;
  JOV_VektProcess::Scan(running, JOV_VektProcess::kCompanion);
  if (!running.empty()) GTEST_SKIP() << "a real one would get the page";
  // Nobody is there to receive the page. The message is confirmed and no file may be left for a
  // later start.
  Answers({"OK"});
  ASSERT_TRUE(ChooseMenuItem('m2s2'));
  JOV_Path exchange;
  exchange.SetSystemFolderFilePath("Nimbra/Import", platform::Folder::kAppSupport);
  EXPECT_FALSE(exchange.FileExists());

  const QString program = QString::fromStdString(folder + "/Kelvo 2");
  // A running process of the right name is what the command looks for. Without arguments cat waits
  // for its input and so stays alive as long as the test needs it.
  ASSERT_TRUE(QFile::copy("/bin/cat", program));
  QProcess companion;
  companion.start(program, QStringList());
  ASSERT_TRUE(companion.waitForStarted());
  // Where a system notification can't be posted the command has one more message to show, and a
  // reply queued without need would fail the fixture's last check.
  if (!platform::PostSystemNotification("com.nimbra.marlune.probe")) Answers({"OK"});
  ChooseMenuItem('m2s2');
  EXPECT_TRUE(JOV_Path(exchange.GetPathText() + "/vekt2.dravo2").FileExists());
  // The end of its input lets cat finish by itself.
  companion.closeWriteChannel();
  companion.waitForFinished();
}

TEST_F(Projects, DamageIsToldAndAMissingPictureAskedFor) {
  // Three kinds of damage at once: a picture that is missing, a path that can't be read, and a
  // pattern whose picture is missing.
  file.WriteFile(R"(<xml><kelvo><vekt5_data><pages><page><objects>
      <image id="5" img_src2="/nowhere/a.jpg"/><shape><path_list><pth pts="M?"/></path_list></shape>
      <shape id="6" fill_type="pattern"><pattern_fill img_src2="/nowhere/b.png" width="2"/>
        <path_list><pth pts="Mp:0,0 Lp:9,0 Lp:0,9 Z;"/></path_list></shape>
      </objects></page></pages></vekt5_data></kelvo></xml>)",
                 true);
  const std::string grey = SamplePicture("grey.jpg").GetPathText();
  // OK is for the report of the damage, then come a button and a path for each of the two
  // pictures.
  Answers({"OK", "Locate…", grey, "Locate…", grey});
  ASSERT_TRUE(OpenDocument(workspace, file));
  EXPECT_TRUE(Data().GetFilePath().IsEmpty());  // so that Save asks for a name
  EXPECT_TRUE(AsImage(*Page().FindObjectById(5))->GetPicture());
  const auto& pattern = Page().FindObjectById(6)->GetAppearance().pattern;
  EXPECT_TRUE(pattern->m_pPicture);
  // The width is the one from the file and must not be replaced by that of the picture just found.
  EXPECT_EQ(pattern->m_fWidth, 2);
}

TEST_F(Projects, ImportingOneIsOneStepAndItIsADrawingToo) {
  Change();
  ASSERT_TRUE(ExportByExtension(Page().GetRoot(), file, {}));
  // As a drawing the project has the size of its one box, an inch each way.
  EXPECT_EQ(ImportFile(file).object->GetSize(), Point(1, 1));
  ASSERT_TRUE(ImportFileIntoPage(workspace, file));
  EXPECT_EQ(Page().GetName(), "Page 1 (sign)");
  // The import added a page, renamed it and filled it, and a single undo has to take back all of
  // that.
  workspace.Run('undV');
  EXPECT_EQ(Data().GetPageCount(), 1);
}

TEST_F(Projects, PlaceImagePutsAPhotographUpright) {
  Answers({SamplePicture("orientation6.jpg").GetPathText()});
  ASSERT_TRUE(ChooseMenuItem('mImg'));
  ASSERT_TRUE(AsImage(*Page().GetRoot().GetChild(0)));
  EXPECT_NEAR(Page().GetRoot().GetSize().x, 13.0 / 100, 1e-9);
}

TEST_F(Projects, KeepTheirZoomUnlessTheMatIsFittedToTheWindow) {
  Canvas().ZoomAt(2, {6, 6});
  ASSERT_TRUE(SaveDocument(workspace, file));
  // The project is closed and opened in each round without being saved again. The second round has
  // to return to 2 although the first one showed it smaller, so the zoom must come with the
  // project.
  for (const bool isFitted : {true, false}) {
    workspace.GetSettings().auto_scale_mat_to_fit_window = isFitted;
    ASSERT_TRUE(OnCloseProject(workspace) && OpenDocument(workspace, file));
    Settle();
    EXPECT_EQ(Canvas().GetZoom() < 1, isFitted);
    EXPECT_TRUE(Canvas().GetViewRect().Contains(Canvas().DocumentToView({})));
  }
  EXPECT_EQ(Canvas().GetZoom(), 2);

  // The canvas gets its size only when the welcome screen has gone.
  const Point corner = Canvas().DocumentToView({});
  Native()->resize(Native()->size() + QSize(200, 100));
  Settle();
  // A larger window shows more of the mat but must not shift what is there.
  EXPECT_EQ(Canvas().DocumentToView({}), corner);
}

TEST_F(Projects, OneWhoseFileAnotherHasTakenIsNoLongerSaved) {
  const JOV_VektData& first = Data();
  ASSERT_TRUE(SaveDocument(workspace, file));
  workspace.NewDocument();
  ASSERT_TRUE(SaveDocument(workspace, file));
  // Two documents with one file would overwrite each other, so the path leads to the one saved
  // last and the other counts as unsaved.
  EXPECT_EQ(workspace.GetDocuments().FindByPath(file), &Data());
  EXPECT_TRUE(workspace.GetDocuments().GetUndoManager(&first)->IsModified());
}

TEST_F(Projects, TheWholeTitleIsOfferedAsAFilesName) {
  Data().SetTitle("Sign 2.5 w/ frame");
  // A slash can't be part of a file name and becomes a hyphen, while the dot in 2.5 must not be
  // taken for the start of an extension.
  EXPECT_EQ(SuggestFile(Data(), "svg").GetPathText(), "Sign 2.5 w- frame.svg");
  Data().AppendNewPage();
  Data().GetCurrentPage()->SetName("1/2");
  // With more than one page the name of the page is added, since a drawing holds a single page.
  EXPECT_EQ(SuggestFile(Data(), "svg").GetPathText(), "Sign 2.5 w- frame - 1-2.svg");
  ASSERT_TRUE(SaveDocument(workspace, file));
  EXPECT_EQ(SuggestFile(Data(), "svg").GetPathText(), folder + "/sign - 1-2.svg");
  // The project's own format covers all pages, so its own file is offered without a page name.
  EXPECT_EQ(SuggestFile(Data(), "mlu5").GetPathText(), file.GetPathText());
}

TEST_F(Projects, TheGlyphTableStepsAsideForTheWelcomeScreen) {
  const auto isShown = [] {
    // The table isn't a child of a known widget here, so it is looked for among all widgets by its
    // accessible name.
    return std::ranges::any_of(QApplication::allWidgets(), [](const QWidget* view) {
      return view->accessibleName() == "Characters" && view->isVisible();
    });
  };
  workspace.Run('mTgt');
  ASSERT_TRUE(isShown() && OnCloseProject(workspace));
  Settle();
  EXPECT_FALSE(isShown());
  workspace.NewDocument();
  Settle();
  EXPECT_TRUE(isShown());
}

TEST_F(Projects, NotesCountAsAChange) {
  Later([this] { TypeInto('eAut', "Ann"), ClickOn('ok  '); });
  ChooseMenuItem('mWNt');
  EXPECT_EQ(Data().GetProjectInfo().author, "Ann");
  EXPECT_TRUE(History().IsModified());
}

TEST_F(Projects, WorkLeftByACrashIsKeptUntilTheUserDecides) {
  JOV_VektAutoSave& autoSave = workspace.Get<JOV_VektAutoSave>();
  // The dot, the ampersand and the quotes have to survive both as a file name and in the recovery
  // data.
  const std::string title = "Sign 2.5 in & \"more\"";
  SaveDocument(workspace, JOV_Path(folder + '/' + title + ".mlu5"));
  Change();
  // Writes the work at once, so that there is something to copy below.
  autoSave.Flush();
  const std::string own = Folders::GetWorkingFolder().GetPathText();
  // Two copies of the working folder under other names look like the remains of two runs that
  // ended without cleaning up.
  for (const char* run : {"-dead", "-killed"})
    std::filesystem::copy(own, own + run, std::filesystem::copy_options::recursive);
  workspace.CloseDocument(Data());
  Answers({"Later"});
  OfferRecovery(workspace);
  Settle();

  // The window comes again as long as there are others.
  QPointer<QWidget> chosenIn;
  QTimer user;
  QObject::connect(&user, &QTimer::timeout, [&] {
    QWidget* modal = QApplication::activeModalWidget();
    QWidget* thumbnails = modal ? Find('uThb', modal) : nullptr;
    // One click per view: the timer ticks again while the same window is still open.
    if (!thumbnails || chosenIn == thumbnails) return;
    chosenIn = thumbnails;
    QTest::mouseClick(thumbnails, Qt::LeftButton, {}, {60, 60});
  });
  user.start(2);
  ClickOn('bRec');
  // One document for each of the two runs.
  ASSERT_EQ(CountDocuments(), 2);
  // The work comes back modified and without a file, so saving it has to ask for a name.
  EXPECT_TRUE(CountObjects() == 1 && History().IsModified() && Data().GetFilePath().IsEmpty());
  EXPECT_EQ(Data().GetTitle().Std(), title);
  EXPECT_EQ(SuggestFile(Data(), "mlu5").GetPathText(), folder + '/' + title + " 2.mlu5")
      << "beside the file that the user saved, and not in its place";
  EXPECT_TRUE(ListRecoveredProjects().empty());
  while (workspace.GetCurrentData()) workspace.CloseDocument(Data());
}

}  // namespace
