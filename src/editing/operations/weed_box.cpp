/*
 * Works out weeding lines as the parts of a straight line that lie between or inside shapes.
 * SetObjects stores the areas of the artwork once, and UpdateFrame can then change the margins
 * without the objects. Lines are kept only as placed; ComputeSpans cuts them afresh against the
 * shapes and the current frame whenever they are drawn or made into an object, so both show the
 * same pieces.
 */
#include "editing/operations/weed_box.h"

#include <cmath>

#include "document/objects/shape.h"
#include "document/paths/path_polygons.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr double kInch = kDocumentUnitsPerInch;

}  // namespace

bool JOV_VektObjectWeedBox::SetObjects(Sources objects, double marginX, double marginY) {
  m_vShapes = {};
  m_rcArtwork = GetArtworkBounds(objects);
  for (const JOV_VektObject* leaf :
       GetSeenLeaves(objects, kCollectVisible | kWithPictures | kWithCutFrames)) {
    // What is hatched is artwork all over.
    Polygons area = GetEnclosedArea(*leaf, GetOperandPaths(*leaf, !leaf->GetLineFillSettings()));
    m_vShapes[0].emplace_back(area);
    // Exchanges x and y, so that a vertical line at some x can be cut by the same GetSpans call
    // that serves a horizontal line at some y.
    polygons::Transform(area, Matrix3x3::Affine(0, 1, 1, 0, 0, 0));
    m_vShapes[1].emplace_back(area);
  }
  return UpdateFrame(marginX, marginY);
}

bool JOV_VektObjectWeedBox::UpdateFrame(double marginX, double marginY) {
  // The new frame is tried in a local first, so margins that are refused leave the last good frame
  // in place. Negative margins are possible as long as something remains between the edges.
  const JOV_Rect<double> frame{
      m_rcArtwork.left - marginX * kInch, m_rcArtwork.top - marginY * kInch,
      m_rcArtwork.right + marginX * kInch, m_rcArtwork.bottom + marginY * kInch};
  if (m_rcArtwork == JOV_Rect<double>{} || frame.IsEmpty() ||
      std::max(frame.Width(), frame.Height()) > kFarthest)
    return false;
  m_rcFrame = frame;
  return true;
}

JOV_Rect<double> JOV_VektObjectWeedBox::GetFrame() const { return m_rcFrame / kInch; }

bool JOV_VektObjectWeedBox::Add(const WEED_LINE& line) {
  const JOV_Rect<double> frame = GetFrame();
  const bool isInside = line.bVertical ? line.fX >= frame.left && line.fX <= frame.right
                                       : line.fY >= frame.top && line.fY <= frame.bottom;
  if (isInside) m_vLines.push_back(line);
  return isInside;
}

auto JOV_VektObjectWeedBox::FindLineNear(double x, double y) const -> std::optional<WEED_LINE> {
  // The reach is just under 3 document units across the line. How far along it the point lies
  // doesn't count.
  for (const bool vertical : {false, true})
    for (const WEED_LINE& line : m_vLines)
      if (line.bVertical == vertical && std::abs(vertical ? x - line.fX : y - line.fY) * kInch < 3)
        return line;
  return std::nullopt;
}

void JOV_VektObjectWeedBox::RemoveLine(const WEED_LINE& line) {
  if (const auto at = std::ranges::find(m_vLines, line); at != m_vLines.end()) m_vLines.erase(at);
}

