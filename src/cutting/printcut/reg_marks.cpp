/*
 * Keeps the settings, last layout and measured positions of one set of registration marks, and
 * turns them into files, drawings and a correction for the cut. Every number the user, a file or
 * the preferences supply ends in a setter that holds it against the ranges of the style's row, so
 * SetSettings is the common way in for ReadXml and LoadPrefs. The layout in m_vMarks is what the
 * shapes, the drawing and the fitting test work from. ComputeTransform comes last: it needs a
 * layout first and then the measured marks, because DeleteMarks clears both together.
 */
#include "cutting/printcut/reg_marks.h"

#include "document/drawing/draw_flags.h"
#include "document/objects/shape.h"
#include "foundation/settings.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

// Settings and sheet are in inches or millimetres, printed marks in document units; this is the
// factor between them.
constexpr double kInch = kDocumentUnitsPerInch;
constexpr uint32_t kBlack = 0, kNumberGrey = 0x999999, kArrowGrey = 0xAAAAAA;

/// By their numbers.
constexpr const char* kLayoutWords[] = {"2",     "3t", "3b", "4",   "1tl", "1tr",  "1bl", "1br",
                                        "paper", "9",  "2a", "3ta", "4xy", "3tbr", "3bbr"};
// The position of a word is the number of its MarkPlacement, for writing as well as reading, so
// the order must follow the enumeration.
constexpr std::string_view kPlacementWords[] = {"o", "p", "m"};

// Answers whether the value was in range, not whether anything was stored. With a range of 2 to
// 100, 150 is refused and the member stays; if the style clamps, 100 is stored and the answer is
// still false. NaN and infinity never get in, even with clamping.
bool SetWithin(double& member, double value, const MarkStyleRow::Range& range, bool clamps) {
  const bool within = value >= range.min && value <= range.max;
  if (within || (clamps && std::isfinite(value))) member = std::clamp(value, range.min, range.max);
  return within;
}

// Only adds to the current path, so several calls can share one Stroke by the caller. There must
// be at least one point.
void Trace(JOV_GfxContext2d& context, const std::vector<Point>& points) {
  context.MoveTo(points[0].x, points[0].y);
  for (size_t i = 1; i < points.size(); ++i) context.LineTo(points[i].x, points[i].y);
}

void AddPath(JOV_VektPathList& paths, const std::vector<Point>& points, JOV_VektPathList::End end) {
  paths.MoveTo(points[0].x, points[0].y);
  for (size_t i = 1; i < points.size(); ++i) paths.LineTo(points[i].x, points[i].y);
  paths.EndPath(end);
}

// One shape carries all figures of a mark with a single look, so a mark that has both lines and
// areas is filled and stroked throughout.
std::unique_ptr<JOV_VektObject> CreateObject(const PrintedMark& mark, double thickness) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  JOV_VektPathList& paths = shape->GetOwnPaths();
  for (const auto& line : mark.lines) AddPath(paths, line, JOV_VektPathList::kOpen);
  for (const auto& area : mark.areas) AddPath(paths, area, JOV_VektPathList::kClosed);
  for (const Rect& circle : mark.circles) paths.AddOval(circle);

  JOV_VektAppearance look;
  look.fillColor = look.strokeColor = JOV_Color(mark.grey ? kArrowGrey : kBlack);
  look.fillType = mark.areas.empty() && mark.circles.empty() ? FillType::kNone : FillType::kColor;
  look.strokeType = mark.lines.empty() ? StrokeType::kNone : StrokeType::kColor;
  // Millimetres to document units: 0.25 mm is a little under a hundredth of an inch.
  look.strokeWidth = thickness / 25.4 * kInch;
  look.ApplyTo(*shape);
  shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
  if (mark.number) shape->SetName(std::to_string(mark.number));
  return shape;
}

}  // namespace

// A number beyond the table gives an empty word instead of reading past its end.
const char* GetMarkLayoutWord(MarkLayout layout) {
  return size_t(layout) < std::size(kLayoutWords) ? kLayoutWords[size_t(layout)] : "";
}

bool ReadMarkLayoutWord(std::string_view word, MarkLayout& layout) {
  // The string_view makes this a comparison of characters; two plain pointers would be compared by
  // address.
  const auto found = std::ranges::find(kLayoutWords, word);
  if (found != std::end(kLayoutWords)) layout = MarkLayout(found - kLayoutWords);
  return found != std::end(kLayoutWords);
}

