/*
 * Tests CutOnce, which takes lines that partly coincide and returns what is left to cut of each.
 * Cut flattens those remains into stretches that can be measured, and Check holds them against the
 * original paths: nothing missing, opened ends on another line, no long repeats. Two small
 * drawings pin down exact positions. RandomDesign then makes many overlapping ones from seeds and
 * passes them to Check.
 */
#include "document/output/cut_once.h"

#include <numbers>
#include <random>

#include <gtest/gtest.h>

#include "document/paths/path_list.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;

// Comes to about 0.227. Check allows 1.3 times this before a point counts as missing, and
// GetLongestRepeat takes lines closer than 0.8 times this as the same.
constexpr double kApart = 0.06 / 25.4 * 96;
constexpr double kRunOn = 4;

JOV_VektPath Rect(double left, double top, double right, double bottom) {
  // The path belongs to a temporary list, so it has to be returned as a copy.
  return *JOV_VektPathList().AddRect({left, top, right, bottom});
}

JOV_VektPath Circle(Point center, double radius) {
  return *JOV_VektPathList().AddOval(
      {center.x - radius, center.y - radius, center.x + radius, center.y + radius});
}

/// What is cut of some lines, flattened.
struct Cut {
  struct Stretch {
    Polygon points;
    size_t nLine;
    // The joined flags stay false for a whole line, which is built without them.
    bool bWhole, bStartJoined, bEndJoined;
  };

  explicit Cut(const std::vector<CutLine>& lines) {
    const auto rests = CutOnce(lines);
    for (size_t i = 0; i < lines.size(); ++i) {
      // No value means that the line is cut as it was given. A value holds the parts left of it,
      // and an empty one adds no stretch at all.
      if (!rests[i]) stretches.push_back({PathToPolyline(*lines[i].pPath), i, true});
      if (rests[i])
        for (const auto& [path, bStartJoined, bEndJoined] : *rests[i])
          stretches.push_back({PathToPolyline(path), i, false, bStartJoined, bEndJoined});
    }
  }
  explicit Cut(const std::vector<JOV_VektPath>& paths) : Cut(MakeLines(paths)) {}

  static std::vector<CutLine> MakeLines(const std::vector<JOV_VektPath>& paths) {
    std::vector<CutLine> lines;
    // Keeps pointers to the paths, so the vector passed in must outlive the lines.
    for (const JOV_VektPath& path : paths) lines.push_back({.pPath = &path, .dRunOn = kRunOn});
    return lines;
  }

  std::vector<double> GetLengths(size_t nLines) const {
    std::vector<double> lengths(nLines);
    for (const Stretch& stretch : stretches) lengths[stretch.nLine] += GetLength(stretch.points);
    return lengths;
  }
  static double GetLength(const Polygon& points) {
    double length = 0;
    for (size_t i = 1; i < points.size(); ++i) length += GetPointDistance(points[i - 1], points[i]);
    return length;
  }

  // The exception is found by address and must be an element of stretches, not a copy. With
  // nothing to measure against the result is HUGE_VAL.
  double GetDistance(Point point, const Stretch* except = nullptr) const {
    double nearest = HUGE_VAL;
    for (const Stretch& stretch : stretches)
      for (size_t i = 1; i < stretch.points.size() && &stretch != except; ++i)
        nearest = std::min(
            nearest, GetPointSegmentDistance(point, stretch.points[i - 1], stretch.points[i]));
    return nearest;
  }

  std::vector<Stretch> stretches;
};

std::vector<Point> Sample(const Polygon& line, double step) {
  std::vector<Point> samples;
  for (size_t i = 1; i < line.size(); ++i) {
    // Splits a segment into parts no longer than step and takes their middles: a length of 2.5
    // with step 1 gives three samples, at 1/6, 1/2 and 5/6.
    const int count = int(GetPointDistance(line[i - 1], line[i]) / step) + 1;
    for (int k = 0; k < count; ++k)
      samples.push_back(Interpolate(line[i - 1], line[i], (k + 0.5) / count));
  }
  return samples;
}

