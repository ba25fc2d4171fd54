#pragma once

#include "imaging/filters/image_filter.h"

class JOV_ImageFilterBrightness : public JOV_ImageFilter {
 public:
  JOV_ImageFilterBrightness() : JOV_ImageFilter(this, "Brightness/Contrast") {}
  std::span<const Parameter> GetParameters() const override;
  void SetBrightness(long percent) { Change(m_nBrightness, percent); }
  void SetContrast(long percent) { Change(m_nContrast, percent); }

  long m_nBrightness = 0;  // both in percent, -100 to 100
  long m_nContrast = 0;
  long m_nAmount = 127;  // what full brightness adds, and the level that contrast leaves alone

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};

/// Black where a pixel is near a colour, and white elsewhere and where it is clear.
class JOV_ImageFilterClosestColor : public JOV_ImageFilter {
 public:
  JOV_ImageFilterClosestColor() : JOV_ImageFilter(this, "Closest Color") {}
  /// Whatever the colour: black where a pixel is no lighter than the threshold.
  bool Apply(JOV_Image& image) const override;
  std::span<const Parameter> GetParameters() const override;
  void SetThreshold(long threshold) { Change(m_nThreshold, threshold); }

  long m_nThreshold = 100;
  uint32_t m_nColor = 0;  // packed

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
  bool MakesGreys() const override { return true; }
};
