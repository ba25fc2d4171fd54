/*
 * Links open paths into longer ones at their ends, and takes paths apart again. JoinOpenPathEnds
 * sorts shapes by clip and way of cutting, and JoinShapes handles each such set: FindOriginals
 * marks doubled lines, MatchEnds pairs the ends, and MakeChain follows the pairs. These steps
 * share one numbering of ends, in which end / 2 is the path and end ^ 1 its other end. UnjoinPaths
 * works alone and splits shapes into single segments.
 */
#include "document/operations/join.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <ranges>
#include <tuple>

#include "document/objects/artwork.h"
#include "document/operations/results.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"
#include "geometry/units.h"

namespace {

constexpr size_t kNone = kNoEnd;

/// Whichever way it runs.
bool IsCopy(const JOV_VektPath& path, const JOV_VektPath& other) {
  const JOV_Rect<double>& box = path.GetCurveBounds();
  // For small paths the tolerance shrinks with their size, to 0.05 at most for one 0.4 wide and
  // high; otherwise two different tiny lines could pass for copies.
  const double apart = std::min(kFineTolerance, std::max(box.Width(), box.Height()) / 8);
  const auto isNear = [apart](JOV_Point<double> a, JOV_Point<double> b) {
    return IsNear(a, b, apart);
  };
  const auto &own = path.GetNodes(), &others = other.GetNodes();
  const auto place = &JOV_VektPoint::Position;
  return std::ranges::equal(own, others, isNear, place, place) ||
         std::ranges::equal(own, others | std::views::reverse, isNear, place, place);
}

/// Many drawings have every line twice. For each path the first that lies where it does.
std::vector<size_t> FindOriginals(const std::vector<const JOV_VektPath*>& paths) {
  PointGrid grid(kFineTolerance);
  std::vector<size_t> originals(paths.size());
  for (size_t i = 0; i < paths.size(); ++i) {
    limits::Check(0);
    const JOV_Point<double> center = paths[i]->GetCurveBounds().Center();
    originals[i] = i;
    grid.VisitNear(center, [&](size_t other) {
      if (originals[i] == i && IsCopy(*paths[i], *paths[other])) originals[i] = other;
    });
    // Only originals enter the grid, so an entry never points to a copy and one lookup is enough.
    if (originals[i] == i) grid.Add(center, i);
  }
  return originals;
}

/// For each free end the one that is at least twice as near as any other. Copies have none.
std::vector<size_t> FindClearPartners(const std::vector<JOV_Point<double>>& ends,
                                      const std::vector<size_t>& originals,
                                      const std::vector<size_t>& partners, double tolerance) {
  const auto isCopy = [&originals](size_t end) { return originals[end / 2] != end / 2; };
  PointGrid grid(tolerance);
  // Ends that are already joined are in the grid too: a free end close to one of them is not
  // clear.
  for (size_t end = 0; end < ends.size(); ++end)
    if (!isCopy(end)) grid.Add(ends[end], end);
  std::vector<size_t> clear(ends.size(), kNone);
  for (size_t end = 0; end < ends.size(); ++end) {
    if (partners[end] != kNone || isCopy(end)) continue;
    limits::Check(0);
    double nearest = HUGE_VAL, second = HUGE_VAL;
    grid.VisitNear(ends[end], [&](size_t other) {
      if (other == end || !IsNear(ends[end], ends[other], tolerance)) return;
      const double distance = GetPointDistance(ends[end], ends[other]);
      if (distance < nearest) clear[end] = other;
      // Runs before nearest is updated, so that the old nearest moves to second. Distances 0.3 and
      // then 0.1 give nearest 0.1 and second 0.3, which is clear; 0.15 and 0.1 are not, as 0.15 is
      // less than 0.2.
      second = std::min(second, std::max(distance, nearest));
      nearest = std::min(nearest, distance);
    });
    if (second < 2 * nearest) clear[end] = kNone;
  }
  return clear;
}

/// For each end the one that it is joined to. No line is joined to its own copy, there and back.
std::vector<size_t> MatchEnds(const std::vector<const JOV_VektPath*>& paths,
                              const std::vector<size_t>& originals, double tolerance,
                              EndsToJoin which) {
  std::vector<JOV_Point<double>> ends;
  for (const JOV_VektPath* path : paths)
    ends.insert(ends.end(),
                {path->GetNodes().front().Position(), path->GetNodes().back().Position()});
  std::vector<size_t> partners(ends.size(), kNone);
  // Pairs two ends unless one is taken, so callers offer the best pairs first and needn't check.
  // It keeps partners symmetric, which MakeChain needs to come to an end.
  const auto match = [&](size_t a, size_t b) {
    if (partners[a] != kNone || partners[b] != kNone) return;
    if (a / 2 != b / 2 && originals[a / 2] == originals[b / 2]) return;
    const JOV_Rect<double>& box = paths[a / 2]->GetCurveBounds();
    if (a / 2 == b / 2 && std::max(box.Width(), box.Height()) < tolerance) return;
    partners[a] = b;
    partners[b] = a;
  };

  // Copies take what the originals leave, and so become outlines of their own.
  const auto isCopy = [&originals](size_t end) { return originals[end / 2] != end / 2; };
  // Most ends meet exactly, and any number of them may in one point.
  std::vector<size_t> order(ends.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, {},
                    [&](size_t i) { return std::tuple(ends[i].x, ends[i].y, isCopy(i), i); });
  // Of four ends in a point, the first and second pair, the second and third are refused because
  // the second is taken, and the third and fourth pair, unless match has another reason to refuse.
  for (size_t i = 1; i < order.size(); ++i)
    if (ends[order[i - 1]] == ends[order[i]]) match(order[i - 1], order[i]);

  // Ever wider, so that few are left to compare where they lie close together.
  for (const double reach : {tolerance / 512, tolerance / 64, tolerance / 8, tolerance}) {
    // With a tolerance of 0.8 the rounds reach 0.0015625, 0.0125, 0.1 and 0.8. kClear stops after
    // the second and leaves wider gaps to FindClearPartners.
    if (which == EndsToJoin::kClear && reach > tolerance / 64) break;
    PointGrid grid(reach);
    std::vector<std::tuple<bool, double, size_t, size_t>> pairs;
    for (size_t end = 0; end < ends.size(); ++end) {
      if (partners[end] != kNone) continue;
      // Ends in a heap make pairs by the million, and those are sorted in one go.
      if (constexpr size_t kMostPairs = 10'000'000; pairs.size() > kMostPairs) limits::Refuse();
      limits::Check(0);
      grid.VisitNear(ends[end], [&](size_t other) {
        if (IsNear(ends[end], ends[other], reach))
          pairs.emplace_back(isCopy(end) || isCopy(other), GetPointDistance(ends[end], ends[other]),
                             other, end);
      });
      // Added only after its own visit, so that each pair comes up once and no end meets itself.
      grid.Add(ends[end], end);
    }
    // False sorts before true, so pairs of originals go first, then the nearer ones; the indices
    // settle ties the same way each time.
    std::ranges::sort(pairs);
    for (const auto& [hasCopy, distance, a, b] : pairs) match(a, b);
  }
  if (which == EndsToJoin::kAll) return partners;
  const std::vector<size_t> clear = FindClearPartners(ends, originals, partners, tolerance);
  for (size_t end = 0; end < ends.size(); ++end)
    if (clear[end] != kNone && clear[clear[end]] == end) match(end, clear[end]);
  return partners;
}

/// The chain through a path, which gives all its paths a number. Empty when all of it lies on an
/// earlier one.
JOV_VektPath MakeNewChain(size_t through, const std::vector<const JOV_VektPath*>& paths,
                          const std::vector<size_t>& originals, const std::vector<size_t>& partners,
                          std::vector<size_t>& chains) {
  const size_t earlier = chains[originals[through]];
  bool isNew = earlier == kNone;
  JOV_VektPath chain = MakeChain(through, paths, partners, [&](size_t entry) {
    // Say paths 0 and 1 form chain 0, and their copies 2 and 3 are joined as well: both originals
    // lie in chain 0, so the chain through 2 is not new. If 3 copied a path of another chain, it
    // would be. Numbers are set even for a dropped chain, so that JoinShapes doesn't start it
    // again.
    isNew |= chains[originals[entry / 2]] != earlier;
    chains[entry / 2] = through;
  });
  return isNew ? chain : JOV_VektPath();
}

void JoinShapes(const ObjectList& shapes, double tolerance, EndsToJoin which,
                ObjectChange& change) {
  const auto isCandidate = [](const JOV_VektPath& path) {
    return !path.IsClosed() && !path.IsPierce() && path.GetNodeCount() >= 2;
  };
  std::vector<const JOV_VektPath*> paths;
  for (const JOV_VektObject* shape : shapes)
    for (const auto& path : shape->GetOwnPaths().GetPaths())
      if (isCandidate(*path)) paths.push_back(path.get());
  const std::vector<size_t> originals = FindOriginals(paths);
  const std::vector<size_t> partners = MatchEnds(paths, originals, tolerance, which);

  std::vector<size_t> chains(paths.size(), kNone);
  size_t next = 0;
  for (const JOV_VektObject* shape : shapes) {
    limits::Check(0);
    JOV_VektPathList joined;
    bool isChanged = shape->GetNodeCount() < 2;
    for (const auto& path : shape->GetOwnPaths().GetPaths()) {
      // Counts the candidates in the order in which they were collected above. Both loops must
      // keep the same test and order, or the indices would point at other paths.
      const size_t index = isCandidate(*path) ? next++ : kNone;
      if (index == kNone) {
        AddCopy(joined, *path);
        continue;
      }
      isChanged |= originals[index] != index || partners[2 * index] != kNone ||
                   partners[2 * index + 1] != kNone;
      // Already part of a chain that began earlier, perhaps in another shape. isChanged is set
      // before this, so that this shape still gives up the path.
      if (chains[index] != kNone) continue;
      const JOV_VektPath chain = MakeNewChain(index, paths, originals, partners, chains);
      if (!chain.IsEmpty()) AddCopy(joined, chain);
    }
    if (!isChanged) continue;
    ObjectPointer same = joined.IsEmpty() ? nullptr : shape->Clone(true);
    if (same) same->SetPathsFrom(joined);
    change.Replace(*shape, std::move(same));
  }
}

}  // namespace

