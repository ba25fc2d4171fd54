#include "formats/repeated_cuts.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "document/objects/object.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"

namespace {

using Point = JOV_Point<double>;

/// The nearest group that clips the object.
const JOV_VektObject* FindClipping(const JOV_VektObject& object) {
  const JOV_VektObject* group = object.GetParent();
  while (group && group->GetClipType() != JOV_VektObject::kClipPath) group = group->GetParent();
  return group;
}

/// The segments of the shapes that are cut, by where they are.
class CutSegments {
 public:
  explicit CutSegments(std::span<JOV_VektObject* const> shapes) : m_grid(kRounding) {
    for (const JOV_VektObject* shape : shapes) {
      if (!shape->CanBeCut()) continue;
      const JOV_VektObject* clipping = FindClipping(*shape);
      for (const auto& path : shape->GetOwnPaths().GetPaths())
        path->VisitSegments([&](const JOV_VektPath::Segment& segment) {
          const Entry entry = MakeEntry(segment, clipping);
          if (!limits::Step(1) || Has(entry)) return;
          m_grid.Add(entry.middle, m_vEntries.size());
          m_vEntries.push_back(entry);
        });
    }
  }

  /// All of the path is among them.
  bool Has(const JOV_VektPath& path, const JOV_VektObject* clipping) const {
    const JOV_Rect<double>& box = path.GetNodeBounds();
    bool hasAll = std::max(box.Width(), box.Height()) > 2 * kRounding;  // a dot repeats nothing
    path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
      hasAll = hasAll && limits::Step(1) && Has(MakeEntry(segment, clipping));
    });
    return hasAll;
  }

 private:
  struct Entry {
    Point start, middle, end;
    const JOV_VektObject* clipping;
  };

  static Entry MakeEntry(const JOV_VektPath::Segment& segment, const JOV_VektObject* clipping) {
    const Point start = segment.start->Position(), end = segment.end->Position();
    return {start,
            segment.IsCurve() ? segment.GetCurve().GetPointAtTFrom(0.5) : (start + end) * 0.5, end,
            clipping};
  }

  /// Writers set the same clip again and again.
  bool ClipsNoMore(const JOV_VektObject* group, const JOV_VektObject* other) const {
    if (!group || !other) return !group;
    if (group == other || group->IsAncestorOf(other)) return true;
    const JOV_Rect<double> a = group->GetChildren().back()->GetBounds();
    const JOV_Rect<double> b = other->GetChildren().back()->GetBounds();
    return IsSame({a.left, a.top}, {b.left, b.top}) &&
           IsSame({a.right, a.bottom}, {b.right, b.bottom});
  }

  bool IsSame(Point a, Point b) const { return IsNear(a, b, kRounding); }

  bool Has(const Entry& wanted) const {
    if (IsSame(wanted.start, wanted.middle) && IsSame(wanted.end, wanted.middle)) return true;
    bool isFound = false;
    uint64_t looks = 0;
    m_grid.VisitNear(wanted.middle, [&](size_t number) {
      const Entry& entry = m_vEntries[number];
      ++looks;
      isFound =
          isFound || (IsSame(entry.middle, wanted.middle) &&
                      ((IsSame(entry.start, wanted.start) && IsSame(entry.end, wanted.end)) ||
                       (IsSame(entry.start, wanted.end) && IsSame(entry.end, wanted.start))) &&
                      ClipsNoMore(entry.clipping, wanted.clipping));
    });
    limits::Step(looks / 16);
    return isFound;
  }

  PointGrid m_grid;
  std::vector<Entry> m_vEntries;
};

void SetPaths(JOV_VektObject& shape, const std::vector<JOV_VektPath>& paths) {
  shape.GetOwnPaths().Clear();
  for (const JOV_VektPath& path : paths)
    shape.GetOwnPaths().AddPath(std::make_unique<JOV_VektPath>(path));
}

/// A fill that the strokes repeat whole is only printed.
void LeaveToStrokes(std::span<JOV_VektObject* const> fills,
                    std::span<JOV_VektObject* const> strokes) {
  if (fills.empty() || strokes.empty()) return;
  const CutSegments stroked(strokes);
  for (JOV_VektObject* fill : fills)
    if (const JOV_VektObject* clipping = FindClipping(*fill);
        std::ranges::all_of(fill->GetOwnPaths().GetPaths(),
                            [&](const auto& path) { return stroked.Has(*path, clipping); }))
      fill->SetCutDrawType(CutDrawType::kPrintCutPrint);
}

}  // namespace

void CutRepeatsOnce(std::span<JOV_VektObject* const> fills,
                    std::span<JOV_VektObject* const> strokes) {
  if (fills.empty() || strokes.empty()) return;
  const CutSegments filled(fills);
  for (JOV_VektObject* stroke : strokes) {
    const JOV_VektObject* clipping = FindClipping(*stroke);
    std::vector<JOV_VektPath> repeats, others;
    for (const auto& path : stroke->GetOwnPaths().GetPaths())
      (filled.Has(*path, clipping) ? repeats : others).push_back(*path);
    if (repeats.empty()) continue;
    JOV_VektObject& parent = *stroke->GetParent();
    if (!others.empty() && limits::Step(parent.GetChildren().size() / 64)) {
      SetPaths(*stroke, others);
      stroke = parent.InsertChild(stroke->Clone(), stroke->GetIndexInParent());
      SetPaths(*stroke, repeats);
    }
    stroke->SetCutDrawType(CutDrawType::kPrintCutPrint);
  }

  std::vector<JOV_VektObject*> clipped;
  std::ranges::copy_if(fills, std::back_inserter(clipped),
                       [](const JOV_VektObject* fill) { return FindClipping(*fill); });
  LeaveToStrokes(clipped, strokes);
}

void CutRepeatsOnce(std::span<JOV_VektObject* const> objects) {
  struct Shapes {
    std::vector<JOV_VektObject*> fills, strokes;
  };
  // What was drawn in one place has been moved and resized together since.
  std::map<std::tuple<double, double, double, double, double, double>, Shapes> places;
  for (JOV_VektObject* object : objects)
    object->VisitLeaves([&places](JOV_VektObject& leaf) {
      if (leaf.GetKind() != JOV_VektObject::kShape || !leaf.CanBeCut() || leaf.GetAttachment())
        return;
      const Matrix3x3 m = leaf.GetFullTransform();
      Shapes& shapes = places[{m.m11, m.m12, m.m21, m.m22, m.m31, m.m32}];
      (leaf.HasFill() ? shapes.fills : shapes.strokes).push_back(&leaf);
    });
  for (const auto& [place, shapes] : places) {
    const auto& [fills, strokes] = shapes;
    if (!strokes.empty() && strokes[0]->GetAppearance().cutDrawType == CutDrawType::kDraw)
      LeaveToStrokes(fills, strokes);
    else
      CutRepeatsOnce(fills, strokes);
  }
}
