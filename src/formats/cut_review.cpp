#include "formats/cut_review.h"

#include <ranges>

#include "document/objects/artwork.h"
#include "document/operations/repeated_cuts.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "formats/import_result.h"
#include "formats/seams.h"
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

/// The more visible one of fill and stroke.
double GetOpacity(const Object& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  return std::max(shape.HasFill() ? look.fillAlpha : 0, shape.HasStroke() ? look.strokeAlpha : 0);
}

/// What is traced has white that is a little grey. Cream is a colour.
bool IsWhite(const JOV_Color& color) {
  const auto [least, most] = std::minmax({color.fRed, color.fGreen, color.fBlue});
  return least > 0.97 && most - least < 0.017;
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

/// A line that is written as an area, as office programs do. Thin letters are no rectangles.
bool IsThinBar(const Object* fill) {
  const Rect box = fill->GetBounds();
  const auto [width, length] = std::minmax({box.Width(), box.Height()});
  return width < 0.4 / 25.4 * kDocumentUnitsPerInch && length > 5 * width && !ShowsStroke(*fill) &&
         IsEdgeOf(*fill, box);
}

/// Where a program may have put the white of a page.
Rect FindWhite(const Rect& box, const Rect& page) {
  const double slack = GetSlack(page);
  const Point offset = box.Center() - page.Center();
  // Tracing programs are a pixel off, which is much of a small picture.
  const Rect moved = page.Moved(offset.x, offset.y);
  if (AreEdgesNear(box, moved, slack / 10) && AreEdgesNear(box, page, 2 * slack)) return moved;
  // Drawing tools on the web have it reach a tenth of the page beyond that on each side.
  const auto widen = [&page](Point corner) { return Interpolate(page.Center(), corner, 1.2); };
  return BoxBetween(widen({page.left, page.top}), widen({page.right, page.bottom}));
}

/// The page that ends where the shape does.
const Rect* FindPage(const Object& shape, const std::vector<Rect>& pages) {
  const auto page = std::ranges::find_if(pages, [&shape](const Rect& page) {
    return IsEdgeOf(shape, page) ||
           (IsWhite(shape) && IsEdgeOf(shape, FindWhite(shape.GetBounds(), page)));
  });
  return page == pages.end() ? nullptr : &*page;
}

/// Offices on the web write a line twice: whole and without any paint, and then as it is seen,
/// which is without what an arrowhead hides.
bool IsPartOf(const Object& stroke, const Object& line) {
  const auto& lines = line.GetOwnPaths().GetPaths();
  if (lines.size() != 1 || lines[0]->IsClosed()) return false;
  const PolygonRegion region({PathToPolyline(*lines[0])});
  return std::ranges::all_of(stroke.GetOwnPaths().GetPaths(), [&](const auto& path) {
    return RunsBeside(*path, region, 2 * kRounding, kRounding);
  });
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

/// White areas stand out from what is seen below them, so many boxes each. Else they are seen where
/// lines cross or follow their edge, or areas end there.
bool AreSeen(const std::vector<std::pair<Object*, size_t>>& whites, const std::vector<Rect>& seen,
             const std::vector<Object*>& fills, const std::vector<Object*>& strokes) {
  std::optional<PolygonRegion> edges;
  return std::ranges::all_of(whites, [&](const auto& white) {
    const Object& shape = *white.first;
    if (shape.GetAppearance().cutDrawType != CutDrawType::kCut) return true;
    const Rect box = shape.GetBounds();
    const double slack = GetSlack(box);
    const auto touches = [&box](const Rect& other) { return box.Touches(other); };
    const auto isAtEdge = [&](const Object* stroke) {
      return touches(stroke->GetBounds()) && !Grown(box, -slack).Contains(stroke->GetBounds());
    };
    if (!limits::Step(seen.size() / 64) ||
        std::any_of(seen.begin(), seen.begin() + white.second, touches) ||
        std::ranges::any_of(strokes, isAtEdge))
      return true;
    if (!edges) {
      std::vector<Object*> colored;
      std::ranges::copy_if(fills, std::back_inserter(colored),
                           [](const Object* fill) { return !IsWhite(*fill); });
      edges = GetEdges(colored);
    }
    return std::ranges::all_of(shape.GetOwnPaths().GetPaths(), [&](const auto& path) {
      return RunsBeside(*path, *edges, slack, slack / 4);
    });
  });
}

}  // namespace

unsigned ReviewCuts(Object& artwork, const std::vector<Rect>& pages) {
  unsigned notes = 0;
  std::vector<Object*> bare, faint, unseenBoxes, white, fills, strokes;
  std::vector<std::pair<Object*, size_t>> unseen;  // with how many strokes are below each
  std::vector<std::pair<Object*, size_t>> whites;  // with how many others are seen below each
  std::vector<Rect> seen;
  double opacity = 0;  // of all that is faint, on each other
  artwork.VisitLeaves([&](Object& shape) {
    const bool showsFill = ShowsFill(shape), showsStroke = ShowsStroke(shape);
    const bool isWhite = IsWhite(shape);
    if (shape.CanBeCut() && shape.GetAppearance().cutDrawType == CutDrawType::kCut) {
      if (GetOpacity(shape) > 0 && GetOpacity(shape) < 0.011 && !pages.empty() &&
          !IsInClipFrame(shape)) {
        faint.push_back(&shape);
        opacity += GetOpacity(shape);
        return;
      }
      if (isWhite) whites.push_back({&shape, seen.size()});
      const bool isPage = (isWhite || !showsStroke) && FindPage(shape, pages);
      if (isPage && !shape.HasFill() && !shape.HasStroke()) {
        bare.push_back(&shape);
      } else if (isPage && isWhite && (seen.size() == strokes.size() || shape.GetPathCount() > 1)) {
        // Tracing programs fill the gaps between areas with strokes below them, and write white
        // that has holes for the areas after some of these.
        white.push_back(&shape);
      } else if (showsFill) {
        fills.push_back(&shape);
      } else if (showsStroke) {
        strokes.push_back(&shape);
      } else {
        unseen.push_back({&shape, strokes.size()});
      }
    }
    if ((shape.GetKind() == Object::kImage || ((showsFill || showsStroke) && !isWhite)) &&
        !IsInClipFrame(shape))
      seen.push_back(shape.GetBounds());
  });
  for (const auto& [shape, next] : unseen)
    if (next < strokes.size() && limits::Step(1) && IsPartOf(*strokes[next], *shape))
      bare.push_back(shape);
    else if (IsEdgeOf(*shape, shape->GetBounds()))
      unseenBoxes.push_back(shape);
    else
      notes |= kNoteUnseenCuts;
  if (seen.empty() && fills.empty()) {
    if (!faint.empty()) notes |= kNoteUnseenCuts;
  } else if (opacity < 0.05) {
    // What catches the pointer in charts and icons.
    bare.insert(bare.end(), faint.begin(), faint.end());
  } else {
    // The layers of a shadow.
    for (Object* shape : faint) shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
  }
  TakeOut(bare);
  if (!seen.empty() && AreArtboards(unseenBoxes, pages))
    TakeOut(unseenBoxes);
  else if (!unseenBoxes.empty())
    notes |= kNoteUnseenCuts;
  const auto hasHoles = [](const Object* shape) { return shape->GetPathCount() > 1; };
  if (std::ranges::any_of(white, hasHoles)) {
    const auto kept = std::ranges::partition(
        white, [edges = GetEdges(fills)](Object* shape) { return AreHolesFilled(*shape, edges); });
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
    if (!IsEdgeOf(*shape, page) && !hasHoles(shape))
      shape->TransformPaths(MapBox(shape->GetBounds(), page));
  }
  if (!(notes & kNoteUnseenCuts) && !AreSeen(whites, seen, fills, strokes))
    notes |= kNoteUnseenCuts;
  CutRepeatsOnce(std::array{&artwork});
  RecognizeRepeats(artwork);  // of a drawing that was exported here
  // A white page stays printed when a line around it goes.
  for (Object* shape : white) shape->SetTypeAlone({});
  if (std::ranges::any_of(strokes, IsThickCut)) notes |= kNoteThickLines;
  const size_t bars = std::ranges::count_if(fills, IsThinBar);
  constexpr size_t kBordersOfACell = 4;  // small icons have fewer bars
  if (bars >= kBordersOfACell && 2 * bars >= fills.size()) notes |= kNoteThinBars;
  Polygons repeats;  // lines that are only printed, since what they show is cut already
  artwork.VisitLeaves([&repeats](const Object& shape) {
    if (!shape.HasFill() && shape.GetAppearance().typeAlone)
      shape.VisitOutputPaths([&](const auto& path) { repeats.push_back(PathToPolyline(path)); });
  });
  const PolygonRegion lines(repeats);
  for (Object* shape : fills) {
    if (ShowsStroke(*shape) || !limits::Step(1)) continue;
    if (!pages.empty()) PartSeams(*shape, lines);
    UniteStrokes(*shape, lines);
  }
  return notes;
}

bool IsThickCut(const Object* stroke) {
  const JOV_VektAppearance& look = stroke->GetAppearance();
  return look.cutDrawType == CutDrawType::kCut &&
         look.strokeWidth > 2 / 25.4 * kDocumentUnitsPerInch;
}
