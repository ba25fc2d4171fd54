// Where the selected objects are, and how they move as one.

#include <algorithm>
#include <cmath>

#include "document/objects/seen.h"
#include "document/pages/selection.h"
#include "document/paths/path_polygons.h"
#include "geometry/units.h"

namespace {

using Selection = JOV_VektSelection;

/// Where something lies along one axis, in inches.
struct Span {
  double start = 0;
  double length = 0;

  Span(Selection::Axis axis, const JOV_Rect<double>& rect)
      : start(axis == Selection::kHorizontal ? rect.left : rect.top),
        length(axis == Selection::kHorizontal ? rect.Width() : rect.Height()) {}
  Span(Selection::Axis axis, const JOV_VektObject& object) : Span(axis, GetRoom(object)) {}
};

/// How far into a span its edge lies.
double GetShare(Selection::Edge edge) {
  // The gaps of kSpace have no share of their own and count as the start, 0.
  return edge == Selection::kEnd ? 1 : edge == Selection::kCenter ? 0.5 : 0;
}

// Moves by the difference from where the object is now, along this axis only.
void MoveStartTo(JOV_VektObject& object, Selection::Axis axis, double start) {
  const double way = start - Span(axis, object).start;
  // What is in its place but for rounding makes no undo step.
  if (std::abs(way) < 1e-10) return;
  object.Move(axis == Selection::kHorizontal ? way : 0, axis == Selection::kVertical ? way : 0);
}

// Bounds of all zeros stand for an object with nothing to place, which would otherwise pull the
// others towards the origin.
bool HasPlace(const JOV_VektObject* object) { return object->GetBounds() != JOV_Rect<double>{}; }

/// A shadow keeps its width, so a factor that should have led to the wanted size has missed it.
/// This one makes up for that; it is 1 when nothing was missed, or the shadow alone is larger.
double GetRestOfScale(double factor, double before, double after, double wanted) {
  constexpr double kHair = 1e-6;
  // A size that did not react to the factor would make the division below one by zero.
  if (factor <= 0 || std::abs(after - wanted) < kHair || std::abs(after - before) < kHair) return 1;
  // Takes the size as a fixed part plus one that grows with the factor. With 8 of drawing and 2 of
  // shadow, 10 should become 20: factor 2 gives 18, so the whole factor is 1 + 1 * 10 / 8 = 2.25,
  // and 2.25 / 2 = 1.125 is still to be applied.
  const double whole = 1 + (factor - 1) * (wanted - before) / (after - before);
  return whole > 0 ? whole / factor : 1;
}

}  // namespace

JOV_Rect<double> JOV_VektSelection::GetBoundsInUnits() const {
  return GetBounds() / kDocumentUnitsPerInch;
}

JOV_Point<double> JOV_VektSelection::GetPosition() const {
  const JOV_Rect<double> box = GetBoundsInUnits();
  return {box.left, box.top};
}

JOV_Point<double> JOV_VektSelection::GetSize() const {
  const JOV_Rect<double> box = GetBoundsInUnits();
  return {box.Width(), box.Height()};
}

// All or nothing: when an object refuses, those before it are taken back with the inverse, last
// one first. The refusing one is left out of that, so it must not have changed.
bool JOV_VektSelection::Transform(const Matrix3x3& matrix) {
  const Objects& objects = GetObjects();
  for (size_t i = 0; i < objects.size(); ++i) {
    if (objects[i]->TransformPaths(matrix)) continue;
    while (i-- > 0) objects[i]->TransformPaths(matrix.Inverse());
    return false;
  }
  return true;
}

bool JOV_VektSelection::Move(double dx, double dy) {
  return Transform(Matrix3x3::Translation(dx * kDocumentUnitsPerInch, dy * kDocumentUnitsPerInch));
}

bool JOV_VektSelection::SetPosition(double x, double y) {
  const JOV_Point<double> position = GetPosition();
  return Move(x - position.x, y - position.y);
}

