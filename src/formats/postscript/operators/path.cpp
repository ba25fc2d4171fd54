/*
 * Path operators add to the current path or read it back. Points go through the current matrix as
 * they are added and are kept in page coordinates, so a later change of the matrix doesn't move
 * them; reading maps them back through the inverse of the matrix then in force. Arcs and rounded
 * corners end up as cubic curves. `flattenpath` and `strokepath` merely set a flag, which is
 * heeded when the path is shown, painted or clipped to.
 */
#include <numbers>

#include "formats/postscript/operators.h"
#include "foundation/limits.h"
#include "geometry/plane.h"

namespace ps {
namespace {

using paint::Path;
using paint::Point;

constexpr double kPi = std::numbers::pi;

// Operators that draw onto the path fetch it here, so its size has a bound. The check comes before
// the new nodes, and one operator may still go a little beyond it.
Path& GrowingPath(VM& vm) {
  Path& path = vm.GetState().path;
  if (path.GetNodes().size() > limits::kImportNodes / 4) throw Halt();
  return path;
}

Point Relative(VM& vm, Operands distance) {
  const std::optional<Point> from = vm.GetState().path.GetCurrentPoint();
  if (!from) vm.FailIfCaught("nocurrentpoint");
  // The page position of the user's origin. Taking it away again leaves the bare distance: with a
  // scale of 2 and a shift of 10, a distance of 5 maps to 20, and 20 - 10 = 10 is added. Without a
  // current point, the distance counts from this origin.
  const Point origin = vm.GetState().look.matrix.Map({});
  return from.value_or(origin) + ToPage(vm, distance) - origin;
}

template <Point (*place)(VM&, Operands)>
void CurveTo(VM& vm, Operands a) {
  // The three points are worked out before the curve is added, so relative ones count from the
  // same current point and not from one another.
  GrowingPath(vm).CurveTo(place(vm, a), place(vm, a + 2), place(vm, a + 4));
}

// Angles are in radians and a negative sweep runs clockwise. Centre and radius are in user
// coordinates, and points are mapped one by one, so an uneven scale turns the circle into an
// ellipse.
void AddArc(VM& vm, Point center, double radius, double start, double sweep) {
  const Matrix3x3& matrix = vm.GetState().look.matrix;
  // A point of the circle, or beside it along its tangent.
  const auto at = [&](double angle, double along = 0) {
    const Point out{std::cos(angle), std::sin(angle)};
    return matrix.Map(center + (out + Point{-out.y, out.x} * along) * radius);
  };
  Path& path = GrowingPath(vm);
  // A line leads to the start of the arc unless the path already ends there, give or take this
  // much; rounding would otherwise leave tiny extra lines.
  constexpr double kThere = 0.01 * GState::kResolution;
  if (!path.GetCurrentPoint() || !IsNear(*path.GetCurrentPoint(), at(start), kThere))
    path.LineTo(at(start));
  // One curve for each quarter turn begun: 270 degrees take 3, 100 degrees take 2, no sweep takes
  // none. The 1e-9 keeps a quarter that came out a trace too large from being split in two.
  const int count = int(std::ceil(paint::Within(std::abs(sweep) / (kPi / 2) - 1e-9, 0, 16)));
  for (int i = 0; i < count; ++i) {
    const double from = start + sweep * i / count, to = start + sweep * (i + 1) / count;
    // The usual length of a handle for a circular arc, about 0.5523 of the radius for a quarter
    // turn. It turns negative with the sweep, so clockwise arcs need no case of their own.
    const double handle = 4.0 / 3 * std::tan((to - from) / 4);
    path.CurveTo(at(from, handle), at(to, -handle), at(to));
  }
}

template <int nDirection>
void Arc(VM& vm, Operands a) {
  double sweep = nDirection * (a[4].GetReal() - a[3].GetReal());
  // An end that lies behind the start is moved on by whole turns: `arc` from 90 to 0 has -90,
  // which becomes 270, while `arcn` gets 90 at once. Longer sweeps are kept up to 1440, the four
  // turns that AddArc's 16 curves can cover.
  if (sweep < 0) sweep -= 360 * std::floor(sweep / 360);
  AddArc(vm, {a[0].GetReal(), a[1].GetReal()}, a[2].GetReal(), a[3].GetReal() * kPi / 180,
         nDirection * std::min(sweep, 1440.0) * kPi / 180);
}

// Rounds the corner between the current point and two others.
template <bool bTellsEnds>
void RoundCorner(VM& vm, Operands a) {
  const Point corner{a[0].GetReal(), a[1].GetReal()};
  // Both directions point away from the corner, so their dot and cross products are the cosine and
  // sine of the angle between the legs.
  const Point back = Unit(GetCurrentPoint(vm) - corner);
  const Point ahead = Unit(Point{a[2].GetReal(), a[3].GetReal()} - corner);
  const double radius = std::abs(a[4].GetReal()), sine = Cross(back, ahead);
  // Put as a negation so that a NaN counts as straight too.
  const bool isStraight = !(std::abs(sine) > 1e-9);
  // How far from the corner the arc touches the legs, the radius over the tangent of half the
  // angle. At a right angle this is the radius itself, at 60 degrees about 1.73 times it.
  const double reach = isStraight ? 0 : radius * (1 + Dot(back, ahead)) / std::abs(sine);
  const Point first = corner + back * reach, last = corner + ahead * reach;
  if (isStraight) {
    GrowingPath(vm).LineTo(ToPage(vm, a));
  } else {
    // Points from the centre to where the arc begins. With legs along +x and +y it is (0, -1): the
    // arc begins at (r, 0) around (r, r) and turns 90 degrees clockwise to (0, r).
    const Point out = Point{back.y, -back.x} * (sine > 0 ? 1 : -1);
    const double turn = kPi - std::atan2(std::abs(sine), Dot(back, ahead));
    AddArc(vm, first - out * radius, radius, std::atan2(out.y, out.x), sine > 0 ? -turn : turn);
  }
  if (bTellsEnds) vm.Push({first.x, first.y, last.x, last.y});
}

// As the program has asked to see it.
Path GetShownPath(VM& vm) {
  const GState& state = vm.GetState();
  vm.Step(state.path.GetNodes().size());
  return state.isFlattened ? state.path.Flattened() : state.path;
}

void PathBox(VM& vm, Operands) {
  if (vm.GetState().path.GetNodes().empty()) vm.FailIfCaught("nocurrentpoint");
  const JOV_Rect<double> box = GetShownPath(vm).GetBounds(vm.GetState().look.matrix.Inverse());
  vm.Push({box.left, box.top, box.right, box.bottom});
}

void PathForAll(VM& vm, Operands a) {
  const Matrix3x3 back = vm.GetState().look.matrix.Inverse();
  // The procedures may change the path or the matrix, so the walk uses a copy and the inverse from
  // before the first call.
  const Path path = GetShownPath(vm);
  vm.Charge(path.GetNodes().size());
  for (const auto& [kind, onPage] : path.GetNodes()) {
    const Point point = back.Map(onPage);
    // A control point is pushed without running anything, so when the end of the curve comes, its
    // procedure finds six numbers. Closing has no point to push.
    if (kind != Path::kClose) vm.Push({point.x, point.y});
    // Control points have no procedure, so kinds after kControl move down by one to index the four
    // operands.
    if (kind != Path::kControl && !vm.RunTurn(a[kind > Path::kControl ? kind - 1 : kind])) return;
  }
}

// A procedure that draws the path again, with the operators themselves: their names may mean
// others.
void PushUserPath(VM& vm, Operands a) {
  constexpr const char* kDrawing[] = {"moveto", "lineto", "curveto", "closepath"};
  std::vector<Object> steps;
  const auto addOperator = [&](const char* name) {
    steps.push_back(vm.Get(vm.m_SystemDict, name));
  };
  if (a->integer) addOperator("ucache");
  PathBox(vm, a);
  // PathBox left its four numbers on the stack; they are copied from the deepest up and then
  // popped, which keeps their order.
  for (int i = 3; i >= 0; --i) steps.push_back(vm.Peek(size_t(i)));
  for (int i = 0; i < 4; ++i) vm.Pop();
  addOperator("setbbox");
  const Matrix3x3 back = vm.GetState().look.matrix.Inverse();
  const Path path = GetShownPath(vm);
  for (const auto& [kind, onPage] : path.GetNodes()) {
    const Point point = back.Map(onPage);
    if (kind != Path::kClose) steps.insert(steps.end(), {Real(point.x), Real(point.y)});
    if (kind != Path::kControl) addOperator(kDrawing[kind > Path::kControl ? kind - 1 : kind]);
  }
  vm.Push(vm.NewArray(steps).Executable());
}

void Reverse(VM& vm, Operands) {
  vm.Step(vm.GetState().path.GetNodes().size());
  vm.GetState().path = vm.GetState().path.Reversed();
}

void ClipPath(VM& vm, Operands) {
  GState& state = vm.GetState();
  state.NewPath();
  // The clip's path is in page coordinates already and needs no mapping. Without a clip, the whole
  // page is the path.
  state.path = state.look.clip ? state.look.clip->path : vm.m_Page;
  vm.Step(state.path.GetNodes().size() / 8);
}

// `setbbox` has no function: its four numbers are taken and nothing else happens.
constexpr Operator kTable[] = {
    {"newpath", "", [](VM& vm, Operands a) { vm.GetState().NewPath(); }},
    {"moveto", "nn", [](VM& vm, Operands a) { GrowingPath(vm).MoveTo(ToPage(vm, a)); }},
    {"rmoveto", "nn", [](VM& vm, Operands a) { GrowingPath(vm).MoveTo(Relative(vm, a)); }},
    {"lineto", "nn", [](VM& vm, Operands a) { GrowingPath(vm).LineTo(ToPage(vm, a)); }},
    {"rlineto", "nn", [](VM& vm, Operands a) { GrowingPath(vm).LineTo(Relative(vm, a)); }},
    {"curveto", "nnnnnn", CurveTo<ToPage>},
    {"rcurveto", "nnnnnn", CurveTo<Relative>},
    {"closepath", "", [](VM& vm, Operands a) { GrowingPath(vm).Close(); }},
    {"arc", "nnnnn", Arc<1>},
    {"arcn", "nnnnn", Arc<-1>},
    {"arct", "nnnnn", RoundCorner<false>},
    {"arcto", "nnnnn", RoundCorner<true>},
    {"currentpoint", "",
     [](VM& vm, Operands a) {
       const Point point = GetCurrentPoint(vm);
       vm.Push({point.x, point.y});
     }},
    {"flattenpath", "", [](VM& vm, Operands a) { vm.GetState().isFlattened = true; }},
    {"strokepath", "", [](VM& vm, Operands a) { vm.GetState().isStrokePath = true; }},
    {"reversepath", "", Reverse},
    {"clippath", "", ClipPath},
    {"pathbbox", "", PathBox},
    {"pathforall", "pppp", PathForAll},
    {"upath", "b", PushUserPath},
    {"setbbox", "nnnn"},
};

}  // namespace

constinit const OperatorTable kPathOperators = kTable;

paint::Point ToPage(VM& vm, Operands xy) {
  return vm.GetState().look.matrix.Map({xy[0].GetReal(), xy[1].GetReal()});
}

// In user coordinates, by the matrix as it is now. Where FailIfCaught returns, a missing point is
// read as 0 0.
paint::Point GetCurrentPoint(VM& vm) {
  const std::optional<Point> point = vm.GetState().path.GetCurrentPoint();
  if (!point) vm.FailIfCaught("nocurrentpoint");
  return point ? vm.GetState().look.matrix.Inverse().Map(*point) : Point();
}

}  // namespace ps