JOV_VektPath MakeChain(size_t through, const std::vector<const JOV_VektPath*>& paths,
                       const std::vector<size_t>& partners,
                       const std::function<void(size_t)>& visit) {
  size_t first = 2 * through;
  // Walks back from the start of `through` to where the chain begins, or once round a ring. With
  // partners[0] = 3 it goes from end 0 to 3 ^ 1 = 2, so path 1 is entered at its start and path 0
  // follows, still forwards.
  while (partners[first] != kNoEnd && (first = partners[first] ^ 1) != 2 * through) {
  }
  JOV_VektPath chain;
  size_t entry = first;
  do {
    visit(entry);
    JOV_VektPath link = *paths[entry / 2];
    link.BakePositions();
    if (entry % 2) link.Reverse();
    ContinuePath(chain, link);
    entry = partners[entry ^ 1];
  } while (entry != kNoEnd && entry != first);
  if (entry == first) chain.Close();
  return chain;
}

OperationResult JoinOpenPathEnds(Sources sources, double tolerance, EndsToJoin which) {
  // Written as a negation so that NaN is refused too.
  if (!(tolerance >= kSamePoint && tolerance <= kFarthest))
    return OperationResult::Refuse(kRefusalBadNumbers);
  // A line that changed its clip would vanish, or bring out what was hidden of it.
  std::map<int64_t, ObjectList> shapesByClip;
  for (const JOV_VektObject* leaf : GetLeaves(sources)) {
    if (leaf->GetKind() != JOV_VektObject::kShape) continue;
    const JOV_VektObject* clip = leaf->GetParent();
    while (clip && !GetClipFrame(*clip)) clip = clip->GetParent();
    shapesByClip[clip ? clip->GetObjectId() : 0].push_back(leaf);
  }
  ObjectChange change;
  for (auto& [clip, shapes] : shapesByClip)
    for (auto first = shapes.begin(); first != shapes.end();) {
      // Moves the shapes that are cut like the first up behind it: A, B, A, B becomes A, A, B, B.
      // It has to be stable, since a chain stays with the shape that comes first.
      const auto end = std::stable_partition(
          first + 1, shapes.end(), [first](auto* shape) { return AreCutAlike(**first, *shape); });
      JoinShapes({first, end}, tolerance, which, change);
      first = end;
    }
  return change;
}

OperationResult UnjoinPaths(Sources sources) {
  return RewriteLeaves(sources, [](const JOV_VektObject& leaf) -> Rewritten {
    ObjectPointer shape = MakeShapeLike(leaf);
    bool isChanged = false;
    for (const JOV_VektPath* path : GetOperandPaths(leaf)) {
      isChanged |= path->IsClosed() || path->CountOnCurveNodes() > 2;
      path->VisitSegments([&shape](const JOV_VektPath::Segment& segment) {
        // A curve is kept even if it returns to its own start, but a straight line without length
        // is dropped.
        const JOV_Point<double> start = segment.start->Position(), end = segment.end->Position();
        if (segment.IsCurve())
          AddSegments(shape->GetOwnPaths(), {{segment.GetCurve()}}, false);
        else if (start != end)
          AddPolygon(shape->GetOwnPaths(), {start, end}, false);
      });
    }
    if (!isChanged) return std::nullopt;
    return shape;
  });
}
