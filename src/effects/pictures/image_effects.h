/*
 * Declares four effects on pictures and what each is set by. A Run function takes the sources, its
 * own settings and a Cancel that may be left out, and hands back an OperationResult. The settings
 * are plain values with defaults that can be copied and compared as a whole.
 */
#pragma once

#include "document/operations/operation.h"

// The effects that change the pixels of pictures, in groups too. A picture keeps its place
// and what is clear in it. The numbers are those of imaging/filters/dither.h.

struct JOV_VektImageFxDitherBaseSettings {
  int m_nDitherMethod = 0;
  int m_nMatrixSize = 8;
  int m_nPattern = 1;
  bool operator==(const JOV_VektImageFxDitherBaseSettings&) const = default;
};

// The defaulted comparison takes in the base, so two settings with the same threshold but another
// matrix size are unequal.
struct JOV_VektImageFxBlackWhiteSettings : JOV_VektImageFxDitherBaseSettings {
  int64_t m_nThreshold = 128;
  bool operator==(const JOV_VektImageFxBlackWhiteSettings&) const = default;
};

struct JOV_VektImageFxGrayscaleSettings : JOV_VektImageFxDitherBaseSettings {
  int m_nMode = 0;
  int64_t m_nLevels = 255;
  bool operator==(const JOV_VektImageFxGrayscaleSettings&) const = default;
};

struct JOV_VektImageFxHalftoneSettings {
  enum Type : int { kDithering, kErrorDiffusion };
  // Holds a Type but is an int, so the compiler doesn't keep other numbers out.
  int m_nType = kDithering;
  int m_nDiffusion = 0;  // 0 Floyd, 1 Stucki, 2 Jarvis
  int m_nMatrixSize = 8;
  int m_nPattern = 1;
  bool operator==(const JOV_VektImageFxHalftoneSettings&) const = default;
};

// Stands alone, without the dither base: zero for both is the starting state.
struct JOV_VektImageFxBrightnessSettings {
  int64_t m_nBrightness = 0;
  int64_t m_nContrast = 0;
  bool operator==(const JOV_VektImageFxBrightnessSettings&) const = default;
};

OperationResult RunBlackWhite(Sources sources, const JOV_VektImageFxBlackWhiteSettings& settings,
                              const Cancel& cancel = {});
OperationResult RunGrayscale(Sources sources, const JOV_VektImageFxGrayscaleSettings& settings,
                             const Cancel& cancel = {});
OperationResult RunHalftone(Sources sources, const JOV_VektImageFxHalftoneSettings& settings,
                            const Cancel& cancel = {});
OperationResult RunBrightness(Sources sources, const JOV_VektImageFxBrightnessSettings& settings,
                              const Cancel& cancel = {});
