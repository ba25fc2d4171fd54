/*
 * Turns an object's output paths into moves, lines and curves in whole printer dots, and replays
 * them to a drawing context. EmitPrintCommands sorts the paths into a filled and a stroked shape,
 * and EmitNodeList feeds each path to one of them. As the commands hold their own points and
 * colour, the replay needs no object.
 */
#include "document/output/print_commands.h"

#include "document/objects/object.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

// Reserves room and sets the colour, but clears nothing: the count is only a hint, and 0 will do.
void JOV_VektPrintCommands::BeginShape(long pointCount, const JOV_Color& color) {
  m_vPoints.reserve(size_t(pointCount));
  m_Color = color;
}

// Codes and points lie in separate lists. A curve must bring three points and the others one,
// since the replay steps by these numbers.
void JOV_VektPrintCommands::Record(Code code, std::initializer_list<JOV_Point<long>> points) {
  m_vCodes.push_back(code);
  m_vPoints.insert(m_vPoints.end(), points);
}

void JOV_VektPrintCommands::ReplayToContext(JOV_GfxContext2d& context, unsigned flags) const {
  if (m_vCodes.empty() || m_vCodes[0] != kMove) return;
  const JOV_Point<long>* at = m_vPoints.data();
  for (const Code code : m_vCodes) {
    if (code == kMove) context.MoveTo(double(at->x), double(at->y));
    if (code == kLine) context.LineTo(double(at->x), double(at->y));
    if (code == kCurve)
      context.CurveTo(double(at[0].x), double(at[0].y), double(at[1].x), double(at[1].y),
                      double(at[2].x), double(at[2].y));
    at += code == kCurve ? 3 : 1;
  }
  context.SetColorValue(flags & kStrokeBlack ? JOV_Color() : m_Color);
  context.SetFillRule(1);  // even-odd
  // kStrokeBlack alone is enough to stroke, and a shape that isn't to be filled is stroked
  // whatever the flags.
  m_bFill && !(flags & (kStroke | kStrokeBlack)) ? context.Fill() : context.Stroke();
}

namespace {

void EmitNodeList(JOV_VektPrintCommands& sink, const JOV_VektPath& path, long dotsPerInch) {
  const std::vector<JOV_VektPoint>& nodes = path.GetNodes();
  const auto dot = [&](size_t i) {
    const JOV_Point<double> at =
        nodes[i].Position() * (double(dotsPerInch) / kDocumentUnitsPerInch);
    // Fractions are dropped, not rounded: at 300 dots per inch, 0.999 inch is 299.7 and becomes
    // 299.
    return JOV_Point<long>(long(at.x), long(at.y));
  };
  bool begun = false;
  for (size_t i = 0; i < nodes.size(); ++i) {
    if (nodes[i].IsControlPoint()) {
      // A curve needs a point to start from, so control points before the first node are passed
      // over.
      if (!begun) continue;
      // A curve takes two more points after this one; an incomplete one ends the path.
      if (i + 2 >= nodes.size()) return;
      sink.CurveTo(dot(i), dot(i + 1), dot(i + 2));
      i += 2;
    } else if (path.IsPierce()) {
      // A hole is drawn as a cross. At 300 dots per inch each arm is 3 dots long, so each stroke
      // measures 6.
      const long arm = dotsPerInch / 100;
      for (const JOV_Point<long> way : {JOV_Point<long>(arm, 0), {0, arm}}) {
        sink.MoveTo(dot(i) - way);
        sink.LineTo(dot(i) + way);
      }
    } else {
      std::exchange(begun, true) ? sink.LineTo(dot(i)) : sink.MoveTo(dot(i));
    }
  }
}

}  // namespace

void EmitPrintCommands(const JOV_VektObject& object, long dotsPerInch,
                       JOV_VektPrintCommandList& list) {
  if (!object.CanBeCut()) return;
  JOV_VektPrintCommands closed, open;
  closed.BeginShape(long(object.GetNodeCount()), object.GetAppearance().fillColor);
  open.BeginShape(0, object.GetAppearance().fillColor);
  open.SetFill(false);
  object.VisitOutputPaths([&](const JOV_VektPath& path) {
    EmitNodeList(path.IsClosed() && !path.IsPierce() ? closed : open, path, dotsPerInch);
  });
  // Goes into the list even when it has no commands; its replay then returns at once.
  list.push_back(std::move(closed));
  if (open.GetCommandCount()) list.push_back(std::move(open));
}
