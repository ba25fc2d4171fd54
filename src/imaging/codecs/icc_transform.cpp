/*
 * Converts runs of 8-bit pixels between colour spaces, through Little CMS or, for CMYK to RGB, by
 * a formula. Profiles are opened first, then CreateTransform settles on a library transform or a
 * formula, and Transform uses whichever it finds set. The object owns both profiles and the
 * transform, and Release closes what is still open.
 */
#include "imaging/codecs/icc_transform.h"

#include <algorithm>
#include <utility>

#include <lcms2.h>

#include "foundation/color.h"

namespace {

bool Replace(void*& profile, std::string_view bytes) {
  if (profile) cmsCloseProfile(profile);
  profile =
      bytes.empty() ? nullptr : cmsOpenProfileFromMem(bytes.data(), cmsUInt32Number(bytes.size()));
  return profile != nullptr;
}

cmsUInt32Number FormatOf(JOV_IccTransform::Kind kind) {
  if (kind == JOV_IccTransform::kGrey) return TYPE_GRAY_8;
  return kind == JOV_IccTransform::kCmyk ? TYPE_CMYK_8 : TYPE_RGB_8;
}

// Black counts against each colour and the result stops at 0: cyan 100 with black 50 gives red
// 105, cyan 200 with black 100 gives 0.
void SubtractInks(const uint8_t* cmyk, uint8_t* rgb) {
  for (int c = 0; c < 3; ++c) rgb[c] = uint8_t(std::max(0, 255 - cmyk[c] - cmyk[3]));
}

void MixInks(const uint8_t* cmyk, uint8_t* rgb) {
  double mixed[3];
  JOV_Color::CmykToRgb(cmyk[0] / 255.0, cmyk[1] / 255.0, cmyk[2] / 255.0, cmyk[3] / 255.0, mixed[0],
                       mixed[1], mixed[2]);
  for (int c = 0; c < 3; ++c) rgb[c] = uint8_t(std::clamp(mixed[c], 0.0, 1.0) * 255);
}

}  // namespace

void JOV_IccTransform::Release() {
  if (m_pTransform) cmsDeleteTransform(std::exchange(m_pTransform, nullptr));
  Replace(m_pSource, {});
  Replace(m_pDestination, {});
  m_pFormula = nullptr;
}

bool JOV_IccTransform::OpenSourceProfile(std::string_view profile) {
  return Replace(m_pSource, profile);
}

bool JOV_IccTransform::OpenDestinationProfile(std::string_view profile) {
  return Replace(m_pDestination, profile);
}

bool JOV_IccTransform::CreateTransform(Kind from, Kind to) {
  m_pFormula = nullptr;
  if (m_pTransform) cmsDeleteTransform(std::exchange(m_pTransform, nullptr));
  if (m_pSource && from != kCmykInks) {
    // Kept in the member, so that a later call uses it again and Release closes it.
    if (!m_pDestination) m_pDestination = cmsCreate_sRGBProfile();
    if (!m_pDestination) return false;
    m_pTransform = cmsCreateTransform(m_pSource, FormatOf(from), m_pDestination, FormatOf(to),
                                      INTENT_PERCEPTUAL, 0);
    if (m_pTransform) return true;
  }
  // Also reached when the library makes no transform, as with a source profile that has another
  // number of channels.
  if (to == kRgb && from == kCmyk) m_pFormula = SubtractInks;
  if (to == kRgb && from == kCmykInks) m_pFormula = MixInks;
  return m_pFormula != nullptr;
}

bool JOV_IccTransform::Transform(const uint8_t* input, uint8_t* output, size_t pixels) const {
  if (m_pTransform) {
    cmsDoTransform(m_pTransform, input, output, cmsUInt32Number(pixels));
    return true;
  }
  if (!m_pFormula) return false;
  for (size_t i = 0; i < pixels; ++i) m_pFormula(input + 4 * i, output + 3 * i);
  return true;
}
