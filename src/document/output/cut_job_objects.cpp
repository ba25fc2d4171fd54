/*
 * Works out what a job cuts in place of the objects in the document. Sources are gathered first;
 * SetUp then derives the output from them by clipping to frames, welding, dashing and cropping, in
 * this order. The steps share m_Replacements: most look up what stands for an object at that
 * moment and replace that, and null takes it out of the job. GetSource and GetSources lead from an
 * output back to the document, and VisitCut passes the paths of chosen objects through CutOnce
 * before it hands them on.
 */
#include "document/output/cut_job_objects.h"

#include <algorithm>
#include <numeric>
#include <tuple>

#include "document/drawing/painting.h"
#include "document/objects/dash_object.h"
#include "document/objects/seen.h"
#include "document/objects/shown_name.h"
#include "document/operations/crop.h"
#include "document/operations/results.h"
#include "document/operations/shape_clipper.h"
#include "document/output/cut_once.h"
#include "document/paths/path_interior.h"
#include "foundation/limits.h"
#include "geometry/lines.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Objects = std::vector<JOV_VektObject*>;

/// A union has the look of its topmost member, and with it a sheet and a pen.
bool HaveOneLook(const JOV_VektObject& first, const JOV_VektObject& second) {
  const auto getLook = [](const JOV_VektObject& object) {
    const JOV_VektAppearance& look = object.GetAppearance();
    return std::tie(look.fillType, look.fillColor, look.gradient, look.pattern, look.strokeType,
                    look.GetStrokeColor(), look.tool, look.materialPreset);
  };
  return getLook(first) == getLook(second);
}

// An object's outline in the clipper's form, with its area indexed for queries. The region is
// built from operand.area, so operand must stay declared before it.
struct Outline {
  explicit Outline(const JOV_VektObject& object)
      : operand(JOV_VektShapeClipper::ObjectToPolygons(object)), region(operand.area) {}

  ClipOperand operand;
  PolygonRegion region;
};

/// Shapes that only lie in each other's boxes don't, as a word in a ring.
bool DoTouch(const Outline& smaller, const Outline& larger) {
  constexpr double kTouching = 0.1;
  // Open lines enclose nothing, so the tests by containment and edges below would miss them. The
  // clipper intersects the two instead, with the smaller one's area grown by the distance that
  // counts as touching.
  if (!smaller.operand.lines.empty() || !larger.operand.lines.empty()) {
    using namespace JOV_VektShapeClipper;
    ClipOperand grown = smaller.operand;
    grown.area = polygons::Offset(grown.area, kTouching, {});
    return !CombineOperands(grown, larger.operand, kIntersection).IsEmpty();
  }
  // One point of each polygon is enough: if a polygon is partly inside, its edges cross the
  // other's, which isAtEdge finds.
  const auto liesIn = [](const Outline& inner, const Outline& outer) {
    return std::ranges::any_of(inner.operand.area, [&](const Polygon& polygon) {
      return outer.region.Contains(polygon[0]);
    });
  };
  const auto isAtEdge = [&](const PolygonRegion::Edge& edge) {
    const auto& [a, b] = edge;
    JOV_Point<double> crossing;
    return std::ranges::any_of(
        larger.region.GetEdgesNear(Grown(BoxBetween(a, b), kTouching)), [&](const auto& other) {
          const auto& [c, d] = other;
          return GetSegmentDistance(a, b, c, d) < kTouching ||
                 IntersectSegments(crossing, a, b, c, d) == SegmentMeeting::kCrossing;
        });
  };
  // Containment is asked first, as it needs no pairs of edges. Then only those edges of the
  // smaller shape are tried that come near the larger one's box.
  return liesIn(smaller, larger) || liesIn(larger, smaller) ||
         std::ranges::any_of(
             smaller.region.GetEdgesNear(Grown(larger.region.GetBounds(), kTouching)), isAtEdge);
}

using GetOutline = std::function<const Outline&(const JOV_VektObject&)>;

