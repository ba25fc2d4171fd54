// Every kind of object (kinds.h), alone and inside others, on every way out of the program. What is
// printed, pictured, previewed and written to a file looks as on the canvas, and a file that is
// read back is cut as the page is, within 0.1 mm.

#include <deque>
#include <set>

#include <gmock/gmock.h>

#include "cutting/ui/printing/page_printer.h"
#include "document/drawing/draw_flags.h"
#include "document/objects/artwork.h"
#include "document/output/cut_job_objects.h"
#include "document/output/cut_once.h"
#include "document/output/output_tree.h"
#include "document/output/printed_sheet.h"
#include "effects/kinds.h"
#include "formats/format_table.h"
#include "formats/object_renderer.h"
#include "graphics/gfx_context2d.h"
#include "workspace/canvas/page_previews.h"

namespace {

using namespace kinds;
using Rect = JOV_Rect<double>;

// At 24 dots an inch the page is 108 pixels square. At 96 document units an inch it is 432 units,
// so four units share a pixel.
constexpr double kSide = 4.5;  // inches, of the page
constexpr double kDotsPerInch = 24;

ObjectPointer WithType(ObjectPointer object, CutDrawType type) {
  return With(std::move(object), &Object::SetCutDrawType, type);
}

/// What only the ways out treat in a way of its own, each beside a shape that is as usual.
ObjectPointer OverThePage(ObjectPointer shape) {
  constexpr double kUnits = kSide * kDocumentUnitsPerInch;
  // A stroke would lie half outside the page. Without one the shape ends exactly at the page's
  // edge.
  shape->SetStrokeType(StrokeType::kNone);
  shape->GetOwnPaths().Clear();
  shape->GetOwnPaths().AddRect({0, 0, kUnits, kUnits});
  return shape;
}

// The sets of exceptions in the tests find a kind by its exact name, so an entry renamed here has
// to be renamed there, too.
const Kind kOfWaysOut[] = {
    {"only cut",
     [] { return Gather(Shape(), WithType(Box(1.4, 2, 0.9), CutDrawType::kPrintCutCut)); }},
    {"only printed",
     [] { return Gather(Shape(), WithType(Box(1.4, 2, 0.9), CutDrawType::kPrintCutPrint)); }},
    {"folded", [] { return Gather(Shape(), WithType(Box(1.4, 2, 0.9), CutDrawType::kScore)); }},
    {"pattern without a stroke",
     [] { return With(Patterned(), &Object::SetStrokeType, StrokeType::kNone); }},
    {"clip of two shapes",
     [] {
       // The frame is itself a group of two boxes, so a way out that took a single path from it
       // would lose part of what the clip shows.
       ObjectPointer frame = Gather(Box(1.2, 1.2, 1, kServes), Box(1.9, 1.9, 0.8, kServes));
       frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
       ObjectPointer group = Gather(Shape(), std::move(frame));
       group->SetClipType(Object::kClipPath);
       return group;
     }},
    {"pattern over the whole page", [] { return OverThePage(Patterned()); }},
    {"white card",
     [] {
       // White on white paper, the card can't be told from nothing in a picture. What counts is
       // that the shape on top of it stays visible and that the cut keeps its facts.
       ObjectPointer card = OverThePage(Filled());
       card->SetFillColor(JOV_Color::kWhite);
       return Gather(std::move(card), Shape());
     }},
    {"bare outline", [] { return With(Filled(), &Object::SetFillType, FillType::kNone); }},
    {"dashes without a stroke",
     [] { return With(Dashed(), &Object::SetStrokeType, StrokeType::kNone); }},
};

// The wrapper takes over the object and returns what goes on the page. The name is half of the key
// by which exceptions are found.
struct Surrounding {
  const char* name;
  ObjectPointer (*wrap)(ObjectPointer);
};
const Surrounding kSurroundings[] = {
    {"alone", [](ObjectPointer object) { return object; }},
    {"in a group", [](ObjectPointer object) { return Gather(std::move(object)); }},
    {"in a clipping group",
     [](ObjectPointer object) { return Clip(Object::kClipPath, std::move(object)); }},
    {"in a mask", [](ObjectPointer object) { return Clip(Object::kClipMask, std::move(object)); }},
};

/// What is seen on white paper.
class Look {
 public:
  // The paper is made white before anything is drawn, and the zoom of 24 / 96 = 0.25 lets callers
  // draw in document units. The flush has to come last, since the comparison reads the pixels
  // straight from memory.
  explicit Look(const std::function<void(JOV_GfxContext2d&)>& draw) {
    constexpr double kZoom = kDotsPerInch / kDocumentUnitsPerInch;
    m_Context.Create(kPixels, kPixels);
    m_Context.EraseColor(JOV_Color::kWhite);
    m_Context.Zoom(kZoom, kZoom);
    m_Context.SetZoomFactor(kZoom);
    draw(m_Context);
    m_Context.Flush();
  }
  /// Every pixel is found again, there or beside it.
  bool IsLike(const Look& other) const { return LiesOn(other) && other.LiesOn(*this); }