// Lines count by their middle, so half of the stroke's thickness lies outside the box.
Rect PrintedMark::GetBounds() const {
  // Starts inside out, so that the first point or circle replaces all four sides. A mark without
  // figures keeps this inverted box.
  Rect box = {kFarthest, kFarthest, -kFarthest, -kFarthest};
  for (const auto* figures : {&lines, &areas})
    for (const auto& figure : *figures)
      for (const Point& p : figure) box = Enclose(box, p);
  for (const Rect& circle : circles) box = Unite(box, circle);
  return box;
}

JOV_VektRegMarks::JOV_VektRegMarks(MarkStyle style, MarkLayout kind) : m_nStyle(style) {
  // Has to come before the reset, which reads the kind back and keeps it.
  SetKind(kind);
  ResetToDefaults();
}

void JOV_VektRegMarks::ResetToDefaults() {
  const MarkStyleRow& row = GetStyleRow();
  // The kind is read before the assignment replaces it. Whatever isn't named here returns to the
  // defaults of RegMarkSettings, the margins and segments included.
  m_Settings = {.kind = GetKind(),
                .thickness = row.thickness.standard,
                .size = row.size.standard,
                .offset = row.offset.standard};
}

void JOV_VektRegMarks::SetSettings(const RegMarkSettings& settings) {
  const RegMarkSettings wanted = settings;  // they may be the own ones
  // The order matters: the placement can overwrite the offset, and so can the size, so the wanted
  // offset is set after both. A value that its setter refuses leaves the former one, and the
  // others are still taken.
  SetOffsetType(wanted.offsetType);
  SetThickness(wanted.thickness);
  SetSize(wanted.size);
  SetOffset(wanted.offset);
  SetMargins(wanted.margins);
  SetSensitivity(wanted.sensitivity);
  SetSegX(wanted.segmentStepX);
  SetSegY(wanted.segmentStepY);
  SetSegMarks(wanted.segmentsX);
  SetSegMarks2(wanted.segmentsY);
  SetShown(wanted.show);
}

bool JOV_VektRegMarks::SetThickness(double millimetres) {
  return SetWithin(m_Settings.thickness, millimetres, GetStyleRow().thickness,
                   GetStyleRow().clamps);
}

bool JOV_VektRegMarks::SetSize(double millimetres) {
  const MarkStyleRow& row = GetStyleRow();
  bool taken = SetWithin(m_Settings.size, millimetres, row.size, row.clamps);
  if (row.layoutRule == MarkStyleRow::kOne) {
    // Its usual size is the only one below its range, and it needs as much room as it is large.
    taken |= millimetres < row.size.min;
    // Clamping may just have stored the minimum; the standard size replaces it.
    if (millimetres < row.size.min) m_Settings.size = row.size.standard;
    // The offset only grows here: a size of 20 mm raises it to at least 0.79 inches, and a larger
    // one stays.
    m_Settings.offset = std::max(m_Settings.offset, m_Settings.size / 25.4);
  }
  if (row.offsetIsSize) m_Settings.offset = m_Settings.size / 25.4;
  return taken;
}

bool JOV_VektRegMarks::SetOffset(double inches) {
  const MarkStyleRow& row = GetStyleRow();
  // Where the offset follows the size, the value is ignored but reported as taken, so that the
  // caller sees no error.
  return row.offsetIsSize || SetWithin(m_Settings.offset, inches, row.offset, row.clamps);
}

void JOV_VektRegMarks::SetOffsetType(MarkPlacement placement) {
  // Numbers from the preferences arrive here unchecked. Refusing those without a word keeps the
  // index into kPlacementWords in WriteXml valid.
  if (size_t(placement) >= std::size(kPlacementWords)) return;
  m_Settings.offsetType = placement;
  // Replaces the user's offset with 30 mm, about 1.18 inches; a later SetOffset can change it
  // again.
  if (placement == MarkPlacement::kInMat && GetStyleRow().distance == MarkStyleRow::kTovak)
    m_Settings.offset = kLeadingEdgeOfMat;
}

