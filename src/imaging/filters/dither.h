#pragma once

#include <array>

#include "imaging/filters/image_filter.h"

/// The filters that make few grey levels of many, and can scatter dots to keep the tone.
class JOV_ImageFilterDitherBase : public JOV_ImageFilter {
 public:
  enum Type : int { kNone, kOrdered, kFloyd, kJarvis, kStucki };
  enum Pattern : int { kDot, kBayer, kCorner, kDiagonal };

  int m_nDitherType = kNone;
  int m_nPattern = kBayer;
  /// 2 to 8; for kDiagonal 4, 6, 8 or 10. Any other counts as the nearest of these.
  long m_nPatternSize = 8;

 protected:
  using JOV_ImageFilter::JOV_ImageFilter;

  /// The level that each grey becomes.
  using LevelTable = std::array<uint8_t, 256>;
  bool Reduce(const JOV_Image& source, JOV_Image& result, const LevelTable& levels) const;
  bool MakesGreys() const override { return true; }
};

class JOV_ImageFilterGrayscale : public JOV_ImageFilterDitherBase {
 public:
  JOV_ImageFilterGrayscale() : JOV_ImageFilterDitherBase(this, "Grayscale") {}
  /// Whatever the settings: three parts red, four green and two blue.
  bool Apply(JOV_Image& image) const override;

  enum Method : int { kAverage, kMax, kMin, kDesaturation, kLuma, kRed, kGreen, kBlue };

  int m_nMethod = kAverage;  // the only one that dithers
  long m_nLevels = 255;      // 2 to 255

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};

class JOV_ImageFilterBlackWhite : public JOV_ImageFilterDitherBase {
 public:
  JOV_ImageFilterBlackWhite() : JOV_ImageFilterDitherBase(this, "Black & White") {}
  /// By the threshold alone, without dithering.
  bool Apply(JOV_Image& image) const override;
  void SetThreshold(long threshold) { Change(m_nThreshold, threshold); }

  long m_nThreshold = 127;  // what is lighter becomes white

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};

/// Black dots on white that keep the picture's tones.
class JOV_ImageFilterHalftone : public JOV_ImageFilter {
 public:
  JOV_ImageFilterHalftone() : JOV_ImageFilter(this, "Black & White") {}
  /// By the threshold alone, without dots.
  bool Apply(JOV_Image& image) const override;

  enum Mode : int { kDithering, kErrorDiffusion };

  int m_nMode = kDithering;
  int m_nPattern = JOV_ImageFilterDitherBase::kBayer;  // these two for kDithering
  long m_nPatternSize = 8;
  int m_nDiffusion = JOV_ImageFilterDitherBase::kFloyd;
  long m_nThreshold = 100;

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
  bool MakesGreys() const override { return true; }
};
