/*
 * Keeps the colour being mixed in two forms, m_Color and m_Hsv, and fills the channel rows, the
 * hex field and the first page from them. A whole new colour goes through SetNewColor, which
 * derives m_Hsv from it; a change of hue, saturation or value goes through ApplyHsv, which works
 * the other way so that a grey keeps its hue. Both end in ShowColor, which relies on the slider
 * ranges that ShowModel has set for the current model.
 */
#include "ui/color/color_picker.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "ui/color/custom_colors.h"

namespace {

struct ChannelInfo {
  const char* label;
  unsigned nameId;
  long max;
};

// The arrays are static because the span only points at them. Its length, 4 or 3, decides how many
// rows ShowModel shows.
std::span<const ChannelInfo> ChannelsOf(JOV_ColorPickerModel model) {
  static constexpr ChannelInfo kCmyk[] = {
      {"C:", 90210, 100}, {"M:", 90211, 100}, {"Y:", 90212, 100}, {"K:", 90213, 100}};
  static constexpr ChannelInfo kHsv[] = {
      {"H:", 90214, 360}, {"S:", 90215, 100}, {"V:", 90216, 100}};
  static constexpr ChannelInfo kRgb[] = {
      {"R:", 90217, 255}, {"G:", 90218, 255}, {"B:", 90219, 255}};
  switch (model) {
    case JOV_ColorPickerModel::kCmyk:
      return kCmyk;
    case JOV_ColorPickerModel::kHsv:
      return kHsv;
    default:
      return kRgb;
  }
}

// Rounds, since a plain cast could lose a step: 0.29 * 100 is just under 29 in a double and would
// become 28.
long ToPercent(double share) { return std::lround(share * 100); }

}  // namespace

void JOV_ColorPickerDialog::Channel::Enable(bool enable) {
  slider.Enable(enable);
  field.Enable(enable);
}

void JOV_ColorPickerDialog::Channel::Show(bool show) {
  label.Show(show);
  slider.Show(show);
  field.Show(show);
}

// The field is given what the slider took, so the two agree: 300 typed into a row that ends at 255
// shows 255 in both.
void JOV_ColorPickerDialog::Channel::SetValue(long value) {
  slider.SetPos(value);
  field.SetInt(slider.GetPos());  // which is within the range
}

JOV_ColorPickerDialog::JOV_ColorPickerDialog(Tab initialTab) : m_InitialTab(initialTab) {
  // Made in the constructor so that they are declared before the form is loaded and its views are
  // bound by id. The ids count from 1, the indexes from 0.
  for (size_t i = 0; i < GetCustomColors().size(); ++i)
    m_CustomColors.emplace_back(this, NumberedId('uC00', long(i) + 1));
  m_Tab.m_EventTabChanged.Attach(this, &JOV_ColorPickerDialog::OnTabChanged);
}

void JOV_ColorPickerDialog::InitControls() {
  // In the order of JOV_ColorPickerModel, because the selected index is cast to it and back.
  for (const char* model : {"CMYK", "HSL", "RGB"}) m_ModelList.AddString(model);
  for (Channel& channel : m_Channels) {
    channel.field.SetFilter(JOV_ControlEditBox::kInteger);
    channel.field.AttachSpinner(0, 100);
  }
  for (size_t i = 0; i < m_CustomColors.size(); ++i)
    m_CustomColors[i].SetColor(GetCustomColors()[i]);

  m_ModelsPane.CreateChild("JOVNS_ColorPickerPane_ModelViewController");
  m_SwatchPane.CreateChild("JOVNS_ColorPickerPane_SwatchViewController");
  // Added in the order of the Tab enum, whose values serve as tab indexes here and in
  // OnTabChanged.
  m_Tab.AddTab(m_ModelsPane, 1192);
  m_Tab.AddTab(m_SwatchPane, 1431);
  m_Tab.SetCurSel(m_InitialTab);
}

void JOV_ColorPickerDialog::UpdateControls() {
  m_OldColor.SetColor(m_Data.color);
  m_ModelList.SetCurSel(long(m_Data.model));
  // Sets the ranges before SetNewColor fills the rows; a hue of 300 would not fit a range of 0 to
  // 255.
  ShowModel(m_Data.model);
  SetNewColor(m_Data.color);
}

