/*
 * Checks how a page's objects are divided into cutting jobs by colour, material, pen and tile, in
 * what order these run, and what the machine is sent for them. The tests put shapes on a page, let
 * the job list collect them with Prepare, turn them into jobs with Build, and then look at job
 * names, member counts, tasks or the decoded plot. One document, page, cutter and job list are
 * shared by the helpers of a test, so ticks, tiles and settings made in one step still hold in the
 * next. Changed shapes are in general collected anew with Prepare, while changed ticks, active
 * tiles and build options take effect with Build alone. Shapes are given in inches, page
 * coordinates count 96 to the inch, and the plots 1016.
 */
#include "cutting/job/job_list.h"

#include <gmock/gmock.h>

#include "cutting/job/group_choices.h"
#include "cutting/models/user_cutters.h"
#include "cutting/road/stand_ins.h"
#include "document/attachments/settings.h"
#include "document/data.h"
#include "document/objects/clip_groups.h"
#include "document/objects/group.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "document/pictures/image_object.h"
#include "document/text/text_object.h"
#include "formats/format_table.h"
#include "foundation/localized_text.h"
#include "geometry/plane.h"
#include "imaging/image.h"
#include "support/test_home.h"

namespace {

// Packed with red in the lowest byte, so that 0x0000ff appears as #FF0000 in the names of jobs.
constexpr uint32_t kRed = 0x0000ff, kBlue = 0xff0000, kGreen = 0x00ff00, kBlack = 0,
                   kGrey = 0x808080;
using Names = std::vector<std::string>;

// Holds the page and the machine that a test works on. The helpers come in two kinds: some return
// job names with member counts, others a short text of colours, where "black@red" stands for black
// lines that are made on a red card.
class CutJobs : public testing::Test {
 protected:
  // Cutting from the origin is the starting point, which lets tests state plots from zero. A test
  // that assigns another cutter loses these settings with the old one and has to make its own.
  CutJobs() {
    TakeOutKnife(cutter);
    cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  }

  // Takes inches; MakePolygon gives the path in page units, so a square at 1 begins at 96. The
  // page owns the shape, and the reference holds until the shape is removed from it. Without a
  // colour it is red, which matters where jobs go by colour.
  JOV_VektObject& AddSquare(double x, double y, double size, uint32_t color = kRed) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(
        MakePolygon({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}})));
    shape->SetFillColor(JOV_Color(color));
    return *page.AddObject(std::move(shape));
  }

  /// As it is laid around artwork of this colour.
  void AddWeedingFrame(double x, double y, double size, uint32_t color) {
    JOV_VektObject& frame = AddSquare(x, y, size);
    // AddSquare has filled it with red, and that must not count: a frame is told by its stroke and
    // its name.
    frame.SetFillType(FillType::kNone);
    frame.SetStrokeColor(JOV_Color(color));
    frame.SetName(kWeedingName);
  }

  // Collects the page's objects into rows of colours and materials, all ticked again. Ticks and
  // order that should outlast it have to be noted before and restored after, as ListColors does.
  void Prepare() { jobs.Prepare(document, page, cutter, {}); }

  // Returns the name of each job with its number of members, such as " Color #FF0000:3". With no
  // options set the name is empty, which leaves ":6". The run options come after the jobs are
  // built and carry the page's tiling.
  Names Build(const JOV_VektCutJobOptions& options) {
    jobs.Build(options, cutter);
    jobs.ApplyRunOptions({&page.GetTilingData()});
    Names names;
    for (const JOV_VektCutJob& job : jobs.GetJobs())
      names.push_back(job.m_sName.Std() + ":" + std::to_string(job.m_vObjects.size()));
    return names;
  }

  /// The jobs by colour each time that the window is opened, with the sheets of others.
  std::string ListColors() {
    // Noted before Prepare makes new rows and restored after it, so the user's order and ticks
    // survive. In the first call there is nothing to note yet.
    choices.Note(jobs);
    Prepare();
    choices.Restore(jobs);
    return BuildColors();
  }
  // Lists the jobs in the order in which they run, by the colour of their row. By material, the
  // jobs are divided by preset as well and each material gets its own sheet.
  std::string BuildColors(bool bByMaterial = false) {
    Build({.bByColor = true, .bByMaterialPreset = bByMaterial, .bMaterialSheets = bByMaterial});
    std::string colors;
    // GetAt gives null past the last job, which ends the loop.
    for (size_t job = 0; jobs.GetAt(job); ++job) {
      const auto& own = jobs.GetColorGroups().GetGroups()[jobs.GetAt(job)->m_nColorGroup];
      colors += (job ? " " : "") + GetName(own);
      // Compares addresses, since both refer to rows of the same list. A card that is cut from its
      // own sheet has itself below and is listed without "@", just like a job with nothing below.
      if (const auto* below = jobs.GetColorBelow(job); below && below != &own)
        colors += "@" + GetName(*below);
    }
    return colors;
  }
  static std::string GetName(const JOV_VektCutByColor::CUT_COLOR& color) {
    // The first entry is spelled out as a pair to give the list its type; the others can then be
    // plain braces.
    for (const auto& [value, name] : {std::pair(kRed, "red"),
                                      {kBlue, "blue"},
                                      {kGreen, "green"},
                                      {kBlack, "black"},
                                      {kGrey, "grey"}})
      if (color.Color == JOV_Color(value)) return name;
    return "?";
  }
  // Lists the colour rows as the user sees them, with a "-" after one that is unticked: "grey
  // black blue- red".
  std::string ListRows() {
    std::string rows;
    for (const auto& color : jobs.GetColorGroups().GetGroups())
      rows += (rows.empty() ? "" : " ") + GetName(color) + (color.bEnabled ? "" : "-");
    return rows;
  }
  // Moves one row before another. GetName has no empty result, so an empty second name is not
  // found, and its index is the number of rows: the moved colour goes to the end.
  void MoveColor(const std::string& moved, const std::string& before) {
    const auto find = [&](const std::string& name) {
      return std::ranges::find(jobs.GetColorGroups().GetGroups(), name, GetName) -
             jobs.GetColorGroups().GetGroups().begin();
    };
    jobs.GetColorGroups().MoveGroup(find(moved), find(before));
  }
  // Adds a square as well, but one that is scored or drawn instead of cut. Its side is the size,
  // so a line of 1 measures 4 inches.
  JOV_VektObject& AddLine(double x, double y, double size, uint32_t color,
                          CutDrawType type = CutDrawType::kScore) {
    JOV_VektObject& line = AddSquare(x, y, size, color);
    line.SetCutDrawType(type);
    // The bool becomes a holder number: 1 for what is drawn, 0 for what is scored.
    line.SetTool(type == CutDrawType::kDraw);
    return line;
  }

  // Runs a job through the whole path from task to bytes and reads these back, so the tests see
  // what the machine would get. The task is made anew with each call, from the cutter's present
  // settings.
  Plot Cut(size_t index) { return Decode(GetBytes(jobs.MakeTask(index, cutter))); }

  /// In inches.
  static double Measure(const Plot& plot) {
    // Adds up the strokes alone, not the ways between them. A square of 1 inch gives 4064 steps,
    // divided by 1016 that is 4. A stroke of a single point adds nothing.
    double length = 0;
    for (const Polyline& stroke : plot.vStrokes)
      for (size_t i = 1; i < stroke.size(); ++i)
        length += GetPointDistance(stroke[i - 1], stroke[i]);
    return length / 1016;
  }
  // The sum over all jobs shows what is cut twice or left out, whichever job it falls into.
  double MeasureAll() {
    double length = 0;
    for (size_t job = 0; jobs.GetAt(job); ++job) length += Measure(Cut(job));
    return length;
  }

  // The order of these members matters: the page lives in the document, and the job list, which
  // points to objects of the page, is destroyed before both.
  JOV_VektData document;
  JOV_VektPage& page = document.AppendNewPage();
  JOV_VektCutter cutter = MakeCutter(Driver::kPlotterGeneric, "HPGL");
  JOV_VektCutJobList jobs;
  GroupChoices choices;
};

// Of seven objects the printed one is left out, which makes six in a single job. By colour the
// small key goes along with each: two red squares and the key make 3, one blue and the key 2. The
// square with neither fill nor stroke gets a row of its own, although it is named black too.
TEST_F(CutJobs, GoByColourInTheUsersOrderEachWithTheKeys) {
  AddSquare(1, 1, 1);
  AddSquare(3, 1, 1, kBlue);
  AddSquare(5, 1, 1);
  AddSquare(7, 1, 1, 0);
  JOV_VektObject& plain = AddSquare(9, 1, 1);
  plain.SetFillType(FillType::kNone);
  plain.SetStrokeType(StrokeType::kNone);
  AddSquare(1, 3, 0.2).SetCutDrawType(CutDrawType::kColorLayerCut);
  AddSquare(3, 3, 1).SetCutDrawType(CutDrawType::kPrintCutPrint);
  Prepare();
  EXPECT_EQ(Build({}), Names{":6"}) << "the key once";
  // Making a task uses nothing up: a second one has the same bytes.
  EXPECT_EQ(GetBytes(jobs.MakeTask(0, cutter)), GetBytes(jobs.MakeTask(0, cutter)));
  EXPECT_EQ(Build({.bByColor = true}), (Names{" Color #FF0000:3", " Color #0000FF:2",
                                              " Color #000000:2", " Color #000000:2"}));
  // The target counts in the order before the move. Red goes from row 0 to before the old row 2,
  // so the rows are blue, red, black and the unpainted one, and the last two are unticked next.
  jobs.GetColorGroups().MoveGroup(0, 2);
  jobs.GetColorGroups().GetGroups()[2].bEnabled = jobs.GetColorGroups().GetGroups()[3].bEnabled =
      false;
  EXPECT_EQ(Build({.bByColor = true}), (Names{" Color #0000FF:2", " Color #FF0000:3"}));
  EXPECT_EQ(jobs.CountJobSteps(), 2u);
}

// Rows are made by the look of a colour, not by how it is stored: the CMYK ink shares one with its
// own packed value. Two equal gradients share the other, although they are separate objects laid
// over different boxes.
TEST_F(CutJobs, WhatLooksAlikeIsOneColour) {
  JOV_Color inks;
  inks.SetColorMode(JOV_Color::kCmyk);
  inks.SetCMYK(0, 0.5, 1, 0);
  AddSquare(1, 1, 1).SetFillColor(inks);
  AddSquare(3, 1, 1).SetFillColor(JOV_Color(inks.GetPacked()));
  for (const double x : {5.0, 7.0}) {
    const JOV_VektGradient gradient;
    // In page units: 5 inches become 480, and the box ends 96 further on.
    const JOV_Rect<double> box(x * 96, 96, x * 96 + 96, 192);
    JOV_VektObject& square = AddSquare(x, 1, 1);
    square.SetGradient(&gradient, &box);
    square.SetFillType(FillType::kGradient);
  }
  Prepare();
  EXPECT_EQ(Build({.bByColor = true}).size(), 2u);
}

// Two red and two blue cards with lines on them. The jobs go card by card: first all colours of
// lines on red, then red itself, then the same for blue. Black therefore has two jobs, one for
// each card colour.
TEST_F(CutJobs, OfEachColourFinishItsSheetInOneGo) {
  AddLine(7, 2, 1, kBlack);  // the first of a colour may be a line
  AddSquare(1, 1, 3);
  AddSquare(6, 1, 3, kBlue);
  AddSquare(1, 6, 3);
  AddSquare(6, 6, 3, kBlue);
  AddLine(2, 2, 1, kBlack);
  AddLine(7, 7, 1, kGrey);
  AddLine(2, 7, 1, kBlue);
  cutter.GetSettings().m_nAfterCut = AfterCut::kAdvance;
  EXPECT_EQ(ListColors(), "black@red blue@red red black@blue grey@blue blue");
  // The material may be fed on only when its card is cut. That is after jobs 2 and 5; the lines
  // before them lie on the same sheet, and feeding there would move the card away from its
  // outline.
  for (const size_t job : {0, 1, 2, 3, 4, 5})
    EXPECT_EQ(jobs.MakeTask(job, cutter).bFeedPutOff, job % 3 != 2 && job != 5) << job;
  // Blue was found before grey, but grey lines lie on a blue card, so the rows follow the run and
  // grey comes first.
  EXPECT_EQ(ListRows(), "black red grey blue");

  // A card takes its lines along, and lines without one can't be taken from it.
  MoveColor("blue", "red");
  EXPECT_EQ(BuildColors(), "black@blue grey@blue blue black@red blue@red red");
  EXPECT_EQ(ListRows(), "black grey blue red");
  // Asked to go to the end, black still ends up before the cards that it is scored on. What
  // remains of the wish is that it now follows grey.
  MoveColor("black", "");
  EXPECT_EQ(ListColors(), "grey@blue black@blue blue black@red blue@red red");
  EXPECT_EQ(ListRows(), "grey black blue red");

  // What isn't cut in this run may be cut already, and is lettered then.
  jobs.GetColorGroups().GetGroups()[2].bEnabled = false;
  EXPECT_EQ(BuildColors(), "grey@blue black@blue black@red red");
  EXPECT_EQ(ListRows(), "grey black blue- red");
  // Children count from 0 in the order they were added: the two red cards and the black line on
  // the first. Blue is ticked again below, yet has nothing selected and so no job.
  for (const size_t i : {1, 3, 5}) page.GetRoot().GetChild(i)->SetSelected(true);
  jobs.SetSelectedOnly(true);
  jobs.GetColorGroups().GetGroups()[2].bEnabled = true;
  EXPECT_EQ(ListColors(), "black@red red");
}