 private:
  static constexpr int kPixels = int(kSide * kDotsPerInch), kNear = 1, kTolerance = 70;

  // Looks one way only: a thin line that just the other picture has goes unnoticed, as white is
  // still found beside it. That is why IsLike asks in both directions. The outermost pixels are
  // skipped so that the search around a pixel stays within the bitmap, and two lost pixels are
  // forgiven.
  bool LiesOn(const Look& other) const {
    int lost = 0;
    for (int y = kNear; y < kPixels - kNear; ++y)
      for (int x = kNear; x < kPixels - kNear; ++x) lost += !other.HasNear(x, y, At(x, y));
    return lost <= 2;
  }
  const uint8_t* At(int x, int y) const {
    return m_Context.GetData() + y * m_Context.GetStride() + x * 4;
  }
  // Compares the three colour bytes and leaves out the fourth. Each may differ by up to 69 of 255,
  // which forgives edges that are smoothed a little differently.
  bool HasNear(int x, int y, const uint8_t* pixel) const {
    for (int row = y - kNear; row <= y + kNear; ++row)
      for (int column = x - kNear; column <= x + kNear; ++column)
        if (std::equal(pixel, pixel + 3, At(column, row),
                       [](int a, int b) { return std::abs(a - b) < kTolerance; }))
          return true;
    return false;
  }
  mutable JOV_GfxContext2d m_Context;
};

Look Draw(const Object& tree) {
  return Look([&](JOV_GfxContext2d& context) { tree.Draw(context, kDrawFill | kDrawStroke); });
}

// Two drawings count as cut alike if the total length and the outer box agree. The order,
// direction and division of the paths play no part.
struct CutFacts {
  double length = 0;
  Rect box;

  // Takes the objects through the steps of a cut job: collect, set up, filter, split into paths or
  // stabs, then drop what would be cut twice. Measuring the plain outlines instead would count
  // shared lines double.
  explicit CutFacts(Object& root) {
    JOV_VektCutJobObjects objects;
    objects.AddCuttableObjects(root);
    objects.SetUp({.bClipToArea = false});
    const std::vector<Object*> output = objects.FilterObjects(objects.kSkipImages);
    // The lines hold pointers to these copies. A deque leaves its elements in place as it grows at
    // the end, where a vector would move them and leave the pointers dangling.
    std::deque<JOV_VektPath> paths;
    std::vector<CutLine> lines;
    for (const Object* object : output)
      object->VisitOutputPaths([&](const JOV_VektPath& cut) {
        VisitPathOrStabs(cut, [&](const JOV_VektPath& path) {
          lines.push_back(
              {&paths.emplace_back(path), size_t(object->GetAppearance().GetLineType().work)});
        });
      });
    // Without a value the path counts whole. With one, just the stretches in the list count, and
    // an empty list adds nothing.
    const auto rests = CutOnce(lines);
    for (size_t i = 0; i < lines.size(); ++i)
      if (!rests[i])
        Add(*lines[i].pPath);
      else
        for (const CutStretch& stretch : *rests[i]) Add(stretch.path);
  }
  void Add(const JOV_VektPath& path) {
    length += path.GetLength();
    box = Unite(box, path.GetCurveBounds());
  }
  bool IsLike(const CutFacts& other) const {
    // A tenth of a millimetre is about 0.38 units. The length has more room, one unit and one
    // percent: a cut of 400 units may come back 5 longer or shorter.
    constexpr double kTenth = 0.1 * kDocumentUnitsPerInch / 25.4;
    const auto near = [](double a, double b) { return std::abs(a - b) <= kTenth; };
    return std::abs(length - other.length) <= 1 + length / 100 && near(box.left, other.box.left) &&
           near(box.top, other.box.top) && near(box.right, other.box.right) &&
           near(box.bottom, other.box.bottom);
  }
};

/// By the names of kinds, of surroundings, or of both.
using Exceptions = std::set<std::string>;

class WaysOut : public testing::Test, public TestWorkspace {
 protected:
  // With the lines for cutting, drawing and scoring switched off, the previews can be held against
  // the printed sheet.
  WaysOut() {
    JOV_VektAppSettings& settings = workspace.GetSettings();
    settings.show_preview_cut = settings.show_preview_draw = settings.show_preview_score = false;
    Data().SetMatSize(kSide, kSide);
  }

