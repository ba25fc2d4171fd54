#include "app/files/export_options_data.h"

#include "workspace/settings/app_settings.h"

namespace {

/// Calls `pair` with each value and the setting that keeps it.
template <class Data, class Settings, class Pair>
void VisitRemembered(Data& data, Settings& settings, Pair pair) {
  pair(data.dpi, data.isSvg ? settings.export_svg_dpi : settings.export_dpi);
  pair(data.registrationMarks, settings.export_reg_marks);
  pair(data.selectionOnly, settings.export_selection);
  pair(data.designSpaceCompatible, settings.export_svg_ds);
  pair(data.picture.transparent, settings.export_bg_transparent);
  pair(data.picture.crop, settings.export_crop);
  pair(data.picture.border.x, settings.export_crop_bx);
  pair(data.picture.border.y, settings.export_crop_by);
  pair(data.picture.shadow, settings.export_drop_shadow);
  pair(data.picture.shadowPerLayer, settings.export_drop_shadow_layers);
  pair(data.picture.shadowOffset.x, settings.export_drop_shadow_x);
  pair(data.picture.shadowOffset.y, settings.export_drop_shadow_y);
  pair(data.picture.shadowBlur, settings.export_drop_shadow_blur);
  pair(data.picture.shadowOpacity, settings.export_drop_shadow_opacity);
}

}  // namespace

void JOV_VektExportImageOptionsData::Load(const JOV_VektAppSettings& settings) {
  VisitRemembered(*this, settings, [](auto& value, auto kept) { value = kept; });
  picture.backgroundColor = JOV_Color(settings.export_bg_color);
  picture.shadowColor = JOV_Color(settings.export_drop_shadow_color);
  if (std::ranges::find(kResolutions, dpi) == std::end(kResolutions)) dpi = kResolutions[0];
}

void JOV_VektExportImageOptionsData::Store(JOV_VektAppSettings& settings) const {
  VisitRemembered(*this, settings, [](auto value, auto& kept) { kept = value; });
  settings.export_bg_color = picture.backgroundColor.GetPacked();
  settings.export_drop_shadow_color = picture.shadowColor.GetPacked();
}

void JOV_VektExportImageOptionsData::CopyTo(JOV_VektExportOptions& options) const {
  options.picture = picture;
  options.fDpi = options.picture.resolution = dpi;
  options.bSelectionOnly = selectionOnly;
  options.bDesignSpaceCompatible = designSpaceCompatible;
  if (!registrationMarks) options.pMarks = nullptr;
}
