// Projects of the first version, which are only read. They have one page of rows, and a row has
// letters and shapes side by side, each with its outline in a box of its own. All of them become
// plain shapes.

#include "document/data.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/operations/shape_clipper.h"
#include "document/pages/page.h"
#include "project/earlier/version_1_records.h"
#include "project/elements/values.h"
#include "project/project_file.h"

namespace {

using Point = JOV_Point<double>;

/// That version drew 56 units to the inch, and took one of ours for 0.583 of them.
constexpr double kUnitsPerInch = 56 / 0.583;
// Every outline is first scaled until its box is this high, whatever units its element uses.
// ReadMember goes on from there to inches.
constexpr double kEm = JOV_CricutFont::kEm;

/// A point says what begins at it: a line, or a curve over the next three. False when one is cut
/// off.
bool ReadPoints(const JOV_XmlNode& element, double scale, JOV_VektPath& path) {
  // The flag marks a point at which a curve begins. The three points after it are the two controls
  // and the end, so the flags of the two controls are never looked at.
  std::vector<std::pair<Point, bool>> points;
  for (const JOV_XmlNode point : element.GetChildren()) {
    if (point.GetName() != "pt") continue;
    const std::string_view kind = point.FindAttribute("t");
    points.emplace_back(Point{ReadOr(point, "x", 0.0), ReadOr(point, "y", 0.0)} * scale,
                        kind == "c" || kind == "co");
  }
  // Nothing is cut off in a path without points. It gets no nodes, and ReadOutlines drops it.
  if (points.empty()) return true;
  path.MoveTo(points[0].first.x, points[0].first.y);
  size_t at = 0;
  // Stops as soon as the line or curve that begins here lacks points, so next never reaches past
  // the end. Of five points, the first beginning a curve and the fourth a line, at goes 0, 3, 4
  // and ends on the last.
  while (at + (points[at].second ? 3 : 1) < points.size()) {
    const auto* next = &points[at + 1];
    if (points[at].second)
      path.CurveTo(next[0].first.x, next[0].first.y, next[1].first.x, next[1].first.y,
                   next[2].first.x, next[2].first.y);
    else
      path.LineTo(next->first.x, next->first.y);
    at += points[at].second ? 3 : 1;
  }
  // A curve with only two points after its start leaves at on 0, and 0 + 1 is not 3, so the path
  // counts as cut off. What was read before that is kept and closed all the same.
  const bool isWhole = at + 1 == points.size() && path.GetNodeCount() == points.size();
  path.Close();
  return isWhole;
}

// Works on the paths that the shape has at that moment, so ReadOutlines calls it last, after any
// shadow has been added.
void LeaveOutHoles(JOV_VektObject& shape) {
  shape.SetStyle(ObjectStyle::kBlackout);
  shape.ApplyStyle();
}

// Reads from the outside in: ReadDocumentData makes the page, ReadRow a group for each row,
// ReadMember puts one letter or shape in its place, and ReadOutlines builds its paths. What can't
// be read comes back as null and is counted in context.damagedObjects, except for blank letters
// and rows left empty.
class JOV_VektDravoV1 : public JOV_VektDravo {
  int GetVersion() const override { return 1; }
  const char* GetBodyName() const override { return "cricut_data"; }

  void ReadDocumentData(JOV_VektData& data, const JOV_XmlNode& element) override {
    const long width = ReadOr(element, "mat_size_x", 12L),
               height = ReadOr(element, "mat_size_y", 6L);
    // Any pair other than 12 x 12 and 24 x 12 becomes 12 x 6, so 24 x 6 does too.
    const bool isLarger = height == 12 && (width == 12 || width == 24);
    data.SetMatSize(isLarger ? width : 12, isLarger ? 12 : 6);
    data.SetOrientation(JOV_VektData::kHorizontal, false);
    JOV_VektPage& page = data.AppendNewPage();
    for (const JOV_XmlNode row : element.GetChildren())
      if (row.GetName() == "group_data") page.AddObject(ReadRow(row));
  }