/// Nothing of its outline lies outside the others, as it does in an opening of theirs.
bool IsCovered(const JOV_VektObject& shape, const Objects& shapes, const GetOutline& getOutline) {
  // The outline is sampled at most 2 units apart, and a sample within 0.5 of another shape's edge
  // counts as covered, so that shapes with a common edge don't fail by rounding.
  constexpr double kStep = 2, kBeside = 0.5;
  std::vector<const PolygonRegion*> others;
  for (const JOV_VektObject* other : shapes)
    if (other != &shape && other->GetOutputBounds().Touches(shape.GetOutputBounds()))
      others.push_back(&getOutline(*other).region);
  const auto isCovered = [&others](JOV_Point<double> point) {
    return std::ranges::any_of(others, [point](const PolygonRegion* region) {
      const auto isBeside = [point](const PolygonRegion::Edge& edge) {
        return GetPointSegmentDistance(point, edge.start, edge.end) < kBeside;
      };
      return region->Contains(point) ||
             std::ranges::any_of(region->GetEdgesNear(Grown(BoxBetween(point, point), kBeside)),
                                 isBeside);
    });
  };
  for (const JOV_VektPath* path : GetOperandPaths(shape)) {
    const Polygon line = PathToPolyline(*path);
    for (size_t i = 1; i < line.size(); ++i) {
      // A line of 5 units gets 3 samples, at 0, 1/3 and 2/3; its end is the first sample of the
      // next line.
      const int steps = int(GetPointDistance(line[i - 1], line[i]) / kStep) + 1;
      for (int step = 0; step < steps; ++step)
        if (!isCovered(Interpolate(line[i - 1], line[i], double(step) / steps))) return false;
    }
  }
  return true;
}

/// Something lies wholly in another shape, so that nothing of it is left in their union.
bool HasHidden(const Objects& shapes, const GetOutline& getOutline) {
  std::vector<const JOV_VektPath*> paths;
  std::vector<size_t> owners;
  std::vector<bool> isSeen;
  for (const JOV_VektObject* shape : shapes) {
    const std::vector<const JOV_VektPath*> own = GetOperandPaths(*shape);
    // Must come before GetPlace is read below.
    if (!own.empty()) own[0]->GetList()->ClassifyPaths();
    paths.insert(paths.end(), own.begin(), own.end());
    // The size of isSeen is still the index of this shape, as its own entry is added afterwards.
    owners.insert(owners.end(), own.size(), isSeen.size());
    // A shape without paths has nothing to hide, so it counts as seen.
    isSeen.push_back(own.empty());
  }
  const std::vector<std::vector<size_t>> outers = FindOuterPaths(paths, 1);
  // A path that isn't an opening shows its shape if nothing surrounds it, or if what does so first
  // is itself an opening, as with a dot in the hole of a ring.
  for (size_t i = 0; i < paths.size(); ++i)
    if (paths[i]->GetPlace() != JOV_VektPath::kInner &&
        (outers[i].empty() || paths[outers[i][0]]->GetPlace() == JOV_VektPath::kInner))
      isSeen[owners[i]] = true;
  for (size_t i = 0; i < shapes.size(); ++i)
    if (!isSeen[i] && IsCovered(*shapes[i], shapes, getOutline)) return true;
  return false;
}

/// As the clipper flattens it, so that only what that removes makes a difference.
double GetFlatLength(const JOV_VektObject& leaf) {
  double length = 0;
  leaf.VisitOutputPaths([&length](const JOV_VektPath& path) {
    const Polygon line = PathToPolyline(path);
    for (size_t i = 1; i < line.size(); ++i) length += GetPointDistance(line[i - 1], line[i]);
  });
  return length;
}

