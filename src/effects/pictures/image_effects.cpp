/*
 * Applies black and white, brightness, grey level and halftone filters to the pictures among the
 * sources, with a window for each. The windows tie their fields to a settings struct and pass it
 * to the matching Run function. That function copies the values into a filter and leaves the rest
 * to FilterPictures, which puts filtered copies into a change and does not touch the originals.
 */
#include "effects/pictures/image_effects.h"

#include <bit>

#include "document/objects/seen.h"
#include "document/pictures/image_object.h"
#include "effects/window/fx_dialog.h"
#include "imaging/filters/dither.h"
#include "imaging/filters/tone.h"
#include "workspace/selection_summary.h"
#include "workspace/workspace.h"

namespace {

using Dither = JOV_ImageFilterDitherBase;

enum ImageFxTexts {
  kBlackWhite = 115020,
  kBrightness = 115021,
  kGreyLevels = 115022,
  kHalftone = 115023
};

OperationResult FilterPictures(Sources sources, JOV_ImageFilter& filter, const Cancel& cancel) {
  // The filter gets the cancel flag too, so that a long conversion can notice it and not just the
  // loop between pictures.
  filter.m_Cancel = cancel;
  ObjectChange change;
  for (const JOV_VektObject* source : sources)
    VisitSeen(*source, kWithPictures, [&](const auto& seen) {
      const JOV_VektObject& leaf = seen.leaf;
      const JOV_VektObjectImage* picture = AsImage(leaf);
      JOV_Image image;
      // The cheap tests come first and loading comes last but one, so that locked or hidden
      // pictures are not loaded. A picture that can't be loaded or converted is left out of the
      // change and stays as it was.
      if (!picture || leaf.IsLocked() || !leaf.IsVisible() || cancel.IsCancelled() ||
          !picture->LoadImageFile(image) || !filter.Convert(image, image))
        return;
      ObjectPointer result = leaf.Clone(true);
      // Size and resolution are taken over from the old source, so only the pixels are exchanged.
      AsImage(*result)->SetSource({.picture = JOV_VektPicture::FromImage(std::move(image)),
                                   .size = picture->GetSource().size,
                                   .resolution = picture->GetSource().resolution});
      change.Replace(leaf, std::move(result));
    });
  // After a cancel, the pictures done so far are dropped as well, so that a selection is not
  // returned half filtered.
  return cancel.IsCancelled() ? OperationResult() : std::move(change);
}

// Takes the settings and the filter by their base classes, and so serves black and white as well
// as grey levels.
void SetDither(Dither& filter, const JOV_VektImageFxDitherBaseSettings& settings) {
  filter.m_nDitherType = settings.m_nDitherMethod;
  filter.m_nPatternSize = settings.m_nMatrixSize;
  filter.m_nPattern = settings.m_nPattern;
}

// The base class depends on the template parameter, so its members are not found by their bare
// names here. They need a using declaration or this->.
template <class Settings>
class JOV_VektImageFxDialog : public FxDialog<Settings> {
 protected:
  using FxDialog<Settings>::FxDialog;
  using FxDialog<Settings>::m_Settings;