bool JOV_VektSelection::SetSize(bool keepRatio, bool scaleStroke, double width, double height) {
  constexpr double kThinnest = 0.0001;
  const auto [oldWidth, oldHeight] = GetSize();
  // A side with next to no extent, such as the height of a level line, gives no usable factor and
  // keeps 1.
  double sx = oldWidth > kThinnest ? width / oldWidth : 1;
  double sy = oldHeight > kThinnest ? height / oldHeight : 1;
  // Settled before the factors are coupled, as they are equal afterwards. When both sides change,
  // the width leads.
  const bool byWidth = sx != 1;
  const auto couple = [&, hasWidth = oldWidth > kThinnest, hasHeight = oldHeight > kThinnest](
                          double& x, double& y) {
    if (keepRatio && byWidth && hasHeight) y = x;
    if (keepRatio && !byWidth && hasWidth) x = y;
  };
  couple(sx, sy);
  if (sx == 1 && sy == 1) return true;
  // Taken before scaling, since a shadow that keeps its width can shift the corner of the box.
  const JOV_Point<double> corner = GetPosition();
  const auto scale = [&](double x, double y) {
    return Transform(Matrix3x3::Scale(x, y).About(corner * kDocumentUnitsPerInch));
  };
  if (!scale(sx, sy)) return false;

  double restX = GetRestOfScale(sx, oldWidth, GetSize().x, width);
  double restY = GetRestOfScale(sy, oldHeight, GetSize().y, height);
  // Coupled again, or the side that merely follows would be pulled back to its given size. From 4
  // x 2 to a width of 6 the height becomes 3, though 2 was passed.
  couple(restX, restY);
  if ((restX != 1 || restY != 1) && scale(restX, restY)) SetPosition(corner.x, corner.y);
  // Strokes have one width for both axes, so they get the mean: factors 2 and 1 give 1.5.
  // Mirroring doesn't count, hence the absolute values.
  if (scaleStroke) Set(&JOV_VektObject::ScaleStrokeWidth, (std::abs(sx) + std::abs(sy)) / 2);
  return true;
}

bool JOV_VektSelection::Rotate(double angleX, double angleY, JOV_Point<double> pivot) {
  return Transform(GetTurnMatrix(angleX, angleY).About(pivot * kDocumentUnitsPerInch));
}

bool JOV_VektSelection::FlipHorizontal() {
  // GetBounds is in document units already, so unlike a pivot in inches the centre needs no
  // conversion.
  return Transform(Matrix3x3::Scale(-1, 1).About(GetBounds().Center()));
}

bool JOV_VektSelection::FlipVertical() {
  return Transform(Matrix3x3::Scale(1, -1).About(GetBounds().Center()));
}

// Each object is placed on its own. In a room from 0 to 10, one of length 4 is centred at 0 + (10
// - 4) * 0.5 = 3; a longer one than the room sticks out equally at both ends.
void JOV_VektSelection::Align(Axis axis, Edge edge, const JOV_Rect<double>& reference) {
  const Span room(axis, reference);
  for (JOV_VektObject* object : GetObjects())
    if (HasPlace(object))
      MoveStartTo(*object, axis,
                  room.start + (room.length - Span(axis, *object).length) * GetShare(edge));
}

void JOV_VektSelection::Distribute(Axis axis, Edge edge, const JOV_Rect<double>& reference,
                                   bool dropFirst) {
  Objects objects = GetObjects();
  // Must come before sorting, while the first is still the one chosen first.
  if (dropFirst && !objects.empty()) objects.erase(objects.begin());
  std::erase_if(objects, std::not_fn(HasPlace));
  // Counted after the removals; this also keeps the divisor below at 2 or more.
  if (objects.size() < 3) return;
  std::ranges::stable_sort(objects, {}, [axis](auto* object) { return Span(axis, *object).start; });

  const Span room(axis, reference);
  const auto getLength = [axis](const JOV_VektObject* object) {
    return Span(axis, *object).length;
  };
  const double steps = double(objects.size() - 1);
  if (edge == kSpace) {
    // Lengths 2, 3 and 1 in a room of 10 leave 4 free, so two gaps of 2 and starts at 0, 4 and 9.
    // When the objects are longer than the room, the gaps turn negative and they overlap evenly.
    double free = room.length, next = room.start;
    for (const JOV_VektObject* object : objects) free -= getLength(object);
    for (JOV_VektObject* object : objects) {
      MoveStartTo(*object, axis, next);
      next += getLength(object) + free / steps;
    }
    return;
  }
  // The outer two touch the ends of the room.
  const double share = GetShare(edge);
  // These are the edge points of the outer two, not their starts. Centring lengths 2, 4 and 2 in 0
  // to 10 gives points 1, 5 and 9, and the middle object starts at 5 - 4 * 0.5 = 3.
  const double first = room.start + getLength(objects.front()) * share;
  const double last = room.start + room.length - getLength(objects.back()) * (1 - share);
  for (size_t i = 0; i < objects.size(); ++i)
    MoveStartTo(*objects[i], axis,
                std::lerp(first, last, double(i) / steps) - getLength(objects[i]) * share);
}
