#include "effects/pictures/trace_dialog.h"

#include "document/pages/page.h"
#include "trace/autotrace.h"
#include "ui/dialogs/message_box.h"
#include "ui/refused_edit.h"
#include "ui/theme.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

using Dialog = JOV_VektAutotrace4Dialog;

enum TraceControlTexts : unsigned {
  kThresholdText = 1033,
  kColorsText = 1034,
  kNoneText = 1131,
  kBlackWhiteText = 1146,
  kOneColorText = 1231,
  kColorLayersText = 1232,
  kCropText = 1441,
  kDrawMaskText = 1442,
  kBadCornerText = 3017,
  kBadDetailText = 3018,
  kBadColorsText = 3030,
  kCheckText = 10001,
  kToleranceText = 115000,
  kTooLargeText = 115001,
};

struct ModeValue {
  unsigned label;
  long least, most;
};
constexpr ModeValue kModeValues[] = {
    {kThresholdText, 0, 255}, {kColorsText, 2, 255}, {kToleranceText, 0, 100}};

long GetModeValue(const JOV_TraceBitmapSettings& settings, int mode) {
  return mode == settings.kColors     ? settings.nColors
         : mode == settings.kOneColor ? long(settings.fColorTolerance)
                                      : settings.GetThreshold255();
}

/// Within the mode's range. True when that is a change.
bool SetModeValue(JOV_TraceBitmapSettings& settings, long value) {
  value = std::clamp(value, kModeValues[settings.nMode].least, kModeValues[settings.nMode].most);
  if (value == GetModeValue(settings, settings.nMode)) return false;
  if (settings.nMode == settings.kBlackWhite) settings.SetThreshold255(value);
  if (settings.nMode == settings.kColors) settings.SetColors(value);
  if (settings.nMode == settings.kOneColor) settings.fColorTolerance = double(value);
  return true;
}

}  // namespace

Dialog::Memory::Memory(Workspace& workspace) {
  settings.nMode = std::clamp(workspace.GetSettings().trace_m, 0, int(Settings::kOneColor));
}

void Dialog::InitControls() {
  m_controlPreview.SetScrollView(&m_controlPreviewScrollView);
  m_controlPreview.SetLook({.background = GetThemeColors().desk, .grid = Preview::kNoGrid});
  m_controlPreview.m_nBrushSize = m_Memory.brushSize;
  m_controlPreview.m_OnColorPicked = [this](auto color, bool hover) {
    OnColorPicked(color, hover);
  };
  m_controlPalette.SetScrollView(&m_controlPaletteScrollView);
  m_controlPalette.m_OnToggled = [this] { OnTraceOutdated(); };

  for (JOV_ControlEditBox* field :
       {&m_editBrightness, &m_editCorner, &m_editDespeckle, &m_editRemoveDoubleLines,
        &m_editHighPass, &m_editEditMaskSize}) {
    field->SetFilter(field->kInteger);
    field->SetDecimals(0);
    field->AttachSpinner(field == &m_editEditMaskSize ? 1 : 0, field == &m_editHighPass ? 20 : 100);
  }
  m_sliderImageAlpha.SetRange(0, 100);
  for (const unsigned mode : {kBlackWhiteText, kColorLayersText, kOneColorText})
    m_comboMode.AddStringById(mode);
  m_buttonColor.SetLocked(true);
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  m_buttonBackground.Show(page && page->GetScanImage());
  AcceptDroppedFiles();
}

void Dialog::UpdateControls() {
  m_Settings.nScale = 100;
  m_Settings.bHighPass = false;
  m_checkContinueTracing.SetCheck(m_Memory.continueTracing);
  ShowModeControls();
  StartTimer('open', 0);
}

// The window is there before its picture is read.
void Dialog::OnTimer(long id) {
  KillTimer(id);
  if (!m_pSource) TraceSelectedImage();
  m_editBrightness.SetFocus();
}

void Dialog::ShowModeControls() {
  const ModeValue& value = kModeValues[m_Settings.nMode];
  m_staticBrightness.SetTextFromId(value.label);
  m_sliderBrightness.SetRange(value.least, value.most);
  m_editBrightness.SetSpinRange(double(value.least), double(value.most));
  m_comboEditMode.ResetContent();
  m_comboEditMode.AddStringById(kNoneText);
  m_comboEditMode.AddStringById(kCropText);
  if (m_Settings.nMode != Settings::kColors) m_comboEditMode.AddStringById(kDrawMaskText);
  m_comboEditMode.SetCurSel(0);
  m_bPicking = false;
  ShowSettings();
}