// The grey square spans 0.5 to 10.5 and lies around both cards. While it is ticked, the black
// lines are made on grey, in one job. Without it they belong to the cards beneath, and black is
// divided into a job before red and one before blue.
TEST_F(CutJobs, FoldCardsBeforeTheyAreCutWithinAnUntickedFrame) {
  AddSquare(1, 1, 3);
  AddSquare(6, 1, 3, kBlue);
  AddLine(2, 2, 1, kBlack);
  AddLine(7, 2, 1, kBlack);
  AddSquare(0.5, 0.5, 10, kGrey);
  EXPECT_EQ(ListColors(), "red blue black@grey grey");
  // Grey is the last of four rows: red, blue, black, grey.
  jobs.GetColorGroups().GetGroups()[3].bEnabled = false;
  EXPECT_EQ(BuildColors(), "black@red red black@blue blue");
}

// The line spans 3 to 4 and lies on the red card beside the blue layer, which ends at 2.5. Its
// place on red remains even when red itself isn't cut in this run.
TEST_F(CutJobs, LetterACardThatIsCutAlreadyAlsoBesideALayerOnIt) {
  AddSquare(1, 1, 4);
  AddSquare(1.5, 1.5, 1, kBlue);
  AddLine(3, 3, 1, kBlack);
  EXPECT_EQ(ListColors(), "black@red red blue");
  // Row 1 is red here, since building has put black in front of the card that it folds.
  jobs.GetColorGroups().GetGroups()[1].bEnabled = false;
  EXPECT_EQ(BuildColors(), "black@red blue");
}

// Blue begins at 2 and covers most of the red card. The black line reaches from 1.5 to 3.5, so
// half an inch of it is on red alone and the rest on blue: it counts as lying on blue. The small
// red line at 5 begins where the red card ends, which makes a job of red lines on blue.
TEST_F(CutJobs, FoldACardThatAnotherCoversInPart) {
  AddSquare(1, 1, 4);
  AddSquare(2, 1, 5, kBlue);
  AddLine(1.5, 2, 2, kRed);
  AddLine(1.5, 3, 2, kBlack);
  AddLine(5, 2, 0.5, kRed);
  EXPECT_EQ(ListColors(), "red red@blue black@blue blue");
}

// The lettering reaches from 2 to 4.2 and so enters the black square that begins at 4. It is still
// drawn on the red card, not on its own colour. The squares to be cut have no job, because the
// holder has a pen.
TEST_F(CutJobs, DrawLetteringOnItsCardThoughItReachesIntoAShapeOfItsOwnColour) {
  AddSquare(1, 1, 4);
  AddSquare(4, 4, 0.5, kBlack);
  AddLine(2, 4.2, 2.2, kBlack, CutDrawType::kDraw);
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  EXPECT_EQ(ListColors(), "black@red");
}

// The third value of a preset is its pressure, 99 against 9. The fold has the same light material
// as the blue square, yet it is made on the red card and before that is cut, while blue follows as
// a sheet of its own.
TEST_F(CutJobs, FoldACardWithAMaterialThatIsSetForLessPressure) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool), light("light", 3, 9, kCutTool);
  AddSquare(1, 1, 4).SetCutMaterialPreset(&card);
  AddLine(2, 2, 1, kBlack).SetCutMaterialPreset(&light);
  AddSquare(6, 1, 1, kBlue).SetCutMaterialPreset(&light);
  // Called for the rows that it prepares; the list that counts is the one by material after it.
  ListColors();
  EXPECT_EQ(BuildColors(true), "black@red red blue");
}

// A pen at first takes only the drawn line, which lies on red. When it takes all lines, nothing is
// cut free, so all colours can be drawn on one sheet: no job has a colour below, and feeding waits
// for the last of the three.
TEST_F(CutJobs, ShareASheetWhereAPenTakesAllLines) {
  AddSquare(1, 1, 3);
  AddSquare(5, 1, 3, kBlue);
  AddLine(2, 2, 1, kBlack, CutDrawType::kDraw);
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  cutter.GetSettings().m_nAfterCut = AfterCut::kAdvance;
  EXPECT_EQ(ListColors(), "black@red");
  // The setting belongs to the tool of the present kind in the holder. It has to be made again
  // after the kind is changed, as is done for the blade further down.
  cutter.GetSettings().GetToolData(0).m_bForceCutDraw = true;
  EXPECT_EQ(ListColors(), "black red blue");
  for (const size_t job : {0, 1, 2}) {
    EXPECT_FALSE(jobs.GetColorBelow(job));
    EXPECT_EQ(jobs.MakeTask(job, cutter).bFeedPutOff, job < 2) << job;
  }
  // A blade that does so cuts the letters out of their own colour.
  cutter.GetSettings().SetToolKind(0, kCutTool);
  cutter.GetSettings().GetToolData(0).m_bForceCutDraw = true;
  EXPECT_EQ(ListColors(), "black red blue");
  EXPECT_FALSE(jobs.MakeTask(0, cutter).bFeedPutOff);
}

// There are two sheets, each with a card and four lines: black and grey, drawn and scored.
// Whichever holder has the blade, and with or without division by material, the card may be cut
// only in the job that completes the five members of its sheet.
TEST_F(CutJobs, OfTwoHoldersCutNothingOutBeforeTheLastLineOnItsSheet) {
  cutter = MakeCutter(Driver::kSilhouetteCameo3);
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool), wheel("wheel", 3, 50, kCutTool);
  for (const double x : {1, 6}) {
    AddSquare(x, 1, 4, x < 2 ? kRed : kBlue).SetCutMaterialPreset(&card);
    for (const uint32_t color : {kBlack, kGrey}) {
      AddLine(x + 1, 2, 1, color, CutDrawType::kDraw);
      AddLine(x + 1, 2, 2, color).SetCutMaterialPreset(&wheel);
    }
  }
  for (const int blade : {0, 1}) {
    // Drawn objects go to the holder that has the pen, all others to the one with the blade.
    for (const auto& object : page.GetRoot().GetChildren())
      object->SetTool(object->GetAppearance().cutDrawType == CutDrawType::kDraw ? 1 - blade
                                                                                : blade);
    cutter.GetSettings().SetToolKind(1 - blade, kDrawTool);
    cutter.GetSettings().SetToolKind(blade, kCutTool);
    for (const bool bByMaterial : {false, true}) {
      SCOPED_TRACE(testing::Message() << blade << bByMaterial);
      ListColors();
      BuildColors(bByMaterial);
      // Counts the members done so far for each sheet. The address of the colour below serves as
      // the key, which puts the card and the lines on it together.
      std::map<const void*, size_t> lines;
      for (size_t job = 0; jobs.GetAt(job); ++job) {
        size_t& done = lines[jobs.GetColorBelow(job)];
        const auto& members = jobs.GetAt(job)->m_vObjects;
        done += members.size();
        const bool bCuts = std::ranges::any_of(members, [](const auto& member) {
          return member.pObject->GetAppearance().cutDrawType == CutDrawType::kCut;
        });
        // The job that cuts must be the one that brings the count to 5: 2 colours times 2 lines,
        // and the card.
        EXPECT_EQ(bCuts, done == 5) << job;
      }
      // Two keys mean that no job has fallen outside the two sheets.
      EXPECT_EQ(lines.size(), 2);
    }
  }
}

// The frame spans 0.5 to 4.5 and encloses the red and the blue square, which both get it: 2 and 2.
// The black one reaches to 9.2, beyond the frame, and so has none. By material the frame goes with
// the two that have no preset, which makes 3, and not with the card.
TEST_F(CutJobs, HaveAFrameAroundArtworkOnlyWithTheColoursAndMaterialsInIt) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  AddSquare(1, 1, 1);
  AddSquare(3, 1, 1, kBlue);
  AddSquare(0.2, 0.2, 9, 0).SetCutMaterialPreset(&card);
  AddSquare(0.5, 0.5, 4).SetCutDrawType(CutDrawType::kColorLayerCut);
  Prepare();
  EXPECT_EQ(Build({.bByColor = true}),
            (Names{" Color #FF0000:2", " Color #0000FF:2", " Color #000000:1"}));
  EXPECT_EQ(Build({.bByMaterialPreset = true}), (Names{"card:1", "Cut:3"}));

  // Red and card are both in it, and yet nothing that is of red card.
  AddSquare(0.1, 0.1, 9.5).SetCutMaterialPreset(&card);
  AddSquare(1, 3, 1, kBlue).SetCutMaterialPreset(&card);
  Prepare();
  EXPECT_EQ(Build({.bByColor = true, .bByMaterialPreset = true}),
            (Names{" Color #FF0000_card:1", " Color #FF0000_Cut:2", " Color #0000FF_card:2",
                   " Color #0000FF_Cut:2", " Color #000000_card:1"}));
}

// Both jobs are placed by their common box, 3 inches wide and 2 high. Plot x comes from the page's
// y, counted from the bottom edge at 3 inches, and plot y from the page's x. Red, from 1 to 2 in
// y, so gets 1016 to 2032, and blue all of 0 to 2032. Placed one by one, they would no longer
// meet.
TEST_F(CutJobs, OfOneRunMeetOnTheMaterialMirroredOrNot) {
  AddSquare(1, 1, 1);
  AddSquare(2, 1, 2, kBlue);
  cutter.GetSettings().m_bCutMirrorH = true;
  Prepare();
  Build({.bByColor = true});
  EXPECT_EQ(Cut(0).GetBounds(), JOV_Rect<double>(1016, 0, 2032, 1016));
  EXPECT_EQ(Cut(1).GetBounds(), JOV_Rect<double>(0, 1016, 2032, 3048));
  const Matrix3x3 shown = JobPlacement(cutter, jobs.GetLayout()).GetPreviewMatrices().at(0);
  // The point at 1 and 3 inches is the lower left corner of the common box, and the preview shows
  // it at 12 inches, or 1152, both ways.
  EXPECT_TRUE(IsNear(shown.Map({96, 288}), {1152, 1152}, 0.1)) << "the corner at the origin";
}

// Follows which unticked things still count for the common box of a run. Jobs that share a sheet
// must agree on this box, or they would be placed differently.
TEST_F(CutJobs, LieAmongAllThatSharesTheirSheet) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  AddSquare(2, 2, 1);
  AddSquare(4, 2, 1).SetCutDrawType(CutDrawType::kDraw);
  AddSquare(2, 5, 1).SetCutMaterialPreset(&card);
  AddSquare(1, 2, 1, kBlue);
  const auto expect = [&](JOV_Rect<double> inches, bool bByMaterial = true) {
    Build({.bByMaterialPreset = bByMaterial});
    EXPECT_EQ(jobs.GetBounds(), inches * 96);
  };
  Prepare();
  // These refer to the lists and not to single rows, so ticks can go through them step by step.
  auto& colors = jobs.GetColorGroups().GetGroups();
  auto& materials = jobs.GetMaterialPresetGroups().GetGroups();
  ASSERT_EQ(materials.size(), 3u);
  ASSERT_EQ(materials[0].m_nKind, kDrawTool);
  ASSERT_EQ(materials[1].m_sName, "card");
  expect({1, 2, 5, 6}, false);
  // Blue is the leftmost square. Unticked under colours it no longer counts, and the left edge
  // moves from 1 to 2.
  colors[1].bEnabled = false;
  expect({2, 2, 5, 6}, false);
  expect({2, 2, 5, 6});
  // The card lies lowest, from 5 to 6. As it has a sheet of its own, the box without it ends at 3.
  materials[1].SetEnabled(false);
  expect({2, 2, 5, 3});
  // The drawing is unticked but still lies on the sheet: the right edge stays at 5 instead of
  // going back to 3.
  materials[0].SetEnabled(false);
  expect({2, 2, 5, 3});
  materials[0].SetEnabled(true);
  materials[2].SetEnabled(false);
  expect({2, 2, 5, 6});

  page.GetRoot().GetChild(2)->SetSelected(true);
  jobs.SetSelectedOnly(true);
  // Child 2 is the square of card, the only one selected, so the box is that square alone.
  expect({2, 5, 3, 6}, false);
  jobs.SetSelectedOnly(false);
  // The tiles span 2.5 to 4.5 across and 0 to 5.5 down, in two rows of 2.75. The box is cropped to
  // them. Although the upper tile is inactive, the box still begins at 2, where the artwork does.
  page.GetTilingData().ReplaceWithSingleTile({240, 0, 432, 528});
  page.GetTilingData().SetRows({.nEven = 2});
  page.GetTilingData().GetTile(0)->bActive = false;
  jobs.SetTiles(true);
  Prepare();
  expect({2.5, 2, 4.5, 5.5}, false);
}

// The drawing spans 3 to 5 and overlaps the card, which ends at 4. Ticking either of the two gives
// the box of both, from 1 to 5, so that they fit together in separate runs. The third square
// touches neither and has its own box.
TEST_F(CutJobs, ShareASheetWithWhatIsDrawnOnTheirMaterial) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  AddSquare(1, 1, 3).SetCutMaterialPreset(&card);
  AddSquare(3, 3, 2).SetCutDrawType(CutDrawType::kDraw);
  AddSquare(7, 7, 2);
  Prepare();
  auto& materials = jobs.GetMaterialPresetGroups().GetGroups();
  ASSERT_EQ(materials.size(), 3u);
  const std::vector<JOV_Rect<double>> sheets{{1, 1, 5, 5}, {1, 1, 5, 5}, {7, 7, 9, 9}};
  // Ticks one material at a time, in the order of the rows: the pen, the card, and what has no
  // preset.
  for (size_t ticked = 0; ticked < 3; ++ticked) {
    for (size_t i = 0; i < 3; ++i) materials[i].SetEnabled(i == ticked);
    Build({.bByMaterialPreset = true});
    EXPECT_EQ(jobs.GetBounds(), sheets[ticked] * 96) << ticked;
  }
}

