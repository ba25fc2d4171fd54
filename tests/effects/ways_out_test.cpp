// Every kind of object (kinds.h), alone and inside others, on every way out of the program. What is
// printed, pictured and previewed looks as on the canvas.

#include <set>

#include <gmock/gmock.h>

#include "cutting/ui/printing/page_printer.h"
#include "document/drawing/draw_flags.h"
#include "document/objects/artwork.h"
#include "document/output/printed_sheet.h"
#include "effects/kinds.h"
#include "formats/object_renderer.h"
#include "graphics/gfx_context2d.h"
#include "workspace/canvas/page_previews.h"

namespace {

using namespace kinds;
using Rect = JOV_Rect<double>;

constexpr double kSide = 4.5;  // inches, of the page
constexpr double kDotsPerInch = 24;

ObjectPointer WithType(ObjectPointer object, CutDrawType type) {
  return With(std::move(object), &Object::SetCutDrawType, type);
}

/// What only the ways out treat in a way of its own, each beside a shape that is as usual.
const Kind kOfWaysOut[] = {
    {"only cut",
     [] { return Gather(Shape(), WithType(Box(1.4, 2, 0.9), CutDrawType::kPrintCutCut)); }},
    {"only printed",
     [] { return Gather(Shape(), WithType(Box(1.4, 2, 0.9), CutDrawType::kPrintCutPrint)); }},
    {"folded", [] { return Gather(Shape(), WithType(Box(1.4, 2, 0.9), CutDrawType::kScore)); }},
    {"pattern without a stroke",
     [] { return With(Patterned(), &Object::SetStrokeType, StrokeType::kNone); }},
    {"bare outline", [] { return With(Filled(), &Object::SetFillType, FillType::kNone); }},
};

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

  bool LiesOn(const Look& other) const {
    int lost = 0;
    for (int y = kNear; y < kPixels - kNear; ++y)
      for (int x = kNear; x < kPixels - kNear; ++x) lost += !other.HasNear(x, y, At(x, y));
    return lost <= 2;
  }
  const uint8_t* At(int x, int y) const {
    return m_Context.GetData() + y * m_Context.GetStride() + x * 4;
  }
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

/// By the names of kinds, of surroundings, or of both.
using Exceptions = std::set<std::string>;

class WaysOut : public testing::Test, public TestWorkspace {
 protected:
  WaysOut() {
    JOV_VektAppSettings& settings = workspace.GetSettings();
    settings.show_preview_cut = settings.show_preview_draw = settings.show_preview_score = false;
    Data().SetMatSize(kSide, kSide);
  }

  template <class Visit>
  void VisitAll(Visit&& visit) {
    const auto visitKind = [&](const Kind& kind) {
      if (kind.picked >= 0) return;
      for (const Surrounding& surrounding : kSurroundings) {
        Page().GetRoot().DeleteAllChildren();
        Page().AddObject(surrounding.wrap(kind.make()));
        // So that a line that is lost or too many is seen.
        Page().GetRoot().VisitLeaves([](Object& leaf) {
          if (leaf.GetAppearance().strokeType == StrokeType::kColor && !IsInClipFrame(leaf))
            leaf.SetStrokeColor(JOV_Color::kRed);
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

TEST_F(WaysOut, PaperPicturesAndPreviewsShowTheSame) {
  // The canvas shows lines that are only cut, folds, the lines of texts and what will be welded.
  const Exceptions ofCanvas{"only cut", "folded", "text on a path", "welded group"};
  VisitAll([&](const std::string& kind, const std::string& where) {
    const Look sheet([&](JOV_GfxContext2d& context) {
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
      context.Zoom(kDocumentUnitsPerInch / kDotsPerInch, kDocumentUnitsPerInch / kDotsPerInch);
      pixels.BlitTo(context, 0, 0);
    });
    EXPECT_TRUE(sheet.IsLike(preview)) << "preview | " << kind << " | " << where;
    EXPECT_TRUE(sheet.IsLike(picture)) << "PNG | " << kind << " | " << where;
    EXPECT_EQ(sheet.IsLike(Draw(Page().GetRoot())), !Excepts(ofCanvas, kind, where))
        << "canvas | " << kind << " | " << where;
  });
}

}  // namespace