// Each side is tried even after another was refused, since &= doesn't stop early. One bad side
// therefore makes the answer false while the good ones are stored.
bool JOV_VektRegMarks::SetMargins(const Rect& inches) {
  bool taken = true;
  for (const auto side : {&Rect::left, &Rect::top, &Rect::right, &Rect::bottom})
    taken &= SetWithin(m_Settings.margins.*side, inches.*side, {0, 0.3, 4}, false);
  return taken;
}

bool JOV_VektRegMarks::SetSensitivity(int64_t sensitivity) {
  // Checked at full width, before the conversion to int could turn a huge number into a small one.
  if (sensitivity < -24 || sensitivity > 24) return false;
  m_Settings.sensitivity = int(sensitivity);
  return true;
}

// Any step from zero up is allowed; the first number, the standard, plays no part in SetWithin.
bool JOV_VektRegMarks::SetSegX(double millimetres) {
  return SetWithin(m_Settings.segmentStepX, millimetres, {0, 0, kFarthest}, false);
}
bool JOV_VektRegMarks::SetSegY(double millimetres) {
  return SetWithin(m_Settings.segmentStepY, millimetres, {0, 0, kFarthest}, false);
}

void JOV_VektRegMarks::WriteXml(const char* name, JOV_XmlWriter& writer) const {
  const RegMarkSettings& s = m_Settings;
  (writer << '<' << name).Attribute("t", GetMarkLayoutWord(s.kind));
  writer.Attribute("ot", kPlacementWords[size_t(s.offsetType)]).Attribute("thick", s.thickness);
  writer.Attribute("size", s.size).Attribute("margin", s.offset).Attribute("sens", s.sensitivity);
  writer.Attribute("bsegx", s.segmentsX).Attribute("bsegy", s.segmentsY);
  writer.Attribute("segx", s.segmentStepX).Attribute("segy", s.segmentStepY);
  writer.Attribute("show", s.show) << " />\n";
}

void JOV_VektRegMarks::WriteShortXml(const char* name, JOV_XmlWriter& writer) const {
  (writer << '<' << name).Attribute("show", m_Settings.show).Attribute("margin", m_Settings.offset);
  writer.Attribute("size", m_Settings.size).Attribute("thick", m_Settings.thickness) << " />\n";
}

void JOV_VektRegMarks::WriteXmlSilhouette(JOV_XmlWriter& writer) const {
  const Rect& margins = m_Settings.margins;
  (writer << "<regmarks_silhouette").Attribute("show", m_Settings.show);
  writer.Attribute("margin_l", margins.left).Attribute("margin_r", margins.right);
  writer.Attribute("margin_t", margins.top).Attribute("margin_b", margins.bottom);
  writer.Attribute("size", m_Settings.size).Attribute("thick", m_Settings.thickness) << " />\n";
}

// Values are gathered in a copy and pass through SetSettings, so a file is held to the same ranges
// as the user. An unknown placement word keeps the present one.
void JOV_VektRegMarks::ReadXml(const JOV_XmlNode& element) {
  RegMarkSettings s = m_Settings;
  const auto placement = std::ranges::find(kPlacementWords, element.FindAttribute("ot"));
  s.offsetType = placement == std::end(kPlacementWords)
                     ? s.offsetType
                     : MarkPlacement(placement - kPlacementWords);
  element.GetAttribute("show", s.show);
  element.GetAttribute("thick", s.thickness);
  element.GetAttribute("size", s.size);
  element.GetAttribute("margin", s.offset);
  element.GetAttribute("sens", s.sensitivity);
  element.GetAttribute("bsegx", s.segmentsX);
  element.GetAttribute("bsegy", s.segmentsY);
  element.GetAttribute("segx", s.segmentStepX);
  element.GetAttribute("segy", s.segmentStepY);
  element.GetAttribute("margin_l", s.margins.left);
  element.GetAttribute("margin_r", s.margins.right);
  element.GetAttribute("margin_t", s.margins.top);
  element.GetAttribute("margin_b", s.margins.bottom);
  SetSettings(s);
}

void JOV_VektRegMarks::SavePrefs(const char* prefix, JOV_Settings& store) const {
  // The names after the prefix must match those in LoadPrefs. The kind, the margins and whether
  // the marks are shown aren't stored, so loading leaves them alone.
  const std::string key = prefix;
  store.SetDouble((key + "_offset").c_str(), m_Settings.offset);
  store.SetDouble((key + "_size").c_str(), m_Settings.size);
  store.SetDouble((key + "_thick").c_str(), m_Settings.thickness);
  store.SetBool((key + "_seg_marks").c_str(), m_Settings.segmentsX);
  store.SetDouble((key + "_segx").c_str(), m_Settings.segmentStepX);
  store.SetDouble((key + "_segy").c_str(), m_Settings.segmentStepY);
  store.SetLong((key + "_sens").c_str(), m_Settings.sensitivity);
  store.SetLong((key + "_offset_type").c_str(), long(m_Settings.offsetType));
}