/// Many fonts build a letter of strokes that overlap. Null when there is no such seam.
ObjectPointer WeldAlone(const JOV_VektObject& leaf, const JOV_VektClipSettings& settings) {
  // Only under the winding rule do overlapping strokes fill as one; under another the overlap may
  // be a hole that is meant to be there.
  if (leaf.GetAppearance().fillRule != ObjectFillRule::kWinding || leaf.GetAttachment())
    return nullptr;
  ObjectPointer united = MakePlainCopy(leaf);
  // Without fitted curves at first, since these would change the length by themselves and blur the
  // comparison.
  JOV_VektShapeClipper::SimplifyObject(*united, {.bFitCurves = false});
  const double before = GetFlatLength(leaf), after = GetFlatLength(*united);
  // Removing a seam shortens the outline; less than 1 unit and a ten-thousandth of the length
  // counts as noise. An outline of 5,000 units has to lose at least 1.5. If nothing is left at
  // all, the leaf stays as it is.
  if (after == 0 || before - after < 1 + before / 10'000) return nullptr;
  if (settings.bFitCurves) JOV_VektShapeClipper::SimplifyObject(*united, settings);
  return united;
}

/// The sets of objects whose boxes touch, slits aside, and that belong together, directly or by way
/// of others; each from back to front.
template <class Test>
std::vector<Objects> FindClusters(const Objects& objects, Test&& belongTogether) {
  std::vector<JOV_Rect<double>> boxes;
  for (const JOV_VektObject* object : objects) boxes.push_back(object->GetOutputBounds());
  // Each object points towards the leader of its set and at first leads itself. Joining two sets
  // makes one leader point to the other.
  std::vector<size_t> leader(objects.size());
  std::iota(leader.begin(), leader.end(), 0);
  std::vector<size_t> fromLeft = leader, open;
  // Shortens the chain as it goes, so that later lookups take fewer steps.
  const auto findLeader = [&](size_t i) {
    while (leader[i] != i) i = leader[i] = leader[leader[i]];
    return i;
  };
  // A sweep from left to right, so that an object is compared only with those whose boxes reach as
  // far as its own.
  std::ranges::sort(fromLeft, {}, [&](size_t i) { return boxes[i].left; });
  for (const size_t next : fromLeft) {
    limits::Check(0);
    // Later boxes start no farther left than this one, so what ends before it by more than a slit
    // can't touch them either.
    std::erase_if(open, [&](size_t i) { return boxes[i].right + kWidestSlit < boxes[next].left; });
    for (const size_t i : open)
      if (boxes[i].Touches(Grown(boxes[next], kWidestSlit)) && findLeader(i) != findLeader(next) &&
          belongTogether(*objects[i], *objects[next]))
        leader[findLeader(i)] = findLeader(next);
    open.push_back(next);
  }
  // One set per object, most of them empty if much was joined: with 0 and 2 joined out of three,
  // the sets are {0, 2}, {1} and an empty one. Filling them by index keeps the order from back to
  // front, and callers must expect the empty ones.
  std::vector<Objects> clusters(objects.size());
  for (size_t i = 0; i < objects.size(); ++i) clusters[findLeader(i)].push_back(objects[i]);
  return clusters;
}

// The flags only take away: each one drops a kind of object, and an invisible object never passes.
bool Passes(const JOV_VektObject& object, unsigned flags) {
  const LineType line = object.GetAppearance().GetLineType();
  using Output = JOV_VektCutJobObjects;
  return object.IsVisible() &&
         !(flags & Output::kSkipImages && object.GetKind() == JOV_VektObject::kImage) &&
         !(flags & Output::kSkipCutOnly && !line.isPrinted && !line.isKey) &&
         !(flags & Output::kSkipPrintOnly && !line.IsCut());
}

}  // namespace

void JOV_VektCutJobObjects::Reset() { *this = JOV_VektCutJobObjects(); }

void JOV_VektCutJobObjects::AddCuttableObjects(JOV_VektObject& root) {
  VisitSeen(root, kCollectVisible | kWithPictures | kWithCutFrames, [this](const auto& seen) {
    if (seen.leaf.CanBeCut()) m_vSources.emplace_back(&seen.leaf, seen.area, seen.isFrameLine);
  });
}

void JOV_VektCutJobObjects::AddObjects(const Objects& leaves) {
  // Takes the leaves as they are, without asking whether they can be cut; that is up to the
  // caller.
  for (JOV_VektObject* leaf : leaves) m_vSources.emplace_back(leaf, ClipArea(), false);
}

void JOV_VektCutJobObjects::AddCuttableObjectsAndImages(JOV_VektObject& root) {
  AddCuttableObjects(root);
  root.CollectVisibleImages(m_vImages);
}

void JOV_VektCutJobObjects::SetUp(const SETTINGS& settings) {
  // Drops all that an earlier call derived but keeps the sources and pictures, so SetUp can be
  // called again with other settings.
  m_Replacements.Clear();
  m_mapSources.clear();
  m_mapWelds.clear();
  m_Hiding.clear();
  m_vOutput.clear();
  m_nUnwelded = 0;
  m_bCropped = false;
  ClipToFrames(settings);
  // A frame would swallow all that is seen in it.
  for (const bool bFrameLines : {true, false})
    if (settings.bWeld) Weld(bFrameLines, settings);
  // After welding, which is thus given continuous outlines, except for those at a clip's edge that
  // ClipToFrames has already turned into dashes.
  for (const Source& source : m_vSources) {
    limits::Check(0);
    if (settings.bDashes) m_Replacements.ReplaceByDashes(*source.object);
  }
  // Last of the changes, since what has to be cropped is the finished outline, welded and dashed.
  if (settings.bClipToArea) ClipToArea(settings.area);
  for (const auto& [object, seen, isFrameLine] : m_vSources) {
    JOV_VektObject* output = m_Replacements.ResolveOutputObject(*object);
    // Null means that the object is unseen or has gone into a weld. An output that several sources
    // lead to is listed once and belongs to the first of them.
    if (output && m_mapSources.emplace(output, object).second) m_vOutput.push_back(output);
  }
}

