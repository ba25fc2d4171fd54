#pragma once

#include <cstdint>

#include "foundation/rect.h"

class JOV_VektCutterSettings;
class Wire;

// What is sent to set a machine up or to try it out, and never within a job. Positions are the
// machine's own; each answers whether it was sent.

namespace eclips {

enum class TestFigure { kLines, kCircle, kFrame, kStrokes };
bool CutTestFigure(Wire& wire, TestFigure figure);
/// A turn of the blade about a corner, without the two ends.
bool SendArc(Wire& wire, JOV_Point<int64_t> centre, JOV_Point<int64_t> start,
             JOV_Point<int64_t> end);
/// Whether the machine says that it is ready to cut.
bool QueryCut(Wire& wire);

}  // namespace eclips

namespace skycut {

bool SelectPen(Wire& wire, int number);
/// The first tool's, even where they are otherwise left to the machine's panel.
bool WriteToolSpeedAndForce(Wire& wire, const JOV_VektCutterSettings& settings);
bool WriteMachineModes(Wire& wire, const JOV_VektCutterSettings& settings);
/// By nothing at all, it takes every adjustment back.
bool Adjust(Wire& wire, JOV_Point<int64_t> by);

}  // namespace skycut

namespace graphtec {

/// The first tool's; the machine then cuts its own test figure.
bool SendSpeedAndForce(Wire& wire, const JOV_VektCutterSettings& settings);
/// False when it is silent, or stays busy for minutes.
bool WaitUntilReady(Wire& wire);

}  // namespace graphtec
