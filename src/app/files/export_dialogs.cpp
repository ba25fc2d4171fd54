/*
 * Ties the controls of the export windows to the choices in data and shows what follows from them.
 * A derived window adds its own fields first and then calls the base InitControls, which attaches
 * them together with the common ones. A command changes one choice and then calls the virtual
 * UpdateControls, so the whole window is shown anew. The picture window also works out options
 * from the choices, to tell the size and draw the preview, and leaves the caller's options alone.
 */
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
// The entries of m_Resolution are added in this order, so a position in the list is also an index
// here.
constexpr auto& kResolutions = JOV_VektExportImageOptionsData::kResolutions;

}  // namespace

void ExportOptionsDialog::InitControls() {
  // A remembered choice of the selection is dropped when nothing is selected.
  data.selectionOnly &= bHasSelection;
  AddFlag('cSel', data.selectionOnly).EnabledIf([this] { return bHasSelection; });
  // Shown as off while marks cannot be taken, but the stored choice stays and comes back when they
  // can.
  AddFlag('cRgm', {[this] { return data.registrationMarks && TakesMarks(); },
                   [this](bool isOn) { data.registrationMarks = isOn; }})
      .EnabledIf([this] { return TakesMarks(); });
  AttachFields(*this);
  for (const int dpi : kResolutions) m_Resolution.AddString(FormatString(kDpiText, dpi));
}

void ExportOptionsDialog::UpdateControls() {
  ShowFields();
  // The distance from the start is the index. A value that is not in the table gives the table's
  // size, one past the last entry.
  m_Resolution.SetCurSel(std::ranges::find(kResolutions, data.dpi) - kResolutions);
}

bool ExportOptionsDialog::OnCommand(long id) {
  // The drop list is no field, so it is read here; an id that no field knows either is left to the
  // caller.
  if (id == 'mDpi')
    data.dpi = kResolutions[m_Resolution.GetCurSel()];
  else if (!ReadField(id))
    return false;
  TakeFieldRefusal();
  UpdateControls();
  return true;
}

void JOV_VektExportImageOptionsDialog::InitControls() {
  AddFlag('cDsp', data.designSpaceCompatible).ShownIf([this] { return bOffersCompatible; });
  AddFlag('cTil', bTiles).ShownIf([this] { return bOffersTiles; });
  ExportOptionsDialog::InitControls();
}

void JOV_VektExportImageOptionsDialog::UpdateControls() {
  const bool isCompatible = bOffersCompatible && data.designSpaceCompatible;
  // Set before the base class shows the data. The earlier resolution is overwritten and does not
  // return when the box is cleared.
  if (isCompatible) data.dpi = kResolutions[0];
  ExportOptionsDialog::UpdateControls();
  m_Resolution.Enable(bOffersResolution && !isCompatible);
}

void JOV_VektExportImageOptionsDialog4::InitControls() {
  constexpr FxField::Range kBorder{0, 100, 0.5, 0.5, 0.5}, kOffset{-100, 100, 0.1, 0.1, 0.1};
  JOV_VektRenderSettings& picture = data.picture;
  // What is captured is data.picture itself, not the local name for it, so these can still be
  // asked after this method has returned.
  const auto isCropped = [&picture] { return picture.crop; };
  const auto hasShadow = [&picture] { return picture.shadow; };
  const auto isTransparent = [this] { return bOffersTransparent && data.picture.transparent; };
  // The position counts: 0 is the colour and 1 is transparent, which the choice below relies on.
  std::vector<unsigned> backgrounds{kColorText};
  if (bOffersTransparent) backgrounds.push_back(kTransparentText);
  AddChoice('mBgt', {isTransparent, [&picture](int item) { picture.transparent = item == 1; }},
            backgrounds);
  AddColor('bBgc', picture.backgroundColor).ShownIf(std::not_fn(isTransparent));
  AddFlag('cCrp', picture.crop);
  AddLength('eBrx', picture.border.x, kBorder).EnabledIf(isCropped);
  AddLength('eBry', picture.border.y, kBorder).EnabledIf(isCropped);
  AddFlag('cShd', picture.shadow);
  AddFlag('cLay', picture.shadowPerLayer).EnabledIf(hasShadow);
  AddLength('eShx', picture.shadowOffset.x, kOffset).EnabledIf(hasShadow);
  AddLength('eShy', picture.shadowOffset.y, kOffset).EnabledIf(hasShadow);
  // Stored as a fraction and shown in percent: 0.35 appears as 35.
  AddNumber('eSha',
            {[&picture] { return picture.shadowOpacity * 100; },
             [&picture](double percent) { picture.shadowOpacity = percent / 100; }},
            {}, 1)
      .EnabledIf(hasShadow);
  AddNumber('eShb', picture.shadowBlur, {}, 2).Accepts(0, 1e6).EnabledIf(hasShadow);
  AddColor('bShc', picture.shadowColor).EnabledIf(hasShadow);
  SetFieldUnits(m_units);
  ExportOptionsDialog::InitControls();
  m_Preview.SetLook(JOV_VektControlObjectPreview::Look::Picture());
  // Ticked each time the window opens, as this box is not part of data.
  m_AutoPreview.SetCheck(true);
}

void JOV_VektExportImageOptionsDialog4::UpdateControls() {
  ExportOptionsDialog::UpdateControls();
  const JOV_VektExportOptions options = GetChosenOptions();
  // Made to learn the size; nothing is rendered here. A picture that is too large changes the text
  // and locks the export button.
  const JOV_VektObjectRenderer renderer(m_objects, options);
  m_Size.SetText(FormatString(renderer.IsTooLarge() ? kTooLargeText : kSizeText,
                              renderer.GetSize().x, renderer.GetSize().y));
  m_Export.Enable(!renderer.IsTooLarge());
  if (m_AutoPreview.GetCheck()) UpdatePreview();
}

bool JOV_VektExportImageOptionsDialog4::OnCommand(long id) {
  if (id != 'bPrv' && id != 'cPrv') return ExportOptionsDialog::OnCommand(id);
  // The button draws at any time, the box only when it has just been ticked.
  if (id == 'bPrv' || m_AutoPreview.GetCheck()) UpdatePreview();
  return true;
}

// Works on a copy. Transparency may be remembered from a format that offers it, so it is taken out
// for one that does not.
JOV_VektExportOptions JOV_VektExportImageOptionsDialog4::GetChosenOptions() const {
  JOV_VektExportOptions options = m_options;
  data.CopyTo(options);
  options.picture.transparent &= bOffersTransparent;
  return options;
}

// The same picture with fewer pixels, its shadow as soft as it will be.
void JOV_VektExportImageOptionsDialog4::UpdatePreview() {
  constexpr double kResolution = 96, kLongestSide = 1000;
  JOV_VektExportOptions options = GetChosenOptions();
  const JOV_Point<double> size = JOV_VektObjectRenderer(m_objects, options).GetSize();
  // The smaller factor wins. 3000 by 2000 pixels at 300 dpi give min(0.32, 0.33), so 960 by 640; a
  // side of 5000 gives 0.2 and so 1000.
  const double scale = std::min(kResolution / data.dpi, kLongestSide / std::max(size.x, size.y));
  options.picture.resolution *= scale;
  // The blur has to shrink with the pixels: 10 becomes 3.2 at a scale of 0.32.
  options.picture.shadowBlur *= scale;
  const DrawingPatience patience(DrawingPatience::kForView);
  JOV_GfxContext2d context;
  // If rendering fails, no new picture is handed to the preview.
  if (JOV_VektObjectRenderer(m_objects, options).Render(context))
    m_Preview.ShowPicture(context.CreateImage());
}
