/*
 * Measures how much is cut when filled squares carry strokes that repeat their edges. The fixture
 * draws two such pairs and has the repeats marked; edits, kept as functions, then change the fills
 * or the strokes, and the length of the lines in the cut jobs is compared with the expected
 * inches. A stroke adds nothing while it lies at the edge of its fill and counts as soon as it
 * stands alone. The same length has to result after the project is written and read again.
 */
#include <array>
#include <regex>

#include <gtest/gtest.h>

#include "document/attachments/settings.h"
#include "document/operations/offset.h"
#include "document/operations/repeated_cuts.h"
#include "document/output/cut_job_objects.h"
#include "document/paths/path_polygons.h"
#include "editing/commands/object_clipboard.h"
#include "project/project_file.h"
#include "support/test_home.h"
#include "support/test_workspace.h"
#include "workspace/apply.h"

namespace {

/// Two squares of an inch, and above them a stroke of each that only repeats its edge: as drawings
/// bring them.
struct Repeats : TestWorkspace {
  // The strokes are larger than the squares by this many inches on each side. Fills are added
  // first, so they are children 0 and 1 of the root.
  explicit Repeats(double beside = 0) {
    for (const double x : {1, 4}) AddBox(x, 1, 1, 1)->SetFillType(FillType::kColor);
    for (const double x : {1, 4})
      AddBox(x - beside, 1 - beside, 1 + 2 * beside, 1 + 2 * beside)->SetFillType(FillType::kNone);
    // Needs the squares and the strokes on the page, so it comes after both loops.
    CutRepeatsOnce(std::array<JOV_VektObject*, 1>{&Page().GetRoot()});
    History().SetSaved();
  }

