#pragma once

#include <cstdint>
#include <vector>

#include "foundation/point.h"

/// An embroidery design as the readers of stitch files build it: blocks of stitches, each in one
/// thread colour. Positions are tenths of a millimetre.
class JOV_FileEmbroideryPattern {
 public:
  /// Receives the design as lines; positions in inches.
  class Sink {
   public:
    virtual ~Sink() = default;
    virtual void BeginBlock(uint32_t packedColor) = 0;
    virtual void MoveTo(double x, double y) = 0;
    virtual void LineTo(double x, double y) = 0;
    virtual void EndBlock() = 0;
  };

  struct Stitch {
    JOV_Point<int64_t> to;
    bool drawn;  // or else the needle only moves there
  };
  struct Block {
    uint32_t packedColor = 0;
    JOV_Point<int64_t> start;
    std::vector<Stitch> stitches;
  };

  /// A thread for the next block that has none yet; blocks without one are black.
  void AddColor(uint32_t packed) { m_palette.push_back(packed); }
  void BeginBlock();
  /// From the last position on. The first stitch begins the first block.
  void AddStitch(int64_t dx, int64_t dy, bool drawn);
  const std::vector<Block>& GetBlocks() const { return m_blocks; }

  /// Leaves out blocks of a single stitch.
  void Emit(Sink& sink) const;

 private:
  std::vector<uint32_t> m_palette;
  std::vector<Block> m_blocks;
  JOV_Point<int64_t> m_position;
};
