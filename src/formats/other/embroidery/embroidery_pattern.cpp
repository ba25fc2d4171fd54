#include "formats/other/embroidery/embroidery_pattern.h"

#include <utility>

void JOV_FileEmbroideryPattern::BeginBlock() {
  const size_t index = m_blocks.size();
  m_blocks.push_back({index < m_palette.size() ? m_palette[index] : 0, m_position, {}});
}

void JOV_FileEmbroideryPattern::AddStitch(int64_t dx, int64_t dy, bool drawn) {
  if (m_blocks.empty()) BeginBlock();
  m_position = m_position + JOV_Point<int64_t>(dx, dy);
  m_blocks.back().stitches.push_back({m_position, drawn});
}

void JOV_FileEmbroideryPattern::EmitShapes(Sink& sink) const {
  constexpr double kInches = 0.1 / 25.4;
  for (const QV_EMBROIDERY_BLOCK& block : m_blocks) {
    if (block.stitches.size() < 2) continue;
    sink.BeginObject(block.packedColor);
    sink.MoveTo(block.start.x * kInches, block.start.y * kInches);
    JOV_Point<int64_t> needle = block.start;
    for (const QV_EMBROIDERY_STITCH& stitch : block.stitches) {
      if (std::exchange(needle, stitch.to) == stitch.to && stitch.drawn) continue;
      const double x = stitch.to.x * kInches, y = stitch.to.y * kInches;
      stitch.drawn ? sink.LineTo(x, y) : sink.MoveTo(x, y);
    }
    sink.EndObject();
  }
}
