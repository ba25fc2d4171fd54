#include "cutting/printcut/mark_correction.h"

#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

constexpr MarkCorner kTL = kTopLeftMark, kTR = kTopRightMark, kBL = kBottomLeftMark,
                     kBR = kBottomRightMark;

/// Against the clock as the page is seen, with y downwards.
Point Turn(Point vector, double degrees) {
  const double cosine = std::cos(degrees * kDegree), sine = std::sin(degrees * kDegree);
  return {vector.x * cosine + vector.y * sine, -vector.x * sine + vector.y * cosine};
}

/// The angle by which Turn makes one direction of the other.
double GetTurn(Point from, Point to) {
  return std::atan2(Cross(to, from), Dot(to, from)) / kDegree;
}

/// The corners as they were designed and as they were found.
struct Corners {
  const MarkPoints& expected;
  MarkPoints found;

  double GetStretch(int a, int b) const {
    return GetPointDistance(found[a], found[b]) / GetPointDistance(expected[a], expected[b]);
  }
  double GetRotation(int a, int b) const {
    return GetTurn(expected[b] - expected[a], found[b] - found[a]);
  }
  bool IsLikely(int a, int b) const { return GetStretch(a, b) >= 0.5 && GetStretch(a, b) <= 2; }

  /// All distances are near their design, and all corners turn the way they were drawn.
  bool AreLikely() const {
    constexpr MarkCorner around[] = {kTL, kTR, kBR, kBL};
    for (int i = 0; i < 4; ++i) {
      const MarkCorner a = around[i], b = around[(i + 1) % 4], c = around[(i + 2) % 4];
      const auto sine = [&](const MarkPoints& p) {
        return Cross(Unit(p[b] - p[a]), Unit(p[c] - p[b]));
      };
      if (!IsLikely(a, b) || !IsLikely(a, c) || !(sine(found) / sine(expected) > 0.5)) return false;
    }
    return true;
  }

  /// Puts a corner where the other three let it be expected; scanned ones make no parallelogram.
  void Complete(int corner) {
    // Its neighbours differ from it in one bit, the opposite corner in both.
    const int a = corner ^ 1, b = corner ^ 2, opposite = corner ^ 3;
    const Point toA = expected[a] - expected[opposite], toB = expected[b] - expected[opposite];
    const Point way = expected[corner] - expected[opposite];
    found[corner] = found[opposite] +
                    (found[a] - found[opposite]) * (Cross(way, toB) / Cross(toA, toB)) +
                    (found[b] - found[opposite]) * (Cross(toA, way) / Cross(toA, toB));
  }

  /// The shift of the middle between two corners, about which the rest is done.
  MarkCorrection GetShift(int a, int b) const {
    const Point pivot = Interpolate(expected[a], expected[b], 0.5);
    return {.offset = Interpolate(found[a], found[b], 0.5) - pivot, .pivot = pivot};
  }
};

Point GetExtent(const MarkPoints& p) {
  return {std::max(p[kTR].x, p[kBR].x) - std::min(p[kTL].x, p[kBL].x),
          std::max(p[kBL].y, p[kBR].y) - std::min(p[kTL].y, p[kTR].y)};
}

/// The perspective that takes the unit square to four corners.
Matrix3x3 FromUnitSquare(const MarkPoints& p) {
  const Point right = p[kTR] - p[kBR], bottom = p[kBL] - p[kBR];
  const Point bend = p[kTL] - p[kTR] + p[kBR] - p[kBL];
  const double g = Cross(bend, bottom) / Cross(right, bottom);
  const double h = Cross(right, bend) / Cross(right, bottom);
  const Point across = p[kTR] * (1 + g) - p[kTL], down = p[kBL] * (1 + h) - p[kTL];
  return {across.x, across.y, g, down.x, down.y, h, p[kTL].x, p[kTL].y, 1};
}

}  // namespace

Point MarkCorrection::Map(Point point) const {
  if (perspective) {
    perspective->Transform(point);
    return point;
  }
  const Point stretched = {(point.x - pivot.x) * stretch.x, (point.y - pivot.y) * stretch.y};
  return Turn(stretched, rotation) + pivot + offset;
}

std::optional<MarkCorrection> ComputeMarkCorrection(MarkMethod method, const MarkPoints& expected,
                                                    const MeasuredMarks& measured) {
  if (method == MarkMethod::kNone || method == MarkMethod::kOffsetOnly) return MarkCorrection{};
  Corners corners{expected};
  std::vector<int> known;
  for (int corner = 0; corner < 4; ++corner) {
    if (!measured[corner]) continue;
    corners.found[corner] = *measured[corner];
    known.push_back(corner);
  }
  if (known.size() < 2) return {};

  if (known.size() == 2 || method == MarkMethod::kTwoMarks) {
    const int a = known.front(), b = known.back();
    if (!corners.IsLikely(a, b)) return {};
    MarkCorrection correction = corners.GetShift(a, b);
    correction.stretch = {corners.GetStretch(a, b), corners.GetStretch(a, b)};
    correction.rotation = corners.GetRotation(a, b);
    return correction;
  }

  const MarkPoints& found = corners.found;
  for (int corner = 0; corner < 4; ++corner)
    if (!measured[corner]) corners.Complete(corner);
  if (!corners.AreLikely()) return {};

  MarkCorrection correction = corners.GetShift(kTL, kBR);
  correction.rotation = corners.GetRotation(kTL, kTR);
  correction.stretch = {corners.GetStretch(kTL, kTR), corners.GetStretch(kTR, kBR)};
  if (method == MarkMethod::kFourMarks) {
    MarkPoints straight = found;
    for (Point& point : straight) point = Turn(point, -correction.rotation);
    const Point is = GetExtent(straight), was = GetExtent(expected);
    correction.stretch = {is.x / was.x, is.y / was.y};
  } else if (method == MarkMethod::kFourCorners) {
    correction.rotation = (correction.rotation + corners.GetRotation(kBL, kBR)) / 2;
    correction.perspective = FromUnitSquare(expected).Inverse() * FromUnitSquare(found);
  }
  return correction;
}