void Dialog::ShowSettings() {
  m_comboMode.SetCurSel(m_Settings.nMode);
  m_sliderBrightness.SetPos(GetModeValue(m_Settings, m_Settings.nMode));
  m_editBrightness.SetInt(GetModeValue(m_Settings, m_Settings.nMode));
  m_buttonColor.SetColor(JOV_Color(m_Settings.nColor));
  m_checkUseAlphaChannel.SetCheck(m_Settings.bAlphaMask);
  m_comboResample.SetCurSel(m_Settings.nScale / 100 - 1);
  m_checkDespeckle.SetCheck(m_Settings.bMedian);
  m_checkHighPass.SetCheck(m_Settings.bHighPass);
  m_editHighPass.SetInt(m_Settings.nFilterRadius);
  m_checkLowPass.SetCheck(m_Settings.bFilter2);
  m_editCorner.SetInt(m_Settings.GetCornerSmoothness());
  m_editDespeckle.SetInt(100 - m_Settings.nTurdSize);
  m_editRemoveDoubleLines.SetInt(m_Settings.nRemoveDoubleLines);
  m_checkBlackout.SetCheck(m_Settings.bNormalizePaths);
  m_checkBreakApart.SetCheck(m_Settings.bBreakApart);
  m_checkAddImageLayer.SetCheck(m_Settings.bKeepImage);
  m_editEditMaskSize.SetInt(m_Memory.brushSize);
  m_sliderImageAlpha.SetPos(m_Settings.nImageFade);
  m_checkShowNodes.SetCheck(m_Settings.bPreviewOption);
  EnableControls();
}

void Dialog::EnableControls() {
  using Controls = std::initializer_list<JOV_Control*>;
  for (JOV_Control* control :
       Controls{&m_groupSettings, &m_groupCleanUp, &m_groupOutput, &m_rowEdit, &m_rowView,
                &m_buttonRestoreSettings, &m_buttonSave, &m_buttonOk})
    control->Enable(m_pSource != nullptr);
  // The traces that are collected belong to one picture.
  for (JOV_Control* control : Controls{&m_buttonInput, &m_buttonBackground})
    control->Enable(!m_pResult && !m_bPicking);
  const bool inColors = m_Settings.nMode == Settings::kColors;
  for (JOV_Control* control :
       Controls{&m_checkBlackout, &m_checkBreakApart, &m_editRemoveDoubleLines})
    control->Enable(!inColors);
  // These filter tones, which don't count where all that is opaque is traced.
  const bool byAlpha = m_Settings.nMode == Settings::kBlackWhite && m_Settings.bAlphaMask;
  m_checkLowPass.Enable(!byAlpha);
  m_checkHighPass.Enable(!byAlpha);
  m_editHighPass.Enable(!byAlpha && m_Settings.bHighPass);
  for (JOV_Control* control : Controls{&m_staticBrightness, &m_sliderBrightness, &m_editBrightness})
    control->Enable(!m_bPicking);
  m_checkUseAlphaChannel.Enable(m_pSource && m_pSource->hasClearPixels);

  m_checkUseAlphaChannel.Show(m_Settings.nMode == Settings::kBlackWhite);
  m_rowColor.Show(m_Settings.nMode == Settings::kOneColor);
  m_controlPaletteScrollView.Show(inColors);
  m_staticPaletteHint.Show(inColors);
  m_buttonUpdateMask.Show(!inColors);
  for (JOV_Control* control :
       Controls{&m_controlColorPreview, &m_staticColorPreviewRgb, &m_staticChooseAColorFromImage})
    control->Show(m_bPicking);
  const auto edit = Preview::Mode(m_comboEditMode.GetCurSel());
  m_rowBrush.Show(edit == Preview::kPaint);
  m_controlPreview.SetInteractionMode(m_bPicking ? Preview::kPick : edit);
}

void Dialog::OnEditEnd(long id) {
  const Settings before = m_Settings;
  unsigned refusal = 0;
  if (id == 'eAub') {
    const long value = m_editBrightness.GetInt();
    if (m_Settings.nMode == Settings::kColors && !Settings().SetColors(value))
      refusal = kBadColorsText;
    else if (SetModeValue(m_Settings, value))
      RefreshPreparedImage();
  } else if (id == 'eAuc') {
    const long value = m_editCorner.GetInt();
    if (value != before.GetCornerSmoothness() && !m_Settings.SetCornerSmoothness(value))
      refusal = kBadCornerText;
  } else if (id == 'eAud') {
    if (!m_Settings.SetTurdSize(100 - m_editDespeckle.GetInt())) refusal = kBadDetailText;
  } else if (id == 'eRdb') {
    m_Settings.nRemoveDoubleLines = std::clamp(m_editRemoveDoubleLines.GetInt(), 0L, 100L);
  } else if (id == 'eHpf') {
    if (m_Settings.SetFilterRadius(m_editHighPass.GetInt())) RefreshPreparedImage();
  } else if (id == 'eEsz') {
    m_Memory.brushSize = std::clamp(m_editEditMaskSize.GetInt(), 1L, 100L);
    m_controlPreview.m_nBrushSize = m_Memory.brushSize;
  }
  if (m_Settings.fAlphaMax != before.fAlphaMax || m_Settings.nTurdSize != before.nTurdSize ||
      m_Settings.nRemoveDoubleLines != before.nRemoveDoubleLines)
    OnTraceOutdated();
  ShowSettings();
  if (refusal) RefuseInput(*this, id, refusal);
}