  // The size is turned into a list item and back. For 2, 4 and 8 the bit widths are 2, 3 and 4,
  // which makes items 0, 1 and 2. In return, item 2 gives 2 << 2 = 8.
  void AddPatternFields(const std::function<bool()>& isShown) {
    // The list has 2, 4 and 8 pixels.
    this->AddChoice('mMat',
                    {[this] { return std::bit_width(unsigned(m_Settings.m_nMatrixSize)) - 2; },
                     [this](int item) { m_Settings.m_nMatrixSize = 2 << item; }})
        .WithLabel('sMat')
        .ShownIf(isShown);
    this->AddChoice('mPat', m_Settings.m_nPattern).WithLabel('sPat').ShownIf(isShown);
  }
  // The pattern fields are hidden unless dithering applies and the ordered method is chosen. The
  // method list itself stays in view and is merely disabled.
  void AddDitherFields(const std::function<bool()>& dithers) {
    AddPatternFields(
        [=, this] { return dithers() && m_Settings.m_nDitherMethod == Dither::kOrdered; });
    this->AddChoice('mDit', m_Settings.m_nDitherMethod).EnabledIf(dithers);
  }
};

struct JOV_VektImageFxDialog_BlackWhite : JOV_VektImageFxDialog<JOV_VektImageFxBlackWhiteSettings> {
  explicit JOV_VektImageFxDialog_BlackWhite(Workspace& workspace)
      : JOV_VektImageFxDialog(workspace, {"IDD_IMAGE_FX_BLACKWHITE", kBlackWhite}, RunBlackWhite) {
    AddCount('eThr', m_Settings.m_nThreshold, {0, 255}).WithSlider('slTh').EnabledIf([this] {
      return m_Settings.m_nDitherMethod != Dither::kOrdered;  // the pattern has its own
    });
    AddDitherFields([] { return true; });
  }
};

struct JOV_VektImageFxDialog_Brightness : JOV_VektImageFxDialog<JOV_VektImageFxBrightnessSettings> {
  explicit JOV_VektImageFxDialog_Brightness(Workspace& workspace)
      : JOV_VektImageFxDialog(workspace, {"IDD_IMAGE_FX_BRIGHTNESS", kBrightness}, RunBrightness) {
    AddCount('eBri', m_Settings.m_nBrightness, {-100, 100}).WithSlider('slBr');
    AddCount('eCon', m_Settings.m_nContrast, {-100, 100}).WithSlider('slCn');
  }
};

struct JOV_VektImageFxDialog_Grayscale : JOV_VektImageFxDialog<JOV_VektImageFxGrayscaleSettings> {
  explicit JOV_VektImageFxDialog_Grayscale(Workspace& workspace)
      : JOV_VektImageFxDialog(workspace, {"IDD_IMAGE_FX_GRAYSCALE", kGreyLevels}, RunGrayscale) {
    AddChoice('mTyp', m_Settings.m_nMode);
    AddCount('eMax', m_Settings.m_nLevels, {2, 255}).WithSlider('slMx');
    // Dithering goes with the average mode alone. The lambda reads the mode at the time it is
    // asked, so the fields follow the list.
    AddDitherFields([this] { return m_Settings.m_nMode == JOV_ImageFilterGrayscale::kAverage; });
  }
};

struct JOV_VektImageFxDialog_Halftone : JOV_VektImageFxDialog<JOV_VektImageFxHalftoneSettings> {
  explicit JOV_VektImageFxDialog_Halftone(Workspace& workspace)
      : JOV_VektImageFxDialog(workspace, {"IDD_IMAGE_FX_HALFTONE", kHalftone}, RunHalftone) {
    // The diffusion list and the pattern fields take turns: one condition is the negation of the
    // other, so just one of them is shown.
    const auto isDithering = [this] { return m_Settings.m_nType == m_Settings.kDithering; };
    AddChoice('mTyp', m_Settings.m_nType);
    AddChoice('mDif', m_Settings.m_nDiffusion).WithLabel('sDif').ShownIf(std::not_fn(isDithering));
    AddPatternFields(isDithering);
  }
};

bool HasPictureSelected(Workspace& workspace) { return workspace.GetSelectionSummary().hasImage; }

const CommandRows kCommands{{'mIbw', ShowFx<JOV_VektImageFxDialog_BlackWhite>, HasPictureSelected},
                            {'mIbr', ShowFx<JOV_VektImageFxDialog_Brightness>, HasPictureSelected},
                            {'mIgr', ShowFx<JOV_VektImageFxDialog_Grayscale>, HasPictureSelected},
                            {'mIhf', ShowFx<JOV_VektImageFxDialog_Halftone>, HasPictureSelected}};

}  // namespace

OperationResult RunBlackWhite(Sources sources, const JOV_VektImageFxBlackWhiteSettings& settings,
                              const Cancel& cancel) {
  JOV_ImageFilterBlackWhite filter;
  filter.m_nThreshold = settings.m_nThreshold;
  SetDither(filter, settings);
  return FilterPictures(sources, filter, cancel);
}

OperationResult RunGrayscale(Sources sources, const JOV_VektImageFxGrayscaleSettings& settings,
                             const Cancel& cancel) {
  JOV_ImageFilterGrayscale filter;
  filter.m_nMethod = settings.m_nMode;
  filter.m_nLevels = settings.m_nLevels;
  SetDither(filter, settings);
  return FilterPictures(sources, filter, cancel);
}

OperationResult RunHalftone(Sources sources, const JOV_VektImageFxHalftoneSettings& settings,
                            const Cancel& cancel) {
  JOV_ImageFilterHalftone filter;
  filter.m_nMode = settings.m_nType;
  // Pattern and diffusion are both handed over whatever the type is, and m_nMode tells the filter
  // which way to work.
  filter.m_nPattern = settings.m_nPattern;
  filter.m_nPatternSize = settings.m_nMatrixSize;
  // Item 1 is Stucki and item 2 is Jarvis. Item 0 and values outside the list become Floyd.
  filter.m_nDiffusion = settings.m_nDiffusion == 1   ? Dither::kStucki
                        : settings.m_nDiffusion == 2 ? Dither::kJarvis
                                                     : Dither::kFloyd;
  return FilterPictures(sources, filter, cancel);
}

OperationResult RunBrightness(Sources sources, const JOV_VektImageFxBrightnessSettings& settings,
                              const Cancel& cancel) {
  // With the default settings the result is empty and no picture is loaded, so an untouched window
  // changes nothing.
  if (settings == JOV_VektImageFxBrightnessSettings()) return {};
  JOV_ImageFilterBrightness filter;
  filter.m_nBrightness = settings.m_nBrightness;
  filter.m_nContrast = settings.m_nContrast;
  return FilterPictures(sources, filter, cancel);
}