/// How far one stretch runs along others without a break.
double GetLongestRepeat(const Cut& cut) {
  double longest = 0;
  for (const Cut::Stretch& stretch : cut.stretches) {
    double run = 0;
    for (size_t i = 1; i < stretch.points.size(); ++i) {
      const Point a = stretch.points[i - 1], b = stretch.points[i], way = Unit(b - a);
      const int count = int(GetPointDistance(a, b)) + 1;
      for (int k = 0; k < count; ++k) {
        const Point at = Interpolate(a, b, (k + 0.5) / count);
        bool bRepeats = false;
        for (const Cut::Stretch& other : cut.stretches)
          for (size_t j = 1; j < other.points.size() && &other != &stretch; ++j) {
            const Point c = other.points[j - 1], d = other.points[j];
            // Below 0.1 the directions differ by less than about 6 degrees, and the absolute value
            // lets lines in opposite directions count too. Without this, mere crossings would look
            // like repeats.
            bRepeats |= std::abs(Cross(Unit(d - c), way)) < 0.1 &&
                        GetPointSegmentDistance(at, c, d) < kApart * 0.8;
          }
        // The run goes on across corners, since it is reset by a sample without a neighbour and
        // not by a new segment.
        run = bRepeats ? run + GetPointDistance(a, b) / count : 0;
        longest = std::max(longest, run);
      }
    }
  }
  return longest;
}

/// Nothing is missing, every opened end lies on another line, and nothing is there twice but the
/// ends that run on.
void Check(const std::vector<JOV_VektPath>& paths) {
  const Cut cut(paths);
  for (size_t i = 0; i < paths.size(); ++i)
    for (const Point point : Sample(PathToPolyline(paths[i]), 1))
      ASSERT_LT(cut.GetDistance(point), kApart * 1.3) << i << ": " << point.x << ' ' << point.y;
  for (const Cut::Stretch& stretch : cut.stretches) {
    EXPECT_TRUE(!stretch.bStartJoined || cut.GetDistance(stretch.points[0], &stretch) < 0.05);
    EXPECT_TRUE(!stretch.bEndJoined || cut.GetDistance(stretch.points.back(), &stretch) < 0.05);
  }
  EXPECT_LT(GetLongestRepeat(cut), 4 * kRunOn + 4);
}

TEST(CutOnce, ASharedEdgeIsLeftToTheLastAndTheOthersRunOnAlongIt) {
  const std::vector<JOV_VektPath> squares{Rect(0, 0, 40, 40), Rect(40, 0, 80, 40),
                                          Rect(200, 0, 240, 40)};
  const Cut cut(squares);
  ASSERT_EQ(cut.stretches.size(), 3u);
  EXPECT_TRUE(cut.stretches[1].bWhole && cut.stretches[2].bWhole);
  const Cut::Stretch& open = cut.stretches[0];
  EXPECT_TRUE(open.bStartJoined && open.bEndJoined);
  // Three sides of 40 are left, and both ends run on by 4 along the shared edge, to y = 4 and y =
  // 36.
  EXPECT_NEAR(Cut::GetLength(open.points), 120 + 2 * kRunOn, 0.1);
  for (const Point end : {open.points.front(), open.points.back()}) {
    EXPECT_NEAR(end.x, 40, 1e-6);
    EXPECT_NEAR(std::abs(end.y - 20), 20 - kRunOn, 0.1);
  }
}

TEST(CutOnce, AnEndThatNothingWasTakenFromStaysWhereItIs) {
  const auto line = [](const Polygon& points) {
    JOV_VektPath path;
    for (const Point point : points) path.AddNode({point.x, point.y});
    return path;
  };
  // This start is near the second line, but the two part at once. The other end coincides with the
  // third line and is the one that gets opened.
  const Point end{0, kApart / 2};  // beside the second line
  const Cut cut(
      {line({end, {150, 10}, {150, 60}}), line({{0, 0}, {140, 0}}), line({{150, 20}, {150, 60}})});
  ASSERT_EQ(cut.stretches.size(), 3u);
  EXPECT_TRUE(cut.stretches[0].bEndJoined);
  EXPECT_EQ(cut.stretches[0].points.front(), end);
}

class RandomDesign {
 public:
  explicit RandomDesign(unsigned seed) : m_Random(seed) {}

  // Can be called once per object, because the paths are moved out at the end. The same seed gives
  // the same random numbers.
  std::vector<JOV_VektPath> Make() {
    switch (Pick(5)) {
      case 0:
        AddCells(Any(2));
        break;
      case 1:
        for (int i = 0; i < 12; ++i) Add(Circle({Any(100), Any(100)}, 10 + Pick(4) * 10));
        break;
      case 2:
        for (int i = 0; i < 12; ++i) AddPieceOfCircle(20 + Pick(2) * 20);
        break;
      case 3:
        // Radii differ by at most 7 * 0.3 = 2.1, so some circles nearly coincide and others lie
        // clearly apart.
        for (int i = 0; i < 8; ++i) Add(Circle({100, 100}, 50 + i * Any(0.3)));
        break;
      default:
        for (int i = 0; i < 12; ++i) {
          const double left = Pick(8) * 10, top = Pick(8) * 10;
          Add(Rect(left, top, left + 10 + Pick(5) * 10, top + 10 + Pick(5) * 10));
        }
    }
    // Every case has added a path by now, so Pick isn't given zero. Add takes its argument by
    // value, which copies the element before push_back can move the vector.
    for (int i = Pick(3); i > 0; --i) Add(m_vPaths[Pick(int(m_vPaths.size()))]);
    std::ranges::shuffle(m_vPaths, m_Random);
    return std::move(m_vPaths);
  }

