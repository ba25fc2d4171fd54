#pragma once

#include <optional>
#include <vector>

#include "document/pages/guides.h"
#include "workspace/canvas/rulers.h"

class JOV_VektPage;

/// A guide in the user's hand: a new one pulled out of a ruler, or one picked up by its mark on the
/// other ruler. The page changes only when it is dropped. Points are in the canvas's pixels.
class GuideDrag {
 public:
  /// For a press on a ruler.
  GuideDrag(JOV_VektPage& page, const Viewport& view, JOV_Point<double> press);

  void MoveTo(const Viewport& view, JOV_Point<double> pointer);
  /// A guide that is dropped on its own ruler is gone. False when the page is as it was.
  bool Drop(JOV_VektPage& page) const;
  bool IsHorizontal() const { return m_Guide.kind == JOV_VektGuideline::kHorizontal; }

  /// Those that are to be seen of a page's, during a drag or without one.
  static std::vector<GuideLine> GetLines(const JOV_VektPage& page, const GuideDrag* drag);

 private:
  JOV_Point<double> m_Press;
  std::optional<JOV_VektGuideline> m_Original;
  JOV_VektGuideline m_Guide;
  bool m_bMoved = false;
  bool m_bOnRuler = false;
};
