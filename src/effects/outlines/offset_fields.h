#pragma once

#include "document/operations/offset.h"
#include "effects/window/fx_dialog.h"
#include "geometry/units.h"

// What the windows of the offset and of the shadow layer have in common. Their settings have
// `fSize` in inches, `bInset`, `nCorner` (mitred, round, square) and `fMiterLimit`.

/// Answers the fields of the corners and of the miter limit, which only mitred ones have use for.
template <class Settings>
std::pair<FxField&, FxField&> AddOffsetFields(FxFields& fields, Settings& settings,
                                              std::vector<unsigned> cornerTexts) {
  fields.AddLength('eSiz', settings.fSize, {0.001, 10, 0.02, 0.5, 0.05})
      .Accepts(0, JOV_VektOffsetSettings::kWidest / kDocumentUnitsPerInch)
      .WithSlider('slSz', 3)
      .Needed();
  fields.AddFlag('cIns', settings.bInset).OnChange([&settings] {
    const double usual = settings.bInset ? 0.1 : 0.05;  // any other is the user's own
    if (settings.fSize == usual) settings.fSize = settings.bInset ? 0.05 : 0.1;
  });
  FxField& corner = fields.AddChoice('mTyp', settings.nCorner, std::move(cornerTexts));
  FxField& miterLimit = fields.AddNumber('eMit', settings.fMiterLimit, {0, 10}, 2)
                            .Accepts(0, 1000)
                            .Needed()
                            .WithLabel('sMit')
                            .EnabledIf([&settings] { return settings.nCorner == 0; });
  return {corner, miterLimit};
}

template <class Settings>
JOV_VektOffsetSettings GetOffsetSettings(const Settings& settings) {
  return {.nJoinType = 2 - settings.nCorner,
          .fDistance = settings.fSize * kDocumentUnitsPerInch * (settings.bInset ? -1 : 1),
          .fMiterLimit = settings.fMiterLimit};
}