 private:
  int Pick(int count) { return int(m_Random() % count); }
  double Any(double most) { return std::uniform_real_distribution<double>(0, most)(m_Random); }

  /// Askew, a bit off, and in either direction.
  void Add(JOV_VektPath path) {
    // The turn is the same for all, and shifts below 0.1 each way move coinciding lines less than
    // 0.15 apart, still under kApart.
    path.TransformAndBake(GetTurnMatrix(17) * Matrix3x3::Translation(Any(0.1), Any(0.1)));
    if (Pick(2)) path.Reverse();
    m_vPaths.push_back(std::move(path));
  }

  /// Neighbours with common borders, as on a map.
  void AddCells(double wiggle) {
    constexpr int kCells = 5, kSteps = 16;
    const auto shake = [&](double x, double y) { return Point{x + Any(wiggle), y + Any(wiggle)}; };
    Point across[kCells + 1][kCells * kSteps + 1], down[kCells + 1][kCells * kSteps + 1];
    for (int line = 0; line <= kCells; ++line)
      for (int i = 0; i <= kCells * kSteps; ++i) {
        across[line][i] = shake(i * 1.5, line * kSteps * 1.5);
        down[line][i] = shake(line * kSteps * 1.5, i * 1.5);
      }
    // Both sets of lines were shaken separately, so the crossings must be made equal or the cells
    // wouldn't meet at their corners.
    for (int line = 0; line <= kCells; ++line)
      for (int i = 0; i <= kCells; ++i) down[line][i * kSteps] = across[i][line * kSteps];
    for (int x = 0; x < kCells; ++x)
      for (int y = 0; y < kCells; ++y) {
        Polygon cell;
        // Goes round the cell along four borders of 16 points. Each loop leaves out its last
        // corner, with which the next one begins.
        for (int i = 0; i < kSteps; ++i) cell.push_back(across[y][x * kSteps + i]);
        for (int i = 0; i < kSteps; ++i) cell.push_back(down[x + 1][y * kSteps + i]);
        for (int i = kSteps; i > 0; --i) cell.push_back(across[y + 1][x * kSteps + i]);
        for (int i = kSteps; i > 0; --i) cell.push_back(down[x][y * kSteps + i]);
        // Lets a cell start anywhere, also in the middle of a border it shares.
        std::ranges::rotate(cell, cell.begin() + Pick(int(cell.size())));
        JOV_VektPath path;
        for (const Point corner : cell) path.LineTo(corner.x, corner.y);
        path.Close();
        Add(std::move(path));
      }
  }

  void AddPieceOfCircle(double radius) {
    JOV_VektPath path;
    double angle = Any(6);
    const auto at = [&](double turn, double along) {
      const Point spoke{std::cos(turn), std::sin(turn)};
      return Point{60, 60} + (spoke + Point{-spoke.y, spoke.x} * along) * radius;
    };
    path.MoveTo(at(angle, 0).x, at(angle, 0).y);
    // Four pieces of less than 1.3 radians stay below 5.2, so the arc doesn't come full circle.
    for (int pieces = 1 + Pick(4); pieces > 0; --pieces) {
      const double turn = 0.3 + Any(1), reach = 4. / 3 * std::tan(turn / 4);
      // The angle is advanced in the last of the three, after a and b have used the old one; 4/3 *
      // tan(turn / 4) is the usual handle length for an arc drawn as a cubic curve.
      const Point a = at(angle, reach), b = at(angle + turn, -reach), end = at(angle += turn, 0);
      path.CurveTo(a.x, a.y, b.x, b.y, end.x, end.y);
    }
    if (Pick(2)) {
      path.LineTo(60, 60);
      path.Close();
    }
    Add(std::move(path));
  }

  std::mt19937 m_Random;
  std::vector<JOV_VektPath> m_vPaths;
};

TEST(CutOnce, OfAnyDesignNothingIsMissingAndNothingCutTwice) {
  const char* steps = std::getenv("MARLUNE_RANDOM_STEPS");
  // Runs 40 seeds unless the environment variable sets another number, and stops after the first
  // seed that fails. The trace names that seed, which is enough to build the same design again.
  for (int seed = 0; seed < (steps ? std::atoi(steps) : 40) && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    Check(RandomDesign(seed).Make());
  }
}

}  // namespace
