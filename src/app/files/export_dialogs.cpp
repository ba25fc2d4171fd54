#include "app/files/export_dialogs.h"

#include "document/drawing/drawing_patience.h"
#include "formats/object_renderer.h"
#include "graphics/gfx_context2d.h"

namespace {

enum ExportTexts : unsigned {
  kDpiText = 108030,
  kColorText = 108031,
  kTransparentText = 108032,
  kSizeText = 108033,
  kTooLargeText = 108034,
};
constexpr auto& kResolutions = JOV_VektExportImageOptionsData::kResolutions;

}  // namespace

void ExportOptionsDialog::InitControls() {
  for (const int dpi : kResolutions) m_Resolution.AddString(FormatString(kDpiText, dpi));
  m_Marks.Enable(bHasMarks);
  m_Selection.Enable(bHasSelection);
}

void ExportOptionsDialog::UpdateControls() {
  const auto found = std::ranges::find(kResolutions, data.dpi);
  m_Resolution.SetCurSel(found == std::end(kResolutions) ? 0 : found - kResolutions);
  m_Marks.SetCheck(data.registrationMarks && bHasMarks);
  m_Selection.SetCheck(data.selectionOnly && bHasSelection);
}

bool ExportOptionsDialog::UpdateData() {
  data.dpi = kResolutions[std::max(m_Resolution.GetCurSel(), 0L)];
  if (bHasMarks) data.registrationMarks = m_Marks.GetCheck();
  data.selectionOnly = m_Selection.GetCheck();
  return true;
}

void JOV_VektExportImageOptionsDialog::UpdateControls() {
  const bool isCompatible = bOffersCompatible && data.designSpaceCompatible;
  if (isCompatible) data.dpi = kResolutions[0];
  ExportOptionsDialog::UpdateControls();
  m_Resolution.Enable(bOffersResolution && !isCompatible);
  m_Compatible.Show(bOffersCompatible);
  m_Compatible.SetCheck(isCompatible);
  m_Tiles.Show(bOffersTiles);
  m_Tiles.SetCheck(bTiles);
}

bool JOV_VektExportImageOptionsDialog::UpdateData() {
  if (bOffersCompatible) data.designSpaceCompatible = m_Compatible.GetCheck();
  bTiles = m_Tiles.GetCheck();
  return ExportOptionsDialog::UpdateData();
}

bool JOV_VektExportImageOptionsDialog::OnCommand(long id) {
  if (id != 'cDsp') return false;
  UpdateData();
  UpdateControls();
  return true;
}

std::vector<JOV_VektExportImageOptionsDialog4::Field>
JOV_VektExportImageOptionsDialog4::GetFields() {
  JOV_VektRenderSettings& picture = data.picture;
  const double unit = GetUnitsPerInch(m_units);
  return {{m_BorderX, picture.border.x, unit, 3, 0, 100, 0.5, picture.crop},
          {m_BorderY, picture.border.y, unit, 3, 0, 100, 0.5, picture.crop},
          {m_ShadowX, picture.shadowOffset.x, unit, 3, -100, 100, 0.1, picture.shadow},
          {m_ShadowY, picture.shadowOffset.y, unit, 3, -100, 100, 0.1, picture.shadow},
          {m_Opacity, picture.shadowOpacity, 100, 1, 0, 100, 1, picture.shadow},
          {m_Blur, picture.shadowBlur, 1, 2, 0, 100, 1, picture.shadow}};
}

void JOV_VektExportImageOptionsDialog4::InitControls() {
  ExportOptionsDialog::InitControls();
  m_Background.AddStringById(kColorText);
  if (bOffersTransparent) m_Background.AddStringById(kTransparentText);
  for (auto* length : {&m_BorderX, &m_BorderY, &m_ShadowX, &m_ShadowY})
    length->SetUnit(JOV_ControlEditBoxMeasure::kInches + int(m_units), false);
  for (const Field& field : GetFields()) {
    field.control.SetFilter(field.least < 0 ? field.control.kSignedDecimal
                                            : field.control.kDecimal);
    field.control.SetDecimals(field.decimals);
    field.control.AttachSpinner(field.least, field.most, field.step);
  }
  m_Preview.SetLook(JOV_VektControlObjectPreview::Look::Picture());
  m_AutoPreview.SetCheck(true);
}

