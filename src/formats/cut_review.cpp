#include "formats/cut_review.h"

#include <ranges>

#include "document/objects/artwork.h"
#include "document/operations/repeated_cuts.h"
#include "document/paths/path_polygons.h"
#include "formats/import_result.h"
#include "formats/united_strokes.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Object = JOV_VektObject;
using Rect = JOV_Rect<double>;

bool ShowsFill(const Object& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  const auto isClear = [](const auto& stop) { return !(stop.fOpacity > 0); };
  return shape.HasFill() && look.fillAlpha > 0 &&
         !(look.gradient && std::ranges::all_of(look.gradient->GetStops(), isClear));
}

bool ShowsStroke(const Object& shape) {
  return shape.HasStroke() && shape.GetAppearance().strokeAlpha > 0;
}

/// Too thick to be taken for the line that the blade makes.
bool IsThickCut(const Object* stroke) {
  const JOV_VektAppearance& look = stroke->GetAppearance();
  return look.cutDrawType == CutDrawType::kCut &&
         look.strokeWidth > 2 / 25.4 * kDocumentUnitsPerInch;
}

bool IsWhite(const Object& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  const JOV_Color& color = look.fillColor;
  return look.fillType == FillType::kColor &&
         std::min({color.fRed, color.fGreen, color.fBlue}) > 0.99;
}

/// The shape has the edge of the page, once it is scaled.
bool IsEdgeOf(const Object& shape, const Rect& page, const Matrix3x3& scale = {}) {
  const auto place = [&scale](const auto& node) { return scale.Map(node.Position()); };
  return shape.GetPathCount() == 1 &&
         AreCornersOf(page,
                      std::views::transform(shape.GetOwnPaths().GetPaths()[0]->GetNodes(), place),
                      0.01 * std::max(page.Width(), page.Height()));
}

/// Drawing tools on the web have their white reach a tenth of the page beyond it on each side.
Matrix3x3 ScaleToPage(const Rect& page) {
  return Matrix3x3::Scale(1 / 1.2, 1 / 1.2).About(page.Center());
}

}  // namespace

unsigned ReviewCuts(Object& artwork, const std::vector<Rect>& pages) {
  unsigned notes = 0;
  std::vector<Object*> bare, white, fills, strokes;
  std::vector<std::pair<Rect, size_t>> whites;  // with how many others are seen below each
  std::vector<Rect> seen;
  artwork.VisitLeaves([&](Object& shape) {
    const bool showsFill = ShowsFill(shape), showsStroke = ShowsStroke(shape);
    const bool isWhite = showsFill && !showsStroke && IsWhite(shape);
    if (shape.CanBeCut() && shape.GetAppearance().cutDrawType == CutDrawType::kCut) {
      const bool isPage = !showsStroke && std::ranges::any_of(pages, [&](const Rect& page) {
        return IsEdgeOf(shape, page) || (isWhite && IsEdgeOf(shape, page, ScaleToPage(page)));
      });
      if (isPage && !shape.HasFill() && !shape.HasStroke()) {
        bare.push_back(&shape);
      } else if (isPage && isWhite && seen.empty()) {
        white.push_back(&shape);
      } else if (showsFill) {
        fills.push_back(&shape);
        if (isWhite) whites.push_back({shape.GetBounds(), seen.size()});
      } else if (showsStroke) {
        strokes.push_back(&shape);
      } else {
        notes |= kNoteUnseenCuts;
      }
    }
    if ((shape.GetKind() == Object::kImage || showsStroke || (showsFill && !isWhite)) &&
        !IsInClipFrame(shape))
      seen.push_back(shape.GetBounds());
  });
  TakeOut(bare);
  // It may be a card or label whose edge is wanted, and is when there is nothing else to cut. But
  // beyond its page, below pictures, that is the end of the white behind stickers.
  const bool isAlone = fills.empty() && strokes.empty();
  for (Object* shape : white) {
    const auto page = std::ranges::find_if(
        pages, [shape](const Rect& page) { return IsEdgeOf(*shape, page, ScaleToPage(page)); });
    const bool isCard = isAlone && (page == pages.end() || seen.empty());
    notes |= isCard ? kNoteUnseenCuts : kNoteWhitePage;
    if (isCard) continue;
    shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
    if (page != pages.end()) shape->TransformPaths(ScaleToPage(*page));
  }
  for (const auto& [box, below] : whites) {
    const auto touches = [&box](const Rect& other) { return box.Touches(other); };
    if (notes & kNoteUnseenCuts || !limits::Step(seen.size() / 64)) break;
    if (std::none_of(seen.begin(), seen.begin() + below, touches) &&
        std::ranges::none_of(strokes, touches, &Object::GetBounds))
      notes |= kNoteUnseenCuts;
  }
  CutRepeatsOnce(std::array{&artwork});
  RecognizeRepeats(artwork);  // of a drawing that was exported here
  // A white page stays printed when a line around it goes.
  for (Object* shape : white) shape->SetTypeAlone({});
  if (std::ranges::any_of(strokes, IsThickCut)) notes |= kNoteThickLines;
  Polygons repeats;  // lines that are only printed, since what they show is cut already
  artwork.VisitLeaves([&repeats](const Object& shape) {
    if (!shape.HasFill() && shape.GetAppearance().typeAlone)
      shape.VisitOutputPaths([&](const auto& path) { repeats.push_back(PathToPolyline(path)); });
  });
  const PolygonRegion lines(repeats);
  for (Object* shape : fills)
    if (!ShowsStroke(*shape) && limits::Step(1)) UniteStrokes(*shape, lines);
  return notes;
}
