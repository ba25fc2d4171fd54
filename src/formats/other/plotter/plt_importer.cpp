// HP-GL plotter files come in as the pen draws them, one shape for each page and line type. Fills
// are their edges; pens and labels are left out.

#include <map>

#include "document/operations/split.h"
#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "formats/other/plain_shapes.h"
#include "formats/other/plotter/hpgl_labels.h"
#include "formats/other/plotter/hpgl_line_types.h"
#include "formats/other/plotter/hpgl_scanner.h"
#include "formats/other/plotter/plt_exporter.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Outline = ObjectBuilder::Outline;
using Numbers = std::vector<double>;

constexpr double kUnitsPerInch = 1016;
constexpr Point kLargestSheet{33600, 47520};
constexpr Point kUsualTicks{0.5, 0.5};

double GetOr(const Numbers& numbers, size_t index, double otherwise = 0) {
  return index < numbers.size() ? numbers[index] : otherwise;
}
Point GetPoint(const Numbers& numbers, size_t index) {
  return {GetOr(numbers, index), GetOr(numbers, index + 1)};
}

bool IsSame(const Outline& a, const Outline& b) {
  return std::ranges::equal(a, b, [](const JOV_VektPath& one, const JOV_VektPath& other) {
    return std::ranges::equal(one.GetNodes(), other.GetNodes(), {}, &JOV_VektPoint::Position,
                              &JOV_VektPoint::Position);
  });
}

/// It is no speck, whose ends would meet wherever they lie.
bool IsLoop(const JOV_VektPath& path) {
  const JOV_Rect<double>& box = path.GetCurveBounds();
  return path.GetNodeCount() > 3 && std::max(box.Width(), box.Height()) > 2;
}

/// Carries out commands. Points are in the file's own units, which the builder's matrix scales.
class Plotter {
 public:
  explicit Plotter(ObjectBuilder& builder) : m_builder(builder) {
    builder.SetUnits(kDocumentUnitsPerInch / kUnitsPerInch, builder.kYUp);
  }

  /// False when the drawing has ended.
  bool Run(int command, const Numbers& numbers, std::string_view text) {
    const Point first = GetPoint(numbers, 0);
    const auto has = [&](size_t count) {
      if (numbers.size() < count) m_builder.NoteGap(kGapParts);
      return numbers.size() >= count;
    };
    // The commands that come in two forms take relative points in the one with an R.
    const Point base = (command & 0xFF) == 'R' || command == Mnemonic("RT") ? m_pen : Point();
    switch (command) {
      case Mnemonic("PU"):
      case Mnemonic("PD"):
        m_bDown = command == Mnemonic("PD");
        m_bDrawing &= m_bDown;
        MoveAlong(numbers);
        break;
      case Mnemonic("PA"):
      case Mnemonic("PR"):
        m_bRelative = command == Mnemonic("PR");
        MoveAlong(numbers);
        break;
      case Mnemonic("PE"):
        MoveAlongEncoded(text);
        break;
      case Mnemonic("AA"):
      case Mnemonic("AR"):
        if (has(3)) Swing(base + first, numbers[2], GetOr(numbers, 3));
        break;
      case Mnemonic("AT"):
      case Mnemonic("RT"):
        if (has(4)) SwingThrough(base + first, base + GetPoint(numbers, 2), GetOr(numbers, 4));
        break;
      case Mnemonic("BZ"):
      case Mnemonic("BR"):
        Curve(numbers, command == Mnemonic("BR"));
        break;
      case Mnemonic("CI"):
        if (has(1)) Circle(numbers[0], GetOr(numbers, 1));
        break;
      case Mnemonic("EA"):
      case Mnemonic("ER"):
      case Mnemonic("RA"):
      case Mnemonic("RR"):
        if (has(2)) Rectangle(base + first);
        break;
      case Mnemonic("EW"):
      case Mnemonic("WG"):
        if (has(3)) Wedge(numbers[0], numbers[1], numbers[2], GetOr(numbers, 3));
        break;
      case Mnemonic("PM"):
        SetPolygonMode(GetOr(numbers, 0));
        break;
      case Mnemonic("EP"):
      case Mnemonic("FP"):
        DrawPolygon(command == Mnemonic("FP"));
        break;
      case Mnemonic("XT"):
      case Mnemonic("YT"):
        Tick(command == Mnemonic("XT"));
        break;
      case Mnemonic("BL"):
        m_keptLabel = text;
        break;
      case Mnemonic("PB"):
        if (m_keptLabel.empty() || !m_builder.Step(m_keptLabel.size())) break;
        JumpTo(m_labels.WriteBlock(m_keptLabel, m_scaling.Map(m_pen), m_p2 - m_p1));
        m_builder.NoteGap(kGapText);
        break;
      case Mnemonic("LB"):
        JumpTo(m_labels.Write(text, m_scaling.Map(m_pen), m_p2 - m_p1));
        [[fallthrough]];
      case Mnemonic("SM"):
        if (!text.empty()) m_builder.NoteGap(kGapText);
        break;
      case Mnemonic("CP"):
        JumpTo(m_labels.Skip(numbers, m_scaling.Map(m_pen), m_p2 - m_p1));
        break;
      case Mnemonic("PG"):
        EndPage();
        break;
      case Mnemonic("TB"):
        // Cutters' files begin each block of a job so; what follows the second is no drawing.
        if (m_nBlocks++ > 0)
          m_dOffset += GetOr(numbers, 2) + 100 * kUnitsPerInch / kDocumentUnitsPerInch;
        UpdateMatrix();
        return m_nBlocks <= 2;
      default:
        SetUp(command, numbers);
    }
    return true;
  }

