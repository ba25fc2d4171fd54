// A new user's first day, from the blank mat to the machine, by mouse and keys in the real window.

#include <QAbstractButton>
#include <QLineEdit>
#include <filesystem>

#include "app/projects/welcome.h"
#include "cutting_ui/cut_test.h"
#include "cutting_ui/terminal.h"
#include "support/full_disk.h"
#include "workspace/data_list.h"
#include "workspace/recovery/auto_save.h"
#include "workspace/settings/app_folders.h"
#include "workspace/tables/section_type.h"

namespace {

using Box = JOV_Rect<double>;

// Adds a pseudo terminal as the machine to the scripted user. A timer keeps emptying the terminal
// into m_Received while the program sends, and Measure turns those bytes into boxes that can be
// compared with the drawing.
class FirstDay : public CutTest {
 protected:
  FirstDay() {
    JOV_VektAppFolders::CreateFolders();
    workspace.ApplyPreferences();
    m_Clock.bWithRealTime = true;
    // The machine takes what comes, until it has had so much.
    m_Reader.callOnTimeout([this] {
      m_Received += m_pMachine->Read();
      if (m_Received.size() > m_nUnplugAfter) m_pMachine->Unplug();
    });
    m_Reader.start(1);
  }

  // The section's number is added to the last character: section 2 gives 'bSb2'.
  void Open(SectionType section) { ClickOn('bSb0' + long(section)); }
  void Enter(long field, const char* text) {
    TypeInto(field, text);
    Press(Qt::Key_Return);
    // Leaves the field, so that the shortcuts that follow reach the canvas and aren't typed into
    // it.
    CanvasView()->setFocus();
  }
  void ExpectFile(const char* title, const JOV_Path& file) {
    Expect(title, [file] {
      // This is the name that Qt's own file dialog gives its text field.
      auto* name = Front()->findChild<QLineEdit*>("fileNameEdit");
      name->setText(QString::fromStdString(file.GetPathText()));
      QTest::keyClick(name, Qt::Key_Return);
    });
  }
  void Drop(const JOV_Path& file, Point point) {
    DropFiles(CanvasView(), Pixel(point),
              {QUrl::fromLocalFile(QString::fromStdString(file.GetPathText()))});
    Settle();
  }
  /// After a window of its own, the desktop gives the keys back to the main one.
  void Return() {
    QApplication::setActiveWindow(Native());
    CanvasView()->setFocus();
    Settle();
  }
  /// No list of ports has a pseudo terminal in it.
  void PlugInMachine() {
    // The new terminal replaces the old one and gets its own path, so the current cutter has to be
    // pointed at it again. A cutter must have been chosen before.
    m_pMachine = std::make_unique<Terminal>();
    PlugIn(*GetUserCutters().GetCurrent(), ConnectionType::kSerial, m_pMachine->path);
  }
  void UsePlotter() {
    JOV_VektCutterSettings& settings = Use(Driver::kPlotterGeneric).GetSettings();
    settings.m_nCommandLanguage = CommandLanguage::kHpgl;
    settings.m_nCutMode = CutMode::kWysiwyg;
    PlugInMachine();
  }

  /// The box of each stroke that the machine has got since the last time, as hp2xx draws it: in
  /// millimetres, along the machine's axes, from the corner of them all.
  std::vector<Box> Measure() {
    const JOV_Path file = InFolder("received.plt");
    // Takes the bytes out of m_Received, so the next call measures only what comes after this one.
    file.WriteFile(std::exchange(m_Received, {}) + m_pMachine->Read(), true);
    FILE* output = popen(("hp2xx -q -t -m gpt -f - '" + file.GetPathText() + "'").c_str(), "r");
    std::vector<Box> boxes;
    // Starts as lifted, so the first pair of coordinates opens a box and boxes.back() below has
    // something to refer to.
    bool bLifted = true;
    Point last(-1, -1);
    for (char line[200]; std::fgets(line, sizeof line, output);) {
      // The flag stays up over any lines in between until the next pair of coordinates clears it.
      bLifted |= std::string_view(line).starts_with("#PU");
      double x = 0, y = 0;
      if (std::sscanf(line, "%lf %lf", &x, &y) != 2) continue;
      // It hands long strokes out in pieces.
      const bool bMoved = std::exchange(last, {x, y}) != Point(x, y);
      // After a stroke that ended at (10, 5), a lift followed by (10, 5) again goes on with the
      // same box, while a lift followed by (12, 5) opens a new one. The flag is cleared in both
      // cases, because the exchange stands first.
      if (std::exchange(bLifted, false) && bMoved) boxes.emplace_back(x, y, x, y);
      boxes.back() = Around({boxes.back(), {x, y, x, y}});
    }
    pclose(output);
    // Drops places where the pen was but drew nothing.
    std::erase_if(boxes, [](const Box& box) { return box.Width() + box.Height() == 0; });
    return boxes;
  }
  static Box Around(const std::vector<Box>& boxes) {
    // Starts inside out, so the first box replaces all four sides. An empty list gives this
    // inverted box back.
    Box all(1e9, 1e9, -1e9, -1e9);
    for (const Box& box : boxes)
      all = {std::min(all.left, box.left), std::min(all.top, box.top),
             std::max(all.right, box.right), std::max(all.bottom, box.bottom)};
    return all;
  }
  size_t CountObjects() { return Page().GetRoot().GetChildren().size(); }