// Only the last material is ticked, and of that not the square at 1,1. The box then begins at the
// square that remains, at 7, unless there are lines that have to be made on the same sheet first.
TEST_F(CutJobs, BeginWithWhatIsTickedUnlessMoreIsDrawnUpon) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  AddSquare(1, 7, 1);
  AddSquare(1, 1, 2);
  AddSquare(7, 1, 2).SetCutMaterialPreset(&card);
  const auto expect = [&](JOV_Rect<double> inches) {
    Prepare();
    auto& materials = jobs.GetMaterialPresetGroups().GetGroups();
    // The row without a preset stays last, also when the pen gets a row in front, so the back of
    // the list is the same material in each step.
    for (auto& material : materials) material.SetEnabled(&material == &materials.back());
    materials.back().vEntries[1].bEnabled = false;
    Build({.bByMaterialPreset = true});
    EXPECT_EQ(jobs.GetBounds(), inches * 96);
  };
  expect({1, 7, 2, 8});
  // Lies on the card, which is another sheet, and changes nothing here.
  JOV_VektObject& name = AddSquare(7.5, 1.5, 1);
  name.SetCutDrawType(CutDrawType::kDraw);
  expect({1, 7, 2, 8});
  // Now it lies on the unticked square. That square counts again, because the drawing has to fit
  // it in another run: the box goes from 1,1 to 3,8.
  name.SetPosition(1.5, 1.5);
  expect({1, 1, 3, 8});
  // On no square at all it shares the sheet too, and the box widens to 5, where the drawing ends.
  name.SetPosition(4, 4);
  expect({1, 1, 5, 8});
  // A score line has the same effect as a drawn one. Without the unticked square the box would
  // begin at 4.
  name.SetCutDrawType(CutDrawType::kScore);
  expect({1, 1, 5, 8});
}

// On the mat as it is shown, mirroring turns everything about the common box. What is unticked
// must count for it too, or each run would be mirrored about another line. So the box is 1 to 11
// when mirrored; unmirrored, or from the origin, the ticked squares alone give 7,2 to 11,11.
TEST_F(CutJobs, AreMirroredOnTheMatAsOneInAllRuns) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  AddSquare(1, 1, 2);
  AddSquare(9, 9, 2);
  AddSquare(7, 2, 3);
  AddSquare(2, 1, 1, kBlue);
  AddSquare(1, 2, 1).SetCutMaterialPreset(&card);
  Prepare();
  auto& colors = jobs.GetColorGroups().GetGroups();
  auto& materials = jobs.GetMaterialPresetGroups().GetGroups();
  ASSERT_EQ(materials[0].m_sName, "card");
  colors[1].bEnabled = false;
  materials[0].SetEnabled(false);
  // The entry is the square at 1,1. What stays ticked are the squares at 9 and 7, with right edges
  // at 11 and 10.
  materials[1].vEntries[0].bEnabled = false;
  const auto expect = [&](CutMode mode, bool bMirrored, JOV_Rect<double> inches) {
    cutter.GetSettings().m_nCutMode = mode;
    cutter.GetSettings().m_bCutMirrorH = bMirrored;
    Build({.bByMaterialPreset = true});
    EXPECT_EQ(jobs.GetBounds(), inches * 96);
  };
  expect(CutMode::kWysiwyg, true, {1, 1, 11, 11});
  expect(CutMode::kWysiwyg, false, {7, 2, 11, 11});
  expect(CutMode::kOrigin, true, {7, 2, 11, 11});

  // What is unticked under Colours doesn't keep the material back after a drawing.
  AddLine(7, 4, 1, kBlack, CutDrawType::kDraw);
  Prepare();
  // The reference is to the list in the job list, which Prepare has filled again; the ticks made
  // above are gone and are set anew.
  colors[0].bEnabled = colors[1].bEnabled = false;
  cutter.GetSettings().m_nAfterCut = AfterCut::kAdvance;
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  expect(CutMode::kWysiwyg, true, {1, 1, 11, 11});
  EXPECT_FALSE(jobs.MakeTask(0, cutter).bFeedPutOff);
}

// The square's centre is at 1.5 inches, or 144, and must appear in the middle of the mat, since an
// elliptic orbit goes around the object's centre.
TEST_F(CutJobs, AroundAnEllipseAreShownCentredAsTheyAreCut) {
  cutter = MakeCutter(Driver::kKnkOrbit);
  cutter.GetSettings().m_nOrbitMode = JOV_VektCutterSettings::kEllipticOrbit;
  AddSquare(1, 1, 1);
  Prepare();
  Build({});
  const CutLayout layout = jobs.GetLayout();
  const Matrix3x3 shown = JobPlacement(cutter, layout).GetPreviewMatrices().at(0);
  EXPECT_TRUE(IsNear(shown.Map({144, 144}), layout.GetMatRect().Center(), 0.1));
}

// The box is 4 inches wide when the drawn square, which ends at 5, counts along with the one at 1,
// and 1 inch when the cut square stands alone. A circle of 2 inches is about 6.3 around and takes
// both; one of 0.5 is only about 1.6 around, and then the object that is cut decides alone. The
// same holds for the ellipse.
TEST_F(CutJobs, GoAroundAnObjectThatLeavesNoRoomForWhatIsDrawnInAnotherRun) {
  cutter = MakeCutter(Driver::kKnkOrbit);
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  AddSquare(1, 1, 1);
  AddSquare(4, 4, 1).SetCutDrawType(CutDrawType::kDraw);
  Prepare();
  Build({});
  for (const auto& [mode, diameter, extent] : {std::tuple(settings.kEllipticOrbit, 2.0, 1),
                                               {settings.kCircularOrbit, 0.5, 1},
                                               {settings.kCircularOrbit, 2.0, 4}}) {
    settings.m_nOrbitMode = mode;
    settings.m_fOrbitDiameter = diameter;
    const CutTask task = jobs.MakeTask(0, cutter);
    EXPECT_EQ(task.layout.bounds.Width(), extent * 96) << mode << " " << diameter;
    // Whatever the orbit, the job still gives the machine something to do.
    EXPECT_NE(GetBytes(task), "");
  }
}

// Follows a preset from the layer to the tool of a job, and what the user is told when it isn't
// used.
TEST_F(CutJobs, GoByMaterialWithItsValues) {
  LoadEnglishBundle();
  cutter =
      JOV_VektCutter(BrandRow{"own", "Own", nullptr, 1, 1, {}, true, nullptr, 0, {}, {{"Own"}}});
  JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  card.m_bLocked = false;
  // Takes back the preset as it was stored among the cutter's own, so that the layer refers to
  // this one.
  card = cutter.GetSettings().GetMaterialPresets(0).AddUserPreset(card);
  AddSquare(1, 1, 1).SetCutMaterialPreset(&card);
  JOV_VektObject& other = AddSquare(3, 1, 1);
  Prepare();
  ASSERT_EQ(Build({.bByMaterialPreset = true}).size(), 2u);
  EXPECT_EQ(jobs.GetAt(0)->m_sName, "card");
  EXPECT_EQ(jobs.MakeTask(0, cutter).vTools.at(0).m_nPressure, 99);
  EXPECT_NE(jobs.MakeTask(1, cutter).vTools.at(0).m_nPressure, 99);
  EXPECT_EQ(jobs.FindShortfall(cutter).sText, "");
  // Unticking takes effect with the next Build, which is why each change here is followed by one
  // before the shortfall is asked for.
  jobs.GetMaterialPresetGroups().GetGroups()[1].SetEnabled(false);
  Build({.bByMaterialPreset = true});
  EXPECT_EQ(jobs.FindShortfall(cutter).sText, "1 of 2 materials will be cut");
  jobs.GetMaterialPresetGroups().GetGroups()[1].SetEnabled(true);
  Build({});
  EXPECT_EQ(jobs.FindShortfall(cutter).sText, "The layers' own materials are not used");
  // Once the cutter itself is set to card, cutting without division by material gives the layer
  // what it asks for, and the note goes away.
  cutter.GetSettings().ApplyObjectPreset(cutter.GetSettings().GetCutTool(0), card);
  EXPECT_EQ(jobs.FindShortfall(cutter).sText, "");

  // The path names row 1 and its entry 0. The result is the row in which the object ends up, here
  // 0 with the card that was there. Both squares then form a single job.
  EXPECT_EQ(jobs.ApplyPreset({1, 0}, &card), 0u);
  EXPECT_TRUE(other.GetCutMaterialPreset());
  EXPECT_EQ(Build({.bByColor = true, .bByMaterialPreset = true}), Names{" Color #FF0000_card:2"});
}

// The key is cut from card and from what has no preset, which gives both 2 members, but it isn't
// drawn with the pen.
TEST_F(CutJobs, OfMaterialsHaveEachKeyOnceAndLeaveItsMaterialAlone) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  AddSquare(1, 1, 1).SetCutMaterialPreset(&card);
  AddSquare(3, 1, 1);
  AddSquare(5, 1, 1).SetCutDrawType(CutDrawType::kDraw);
  JOV_VektObject& key = AddSquare(1, 3, 0.2);
  key.SetCutDrawType(CutDrawType::kColorLayerCut);
  Prepare();
  EXPECT_EQ(Build({.bByMaterialPreset = true}), (Names{"Pen:1", "card:2", "Cut:2"}));
  // The flag joins a job to the next one in a single task. Job 1 then holds both materials: two
  // squares and the key, which is cut once although both jobs have it, so 3 strokes and not 4.
  for (JOV_VektCutJob& job : jobs.GetJobs()) job.m_nFlags |= job.kContinues;
  EXPECT_EQ(Cut(1).vStrokes.size(), 3u) << "two materials on one sheet";

  // With its one square gone, the last row disappears instead of staying with only the key. The
  // card's row then has two squares and the key.
  jobs.ApplyPreset({2, 0}, &card);
  EXPECT_EQ(jobs.GetMaterialPresetGroups().GetGroups().size(), 2u);
  EXPECT_EQ(jobs.GetMaterialPresetGroups().GetGroups()[1].vEntries.size(), 3u);
  // Given to a whole row, a preset still passes over the key, which belongs to all materials.
  jobs.ApplyPreset({1}, &card);
  EXPECT_FALSE(key.GetCutMaterialPreset());
}

// The card's job is the first of the two, but when both are joined in one task, the fold must go
// before the outline. The first stroke measures 4 inches, the fold's way around; the card's would
// be 16.
TEST_F(CutJobs, FoldACardBeforeAnyMaterialIsCutFree) {
  const JOV_VektCutMaterialPreset light("light", 3, 9, kCutTool);
  AddSquare(1, 1, 4);
  JOV_VektObject& fold = AddSquare(2, 2, 1);
  fold.SetCutDrawType(CutDrawType::kScore);
  fold.SetCutMaterialPreset(&light);
  Prepare();
  EXPECT_EQ(Build({.bByMaterialPreset = true}), (Names{"Cut:1", "light:1"}));
  for (JOV_VektCutJob& job : jobs.GetJobs()) job.m_nFlags |= job.kContinues;
  const Plot plot = Cut(0);
  ASSERT_EQ(plot.vStrokes.size(), 2u);
  EXPECT_NEAR(Measure(Plot{{plot.vStrokes[0]}}), 4, 0.1);
}

// By name "z" would go behind the others. The row keeps its place when its material changes, so
// the first stays at 0 and the second at 1.
TEST_F(CutJobs, KeepTheirPlaceWhenTheyGetAnotherMaterial) {
  const JOV_VektCutMaterialPreset first("a", 3, 99, kCutTool), last("z", 3, 99, kCutTool);
  AddSquare(1, 1, 1).SetCutMaterialPreset(&first);
  AddSquare(3, 1, 1);
  Prepare();
  EXPECT_EQ(jobs.ApplyPreset({0}, &last), 0u);
  EXPECT_EQ(jobs.ApplyPreset({1, 0}, &first), 1u);
  EXPECT_EQ(Build({.bByMaterialPreset = true}), (Names{"z:1", "a:1"}));
}

// The two squares overlap and are welded into one entry. Giving that a preset must reach both
// originals on the page, since either would otherwise keep its old material.
TEST_F(CutJobs, GiveTheirMaterialToAllThatIsWelded) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  JOV_VektObject &under = AddSquare(1, 1, 1), &over = AddSquare(1.5, 1.5, 1);
  for (JOV_VektObject* letter : {&under, &over}) letter->SetWeld(true);
  Prepare();
  jobs.ApplyPreset({0}, &card);
  for (const JOV_VektObject* letter : {&under, &over}) EXPECT_TRUE(letter->GetCutMaterialPreset());
}

// Position 3 is the beginning of the second line. The letter typed there moves the rest on, so 6
// is now the place just behind the "d". Both new letters must take on the material of the text
// around them.
TEST_F(CutJobs, GiveTheirMaterialToWhatIsTypedThereLater) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  auto& text = static_cast<JOV_VektObjectGroupText&>(
      *page.AddObject(std::make_unique<JOV_VektObjectGroupText>()));
  text.InsertText("ab\ncd ef", {});
  Prepare();
  jobs.ApplyPreset({0}, &card);
  for (const size_t after : {3, 6}) {
    text.SetCursor(after);
    text.InsertText("x", {});
    EXPECT_TRUE(text.GetGlyphs()[after]->GetCutMaterialPreset()) << after;
  }
}

// Without tiles, what lies at 20 inches is beyond the mat and has no row. Its ticks have to be
// remembered meanwhile and be there again when tiles bring it back.
TEST_F(CutJobs, StayUntickedWithWhatComesBackFromBeyondTheMat) {
  for (const double x : {20, 1}) AddSquare(x, 1, 1);
  AddSquare(20, 3, 1, kBlue);
  // Hides the fixture's member, so this test notes and restores its own choices.
  GroupChoices choices;
  const auto prepare = [&](bool bTiles) {
    choices.Note(jobs);
    jobs.SetTiles(bTiles);
    Prepare();
    choices.Restore(jobs);
  };
  prepare(true);
  // Row 1 is blue, which vanishes in the next step. Row 0 is unticked after that, while only the
  // red square on the mat is listed.
  jobs.GetColorGroups().GetGroups().at(1).bEnabled = false;
  prepare(false);
  jobs.GetColorGroups().GetGroups().at(0).bEnabled = false;
  jobs.GetMaterialPresetGroups().GetGroups().at(0).SetEnabled(false);
  prepare(true);
  EXPECT_EQ(jobs.GetColorGroups().CountEnabled(), 0u);
  EXPECT_TRUE(jobs.GetMaterialPresetGroups().CollectEnabledObjects().empty());
}