  std::unique_ptr<JOV_VektObject> ReadRow(const JOV_XmlNode& element) {
    // A row is as wide as its members together, blanks included.
    JOV_CricutObject row(element);
    // The width that the element names is dropped for the sum of its members: 1, 0.5 and 2 make
    // 3.5. The sum has to be finished before the first ReadMember, which places its member by the
    // row.
    row.size.x = 0;
    std::vector<JOV_XmlNode> members;
    for (const JOV_XmlNode child : element.GetChildren()) {
      const std::string_view name = child.GetName();
      if (name != "glyph" && name != "shape" && name != "shape_svg") continue;
      members.push_back(child);
      row.size.x += JOV_CricutObject(child).size.x;
    }
    auto group = std::make_unique<JOV_VektObjectGroup>();
    for (const JOV_XmlNode& member : members) group->AddChild(ReadMember(member, row));
    group->SetWeld(ReadOr(element, "weld", false));
    // A row of nothing but blanks has no children left and gives no group.
    return group->GetChildren().empty() ? nullptr : std::move(group);
  }

  std::unique_ptr<JOV_VektObject> ReadMember(const JOV_XmlNode& element,
                                             const JOV_CricutObject& row) {
    const JOV_XmlNode outlines = element.GetChild("outlines");
    const bool isGlyph = element.GetName() == "glyph";
    // A letter without a path is a blank such as a space. It leaves before the count of damaged
    // objects, and its width is already in the row.
    if (isGlyph && !outlines.GetChild("path")) return nullptr;
    const Point box = isGlyph ? Point{ReadOr(element, "advance_width", 0.0), kEm}
                              : Point{ReadOr(outlines, "emw", 0.0), ReadOr(outlines, "emh", 0.0)};
    std::unique_ptr<JOV_VektObject> shape;
    if (box.x > 0 && box.y > 0) shape = ReadOutlines(element, kEm / box.y);

    JOV_CricutObject member(element);
    member.position.y = std::clamp(member.position.y, -row.size.y, row.size.y);
    // The width of the box once it is kEm high. With a box of no height this is no usable number,
    // but shape is null then and the matrices are never applied.
    const double width = kEm * box.x / box.y;
    // Maps x to width - x, so the mirrored outline stays in its box. A flip of the member or of
    // the row is enough, and both together don't cancel out.
    const Matrix3x3 flip = Matrix3x3::Affine(-1, 0, 0, 1, width, 0);
    // The matrices apply from left to right: mirror in the box, scale to inches, place in the row,
    // place the row on the mat, then go to document units. The mirror has to come first, as width
    // is measured in the box.
    if (shape &&
        shape->TransformPathsInPlace((member.flip || row.flip ? flip : Matrix3x3()) *
                                     Matrix3x3::Scale(member.size.x / width, member.size.y / kEm) *
                                     member.GetPlacement() * row.GetPlacement() *
                                     Matrix3x3::Scale(kUnitsPerInch, kUnitsPerInch)))
      return shape;
    ++context.damagedObjects;
    return nullptr;
  }

  /// As its style shows it, in a box that is kEm high.
  std::unique_ptr<JOV_VektObject> ReadOutlines(const JOV_XmlNode& element, double scale) {
    const std::string_view style = element.FindAttribute("style");
    const bool isBlackout = style == "blackout" || style == "shadow_blackout";
    std::unique_ptr<JOV_VektObject> shape = std::make_unique<JOV_VektObjectShape>();
    bool isWhole = true;
    for (const JOV_XmlNode child : element.GetChild("outlines").GetChildren()) {
      // Under a blackout the paths marked "i" are left out before anything is offset.
      if (child.GetName() != "path" || (isBlackout && child.FindAttribute("t") == "i")) continue;
      auto path = std::make_unique<JOV_VektPath>();
      isWhole &= ReadPoints(child, scale, *path);
      if (path->GetNodeCount() > 1) shape->GetOwnPaths().AddPath(std::move(path));
    }
    if (shape->GetOwnPaths().IsEmpty()) return nullptr;
    // Counted only once there is a path to show. An element without one returns above and is
    // counted by ReadMember instead, so it doesn't count twice.
    context.damagedObjects += !isWhole;
    if (style == "shadow" || style == "shadow_blackout") {
      // The percentage is of the height, which is kEm here: 3 gives an offset of 0.031 kEm, and 0
      // still gives 0.001 kEm.
      const double percent = std::clamp(ReadOr(element, "shadow_size", 3.0), 0.0, 10.0);
      shape = JOV_VektShapeClipper::OffsetObject(
          *shape, {.nJoinType = 0, .fDelta = (percent / 100 + 0.001) * kEm});
    }
    if (shape && isBlackout) LeaveOutHoles(*shape);
    return shape;
  }
};

const ProjectVersionRow kRow({.number = 1,
                              .extensions = {"dravo"},
                              .make = MakeProjectFormat<JOV_VektDravoV1>});

}  // namespace
