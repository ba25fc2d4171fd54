/*
 * Plays whole runs of the program inside the test process and checks what a start opens, what an
 * end asks and what is stored for the run after it. Two runs are two AppDelegate objects, one
 * after the other, joined by the stored values behind JOV_VektAppSettings::Get(), so the fixture
 * resets those around its tests. A modal question blocks the line that opens it; its answer is
 * therefore armed beforehand, with Later or a platform::Timer, and fires inside the question's own
 * event loop. Files handed over by another start arrive through the main queue, which
 * ServeMainUntil serves until a condition holds. The tests after the fixture's check editions,
 * languages, the log, process names and small dialogs directly.
 */
#include "app/main/start_up.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QTreeWidget>
#include <atomic>
#include <filesystem>
#include <thread>

#include <gmock/gmock.h>

#include "app/frame/options_dialog.h"
#include "app/frame/view_inspector.h"
#include "app/main/edition.h"
#include "app/main/languages.h"
#include "app/main/running_processes.h"
#include "app/main/shared_preferences.h"
#include "app/main/system_report.h"
#include "app/projects/project_files.h"
#include "cutting/models/user_cutters.h"
#include "cutting/ui/run/cut_ui.h"
#include "document/objects/object_defaults.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "library/views/shortcut_warning.h"
#include "platform/file_address.h"
#include "platform/main_queue.h"
#include "platform/process.h"
#include "support/test_home.h"
#include "support/test_window.h"
#include "ui/dialogs/message_box.h"
#include "workspace/data_list.h"
#include "workspace/settings/app_folders.h"

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::Not;
using Quit = platform::Application::Quit;

namespace {

// A failed write marks the test as failed but the path is returned all the same, so the caller
// goes on. The folder comes without a slash at its end. Content is passed with its length, and
// writing the same name again replaces what was there, on which the edition test relies.
JOV_Path Write(const std::string& folder, const char* name, std::string_view content) {
  const JOV_Path file = folder + "/" + name;
  EXPECT_TRUE(file.WriteFile(content, true));
  return file;
}

TEST(FirstProject, FillsTheCanvasThatTheWelcomeScreenHid) {
  JOV_VektWorkspaceUI window;
  Workspace& workspace = window.GetWorkspace();
  window.Open();
  QCoreApplication::processEvents();
  workspace.NewDocument();
  workspace.DeliverNotifications();
  QCoreApplication::processEvents();
  // The zoom is read before the explicit fit. If the new project was already fitted to the canvas
  // at its real size, fitting it again changes nothing, hence the exact comparison.
  const double shown = workspace.GetCanvas()->GetZoom();
  workspace.GetCanvas()->ZoomToFit();
  EXPECT_EQ(shown, workspace.GetCanvas()->GetZoom());
}

// The row below is registered for the whole test program when it is loaded, so this flag must be
// false except while a test wants the end of the program to be refused.
bool s_bStays = false;
const QuitQuestionRow kStay([](Workspace&) { return !s_bStays; });

// Leaves the stored settings at their defaults before and after each of its tests, so that none
// sees what another has stored.
class StartUpTest : public testing::Test {
 protected:
  StartUpTest() { Forget(); }
  ~StartUpTest() override { Forget(); }

