/*
 * Fills the picker's two pages and passes what is chosen on them to the picker. The first page
 * gets the mixed colour back through ShowColor, while the second only sends colours. Setting a
 * control from code reports nothing, so UpdateControls calls ShowView and ShowPalette itself.
 */
#include "ui/color/color_picker_panes.h"

#include "foundation/localized_text.h"
#include "ui/color/color_picker.h"

namespace {

constexpr uint8_t kBasicColors[][3] = {
    {255, 128, 128}, {255, 0, 0},     {128, 0, 0},     {255, 128, 0},   {255, 128, 64},
    {255, 255, 128}, {255, 255, 0},   {128, 255, 0},   {0, 255, 0},     {0, 128, 0},
    {0, 128, 255},   {0, 0, 255},     {0, 0, 128},     {128, 0, 255},   {64, 0, 128},
    {255, 128, 255}, {255, 0, 255},   {255, 255, 255}, {238, 238, 238}, {204, 204, 204},
    {170, 170, 170}, {136, 136, 136}, {102, 102, 102}, {68, 68, 68},    {34, 34, 34},
    {0, 0, 0}};

}  // namespace

JOV_ColorPickerModelsPane::JOV_ColorPickerModelsPane(JOV_ColorPickerDialog& picker)
    : m_Picker(picker) {
  // Adding to 'uBc0' moves only its last character, which works up to 'uBc9'; from 10 on
  // NumberedId makes the id.
  for (long number = 1; number <= long(std::size(kBasicColors)); ++number)
    m_BasicColors.emplace_back(this, number < 10 ? 'uBc0' + number : NumberedId('uB00', number));
}

void JOV_ColorPickerModelsPane::InitControls() {
  for (size_t i = 0; i < m_BasicColors.size(); ++i) {
    const auto& [red, green, blue] = kBasicColors[i];
    m_BasicColors[i].SetColor(JOV_Color(red, green, blue));
  }
}

void JOV_ColorPickerModelsPane::ShowColor(const JOV_ColorHsv& color) {
  m_Bar.SetHue(color.hue);
  m_Map.SetColor(color);
}

bool JOV_ColorPickerModelsPane::OnCommand(long id) {
  if (id == 'uCbr') {
    // The picker answers by calling ShowColor on this page, which sets the bar and the map again.
    m_Picker.SetHue(m_Bar.GetHue());
  } else if (id == 'uCmp') {
    m_Picker.SetSaturationAndValue(m_Map.GetColor().saturation, m_Map.GetColor().value);
  } else {
    const auto box = std::find_if(m_BasicColors.begin(), m_BasicColors.end(),
                                  [id](const auto& box) { return box.GetId() == id; });
    if (box == m_BasicColors.end()) return false;
    m_Picker.SetNewColor(box->GetColor());
  }
  return true;
}

JOV_ColorPickerSwatchPane::JOV_ColorPickerSwatchPane(JOV_ColorPickerDialog& picker)
    : m_Picker(picker) {
  m_List.SetScrollView(&m_ListScroller);
  m_Grid.SetScrollView(&m_GridScroller);
  m_Grid.m_EventHover.Attach(this, &JOV_ColorPickerSwatchPane::ShowColorName);
}

void JOV_ColorPickerSwatchPane::InitControls() {
  m_View.SetSegmentImage(kList, "viewlist", JOV_String(90200u));
  m_View.SetSegmentImage(kGrid, "viewicons", JOV_String(90201u));
}

void JOV_ColorPickerSwatchPane::UpdateControls() {
  m_View.SetSelectedSegment(kGrid);
  ShowView(kGrid);
  // Emptied first, so that filling the page again doesn't list the palettes twice.
  m_Palettes.ResetContent();
  const auto& palettes = JOV_ColorPickerPaletteList::Get();
  for (long i = 0; i < palettes.GetCount(); ++i)
    m_Palettes.AddString(TranslateName(palettes.GetPalette(i)->name));
  m_Palettes.SetCurSel(palettes.GetCount() > 0 ? 0 : -1);
  ShowPalette();
}

void JOV_ColorPickerSwatchPane::ShowPalette() {
  const auto* palette = JOV_ColorPickerPaletteList::Get().GetPalette(m_Palettes.GetCurSel());
  // Both views get the palette, the hidden one too, so switching between them needs no loading.
  // Each also drops its selection.
  m_List.SetPalette(palette);
  m_Grid.SetPalette(palette);
}

// The scrollers are switched, not the views they scroll. The name line belongs to the grid, as the
// list's rows draw their own names, and is cleared of the last colour shown.
void JOV_ColorPickerSwatchPane::ShowView(long view) {
  m_ListScroller.Show(view == kList);
  m_GridScroller.Show(view == kGrid);
  m_ColorName.ClearText();
  m_ColorName.Show(view == kGrid);
}

void JOV_ColorPickerSwatchPane::ShowColorName(const JOV_ColorPickerPaletteColor* color) {
  m_ColorName.SetText(color ? TranslateName(color->name) : "");
}

void JOV_ColorPickerSwatchPane::ChooseColor(const JOV_ColorPickerPaletteColor* color) {
  // Null when nothing is selected; the picker then keeps its colour.
  if (color) m_Picker.SetNewColor(color->color);
}

bool JOV_ColorPickerSwatchPane::OnCommand(long id) {
  switch (id) {
    case 'mPal':
      ShowPalette();
      return true;
    case 'svPl':
      ShowView(m_View.GetSelectedSegment());
      return true;
    case 'uCll':
      ChooseColor(m_List.GetSelected());
      return true;
    case 'uCpl':
      // Arrow keys change the selection without a hover event, so the name is set here too.
      ShowColorName(m_Grid.GetSelected());
      ChooseColor(m_Grid.GetSelected());
      return true;
    default:
      return false;
  }
}