auto JOV_VektObjectWeedBox::ComputeSpans(const WEED_LINE& line) const -> Spans {
  // The level is where the line lies across its direction, the anchor where along it the user
  // placed it.
  const auto [level, anchor] = line.bVertical ? std::pair(line.fX * kInch, line.fY * kInch)
                                              : std::pair(line.fY * kInch, line.fX * kInch);
  const auto [start, end] = line.bVertical ? std::pair(m_rcFrame.top, m_rcFrame.bottom)
                                           : std::pair(m_rcFrame.left, m_rcFrame.right);
  // The frame may have shrunk away from the line.
  if (line.bVertical ? level < m_rcFrame.left - kSamePoint || level > m_rcFrame.right + kSamePoint
                     : level < m_rcFrame.top - kSamePoint || level > m_rcFrame.bottom + kSamePoint)
    return {};
  Spans covered;
  for (const PolygonRegion& shape : m_vShapes[line.bVertical]) {
    Spans spans = shape.GetSpans(level);
    // A normal line passes over the holes of a shape: spans 2 to 3 and 7 to 8 of a ring become 2
    // to 8. The other kinds keep the hole from 3 to 7 as a gap.
    if (line.nKind == kNormal && !spans.empty())
      spans = {{spans.front().first, spans.back().second}};
    covered.insert(covered.end(), spans.begin(), spans.end());
  }
  std::ranges::sort(covered);

  // Gaps and artwork take turns between these.
  std::vector<double> stops{start};
  // Overlapping spans are merged, which needs them sorted. In a frame from 0 to 10, spans 2 to 4
  // and 3 to 6 give the stops 0, 2, 6, 10: gaps at 0 to 2 and 6 to 10, artwork at 2 to 6. The
  // first span never merges with the start, even when it begins there; the empty gap that results
  // keeps the turns in step and is dropped below.
  for (auto [from, to] : covered) {
    from = std::clamp(from, start, end), to = std::clamp(to, start, end);
    if (stops.size() > 1 && from <= stops.back() + kFineTolerance)
      stops.back() = std::max(stops.back(), to);
    else
      stops.insert(stops.end(), {from, to});
  }
  stops.push_back(end);
  // If the frame has shrunk past the anchor, no gap could contain it, so a short line then takes
  // all gaps.
  const bool isOneGap = line.nKind == kShort && anchor > start && anchor < end;
  Spans spans;
  // Starting at stop 1 instead of 0 picks the artwork rather than the gaps.
  for (size_t i = line.nKind == kInvert; i + 1 < stops.size(); i += 2)
    if (stops[i + 1] - stops[i] > kFineTolerance &&
        (!isOneGap || (stops[i] <= anchor && anchor <= stops[i + 1])))
      spans.emplace_back(stops[i], stops[i + 1]);
  return spans;
}

void JOV_VektObjectWeedBox::AddLines(JOV_VektPathList& paths) const {
  for (const bool vertical : {true, false})
    for (const WEED_LINE& line : m_vLines) {
      if (line.bVertical != vertical) continue;
      const double x = line.fX * kInch, y = line.fY * kInch;
      for (const auto& [from, to] : ComputeSpans(line))
        AddPolygon(paths, vertical ? Polygon{{x, from}, {x, to}} : Polygon{{from, y}, {to, y}},
                   false);
    }
}

ObjectPointer JOV_VektObjectWeedBox::MakeWeedObject() const {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  if (m_bFrame && !m_rcFrame.IsEmpty()) shape->GetOwnPaths().AddRect(m_rcFrame);
  AddLines(shape->GetOwnPaths());
  if (shape->GetPathCount() == 0) return nullptr;
  shape->SetName(m_sName);
  shape->SetFillType(FillType::kNone);
  shape->SetStrokeColor({136, 136, 136});
  return shape;
}

void JOV_VektObjectWeedBox::Draw(JOV_GfxContext2d& context) const {
  JOV_VektPathList frame, lines;
  if (m_bFrame) frame.AddRect(m_rcFrame);
  AddLines(lines);
  context.Save();
  // Divided by the zoom, so that the lines stay equally thin at any scale.
  context.SetLineWidth(1 / context.GetZoomFactor());
  for (const JOV_VektPathList* paths : {&frame, &lines}) {
    for (const auto& path : paths->GetPaths()) path->AddTo(context);
    context.SetColorValue(paths == &frame ? JOV_Color(136, 136, 136) : JOV_Color(255, 0, 0));
    context.Stroke();
  }
  context.Restore();
}