// The order chosen by the user is kept in the page. Storing reports whether anything was changed:
// not while no row was moved, and not a second time for the same order.
TEST_F(CutJobs, KeepTheUsersOrderOfMaterialsInTheProject) {
  for (const char* name : {"card", "foil", "vinyl"}) {
    const JOV_VektCutMaterialPreset material(name, 3, 99, kCutTool);
    AddSquare(1, 1, 1).SetCutMaterialPreset(&material);
  }
  const auto listAfterOpening = [this] {
    Prepare();
    // Fresh for each call, as after opening a file, so the order can only come from the page.
    GroupChoices opened;
    opened.TakeMaterialPlaces(page);
    opened.Restore(jobs);
    std::string names;
    for (const auto& group : jobs.GetMaterialPresetGroups().GetGroups())
      names += group.m_sName.Std() + " ";
    return names;
  };
  EXPECT_EQ(listAfterOpening(), "card foil vinyl ");
  EXPECT_FALSE(GroupChoices::StoreMaterialPlaces(jobs, page)) << "nobody has chosen any";
  // Moves the third row to the front: vinyl, card, foil.
  jobs.GetMaterialPresetGroups().MoveGroup(2, 0);
  EXPECT_TRUE(GroupChoices::StoreMaterialPlaces(jobs, page));
  EXPECT_FALSE(GroupChoices::StoreMaterialPlaces(jobs, page));
  EXPECT_EQ(listAfterOpening(), "vinyl card foil ");
}

// The objects that are cut here are made from the originals: dashes, a weld of two, and a square
// that ends at 12.5 and is cropped at the mat's 12. All must keep the preset, and the weld counts
// as one, which makes 3 members.
TEST_F(CutJobs, KeepTheMaterialOfWhatIsDashedWeldedOrCropped) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  JOV_VektStrokeDash dash;
  dash.m_nCount = 2;
  dash.m_fLengths[0] = dash.m_fLengths[1] = 10;
  AddSquare(1, 1, 1).SetDashSettings(&dash);
  for (const double x : {4.0, 4.5}) AddSquare(x, 1, 1).SetWeld(true);
  AddSquare(11.5, 1, 1);
  for (const auto& object : page.GetRoot().GetChildren()) object->SetCutMaterialPreset(&card);
  Prepare();
  EXPECT_EQ(Build({.bByMaterialPreset = true}), Names{"card:3"});
  // Dashes are strokes of their own, so there are many more than one for each member.
  EXPECT_GT(Cut(0).vStrokes.size(), 10u);
}

// Two squares with a side of 2 share an edge: 16 inches less the common 2 leaves 14. Dashes of 20
// with gaps of 10 make two thirds of that, about 9.3. The seam at 2 inches runs through both
// squares, yet the total is the same in tiles, so neither gaps nor seam are cut.
TEST_F(CutJobs, DontFillTheGapsOfPerforatedNeighboursInTilesEither) {
  JOV_VektStrokeDash dash;
  dash.Set({20, 10});
  for (const double x : {1.0, 3.0}) AddSquare(x, 1, 2).SetDashSettings(&dash);
  page.GetTilingData().ReplaceWithSingleTile({0, 0, 576, 384});
  page.GetTilingData().SetRows({.nEven = 2});
  for (const bool bTiles : {false, true}) {
    jobs.SetTiles(bTiles);
    Prepare();
    EXPECT_EQ(Build({}).size(), bTiles ? 2u : 1u);
    EXPECT_NEAR(MeasureAll(), 14 * 2. / 3, 0.3);
  }
}

// The key has the card's preset itself, but in the job for foil it must be cut with the values for
// foil. Otherwise that job would need a second tool, with a pressure of 99 on a material set for
// 7.
TEST_F(CutJobs, CutTheKeysOnceFromEachMaterialWithItsValues) {
  cutter =
      JOV_VektCutter(BrandRow{"own", "Own", nullptr, 1, 1, {}, true, nullptr, 0, {}, {{"Own"}}});
  const auto addPreset = [&](const char* name, int64_t pressure) {
    JOV_VektCutMaterialPreset preset(name, 3, pressure, kCutTool);
    preset.m_bLocked = false;
    // Returned as a copy, so the first preset stays usable while the second is added to the
    // cutter's list.
    return JOV_VektCutMaterialPreset(
        cutter.GetSettings().GetMaterialPresets(0).AddUserPreset(preset));
  };
  const JOV_VektCutMaterialPreset card = addPreset("card", 99), foil = addPreset("foil", 7);
  AddSquare(1, 1, 1).SetCutMaterialPreset(&card);
  AddSquare(3, 1, 1, kBlue).SetCutMaterialPreset(&foil);
  JOV_VektObject& key = AddSquare(1, 3, 0.2);
  key.SetCutDrawType(CutDrawType::kColorLayerCut);
  key.SetCutMaterialPreset(&card);
  Prepare();
  ASSERT_EQ(Build({.bByColor = true, .bByMaterialPreset = true}),
            (Names{" Color #FF0000_card:2", " Color #0000FF_foil:2"}));
  const CutTask task = jobs.MakeTask(1, cutter);
  ASSERT_EQ(task.vTools.size(), 1u);
  EXPECT_EQ(task.vTools[0].m_nPressure, 7);

  // Joined into one step, the key counts once: two squares and the key.
  jobs.JoinJobs();
  ASSERT_EQ(jobs.CountJobSteps(), 1u);
  EXPECT_EQ(jobs.GetAt(0)->m_vObjects.size(), 3u);
}

// The drawn lines are creased by the wheel in the other holder, which has no pen to change, so two
// stroke colours still make one job without anything drawn.
TEST_F(CutJobs, OfACreasingWheelAreNotDividedByPen) {
  cutter = MakeCutter(Driver::kTovak, "ZQV II-CR");
  cutter.GetSettings().SetToolKind(1, kDrawTool);
  for (const uint32_t color : {kRed, kBlue}) {
    JOV_VektObject& line = AddSquare(5, 1, 1);
    line.SetCutDrawType(CutDrawType::kDraw);
    line.SetStrokeColor(JOV_Color(color));
    line.SetTool(1);
  }
  Prepare();
  ASSERT_EQ(Build({}), Names{":2"});
  EXPECT_FALSE(jobs.GetAt(0)->FindDrawn());

  // No advice may lead to a fold that is cut through.
  LoadEnglishBundle();
  // Turned into a cut line, this one falls out of the job. The advice must name the wheel's limit
  // without telling the user to cut everything.
  page.GetRoot().GetChild(0)->SetCutDrawType(CutDrawType::kCut);
  Prepare();
  ASSERT_EQ(Build({}), Names{":1"});
  const std::string told = jobs.FindShortfall(cutter).sText;
  EXPECT_THAT(told, testing::HasSubstr("only creases"));
  EXPECT_THAT(told, testing::Not(testing::HasSubstr("Work: Cut")));
}

// The two pens need two jobs, as there is one holder for them. The first has the red pen alone;
// the blade works in the second, together with the blue pen, so that all is drawn before anything
// is cut free.
TEST_F(CutJobs, UseTwoHoldersAndAJobForEachPen) {
  cutter = MakeCutter(Driver::kSilhouetteCameo3);
  cutter.GetSettings().SetToolKind(0, kCutTool);
  cutter.GetSettings().SetToolKind(1, kDrawTool);
  // A holder that doesn't exist counts as the first one. Its square is the blade's member in the
  // second job, while the one given to the pen is left out.
  AddSquare(1, 1, 1).SetTool(7);
  AddSquare(3, 1, 1).SetTool(1);  // to be cut, but with the pen
  for (const uint32_t color : {kRed, kBlue}) {
    JOV_VektPen pen;
    pen.color = JOV_Color(color);
    JOV_VektObject& drawn = AddSquare(5, 1, 1);
    drawn.SetCutDrawType(CutDrawType::kDraw);
    drawn.SetTool(1);
    drawn.SetPen(&pen);
  }
  Prepare();
  EXPECT_EQ(Build({}), (Names{":1", ":2"})) << "nothing is drawn on what has come loose";
  EXPECT_EQ(jobs.GetAt(0)->FindDrawn()->pPen->color, JOV_Color(kRed));
  EXPECT_EQ(jobs.GetAt(1)->FindDrawn()->pPen->color, JOV_Color(kBlue));
  // Compared as a whole: the flag for a pair is set and no other.
  EXPECT_EQ(jobs.GetAt(1)->m_nFlags, JOV_VektCutJob::kPaired);
  const std::string bytes = GetBytes(jobs.MakeTask(1, cutter));
  // The strings are split because a hex escape takes in all hex digits that follow, and F, C and 0
  // would become part of it. The pen's holder must be selected before the blade's last turn.
  EXPECT_LT(bytes.find("J2\x03"
                       "FC0"),
            bytes.rfind("J1\x03"
                        "FC18"));

  // The same with the pens on the left.
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  cutter.GetSettings().SetToolKind(1, kCutTool);
  for (const auto& object : page.GetRoot().GetChildren())
    object->SetTool(object->GetAppearance().cutDrawType == CutDrawType::kDraw ? 7 : 1);
  Prepare();
  // Both squares to be cut now name the blade's holder, so the second job has them and the blue
  // drawing: 3. The drawings name holder 7 and still go to the first.
  EXPECT_EQ(Build({}), (Names{":1", ":3"}));
  EXPECT_EQ(jobs.GetAt(1)->m_nFlags, JOV_VektCutJob::kPaired);
}

// Filled with lines, a letter is drawn in the colour of its fill. The stroke colours differ, white
// and gold, but they aren't seen and must not ask for a second pen.
TEST_F(CutJobs, DrawLineFillsWithThePenOfTheColourThatIsSeen) {
  const JOV_Color gold(0x20a0e0), white(0xffffff);
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  for (const JOV_Color& unseen : {white, gold}) {
    JOV_VektObject& letter = AddSquare(1, 1, 1, gold.GetPacked());
    const JOV_VektLineFillSettings lines;
    letter.SetLineFillSettings(&lines);
    letter.SetStrokeColor(unseen);
    letter.SetCutDrawType(CutDrawType::kDraw);
  }
  Prepare();
  EXPECT_EQ(Build({}), Names{":2"});
}

// Either material could be on the sheet that is drawn on, so no blade works before the third and
// last pen. That one shares its job with the first material, and the second follows with the blade
// alone.
TEST_F(CutJobs, OfTwoMaterialsWaitForAllPensOfTheirSheet) {
  cutter = MakeCutter(Driver::kSilhouetteCameo3);
  cutter.GetSettings().SetToolKind(0, kCutTool);
  cutter.GetSettings().SetToolKind(1, kDrawTool);
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool), vinyl("vinyl", 3, 9, kCutTool);
  AddSquare(1, 1, 1).SetCutMaterialPreset(&card);
  AddSquare(3, 1, 1).SetCutMaterialPreset(&vinyl);
  // The suffix keeps all three values of one type, which the braced list needs.
  for (const uint32_t color : {kRed, kBlue, 0x00ff00u}) {
    JOV_VektPen pen;
    pen.color = JOV_Color(color);
    JOV_VektObject& drawn = AddSquare(5, 1, 1);
    drawn.SetCutDrawType(CutDrawType::kDraw);
    drawn.SetTool(1);
    drawn.SetPen(&pen);
  }
  Prepare();
  Build({.bByMaterialPreset = true});
  std::string work;
  for (const JOV_VektCutJob& job : jobs.GetJobs()) {
    // A member without a pen is one for the blade, so counting null pens tells whether the job
    // cuts.
    const size_t cut = std::ranges::count(job.m_vObjects, nullptr, &JOV_VektCutJob::Member::pPen);
    work += (job.FindDrawn() ? "pen " : "") + std::string(cut ? "blade " : "") + "| ";
  }
  EXPECT_EQ(work, "pen | pen | pen blade | blade | ");
}