void JOV_VektRegMarks::LoadPrefs(const char* prefix, const JOV_Settings& store) {
  const std::string key = prefix;
  RegMarkSettings s = m_Settings;
  store.GetDouble((key + "_offset").c_str(), s.offset);
  store.GetDouble((key + "_size").c_str(), s.size);
  store.GetDouble((key + "_thick").c_str(), s.thickness);
  store.GetBool((key + "_seg_marks").c_str(), s.segmentsX);
  store.GetDouble((key + "_segx").c_str(), s.segmentStepX);
  store.GetDouble((key + "_segy").c_str(), s.segmentStepY);
  store.GetInt((key + "_sens").c_str(), s.sensitivity);
  // The number may be no placement at all; SetOffsetType then ignores it and the rest is still
  // loaded.
  if (int type = 0; store.GetInt((key + "_offset_type").c_str(), type))
    s.offsetType = MarkPlacement(type);
  SetSettings(s);
}

void JOV_VektRegMarks::DeleteMarks() {
  m_vMarks.clear();
  m_nLayoutError = kNoError;
  m_rcMarkArea = {};
  m_Expected = {};
  m_nSegments = {1, 1};
  m_fSegmentSpacing = 0;
  // Positions measured for the old marks would otherwise be compared with the expected ones of the
  // next layout.
  ClearMeasuredMarks();
}

bool JOV_VektRegMarks::IsScanned() const {
  return m_Sheet.page.mode == JOV_VektRegistrationArea::kCorners &&
         GetStyleRow().scan != MarkStyleRow::kScanIgnored;
}

// Segment marks, arrow and bar have no corner, and an empty optional equals none, so they are
// never returned.
const PrintedMark* JOV_VektRegMarks::GetMark(MarkCorner corner) const {
  for (const PrintedMark& mark : m_vMarks)
    if (mark.corner == corner) return &mark;
  return nullptr;
}

bool JOV_VektRegMarks::FitsInside(const Rect& rect) const {
  // Grown a little, so that rounding doesn't push out a mark that lies exactly on the edge.
  // Without marks and without an error the answer is true.
  const Rect room = Grown(rect * kInch, kSamePoint);
  // The arrow is for the user alone.
  return m_nLayoutError == kNoError && std::ranges::all_of(m_vMarks, [&](const PrintedMark& mark) {
           return mark.grey || room.Contains(mark.GetBounds());
         });
}

std::vector<std::unique_ptr<JOV_VektObject>> JOV_VektRegMarks::CreateObjects() const {
  // Making them changes no document.
  const int64_t modified = JOV_VektObject::GetModifiedCount();
  std::vector<std::unique_ptr<JOV_VektObject>> objects;
  for (const PrintedMark& mark : m_vMarks)
    objects.push_back(CreateObject(mark, m_Settings.thickness));
  // Takes back what the new shapes added: if the count went from 100 to 104, this adds -4.
  JOV_VektObject::AddModifiedCount(modified - JOV_VektObject::GetModifiedCount());
  return objects;
}

void JOV_VektRegMarks::Draw(JOV_GfxContext2d& context, uint32_t numberColor) const {
  context.Save();
  for (const auto& object : CreateObjects()) object->Draw(context, kDrawStroke | kDrawFill);
  context.SetColor(numberColor);
  for (const PrintedMark& mark : m_vMarks) {
    if (!mark.number) continue;
    const Rect box = mark.GetBounds();
    // Bit 1 of the corner puts the number to the right of the mark, else to the left; bit 2 sets
    // it at the lower edge, else near the top. The corner is read unchecked, so a numbered mark
    // must have one.
    context.TextOut(std::to_string(mark.number),
                    *mark.corner & 1 ? box.right + 0.1 * kInch : box.left - 0.15 * kInch,
                    *mark.corner & 2 ? box.bottom : box.top + 0.1 * kInch);
  }
  context.Restore();
}
void JOV_VektRegMarks::DrawOnCanvas(JOV_GfxContext2d& context) const { Draw(context, kBlack); }
void JOV_VektRegMarks::DrawOutput(JOV_GfxContext2d& context) const { Draw(context, kNumberGrey); }