bool Dialog::OnCommand(long id) {
  const double zoom = m_controlPreview.GetView().scale;
  const auto switchFilter = [this](bool& setting, const JOV_ControlCheckBox& box) {
    setting = box.GetCheck();
    EnableControls();
    RefreshPreparedImage();
  };
  switch (id) {
    case 'bAui':
      ChooseImageFile();
      break;
    case 'bBkg':
      TraceBackground();
      break;
    case 'mMod':
      OnModeChanged();
      break;
    case 'mSmp':
      OnResampleChanged();
      break;
    case 'lAub':
      if (SetModeValue(m_Settings, m_sliderBrightness.GetPos())) RefreshPreparedImage();
      m_editBrightness.SetInt(m_sliderBrightness.GetPos());
      break;
    case 'bCol':
      m_bPicking = !m_bPicking;
      OnColorPicked(m_Settings.nColor, true);
      EnableControls();
      break;
    case 'cAlc':
      switchFilter(m_Settings.bAlphaMask, m_checkUseAlphaChannel);
      break;
    case 'cDsp':
      switchFilter(m_Settings.bMedian, m_checkDespeckle);
      break;
    case 'cHpf':
      switchFilter(m_Settings.bHighPass, m_checkHighPass);
      break;
    case 'cLpf':
      switchFilter(m_Settings.bFilter2, m_checkLowPass);
      break;
    case 'bMsk':
      RefreshPreparedImage();
      break;
    case 'mEdt':
      EnableControls();
      break;
    case 'mMsk':
      m_controlPreview.m_bPaintsBackground = m_comboEditMask.GetCurSel() == 1;
      break;
    case 'cBlk':
      m_Settings.bNormalizePaths = m_checkBlackout.GetCheck();
      [[fallthrough]];
    case 'uPrv':
      OnTraceOutdated();
      break;
    case 'cAub':
      m_Settings.bBreakApart = m_checkBreakApart.GetCheck();
      break;
    case 'cImg':
      m_Settings.bKeepImage = m_checkAddImageLayer.GetCheck();
      if (m_Settings.nMode == Settings::kColors) OnTraceOutdated();
      break;
    case 'cCon':
      m_Memory.continueTracing = m_checkContinueTracing.GetCheck();
      break;
    case 'lAlp':
    case 'cNod':
      m_Settings.nImageFade = m_sliderImageAlpha.GetPos();
      m_Settings.bPreviewOption = m_checkShowNodes.GetCheck();
      m_controlPreview.Refresh();
      break;
    case 'bZmi':
      m_controlPreview.Zoom(Preview::kZoomIn, zoom / 4);
      break;
    case 'bZmo':
      m_controlPreview.Zoom(Preview::kZoomOut, zoom / 5);
      break;
    case 'bZmf':
      m_controlPreview.Zoom(Preview::kFit);
      break;
    case 'bDef':
      RestoreSettings();
      break;
    case 'bAup':
      StartTask(TraceTask::kPreview);
      break;
    case 'bAus':
      SaveSvg();
      break;
    case 'ok  ':
      OnOk();
      break;
    case 'not!':
      return m_pResult && OnClose();
    default:
      return false;
  }
  return true;
}

bool Dialog::OnClose() {
  if (!m_pResult) return JOV_Dialog::OnClose();
  AskToContinue();
  return true;
}

void Dialog::OnModeChanged() {
  const int mode = int(m_comboMode.GetCurSel());
  if (std::exchange(m_Settings.nMode, mode) == mode) return;
  ShowModeControls();
  m_imagePrepared.Destroy();
  m_controlPalette.Refresh();
  RefreshPreparedImage(mode == Settings::kColors ? TraceTask::kPrepare : TraceTask::kPreview);
}

void Dialog::OnResampleChanged() {
  const long percent = (m_comboResample.GetCurSel() + 1) * 100;
  if (!CanResample(m_pSource->image, percent)) {
    ShowSettings();
    JOV_MessageBox(this, kCheckText, kTooLargeText);
  } else if (std::exchange(m_Settings.nScale, percent) != percent) {
    RefreshPreparedImage();
  }
}

void Dialog::OnColorPicked(std::optional<uint32_t> color, bool bHover) {
  if (color) {
    m_staticColorPreviewRgb.FormatText("R: %d; G: %d; B: %d", int(*color & 0xFF),
                                       int(*color >> 8 & 0xFF), int(*color >> 16 & 0xFF));
    m_controlColorPreview.FillColor(JOV_Color(*color));
  }
  if (bHover) return;
  m_bPicking = false;
  m_Settings.nColor = color.value_or(m_Settings.nColor);
  ShowSettings();
  if (color) RefreshPreparedImage();
}

void Dialog::RestoreSettings() {
  m_Settings.fAlphaMax = m_SettingsAtOpening.fAlphaMax;
  m_Settings.nTurdSize = m_SettingsAtOpening.nTurdSize;
  if (SetModeValue(m_Settings, GetModeValue(m_SettingsAtOpening, m_Settings.nMode)))
    RefreshPreparedImage();
  else
    OnTraceOutdated();
  ShowSettings();
}