  // Builds a fresh page for each pair of kind and surrounding and hands over both names. Kinds
  // whose picked is zero or more are passed over.
  template <class Visit>
  void VisitAll(Visit&& visit) {
    const auto visitKind = [&](const Kind& kind) {
      if (kind.picked >= 0) return;
      for (const Surrounding& surrounding : kSurroundings) {
        // The page holds one object at a time. It is made anew for each surrounding, because the
        // wrapper takes it over and the page keeps it.
        Page().GetRoot().DeleteAllChildren();
        Page().AddObject(surrounding.wrap(kind.make()));
        // So that a line that is lost or too many is seen.
        Page().GetRoot().VisitLeaves([](Object& leaf) {
          if (leaf.GetAppearance().strokeType == StrokeType::kColor && !IsInClipFrame(leaf))
            leaf.SetStrokeColor(JOV_Color::kRed);
          // Leaves without a stroke get the width, too. Should a way out draw their line by
          // mistake, it is 6 * 0.25 = 1.5 pixels wide and can't hide within the tolerance of one
          // pixel.
          leaf.SetStrokeWidth(6);
        });
        visit(std::string(kind.name), std::string(surrounding.name));
      }
    };
    for (const Kind& kind : kAll) visitKind(kind);
    for (const Kind& kind : kOfWaysOut) visitKind(kind);
  }
  static bool Excepts(const Exceptions& exceptions, const std::string& kind,
                      const std::string& where) {
    return exceptions.contains(kind) || exceptions.contains(where) ||
           exceptions.contains(kind + ' ' + where);
  }
};

// The printed sheet is the measure, and the preview, the exported picture and the canvas are each
// held against it.
TEST_F(WaysOut, PaperPicturesAndPreviewsShowTheSame) {
  // The canvas shows lines that are only cut, folds, the lines of texts and what will be welded.
  const Exceptions ofCanvas{"only cut", "folded", "text on a path", "welded group"};
  VisitAll([&](const std::string& kind, const std::string& where) {
    const Look sheet([&](JOV_GfxContext2d& context) {
      // Undoes the turn and the shift by which the page lies on the sheet. For a quarter turn m12
      // is 1 or -1, so the angle is its reverse; for an upright page it is 0.
      const Matrix3x3 toSheet = GetPageToSheet(Data());
      context.Rotate(-90 * toSheet.m12);
      context.Translate(-toSheet.m31, -toSheet.m32);
      JOV_VektDevicePrinter(Page(), {}, {}).PrintPage(context);
    });
    const Look preview(
        [&](JOV_GfxContext2d& context) { MakePrintPreview(workspace, false).draw(context); });
    const Look picture([&](JOV_GfxContext2d& context) {
      JOV_VektExportOptions options{.fPageWidth = kSide, .fPageHeight = kSide};
      options.picture.resolution = kDotsPerInch;
      JOV_GfxContext2d pixels;
      JOV_VektObjectRenderer(Page().GetRoot(), options).Render(pixels);
      // The context is already zoomed to 0.25 and the rendered picture has 24 dots an inch.
      // Zooming by 96 / 24 = 4 puts one of its pixels on one of the context's.
      context.Zoom(kDocumentUnitsPerInch / kDotsPerInch, kDocumentUnitsPerInch / kDotsPerInch);
      pixels.BlitTo(context, 0, 0);
    });
    EXPECT_TRUE(sheet.IsLike(preview)) << "preview | " << kind << " | " << where;
    EXPECT_TRUE(sheet.IsLike(picture)) << "PNG | " << kind << " | " << where;
    // An exception has to look different. One that comes to look the same fails as well, so the
    // set can't go stale.
    EXPECT_EQ(sheet.IsLike(Draw(Page().GetRoot())), !Excepts(ofCanvas, kind, where))
        << "canvas | " << kind << " | " << where;
  });
}

struct Format {
  const char* ending;
  double top;  // of the page, in inches, where it is read back
};

TEST_F(WaysOut, FilesThatAreReadBackAreCutAndLookTheSame) {
  const Format formats[] = {{"svg", 0}, {"pdf", -kSide}, {"eps", 0}};
  // No format knows holes: they go out as stabs, and the canvas marks them by crosses.
  const Exceptions ofLook{"pierce", "dashed pierce"};
  VisitAll([&](const std::string& kind, const std::string& where) {
    const CutFacts before(Page().GetRoot());
    // The files are compared with the output tree after welding, not with the page, as the page
    // still shows the shapes before they are welded.
    const ObjectPointer tree = MakeOutputTree(Page().GetRoot(), 0);
    WeldMarked(*tree);
    const Look shown = Draw(*tree);
    for (const Format& format : formats) {
      const FileFormat& row = *FindExportFormat(JOV_Path(std::string("a.") + format.ending));
      const auto bytes = row.makeExporter()->ExportToMemory(
          Page().GetRoot(), {.fPageWidth = kSide, .fPageHeight = kSide});
      // Leaves just this call of the lambda, so the other kinds and surroundings are still tried.
      ASSERT_TRUE(bytes);
      const ImportResult back =
          row.makeImporter()->ImportBuffer(*bytes, {.flags = kKeepCoordinates});
      // Stands in where nothing was read, so that the comparisons fail with their message instead
      // of a null pointer being followed.
      JOV_VektObjectGroupFolder none;
      Object& object = back.object ? *back.object : none;
      // A PDF comes back with the top of the page at -432 units and is moved down by as much. The
      // other two stay where they are.
      object.TransformPaths(Matrix3x3::Translation(0, -format.top * kDocumentUnitsPerInch));
      const CutFacts found(object);
      EXPECT_TRUE(before.IsLike(found)) << format.ending << " cut | " << kind << " | " << where
                                        << " | " << before.length << " has become " << found.length;
      EXPECT_EQ(shown.IsLike(Draw(object)), !Excepts(ofLook, kind, where))
          << format.ending << " look | " << kind << " | " << where;
    }
  });
}

}  // namespace
