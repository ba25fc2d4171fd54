#include "geometry/engine/curve_path.h"

#include <cmath>

void CurvePath::Reset() {
  m_commands.clear();
  m_subpathStart = -1;
}

int CurvePath::Add(const CurvePathCommand& command) {
  for (double value :
       {command.x, command.y, command.startDx, command.startDy, command.endDx, command.endDy})
    if (!std::isfinite(value)) return -1;
  m_commands.push_back(command);
  return static_cast<int>(m_commands.size()) - 1;
}

void CurvePath::FinishSubpath() {
  if (m_subpathStart < 0) return;
  m_commands[m_subpathStart].subpathLength = static_cast<int>(m_commands.size()) - m_subpathStart;
  m_subpathStart = -1;
}

int CurvePath::MoveTo(double x, double y) {
  const int previousStart = m_subpathStart;
  FinishSubpath();
  const int index = Add({.kind = CurvePathCommand::Kind::MoveTo, .x = x, .y = y});
  m_subpathStart = index < 0 ? previousStart : index;
  return index;
}

int CurvePath::LineTo(double x, double y) {
  if (m_subpathStart < 0) return MoveTo(x, y);
  return Add({.kind = CurvePathCommand::Kind::LineTo, .x = x, .y = y});
}

int CurvePath::CubicTo(double x, double y, double startDx, double startDy, double endDx,
                       double endDy) {
  if (m_subpathStart < 0) return MoveTo(x, y);
  return Add({.kind = CurvePathCommand::Kind::CubicTo,
              .x = x,
              .y = y,
              .startDx = startDx,
              .startDy = startDy,
              .endDx = endDx,
              .endDy = endDy});
}

int CurvePath::Close() {
  if (m_subpathStart < 0) return -1;
  const CurvePathCommand& start = m_commands[m_subpathStart];
  const int index = Add({.kind = CurvePathCommand::Kind::Close, .x = start.x, .y = start.y});
  FinishSubpath();
  return index;
}

void CurvePath::EnableBackData(bool enable) {
  if (m_backData == enable) return;
  m_backData = enable;
  m_points.clear();
}
