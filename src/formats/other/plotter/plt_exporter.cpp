/*
 * Turns the paths to be cut into pen commands, all appended to one string. Finish writes the
 * header, then hands each path to one Pen, which scales points to whole plotter units and counts
 * them across all paths. Once the count passes the limit nothing more is written, and Finish gives
 * no file rather than a part of one.
 */
#include "formats/other/plotter/plt_exporter.h"

#include "document/objects/object.h"
#include "foundation/limits.h"
#include "geometry/units.h"

namespace {

using Options = JOV_VektExportOptions;
using Point = JOV_Point<double>;
using Place = JOV_Point<long>;  // in the plotter's units

class Pen {
 public:
  Pen(const Options& options, std::string& text)
      : m_options(options), m_text(text), m_dScale(options.nPlotterUnits / kDocumentUnitsPerInch) {}

  bool IsFull() const { return m_nPoints > limits::kPlottedPoints; }

  void Draw(const JOV_VektPath& path) {
    if (path.IsPierce()) {
      for (const JOV_VektPoint& hole : path.GetNodes()) Stab(hole.Position());
      return;
    }
    bool isDown = false;
    path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
      // The pen is lifted only before the first segment, so a path without segments writes
      // nothing.
      if (!std::exchange(isDown, true)) Write("PU", segment.start->Position());
      if (segment.IsCurve()) WriteCurve(segment.GetCurve());
      Write("PD", segment.end->Position());
    });
  }

 private:
  /// Most programs leave out what has no length. None begins off the sheet.
  void Stab(Point hole) {
    // A tenth of a millimetre to either side, but at least one unit: at 1016 units to the inch, 4.
    const long reach = std::max(std::lround(m_options.nPlotterUnits * 0.1 / 25.4), 1L);
    const Place place = GetPlace(hole);
    // With a reach of 4, a hole at 10 begins at 6 and one at 2 begins at 0 instead of -2. One that
    // is already at -5 begins there.
    Write("PU", Place{std::max(place.x - reach, std::min(place.x, 0L)), place.y});
    Write("PD", Place{place.x + reach, place.y});
  }

  /// All but its last move.
  void WriteCurve(const JOV_BezierCurve& curve) {
    // Spares up to 100,000 refused moves for each further curve.
    if (IsFull()) return;
    const long quality = m_options.nCurveResolution;
    // The length aimed at for each move, in plotter units: a curve 1000 units long takes 100 moves
    // at quality 2 and 25 at the coarsest.
    const double step = quality == 2 ? 10 : quality == 1 ? 30 : 40;
    constexpr double kMostMoves = 100'000;  // a stray point far away makes a curve of any length
    // The small addition keeps a quotient just below a whole number from losing a move when it is
    // cut to a long.
    const long moves =
        long(std::clamp(curve.ComputeLength() * m_dScale / step + 1e-6, 3., kMostMoves));
    for (long i = 1; i < moves; ++i) Write("PD", curve.GetPointAtTFrom(double(i) / moves));
  }

  Place GetPlace(Point point) const {
    const Options::Origin origin = m_options.nPlotterOrigin;
    long x = std::lround(point.x * m_dScale), y = std::lround(point.y * m_dScale);
    // An origin on the right or at the bottom mirrors that axis within the page: at 1016 units to
    // the inch and a width of 10, x = 100 becomes 10060.
    if (origin == Options::kTopRight || origin == Options::kBottomRight)
      x = std::lround(m_options.fPageWidth * m_options.nPlotterUnits) - x;
    if (origin == Options::kBottomLeft || origin == Options::kBottomRight)
      y = std::lround(m_options.fPageHeight * m_options.nPlotterUnits) - y;
    return {x, y};
  }

  void Write(const char* command, Point point) { Write(command, GetPlace(point)); }
  void Write(const char* command, Place place) {
    limits::Check(0);
    // Counted before it is written, so the first point over the limit is already left out, and
    // IsFull stays true from then on.
    if (++m_nPoints; IsFull()) return limits::Refuse();
    m_text += command + std::to_string(place.x) + ',' + std::to_string(place.y) + ';';
  }

  const Options& m_options;
  std::string& m_text;
  double m_dScale;
  uint64_t m_nPoints = 0;
};

}  // namespace

std::optional<std::string> JOV_VektObjectExporterPlt::Finish() {
  const Options& options = GetOptions();
  if (options.nPlotterUnits < 1 || options.nPlotterUnits > kMostUnits) return std::nullopt;

  std::string text =
      FormatString("IN;VS%ld,1;PW%.3f,1;P0;", options.nPenVelocity, options.fPenWidth).Std();
  Pen pen(options, text);
  VisitCutPaths([&pen](const JOV_VektPath& path, const auto&, const auto&) { pen.Draw(path); });
  if (pen.IsFull()) return std::nullopt;
  return std::move(text) + "PU0,0;!PG;";
}