  // Resetting the values in memory is not enough, because a new AppDelegate reads the stored ones
  // again; they have to be saved as defaults, too.
  static void Forget() {
    JOV_VektAppSettings::Get().SetDefaults();
    JOV_VektAppSettings::Get().SaveAll();
  }
  // Return goes to the dialog around the active modal widget and so presses its default button.
  // There must be such a widget, which is why the timers that fire repeatedly look for one first.
  static void PressOk() {
    PressKey(JOVNS_Dialog_Impl::Around(QApplication::activeModalWidget())->Dialog(),
             Qt::Key_Return);
  }
};

TEST_F(StartUpTest, OpensTheFilesItIsGivenAndRemembersMatAndViewOptionsForTheNextRun) {
  // The name holds the single byte FC, which is not valid UTF-8, and its extension is in capitals.
  // Both have to survive the way from path to address and back.
  const JOV_Path svg =
      Write(MakeTestFolder(), "Gr\xFCn.SVG",
            "<svg xmlns='http://www.w3.org/2000/svg'><rect width='96' height='96'/></svg>");
  {
    // The first run lives in this block only; its end must come before the second AppDelegate is
    // built below.
    AppDelegate program({platform::AddressOfFile(svg.GetPathText())});
    Workspace& workspace = program.GetWorkspace();
    // The constructor returns before the file is open, so the main queue is served until there is
    // a page.
    platform::ServeMainUntil([&] { return workspace.GetCurrentPage(); });
    EXPECT_FALSE(workspace.GetCurrentPage()->IsEmpty());
    workspace.GetCurrentData()->SetMatSizeRaw(8290, 11690);
    workspace.Run('mSrl');
    workspace.GetDefaultAppearance().fillColor = JOV_Color(255, 0, 0);
    // Counts the work as saved. Otherwise MayQuit would ask about unsaved changes, and nobody is
    // there to answer.
    workspace.GetUndoManager()->SetSaved();
    // One refusing row is enough to keep the program open; once it agrees, the same call succeeds
    // and the run's look and options are stored.
    s_bStays = true;
    EXPECT_FALSE(program.MayQuit());
    s_bStays = false;
    EXPECT_TRUE(program.MayQuit());
  }
  // Wipes the values in memory without saving them, so what the second run shows can only come
  // from what the first one stored.
  JOV_VektAppSettings::Get().SetDefaults();
  AppDelegate program({});
  EXPECT_FALSE(program.GetWorkspace().GetSettings().first_run);
  EXPECT_FALSE(program.GetWorkspace().GetSettings().show_rulers);
  EXPECT_EQ(program.GetWorkspace().GetDefaultAppearance().fillColor, JOV_Color(255, 0, 0));
  // A new project takes over the mat size of the project from the run before, to the exact raw
  // value.
  EXPECT_EQ(program.GetWorkspace().NewDocument().GetMatSizeRaw(), JOV_Point<int64_t>(8290, 11690));
}

TEST_F(StartUpTest, WhatHadNoColorOfItsOwnHasTheUsualOneInTheNextRun) {
  // Lets one run change its default look and quit in good order, then returns the fill and stroke
  // colours with which the following run begins. The inner block ends the first run before the
  // second starts.
  const auto getNext = [](const std::function<void(JOV_VektAppearance&)>& use) {
    {
      AppDelegate program({});
      use(program.GetWorkspace().GetDefaultAppearance());
      EXPECT_TRUE(program.MayQuit());
    }
    AppDelegate program({});
    const JOV_VektAppearance& next = program.GetWorkspace().GetDefaultAppearance();
    return std::pair(next.fillColor, next.strokeColor);
  };
  {
    // This run ends without MayQuit, with nothing but the settings saved on the way. The run after
    // it must still begin with the usual colours.
    AppDelegate crashed({});
    JOV_VektAppSettings::Get().SaveAll();  // as after a cut
  }
  const auto usual = getNext([](auto&) {});
  EXPECT_EQ(usual.first.GetPacked(), GetObjectDefaults().color.GetPacked());
  // With neither fill nor stroke in use, the two whites mean nothing and must not be carried over:
  // the next run gets the same pair as after a run that changed nothing.
  EXPECT_EQ(getNext([](auto& look) {
              look = {.fillType = FillType::kNone,
                      .fillColor = JOV_Color::kWhite,
                      .strokeType = StrokeType::kNone,
                      .strokeColor = JOV_Color::kWhite};
            }),
            usual);
  // Here the fill is in use, so its white is kept. The stroke is a pen, and the red of that pen
  // comes back as the stroke colour of the next run.
  EXPECT_EQ(getNext([](auto& look) {
              look.fillColor = JOV_Color::kWhite;
              look.strokeType = StrokeType::kPen;
              look.pen = JOV_VektPen();
              look.pen->color = JOV_Color::kRed;
            }),
            std::pair(JOV_Color(JOV_Color::kWhite), JOV_Color(JOV_Color::kRed)));
}

TEST_F(StartUpTest, ALaterStartHandsItsFilesOverAndTheyWaitForAnOpenQuestion) {
  const std::string drawing =
      "<svg xmlns='http://www.w3.org/2000/svg'><rect width='96' height='96'/></svg>";
  const std::string folder = MakeTestFolder();
  // A line break in a file name must not split it into two files on its way to the other run.
  const JOV_Path svg = Write(folder, "two\nlines.svg", drawing);
  const JOV_Path other = Write(folder, "b.svg", drawing);
  // Stands for a later start of the program. Its relay lives only for this call, and true means
  // that a running program has taken the arguments over.
  const auto start = [](const std::vector<std::string>& arguments) {
    platform::StartRelay relay;
    return AppDelegate::HandOver(relay, arguments);
  };
  // Nobody is running yet, so this start would become the running one; its relay ends with the
  // lambda, and the next line shows that it takes nothing any more.
  EXPECT_FALSE(start({}));
  platform::StartRelay first;
  ASSERT_FALSE(AppDelegate::HandOver(first, {}));  // an ended run takes nothing
  EXPECT_TRUE(start({}));
  // The token for the window is long on purpose and has to arrive unshortened under its other
  // name. It is removed again below so that no later window uses it.
  qputenv("DESKTOP_STARTUP_ID", QByteArray(200, 'a'));
  for (int click = 0; click < 3; ++click)
    EXPECT_TRUE(start({svg.GetPathText(), "file://" + other.GetPathText()}));
  EXPECT_EQ(qgetenv("XDG_ACTIVATION_TOKEN"), QByteArray(200, 'a'));
  qunsetenv("XDG_ACTIVATION_TOKEN");
  // A start with this option is not handed over, although a run is there to take it.
  EXPECT_FALSE(start({"--log"}));

  AppDelegate program({});
  Workspace& workspace = program.GetWorkspace();
  // The starts above came before anybody listened; they have been kept and are delivered from here
  // on.
  first.OnLaterStart([&](const auto& files) { program.OnLaterStart(files); });
  platform::Timer user;
  // Fires once while the message box below is open. After 400 ms the files have had time to
  // arrive, yet no document may be there until the question is answered.
  user.Start(
      400,
      [&] {
        EXPECT_FALSE(workspace.GetCurrentData());
        PressOk();
      },
      true);
  JOV_MessageBox(workspace.GetOwner(), 10000, 3024);
  platform::ServeMainUntil([&] { return workspace.GetCurrentData(); });
  // Three starts with the same two files give two objects, not six.
  EXPECT_EQ(workspace.GetCurrentPage()->GetRoot().GetChildren().size(), 2);
  workspace.CloseDocument(*workspace.GetCurrentData());  // else it stays as unsaved work
}

TEST_F(StartUpTest, WhatIsOpenedWhileTheCutterIsInUseGetsAProjectOfItsOwn) {
  const std::string folder = MakeTestFolder();
  const JOV_Path svg = Write(folder, "a.svg", "<svg><rect width='9' height='9'/></svg>");
  const JOV_Path project = folder + "/a.mlu5";
  AppDelegate program({});
  Workspace& workspace = program.GetWorkspace();
  const JOV_VektDataList& documents = workspace.GetDocuments();
  workspace.NewDocument().GetCurrentPage()->AddObject(TestWorkspace::MakeBox(1, 1, 1, 1));
  // The project needs a file of its own and no unsaved changes, so that handing over its path can
  // be recognised as the document that is already open.
  ASSERT_TRUE(SaveDocument(workspace, project));
  // Hands files over just before the cutting window opens, closes that window after 400 ms and
  // serves the queue for another 400 ms, so that whatever waited for it is done before the caller
  // counts.
  const auto open = [&](const platform::StartRelay::Files& files) {
    program.OnLaterStart(files);
    platform::Timer user;
    user.Start(400, PressOk, true);
    workspace.Get<JOV_VektCutUI>().Cut(*GetCutterCatalogue().GetAt(0), JOV_VektCutUI::kSettings);
    bool isOver = false;
    user.Start(
        400, [&] { isOver = true; }, true);
    platform::ServeMainUntil([&] { return isOver; });
  };
  open({project.GetPathText()});
  // The project was open already, so no second document is made for it.
  EXPECT_EQ(documents.GetCount(), 1);
  open({project.GetPathText(), svg.GetPathText()});
  ASSERT_EQ(documents.GetCount(), 2);
  // The drawing has a document to itself: had it joined the open project, that page would hold two
  // objects.
  for (int i = 0; i < 2; ++i)
    EXPECT_EQ(documents.GetAt(i)->GetCurrentPage()->GetRoot().GetChildren().size(), 1);
  workspace.CloseDocument(*documents.GetAt(1));  // else it stays as unsaved work
}

TEST_F(StartUpTest, ALogoutIsDeclinedWhileAWindowIsOpenAndMayBeCalledOffLater) {
  const JOV_Path svg = Write(MakeTestFolder(), "a.svg", "<svg><rect width='9' height='9'/></svg>");
  AppDelegate program({});
  Workspace& workspace = program.GetWorkspace();
  workspace.NewDocument();
  // Runs inside the loop of the message box. The early question about a logout is refused while
  // that box is open, and the document stays.
  Later([&] {
    EXPECT_FALSE(program.MayQuit(Quit::kLogoutAhead));
    PressOk();
  });
  JOV_MessageBox(workspace.GetOwner(), 10000, 3024);
  EXPECT_TRUE(workspace.GetCurrentData());

  EXPECT_TRUE(program.MayQuit(Quit::kLogoutAhead));
  // The agreement given above binds nothing: if the logout is called off, the program goes on and
  // still opens files.
  program.OnLaterStart({svg.GetPathText()});
  platform::ServeMainUntil([&] { return !workspace.GetCurrentPage()->IsEmpty(); });
  // Asks for the end while a timer looks every 5 ms for a modal window and clicks the button with
  // the given label, compared without its ampersand. Returns the decision and how many questions
  // came; an empty label goes with a call that should ask nothing.
  const auto mayQuit = [&](Quit quit, const char* answer) {
    int asked = 0;
    platform::Timer user;
    user.Start(5, [&] {
      const QWidget* modal = QApplication::activeModalWidget();
      for (auto* button : modal ? modal->findChildren<QPushButton*>() : QList<QPushButton*>())
        if (button->text().remove('&') == answer) return ++asked, button->click();
    });
    return std::pair(program.MayQuit(quit), asked);
  };
  EXPECT_EQ(mayQuit(Quit::kLogoutAhead, "Don't Save"), std::pair(true, 1));
  // Not saving was agreed for the logout ahead, but the work is still here and still counts as
  // modified until the logout really comes.
  ASSERT_TRUE(workspace.GetCurrentData() && workspace.GetUndoManager()->IsModified());
  EXPECT_EQ(mayQuit(Quit::kByUser, "Cancel"), std::pair(false, 1));
  // A change made after the early answer needs a question of its own at kLogout. Without such a
  // change, as two calls further on, the early answer holds, nothing is asked and the document
  // closes.
  workspace.MarkChanged(Workspace::kObjects);
  EXPECT_EQ(mayQuit(Quit::kLogout, "Cancel"), std::pair(false, 1));
  EXPECT_EQ(mayQuit(Quit::kLogoutAhead, "Don't Save"), std::pair(true, 1));
  EXPECT_EQ(mayQuit(Quit::kLogout, ""), std::pair(true, 0));
  EXPECT_FALSE(workspace.GetCurrentData());
}

TEST_F(StartUpTest, TheHelpIsReadBesideAModalWindowAndStaysWhenThatCloses) {
  AppDelegate program({});
  Workspace& workspace = program.GetWorkspace();
  // Looks through all widgets by accessible name, since the help is a window of its own, and
  // returns null while none is visible.
  const auto findHelp = []() -> QWindow* {
    for (const QWidget* view : QApplication::allWidgets())
      if (view->accessibleName() == "Help" && view->isVisible())
        return view->window()->windowHandle();
    return nullptr;
  };
  Later([&] {
    QWidget* modal = QApplication::activeModalWidget();
    QTest::keyClick(modal, Qt::Key_F1);
    QCoreApplication::processEvents();
    // Beside a modal window the help belongs to that one. When it closes, the help has to move to
    // the main window, as the end of the test checks.
    EXPECT_TRUE(findHelp() && findHelp()->transientParent() == modal->windowHandle());
    PressOk();
  });
  JOV_MessageBox(workspace.GetOwner(), 10000, 3024);
  QCoreApplication::processEvents();
  ASSERT_TRUE(findHelp());
  EXPECT_EQ(findHelp()->transientParent(),
            NativeView<QWidget>(*workspace.GetOwner())->windowHandle());
}

TEST_F(StartUpTest, ManyStartsReachARunThatIsStillStartingAndNoneOneThatIsEnding) {
  constexpr int kStarts = 600;  // more than a socket holds
  platform::StartRelay first;
  ASSERT_FALSE(first.HandOver({}));
  std::atomic<int> taken = 0;
  std::atomic<bool> done = false;
  std::jthread starts([&] {
    while (taken < kStarts && platform::StartRelay().HandOver({"/a.svg"})) ++taken;
    done = true;
    // An empty task gives the waiting main queue something to serve, so that it looks at its
    // condition again. It must come after done is set.
    platform::PostToMain([] {});
  });
  platform::ServeMainUntil([&] { return done.load(); });
  ASSERT_EQ(taken, kStarts);

  int received = 0;
  // The 600 starts were accepted without a listener; each brought one file, so the sum must reach
  // 600 with none lost.
  first.OnLaterStart([&](const auto& files) { received += int(files.size()); });
  platform::ServeMainUntil([&] { return received == kStarts; });

  // Once closed, the relay refuses, and a new start knows that it has to run by itself.
  first.Close();
  EXPECT_FALSE(platform::StartRelay().HandOver({"/a.svg"}));
}

TEST_F(StartUpTest, TheChosenLanguageIsSpokenAtTheNextRun) {
  platform::Timer user;
  // Fires again and again, since the number of messages that the commands below bring up does not
  // matter here.
  user.Start(5, [] {
    if (QApplication::activeModalWidget()) PressOk();
  });
  // This run ends with the statement, after it has stored the choice. The two lines below undo it
  // in memory, so the German words can only come from storage.
  AppDelegate(std::vector<std::string>()).GetWorkspace().Run('mlDE');
  SelectLanguageFolder("EN");
  JOV_VektAppSettings::Get().lang_code = "";

  AppDelegate program({});
  EXPECT_EQ(JOV_String(10027).Std(), "Abbrechen");
  // Qt's own dialogs have to change their language together with the program's texts.
  EXPECT_EQ(QCoreApplication::translate("QFileDialog", "&Open"), "&Öffnen");
  program.GetWorkspace().Run('mlEN');
  EXPECT_EQ(JOV_String(10027).Std(), "Cancel");
  EXPECT_EQ(QCoreApplication::translate("QFileDialog", "&Open"), "&Open");
}

TEST_F(StartUpTest, MarkerFilesRecordTheStartAndBringTheDefaultsOnce) {
  {
    Workspace workspace;
    workspace.NewDocument();
    JOV_VektAppFolders::CreateFolders();
    // Makes an entry in the recent projects, which the reset has to remove again.
    SaveDocument(workspace, MakeTestFolder() + "/a.mlu5");
    ASSERT_FALSE(GetRecentProjects().empty());
  }
  JOV_VektAppSettings::Get().show_grid = false;
  JOV_VektAppSettings::Get().SaveAll();
  const std::string desktop = platform::GetFolder(platform::Folder::kDesktop);
  const JOV_Path markers[] = {Write(desktop, "DoVektLog.txt", ""),
                              Write(desktop, "DoVektReset.txt", "")};
  platform::Timer user;
  user.Start(5, [] {
    if (QApplication::activeModalWidget()) PressOk();
  });
  AppDelegate program({});
  EXPECT_TRUE(JOV_VektAppSettings::Get().show_grid);
  EXPECT_TRUE(GetRecentProjects().empty());
  // The marker files are taken away by the start that obeys them, so the next one is an ordinary
  // start.
  EXPECT_FALSE(markers[0].FileExists() || markers[1].FileExists());
  EXPECT_THAT(
      *JOV_Path(desktop + "/VEKTLog.txt").ReadFile(),
      testing::AllOf(testing::StartsWith("VEKT 5;8\nSystem: "), testing::EndsWith("Init Done\n")));
}

TEST_F(StartUpTest, NoSecretIsSharedOrReported) {
  JOV_VektAppSettings& settings = JOV_VektAppSettings::Get();
  settings.networkPassword = "sesame";
  settings.SaveAccount(0, {"someone", "token-of-someone"}, "key");
  ASSERT_TRUE(SharePreferences());
  const JOV_Path copy = GetSharedPreferencesFile();
  const std::string all = *copy.ReadFile() + ReportProgram(nullptr);
  // Checks first that both texts really hold something; otherwise the search for secrets below
  // would succeed on empty ones.
  EXPECT_THAT(all, testing::AllOf(HasSubstr("show_grid"), HasSubstr("\n[DATA]\nCUTTER: ")));
  // Looking for "someone" covers the token as well, since "token-of-someone" contains it.
  for (const char* secret : {"sesame", "someone", "stoken", "wi_val", "user_ds"})
    EXPECT_THAT(all, Not(HasSubstr(secret)));
  EXPECT_EQ(fs::status(copy.GetPathText()).permissions() &
                (fs::perms::group_write | fs::perms::others_write),
            fs::perms::none);
  copy.DeleteFile();
  // The account is taken out by hand, besides the reset that the fixture does.
  settings.SaveAccount(0, {}, {});
}

TEST(EditionFile, TheLastElementWinsAndWhatIsUnknownOrDamagedGivesTheDefaults) {
  const std::string folder = MakeTestFolder();
  Edition edition;
  // Both elements are well formed; the second one decides, and its units are read without regard
  // to capitals. An A3 sheet lying across is 420 by 297 mm, which is 1654 by 1169 hundredths of an
  // inch.
  ASSERT_TRUE(edition.Read(Write(folder, "a.xml",
                                 "<x><vekt_install bundle='tovak' units='cm'/><vekt_install "
                                 "bundle='ambrey' units='Mm' mat='a3'/></x>")));
  EXPECT_EQ(edition.nNumber, Edition::kAmbrey);
  JOV_VektAppSettings settings;
  edition.ApplyFirstRunDefaults(settings);
  EXPECT_EQ(std::tuple(settings.last_mat_xu, settings.last_mat_yu, settings.last_mat_units),
            std::tuple(1654, 1169, 2));

  // Well-formed text with an unknown bundle is read with success but yields kNone. The unclosed
  // element after it fails. Neither keeps the number from the file before.
  EXPECT_TRUE(edition.Read(Write(folder, "a.xml", "<vekt_install bundle='tovak'/>")));
  EXPECT_EQ(edition.nNumber, Edition::kNone);
  EXPECT_FALSE(edition.Read(Write(folder, "a.xml", "<x><vekt_install bundle='tovak'/>")));
  EXPECT_EQ(edition.nNumber, Edition::kNone);
}

TEST(Languages, AnInstallersChoiceIsTakenOnce) {
  for (const auto& [written, code] : {std::pair("zh_hant;en", "ZH-HANT"),
                                      {"pt_pt;", "PT-PT"},
                                      {"de\n", "DE"},
                                      {"\xff\xfe", ""}}) {
    const JOV_Path file = Write(MakeTestFolder(), "Setup_Lang.xml", written);
    // Begins with another language, so that even an unreadable file is seen to replace it, namely
    // by nothing. Of a list the part before the semicolon counts, in capitals and with a hyphen.
    // The file is deleted, which makes the choice count once.
    JOV_String taken = "FR";
    TakeLanguageHandOver(file, taken);
    EXPECT_EQ(taken.Std(), code);
    EXPECT_FALSE(file.FileExists());
  }
}

TEST(Languages, TheFirstOfTheDesktopsThatWeHaveIsTaken) {
  using Names = std::vector<std::string>;
  // The order of the wishes decides, and a language we lack is passed over: Swedish gives way to
  // Dutch. A script outweighs the region, so zh-Hans-HK is ZH while zh-TW alone is ZH-HANT.
  // Without any match it is English.
  for (const auto& [wanted, code] : {std::pair(Names{"de-AT", "en"}, "DE"),
                                     {{"sv-SE", "nl", "en"}, "NL"},
                                     {{"en-GB", "fr"}, "EN"},
                                     {{"pt_BR"}, "PT"},
                                     {{"zh-CN"}, "ZH"},
                                     {{"zh-Hans-HK"}, "ZH"},
                                     {{"zh-TW"}, "ZH-HANT"},
                                     {{"C"}, "EN"}})
    EXPECT_STREQ(MatchLanguage(wanted).code, code) << wanted[0];
}

TEST(Languages, OneFileTranslatesTheWordsOfFormsButNotTheirTags) {
  const std::string folder = MakeTestFolder();
  // The word "open" is both a translatable text here and the name of an action. The name must
  // stay, or findChild and the view's id would no longer find it.
  Write(folder, "texts.txt", "\"&Open…\"\t&Öffnen…\n\"open\"\toffen\n\"&File\"\t&Datei\n");
  ASSERT_TRUE(LoadLanguageModule(folder));
  const std::unique_ptr<QWidget> form(LoadForm("JOVNS_VektWorkspaceViewController"));
  // Words are translated while the form is built, so the form keeps them after the module has been
  // unloaded.
  UnloadLanguageModule();
  EXPECT_EQ(form->findChild<QMenu*>("menuFile")->title(), "&Datei");
  EXPECT_EQ(form->findChild<QAction*>("open")->text(), "&Öffnen…");
  EXPECT_EQ(GetViewId(form->findChild<QAction*>("open")), 'open');
}

TEST(Log, KeepsSevenDaysHoweverLongAgo) {
  const std::string folder = MakeTestFolder();
  for (char day = '1'; day <= '9'; ++day)
    Write(folder, (std::string("marlune_2001-01-0") + day + ".log").c_str(), "");
  ASSERT_TRUE(OpenLog(folder));
  LogInfo("{%d}", 7);
  CloseLog();
  const std::set<fs::path> files(fs::directory_iterator(folder), {});
  // Nine old files and the new one make ten; the new one and the six latest of the old remain. The
  // set is sorted by name, so its last entry is the one just written.
  ASSERT_EQ(files.size(), 7u);
  EXPECT_THAT(*JOV_Path(files.rbegin()->string()).ReadFile(), HasSubstr("{7}"));
  EXPECT_FALSE(OpenLog(Write(folder, "file", "")));
}

TEST(RunningProcesses, AreFoundByTheirExactName) {
  const JOV_File name = JOV_File(std::fopen("/proc/self/comm", "w"));
  // Writing to this file renames the running process. The flush makes the new name take effect
  // before the scan.
  const auto rename = [&](const char* text) {
    std::fputs(text, name.get()), std::fflush(name.get());
  };
  rename("Kelvo 2");
  std::vector<JOV_VektProcess> found;
  EXPECT_TRUE(JOV_VektProcess::Scan(found, JOV_VektProcess::kCompanion));
  EXPECT_THAT(found, testing::Contains(
                         testing::Field(&JOV_VektProcess::nProcessId, platform::ProcessId())));
  rename("kelvo 2");
  // The same name in small letters does not match. Afterwards the process gets its usual name
  // back.
  EXPECT_EQ(JOV_VektProcess::MatchPid(platform::ProcessId(), JOV_VektProcess::kCompanion), 0);
  rename("app_tests");
}

TEST(SmallWindows, TheCutterPageTheWarningAndTheInspectorDoTheirOneThing) {
  JOV_VektOptionsCutterPane pane;
  ASSERT_TRUE(pane.CreateChild("JOVNS_VektOptionsCutterViewController"));
  EXPECT_EQ(qobject_cast<QComboBox*>(ViewOf(pane, 'mCev'))->itemText(1), "2.x");

  TestWindow test;
  Later([&] {
    // The box against showing the warning again has to be ticked before OK closes the dialog.
    test.ClickOn('cDon');
    test.ClickOn('ok  ');
  });
  JOV_VektShortcutWarningDialog().DoModal("JOVNS_VektShortcutWarningWindowController");
  EXPECT_FALSE(JOV_VektAppSettings::Get().shortcut_warn);

  const std::unique_ptr<JOV_Dialog> inspector = MakeViewInspector();
  EXPECT_EQ(qobject_cast<QTreeWidget*>(ViewOf(*inspector, 'tree'))->topLevelItem(0)->text(0),
            "QMainWindow");
}

}  // namespace