void JOV_VektCutJobObjects::ClipToFrames(const SETTINGS& settings) {
  for (const auto& [object, area, isFrameLine] : m_vSources) {
    if (area.IsEverywhere() || object->GetKind() == JOV_VektObject::kImage) continue;
    const ClipArea::Sight sight = area.Judge(object->GetOutputBounds());
    if (sight == ClipArea::kUnseen) m_Replacements.SetReplacement(*object, nullptr);
    if (sight != ClipArea::kAtTheEdge) continue;
    // The dashes first, so that they lie where they are seen.
    if (settings.bDashes) m_Replacements.ReplaceByDashes(*object);
    // From here on the dashes may stand for the object, so the part has to replace them and not
    // the object itself.
    const JOV_VektObject& whole = *m_Replacements.ResolveOutputObject(*object);
    // As in SeenLeaves::Add, no result leaves the whole in place.
    if (Rewritten part = MakeSeenPart(whole, area, true))
      m_Replacements.SetReplacement(whole, std::move(*part));
  }
}

// Joins marked objects that belong together. The topmost member's place is taken by the union and
// the others leave the output. Called once for frame lines and once for the rest, so the two never
// mix.
void JOV_VektCutJobObjects::Weld(bool bFrameLines, const SETTINGS& settings) {
  Objects marked;
  // From what is welded back to the object in the document. The tests below read the work from
  // there, and m_mapWelds and m_Hiding must name document objects, not replacements.
  std::unordered_map<const JOV_VektObject*, JOV_VektObject*> sources;
  for (const auto& [object, area, isFrameLine] : m_vSources)
    if (isFrameLine == bFrameLines && object->GetKind() != JOV_VektObject::kImage &&
        object->GetAppearance().weld && !object->GetRhinestoneSettings())  // stones are holes
      // Of a pierced outline a clip leaves only holes, which can't be welded.
      if (JOV_VektObject* seen = m_Replacements.ResolveOutputObject(*object);
          seen && (seen == object || !object->GetPierceSettings()))
        sources[marked.emplace_back(seen)] = object;
  const JOV_VektClipSettings how{.bFitCurves = settings.bFitCurves,
                                 .fTolerance = settings.fTolerance};
  // An outline is costly and is needed for many pairs, so each is made once. The map must be one
  // whose elements stay put: DoTouch gets two references at a time, and making the second may
  // rehash.
  std::unordered_map<const JOV_VektObject*, Outline> outlines;
  const auto getOutline = [&outlines](const JOV_VektObject& object) -> const Outline& {
    return outlines.try_emplace(&object, object).first->second;
  };
  const auto belongTogether = [&](JOV_VektObject& first, JOV_VektObject& second) {
    // DoTouch grows the one with fewer nodes or walks its edges, which is less work. With equal
    // counts the pair still consists of both objects.
    const auto [smaller, larger] =
        std::ranges::minmax(first, second, {}, &JOV_VektObject::GetNodeCount);
    // From cheap to costly. Two of one look join as soon as their boxes meet, since the union
    // changes nothing in how they look; others must really touch, because all but the topmost lose
    // their look.
    return IsWeedingFrame(*sources[&first]) == IsWeedingFrame(*sources[&second]) &&
           AreWorkedAlike(*sources[&first], *sources[&second]) &&
           (!settings.shareASheet || settings.shareASheet(first, second)) &&
           (HaveOneLook(first, second) || DoTouch(getOutline(smaller), getOutline(larger)));
  };
  for (const Objects& cluster : FindClusters(marked, belongTogether)) {
    // Alone, an object is replaced only if it overlaps itself.
    if (cluster.size() == 1)
      if (ObjectPointer united = WeldAlone(*cluster[0], how))
        m_Replacements.SetReplacement(*cluster[0], std::move(united));
    if (cluster.size() < 2) continue;
    // Reversed, so that the topmost comes first.
    auto united =
        JOV_VektShapeClipper::UnionShapes(ObjectList(cluster.rbegin(), cluster.rend()), how);
    // The members stay in the output as they are and are counted as not welded.
    if (!united || united->GetPathList().GetPaths().empty()) {
      m_nUnwelded += cluster.size();
      continue;
    }
    if (HasHidden(cluster, getOutline)) m_Hiding.insert(sources[cluster.back()]);
    // The topmost member is set to null here as well and gets the union afterwards, so this loop
    // has to run first. Its source is the key under which GetSources finds all the members, itself
    // included.
    for (const JOV_VektObject* member : cluster) {
      m_Replacements.SetReplacement(*member, nullptr);
      m_mapWelds[sources[cluster.back()]].push_back(sources[member]);
    }
    // The union counts as selected if one member was, so that a job for the selection doesn't lose
    // it.
    m_Replacements.SetReplacement(*cluster.back(), std::move(united))
        ->SetSelected(std::ranges::any_of(cluster, &JOV_VektObject::IsSelected));
  }
}

