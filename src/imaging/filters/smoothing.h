#pragma once

#include "imaging/filters/image_filter.h"

// Filters that look at a pixel's neighbours. Beyond its edges a picture goes on with its outermost
// pixels, and a radius of 0 changes nothing.

/// A triangle stands in for the bell curve, so that every radius costs the same.
class JOV_ImageFilterGaussianBlur : public JOV_ImageFilter {
 public:
  JOV_ImageFilterGaussianBlur() : JOV_ImageFilter(this, "Gaussian Blur") {}
  void SetRadius(double radius) { Change(m_fRadius, radius); }

  double m_fRadius = 5;

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};

/// Removes specks and keeps edges. Alpha is filtered like the colours.
class JOV_ImageFilterMedian2 : public JOV_ImageFilter {
 public:
  JOV_ImageFilterMedian2() : JOV_ImageFilter(this, "Median") {}
  void SetRadius(long radius) { Change(m_nRadius, radius); }

  long m_nRadius = 2;

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};

/// Leaves edges and fine detail around mid grey: it takes the uneven light out of a scan.
class JOV_ImageFilterHighPass : public JOV_ImageFilter {
 public:
  JOV_ImageFilterHighPass() : JOV_ImageFilter(this, "High Pass") {}

  double m_fRadius = 4;

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};

/// See SharpenImage.
class JOV_ImageFilterSharpen : public JOV_ImageFilter {
 public:
  JOV_ImageFilterSharpen() : JOV_ImageFilter(this, "Sharpen") {}

 private:
  bool Process(const JOV_Image& source, JOV_Image& result) const override;
};