// Until this runs m_Data still holds what the picker started from.
bool JOV_ColorPickerDialog::UpdateData() {
  m_Data = {m_Color, m_Model};
  return true;
}

void JOV_ColorPickerDialog::OnTabChanged(JOV_ControlTab& tab) {
  for (Channel& channel : m_Channels) channel.Enable(tab.GetCurSel() == kModels);
}

// Changes ranges, labels and visibility but no values, so ShowColor or SetNewColor has to follow.
void JOV_ColorPickerDialog::ShowModel(JOV_ColorPickerModel model) {
  m_Model = model;
  const auto shown = ChannelsOf(model);
  for (size_t i = 0; i < std::size(m_Channels); ++i) {
    Channel& channel = m_Channels[i];
    channel.Show(i < shown.size());
    if (i >= shown.size()) continue;
    const JOV_String name(shown[i].nameId);
    channel.label.SetText(shown[i].label);
    channel.slider.SetToolTip(name);
    channel.slider.SetRange(0, shown[i].max);
    channel.field.SetToolTip(name);
    channel.field.SetSpinRange(0, double(shown[i].max));
  }
  m_HexLabel.Show(model == JOV_ColorPickerModel::kRgb);
  m_Hex.Show(model == JOV_ColorPickerModel::kRgb);
}

void JOV_ColorPickerDialog::ShowColor() {
  m_NewColor.SetColor(m_Color);
  m_ModelsPane.ShowColor(m_Hsv);

  const auto show = [this](std::initializer_list<long> values) {
    Channel* channel = m_Channels;
    for (const long value : values) channel++->SetValue(value);
  };
  switch (m_Model) {
    case JOV_ColorPickerModel::kCmyk: {
      double cyan = 0, magenta = 0, yellow = 0, black = 0;
      m_Color.GetCMYK(cyan, magenta, yellow, black);
      show({ToPercent(cyan), ToPercent(magenta), ToPercent(yellow), ToPercent(black)});
      break;
    }
    case JOV_ColorPickerModel::kHsv: {
      // Taken from m_Hsv rather than from m_Color, which can't tell the hue of a grey.
      show({std::lround(m_Hsv.hue), ToPercent(m_Hsv.saturation), ToPercent(m_Hsv.value)});
      break;
    }
    case JOV_ColorPickerModel::kRgb: {
      // Red is the lowest byte here, while the hex text begins with red: 0x0080FF gives 255, 128
      // and 0, written as FF8000.
      const uint32_t packed = m_Color.GetPacked();
      const unsigned red = packed & 0xFF, green = packed >> 8 & 0xFF, blue = packed >> 16 & 0xFF;
      show({long(red), long(green), long(blue)});
      m_Hex.FormatText("%02X%02X%02X", red, green, blue);
      break;
    }
  }
}

void JOV_ColorPickerDialog::SetNewColor(const JOV_Color& color) {
  m_Color = color;
  TakeHsv();
  ShowColor();
}

void JOV_ColorPickerDialog::SetHue(double hue) {
  m_Hsv.hue = hue;
  ApplyHsv();
}

void JOV_ColorPickerDialog::SetSaturationAndValue(double saturation, double value) {
  m_Hsv.saturation = saturation;
  m_Hsv.value = value;
  ApplyHsv();
}

void JOV_ColorPickerDialog::TakeHsv() {
  m_Hsv = {};
  JOV_Color color = m_Color;
  // Done on a copy, so that m_Color stays as it was given.
  color.UpdateRgbFromCmyk();
  color.GetHSV(m_Hsv.hue, m_Hsv.saturation, m_Hsv.value);
}

// m_Hsv is not read back from the result: with hue 200 and saturation 0 the colour is grey, yet
// raising the saturation later returns to hue 200.
void JOV_ColorPickerDialog::ApplyHsv() {
  // A colour of inks stays one only while the CMYK rows are shown.
  if (m_Color.nColorMode == JOV_Color::kCmyk && m_Model != JOV_ColorPickerModel::kCmyk)
    m_Color.SetColorMode(JOV_Color::kRgb);
  m_Color.SetHSV(m_Hsv.hue, m_Hsv.saturation, m_Hsv.value);
  m_Color.UpdateRgbFromCmyk();  // a colour of inks is what those inks give
  ShowColor();
}

