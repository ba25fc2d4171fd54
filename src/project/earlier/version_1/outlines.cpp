/*
 * Reads outlines made of typed points, writes them back and turns them into paths to draw. ReadXml
 * fills the box and the list of paths, and WriteXml, GetPointCount and Draw work from those
 * without changing them. Draw builds each path at the wanted scale, may grow the lot into a
 * shadow, may drop the holes for a blackout, and hands what is left to the target. The order
 * matters: the holes go last, because growing makes new paths whose kind is no longer known.
 */
#include "project/earlier/version_1/outlines.h"

#include "document/paths/engine_path.h"
#include "document/paths/path_list.h"
#include "geometry/engine/shape.h"
#include "geometry/units.h"
#include "project/elements/path_text.h"
#include "project/elements/values.h"

namespace {

using Paths = std::vector<JOV_VektPath>;

// In the order of JOV_CricutPoint::Kind, since the words are matched to kinds by their place, in
// reading as in writing.
constexpr std::string_view kPointKinds[] = {"l", "c", "co"};

/// False when a curve is cut off, or a point out of reach.
bool BuildPath(const std::vector<JOV_CricutPoint>& points, double scale, JOV_VektPath& path) {
  const auto get = [&](size_t index) { return points[index].position * scale; };
  // Any kind but kLine steps over three points, two controls and the end, and the end is where the
  // next segment begins.
  const auto getStep = [&](size_t index) { return points[index].kind ? 3u : 1u; };
  if (points.empty()) return true;
  path.MoveTo(get(0).x, get(0).y);
  // Stops as soon as a segment's end lies past the last point. Four points that begin with a curve
  // give it whole, as 0 + 3 < 4; with three points, 0 + 3 < 3 fails and only the start is there.
  // The last point's own kind has no effect, since nothing follows it.
  for (size_t at = 0; at + getStep(at) < points.size(); at += getStep(at)) {
    const auto next = get(at + 1);
    if (getStep(at) == 1)
      path.LineTo(next.x, next.y);
    else
      path.CurveTo(next.x, next.y, get(at + 2).x, get(at + 2).y, get(at + 3).x, get(at + 3).y);
  }
  // Counted before the path is closed, against what the points should have given. Points that were
  // left over or not taken make the numbers differ.
  const bool isWhole = path.GetNodeCount() == points.size();
  path.Close();
  return isWhole;
}

/// To that version a hole is whatever lies in the box of another path.
void RemoveHoles(Paths& paths) {
  // Pointers into the list, so nothing may be added to it or erased from it until the loop is
  // done.
  std::vector<JOV_VektPath*> sorted;
  for (JOV_VektPath& path : paths) sorted.push_back(&path);
  // Puts a box before all that it can contain: further left first, then the wider, the higher and
  // the taller.
  std::ranges::stable_sort(sorted, {}, [](const JOV_VektPath* path) {
    const JOV_Rect<double>& box = path->GetNodeBounds();
    return std::tuple(box.left, -box.right, box.top, -box.bottom);
  });
  std::vector<JOV_Rect<double>> around;
  for (JOV_VektPath* path : sorted) {
    const JOV_Rect<double> box = path->GetNodeBounds();
    // Left edges only increase from here on, so a box that ends before this one can't contain a
    // later one either.
    std::erase_if(around, [&box](const auto& outer) { return outer.right < box.left; });
    // A hole is only emptied here and erased at the end. It needn't join the outer boxes: whatever
    // lies in it lies in the box around it too.
    if (std::ranges::any_of(around, [&box](const auto& outer) { return outer.Contains(box); }))
      *path = {};
    else
      around.push_back(box);
  }
  std::erase_if(paths, [](const JOV_VektPath& path) { return path.IsEmpty(); });
}

// All paths go into one region. Under the odd-even rule a path within another is a hole whichever
// way it runs, so growing the region narrows it. The positive rule then joins the parts that
// overlap once they have grown.
Paths Grow(const Paths& paths, double distance) {
  CurvePath outline;
  for (const JOV_VektPath& path : paths) AddToCurvePath(outline, path);
  outline.Flatten(kFitTolerance);
  Shape region, moved;
  outline.Fill(region);
  region.BuildFromPolygon(region, FillRule::OddEven);
  moved.Offset(region, JoinKind::Bevel, distance, 0);
  region.BuildFromPolygon(moved, FillRule::Positive);
  JOV_VektPathList list;
  AddCurvePath(list, GetSmoothOutline(region, 1));
  Paths grown;
  for (const auto& path : list.GetPaths()) grown.push_back(*path);
  return grown;
}

}  // namespace