void JOV_VektRegMarks::DrawAlignmentLines(JOV_GfxContext2d& context) const {
  const Rect& r = m_rcMarkArea;
  // The second point is a direction, not an end: each line is one inch long. For an area from (2,
  // 3) to (10, 8) in landscape, they run from (2, 1) to (3, 1) and from (10, 10) to (9, 10).
  const auto line = [&](Point from, Point towards) {
    Trace(context, {from * kInch, (from + towards) * kInch});
  };
  context.Save();
  context.SetColor(kBlack);
  context.SetLineWidth(1);
  if (m_Sheet.landscape) {
    line({r.left, r.top - 2}, {1, 0});
    line({r.right, r.bottom + 2}, {-1, 0});
  } else {
    line({r.left - 2, r.bottom}, {0, -1});
    line({r.right + 2, r.top}, {0, 1});
  }
  context.Stroke();
  context.Restore();
}

void JOV_VektRegMarks::DrawCrossHair(JOV_GfxContext2d& context, Point at) const {
  // In inches. A size of 20 mm gives arms of 0.39, which start 0.07 from the middle and end 0.46
  // from it.
  const double gap = 0.07, arm = m_Settings.size / 25.4 / 2, dot = 0.02;
  context.Save();
  context.SetColor(kBlack);
  for (const Point way : {Point{-1, 0}, Point{1, 0}, Point{0, -1}, Point{0, 1}})
    Trace(context, {(at + way * gap) * kInch, (at + way * (gap + arm)) * kInch});
  context.Stroke();
  // The dot is a line as wide as it is long, 0.04 inches, which butt caps leave square. The arms
  // are stroked before this, while the context still has its thinner width.
  context.SetLineWidth(2 * dot * kInch);
  context.SetLineCap(int(StrokeCap::kButt));
  Trace(context, {(at - Point{dot, 0}) * kInch, (at + Point{dot, 0}) * kInch});
  context.Stroke();
  context.Restore();
}

std::optional<MarkCorrection> JOV_VektRegMarks::ComputeTransform(Point unitsPerInch) const {
  if (m_vMarks.empty()) return {};
  MarkMethod method = GetStyleRow().method;
  if (method == MarkMethod::kOffsetOnly) {
    // Measured marks play no part here. The offset leads from the expected mark to the corner of
    // the mat: with a 12 by 12 mat in landscape and the bottom right mark expected at (11, 11.5),
    // it is (1, 0.5).
    const Point corner = {m_Sheet.mat.x, m_Sheet.landscape ? m_Sheet.mat.y : 0};
    return MarkCorrection{
        .offset = corner - m_Expected[m_Sheet.landscape ? kBottomRightMark : kTopRightMark]};
  }
  // Corners from a scan are no rectangle.
  if (IsScanned() && GetStyleRow().scan == MarkStyleRow::kScanFourMarks)
    method = MarkMethod::kFourMarks;

  // A copy, so that m_Measured stays in machine units and this can be called again. At 400 units
  // per inch, 800 becomes 2 inches; corners not measured stay empty.
  MeasuredMarks inches = m_Measured;
  for (auto& mark : inches)
    if (mark) mark = Point{mark->x / unitsPerInch.x, mark->y / unitsPerInch.y};
  const auto correction = ComputeMarkCorrection(method, m_Expected, inches);
  // Those from a photo lie as it shows them, whatever size the user gave it.
  if (!correction || AreFromPhoto()) return correction;
  // A printed sheet stretches along one edge as along the other, but for the aim: else the design
  // has changed since.
  const double length = std::min(m_rcMarkArea.Width(), m_rcMarkArea.Height());
  // The difference in stretch, as inches along the shorter side of the mark area.
  const double uneven = std::abs(correction->stretch.x - correction->stretch.y) * length;
  // With a shorter side of 6 inches the limit is 0.22. Stretches of 1.01 and 1.00 differ by 0.06
  // and pass; 1.05 and 1.00 differ by 0.3, and there is no correction.
  return uneven <= 0.1 + 0.02 * length ? correction : std::nullopt;
}