void JOV_ColorPickerDialog::ChooseByChannels() {
  const auto value = [this](int channel) { return double(m_Channels[channel].slider.GetPos()); };
  JOV_Color color;
  switch (m_Model) {
    case JOV_ColorPickerModel::kCmyk:
      color.SetColorMode(JOV_Color::kCmyk);
      color.SetCMYK(value(0) / 100, value(1) / 100, value(2) / 100, value(3) / 100);
      break;
    case JOV_ColorPickerModel::kHsv:
      // As entered: black and grey have no hue to take back, and the user may go on from there.
      m_Color.SetColorMode(JOV_Color::kHsv);
      m_Hsv = {value(0), value(1) / 100, value(2) / 100};
      return ApplyHsv();
    case JOV_ColorPickerModel::kRgb:
      color.SetRGB(value(0) / 255, value(1) / 255, value(2) / 255);
      break;
  }
  SetNewColor(color);
}

void JOV_ColorPickerDialog::ChooseByHexText() {
  JOV_String text = m_Hex.GetText();
  text.Trim();
  const char* const digits = text.GetString() + text.Std().starts_with('#');
  // Red is the highest byte: #FF8000 gives 255, 128 and 0. The mask drops digits in front of the
  // last six.
  const auto hex = uint32_t(HexTextToULong(digits) & 0xFFFFFF);
  SetNewColor(JOV_Color(int(hex >> 16), int(hex >> 8 & 0xFF), int(hex & 0xFF)));
}

void JOV_ColorPickerDialog::SelectCustomColor(std::optional<size_t> index) {
  if (m_CustomColor) m_CustomColors[*m_CustomColor].SetSelected(false);
  m_CustomColor = index;
  if (index) m_CustomColors[*index].SetSelected(true);
}

// A clicked box comes first, then the first white one, as white counts as free. Otherwise
// shift_left moves colours 1 to 15 down to 0 to 14 and returns the last place. The shared array
// changes at once, even if the picker is then cancelled.
void JOV_ColorPickerDialog::KeepColor() {
  auto& colors = GetCustomColors();
  auto box = m_CustomColor ? colors.begin() + *m_CustomColor
                           : std::ranges::find(colors, JOV_Color(JOV_Color::kWhite));
  // When none is free, the oldest colour makes room.
  if (box == colors.end()) box = std::shift_left(colors.begin(), colors.end(), 1);
  *box = m_Color;
  for (size_t i = 0; i < colors.size(); ++i) m_CustomColors[i].SetColor(colors[i]);
  SelectCustomColor(std::nullopt);
}

void JOV_ColorPickerDialog::OnEditEnd(long id) {
  if (id == 'eHex') return ChooseByHexText();
  // The typed number goes to the slider, since ChooseByChannels reads only sliders.
  for (Channel& channel : m_Channels)
    if (channel.field.GetId() == id) channel.SetValue(channel.field.GetInt());
  ChooseByChannels();
}

bool JOV_ColorPickerDialog::OnCommand(long id) {
  switch (id) {
    case 'lCoC':
    case 'lCoM':
    case 'lCoY':
    case 'lCoK':
      ChooseByChannels();
      return true;
    case 'mMod':
      // m_Color isn't converted, so going through the models and back loses nothing.
      ShowModel(JOV_ColorPickerModel(m_ModelList.GetCurSel()));
      ShowColor();
      return true;
    case 'bCus':
      KeepColor();
      return true;
    case 'uCnw':
      return true;
    case 'uCol':
      SetNewColor(m_OldColor.GetColor());
      return true;
    default:
      break;
  }
  for (size_t i = 0; i < m_CustomColors.size(); ++i) {
    if (m_CustomColors[i].GetId() != id) continue;
    SetNewColor(m_CustomColors[i].GetColor());
    SelectCustomColor(i);
    return true;
  }
  return false;
}
