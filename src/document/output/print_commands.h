#pragma once

#include <vector>

#include "foundation/color.h"
#include "foundation/point.h"

class JOV_GfxContext2d;
class JOV_VektObject;

/// An outline in a printer's whole dots, to be painted later and without the document.
class JOV_VektPrintCommands {
 public:
  void BeginShape(long pointCount, const JOV_Color& color);
  void SetFill(bool bFill) { m_bFill = bFill; }
  void MoveTo(JOV_Point<long> point) { Record(kMove, {point}); }
  void LineTo(JOV_Point<long> point) { Record(kLine, {point}); }
  void CurveTo(JOV_Point<long> control1, JOV_Point<long> control2, JOV_Point<long> end) {
    Record(kCurve, {control1, control2, end});
  }
  long GetCommandCount() const { return long(m_vCodes.size()); }

  enum Flags : unsigned { kStroke = 1, kStrokeBlack = 4 };
  /// With the context's line width. What doesn't begin with a move isn't painted.
  void ReplayToContext(JOV_GfxContext2d& context, unsigned flags = 0) const;

 private:
  enum Code : unsigned char { kMove = 1, kLine = 2, kCurve = 4 };
  void Record(Code code, std::initializer_list<JOV_Point<long>> points);

  std::vector<Code> m_vCodes;
  std::vector<JOV_Point<long>> m_vPoints;
  JOV_Color m_Color;
  bool m_bFill = true;
};

using JOV_VektPrintCommandList = std::vector<JOV_VektPrintCommands>;

/// Appends what is cut of the object, in its fill colour: one filled shape of its closed paths and,
/// if it has open ones or holes to pierce, a stroked one of these.
void EmitPrintCommands(const JOV_VektObject& object, long dotsPerInch,
                       JOV_VektPrintCommandList& list);
