#pragma once

#include <memory>
#include <string>
#include <vector>

#include "document/operations/operation.h"
#include "trace/trace_settings.h"

class JOV_Image;
struct potrace_state_s;

/// For each value of a picture of 8 bits, whether such pixels are traced.
using TracedValues = std::bitset<256>;

/// The outlines around some pixels, with their holes and the islands in those, as potrace finds
/// them. Coordinates count from the corner of the part that was traced.
class OutlineTree {
 public:
  /// Traces what the settings' crop holds of a picture of 8 bits.
  OutlineTree(const JOV_Image& image, const TracedValues& traced,
              const JOV_TraceBitmapSettings& settings, const Cancel& cancel);

  /// It was neither cancelled nor short of memory.
  bool IsWhole() const { return m_bWhole; }
  /// Closed paths, each outline before its holes. False when it was cancelled.
  bool AddTo(JOV_VektPathList& paths, const Cancel& cancel) const;
  /// A drawing in black with all outlines in one path element.
  std::string WriteSvg() const { return MakeSvg(m_Size, WriteSvgGroup(0)); }
  /// Its part of a drawing, in a packed colour, and the drawing around such parts.
  std::string WriteSvgGroup(uint32_t color) const;
  static std::string MakeSvg(JOV_Point<long> size, const std::string& groups);

 private:
  std::shared_ptr<potrace_state_s> m_pState;  // none for a crop without pixels
  JOV_Point<long> m_Size;
  double m_fScale;
  bool m_bWhole = true;
};