// Each material is a sheet of its own, and a line has to go to the sheet that it lies on. The card
// spans 1 to 4 and the upper square 1 to 3, so a line of half an inch can be moved from one to the
// other, onto both, or off them at x 9.
TEST_F(CutJobs, AreForOneSheetWhereEachMaterialHasItsOwn) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool), vinyl("vinyl", 3, 9, kCutTool),
      pen("pen", 3, 1, kDrawTool), wheel("wheel", 3, 50, kCutTool);
  JOV_VektObject& below = AddSquare(1, 1, 3);
  below.SetCutMaterialPreset(&card);
  JOV_VektObject& above = AddSquare(1, 1, 2);
  JOV_VektObject& line = AddSquare(0, 0, 0.5);
  line.SetTool(1);
  // Lists the presets that each job uses, joined by "+": "pen+card" is drawn on and cut in one
  // run.
  const auto listMaterials = [&] {
    Prepare();
    Build({.bByMaterialPreset = true, .bKeepLayers = true, .bMaterialSheets = true});
    Names names;
    for (size_t job = 0; jobs.GetAt(job); ++job) {
      std::string& all = names.emplace_back();
      for (const auto* material : jobs.GetMaterials(job))
        all += (all.empty() ? "" : "+") + material->m_sName.Std();
    }
    return names;
  };
  struct Case {
    CutDrawType type;
    const JOV_VektCutMaterialPreset& material;
    double x;
    Names materials;
  };
  using enum CutDrawType;
  // At 2.8 the line has 0.2 on vinyl and 0.3 on card, and card gets it; at 2.6 it has 0.4 on vinyl
  // and goes there. At 9 it has a sheet to itself. A pen or wheel follows what lies beneath, but a
  // line whose preset is a sheet in the job goes to that sheet, wherever it lies. Cut with the
  // wheel's preset, it counts as another material.
  for (const Case& c : {Case{kDraw, pen, 3.2, {"pen+card", "vinyl"}},
                        {kDraw, pen, 2.8, {"pen+card", "vinyl"}},
                        {kDraw, pen, 2.6, {"card", "pen+vinyl"}},
                        {kDraw, pen, 9, {"pen", "card", "vinyl"}},
                        {kScore, wheel, 3.2, {"card+wheel", "vinyl"}},
                        {kScore, wheel, 9, {"wheel", "card", "vinyl"}},
                        {kScore, vinyl, 3.2, {"card", "vinyl+vinyl"}},
                        {kCut, vinyl, 3.2, {"card", "vinyl+vinyl"}},
                        {kCut, wheel, 3.2, {"card", "vinyl", "wheel"}}}) {
    SCOPED_TRACE(testing::Message() << int(c.type) << c.material.m_sName.Std() << c.x);
    // Made anew for each case, so that no setting of the last one is carried over.
    cutter = MakeCutter(Driver::kSilhouetteCameo3);
    above.SetCutMaterialPreset(&vinyl);
    line.SetCutDrawType(c.type);
    line.SetCutMaterialPreset(&c.material);
    line.SetPosition(c.x, 2);
    EXPECT_EQ(listMaterials(), c.materials);
    // With both squares of card there is one sheet left, and the pen goes there from wherever it
    // is, even from 9.
    above.SetCutMaterialPreset(&card);
    if (&c.material == &pen) {
      EXPECT_EQ(listMaterials(), Names{"pen+card"}) << "there is no other";
    }
  }

  // A fold without a material of its own is no reason to take the card's to the vinyl.
  cutter = MakeCutter(Driver::kSilhouetteCameo3);
  // Both now take the material that the cutter itself is set to. At 3.2 the fold lies on card
  // alone and is made there, with the cutter's values. At 2.6 it is mostly on the upper square,
  // and at 9 on nothing: there it stays with the cutter's material.
  above.SetCutMaterialPreset(nullptr);
  line.SetCutMaterialPreset(nullptr);
  line.SetCutDrawType(kScore);
  for (const double x : {3.2, 2.6, 9.0}) {
    line.SetPosition(x, 2);
    EXPECT_EQ(listMaterials(), x == 3.2 ? Names({"card+Copy Paper", "Copy Paper"})
                                        : Names({"card", "Copy Paper+Copy Paper"}))
        << x;
  }
  line.SetCutDrawType(kCut);
  // Nor is an open dashed line.
  JOV_VektStrokeDash dash;
  dash.m_nCount = 2;
  dash.m_fLengths[0] = dash.m_fLengths[1] = 5;
  auto fold = std::make_unique<JOV_VektObjectShape>();
  fold->GetOwnPaths().AddPath(
      std::make_unique<JOV_VektPath>(MakePolygon({{3.2, 2}, {3.8, 2}}, false)));
  // Lies from 3.2 to 3.8 on card alone. It is done on that sheet before the card is cut, while the
  // closed line, now at 9, goes with the upper square.
  JOV_VektObject& dashed = *page.AddObject(std::move(fold));
  dashed.SetDashSettings(&dash);
  line.SetPosition(9, 2);
  EXPECT_EQ(listMaterials(), Names({"Copy Paper+card", "card", "Copy Paper+Copy Paper"}));
  // One that is cut out of a material of its own stays with that.
  dashed.SetCutMaterialPreset(&wheel);
  EXPECT_EQ(listMaterials(), Names({"card", "Copy Paper+Copy Paper", "wheel"}));
  page.GetRoot().DeleteChild(&dashed);
  above.SetCutMaterialPreset(&card);

  // Values set by hand are no other material, unless there are several.
  const std::string own = kCustomPresetNames[kCutTool];
  // Two presets with the same name but different pressure, as they arise when values are set by
  // hand.
  const JOV_VektCutMaterialPreset deep(own, 3, 99, kCutTool), light(own, 3, 9, kCutTool);
  // Beside a single material, and also beside values set by hand, it shares the job. With card
  // replaced by two different materials, light and vinyl, all three are kept apart.
  line.SetCutMaterialPreset(&deep);
  EXPECT_EQ(listMaterials(), Names{own + "+card"});
  for (JOV_VektObject* other : {&below, &above}) other->SetCutMaterialPreset(&light);
  EXPECT_EQ(listMaterials(), Names{own + "+" + own});
  above.SetCutMaterialPreset(&vinyl);
  EXPECT_EQ(listMaterials().size(), 3u);
  below.SetCutMaterialPreset(&card);

  // With one holder, too, each sheet is drawn on before it is cut, and fed on after that.
  cutter = MakeCutter(Driver::kPlotterGeneric, "HPGL");
  cutter.GetSettings().m_nAfterCut = AfterCut::kAdvance;
  above.SetCutMaterialPreset(&vinyl);
  // The line is drawn at 1.1, on vinyl, and left there as a clone; then it moves to 3.2, on card.
  // So both sheets have something to be drawn on them.
  for (const double x : {1.1, 3.2}) {
    line.SetCutDrawType(kDraw);
    line.SetCutMaterialPreset(&pen);
    line.SetPosition(x, 2);
    if (x < 3) page.AddObject(line.Clone());
  }
  ASSERT_EQ(listMaterials(), (Names{"pen+card", "card", "pen+vinyl", "vinyl"}));
  // The even jobs draw and the odd ones cut, so the sheet is fed on after 1 and 3 only.
  for (const size_t job : {0, 1, 2, 3})
    EXPECT_EQ(jobs.MakeTask(job, cutter).bFeedPutOff, job % 2 == 0) << job;
  line.SetCutDrawType(kScore);
  line.SetCutMaterialPreset(&wheel);
  EXPECT_EQ(listMaterials(), (Names{"wheel+card", "card", "pen+vinyl", "vinyl"}));
}

// Goes through the reasons why something on the page isn't cut, and checks that one note is given
// for each and none where nothing is missed.
TEST_F(CutJobs, TellWhatOfThePageIsInNone) {
  LoadEnglishBundle();
  cutter = MakeCutter(Driver::kSilhouetteCameo3);
  cutter.GetSettings().SetToolKind(1, kDrawTool);
  cutter.GetSettings().SetToolKind(0, kCutTool);
  AddSquare(1, 1, 1, kBlue);
  JOV_VektObject& shape = AddSquare(3, 1, 1);
  // Like Build of the fixture, but it can also stand for a run into a file, and it gives the note
  // instead of the names.
  const auto tell = [&](const JOV_VektCutJobOptions& options = {}, bool bToFile = false) {
    jobs.Build(options, cutter);
    jobs.ApplyRunOptions({&page.GetTilingData(), bToFile});
    return jobs.FindShortfall(cutter).sText;
  };
  using testing::HasSubstr;
  struct Case {
    CutDrawType type;
    int holder;
    double x;
    const char* told;
  };
  // An object at 11.5 crosses the edge of a mat of 12 inches, and one at 20 lies wholly beyond it.
  // Both are reported, but not what is only printed. Marks for all layers go with either tool and
  // are not missed in the pen's holder.
  for (const Case c : {Case{CutDrawType::kCut, 0, 3, ""},
                       {CutDrawType::kDraw, 0, 3, "to be drawn"},
                       {CutDrawType::kDraw, 1, 3, ""},
                       {CutDrawType::kScore, 1, 3, "to be cut"},
                       {CutDrawType::kColorLayerCut, 1, 3, ""},
                       {CutDrawType::kCut, 0, 11.5, "off the mat"},
                       {CutDrawType::kCut, 0, 20, "off the mat"},
                       {CutDrawType::kPrintCutPrint, 0, 20, ""}}) {
    SCOPED_TRACE(testing::Message() << int(c.type) << " " << c.holder << " " << c.x);
    shape.SetCutDrawType(c.type);
    shape.SetTool(c.holder);
    shape.SetPosition(c.x, 1);
    Prepare();
    EXPECT_THAT(tell(), HasSubstr(c.told));
    // An empty text is found in any other, so the check above can't show that nothing is told;
    // this one does.
    EXPECT_EQ(tell().empty(), !*c.told);
    EXPECT_EQ(c.x == 3 ? tell({.bByMaterialPreset = true}) : "", "") << "with tools of their own";
    jobs.SetSelectedOnly(true);
    EXPECT_EQ(tell(), "Only the selection will be cut");
    jobs.SetSelectedOnly(false);
    auto& colors = jobs.GetColorGroups().GetGroups();
    // There is no second row where the shape is a mark for all colours or is only printed.
    // Otherwise unticking one of two replaces whatever was told before.
    if (colors.size() > 1) colors[1].bEnabled = false;
    if (c.x < 20) {
      EXPECT_EQ(tell(), colors.size() > 1 ? "1 of 2 colours will be cut" : "");
    }
  }

  // A weeding frame around several colours is cut with each, and isn't missed beside the mat.
  shape.SetCutDrawType(CutDrawType::kColorLayerCut);
  shape.SetName(kWeedingName);
  for (const auto& [x, told] : {std::pair(11.5, "off the mat"), {20, ""}}) {
    shape.SetPosition(x, 1);
    Prepare();
    EXPECT_THAT(tell(), HasSubstr(told));
    EXPECT_EQ(tell().empty(), !*told);
  }
  shape.SetName("");

  const JOV_VektCutMaterialPreset foreign("From another computer", 3, 20, kCutTool);
  shape.SetCutDrawType(CutDrawType::kCut);
  shape.SetPosition(3, 1);
  shape.SetCutMaterialPreset(&foreign);
  Prepare();
  EXPECT_EQ(tell(), "The layers' own materials are not used");
  EXPECT_EQ(tell({.bByMaterialPreset = true}), "");
  EXPECT_EQ(tell({.bCopies = false}), "") << "for print and cut";

  shape.SetCutMaterialPreset(nullptr);
  shape.AddZ(7);
  Prepare();
  EXPECT_THAT(tell({}, true), HasSubstr("bought"));
  EXPECT_EQ(tell(), "");
  JOV_VektTilingData& tiling = page.GetTilingData();
  // Eight inches in two columns of 4. Both squares lie in the first, at 1 and 3, so the note
  // without it counts tiles and not jobs.
  tiling.ReplaceWithSingleTile({0, 0, 768, 288});
  tiling.SetColumns({.nEven = 2});
  jobs.SetTiles(true);
  for (const bool bTicked : {true, false}) {
    tiling.GetTile(0)->bActive = bTicked;
    Prepare();
    EXPECT_EQ(tell(), bTicked ? "" : "1 of 2 tiles will be cut");
  }
  // Reaches from 7.5 to 8.5, beyond the last tile's edge at 8.
  shape.SetPosition(7.5, 1);
  Prepare();
  EXPECT_THAT(tell(), HasSubstr("outside the tiles"));
}

// The stones have 5.08 and 2.54 millimetres, which is 0.2 and 0.1 inch. Their centres sit on the
// edges, so they touch at a distance of 0.1 + 0.05 = 0.15. The first edge is at 2: at 2.16 there
// is room, at 2.15 they touch, and at 2.1 they overlap.
TEST_F(CutJobs, TellOfStonesThatOverlap) {
  LoadEnglishBundle();
  // The default of 9 is no row and leaves all ticked. Prepare ticks all rows again, so an unticked
  // colour holds for one call.
  const auto isTold = [this](size_t untickedColor = 9) {
    Prepare();
    if (untickedColor < 2) jobs.GetColorGroups().GetGroups()[untickedColor].bEnabled = false;
    Build({});
    return jobs.FindShortfall(cutter).sText.find("rhinestones overlap") != std::string::npos;
  };
  // Two squares side by side, with stones of two sizes on their edges.
  const JOV_VektRhinestoneSettings large{.fStoneSize = 5.08}, small{.fStoneSize = 2.54};
  JOV_VektObject& first = AddSquare(1, 1, 1);
  JOV_VektObject& second = AddSquare(2.16, 1, 1, kBlue);
  first.SetRhinestoneSettings(&large);
  EXPECT_FALSE(isTold());
  second.SetRhinestoneSettings(&small);
  EXPECT_FALSE(isTold());
  second.SetPosition(2.15, 1);
  EXPECT_FALSE(isTold()) << "they touch";
  second.SetPosition(2.1, 1);
  EXPECT_TRUE(isTold());
  // With either colour left out, no stones of the other size are there to collide with.
  for (const size_t color : {0, 1}) EXPECT_FALSE(isTold(color));
  second.SetVisible(false);
  EXPECT_FALSE(isTold());
  second.SetVisible(true);

  JOV_VektTilingData& tiling = page.GetTilingData();
  tiling.ReplaceWithSingleTile({0, 0, 768, 288});
  // Four columns of 2 inches. The overlap lies at 2 to 2.1, in the second tile, and isn't told
  // once that is inactive.
  tiling.SetColumns({.nEven = 4});
  jobs.SetTiles(true);
  EXPECT_TRUE(isTold());
  tiling.GetTile(1)->bActive = false;
  EXPECT_FALSE(isTold()) << "in a tile that isn't cut";
}

