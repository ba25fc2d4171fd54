/*
 * Gathers relative steps into blocks of absolute positions, then sends them as lines. The position
 * runs on from block to block, while the palette is used up in order, one entry for each
 * BeginBlock.
 */
#include "formats/other/embroidery/embroidery_pattern.h"

#include <utility>

// The colour is looked up here, so the palette must be filled before.
void JOV_FileEmbroideryPattern::BeginBlock() {
  const size_t index = m_nThreads++;
  m_blocks.push_back({index < m_palette.size() ? m_palette[index] : 0, {}});
}

void JOV_FileEmbroideryPattern::SplitBlock() {
  // Several jumps in a row thus split once.
  if (!m_blocks.empty() && !m_blocks.back().stitches.empty() &&
      m_blocks.back().stitches.back().drawn)
    m_blocks.push_back({m_blocks.back().packedColor, {}});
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
    QV_EMBROIDERY_STITCH last = {};
    for (const QV_EMBROIDERY_STITCH& stitch : block.stitches) {
      const QV_EMBROIDERY_STITCH before = std::exchange(last, stitch);
      // Jump to A, stitches at B, B and C: MoveTo(B), LineTo(C).
      if (!stitch.drawn || (before.drawn && before.to == stitch.to)) continue;
      const double x = stitch.to.x * kInches, y = stitch.to.y * kInches;
      before.drawn ? sink.LineTo(x, y) : sink.MoveTo(x, y);
    }
    sink.EndObject();
  }
}