JOV_Rect<double> JOV_CricutOutlinePath::GetBox() const {
  // The smallest and largest of no points at all are undefined, hence the early return.
  if (points.empty()) return {};
  const auto [left, right] = std::ranges::minmax(points, {}, [](auto& p) { return p.position.x; });
  const auto [top, bottom] = std::ranges::minmax(points, {}, [](auto& p) { return p.position.y; });
  return {left.position.x, top.position.y, right.position.x, bottom.position.y};
}

void JOV_CricutOutlines::ReadXml(const JOV_XmlNode& element) {
  element.GetAttribute("emw", em.x);
  element.GetAttribute("emh", em.y);
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() != "path") continue;
    // The reference holds for this round only, as the next path may move the list. Paths that were
    // there before stay in front.
    JOV_CricutOutlinePath& path = paths.emplace_back();
    ReadWord(child, "t", kPathPlaces, path.kind);
    for (const JOV_XmlNode point : child.GetChildren()) {
      if (point.GetName() != "pt") continue;
      path.points.push_back({{ReadOr(point, "x", 0.0), ReadOr(point, "y", 0.0)}});
      ReadWord(point, "t", kPointKinds, path.points.back().kind);
    }
  }
}

void JOV_CricutOutlines::WriteXml(JOV_XmlWriter& writer) const {
  (writer << "<outlines").Attribute("emw", em.x).Attribute("emh", em.y) << " >\n";
  for (const JOV_CricutOutlinePath& path : paths) {
    // Worked out anew from the points, controls included, so it can be larger than the curve
    // itself. ReadXml doesn't read it back.
    const JOV_Rect<double> box = path.GetBox();
    (writer << "<path").Attribute("t", ToWord(path.kind, kPathPlaces));
    writer.Attribute("xmin", box.left).Attribute("xmax", box.right);
    writer.Attribute("ymin", box.top).Attribute("ymax", box.bottom) << " >\n";
    for (const auto& [position, kind] : path.points) {
      (writer << "<pt").Attribute("x", position.x).Attribute("y", position.y);
      writer.Attribute("t", ToWord(kind, kPointKinds)) << " />\n";
    }
    writer << "</path>\n";
  }
  writer << "</outlines>\n";
}

size_t JOV_CricutOutlines::GetPointCount() const {
  size_t count = 0;
  for (const JOV_CricutOutlinePath& path : paths) count += path.points.size();
  return count;
}

bool JOV_CricutOutlines::Draw(double scale, double shadow, bool bBlackout,
                              JOV_VektPathList& target) const {
  Paths sure, unclassified;
  bool isWhole = true;
  for (const auto& [kind, points] : paths) {
    if (bBlackout && kind == JOV_CricutOutlinePath::kInterior) continue;
    JOV_VektPath path;
    isWhole &= BuildPath(points, scale, path);
    // Only an exterior without a shadow skips the test for holes. Shadows are grown from all the
    // paths together, so no kind outlives that.
    const bool isSure = bBlackout && shadow == 0 && kind == JOV_CricutOutlinePath::kExterior;
    // A lone point draws nothing. A path that was cut off is still drawn as far as it goes, and
    // only the result tells of it.
    if (path.GetNodeCount() > 1) (isSure ? sure : unclassified).push_back(std::move(path));
  }
  if (shadow > 0) unclassified = Grow(unclassified, shadow);
  if (bBlackout) RemoveHoles(unclassified);
  for (Paths* drawn : {&sure, &unclassified})
    for (JOV_VektPath& path : *drawn)
      target.AddPath(std::make_unique<JOV_VektPath>(std::move(path)));
  return isWhole;
}