// For lines that no tool takes, the note names the holder to use, another holder, or a setting for
// all lines, depending on the machine. Each case has a text that must appear and one that must
// not, so that no wrong way is offered beside the right one.
TEST_F(CutJobs, TellWhereTheToolIsThatLinesLack) {
  LoadEnglishBundle();
  JOV_VektObject& shape = AddSquare(1, 1, 1);
  struct Case {
    Driver driver;
    const char* model;
    std::vector<ToolKind> tools;
    CutDrawType type;
    const char *advice, *instead;
  };
  using enum CutDrawType;
  // Kept as named arrays because the last check compares their address and not their text.
  constexpr char kOtherOne[] = "another holder", kAll[] = "“All lines”";
  for (const Case& c :
       {Case{Driver::kSkyCut,
             "D",
             {kCutTool, kDrawTool},
             kDraw,
             "pen goes into holder 2 (R)",
             "Work:"},
        {Driver::kSkyCut, "D", {kDrawTool, kCutTool}, kCut, "blade is in holder 2 (R)", "Work:"},
        {Driver::kSkyCut, "D", {kCutTool, kCutTool}, kDraw, kOtherOne, "pen is in"},
        {Driver::kTovak, "ZQV II-CR", {kCutTool, kDrawTool}, kDraw, kOtherOne, "pen is in"},
        {Driver::kTovak, "ZQV II-CR", {kDrawTool, kCutTool}, kCut, kOtherOne, "blade is in"},
        {Driver::kPlotterGeneric, "HPGL", {kCutTool}, kDraw, "Work: Draw", kOtherOne},
        {Driver::kPlotterGeneric, "HPGL", {kDrawTool}, kCut, kAll, kOtherOne},
        {Driver::kBrother, "", {kDrawTool}, kCut, kAll, "Work: Draw"},
        {Driver::kBrother, "", {kCutTool}, kDraw, kAll, "Work: Draw"}}) {
    cutter = MakeCutter(c.driver, c.model);
    SCOPED_TRACE(cutter.GetModelName().Std() + ": " + c.advice);
    for (int holder = int(c.tools.size()); holder-- > 0;)
      cutter.GetSettings().SetToolKind(holder, c.tools[holder]);
    shape.SetCutDrawType(c.type);
    Prepare();
    Build({});
    const std::string told = jobs.FindShortfall(cutter).sText;
    EXPECT_THAT(told, testing::HasSubstr(c.advice));
    EXPECT_THAT(told, testing::Not(testing::HasSubstr(c.instead)));
    // Who chooses the holder that is named needs no second note.
    cutter.GetSettings().SetCurrentTool(1);
    // Choosing the second holder changes the note where it spoke of another holder in general; in
    // the other cases it stays word for word the same.
    EXPECT_EQ(jobs.FindShortfall(cutter).sText == told, c.advice != kOtherOne);
  }
}

// A picture brought in with an outline of the same size is mostly not meant to be cut along it.
// The note is due when such edges are all that is cut, and not when another shape is cut as well.
TEST_F(CutJobs, TellWhoHasOnlyPicturesThatTheirEdgesAreAllThatIsCut) {
  LoadEnglishBundle();
  const auto isTold = [&](const JOV_VektCutJobOptions& options = {}) {
    Prepare();
    Build(options);
    return jobs.FindShortfall(cutter).sText.find("edges of pictures") != std::string::npos;
  };
  JOV_Image photo;
  // 96 pixels at 96 to the inch match the square of 1 inch that is added below.
  photo.Create(96, 96, 24);
  JOV_VektObject& imported = *page.AddObject(std::make_unique<JOV_VektObjectGroup>());
  auto* picture = imported.AddChild(std::make_unique<JOV_VektObjectImage>());
  ASSERT_TRUE(AsImage(*picture)->SetBitmap(photo));
  EXPECT_FALSE(isTold());
  // The square is taken from the page and handed to the group, which then owns it beside the
  // picture.
  JOV_VektObject& edge = *imported.AddChild(AddSquare(0, 0, 1).RemoveFromParent());
  EXPECT_TRUE(isTold());
  EXPECT_FALSE(isTold({.bCopies = false})) << "it is printed";
  // Scaled unevenly, moved and turned together, the edge still matches the picture, so a
  // comparison by size or upright box wouldn't do.
  imported.ScaleBy(3, 2);
  imported.SetPosition(3, 3);
  imported.RotateAboutCenter(30);
  imported.SetSelected(true, true);
  EXPECT_TRUE(isTold());

  JOV_VektObject& shape = AddSquare(1, 1, 1);
  EXPECT_FALSE(isTold());
  jobs.SetSelectedOnly(true);
  // The other shape isn't selected, so the picture's edge is again all that is cut.
  EXPECT_TRUE(isTold());
  shape.SetVisible(false);
  // Five percent larger than the picture, the outline no longer counts as its edge but as one that
  // is meant.
  edge.ScaleBy(1.05, 1.05);
  EXPECT_FALSE(isTold()) << "a border";
}

// The first holder needs red and blue in turn and the second blue. Both could draw in one job, but
// each of the three gets its own, which asks for a single pen.
TEST_F(CutJobs, AskForOnePenAtATimeWhereBothHoldersDraw) {
  cutter = MakeCutter(Driver::kSkyCut, "D");
  for (const int holder : {1, 0}) cutter.GetSettings().SetToolKind(holder, kDrawTool);
  for (const auto& [holder, color] : {std::pair(0, kRed), {1, kBlue}, {0, kBlue}}) {
    JOV_VektPen pen;
    pen.color = JOV_Color(color);
    JOV_VektObject& drawn = AddSquare(5, 1, 1);
    drawn.SetCutDrawType(CutDrawType::kDraw);
    drawn.SetTool(holder);
    drawn.SetPen(&pen);
  }
  Prepare();
  EXPECT_EQ(Build({}), (Names{":1", ":1", ":1"}));
  for (const JOV_VektCutJob& job : jobs.GetJobs())
    EXPECT_EQ(job.FindDrawn()->pPen->color, job.m_vObjects[0].pObject->GetAppearance().pen->color);
}

// A job may name a pen only if something in it is drawn. The drawn square at 7.2 is neither in the
// selection nor in the first of two tiles of 6 inches, so there the blade works alone.
TEST_F(CutJobs, AskOnlyForPensThatDrawSomethingInThem) {
  cutter = MakeCutter(Driver::kSkyCut, "D");
  cutter.GetSettings().SetToolKind(0, kCutTool);
  cutter.GetSettings().SetToolKind(1, kDrawTool);
  AddSquare(1, 1, 1).SetSelected(true);
  AddSquare(7, 1, 1);
  JOV_VektObject& name = AddSquare(7.2, 1.2, 0.5);
  name.SetCutDrawType(CutDrawType::kDraw);
  name.SetTool(1);
  const auto getPens = [&] {
    std::vector<bool> pens;
    Build({});
    // The pointer to what is drawn becomes true or false, whichever pen it is.
    for (const JOV_VektCutJob& job : jobs.GetJobs()) pens.push_back(job.FindDrawn());
    return pens;
  };
  Prepare();
  EXPECT_EQ(getPens(), std::vector{true});
  jobs.SetSelectedOnly(true);
  EXPECT_EQ(getPens(), std::vector{false});
  jobs.SetSelectedOnly(false);
  page.GetTilingData().ReplaceWithSingleTile({0, 0, 1152, 288});
  page.GetTilingData().SetColumns({.nEven = 2});
  jobs.SetTiles(true);
  Prepare();
  EXPECT_EQ(getPens(), (std::vector{false, true}));
}

// The pen here takes lines that are to be cut, and goes by their stroke colour: two red ones and
// the mark make 3, the blue one follows. The black mark is drawn with the first pen instead of
// asking for a third.
TEST_F(CutJobs, HaveEachItsPenWhereAPenTakesAllLines) {
  AddSquare(5, 5, 1, 0).SetCutDrawType(CutDrawType::kColorLayerCut);
  for (const uint32_t color : {kRed, kBlue, kRed})
    AddSquare(1, 1, 1).SetStrokeColor(JOV_Color(color));
  Prepare();
  // Set on the pen before it is put into the holder, where it takes the place of the knife and
  // brings its own settings.
  cutter.GetSettings().GetDrawTool(0).m_bForceCutDraw = true;
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  EXPECT_EQ(Build({}), (Names{":3", ":1"})) << "marks need no pen of their own";
  EXPECT_EQ(jobs.CountJobSteps(), 2u);
  // Without jobs for pens all four are drawn in one go.
  cutter.GetSettings().m_bPenJobs = false;
  EXPECT_EQ(Build({}), Names{":4"});
}

// All have a blue stroke colour, which counts only for the third, where the stroke is visible. The
// others go by their fill: red, blue, and for the gradient from white to red its red. That makes
// two for each pen.
TEST_F(CutJobs, DrawAShapeWithoutAStrokeInTheColourOfItsFill) {
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  const auto add = [&](uint32_t fill) -> JOV_VektObject& {
    JOV_VektObject& drawn = AddSquare(1, 1, 1, fill);
    drawn.SetCutDrawType(CutDrawType::kDraw);
    drawn.SetStrokeColor(JOV_Color(kBlue));
    drawn.SetStrokeType(StrokeType::kNone);
    return drawn;
  };
  add(kRed);
  add(kBlue);
  add(0).SetStrokeType(StrokeType::kColor);
  JOV_VektGradient glow;
  glow.SetTwoStops(JOV_Color::kWhite, JOV_Color(kRed));
  JOV_VektObject& glowing = add(0);
  glowing.SetGradient(&glow);
  glowing.SetFillType(FillType::kGradient);
  Prepare();
  EXPECT_EQ(Build({}), (Names{":2", ":2"}));
}

// Feeding on goes one inch past the material that was used. The first square is 5 inches, so 6
// times 1016 gives 6096. The blue one ends at 4, which is 3 from the common start at 1, and gives
// 4064.
TEST_F(CutJobs, OfTwoPensAreFedOnOnlyAfterTheLastAndPastBoth) {
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  settings.m_nAfterCut = AfterCut::kAdvance;
  settings.m_fAfterCutAdvance = 1;
  JOV_VektObject* const squares[] = {&AddSquare(1, 1, 5, kRed), &AddSquare(3, 3, 1, kBlue)};
  const auto getEnd = [&](size_t job) {
    const std::string bytes = GetBytes(jobs.MakeTask(job, cutter));
    // The last move of the plot, which is where the machine is left.
    return bytes.substr(bytes.rfind("PU"));
  };
  Prepare();
  ASSERT_EQ(Build({.bByColor = true}).size(), 2u);
  EXPECT_EQ(getEnd(0), "PU6096,0;!PG;") << "each colour has its own vinyl";
  EXPECT_EQ(getEnd(1), "PU4064,0;!PG;");

  settings.SetToolKind(0, kDrawTool);
  for (JOV_VektObject* square : squares) {
    JOV_VektPen pen;
    pen.color = square->GetAppearance().fillColor;
    square->SetCutDrawType(CutDrawType::kDraw);
    square->SetPen(&pen);
  }
  Prepare();
  ASSERT_EQ(Build({}).size(), 2u);
  // The second pen still has to draw on the same sheet, so the first returns to the origin. After
  // the second the feed goes past both squares, not only past its own small one.
  EXPECT_EQ(getEnd(0), "PU0,0;!PG;");
  EXPECT_EQ(getEnd(1), "PU6096,0;!PG;");

  // A blade is still to come, on the same sheet.
  JOV_VektObject& card = AddSquare(1, 1, 6, kRed);
  Prepare();
  ASSERT_EQ(Build({}).size(), 2u);
  EXPECT_EQ(getEnd(1), "PU0,0;!PG;");
  settings.SetToolKind(0, kCutTool);
  Build({});
  EXPECT_EQ(getEnd(0), "PU7112,0;!PG;");
  settings.SetToolKind(0, kDrawTool);
  // Left out of the selection, the card is no longer waited for, and the last pen feeds on again.
  card.SetSelected(false);
  for (JOV_VektObject* square : squares) square->SetSelected(true);
  jobs.SetSelectedOnly(true);
  Build({});
  EXPECT_EQ(getEnd(1), "PU6096,0;!PG;");
}

// The squares at 1 and 4 don't touch, but the one at 2.5 overlaps both and joins them. The weld
// spans 1 to 6 with a height of 2, which is 14 around, and the separate one has 8. The welding is
// done on copies: the page keeps its four shapes and their setting.
TEST_F(CutJobs, WeldWhatOverlapsByWayOfOthersAndLeaveThePageAlone) {
  for (const double x : {1.0, 4.0, 2.5, 8.0}) AddSquare(x, 1, 2).SetWeld(true);
  Prepare();
  EXPECT_EQ(Build({}), Names{":2"});
  EXPECT_NEAR(MeasureAll(), 14 + 8, 0.01);
  EXPECT_EQ(page.GetRoot().GetChildren().size(), 4u);
  EXPECT_TRUE(page.GetRoot().GetChild(3)->GetAppearance().weld);
}

// The hole spans about 2.4 to 3.6. A shape welded while it lies in the solid part, as at 1.25 to
// 2.25, vanishes in it without a trace, and that is told. It isn't told if the shape has another
// holder, overlaps the outline or lies in the hole.
TEST_F(CutJobs, TellOfWhatIsLostInsideAWeldedShape) {
  LoadEnglishBundle();
  cutter = MakeCutter(Driver::kSilhouetteCameo3);
  JOV_VektObject& plate = AddSquare(1, 1, 3);
  plate.GetOwnPaths().AddRect({230, 230, 346, 346});
  JOV_VektObject& shape = AddSquare(1.25, 1.25, 1, kBlue);
  plate.SetWeld(true);
  const auto tells = [this] {
    Prepare();
    Build({});
    return jobs.FindShortfall(cutter).sText.find("Shapes inside a welded one") != std::string::npos;
  };
  EXPECT_FALSE(tells());
  shape.SetWeld(true);
  EXPECT_TRUE(tells());
  shape.SetTool(1);
  EXPECT_FALSE(tells()) << "another holder has it";
  shape.SetTool(0);
  for (const double place : {0.5, 2.5, 3.5}) {
    shape.SetPosition(place, place);
    EXPECT_FALSE(tells()) << "it overlaps, or lies in the hole";
  }
  // The narrow one ends at 2.5, inside the hole, and the wide one at 3.75, beyond its far edge.
  // Both change the hole's outline, so something of them is cut.
  for (const double width : {0.5, 1.75}) {
    shape.SetSize(width, 0.5);
    shape.SetPosition(2, 2.75);
    EXPECT_FALSE(tells()) << "it reaches over the edge of the hole, or across it";
  }
}

// Two overlapping ovals are welded. With fitted curves the outline has a starting node and three
// for each curve, 25 in all; without, it is left in many short pieces.
TEST_F(CutJobs, LeaveWeldedOutlinesTheirCurvesIfAsked) {
  for (const double x : {100.0, 300.0}) {
    auto oval = std::make_unique<JOV_VektObjectShape>();
    oval->GetOwnPaths().AddOval({x, 100, x + 300, 600});
    page.AddObject(std::move(oval))->SetWeld(true);
  }
  const auto countNodes = [&](bool bFitCurves) {
    JOV_VektCutJobObjects objects;
    objects.AddCuttableObjects(page.GetRoot());
    objects.SetUp({.bFitCurves = bFitCurves});
    return objects.FilterObjects(0).at(0)->GetNodeCount();
  };
  EXPECT_EQ(countNodes(true), 8 * 3 + 1u);  // of eight curves
  EXPECT_GT(countNodes(false), 100u);
}

