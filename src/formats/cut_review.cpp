#include "formats/cut_review.h"

#include <ranges>

#include "document/objects/artwork.h"
#include "document/operations/repeated_cuts.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "formats/import_result.h"
#include "formats/united_strokes.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Object = JOV_VektObject;
using Point = JOV_Point<double>;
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

bool IsWhite(const JOV_Color& color) {
  return std::min({color.fRed, color.fGreen, color.fBlue}) > 0.99;
}

/// A white area, perhaps with a white stroke.
bool IsWhite(const Object& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  return ShowsFill(shape) && look.fillType == FillType::kColor && IsWhite(look.fillColor) &&
         !(ShowsStroke(shape) && !IsWhite(look.GetStrokeColor()));
}

double GetSlack(const Rect& page) { return 0.01 * std::max(page.Width(), page.Height()); }

/// The shape ends at the edge of the page, whatever holes it has and however that edge is drawn.
/// One with round corners is a card or a label.
bool IsEdgeOf(const Object& shape, const Rect& page) {
  const double slack = GetSlack(page), wobble = slack / 5;
  if (!AreEdgesNear(shape.GetBounds(), page, slack)) return false;
  return std::ranges::any_of(shape.GetOwnPaths().GetPaths(), [&](const auto& path) {
    const Rect box = path->GetCurveBounds();
    return AreEdgesNear(box, page, slack) &&
           RunsBeside(*path, PolygonRegion({RectToPolygon(box)}), wobble, wobble);
  });
}

/// The page that ends where the shape does. Drawing tools on the web have their white reach a tenth
/// of the page beyond it on each side.
const Rect* FindPage(const Object& shape, const std::vector<Rect>& pages) {
  const auto page = std::ranges::find_if(pages, [&shape](const Rect& page) {
    const auto widen = [&page](Point corner) { return Interpolate(page.Center(), corner, 1.2); };
    return IsEdgeOf(shape, page) ||
           (IsWhite(shape) && IsEdgeOf(shape, BoxBetween(widen({page.left, page.top}),
                                                         widen({page.right, page.bottom}))));
  });
  return page == pages.end() ? nullptr : &*page;
}

/// Boxes that lie beside each other and make up a page.
bool AreArtboards(const std::vector<Object*>& boxes, const std::vector<Rect>& pages) {
  const Rect all = Object::GetBoundsOfObjects(boxes);
  double area = 0;
  for (const Object* box : boxes) area += box->GetBounds().Width() * box->GetBounds().Height();
  return area < 1.01 * all.Width() * all.Height() &&
         std::ranges::any_of(
             pages, [&](const Rect& page) { return AreEdgesNear(all, page, GetSlack(page)); });
}

/// Along the holes of a white page run edges of what is seen in them.
bool AreHolesFilled(const Object& page, const PolygonRegion& edges) {
  const double slack = GetSlack(page.GetBounds());
  return std::ranges::all_of(page.GetOwnPaths().GetPaths(), [&](const auto& path) {
    return AreEdgesNear(path->GetCurveBounds(), page.GetBounds(), slack) ||
           RunsBeside(*path, edges, slack, slack / 4);
  });
}

}  // namespace

unsigned ReviewCuts(Object& artwork, const std::vector<Rect>& pages) {
  unsigned notes = 0;
  std::vector<Object*> bare, unseenBoxes, white, fills, strokes;
  std::vector<std::pair<Rect, size_t>> whites;  // with how many others are seen below each
  std::vector<Rect> seen;
  artwork.VisitLeaves([&](Object& shape) {
    const bool showsFill = ShowsFill(shape), showsStroke = ShowsStroke(shape);
    const bool isWhite = IsWhite(shape);
    if (shape.CanBeCut() && shape.GetAppearance().cutDrawType == CutDrawType::kCut) {
      const bool isPage = (isWhite || !showsStroke) && FindPage(shape, pages);
      if (isPage && !shape.HasFill() && !shape.HasStroke()) {
        bare.push_back(&shape);
      } else if (isPage && isWhite && seen.size() == strokes.size()) {
        // Tracing programs fill the gaps between areas with strokes below them.
        white.push_back(&shape);
      } else if (showsFill) {
        fills.push_back(&shape);
        if (isWhite) whites.push_back({shape.GetBounds(), seen.size()});
      } else if (showsStroke) {
        strokes.push_back(&shape);
      } else if (IsEdgeOf(shape, shape.GetBounds())) {
        unseenBoxes.push_back(&shape);
      } else {
        notes |= kNoteUnseenCuts;
      }
    }
    if ((shape.GetKind() == Object::kImage || ((showsFill || showsStroke) && !isWhite)) &&
        !IsInClipFrame(shape))
      seen.push_back(shape.GetBounds());
  });
  TakeOut(bare);
  if (!seen.empty() && AreArtboards(unseenBoxes, pages))
    TakeOut(unseenBoxes);
  else if (!unseenBoxes.empty())
    notes |= kNoteUnseenCuts;
  const auto hasHoles = [](const Object* shape) { return shape->GetPathCount() > 1; };
  if (std::ranges::any_of(white, hasHoles)) {
    const auto kept = std::ranges::partition(
        white, [edges = GetEdges(fills)](Object* shape) { return AreHolesFilled(*shape, edges); });
    if (!kept.empty()) notes |= kNoteUnseenCuts;
    fills.insert(fills.end(), kept.begin(), kept.end());
    white.erase(kept.begin(), kept.end());
  }
  // It may be a card or label whose edge is wanted, and is when there is nothing else to cut. But
  // beyond its page, below pictures, that is the end of the white behind stickers.
  const bool isAlone = fills.empty() && strokes.empty();
  for (Object* shape : white) {
    const Rect& page = *FindPage(*shape, pages);
    const bool isCard = isAlone && (IsEdgeOf(*shape, page) || seen.empty());
    notes |= isCard ? kNoteUnseenCuts : kNoteWhitePage;
    if (isCard) continue;
    shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
    if (!IsEdgeOf(*shape, page)) shape->TransformPaths(MapBox(shape->GetBounds(), page));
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
