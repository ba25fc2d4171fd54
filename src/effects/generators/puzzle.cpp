/*
 * Generates a jigsaw puzzle as one shape: a border and the wavy lines with knobs that divide it.
 * GeneratePuzzle checks the numbers, has the generator make one grid per direction, and then draws
 * the lines between columns and, mirrored, those between rows. All chance comes from one seeded
 * engine, so the same settings give the same puzzle, and the order of the calls and draws is part
 * of the result. The window picks the starting values and a new seed on request.
 */
#include <random>

#include "document/data.h"
#include "document/objects/shape.h"
#include "document/paths/path_polygons.h"
#include "effects/generators/generator_dialog.h"
#include "foundation/random.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/workspace.h"

namespace {

enum PuzzleTexts {
  kPuzzle = 119103,
  kPiecesTooSmall = 119020,
  kCornersTooRound = 119021,
  kPieceCount = 119022
};
using Point = JOV_Point<double>;
constexpr int64_t kMostLines = 200;

/// Makes the lines between columns; those between rows are the same with x and y exchanged.
class JOV_VektPuzzleGenerator {
 public:
  explicit JOV_VektPuzzleGenerator(uint32_t seed) : m_Random(seed) {}

  /// From 0 to the length.
  std::vector<double> MakeGrid(double length, int64_t count, double jitter) {
    // With length 400, 4 pieces and jitter 0.5 a cell is 100, and the lines near 100, 200 and 300
    // move by at most 5. Both ends stay exact, so that the lines meet the border.
    const double cell = length / double(count);
    std::vector<double> grid{0};
    for (int64_t i = 1; i < count; ++i) grid.push_back(cell * (double(i) + Draw(0.1 * jitter)));
    grid.push_back(length);
    return grid;
  }

  void AddLines(const std::vector<double>& xs, const std::vector<double>& ys,
                const Matrix3x3& onPage, JOV_VektPathList& paths) {
    const double cell = xs.back() / double(xs.size() - 1);
    // The first and last positions are the border and are skipped; with a single column nothing is
    // drawn. Each line is one open path with an edge per row.
    for (size_t column = 1; column + 1 < xs.size(); ++column) {
      JOV_VektPath line;
      for (size_t row = 0; row + 1 < ys.size(); ++row)
        AddEdge({xs[column], ys[row]}, {xs[column], ys[row + 1]}, cell, line);
      line.TransformAndBake(onPage);
      AddCopy(paths, line);
    }
  }

 private:
  /// To either side.
  double Draw(double most) { return (double(m_Random()) / double(m_Random.max()) * 2 - 1) * most; }

  /// It bulges to one side, and has its knob on the other.
  void AddEdge(Point from, Point to, double cell, JOV_VektPath& line) {
    const Point handle = (to - from) * 0.2;
    // Without any bulge a knob reaches so far that it can meet the one around the corner.
    const double bulge = Draw(0.09);
    // The sum lies between 0.06 and 0.15 of a cell, to either side. A draw of 0.05 in a cell of
    // 100 moves the middle 11 to the right, and the tip below then lies 30 to the left of that.
    const Point middle = (from + to) * 0.5 + Point((bulge + std::copysign(0.06, bulge)) * cell, 0);
    // Only the outer half of each curve is kept. On an edge 100 long they end at 25 and start
    // again at 75, and the knob fills the gap.
    JOV_BezierCurve first =
        JOV_BezierCurve{from, from + handle, middle - handle, middle}.Split(0.5).first;
    JOV_BezierCurve last =
        JOV_BezierCurve{middle, middle + handle, to - handle, to}.Split(0.5).second;

    // Handles that cross give the knob its narrow neck and its wide head.
    const Point tip = middle + Point(middle.x < from.x ? 0.3 * cell : -0.3 * cell, 0);
    const double width = GetPointDistance(first.end, last.start);
    // Has opposite signs in the two curves at the tip, which tilts the knob; in a cell of 60 it is
    // at most 3.
    const double lean = Draw(std::min(5.0, 0.05 * cell));
    const JOV_BezierCurve out{first.end, Interpolate(last.start, tip, 0.4 + Draw(0.1)),
                              tip + Point(lean, -(1 + Draw(0.15)) * width), tip};
    const JOV_BezierCurve back{tip, tip + Point(-lean, (1 + Draw(0.15)) * width),
                               Interpolate(first.end, tip, 0.4 + Draw(0.1)), last.start};
    // Turns the handle to lie opposite the knob's first one but keeps its length, so that the edge
    // runs into the knob without a corner. It needs `out` and `back` finished; the other end is
    // treated alike.
    first.control2 =
        first.end + Unit(first.end - out.control1) * GetPointDistance(first.end, first.control2);
    last.control1 =
        last.start + Unit(last.start - back.control2) * GetPointDistance(last.start, last.control1);
    for (const JOV_BezierCurve& curve : {first, out, back, last}) AppendSegment(line, {curve});
  }