// The square at 11 is cropped at 12 and left open there: 1 + 2 + 1 inches and not the 6 of a
// closed one. The others are beyond the mat or not selected.
TEST_F(CutJobs, EndAtTheEdgeOfTheMatAndOfTheSelection) {
  AddSquare(11, 1, 2).SetSelected(true);
  AddSquare(20, 1, 1).SetSelected(true);
  AddSquare(1, 1, 1);
  Prepare();
  jobs.SetSelectedOnly(true);
  Build({});
  EXPECT_NEAR(MeasureAll(), 4, 0.01);

  page.GetRoot().GetChild(0)->SetSelected(false);
  Prepare();
  EXPECT_TRUE(Build({}).empty());
  ScriptedMachine machine;
  const auto device = CreateDevice(cutter);
  machine.PlugInto(*device);
  // There is no job 0 now. A task can be made from it nonetheless, and the device must refuse it
  // before sending anything.
  EXPECT_FALSE(device->Open(jobs.MakeTask(0, cutter), nullptr));
  EXPECT_EQ(device->GetLastError(), CutError::kNoJob);
  EXPECT_EQ(machine.sReceived, "");
}

// 20 inches in columns of 8 make three columns, and with three rows nine tiles. The outlines are
// 80 and 4 inches. Two seams across and two down, 20 long and cut on both sides, add 160.
TEST_F(CutJobs, OfTilesAreClosedPiecesThatAddUpToTheWhole) {
  AddSquare(1, 1, 20);
  AddSquare(2, 2, 1);
  JOV_VektTilingData& tiling = page.GetTilingData();
  tiling.FitToPage(page.GetRoot().GetBounds(), 12, 12);
  const JOV_Rect<int64_t> area = tiling.GetTilesBounds();
  tiling.SetColumns({.type = JOV_VektTilingData::Type::kFixed, .dFixed = 8});
  tiling.SetRows({.nEven = 7});
  tiling.SetRows({.nEven = 3});
  // Dividing the area anew, even twice, must not change its outer bounds.
  EXPECT_EQ(tiling.GetTilesBounds(), area);
  jobs.SetTiles(true);
  Prepare();
  const Names names = Build({});
  ASSERT_EQ(names.size(), 9u);
  EXPECT_EQ(names[5], " Tile 6:1");
  // A piece in a tile still names the object on the page that it comes from. Job 5 is called Tile
  // 6, as names count from 1.
  EXPECT_EQ(jobs.MakeTask(5, cutter).vParts[0][0].nObjectId,
            page.GetRoot().GetChild(0)->GetObjectId());
  EXPECT_NEAR(MeasureAll(), 84 + 2 * 4 * 20, 0.05) << "four seams, each cut on both of its sides";
  // Each tile begins at zero and stays within 8 inches, 8128 steps.
  for (size_t i = 0; i < names.size(); ++i)
    EXPECT_TRUE(JOV_Rect<double>(0, 0, 8128, 8128).Contains(Cut(i).GetBounds())) << i;

  tiling.SetAllActive(false);
  EXPECT_TRUE(Build({}).empty());
}

// Tiles don't stay where they are shown on the mat, even in that mode: each begins at the origin.
// This holds too when one alone is left, which isn't the first.
TEST_F(CutJobs, OfSeveralTilesBeginAtTheOriginOnALargeMatToo) {
  document.SetMatSize(40, 40);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  AddSquare(5, 5, 20);
  JOV_VektTilingData& tiling = page.GetTilingData();
  tiling.FitToPage(page.GetRoot().GetBounds(), 40, 40);
  tiling.SetColumns({.nEven = 3});
  jobs.SetTiles(true);
  Prepare();
  const auto getStart = [&](size_t job) {
    const JOV_Rect<double> box = Cut(job).GetBounds();
    return Point(box.left, box.top);
  };
  ASSERT_EQ(Build({}).size(), 3u);
  for (const size_t job : {0, 1, 2}) {
    EXPECT_EQ(getStart(job), Point());
    const CutLayout layout = jobs.MakeTask(job, cutter).layout;
    // The part of the artwork in this tile. The head has to stand at its lower right corner, which
    // is where the plot's zero lies.
    const JOV_Rect<double> piece = ClipToTile(layout.bounds, *layout.tile);
    const Point head = JobPlacement(cutter, layout).GetStart();
    EXPECT_TRUE(IsNear(head, {piece.right, piece.bottom}, 0.1)) << head.x << ", " << head.y;
  }
  tiling.GetTile(0)->bActive = tiling.GetTile(1)->bActive = false;
  ASSERT_EQ(Build({}).size(), 1u);
  EXPECT_EQ(getStart(0), Point());
}

// Squares of 150 millimetres are 566.93 page units wide, while tile bounds are whole numbers.
// Seams therefore miss the common edges by a fraction, and no sliver of a neighbour may become a
// job. Three colours in three tiles must stay three jobs.
TEST_F(CutJobs, OfShapesThatMeetAtASeamHaveNoStripsInTheNextTile) {
  constexpr double kSide = 150 / 25.4;
  // Shifting the red gives three different shades, so that each square has a row of its own.
  for (int i = 0; i < 3; ++i) AddSquare(1 + i * kSide, 1, kSide, kRed >> i);
  JOV_VektTilingData& tiling = page.GetTilingData();
  tiling.FitToPage(page.GetRoot().GetBounds(), 12, 12);
  tiling.SetColumns({.nEven = 3});
  jobs.SetTiles(true);
  for (const CutDrawType type : {CutDrawType::kCut, CutDrawType::kScore, CutDrawType::kDraw}) {
    for (const auto& shape : page.GetRoot().GetChildren()) shape->SetCutDrawType(type);
    cutter.GetSettings().SetToolKind(0, type == CutDrawType::kDraw ? kDrawTool : kCutTool);
    Prepare();
    EXPECT_EQ(Build({.bByColor = true}).size(), 3u);
    for (const size_t job : {0, 1, 2}) {
      // A side lost or cut twice at the seam would show here, since the tolerance is far below the
      // length of a side.
      EXPECT_NEAR(Measure(Cut(job)), 4 * kSide, 0.003) << "all four sides of each";
      EXPECT_EQ(Cut(job).GetBounds().left, 0);
    }
  }
}

// The shape is 20 by 30 inches and divided into four, so each piece measures 10 by 15. Whatever
// the mat's size and orientation, the first and the last must begin in the corner of the file.
TEST_F(CutJobs, OfTilesBeginInTheCornerOfAScanNCutsFile) {
  AddSquare(1, 1, 20).SetSize(20, 30);
  const JOV_Path file = MakeTestFolder() + "/a.fcm";
  for (const auto& [along, across] : {std::pair(24., 24.), {36., 48.}, {48., 36.}})
    for (const auto orientation : {JOV_VektData::kHorizontal, JOV_VektData::kVertical}) {
      SCOPED_TRACE(testing::Message() << along << " x " << across << ", " << orientation);
      cutter = MakeCutter(Driver::kBrother);
      document.SetMatSize(along, across);
      document.SetOrientation(orientation, false);
      JOV_VektTilingData& tiling = page.GetTilingData();
      tiling.FitToPage(page.GetRoot().GetBounds(), 40, 40);
      tiling.SetColumns({.nEven = 2});
      tiling.SetRows({.nEven = 2});
      jobs.SetTiles(true);
      Prepare();
      ASSERT_EQ(Build({}).size(), 4u);
      for (const size_t job : {0, 3}) {
        const auto device = CreateDevice(cutter);
        device->SetDumpPath(&file, false);
        ASSERT_TRUE(device->Open(jobs.MakeTask(job, cutter), nullptr));
        // Reads the file back without moving its contents, because their position is what is
        // tested.
        const ImportResult cut = ImportFile(file, {.flags = kKeepCoordinates});
        EXPECT_TRUE(AreEdgesNear(cut.object->GetBounds() / 96, {0, 0, 10, 15}, 0.01));
      }
    }
}

// A square of 4 has 16 inches, and the seam through its middle adds 4 on both sides. The seam is
// added where a blade has to free the piece, and not for folds or a pen.
TEST_F(CutJobs, OfTilesKeepEveryLineAndGetOnlyTheSeamsThatFreeAPiece) {
  JOV_VektObject& shape = AddSquare(1, 1, 4);
  JOV_VektTilingData& tiling = page.GetTilingData();
  tiling.FitToPage(page.GetRoot().GetBounds(), 12, 12);
  tiling.SetColumns({.nEven = 2});
  jobs.SetTiles(true);
  const auto measure = [&] { return Prepare(), Build({}), MeasureAll(); };
  const auto add = [&](const JOV_VektPath& path) {
    shape.GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(path));
  };
  EXPECT_NEAR(measure(), 16 + 2 * 4, 0.02);

  shape.SetCutDrawType(CutDrawType::kScore);
  EXPECT_NEAR(measure(), 16, 0.02) << "no fold along the seam";
  shape.SetCutDrawType(CutDrawType::kDraw);
  // This makes the blade cut the drawn outline, and so it needs the seam again.
  cutter.GetSettings().GetToolData(0).m_bForceCutDraw = true;
  EXPECT_NEAR(measure(), 16 + 2 * 4, 0.02) << "a blade that takes all lines";
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  EXPECT_NEAR(measure(), 16, 0.02) << "a pen";
  cutter.GetSettings().SetToolKind(0, kCutTool);
  TakeOutKnife(cutter);
  shape.SetCutDrawType(CutDrawType::kCut);

  JOV_VektPath line;
  // From 1.5 to 4.5 inches across the seam at 3. The line adds its 3 inches and nothing else, as
  // it encloses no piece.
  line.MoveTo(144, 144);
  line.LineTo(432, 144);
  add(line);
  EXPECT_NEAR(measure(), 19 + 2 * 4, 0.02) << "an open line stays open";
  shape.SetFillRule(ObjectFillRule::kWinding);
  add(MakePolygon({{2, 2}, {4, 2}, {4, 3}, {2, 3}}));
  EXPECT_NEAR(measure(), 25 + 2 * 3, 0.02) << "an outline that the fill hides";
  // Has 6 inches around, 2 of which are the side in common with the box above. Cut once, it adds
  // 4, and the lines go from 25 to 29.
  add(MakePolygon({{2, 3}, {4, 3}, {4, 4}, {2, 4}}));
  EXPECT_NEAR(measure(), 29 + 2 * 4, 0.2) << "two with a common side";
}

// Three tiles of 4 inches, with squares in the first and third. The frame runs through all three,
// but the middle one would have weeding lines alone and gets no sheet. Nothing is reported as
// missed when that tile is inactive.
TEST_F(CutJobs, OfTilesTakeNoSheetForWeedingLinesAlone) {
  LoadEnglishBundle();
  AddSquare(1, 1, 1);
  AddSquare(9, 1, 1, kBlue);
  JOV_VektObject& frame = AddSquare(0.5, 0.5, 11);
  frame.SetCutDrawType(CutDrawType::kColorLayerCut);
  JOV_VektTilingData& tiling = page.GetTilingData();
  tiling.ReplaceWithSingleTile({0, 0, 1152, 1152});
  tiling.SetColumns({.nEven = 3});
  jobs.SetTiles(true);
  Prepare();
  EXPECT_EQ(Build({.bByColor = true}),
            (Names{" Color #FF0000 Tile 1:2", " Color #0000FF Tile 3:2"}));
  EXPECT_EQ(Build({}), (Names{" Tile 1:2", " Tile 3:2"}));
  tiling.GetTile(1)->bActive = false;
  Build({});
  EXPECT_EQ(jobs.FindShortfall(cutter).sText, "");

  // As a red shape to be cut it needs all three tiles, and blue needs the third: 4 jobs.
  frame.SetCutDrawType(CutDrawType::kCut);
  tiling.SetAllActive(true);
  Prepare();
  EXPECT_EQ(Build({.bByColor = true}).size(), 4u) << "a shape of its own";
}

// A weeding line that runs just beside a seam would leave a useless strip. The seam is at 4, so
// lines at 3.9 and 4.1 are dropped and one at 4.2 is kept.
TEST_F(CutJobs, OfTilesHaveNoWeedingLineBesideTheSeamThatClosesTheirFrame) {
  AddSquare(1, 1, 1);
  AddSquare(5, 1, 1);
  JOV_VektObject& lines = AddSquare(0, 0, 8);
  lines.SetName("<Weeding>");
  JOV_VektTilingData& tiling = page.GetTilingData();
  tiling.ReplaceWithSingleTile({0, 0, 768, 768});
  tiling.SetColumns({.nEven = 2});
  jobs.SetTiles(true);
  // Adds a line for one measurement and takes it out again, so that each case starts from the same
  // frame.
  const auto measure = [&](std::initializer_list<Point> line) {
    JOV_VektPath* added =
        lines.GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(MakePolygon(line, false)));
    Prepare(), Build({});
    const double length = MeasureAll();
    lines.GetOwnPaths().RemovePath(added);
    return length;
  };
  // Two squares of 1 inch, 8 together, and the two halves of the frame, 8 by 4 and 24 around each:
  // 56 in all.
  const double all = 2 * 4 + 2 * (8 + 4) * 2;
  EXPECT_NEAR(measure({{4.1, 0}, {4.1, 8}}), all, 0.02);
  EXPECT_NEAR(measure({{3.9, 0}, {3.9, 8}}), all, 0.02);
  EXPECT_NEAR(measure({{4.2, 0}, {4.2, 8}}), all + 8, 0.02) << "far enough";
  // Runs into the seam rather than along it, so it is kept, short as it is.
  EXPECT_NEAR(measure({{4, 1.5}, {4.1, 1.5}}), all + 0.1, 0.02) << "ends on the seam";
  EXPECT_NEAR(measure({{0.1, 0}, {0.1, 8}}), all + 8, 0.02) << "beside the frame's own side";
  lines.SetName("");
  EXPECT_NEAR(measure({{4.1, 0}, {4.1, 8}}), all + 8, 0.02) << "a line of the design";
}

