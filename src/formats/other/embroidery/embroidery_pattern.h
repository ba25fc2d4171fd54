#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "foundation/point.h"

struct QV_EMBROIDERY_STITCH {
  JOV_Point<int64_t> to;
  bool drawn;  // the needle goes in there; or else it only moves
};

/// The stitches in one thread colour.
struct QV_EMBROIDERY_BLOCK {
  uint32_t packedColor = 0;
  std::vector<QV_EMBROIDERY_STITCH> stitches;
};

/// An embroidery design as the readers of stitch files build it: blocks of stitches, each in one
/// thread colour. Positions are tenths of a millimetre.
class JOV_FileEmbroideryPattern {
 public:
  /// Machines count seven digits.
  static constexpr size_t kMostStitches = 10'000'000;

  /// Receives the design as lines; positions in inches.
  class Sink {
   public:
    virtual ~Sink() = default;
    virtual void BeginObject(uint32_t packedColor) = 0;
    virtual void MoveTo(double x, double y) = 0;
    virtual void LineTo(double x, double y) = 0;
    virtual void EndObject() = 0;
  };

  /// A thread for the next block that has none yet; blocks without one are black.
  void AddColor(uint32_t packed) { m_palette.push_back(packed); }
  /// The same for 0xRRGGBB, as catalogues list threads.
  void AddRgbColor(uint32_t rgb) {
    AddColor((rgb & 0xFF) << 16 | (rgb & 0xFF00) | (rgb >> 16 & 0xFF));
  }
  /// With the next thread.
  void BeginBlock();
  /// With the same thread, where a format parts its blocks at jumps.
  void SplitBlock();
  /// From the last position on. The first stitch begins the first block.
  void AddStitch(int64_t dx, int64_t dy, bool drawn);
  const std::vector<QV_EMBROIDERY_BLOCK>& GetBlocks() const { return m_blocks; }

  /// The thread runs from one stitch to the next: none lies between a jump and the stitch after it.
  /// Leaves out blocks of a single stitch.
  void EmitShapes(Sink& sink) const;

 private:
  std::vector<uint32_t> m_palette;
  size_t m_nThreads = 0;  // that have been begun
  std::vector<QV_EMBROIDERY_BLOCK> m_blocks;
  JOV_Point<int64_t> m_position;
};