  void Select(bool areFills) {
    std::vector<JOV_VektObject*> found;
    Page().GetRoot().VisitLeaves([&](JOV_VektObject& leaf) {
      // Goes by the fill an object has at the moment: a stroke that was given one is found among
      // the fills from then on.
      if (leaf.HasFill() == areFills) found.push_back(&leaf);
    });
    Selection().Select(found);
  }
  void Change(bool areFills, const std::function<void(JOV_VektSelection&)>& change) {
    Select(areFills);
    UndoScope step(workspace, 1);
    change(Selection());
    step.Commit();
  }
  /// The sides of a square that are cut in all jobs together.
  static double GetSides(const JOV_VektData& data) {
    double length = 0;
    for (const auto& page : data.GetPages()) {
      // A job for each page, so a stroke on one page is not matched with a fill on another.
      // Clipping is off because enlarged squares may reach beyond the area. Two squares cut once
      // make 2 × 4 = 8 inches.
      JOV_VektCutJobObjects job;
      job.AddCuttableObjects(page->GetRoot());
      job.SetUp({.bClipToArea = false});
      for (const JOV_VektObject* object : job.FilterObjects(job.kSkipImages | job.kSkipPrintOnly))
        object->VisitOutputPaths([&](const JOV_VektPath& path) { length += path.GetLength(); });
    }
    return length / kDocumentUnitsPerInch;
  }
};

constexpr bool kFills = true, kStrokes = false;

TEST(RepeatsTest, AreCutWhileTheyStandAlone) {
  using Edit = std::function<void(Repeats&)>;
  // Values are captured by copy, since the edit runs from the table after this function has
  // returned.
  const auto move = [](bool areFills, double way) -> Edit {
    return [=](Repeats& t) { t.Change(areFills, [=](auto& all) { all.Move(way, 0); }); };
  };
  const auto set = [](bool areFills, CutDrawType type) -> Edit {
    return [=](Repeats& t) {
      t.Change(areFills, [=](auto& all) { all.Set(&JOV_VektObject::SetCutDrawType, type); });
    };
  };
  const auto run = [](bool areFills, long command) -> Edit {
    return [=](Repeats& t) {
      t.Select(areFills);
      ASSERT_TRUE(t.Run(command));
    };
  };
  const auto resize = [](bool areFills, double width, double height) -> Edit {
    return [=](Repeats& t) {
      t.Change(areFills, [=](auto& all) {
        for (JOV_VektObject* object : all.GetObjects()) {
          // Read before the size changes and set again afterwards, so the corner stays where it is
          // and the right and bottom edges move.
          const JOV_Point<double> place = object->GetPosition();
          object->SetSize(width, height);
          object->SetPosition(place.x, place.y);
        }
      });
    };
  };
  const Edit surround = [](Repeats& t) {
    t.Change(kStrokes, [](auto& all) {
      for (JOV_VektObject* object : all.GetObjects()) {
        const JOV_Point<double> place = object->GetPosition();
        // A width of 1.04 and a shift of 0.02 leave a gap of 0.02 on all four sides. The strokes
        // are then cut as well: 8 + 2 × 4 × 1.04 = 16.32.
        object->SetSize(1.04, 1.04);
        object->SetPosition(place.x - 0.02, place.y - 0.02);
      }
    });
  };
  const Edit enlarge = [](Repeats& t) {
    UndoScope step(t.workspace, 1);
    t.Page().GetRoot().ScaleBy(10, 10);
    step.Commit();
  };
  const auto copy = [](bool areFills) -> Edit {
    return [=](Repeats& t) {
      t.Change(areFills, [&](auto& all) {
        // The copies become the selection, so they move and the originals stay. Copied strokes
        // stand alone at first and bring the length to 16; the copied fills then come to lie with
        // them, and it remains 16.
        all.Select(t.Page().DuplicateObjects());
        all.Move(0, 3);
      });
    };
  };
  /// Each square's stroke gets another course, in inches from the square's corner.
  const auto redraw = [](const Polygon& line, bool isClosed) -> Edit {
    return [=](Repeats& t) {
      t.Change(kStrokes, [&](auto& all) {
        for (JOV_VektObject* object : all.GetObjects()) {
          const JOV_Rect<double> box = object->GetBounds();
          Polygon course;
          for (const auto& point : line)
            course.push_back(JOV_Point{box.left, box.top} + point * kDocumentUnitsPerInch);
          object->GetOwnPaths().Clear();
          AddPolygon(object->GetOwnPaths(), course, isClosed);
        }
      });
    };
  };
  const Edit weldTabs = [](Repeats& t) {
    for (const double x : {1, 4}) {
      t.Selection().Clear();
      t.Page().GetRoot().VisitLeaves([&](JOV_VektObject& leaf) {
        if (leaf.HasFill() && leaf.GetPosition().x == x) t.Selection().Add(&leaf);
      });
      UndoScope step(t.workspace, 1);
      // The tab reaches from 0.8 to 1.4 inches and sticks out by 0.4. An outline grows by twice
      // that to 4.8, which makes 9.6 for two.
      JOV_VektObject* tab = t.AddBox(x + 0.8, 1.3, 0.6, 0.4);
      tab->SetFillType(FillType::kColor);
      t.Selection().Add(tab);
      ASSERT_TRUE(t.Run('mNun'));
      step.Commit();
    }
  };
  const auto offset = [](bool withFills, double inches) -> Edit {
    return [=](Repeats& t) {
      t.Select(kStrokes);
      // Offset together by 0.1, squares and strokes have sides of 1.2 and are cut once, 9.6.
      // Strokes offset alone by another 0.01 have sides of 1.22 and add 9.76.
      if (withFills) t.Page().SelectAll();
      ASSERT_TRUE(RunOnSelection(t.workspace, 1, [=](Sources sources, const Cancel& cancel) {
        return JOV_VektObjectUtilsOffset::Run(
            sources, {.fDistance = inches * kDocumentUnitsPerInch}, cancel);
      }));
    };
  };
  const Edit showAll = [](Repeats& t) {
    t.Page().ShowAll(true);
    // The page is changed directly and not by a command, so the workspace has to be told.
    t.workspace.MarkChanged(Workspace::kObjects);
  };
  const auto send = [](bool areFills) -> Edit {
    return [=](Repeats& t) {
      UndoScope step(t.workspace, 1);
      // The second send uses the page that the first one appended. Strokes sent ahead are cut
      // there alone, 16 in all; once the fills follow, each pair is together again and 8 remain.
      if (t.Data().GetPageCount() == 1) t.Data().AppendNewPage();
      JOV_VektPage& first = *t.Data().GetPage(0);
      t.Data().SetCurrentPage(&first);
      t.Select(areFills);
      CopyToPage(first, *t.Data().GetPage(1), false);
      step.Commit();
    };
  };
  // The edits of a case build on each other. In the first, strokes moved by 0.02 still count as
  // repeats, 8; at 0.52 they stand alone, 16; once the fills follow by 0.5 the gap is 0.02 again,
  // and so is the 8.
  const struct {
    const char* name;
    std::vector<Edit> edits;
    // For the bulge, a stroke loses 0.2 of a side and gains two slants of hypot(0.2, 0.1); two
    // strokes and the squares' 8 give 16 - 0.4 + 4 slants. A stroke made a shape has an outer and
    // an inner edge, whose lengths add up to 8 whatever its width, hence 24 with the squares.
    std::vector<double> sides;  // cut after each
  } cases[] = {
      {"moved", {move(kStrokes, 0.02), move(kStrokes, 0.5), move(kFills, 0.5)}, {8, 16, 8}},
      {"pulled longer", {resize(kStrokes, 1.02, 1), resize(kStrokes, 1.2, 1)}, {8, 16.8}},
      {"set around the edge", {surround}, {16.32}},
      {"enlarged with all", {enlarge}, {80}},
      {"welded to tabs", {weldTabs}, {9.6}},
      {"with a bulge",
       {redraw({{0, 0}, {1, 0}, {1, 0.4}, {1.2, 0.5}, {1, 0.6}, {1, 1}, {0, 1}}, true)},
       {16 - 0.4 + 4 * std::hypot(0.2, 0.1)}},
      {"with a dent",
       {redraw({{0, 0}, {0.45, 0}, {0.5, 0.2}, {0.55, 0}, {1, 0}, {1, 1}, {0, 1}}, true)},
       {16 - 0.2 + 4 * std::hypot(0.05, 0.2)}},
      {"offset", {offset(true, 0.1), offset(false, 0.01)}, {9.6, 9.6 + 9.76}},
      {"open and offset",
       {redraw({{0, 0}, {1, 0}, {1, 1}, {0, 1}}, false), offset(true, 0.1)},
       {8, 9.6}},
      {"made a shape", {run(kStrokes, 'mN2p')}, {24}},
      {"made a shape alone", {run(kFills, 'mObh'), run(kStrokes, 'mN2p')}, {8, 16}},
      {"copied", {copy(kStrokes), copy(kFills)}, {16, 16}},
      {"hidden", {run(kFills, 'mObh'), showAll}, {8, 8}},
      {"deleted", {run(kFills, 'cut ')}, {8}},
      {"cut and pasted", {run(kFills, 'cut '), run(kFills, 'mPst')}, {8, 8}},
      {"sent to another page", {send(kStrokes), send(kFills)}, {16, 8}},
      {"type of the fill", {set(kFills, CutDrawType::kPrintCutPrint)}, {0}},
      {"type of the stroke",
       {set(kStrokes, CutDrawType::kPrintCutPrint), run(kFills, 'cut ')},
       {8, 0}},
  };
  for (const auto& [name, edits, sides] : cases) {
    SCOPED_TRACE(name);
    Repeats test;
    for (size_t i = 0; i < edits.size(); ++i) {
      edits[i](test);
      EXPECT_NEAR(Repeats::GetSides(test.Data()), sides[i], 1e-6) << i;

      const JOV_Path file = MakeTestFolder() + "/saved.mlu5";
      // Written after each edit and not just at the end, as the file has to carry what is known of
      // the repeats in each state.
      ASSERT_TRUE(JOV_VektDravoWriter().Write(file, test.Data()));
      JOV_VektData read;
      ASSERT_TRUE(JOV_VektDravoReader().Read(file, read));
      EXPECT_NEAR(Repeats::GetSides(read), sides[i], 1e-6) << i;
    }
    while (test.Undo()) {
    }
    // Shows what may still be hidden, so the final length doesn't depend on whether hiding is a
    // step that undo takes back.
    showAll(test);
    EXPECT_NEAR(Repeats::GetSides(test.Data()), 8, 1e-6);
  }
}

TEST(RepeatsTest, HaveStonesOfTheirOwn) {
  Repeats test;
  std::vector<double> sides;
  for (const bool areFills : {kStrokes, kFills}) {
    test.Change(areFills, [](auto& all) {
      const JOV_VektRhinestoneSettings stones;
      for (JOV_VektObject* object : all.GetObjects()) object->SetRhinestoneSettings(&stones);
    });
    sides.push_back(Repeats::GetSides(test.Data()));
  }
  EXPECT_GT(sides[0], 8.1);
  // With stones on the strokes, the squares' 8 inches are cut beside them. With stones on the
  // fills too, those 8 go and nothing is added, so the stones of a pair are cut once.
  EXPECT_NEAR(sides[1], sides[0] - 8, 1e-6);
}

TEST(RepeatsTest, MayLieBesideTheirEdgesInADesignOfAnySize) {
  Repeats test(0.008);
  test.Change(kStrokes, [](auto& all) {
    all.Set(&JOV_VektObject::SetFillType, FillType::kColor);
    all.Set(&JOV_VektObject::SetFillColor, JOV_Color(JOV_Color::kRed));
  });
  // Expected before the first enlargement and after one and two. The gap of 0.008 inches grows to
  // 0.8 meanwhile, so a fixed distance could not tell the repeats.
  for (const double sides : {8., 80., 800.}) {
    EXPECT_NEAR(Repeats::GetSides(test.Data()), sides, 1e-6);
    UndoScope step(test.workspace, 1);
    test.Page().GetRoot().ScaleBy(10, 10);
    step.Commit();
  }
}

TEST(RepeatsTest, AreKnownInSavedProjects) {
  Repeats test;
  const JOV_VektCutMaterialPreset vinyl("Vinyl", 5, 80, kCutTool);
  test.Page().GetRoot().SetCutMaterialPreset(&vinyl);
  const JOV_Path file = MakeTestFolder() + "/saved.mlu5";
  ASSERT_TRUE(JOV_VektDravoWriter().Write(file, test.Data()));
  const std::string now = file.ReadFile().value();
  // Earlier files have no such attribute.
  const std::string before = std::regex_replace(now, std::regex(" type_alone=\"[a-z_]*\""), "");
  // Makes sure that the attribute was there to remove; otherwise both rounds would read the same
  // text.
  ASSERT_NE(now, before);
  for (const std::string& text : {now, before}) {
    JOV_VektData read;
    ASSERT_TRUE(JOV_VektDravoReader().ReadMemory(text, {}, read));
    JOV_UndoManager_Vekt history(read);
    EXPECT_NEAR(Repeats::GetSides(read), 8, 1e-6);
    // Child 0 is deleted twice, which takes both fills, as they were added first.
    for (int i = 0; i < 2; ++i)
      read.GetPage(0)->DeleteObject(read.GetPage(0)->GetRoot().GetChild(0));
    // The deletion went past the commands, so the history is told of it. The strokes, now alone,
    // have to bring the same 8 inches.
    history.SetDirty();
    EXPECT_NEAR(Repeats::GetSides(read), 8, 1e-6);
  }
}

}  // namespace