// The frame spans 9 to 13 and is cropped at the mat's edge at 12. By its name it belongs to the
// red and blue squares inside, and green at 1 has only itself. Without the name it is a mark for
// all layers, and green has it too.
TEST_F(CutJobs, ByColorHaveACroppedWeedingFrameOnlyWhereItFreesSomething) {
  AddSquare(10, 1, 1);
  AddSquare(10, 3, 1, kBlue);
  AddSquare(1, 1, 1, kGreen);
  JOV_VektObject& frame = AddSquare(9, 0.5, 4);  // of a mat of 12 inches
  frame.SetCutDrawType(CutDrawType::kColorLayerCut);
  for (const bool isWeeding : {true, false}) {
    frame.SetName(isWeeding ? "<Weeding>" : "");
    Prepare();
    for (const auto& group : jobs.GetColorGroups().GetGroups())
      EXPECT_EQ(group.vObjects.size() == 2, !isWeeding || group.Color != JOV_Color(kGreen));
  }
}

// The frames keep their red stroke when a name inside turns blue. They must follow the name, or
// the weeding lines would be cut from a colour that has nothing there. Each recoloured name thus
// takes its frame from red to blue, until red has no job left.
TEST_F(CutJobs, ByColorHaveWeedingLinesWithWhatTheyFreeAlsoOnceThatIsRecoloured) {
  AddSquare(0.5, 0.5, 10, kGreen);  // a card
  JOV_VektObject* names[] = {&AddSquare(1, 1, 1), &AddSquare(5, 1, 1)};
  for (const double x : {0.8, 4.8}) AddWeedingFrame(x, 0.8, 1.4, kRed);
  const auto build = [this] {
    Prepare();
    return Build({.bByColor = true});
  };
  EXPECT_EQ(build(), (Names{" Color #00FF00:1", " Color #FF0000:4"}));
  names[0]->SetFillColor(JOV_Color(kBlue));
  EXPECT_EQ(build(), (Names{" Color #00FF00:1", " Color #0000FF:2", " Color #FF0000:2"}));
  names[1]->SetFillColor(JOV_Color(kBlue));
  EXPECT_EQ(build(), (Names{" Color #00FF00:1", " Color #0000FF:4"}));

  // A line between red names, across the blue one that lies there.
  for (const double x : {0.7, 6.2}) AddSquare(x, 7, 0.5);
  JOV_VektObject& line = AddSquare(0, 0, 1);
  // Turns the square into an open line by replacing its path.
  line.GetOwnPaths().Clear();
  line.GetOwnPaths().AddPath(
      std::make_unique<JOV_VektPath>(MakePolygon({{0.5, 1.5}, {7, 1.5}}, false)));
  line.SetFillType(FillType::kNone);
  line.SetStrokeColor(JOV_Color(kRed));
  line.SetName(kWeedingName);
  EXPECT_EQ(build(), (Names{" Color #00FF00:1", " Color #0000FF:4", " Color #FF0000:3"}));
}

// Finds the shapes that a frame was made for by the margin around them, as its stroke may be of a
// colour that has changed since. The margins are even on all sides in the tests where a frame
// finds its owner.
TEST_F(CutJobs, ByColorHaveAWeedingFrameWithWhatItWasLaidAround) {
  const auto build = [this] {
    Prepare();
    const Names names = Build({.bByColor = true});
    // The jobs point to objects of the page, which are deleted before the next case.
    jobs.Reset();
    return names;
  };
  for (const double margin : {0.2, 0.3}) {
    page.GetRoot().DeleteAllChildren();
    AddSquare(1, 1, 4);  // blue before
    for (const double letter : {2, 3}) AddSquare(letter, letter, 1, kGreen);
    // Lies around the red square, though it is still blue, and belongs to it. The second frame
    // goes with the two green letters, which span 2 to 4 together.
    AddWeedingFrame(1 - margin, 1 - margin, 4 + 2 * margin, kBlue);
    AddWeedingFrame(2 - margin, 2 - margin, 2 + 2 * margin, kGreen);
    EXPECT_EQ(build(), (Names{" Color #FF0000:2", " Color #00FF00:3"})) << margin;
  }

  // Around a name and its shadow: the one with the usual margin, or else the lower.
  page.GetRoot().DeleteAllChildren();
  for (const double x : {1, 6}) {
    AddSquare(x, 1, 2, kBlue);
    AddSquare(x + 0.1, 1.1, 1.8, kGreen);
  }
  // Is 0.1 away from the blue shadow and 0.2 from the green name, and goes with green. The next is
  // 0.5 and 0.6 away, neither of them usual, and goes with blue, which lies beneath.
  AddWeedingFrame(0.9, 0.9, 2.2, kGrey);
  AddWeedingFrame(5.5, 0.5, 3, kGrey);
  EXPECT_EQ(build(), (Names{" Color #0000FF:3", " Color #00FF00:3"}));

  // Both are framed, and the shadow has got the colour that the name had.
  page.GetRoot().DeleteAllChildren();
  AddSquare(1, 1, 2, kBlue);
  AddSquare(1.1, 1.1, 1.8, kGreen);
  // Has 0.2 to the blue shape and 0.3 to the green. The other has 0.1 and 0.2 and belongs to
  // green, in spite of its blue stroke.
  AddWeedingFrame(0.8, 0.8, 2.4, kGrey);
  AddWeedingFrame(0.9, 0.9, 2.2, kBlue);
  EXPECT_EQ(build(), (Names{" Color #0000FF:2", " Color #00FF00:2"}));

  // A sign keeps its frame when it takes on the colour of a word in its middle, framed itself.
  page.GetRoot().DeleteAllChildren();
  AddSquare(1, 1, 4, kGreen);
  AddSquare(1.5, 1.5, 3, kBlue);
  AddSquare(2.5, 2.5, 1, kGreen);
  // The margin of 0.2 is to the sign's outer edge at 1 and 5. Green so has the sign, the word and
  // both frames, and blue only the layer between.
  AddWeedingFrame(0.8, 0.8, 4.4, kGrey);
  AddWeedingFrame(2.3, 2.3, 1.4, kGreen);
  EXPECT_EQ(build(), (Names{" Color #00FF00:4", " Color #0000FF:1"}));

  // The dashes of a tag don't count as outlines, which tell where the margin is uneven.
  page.GetRoot().DeleteAllChildren();
  JOV_VektObject& tag = AddSquare(1, 1, 4, kBlue);
  JOV_VektStrokeDash dashes;
  dashes.m_nCount = 2;
  dashes.m_fLengths = {8, 4};
  tag.SetDashSettings(&dashes);
  AddSquare(2, 2, 1, kGreen);
  AddWeedingFrame(0.8, 0.8, 4.4, kBlue);
  EXPECT_EQ(build(), (Names{" Color #0000FF:2", " Color #00FF00:1"}));
  // The margins are now 0.3 on the left and 0.1 on the right. The tag no longer fits the frame,
  // which goes to the green square instead.
  tag.SetPosition(1.1, 1);
  EXPECT_EQ(build(), (Names{" Color #0000FF:1", " Color #00FF00:2"}));

  // Nor do they keep it from the recoloured card that they lie on.
  tag.SetPosition(1.5, 1.5);
  tag.SetSize(3, 3);
  AddSquare(1, 1, 4, kGrey);
  EXPECT_EQ(build(), (Names{" Color #0000FF:1", " Color #00FF00:1", " Color #808080:2"}));
}

// Card and tongue both end at 5 inches, once by a seam and once by a clip, and share part of that
// edge. The card's part is 5 by 4, or 18 around; the tongue adds 3 + 1 + 1 without the common
// edge, and the window 2. The outline comes last, or the window would be cut in a piece that is
// loose.
TEST_F(CutJobs, CutAnEdgeOnceFromASheetAndACardAfterItsWindows) {
  const JOV_VektCutMaterialPreset last("z", 3, 99, kCutTool);
  JOV_VektObject &card = AddSquare(1, 1, 5), &tongue = AddSquare(2, 4, 3);
  JOV_VektObject& window = AddSquare(1.2, 2, 0.5);
  card.SetCutMaterialPreset(&last);
  page.GetTilingData().ReplaceWithSingleTile({0, 0, 960, 960});
  page.GetTilingData().SetRows({.nEven = 2});
  for (const bool bTiles : {true, false}) {
    // At 5 inches from the top: a seam, and then the edge of a clip.
    if (!bTiles) {
      // Spans down to 5, so the clip ends where the seam was. Its type keeps it from being cut
      // itself.
      JOV_VektObject& frame = AddSquare(-3, -5, 10);
      frame.SetCutDrawType(CutDrawType::kPrintCutPrint);
      // Must come before the shapes are put into a clip, since the jobs still point to them.
      jobs.Reset();
      MakeClipPath({&card, &tongue, &window, &frame});
    }
    jobs.SetTiles(bTiles);
    Prepare();
    Build({.bByMaterialPreset = !bTiles});
    for (JOV_VektCutJob& job : jobs.GetJobs()) job.m_nFlags |= job.kContinues;
    const Plot plot = Cut(0);
    EXPECT_NEAR(Measure(plot), 18 + 5 + 2, 0.05);
    // The last stroke has the bounds of the whole plot, so it is the card's outline.
    EXPECT_EQ(Plot{{plot.vStrokes.back()}}.GetBounds(), plot.GetBounds());
  }
}

// Two copies of 5.7 are 11.4 long. That fits where 0.4 of 12 inches can't be reached, but not
// where it is 1 inch: 2 by 1.
TEST_F(CutJobs, AsCopiesOrTilesStayOffTheMatsEdgesThatTheCutterDoesNotReach) {
  LoadEnglishBundle();
  cutter = *GetCutterCatalogue().FindByCompany("silhouette");  // 0.4 and 1 inch of 12
  AddSquare(0.5, 0.5, 5.7);
  Prepare();
  jobs.SetCopiesEnabled(true);
  jobs.SetCopyFill(true);
  Build({});
  EXPECT_EQ(jobs.GetCopyGrid().nAlongLength, 2);
  EXPECT_EQ(jobs.GetCopyGrid().nAlongWidth, 1);
  jobs.SetCopyFill(false);
  jobs.SetCopyCounts(2, 2);
  EXPECT_NE(jobs.FindShortfall(cutter).sText.find("cutter reaches"), std::string::npos);
  EXPECT_EQ(jobs.FindShortfall(cutter).nWeight, CutShortfall::kRefused);
  // From the origin the place on the mat isn't fixed, so the same counts are no longer refused but
  // left to the user.
  cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  EXPECT_EQ(jobs.FindShortfall(cutter).nWeight, CutShortfall::kAsked);

  jobs.SetCopiesEnabled(false);
  jobs.SetTiles(true);
  // 10.9 is within the 11 inches of the shorter reach and 11.5 isn't, so only the larger tile is
  // told.
  for (const double size : {10.9, 11.5}) {
    page.GetTilingData().ReplaceWithSingleTile({0, 0, int64_t(size * 96), int64_t(size * 96)});
    AddSquare(0, 0, 24);
    Prepare();
    Build({});
    EXPECT_EQ(jobs.FindShortfall(cutter).sText.find("cutter reaches") != std::string::npos,
              size > 11);
  }
}

// Three squares of 3.5 fit along 12 inches, which makes 9. An area smaller than the square still
// leaves one, as a run without any would cut nothing.
TEST_F(CutJobs, FillTheMatWithCopiesButNeverWithNone) {
  AddSquare(0, 0, 3.5);
  Prepare();
  jobs.SetCopiesEnabled(true);
  jobs.SetCopyFill(true);
  Build({});
  EXPECT_EQ(Cut(0).vStrokes.size(), 9u);
  EXPECT_FALSE(jobs.SetCopyArea(0.5, 12));
  EXPECT_TRUE(jobs.SetCopyArea(2, 2));
  EXPECT_EQ(Cut(0).vStrokes.size(), 1u);
}

// The fit is judged with a small allowance. Five times 60.002 is 300.01 and still counts as 5,
// while five times 60.004 is 300.02 and gives 4. A copy takes its gap along: six times 45 + 5 is
// exactly 300, but with 5.01 it is 300.06, and one less fits.
TEST_F(CutJobs, AreCopiedAsOftenAsFitsButForRounding) {
  struct Case {
    double mat, size, gap;  // millimetres
    int64_t count;
  };
  // Files keep a mat in thousandths of an inch, which makes 299.9994 of 300.
  for (const auto& [mat, size, gap, count] : {Case{300, 60, 0, 5},
                                              {600, 20, 0, 30},
                                              {300, 60.002, 0, 5},
                                              {300, 60.004, 0, 4},
                                              {300, 45, 5, 6},
                                              {300, 45, 5.01, 5}}) {
    // Rounds the way files do, so that the mat is a trace smaller than its name says and an exact
    // fit would fail without the allowance.
    document.SetMatSize(std::round(mat / 0.0254) / 1000, std::round(mat / 0.0254) / 1000);
    page.RemoveAllObjects();
    AddSquare(0, 0, size / 25.4);
    Prepare();
    jobs.SetCopiesEnabled(true);
    jobs.SetCopySpacing(gap / 25.4, gap / 25.4);
    jobs.SetCopyFill(true);
    Build({});
    EXPECT_EQ(jobs.GetCopyGrid().nAlongLength, count) << size;
    EXPECT_EQ(jobs.GetCopyGrid().nAlongWidth, count) << size;
    jobs.SetCopyFill(false);
    // The filled count must also pass when it is set by hand, and one more must be refused, so
    // that both ways agree on the limit.
    for (const int64_t more : {0, 1}) {
      jobs.SetCopyCounts(count + more, count);
      EXPECT_EQ(jobs.FindShortfall(cutter).nWeight == CutShortfall::kRefused, more != 0) << size;
    }
  }
}

}  // namespace