  void EndPage() {
    SetPolygonMode(2);
    KeepLines();
    m_builder.SetMatrix({});
    for (auto& [dashes, outline] : std::exchange(m_lines, {})) {
      for (JOV_VektPath& path : outline) {
        if (path.IsClosed() || !IsLoop(path)) continue;
        if (!path.CloseIfEndsMeet()) CloseWhereRepeated(path);
      }
      m_builder.SetOutline(std::move(outline));
      m_builder.Paint({ImportPaint::Stroke().look, dashes});
    }
    UpdateMatrix();
    m_lastArea.clear();
  }

 private:
  /// Puts what has been drawn aside, as far as it lies in the window, before that or the line type
  /// changes.
  void KeepLines() {
    m_bDrawing = false;
    for (JOV_VektPath& path : m_builder.TakeOutline()) {
      Outline& kept = m_lines[m_vDashes];
      if (!m_window)
        kept.push_back(std::move(path));
      else
        std::ranges::move(ClipToRect(path, *m_window), std::back_inserter(kept));
    }
  }

  // Neither changes within a polygon.
  void SetWindow(const Numbers& corners) {
    if (m_page || (!m_window && corners.size() < 4)) return;
    KeepLines();
    m_window.reset();
    if (corners.size() < 4) return;
    const Point a = m_builder.GetFullMatrix().Map(GetPoint(corners, 0));
    const Point b = m_builder.GetFullMatrix().Map(GetPoint(corners, 2));
    m_window = BoxBetween(a, b);
  }
  /// None unless the file has named its sheet, along whose longer side x runs until it is turned.
  Numbers GetSheetCorners() const {
    const auto [shorter, longer] = std::minmax(m_sheet.x, m_sheet.y);
    if (!(shorter > 0)) return {};
    const bool isTurned = std::abs(std::sin(m_dAngle)) > 0.5;
    const Point a = m_scaling.Inverse().Map({});
    const Point b =
        m_scaling.Inverse().Map(isTurned ? Point{shorter, longer} : Point{longer, shorter});
    return {a.x, a.y, b.x, b.y};
  }
  void UpdateDashes() {
    Numbers dashes = m_lineTypes.GetDashes(Length(m_p2 - m_p1));
    if (m_page || dashes == m_vDashes) return;
    KeepLines();
    m_vDashes = std::move(dashes);
  }