  std::unique_ptr<Terminal> m_pMachine = std::make_unique<Terminal>();
  std::string m_Received;
  size_t m_nUnplugAfter = SIZE_MAX;
  QTimer m_Reader;
};

TEST_F(FirstDay, AShopSign) {
  ClickOn('bTxt');
  // The click would be wrong if the section were open already, so the font list is looked for
  // first.
  if (!Shown('mTfn')) Open(SectionType::kText);
  // The fonts are loaded while the program runs, so the list is waited for until it has more than
  // one entry.
  ASSERT_TRUE(QTest::qWaitFor([&] { return Shown<QComboBox>('mTfn')->count() > 1; }, 60'000));
  Choose('mTfn', "DancingScript");
  ClickOn('bJsc');
  ClickAt({3, 1.5});
  TypeText("Fresh Bread");
  Press(Qt::Key_Return);
  TypeText("Daily");
  ChooseTool(ToolId::kArrow);
  Press(Qt::Key_A, Qt::ControlModifier);
  // Has to be counted before Ctrl+U joins the letters, as the number of cuts is compared with it
  // at the end.
  size_t outlinesOfLetters = 0;
  Page().GetRoot().VisitLeaves(
      [&](const auto& letter) { outlinesOfLetters += letter.GetPathCount(); });
  Press(Qt::Key_U, Qt::ControlModifier);
  Open(SectionType::kPosition);
  Enter('ePsw', "250");
  // Sizes are in inches, hence the 25.4 to compare with millimetres.
  const Point lettering = Selection().GetSize() * 25.4;
  EXPECT_NEAR(lettering.y, 124, 3) << "two lines, in proportion";

  ChooseTool(ToolId::kShapeRectRounded);
  Drag({1, 1}, {3, 2});
  // Lets go of the proportions that gave the lettering its height, so that width and height can be
  // typed independently.
  ClickOn('cRat');
  // A unit typed with the number wins over the field's own: this is 280 in the millimetres used
  // below.
  Enter('ePsw', "28 cm");
  Enter('ePsh', "160");
  Press(Qt::Key_A, Qt::ControlModifier);
  ClickOn('sHCn');
  ClickOn('sVCn');
  EXPECT_NEAR(Selection().GetBoundsInUnits().Center().x, 6, 1e-6);
  EXPECT_NEAR(Selection().GetBoundsInUnits().Center().y, 6, 1e-6);

  ExpectFile("Save Project", InFolder("Bakery.mlu5"));
  Press(Qt::Key_S, Qt::ControlModifier);
  EXPECT_EQ(Native()->windowTitle().toStdString(), "Bakery – Marlune");
  Return();

  Expect("Manage Cutters", [&] {
    Choose('mCmp', "TOVAK");
    ClickOn('ok  ');
  });
  Expect("Cut", [&] {
    // Only now is there a current cutter to plug in, the one chosen in the window before.
    PlugInMachine();
    Choose('mMat', "Vinyl");
    ClickOn('bCut');
  });
  ClickOn('mCut');

  // The material runs along the machine's x. The blade's tip trails the holder by a little.
  constexpr double kBlade = 0.7;
  std::vector<Box> cuts = Measure();
  ASSERT_GT(cuts.size(), 10);
  EXPECT_LT(cuts.size(), outlinesOfLetters) << "letters that touch are one piece";
  const Box frame = Around(cuts);
  // The rectangle surrounds everything, so its box equals that of all cuts together. Exactly one
  // such box may go, and what remains is the lettering.
  EXPECT_EQ(std::erase(cuts, frame), 1);
  const Box text = Around(cuts);
  // The page's width lies along the machine's y, so 280 is found as a height and 160 as a width.
  EXPECT_NEAR(frame.Height(), 280, kBlade);
  EXPECT_NEAR(frame.Width(), 160, kBlade);
  EXPECT_NEAR(text.Height(), 250, kBlade);
  EXPECT_NEAR(text.Width(), lettering.y, kBlade);
  EXPECT_NEAR(text.Center().x, frame.Center().x, kBlade);
  EXPECT_NEAR(text.Center().y, frame.Center().y, kBlade);
  EXPECT_TRUE(m_pMachine->IsFree());
}

TEST_F(FirstDay, ABoughtDesignIsCutMirroredColourByColour) {
  const JOV_Path design = InFolder("flag.svg");
  design.WriteFile(R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 50" width="50mm"
      height="25mm">
    <rect width="100" height="50" fill="#08f"/>
    <g fill="red"><circle cx="15" cy="25" r="10"/><path d="M85 5h10v40h-10z"/></g>
    <path d="M40 10h20v30z" fill="gold"/></svg>)",
                   false);
  UsePlotter();
  Drop(design, {1, 1});
  // The import runs on after the drop, and the whole design arrives as one object.
  ASSERT_TRUE(QTest::qWaitFor([&] { return CountObjects() == 1; }, 60'000));
  Open(SectionType::kPosition);
  // The design is 50 mm wide, so it grows fourfold to 200 by 100, and one unit of its view box
  // becomes 2 mm.
  Enter('ePsw', "200");

  // The design's row is unfolded, and the eye of the triangle under it clicked.
  for (const QPoint place : {QPoint(66, 16), QPoint(12, 48)}) {
    QTest::mouseClick(Find('uLyv'), Qt::LeftButton, {}, place);
    Settle();
  }

  const auto cut = [&](bool bSwitchMirror) {
    Expect("Cut", [&] {
      if (bSwitchMirror) ClickOn('cMrh');
      OpenTab(2);
      Choose('mCtC', 0);
      ClickOn('bCut');
    });
    Expect("Next Job", [&] {
      EXPECT_EQ(Shown<QLabel>('sJob')->text(), "Job 1 of 2");
      ClickOn('bCut');
    });
    Expect("Next Job", [&] {
      // Appended rather than replaced, because the bytes of this first job are needed again when
      // all strokes are decoded.
      EXPECT_EQ(Decode(m_Received += m_pMachine->Read()).vStrokes.size(), 1) << "the blue alone";
      ClickOn('bCut');
    });
    ClickOn('mCut');
    Return();
    // hp2xx would move each job to a corner of its own.
    std::vector<Box> cuts;
    for (const auto& stroke : Decode(std::exchange(m_Received, {}) + m_pMachine->Read()).vStrokes)
      cuts.push_back(Plot{{stroke}}.GetBounds());
    // The page's width is the height here: 20 mm for the stripe, 40 for the disc and 200 for the
    // cloth, which fixes the order for the indexes below.
    std::ranges::sort(cuts, {}, &Box::Height);  // the stripe, the disc, the cloth
    return cuts;
  };
  const std::vector<Box> plain = cut(false), mirrored = cut(true);
  ASSERT_TRUE(plain.size() == 3 && mirrored.size() == 3);
  // HP-GL has 40 units to the millimetre.
  constexpr double kMillimetre = 40;
  const double middle = plain[2].Center().y;
  EXPECT_NEAR(mirrored[2].Height(), 200 * kMillimetre, 2);
  EXPECT_NEAR(mirrored[2].Width(), 100 * kMillimetre, 2);
  // The disc's centre is at 15 in a view box of 100, so 35 units from the middle, which are 70 mm.
  EXPECT_NEAR(std::abs(plain[1].Center().y - middle), 70 * kMillimetre, 2);
  for (size_t i = 0; i < 3; ++i) {
    // A mirrored shape lies as far on the other side of the middle, so the two distances have
    // opposite signs. Across that direction nothing may move.
    EXPECT_NEAR(mirrored[i].Center().y - middle, middle - plain[i].Center().y, 2);
    EXPECT_NEAR(mirrored[i].Center().x, plain[i].Center().x, 2);
  }
}

TEST_F(FirstDay, ABadDayLosesNothing) {
  // The program dies: all that is left is its working folder, which nobody holds any more.
  JOV_VektAutoSave& autoSave = workspace.Get<JOV_VektAutoSave>();
  ChooseTool(ToolId::kShapeCircle);
  constexpr size_t kCircles = 60;
  // Each circle is 0.02 smaller on every side than the one before. The last still runs from 2.18
  // to 2.82, so all 60 are distinct and none vanishes.
  for (double i = 0; i < kCircles; ++i) Drag({1 + i / 50, 1 + i / 50}, {4 - i / 50, 4 - i / 50});
  const Box drawn = Page().GetRoot().GetBounds();
  // Everything must be on disk before the folder is copied, or the copy would lack the last
  // circles.
  autoSave.Flush();
  const std::string working = JOV_VektAppFolders::GetWorkingFolder().GetPathText();
  std::filesystem::copy(working, working + "-dead", std::filesystem::copy_options::recursive);
  workspace.CloseDocument(Data());
  ExpectMessage("Bring back your unsaved work?");
  Expect("Recovered Projects", [&] {
    QTest::mouseClick(Shown('uThb'), Qt::LeftButton, {}, {60, 60});
  });
  OfferRecovery(workspace);
  Return();
  ASSERT_EQ(CountObjects(), kCircles);
  EXPECT_EQ(Page().GetRoot().GetBounds(), drawn);

  // The cable is pulled out in the middle of the cut.
  UsePlotter();
  m_nUnplugAfter = 1000;
  // The failed run comes back to the Cut window, which is then cancelled.
  Expect("Cut", 'bCut');
  ExpectMessage("cable");
  Expect("Cut", 'not!');
  ClickOn('mCut');
  Return();
  // Limit and count are both reset, or the reader's next tick would pull out the new terminal as
  // well.
  m_nUnplugAfter = SIZE_MAX;
  m_Received.clear();
  PlugInMachine();
  // With nobody reading, the job can't run to its end before the Cutting window has been tried.
  m_Reader.stop();
  Expect("Cut", 'bCut');
  Expect("Cutting", [&] {
    // A key too many doesn't spoil the material: once the cut is under way, it pauses it at most.
    ASSERT_TRUE(QTest::qWaitFor([&] { return Shown('bPau')->isEnabled(); }, 60'000));
    Press(Qt::Key_Return);
    // If the extra key has paused the cut, it is resumed, and the reader started again, so that
    // the run can finish.
    if (Shown<QAbstractButton>('bPau')->text() == "Resume") ClickOn('bPau');
    m_Reader.start();
  });
  ClickOn('mCut');
  Return();
  EXPECT_EQ(Measure().size(), kCircles);

  const JOV_Path rubbish = InFolder("rubbish.mlu5");
  rubbish.WriteFile(std::string(5000, '\xE7') + "<kelvo", false);
  ExpectFile("Open Project", rubbish);
  ExpectMessage("can't be opened");
  Press(Qt::Key_O, Qt::ControlModifier);
  Return();
  // The failed opening has neither added a document nor closed the recovered one.
  EXPECT_EQ(workspace.GetDocuments().GetCount(), 1);

  const JOV_Path file = InFolder("Rings.mlu5");
  ExpectFile("Save Project", file);
  Press(Qt::Key_S, Qt::ControlModifier);
  Return();
  const auto saved = file.ReadFile();
  ASSERT_TRUE(saved);
  Press(Qt::Key_A, Qt::ControlModifier);
  // Moves the circles, so that there is something new to save.
  Press(Qt::Key_Right);
  {
    // The disk is full only within this block, so the save after it can succeed.
    const FullDisk full(1000);
    ExpectMessage("The disk may be full");
    Press(Qt::Key_S, Qt::ControlModifier);
    Return();
  }
  // A failed save must leave the old file as it was and the project still marked as modified.
  EXPECT_TRUE(History().IsModified() && file.ReadFile() == saved);
  Press(Qt::Key_S, Qt::ControlModifier);
  EXPECT_TRUE(!History().IsModified() && file.ReadFile() != saved);
  workspace.CloseDocument(Data());
}

}  // namespace
