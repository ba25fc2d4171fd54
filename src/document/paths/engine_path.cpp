#include "document/paths/engine_path.h"

#include "document/paths/path_list.h"
#include "geometry/units.h"

void AddToCurvePath(CurvePath& target, const JOV_VektPath& path) {
  bool started = false;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    if (!started) target.MoveTo(segment.start->m_dX, segment.start->m_dY);
    started = true;
    if (segment.IsCurve())
      target.CubicTo(segment.GetCurve());
    else
      target.LineTo(segment.end->m_dX, segment.end->m_dY);
  });
  if (started && path.IsClosed()) target.Close();
}

void AddCurvePath(JOV_VektPathList& target, const CurvePath& source) {
  const auto& commands = source.GetCommands();
  for (size_t i = 0; i < commands.size(); ++i) {
    const CurvePathCommand& command = commands[i];
    switch (command.kind) {
      case CurvePathCommand::Kind::MoveTo:
        target.MoveTo(command.x, command.y);
        break;
      case CurvePathCommand::Kind::LineTo:
        target.LineTo(command.x, command.y);
        break;
      case CurvePathCommand::Kind::CubicTo: {
        const JOV_BezierCurve curve = source.GetCurve(int(i));
        if (curve.IsFlat(kStraight))
          target.LineTo(command.x, command.y);
        else
          target.CurveTo(curve.control1.x, curve.control1.y, curve.control2.x, curve.control2.y,
                         command.x, command.y);
        break;
      }
      case CurvePathCommand::Kind::Close:
        target.EndPath(JOV_VektPathList::kClosed);
        break;
    }
  }
  target.EndPath(JOV_VektPathList::kClosedIfEndsMeet);
}