  void SetUp(int command, const Numbers& numbers) {
    switch (command) {
      case Mnemonic("IN"):
        m_p1 = m_pen = m_sheet = {};
        m_p2 = kLargestSheet;
        m_dAngle = 0;
        m_bDown = false;
        [[fallthrough]];
      case Mnemonic("DF"):
        m_vScale.clear();
        m_bRelative = false;
        m_lineTypes = {};
        m_labels = {};
        m_ticks = kUsualTicks;
        SetWindow({});
        break;
      case Mnemonic("IW"):
        return SetWindow(numbers.empty() ? GetSheetCorners() : numbers);
      case Mnemonic("LT"):
        m_lineTypes.Choose(numbers);
        return UpdateDashes();
      case Mnemonic("UL"):
        m_lineTypes.Define(numbers);
        return UpdateDashes();
      case Mnemonic("TL"):
        m_ticks = numbers.empty() ? kUsualTicks : GetPoint(numbers, 0);
        return;
      case Mnemonic("PS"):
        if (numbers.size() >= 2) m_sheet = m_p2 = GetPoint(numbers, 0);
        break;
      case Mnemonic("IP"):
        m_p2 = numbers.size() >= 4   ? GetPoint(numbers, 2)
               : numbers.size() >= 2 ? m_p2 - m_p1 + GetPoint(numbers, 0)
                                     : kLargestSheet;
        m_p1 = GetPoint(numbers, 0);
        break;
      case Mnemonic("SC"):
        m_vScale = numbers;
        break;
      case Mnemonic("RO"):
        m_dAngle = GetOr(numbers, 0) * kDegree;
        break;
      default:
        return m_labels.Set(command, numbers);
    }
    UpdateMatrix();
    UpdateDashes();
  }

  /// From the file's units to the plotter's.
  Matrix3x3 GetScaling() const {
    if (m_vScale.size() < 4) return {};
    enum Kind { kStretched, kIsotropic, kFactors };
    const Point least{m_vScale[0], m_vScale[2]}, room = m_p2 - m_p1;
    const Point range = Point{m_vScale[1], m_vScale[3]} - least;
    const double kind = GetOr(m_vScale, 4);
    Point factor{room.x / range.x, room.y / range.y}, corner = m_p1;
    if (kind == double(kFactors)) factor = {m_vScale[1], m_vScale[3]};
    // Without corners of its own the file was made for a sheet that we don't know.
    if (kind == double(kIsotropic) || (kind == double(kStretched) && room == kLargestSheet)) {
      const double both = std::min(std::abs(factor.x), std::abs(factor.y));
      factor = {std::copysign(both, factor.x), std::copysign(both, factor.y)};
    }
    if (kind == double(kIsotropic)) {
      corner.x += (room.x - range.x * factor.x) * GetOr(m_vScale, 5, 50) / 100;
      corner.y += (room.y - range.y * factor.y) * GetOr(m_vScale, 6, 50) / 100;
    }
    const Matrix3x3 scaling = Matrix3x3::Translation(-least.x, -least.y) *
                              Matrix3x3::Affine(factor.x, 0, 0, factor.y, corner.x, corner.y);
    return scaling.IsInvertible() ? scaling : Matrix3x3();
  }

  // The pen stays where it is.
  void UpdateMatrix() {
    const Point pen = m_pen == Point() ? m_pen : m_scaling.Map(m_pen);
    m_scaling = GetScaling();
    m_pen = m_scaling.Inverse().Map(pen);
    const double cosine = std::cos(m_dAngle), sine = std::sin(m_dAngle);
    m_builder.SetMatrix(m_scaling * Matrix3x3::Affine(cosine, sine, -sine, cosine, m_dOffset, 0));
    m_bDrawing = false;
  }

  /// Whether the next move draws; the outline then goes on from the pen.
  bool BeginMove() {
    if (m_bDown && !m_bDrawing) m_builder.MoveTo(m_pen);
    return m_bDrawing = m_bDown;
  }

  void MoveTo(Point to) {
    if (BeginMove()) m_builder.LineTo(to);
    m_pen = to;
  }

  /// To a point in plotter units, without a line even if the pen is down.
  void JumpTo(Point to) {
    m_pen = m_scaling.Inverse().Map(to);
    m_bDrawing = false;
  }

  void MoveAlong(const Numbers& numbers) {
    for (size_t i = 0; i + 1 < numbers.size(); i += 2)
      MoveTo((m_bRelative ? m_pen : Point()) + GetPoint(numbers, i));
  }

