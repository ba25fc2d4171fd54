#pragma once

#include <optional>
#include <span>
#include <vector>

#include "geometry/bezier_curve.h"

// Fitting one cubic curve to a run of points. Each point of a run has a parameter: the place on the
// curve that it stands for.

/// Gives every point its share of the way along the run, from 0 to 1, and returns the run's length.
double SetChordLengthParameters(std::span<const JOV_Point<double>> points,
                                std::vector<double>& parameters);

/// The curve from the first point to the last whose handles bring it closest to the others. Nothing
/// when these are too few or too close together to tell.
std::optional<JOV_BezierCurve> FitHandles(std::span<const JOV_Point<double>> points,
                                          std::span<const double> parameters);

/// How far a curve is from a run of points, as a squared distance.
using CurveError = double(const JOV_BezierCurve& curve, std::span<const JOV_Point<double>> points,
                          std::span<const double> parameters);

/// The sum of the squared distances between the points and their places on the curve.
CurveError SumSquaredDistances;

/// Whether the curve keeps within the tolerance of the straight lines from point to point. It can
/// pass close by every point and still swing out in between.
bool KeepsToLines(const JOV_BezierCurve& curve, std::span<const JOV_Point<double>> points,
                  std::span<const double> parameters, double tolerance);

/// Fits the handles, moves every parameter one step towards the place nearest to its point, and
/// keeps the second fit where that is the better one. Nothing when the first fit's error reaches
/// the squared tolerance, or the curve doesn't keep to the lines.
std::optional<JOV_BezierCurve> FitWithinTolerance(std::span<const JOV_Point<double>> points,
                                                  std::span<double> parameters, double tolerance,
                                                  CurveError error = SumSquaredDistances);

/// The curve for a run of three points: its handles reach a third of the way along both legs.
JOV_BezierCurve FitThreePoints(std::span<const JOV_Point<double>> points);

/// Finds how many points from the start of a run one piece can take: the first try adds firstStep
/// to the shortest window, which needs no test. Steps grow while the windows fit and shrink from
/// then on, so that long runs take few tests.
template <class Fits>
std::size_t FindLongestWindow(std::size_t shortest, std::size_t longest, std::size_t firstStep,
                              Fits fits) {
  std::size_t window = shortest;
  std::size_t step = firstStep;
  while (window + step <= longest && fits(window + step)) {
    window += step;
    step *= 2;
  }
  for (step /= 2; step > 0; step /= 2)
    if (window + step <= longest && fits(window + step)) window += step;
  return window;
}
