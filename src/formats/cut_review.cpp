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
#include "geometry/box_tree.h"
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

/// A white area, perhaps with a white stroke.
bool IsWhite(const Object& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  return ShowsFill(shape) && look.fillType == FillType::kColor && IsPaperWhite(look.fillColor) &&
         !(ShowsStroke(shape) && !IsPaperWhite(look.GetStrokeColor()));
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

bool HasHoles(const Object* shape) { return shape->GetPathCount() > 1; }

class CutReview {
 public:
  CutReview(Object& artwork, const std::vector<Rect>& pages);
  unsigned Run();

 private:
  struct Shape {
    Object* object;
    size_t below;  // how many strokes, or of a white area how many of those that are seen
  };

  void Sort(Object& shape);
  void ReviewFaint();
  void ReviewUnseen();
  void ReviewWhitePages();
  bool IsSeen(const Shape& white);
  void NoteLines();
  void CutAsSeen();

  Object& m_Artwork;
  const std::vector<Rect>& m_vPages;
  unsigned m_nNotes = 0;
  std::vector<Rect> m_vSeen;  // all that isn't white, cut or not
  std::vector<Object*> m_vFills, m_vStrokes, m_vFaint, m_vBare, m_vWhitePages;
  std::vector<Shape> m_vUnseen, m_vWhite;
  std::optional<PolygonRegion> m_ColoredEdges;  // made when it is asked for
};

CutReview::CutReview(Object& artwork, const std::vector<Rect>& pages)
    : m_Artwork(artwork), m_vPages(pages) {
  m_Artwork.VisitLeaves([this](Object& shape) { Sort(shape); });
}

unsigned CutReview::Run() {
  ReviewFaint();
  ReviewUnseen();
  ReviewWhitePages();
  if (!(m_nNotes & kNoteUnseenCuts) &&
      !std::ranges::all_of(m_vWhite, [this](const Shape& white) { return IsSeen(white); }))
    m_nNotes |= kNoteUnseenCuts;
  CutRepeatsOnce(std::array{&m_Artwork});
  RecognizeRepeats(m_Artwork);  // of a drawing that was exported here
  // A white page stays printed when a line around it goes.
  for (Object* shape : m_vWhitePages) shape->SetTypeAlone({});
  NoteLines();
  CutAsSeen();
  return m_nNotes;
}

void CutReview::Sort(Object& shape) {
  const bool showsFill = ShowsFill(shape), showsStroke = ShowsStroke(shape);
  const bool isWhite = IsWhite(shape);
  if (shape.CanBeCut() && shape.GetAppearance().cutDrawType == CutDrawType::kCut) {
    if (GetOpacity(shape) > 0 && GetOpacity(shape) < 0.011 && !m_vPages.empty() &&
        !IsInClipFrame(shape))
      return m_vFaint.push_back(&shape);
    if (isWhite) m_vWhite.push_back({&shape, m_vSeen.size()});
    const bool isPage = (isWhite || !showsStroke) && FindPage(shape, m_vPages);
    if (isPage && !shape.HasFill() && !shape.HasStroke()) {
      m_vBare.push_back(&shape);
    } else if (isPage && isWhite && (m_vSeen.size() == m_vStrokes.size() || HasHoles(&shape))) {
      // Tracing programs fill the gaps between areas with strokes below them, and write white that
      // has holes for the areas after some of these.
      m_vWhitePages.push_back(&shape);
    } else if (showsFill) {
      m_vFills.push_back(&shape);
    } else if (showsStroke) {
      m_vStrokes.push_back(&shape);
    } else {
      m_vUnseen.push_back({&shape, m_vStrokes.size()});
    }
  }
  if ((shape.GetKind() == Object::kImage || ((showsFill || showsStroke) && !isWhite)) &&
      !IsInClipFrame(shape))
    m_vSeen.push_back(shape.GetBounds());
}

void CutReview::ReviewFaint() {
  if (m_vFaint.empty()) return;
  if (m_vSeen.empty() && m_vFills.empty()) {
    m_nNotes |= kNoteUnseenCuts;
    return;
  }
  // Many on each other are the layers of a shadow. Else they catch the pointer in charts and icons.
  constexpr double kSeen = 0.05;
  const BoxTree tree(m_vFaint.size(), [this](size_t i) { return m_vFaint[i]->GetBounds(); });
  const bool isShadow = std::ranges::any_of(m_vFaint, [&](const Object* shape) {
    const Point middle = shape->GetBounds().Center();
    const Rect spot = Grown(BoxBetween(middle, middle), kRounding);
    double opacity = 0;
    for (size_t i = 0; opacity < kSeen && (i = tree.FindEnclosing(spot, i)) != SIZE_MAX; ++i)
      opacity += limits::Step(1) ? GetOpacity(*m_vFaint[i]) : kSeen;
    return opacity >= kSeen;
  });
  if (!isShadow)
    m_vBare.insert(m_vBare.end(), m_vFaint.begin(), m_vFaint.end());
  else
    for (Object* shape : m_vFaint) shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
}

void CutReview::ReviewUnseen() {
  std::vector<Object*> boxes;
  for (const auto& [shape, next] : m_vUnseen)
    if (next < m_vStrokes.size() && limits::Step(1) && IsPartOf(*m_vStrokes[next], *shape))
      m_vBare.push_back(shape);
    else if (IsEdgeOf(*shape, shape->GetBounds()))
      boxes.push_back(shape);
    else
      m_nNotes |= kNoteUnseenCuts;
  TakeOut(m_vBare);
  if (!m_vSeen.empty() && AreArtboards(boxes, m_vPages))
    TakeOut(boxes);
  else if (!boxes.empty())
    m_nNotes |= kNoteUnseenCuts;
}

void CutReview::ReviewWhitePages() {
  if (std::ranges::any_of(m_vWhitePages, HasHoles)) {
    const auto kept =
        std::ranges::partition(m_vWhitePages, [edges = GetEdges(m_vFills)](const Object* shape) {
          return AreHolesFilled(*shape, edges);
        });
    m_vFills.insert(m_vFills.end(), kept.begin(), kept.end());
    m_vWhitePages.erase(kept.begin(), kept.end());
  }
  // It may be a card or label whose edge is wanted, and is when there is nothing else to cut. But
  // beyond its page, below pictures, that is the end of the white behind stickers.
  const bool isAlone = m_vFills.empty() && m_vStrokes.empty();
  for (Object* shape : m_vWhitePages) {
    const Rect& page = *FindPage(*shape, m_vPages);
    const bool isCard = isAlone && (IsEdgeOf(*shape, page) || m_vSeen.empty());
    m_nNotes |= isCard ? kNoteUnseenCuts : kNoteWhitePage;
    if (isCard) continue;
    shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
    if (!IsEdgeOf(*shape, page) && !HasHoles(shape))
      shape->TransformPaths(MapBox(shape->GetBounds(), page));
  }
}

/// White areas stand out from what is seen below them, so many boxes each. Else they are seen where
/// lines cross or follow their edge, or areas end there.
bool CutReview::IsSeen(const Shape& white) {
  const Object& shape = *white.object;
  if (shape.GetAppearance().cutDrawType != CutDrawType::kCut) return true;
  const Rect box = shape.GetBounds();
  const double slack = GetSlack(box);
  std::optional<PolygonRegion> area;
  const auto liesOn = [&](const Rect& other) {
    if (!box.Touches(other) || !HasHoles(&shape)) return box.Touches(other);
    if (!area) area = PolygonRegion(GetShownArea(shape));
    return area->Contains(other.Center()) || !area->GetEdgesNear(other).empty();
  };
  const auto isAtEdge = [&](const Object* stroke) {
    return box.Touches(stroke->GetBounds()) && !Grown(box, -slack).Contains(stroke->GetBounds());
  };
  if (!limits::Step(m_vSeen.size() / 64) ||
      std::any_of(m_vSeen.begin(), m_vSeen.begin() + white.below, liesOn) ||
      std::ranges::any_of(m_vStrokes, isAtEdge))
    return true;
  if (!m_ColoredEdges) {
    std::vector<Object*> colored;
    std::ranges::copy_if(m_vFills, std::back_inserter(colored),
                         [](const Object* fill) { return !IsWhite(*fill); });
    m_ColoredEdges = GetEdges(colored);
  }
  return std::ranges::all_of(shape.GetOwnPaths().GetPaths(), [&](const auto& path) {
    return RunsBeside(*path, *m_ColoredEdges, slack, slack / 4);
  });
}

void CutReview::NoteLines() {
  if (std::ranges::any_of(m_vStrokes, IsThickCut)) m_nNotes |= kNoteThickLines;
  const size_t bars = std::ranges::count_if(m_vFills, IsThinBar);
  constexpr size_t kBordersOfACell = 4;  // small icons have fewer bars
  if (bars >= kBordersOfACell && 2 * bars >= m_vFills.size()) m_nNotes |= kNoteThinBars;
}

void CutReview::CutAsSeen() {
  Polygons repeats;  // lines that are only printed, since what they show is cut already
  m_Artwork.VisitLeaves([&repeats](const Object& shape) {
    if (!shape.HasFill() && shape.GetAppearance().typeAlone)
      shape.VisitOutputPaths([&](const auto& path) { repeats.push_back(PathToPolyline(path)); });
  });
  const PolygonRegion lines(repeats);
  for (Object* shape : m_vFills) {
    if (ShowsStroke(*shape) || !limits::Step(1)) continue;
    if (!m_vPages.empty()) PartSeams(*shape, lines);
    UniteStrokes(*shape, lines);
  }
}

}  // namespace

unsigned ReviewCuts(Object& artwork, const std::vector<Rect>& pages) {
  return CutReview(artwork, pages).Run();
}

bool IsThickCut(const Object* stroke) {
  const JOV_VektAppearance& look = stroke->GetAppearance();
  return look.cutDrawType == CutDrawType::kCut &&
         look.strokeWidth > 2 / 25.4 * kDocumentUnitsPerInch;
}