  // Numbers in base 64 or 32, lowest digit first and the sign in the lowest bit, between flags.
  void MoveAlongEncoded(std::string_view text) {
    bool isSevenBit = false, isUp = false, isAbsolute = false;
    char wanted = 'x';  // or 'y', or the flag whose number it is
    double value = 0, weight = 1, fraction = 1, x = 0;
    for (const uint8_t c : text) {
      const int low = c & 0x7F, base = isSevenBit ? 32 : 64;
      isSevenBit |= low == '7';
      isUp |= low == '<';
      isAbsolute |= low == '=';
      if (low == ':' || low == '>') wanted = char(low);
      if (low < 63 || low == 127) continue;
      value += (low - 63) % base * weight;
      weight *= base;
      if (isSevenBit ? low < 95 : c < 128) continue;
      const double number = std::floor(value / 2) * (std::fmod(value, 2) == 0 ? 1 : -1);
      value = 0;
      weight = 1;
      const char kind = std::exchange(wanted, wanted == 'x' ? 'y' : 'x');
      if (kind == '>') fraction = std::exp2(-number);
      if (kind == 'x') x = number;
      if (kind != 'y') continue;
      m_bDown = !std::exchange(isUp, false);
      MoveTo((std::exchange(isAbsolute, false) ? Point() : m_pen) + Point{x, number} * fraction);
    }
  }

  /// Goes on from a point about a centre, and answers the end. Chords that are longer than the
  /// usual ones are meant to be seen: a circle with those of 60 degrees is a hexagon.
  Point AddArc(Point centre, Point from, double degrees, double chord) {
    constexpr double kUsualChord = 5;
    const Point a = from - centre, b{-a.y, a.x};
    const double sweep = std::clamp(degrees, -360.0, 360.0) * kDegree;
    const auto at = [&](double angle) {
      return centre + a * std::cos(angle) + b * std::sin(angle);
    };
    if (!m_bDrawing) return at(sweep);
    if (!(std::abs(chord) > kUsualChord)) {
      m_builder.Arc(centre, a, b, 0, sweep);
      return at(sweep);
    }
    const double step = std::copysign(std::min(std::abs(chord), 180.0) * kDegree, sweep);
    for (int i = 1; i < sweep / step - 1e-9; ++i) m_builder.LineTo(at(step * i));
    m_builder.LineTo(at(sweep));
    return at(sweep);
  }

  void Swing(Point centre, double degrees, double chord) {
    BeginMove();
    m_pen = AddArc(centre, m_pen, degrees, chord);
  }

  void SwingThrough(Point middle, Point end, double chord) {
    const Point u = middle - m_pen, v = end - m_pen;
    if (v == Point()) return Swing(m_pen + u * 0.5, 360, chord);
    const double turn = Cross(u, v);
    if (std::abs(turn) < 1e-9 * Dot(v, v)) return MoveTo(end);
    const Point centre =
        Point{v.y * Dot(u, u) - u.y * Dot(v, v), u.x * Dot(v, v) - v.x * Dot(u, u)} * (0.5 / turn);
    double degrees = std::atan2(Cross(v - centre, centre), Dot(centre - v, centre)) / kDegree;
    if (degrees * turn < 0) degrees += std::copysign(360, turn);
    Swing(m_pen + centre, degrees, chord);
    m_pen = end;
  }

  void Curve(const Numbers& numbers, bool bRelative) {
    for (size_t i = 0; i + 5 < numbers.size(); i += 6) {
      const Point base = bRelative ? m_pen : Point(), end = base + GetPoint(numbers, i + 4);
      if (BeginMove())
        m_builder.CurveTo(base + GetPoint(numbers, i), base + GetPoint(numbers, i + 2), end);
      m_pen = end;
    }
  }

  // Figures are drawn whether the pen is up or down, and leave it where it was.

  void Tick(bool bOnXAxis) {
    const Point room = (m_p2 - m_p1) * 0.01, at = m_scaling.Map(m_pen);
    const Point across = bOnXAxis ? Point{0, room.y} : Point{room.x, 0};
    m_builder.MoveTo(m_scaling.Inverse().Map(at - across * m_ticks.y));
    m_builder.LineTo(m_scaling.Inverse().Map(at + across * m_ticks.x));
    m_bDrawing = false;
  }

  void Circle(double radius, double chord) {
    m_builder.MoveTo(m_pen + Point{radius, 0});
    m_bDrawing = true;
    AddArc(m_pen, m_pen + Point{radius, 0}, 360, chord);
    m_builder.ClosePath();
    m_bDrawing = false;
  }

