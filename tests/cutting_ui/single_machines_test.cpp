// Runs in which one machine differs from the rest.

#include <csignal>
#include <thread>

#include "app/files/export_files.h"
#include "cutting/models/page_marks.h"
#include "cutting/ui/run/progress_dialog.h"
#include "cutting/ui/window/save_dialog.h"
#include "cutting_ui/cut_test.h"
#include "document/current_cutter.h"
#include "formats/format_table.h"
#include "geometry/plane.h"
#include "workspace/canvas/mat_styles.h"

namespace {

// Adds nothing to CutTest and only gives these tests a suite name of their own. Dialogs open while
// Run is going, so the answers to them are lined up with Expect beforehand, in the order in which
// the windows appear.
class SingleMachines : public CutTest {};

// One box keeps its default type and the other is drawn, so a single job has to carry both kinds
// of line. The order is then read from the bytes that were sent.
TEST_F(SingleMachines, TheEcraftDrawsAndThenCutsInOneJob) {
  AddBox(1, 1, 1, 1);
  AddBox(3, 1, 1, 1)->SetCutDrawType(CutDrawType::kDraw);
  Use(Driver::kEcraft);
  Expect("Cut", [this] {
    EXPECT_FALSE(Shown('mClt')) << "each line says what is done";
    EXPECT_EQ(Shown<QComboBox>('mMat')->findText("Pen"), -1);
    ClickOn('bCut');
  });
  Run('mCut');
  const std::string sent = TakeSent();
  // The search runs from the end to get the last drawn line. With the first one, a cut that was
  // sent between two drawn lines would also satisfy the check below.
  const size_t lastDrawn = sent.rfind("\xfe\xfe\xfe\x68\x11");
  ASSERT_NE(lastDrawn, sent.npos);
  EXPECT_NE(sent.find("\xfe\xfe\xfe\x68\x01", lastDrawn), sent.npos);
}

// Each pair is a machine with a type of line that it would treat as a plain cut. Answering the
// question with No has to lead back to the Cut window and send nothing.
TEST_F(SingleMachines, LinesThatWouldBePlainCutsAreAskedAbout) {
  JOV_VektObject* box = AddBox(1, 1, 1, 1);
  for (const auto& [driver, type, words] :
       {std::tuple(Driver::kTovak, CutDrawType::kFlexCutToVak, "FlexCut"),
        {Driver::kKnkForce, CutDrawType::kScore, "score lines"}}) {
    box->SetCutDrawType(type);
    Use(driver);
    Expect("Cut", 'bCut');
    ExpectMessage(words, 'No!!');
    // The refusal doesn't end the run: the window opens a second time and has to be closed here,
    // or Run would be left waiting in it.
    Expect("Cut", 'not!');
    Run('mCut');
    EXPECT_EQ(TakeSent(), "");
  }
}

// Each row holds the machine, what is typed and the file that must exist afterwards. A dot within
// a name doesn't count as an ending, so "no. 2" becomes "no. 2.plt", while "SIGN.PLT" has its
// ending already, in capitals, and stays as it is.
TEST_F(SingleMachines, ASavedCutHasTheEndingByWhichItsMachineFindsIt) {
  AddBox(1, 1, 1, 1);
  // The title has a slash, which can't be part of a file name and comes out as a hyphen, and a dot
  // that mustn't be taken for the start of an ending.
  Data().SetTitle("Sign 1/2 v1.2");
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  for (const auto& [driver, typed, file] : {std::tuple(Driver::kBrother, "", "Sign 1-2 v1.2.fcm"),
                                            {Driver::kBrother, "sign", "sign.fcm"},
                                            {Driver::kTovak, "no. 2", "no. 2.plt"},
                                            {Driver::kTovak, "SIGN.PLT", "SIGN.PLT"}}) {
    Use(driver);
    Expect("Cut", 'bSav');
    Expect("Save Cut to a File", [this, name = typed] {
      // With nothing typed, the name that the dialog suggests is left in the field, so the first
      // row tests how the title is turned into a file name.
      if (*name) TypeInto('eNam', name);
      ClickOn('ok  ');
    });
    Expect(kMessage, 'ok  ');
    Run('mCut');
    EXPECT_TRUE(InFolder(file).FileExists()) << file;
  }
}

// The same page is saved twice, first with a printed layout that is up to date and then with one
// that isn't. This alone decides whether the box for marks is ticked at first, and the two files
// have to differ.
TEST_F(SingleMachines, ACutSavedForASheetWithMarksIsPlacedByThemAndHasItsPagesName) {
  AddBox(2, 2, 1, 1);
  JOV_VektCutter& cutter = Use(Driver::kSkyCut);
  JOV_VektRegMarks& marks = *cutter.GetRegMarks();
  ASSERT_TRUE(marks.CreateMarks(GetMarkSheet(Page(), cutter)));
  // The layout is stored in the page and a reference to that stored one is kept, so setting
  // isLatest in the loop changes what the dialog finds on the page.
  PrintedLayout& printed = Page().GetPrintedLayout() = GetPrintedLayout(Page(), marks);
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  const std::string sheet = Page().GetName().Std();
  Data().SetTitle("Stickers");
  Data().AppendNewPage();
  // The job has to be made from the first page, which holds the box and the layout. The second
  // page is there because the file name then includes the name of the page.
  Data().SetCurrentPage(Data().GetPage(0));
  std::string files[2];
  for (const bool bMarked : {true, false}) {
    printed.isLatest = bMarked;
    Expect("Cut", 'bSav');
    Expect("Save Cut to a File", [&] {
      EXPECT_EQ(Shown<QAbstractButton>('cReg')->isChecked(), bMarked);
      ClickOn('ok  ');
    });
    ExpectMessage("has been saved");
    Run('mCut');
    const JOV_Path file = InFolder("Stickers - " + sheet + ".plt");
    files[bMarked] = file.ReadFile().value_or("");
    file.DeleteFile();
  }
  // A file that can't be read counts as an empty string. Without this check, one missing file next
  // to a good one would pass as a difference.
  EXPECT_FALSE(files[0].empty() || files[1].empty());
  EXPECT_NE(files[0], files[1]);
}

// Two shapes get presets of different pressure, and the page counts as printed. The choices made
// for a cut by colour or by preset mustn't change the saved file: both pressures stay in it, and a
// second save under other choices gives the same bytes.
TEST_F(SingleMachines, ACutSavedForAPrintedSheetIsForThatWhateverWasChosenForVinyl) {
  JOV_VektCutter& cutter = Use(Driver::kSkyCut);
  cutter.GetSettings().m_bUseSoftwareSpeedForce = true;
  auto& materials = cutter.GetSettings().GetMaterialPresets(0);
  // The pressure also supplies the first argument, 10 / 5 = 2 and 20 / 5 = 4, and the last one, so
  // the two shapes differ in more than their preset.
  for (const auto& [name, pressure] : {std::pair("paper", 10), {"backing", 20}})
    AddColored(pressure / 5, 2, uint32_t(pressure))
        ->SetCutMaterialPreset(&materials.AddUserPreset({name, 5, pressure, kCutTool}));
  ASSERT_TRUE(cutter.GetRegMarks()->CreateMarks(GetMarkSheet(Page(), cutter)));
  Page().GetPrintedLayout() = GetPrintedLayout(Page(), *cutter.GetRegMarks());
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  bool bMarked = false;
  // Returns the bytes of the saved file and, on the way, notes in bMarked whether marks were
  // ticked. The file is deleted after reading, so a later save that fails gives an empty string
  // and not the former bytes.
  const auto save = [&] {
    Expect("Cut", 'bSav');
    Expect("Save Cut to a File", [&] {
      bMarked = Shown<QAbstractButton>('cReg')->isChecked();
      TypeInto('eNam', "sheet");
      ClickOn('ok  ');
    });
    ExpectMessage("has been saved");
    Run('mCut');
    const std::string bytes = InFolder("sheet.plt").ReadFile().value_or("");
    InFolder("sheet.plt").DeleteFile();
    return bytes;
  };
  // Only the preset at index 0 is chosen here, yet the file has to hold the forces of both.
  workspace.GetSettings().cutmpreset = true;
  workspace.GetSettings().cutmpreset_j = 0;
  const std::string sheet = save();
  EXPECT_TRUE(bMarked);
  for (const char* force : {"FS10", "FS20"}) EXPECT_NE(sheet.find(force), sheet.npos) << sheet;

  // Mirroring, the colour and the preset are all changed between the two saves. If any of them
  // reached the job for a printed sheet, the comparison of bytes would fail.
  cutter.GetSettings().m_bCutMirrorH = true;
  workspace.GetSettings().cutcolor_j = 1;
  workspace.GetSettings().cutmpreset_j = 1;
  EXPECT_EQ(save(), sheet);
  EXPECT_TRUE(bMarked);
}

TEST_F(SingleMachines, ALineThatLacksItsToolIsSaidToGetItWhereARunStops) {
  AddBox(1, 1, 1, 1);
  AddBox(3, 1, 1, 1)->SetCutDrawType(CutDrawType::kDraw);
  // Index 1 gets a cutting tool as well, which leaves the drawn box without a tool that suits it.
  Use(Driver::kKnkForce).GetSettings().SetToolKind(1, kCutTool);
  // The note may be absent, so it is looked up first and its text is read only if it is there. A
  // missing note therefore counts as one that doesn't say the words.
  const auto tells = [this](const char* words) {
    return Shown('sFit') && Shown<QLabel>('sFit')->text().contains(words);
  };
  Expect("Cut", [&] {
    EXPECT_TRUE(tells("Cut each layer with its own material"));
    OpenTab(1);
    ClickOn('cLps');
    EXPECT_FALSE(tells("left out"));
    ClickOn('bPct');
  });
  ExpectMessage("in a run of their own", 'No!!');  // materials rest there
  Expect("Cut", 'not!');
  Run('mCut');
}

// While there is one pass, its depth is carried over to the second, which shows index 99 as soon
// as there are two. From then on they are separate: setting the first to 49 leaves the second at
// 99.
TEST_F(SingleMachines, WithOnePassItsDepthIsThatOfFurtherOnesToo) {
  AddBox(1, 1, 1, 1);
  Use(Driver::kKnkForce);
  Expect("Cut", [this] {
    Choose('mMul', 0);
    Choose('mPd1', 99);
    Choose('mMul', 1);
    EXPECT_EQ(Shown<QComboBox>('mPd2')->currentIndex(), 99);
    Choose('mPd1', 49);
    EXPECT_EQ(Shown<QComboBox>('mPd2')->currentIndex(), 99);
    ClickOn('not!');
  });
  Run('mCut');
}

// The same page is written by export and by the Cut window, and both files are read back to
// compare where the shapes lie. This is done for mats of several sizes and both orientations.
TEST_F(SingleMachines, ASavedCutLiesWhereAnExportedOneDoes) {
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  JOV_VektCutterSettings& settings = Use(Driver::kBrother).GetSettings();
  // Coordinates are kept on import because the place is what gets compared. A file that is missing
  // or has no object gives an empty rectangle, which is also what a refused save returns.
  const auto read = [&](const char* name) {
    const JOV_Path file = InFolder(name);
    const ImportResult result = FindImportFormat(file)->makeImporter()->ImportBuffer(
        file.ReadFile().value_or(""), {kKeepCoordinates});
    file.DeleteFile();
    return result.object ? result.object->GetBounds() : JOV_Rect<double>();
  };
  const auto save = [&](const char* words) {
    Expect("Cut", 'bSav');
    Expect("Save Cut to a File", [this] {
      TypeInto('eNam', "saved");
      ClickOn('ok  ');
    });
    ExpectMessage(words);
    Run('mCut');
    return read("saved.fcm");
  };
  // A refused one comes back to its window.
  Whenever("Cut", [this] { ClickOn('not!'); });
  AddBox(2, 1, 1, 0.5);
  // A sheet of letter paper, whose left edge goes in first.
  Data().SetMatSize(11, 8.5);
  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  ASSERT_TRUE(ExportCurrentPage(workspace, InFolder("exported.fcm")));
  // The box spans 2 to 3 along and 1 to 1.5 across. Turned on a sheet 8.5 wide, its distance along
  // becomes the top, 2 to 3, and its sides lie at 8.5 - 1.5 = 7 and 8.5 - 1 = 7.5.
  const JOV_Rect<double> turned = JOV_Rect<double>(7, 2, 7.5, 3) * 96;
  EXPECT_TRUE(AreEdgesNear(read("exported.fcm"), turned, 0.05));
  EXPECT_TRUE(AreEdgesNear(save("has been saved"), turned, 0.05));

  // The box is 2 high and ends at the given line. One that ends at 6 fits everywhere, while 11.9
  // inches are about 302 mm and exceed the 296 mm of the message, unless the design can be moved.
  for (const double bottom : {6.0, 11.9}) {
    AddBox(5, bottom - 2, 1, 2);
    for (const double length : {12, 24})
      for (const auto orientation : {JOV_VektData::kHorizontal, JOV_VektData::kVertical}) {
        SCOPED_TRACE(testing::Message() << bottom << " of " << length << ", " << orientation);
        Data().SetMatSize(length, 12);
        Data().SetOrientation(orientation, false);
        // Across a mat there is room to move it.
        const bool bReached =
            bottom < 11 || length > 12 || orientation == JOV_VektData::kHorizontal;
        if (!bReached) ExpectMessage("reaches beyond the area");
        ASSERT_TRUE(ExportCurrentPage(workspace, InFolder("exported.fcm")));
        const JOV_Rect<double> exported = read("exported.fcm");
        const JOV_Rect<double> saved = save(bReached ? "has been saved" : "296 mm across");
        if (bReached) {
          EXPECT_TRUE(AreEdgesNear(saved, exported, 0.05)) << saved.left << ", " << saved.top;
        }
        // Cut from the origin, the place on the mat no longer matters, so even a design that was
        // just refused must be saved. The mode is set back because the next turn compares places
        // again.
        settings.m_nCutMode = CutMode::kOrigin;
        EXPECT_GT(save("has been saved").Width(), 0);
        settings.m_nCutMode = CutMode::kWysiwyg;
      }
  }
}

// A box that fills the room reported for the file has to be saved, and one that is 0.1 larger has
// to be refused. This ties the room to the limit that the save really applies.
TEST_F(SingleMachines, AScanNCutsFileHoldsWhatIsNestedForIt) {
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  Use(Driver::kBrother);
  Whenever("Cut", [this] { ClickOn('not!'); });
  for (const double length : {12, 24})
    for (const auto orientation : {JOV_VektData::kHorizontal, JOV_VektData::kVertical}) {
      Data().SetMatSize(length, 12);
      Data().SetOrientation(orientation, false);
      const JOV_Rect<double> room = GetCurrentCutter()->GetRoomInFile(
          Data().GetMatSizeOriented(), orientation == JOV_VektData::kVertical);
      // The room has to be more than 94 % of the mat, so for 12 x 12 it must exceed 135.36 of 144
      // square inches.
      EXPECT_GT(room.Width() * room.Height(), 0.94 * length * 12);
      EXPECT_TRUE(Grown(room, 0.01).Contains(Data().GetCutterOriginPoint())) << "a small sheet";
      for (const double beyond : {0.0, 0.1}) {
        // The excess goes to the side where the room ends short of the mat. If the room starts at
        // 0.3, the larger box starts at 0.2 and ends with the room; if it starts at 0, the box
        // goes 0.1 beyond the bottom.
        const double top = std::max(room.top - beyond, 0.0);
        JOV_VektObject* box =
            AddBox(0, top, room.right + beyond, room.bottom + (room.top > 0 ? 0 : beyond) - top);
        Expect("Cut", 'bSav');
        Expect("Save Cut to a File", 'ok  ');
        ExpectMessage(beyond > 0 ? "296 mm across" : "has been saved");
        Run('mCut');
        box->RemoveFromParent().reset();
        InFolder("Untitled-1.fcm").DeleteFile();
      }
    }
}

TEST_F(SingleMachines, AScanNCutsFileFollowsTheArrowOfEveryMat) {
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  JOV_VektCutterSettings& settings = Use(Driver::kBrother).GetSettings();
  const auto read = [&] {
    const JOV_Path file = InFolder("a.fcm");
    const ImportResult result = FindImportFormat(file)->makeImporter()->ImportBuffer(
        file.ReadFile().value_or(""), {kKeepCoordinates});
    file.DeleteFile();
    return result.object ? result.object->GetBounds() / 96 : JOV_Rect<double>();
  };
  AddBox(2, 1, 1, 0.5);
  for (const auto& [along, across] : {std::pair(12., 12.), {24., 12.}, {8.5, 11.}, {11., 8.5}})
    for (const auto orientation : {JOV_VektData::kHorizontal, JOV_VektData::kVertical}) {
      SCOPED_TRACE(testing::Message() << along << " x " << across << ", " << orientation);
      Data().SetMatSize(along, across);
      Data().SetOrientation(orientation, false);
      const bool isTurned = orientation == JOV_VektData::kHorizontal;
      // The width counts only up to 296.67 mm, about 11.68 inches. A mat 12 across is therefore
      // measured from 11.68, which puts the turned box at 10.18 to 10.68, while mats of 11 and 8.5
      // keep their own edge.
      const double edge = std::min(across, 296.67 / 25.4);
      ASSERT_TRUE(ExportCurrentPage(workspace, InFolder("a.fcm")));
      const JOV_Rect<double> place =
          isTurned ? JOV_Rect<double>(edge - 1.5, 2, edge - 1, 3) : JOV_Rect<double>(2, 1, 3, 1.5);
      EXPECT_TRUE(AreEdgesNear(read(), place, 0.001));
      for (const CutMode mode : {CutMode::kWysiwyg, CutMode::kOrigin}) {
        settings.m_nCutMode = mode;
        Expect("Cut", 'bSav');
        Expect("Save Cut to a File", [this] {
          TypeInto('eNam', "a");
          ClickOn('ok  ');
        });
        ExpectMessage("has been saved");
        Run('mCut');
        EXPECT_TRUE(AreEdgesNear(read(),
                                 mode == CutMode::kWysiwyg
                                     ? place
                                     : JOV_Rect<double>(0, 0, place.Width(), place.Height()),
                                 0.02))
            << int(mode);
      }
    }
}

// A drawn and a cut box are saved in two runs, one for each tool. Both files must use the same
// zero point, or the parts wouldn't meet on the mat.
TEST_F(SingleMachines, RunsOnALongMatMeetInTheirFiles) {
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  JOV_VektCutterSettings& settings = Use(Driver::kBrother).GetSettings();
  Data().SetMatSize(24, 12);
  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  AddBox(2, 1, 1, 1);
  AddBox(4, 10.9, 1, 1)->SetCutDrawType(CutDrawType::kDraw);
  JOV_Rect<double> both;
  for (const ToolKind tool : {kDrawTool, kCutTool}) {
    settings.SetToolKind(0, tool);
    Expect("Cut", 'bSav');
    Expect("Save Cut to a File", [this] {
      TypeInto('eNam', "run");
      ClickOn('ok  ');
    });
    ExpectMessage("has been saved");
    Run('mCut');
    const ImportResult result =
        FindImportFormat(InFolder("run.fcm"))
            ->makeImporter()
            ->ImportBuffer(InFolder("run.fcm").ReadFile().value_or(""), {kKeepCoordinates});
    InFolder("run.fcm").DeleteFile();
    ASSERT_TRUE(result.object);
    both = Unite(both, result.object->GetBounds());
  }
  // Across the mat the boxes reach from 1 to 11.9. Turned, this is the width of both files
  // together, 10.9 inches; if either run were shifted on its own, the sum would differ.
  EXPECT_NEAR(both.Width(), 10.9 * 96, 0.05);

  // Only what is drawn lies beyond the short mat.
  Data().SetMatSize(12, 12);
  // The last turn of the loop left the cutting tool in place, so this save concerns only the box
  // that is cut.
  Expect("Cut", 'bSav');
  Expect("Save Cut to a File", 'ok  ');
  ExpectMessage("has been saved");
  Run('mCut');
}

TEST_F(SingleMachines, TheForceTellsHowFarOnItBegins) {
  AddBox(1, 1, 1, 1);
  Data().SetUnits(DocumentUnits::kMillimeter);
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  // 2032 steps are the 50.80 mm of the note, at 40 steps to the millimetre. With no offset the
  // note may be absent or say something else, but it mustn't mention a distance.
  for (const int offset : {0, 2032}) {
    cutter.GetSettings().m_nOriginOffsetY = offset;
    Expect("Cut", [&] {
      const auto* note = Shown<QLabel>('sFit');
      EXPECT_EQ(note && note->text().contains("lies 50.80 mm further on"), offset > 0);
      ClickOn('bCut');
    });
    Run('mCut');
    EXPECT_NE(TakeSent(), "");
  }
  // No window is expected for this call, as kAtOnce has to send the job without one.
  workspace.Get<JOV_VektCutUI>().Cut(cutter, JOV_VektCutUI::kAtOnce);
  EXPECT_NE(TakeSent(), "") << "and asks nothing";
}

TEST_F(SingleMachines, TheMatNamesItsOwnMachine) {
  for (const auto& [driver, name] : {std::pair(Driver::kSilhouetteCameo, "Silhouette CAMEO"),
                                     {Driver::kSilhouetteCameo3, "Silhouette CAMEO 3"},
                                     {Driver::kSilhouetteCurio, "Silhouette Curio"}}) {
    Use(driver);
    EXPECT_EQ(GetMatStyle(GetCurrentCutter()).sBrand, name);
  }
}

// While the dialog runs, a SIGTERM cancels the job and must not yet reach the handler that was
// there before. Once Run has returned, that handler has to have been called exactly once.
TEST_F(SingleMachines, ASignalThatEndsTheProgramCancelsTheCutFirst) {
  // A signal handler is a plain function and its lambda can't capture anything, so the count has
  // to be static.
  static std::atomic<int> s_nSignals = 0;
  const auto former = std::signal(SIGTERM, [](int) { ++s_nSignals; });
  JOV_VektProgressDialog progress(nullptr);
  EXPECT_EQ(progress.Run([&] {
    // The loop also ends if the former handler is called too early, so that error shows up as a
    // failed check and not as a test that never returns.
    std::raise(SIGTERM);
    while (!progress.IsCancelled() && s_nSignals == 0) std::this_thread::yield();
    EXPECT_EQ(s_nSignals, 0);
  }),
            'not!');
  EXPECT_EQ(s_nSignals.exchange(0), 1);
  std::signal(SIGTERM, former);
}

}  // namespace