void JOV_VektExportImageOptionsDialog4::UpdateControls() {
  ExportOptionsDialog::UpdateControls();
  const JOV_VektRenderSettings& picture = data.picture;
  const bool isTransparent = bOffersTransparent && picture.transparent;
  m_Background.SetCurSel(isTransparent);
  m_BackgroundColor.Show(!isTransparent);
  m_BackgroundColor.SetColor(picture.backgroundColor);
  m_Crop.SetCheck(picture.crop);
  m_Shadow.SetCheck(picture.shadow);
  m_PerLayer.SetCheck(picture.shadowPerLayer);
  m_PerLayer.Enable(picture.shadow);
  m_ShadowColor.SetColor(picture.shadowColor);
  m_ShadowColor.Enable(picture.shadow);
  for (const Field& field : GetFields()) {
    field.control.SetDouble(field.value * field.factor, field.decimals);
    field.control.Enable(field.isEnabled);
  }

  const JOV_VektExportOptions options = GetChosenOptions();
  const JOV_VektObjectRenderer renderer(m_objects, options);
  m_Size.SetText(FormatString(renderer.IsTooLarge() ? kTooLargeText : kSizeText,
                              renderer.GetSize().x, renderer.GetSize().y));
  m_Export.Enable(!renderer.IsTooLarge());
  if (m_AutoPreview.GetCheck()) UpdatePreview();
}

bool JOV_VektExportImageOptionsDialog4::UpdateData() {
  JOV_VektRenderSettings& picture = data.picture;
  if (bOffersTransparent) picture.transparent = m_Background.GetCurSel() == 1;
  picture.backgroundColor = m_BackgroundColor.GetColor();
  picture.crop = m_Crop.GetCheck();
  picture.shadow = m_Shadow.GetCheck();
  picture.shadowPerLayer = m_PerLayer.GetCheck();
  picture.shadowColor = m_ShadowColor.GetColor();
  // A number that can't be used leaves the one there was.
  for (const Field& field : GetFields())
    if (double shown = 0; field.control.GetDoubleChecked(shown) && shown >= field.least &&
                          (shown <= field.most || &field.control != &m_Opacity))
      field.value = shown / field.factor;
  return ExportOptionsDialog::UpdateData();
}

bool JOV_VektExportImageOptionsDialog4::OnCommand(long id) {
  if (id == 'ok  ' || id == 'not!') return false;
  OnEditEnd(id);
  if (id == 'bPrv' && !m_AutoPreview.GetCheck()) UpdatePreview();
  return true;
}

void JOV_VektExportImageOptionsDialog4::OnEditEnd(long id) {
  UpdateData();
  UpdateControls();
}

JOV_VektExportOptions JOV_VektExportImageOptionsDialog4::GetChosenOptions() const {
  JOV_VektExportOptions options = m_options;
  data.CopyTo(options);
  options.bSelectionOnly &= bHasSelection;
  options.picture.transparent &= bOffersTransparent;
  return options;
}

// The same picture with fewer pixels, its shadow as soft as it will be.
void JOV_VektExportImageOptionsDialog4::UpdatePreview() {
  constexpr double kResolution = 96, kLongestSide = 1000;
  JOV_VektExportOptions options = GetChosenOptions();
  const JOV_Point<double> size = JOV_VektObjectRenderer(m_objects, options).GetSize();
  const double scale = std::min(kResolution / data.dpi, kLongestSide / std::max(size.x, size.y));
  options.picture.resolution *= scale;
  options.picture.shadowBlur *= scale;
  const DrawingPatience patience(DrawingPatience::kForView);
  JOV_GfxContext2d context;
  if (JOV_VektObjectRenderer(m_objects, options).Render(context))
    m_Preview.ShowPicture(context.CreateImage());
}