  void Rectangle(Point corner) {
    SetPolygonMode(0);
    m_builder.AddRect({m_pen.x, m_pen.y, corner.x, corner.y});
    SetPolygonMode(2);
    DrawPolygon(true);
  }

  void Wedge(double radius, double start, double degrees, double chord) {
    const Point from = m_pen + Point{std::cos(start * kDegree), std::sin(start * kDegree)} * radius;
    SetPolygonMode(0);
    if (std::abs(degrees) < 360) m_builder.MoveTo(m_pen);
    m_builder.LineTo(from);
    m_bDrawing = true;
    AddArc(m_pen, from, degrees, chord);
    SetPolygonMode(2);
    DrawPolygon(true);
  }

  /// 0 begins a polygon, which is kept until it is drawn; 1 ends a part of it and 2 the whole.
  void SetPolygonMode(double mode) {
    if (mode == 0) {
      Outline before = m_builder.TakeOutline();
      if (!m_page) m_page = std::move(before);
    } else if (m_page) {
      if (m_bDrawing) m_builder.ClosePath();
      if (mode == 2) {
        m_polygon = m_builder.TakeOutline();
        m_builder.SetOutline(*std::exchange(m_page, {}));
      }
    }
    m_bDrawing = false;
  }

  // What is filled and then edged is cut once.
  void DrawPolygon(bool bClose) {
    if (m_polygon.empty()) return;
    Outline area = std::exchange(m_polygon, {});
    if (bClose)
      for (JOV_VektPath& path : area) path.Close();
    if (IsSame(area, m_lastArea)) return;
    Outline page = m_builder.TakeOutline();
    page.insert(page.end(), area.begin(), area.end());
    m_builder.SetOutline(std::move(page));
    m_lastArea = std::move(area);
    m_bDrawing = false;
  }

  ObjectBuilder& m_builder;
  Point m_pen;
  bool m_bDown = false;
  bool m_bRelative = false;
  bool m_bDrawing = false;  // the outline ends at the pen

  Point m_sheet;
  Point m_p1, m_p2 = kLargestSheet;  // the corners that scaling refers to
  Numbers m_vScale;
  Matrix3x3 m_scaling;
  double m_dAngle = 0;
  double m_dOffset = 0;
  int m_nBlocks = 0;

  HpglLabels m_labels;
  std::string_view m_keptLabel;
  Point m_ticks = kUsualTicks;  // to either side, in percent of the room between the corners

  std::optional<JOV_Rect<double>> m_window;  // in document units
  HpglLineTypes m_lineTypes;
  Numbers m_vDashes;                   // in plotter units
  std::map<Numbers, Outline> m_lines;  // of this page, by their dashes

  std::optional<Outline> m_page;  // put aside while the builder takes a polygon
  Outline m_polygon;
  Outline m_lastArea;
};

class JOV_VektObjectImporterPlt : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterPlt() : JOV_VektObjectImporter(kSingleAlone) {}

 private:
  ImportFailure Read(std::string_view bytes, const ImportOptions&,
                     ObjectBuilder& builder) override {
    HpglScanner scanner(bytes);
    Plotter plotter(builder);
    while (const int command = scanner.Next()) {
      const Numbers& numbers = scanner.GetNumbers();
      if (!builder.Step() || !plotter.Run(command, numbers, scanner.GetText())) break;
      const bool isMove = command == Mnemonic("PD") || command == Mnemonic("PU") ||
                          command == Mnemonic("PA") || command == Mnemonic("PR");
      if (isMove && scanner.IsAtEnd() && numbers.size() % 2 != 0) return ImportFailure::kDamaged;
    }
    // Among enough bytes of any kind some look like a move.
    if (scanner.CountStrayBytes() > bytes.size() / 10) return ImportFailure::kOtherFormat;
    plotter.EndPage();
    return ImportFailure::kNone;
  }
};

const FileFormatRow kRow({.title = "PLT",
                          .extensions = {"plt", "hpgl"},
                          .makeImporter = Make<JOV_VektObjectImporterPlt>,
                          .makeExporter = Make<JOV_VektObjectExporterPlt>});

}  // namespace