void JOV_VektCutJobObjects::ClipToArea(const JOV_Rect<double>& area) {
  Objects present;
  for (const Source& source : m_vSources) {
    // Pictures have no outline that could stand for them.
    JOV_VektObject* output = m_Replacements.ResolveOutputObject(*source.object);
    if (output && output->GetKind() != JOV_VektObject::kImage) present.push_back(output);
  }
  // The area comes in inches, while the outlines are in document units.
  const JOV_Rect<double> rect = area * kDocumentUnitsPerInch;
  // Gets the area in inches, unlike CropToRect. What it returns is cropped, and the other objects
  // keep their outlines.
  const Objects outside = FlagOutsideArea(present, area);
  m_bCropped = !outside.empty();
  for (const JOV_VektObject* object : outside)
    m_Replacements.SetReplacement(*object, JOV_VektObjectUtilsCrop::CropToRect(
                                               *object, JOV_VektObjectUtilsCrop::kLines, rect));
}

Objects JOV_VektCutJobObjects::FilterObjects(unsigned flags) const {
  Objects passed;
  for (JOV_VektObject* object : m_vOutput)
    if (Passes(*object, flags)) passed.push_back(object);
  return passed;
}

Objects JOV_VektCutJobObjects::FilterObjectsWithImages(unsigned flags) const {
  // Pictures among the output are left out whatever the flags say, because those collected in
  // m_vImages are added at the end and would otherwise appear twice.
  Objects passed = FilterObjects(flags | kSkipImages);
  passed.insert(passed.end(), m_vImages.begin(), m_vImages.end());
  return passed;
}

JOV_VektObject* JOV_VektCutJobObjects::GetSource(JOV_VektObject* output) const {
  const auto found = m_mapSources.find(output);
  // What isn't an output, such as an object of the document itself, is its own source.
  return found != m_mapSources.end() ? found->second : output;
}

Objects JOV_VektCutJobObjects::GetSources(JOV_VektObject* output) const {
  JOV_VektObject* source = GetSource(output);
  // Welds are filed under the topmost member's source, which is also what GetSource gives for the
  // union. Without a weld the answer is that one source.
  const auto weld = m_mapWelds.find(source);
  return weld != m_mapWelds.end() ? weld->second : Objects{source};
}

void JOV_VektCutJobObjects::VisitCut(const Objects& objects, const VisitCutPath& visit) const {
  // Both lists have one entry per path, in the same order, so that an index into the lines also
  // finds the object that the path belongs to.
  std::vector<CutLine> lines;
  std::vector<JOV_VektObject*> owners;
  for (JOV_VektObject* object : objects) {
    const CutAction work = object->GetAppearance().GetLineType().work;
    const JOV_VektObjectDash* dashes = FindDashes(object);
    // The fields set here hold for all paths of the object; those that differ by path are filled
    // in below before the line is copied. Only a pen gets no run-on.
    CutLine line{.nWork = size_t(work), .dRunOn = work == CutAction::kDraw ? 0 : kLeastRunOn};
    if (dashes) line.dDensity = dashes->GetDensity();
    if (dashes && work == CutAction::kDraw) line.nPen = GetPenColor(*object).GetPacked();
    object->VisitOutputPaths([&](const JOV_VektPath& path) {
      // Points into the object, so the objects mustn't change before the visits below are done.
      line.pPath = &path;
      line.pGap = dashes ? dashes->FindGapAfter(path) : nullptr;
      line.nPlace = lines.size();
      lines.push_back(line);
      owners.push_back(object);
    });
  }
  // No entry for a line means that it is cut whole, as its own path. Otherwise only the listed
  // stretches are visited, and with an empty list nothing of the line is.
  const auto rests = CutOnce(lines);
  for (size_t i = 0; i < lines.size(); ++i)
    if (!rests[i])
      visit(*lines[i].pPath, *owners[i]);
    else
      for (const CutStretch& stretch : *rests[i]) visit(stretch.path, *owners[i]);
}