  std::mt19937 m_Random;
};

class JOV_VektPuzzleGeneratorDialog : public GeneratorDialog<PUZZLE_SETTINGS> {
 public:
  explicit JOV_VektPuzzleGeneratorDialog(Workspace& workspace)
      : GeneratorDialog(workspace, "JOVNS_VektPuzzleGeneratorWindowController", kPuzzle,
                        GeneratePuzzle) {
    const Point mat = workspace.GetCurrentData()->GetMatSizeOriented();
    // About one piece per inch of the mat's width, used for rows and columns alike: a width of
    // 12.5 gives 12.
    const int64_t count = std::clamp<int64_t>(int64_t(mat.x), 1, kMostLines);
    m_Settings = {mat.x, mat.y, 0, count, count};
    // Has to follow the assignment above, which resets the seed to its default.
    m_Settings.nSeed = uint32_t(RandomInt());
    AddLength('ePzw', m_Settings.dWidth, {0.1, 99999, 1}, 2);
    AddLength('ePzh', m_Settings.dHeight, {0.1, 99999, 1}, 2);
    AddLength('ePzr', m_Settings.dCornerRadius, {0, 1000, 0.5, 0.5, 0.5}, 2);
    AddCount('eCol', m_Settings.nColumns, {1, kMostLines});
    AddCount('eRow', m_Settings.nRows, {1, kMostLines});
  }

 private:
  bool OnCommand(long id) override {
    // The next seed gives other lines with all other settings unchanged.
    if (id == 'bUpd') ++m_Settings.nSeed;
    return FxDialog::OnCommand(id);
  }
  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    SetNote(FormatString(kPieceCount, int(m_Settings.nRows * m_Settings.nColumns)));
    FxDialog::ShowResult(std::move(scene), result);
  }
};

const CommandRows kCommands{{'mOPz', ShowFx<JOV_VektPuzzleGeneratorDialog>}};

}  // namespace

OperationResult GeneratePuzzle(const PUZZLE_SETTINGS& settings) {
  const Point size = Point(settings.dWidth, settings.dHeight) * kDocumentUnitsPerInch;
  const double radius = settings.dCornerRadius * kDocumentUnitsPerInch;
  if (!(size.x > 0 && size.y > 0 && size.x + size.y < kFarthest && radius >= 0) ||
      std::min(settings.nRows, settings.nColumns) < 1 ||
      std::max(settings.nRows, settings.nColumns) > kMostLines)
    return OperationResult::Refuse(kRefusalBadNumbers);
  // The shorter side of an average piece sets both limits below. At full jitter the first line may
  // stand at 0.9 of a cell from the corner, so a larger radius could reach it. A single piece has
  // no lines and may be rounder.
  const double cell = std::min(size.x / double(settings.nColumns), size.y / double(settings.nRows));
  if (cell < 0.1 * kDocumentUnitsPerInch - kSamePoint)
    return OperationResult::Refuse(kPiecesTooSmall);
  // The lines have to end on the straight parts of the border.
  if (radius > 0.9 * cell && settings.nRows * settings.nColumns > 1)
    return OperationResult::Refuse(kCornersTooRound);

  ObjectPointer shape = std::make_unique<JOV_VektObjectShape>();
  JOV_VektPathList& paths = shape->GetOwnPaths();
  const JOV_Rect<double> border(0, 0, size.x, size.y);
  radius > 0 ? paths.AddRoundedRect(border, radius) : paths.AddRect(border);
  JOV_VektPuzzleGenerator generator(settings.nSeed);
  // Both grids must exist before any line is drawn, as edges run from crossing to crossing. Three
  // columns and two rows give two lines of two edges and one line of three.
  const std::vector<double> xs = generator.MakeGrid(size.x, settings.nColumns, settings.dJitterX);
  const std::vector<double> ys = generator.MakeGrid(size.y, settings.nRows, settings.dJitterY);
  generator.AddLines(xs, ys, {}, paths);
  // The matrix exchanges x and y, so the lines between rows pass through the same crossings as
  // those between columns.
  generator.AddLines(ys, xs, Matrix3x3::Affine(0, 1, 1, 0, 0, 0), paths);
  shape->SetName("Puzzle");
  shape->SetFillColor(JOV_Color::kWhite);
  shape->SetFillType(FillType::kNone);
  shape->SetStrokeType(StrokeType::kColor);
  shape->SetStrokeColor(JOV_Color::kBlack);
  shape->SetCutDrawType(CutDrawType::kPrintCutCut);  // no lines across the photo below
  ObjectChange change;
  change.Add(ObjectChange::kOnTop, nullptr, std::move(shape));
  return change;
}
