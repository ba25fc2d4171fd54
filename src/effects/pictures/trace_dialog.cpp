/*
 * Builds the controls of the trace window and turns what the user does with them into changes of
 * m_Settings. Plain fields are bound in the constructor, while the one number that depends on the
 * mode goes through SetModeValue, from the slider or the edit box. A change that alters the pixels
 * to trace ends in RefreshPreparedImage, one that alters the outlines alone in OnTraceOutdated.
 * m_Settings lies in the workspace's Memory, so it outlasts the window. There is no source until
 * the opening timer has run, and ShowSettings keeps most controls disabled until then.
 */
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

// The one number that a mode is steered by: its label and the range that the slider, the spinner
// and SetModeValue share.
struct ModeValue {
  unsigned label;
  long least, most;
};
// Looked up by nMode, so the rows must stay in the order of the mode numbers.
constexpr ModeValue kModeValues[] = {
    {kThresholdText, 0, 255}, {kColorsText, 2, 255}, {kToleranceText, 0, 100}};

long GetModeValue(const JOV_TraceBitmapSettings& settings, int mode) {
  // What is neither colours nor one colour counts as black and white. The tolerance loses its
  // fraction here, so 12.7 is shown as 12.
  return mode == settings.kColors     ? settings.nColors
         : mode == settings.kOneColor ? long(settings.fColorTolerance)
                                      : settings.GetThreshold255();
}

/// Within the mode's range. True when that is a change.
bool SetModeValue(JOV_TraceBitmapSettings& settings, long value) {
  // Clamping comes before the comparison: 300 typed over a threshold of 255 becomes 255, which is
  // no change and starts no new work.
  value = std::clamp(value, kModeValues[settings.nMode].least, kModeValues[settings.nMode].most);
  if (value == GetModeValue(settings, settings.nMode)) return false;
  if (settings.nMode == settings.kBlackWhite) settings.SetThreshold255(value);
  if (settings.nMode == settings.kColors) settings.SetColors(value);
  if (settings.nMode == settings.kOneColor) settings.fColorTolerance = double(value);
  return true;
}

}  // namespace

Dialog::Memory::Memory(Workspace& workspace) {
  // The number comes from the stored settings and later picks a row of kModeValues, so it must be
  // brought into range first.
  settings.nMode = std::clamp(workspace.GetSettings().trace_m, 0, int(Settings::kOneColor));
}

// Binds the fields to m_Settings and m_Memory. The conditions are asked again whenever the fields
// are shown, so they capture this and copies of one another, never a local by reference.
Dialog::JOV_VektAutotrace4Dialog(Workspace& workspace)
    : m_Workspace(workspace), m_Memory(workspace.Get<Memory>()) {
  const auto preparePixels = [this] { RefreshPreparedImage(); };
  const auto outdateTrace = [this] { OnTraceOutdated(); };
  const auto refreshPreview = [this] { m_controlPreview.Refresh(); };
  const auto isBlackWhite = [this] { return m_Settings.nMode == Settings::kBlackWhite; };
  const auto isOneShape = [this] { return m_Settings.nMode != Settings::kColors; };
  // What filters tones doesn't count where all that is opaque is traced.
  const auto byTone = [=, this] { return !isBlackWhite() || !m_Settings.bAlphaMask; };
  const auto hasEdges = [=, this] {
    return byTone() && m_Settings.nMode != Settings::kOneColor;  // they have no colours
  };

  AddChoice('mMod', m_Settings.nMode, {kBlackWhiteText, kColorLayersText, kOneColorText})
      .OnChange([this] { OnModeChanged(); });
  AddFlag('cAlc', m_Settings.bAlphaMask)
      .EnabledIf([this] { return m_pSource && m_pSource->hasClearPixels; })
      .ShownIf(isBlackWhite)
      .OnChange([this] {
        // The user's own wish is remembered apart, because LoadSource may set bAlphaMask for a
        // picture without being asked.
        m_Memory.alphaMask = m_Settings.bAlphaMask;
        RefreshPreparedImage();
      });

  // Items count from 0 and scales from 100 in hundreds: item 2 sets 300, and 300 / 100 - 1 shows
  // item 2 again.
  AddChoice('mSmp', {[this] { return m_Settings.nScale / 100 - 1; },
                     [this](int item) { SetResample((item + 1) * 100); }});
  AddFlag('cDsp', m_Settings.bMedian).OnChange(preparePixels);
  AddFlag('cHpf', m_Settings.bHighPass).EnabledIf(hasEdges).OnChange(preparePixels);
  AddCount('eHpf',
           {[this] { return m_Settings.nFilterRadius; },
            [this](long radius) { m_Settings.SetFilterRadius(radius); }},
           {0, 20})
      .Accepts(0, 1e9)
      .EnabledIf([=, this] { return hasEdges() && m_Settings.bHighPass; })
      .OnChange(preparePixels);
  AddFlag('cLpf', m_Settings.bFilter2).EnabledIf(byTone).OnChange(preparePixels);

  AddCount('eAuc',
           {[this] { return m_Settings.GetCornerSmoothness(); },
            [this](long percent) { m_Settings.SetCornerSmoothness(percent); }},
           {0, 100})
      .RefusedWith(kBadCornerText)
      .OnChange(outdateTrace);
  // Shown as detail, the reverse of the speck size that is stored: a detail of 98 stores 2.
  AddCount('eAud',
           {[this] { return 100 - m_Settings.nTurdSize; },
            [this](long detail) { m_Settings.SetTurdSize(100 - detail); }},
           {0, 100})
      .RefusedWith(kBadDetailText)
      .OnChange(outdateTrace);
  AddCount('eRdb', m_Settings.nRemoveDoubleLines, {0, 100})
      .Clamped()
      .EnabledIf(isOneShape)
      .OnChange(outdateTrace);
  AddFlag('cBlk', m_Settings.bNormalizePaths).EnabledIf(isOneShape).OnChange(outdateTrace);
  AddFlag('cAub', m_Settings.bBreakApart).EnabledIf(isOneShape);
  // In the modes with one shape the picture is only added when the result is collected, so the
  // outlines shown still hold.
  AddFlag('cImg', m_Settings.bKeepImage).OnChange([=, this] {
    if (!isOneShape()) OnTraceOutdated();
  });

  // The size is kept for the next window and copied to the preview; InitControls makes the first
  // copy.
  AddCount('eEsz', m_Memory.brushSize, {1, 100}).Clamped().OnChange([this] {
    m_controlPreview.m_nBrushSize = m_Memory.brushSize;
  });
  AddChoice('mMsk', m_controlPreview.m_bPaintsBackground);
  AddSlider('lAlp', m_Settings.nImageFade).OnChange(refreshPreview);
  AddFlag('cNod', m_Settings.bPreviewOption).OnChange(refreshPreview);
  AddFlag('cCon', m_Memory.continueTracing);
}

void Dialog::InitControls() {
  AttachFields(*this);
  m_controlPreview.SetScrollView(&m_controlPreviewScrollView);
  m_controlPreview.SetLook({.background = GetThemeColors().desk, .grid = Preview::kNoGrid});
  m_controlPreview.m_nBrushSize = m_Memory.brushSize;
  m_controlPreview.m_OnColorPicked = [this](auto color, bool hover) {
    OnColorPicked(color, hover);
  };
  m_controlPalette.SetScrollView(&m_controlPaletteScrollView);
  m_controlPalette.m_OnToggled = [this] {
    // Shows which colours would be on without the user. Take gets these flags beside the present
    // ones, so that the choice can be applied again after another crop.
    Settings unchanged = m_Settings;
    LeaveOutPaper(*m_pSource, m_imagePrepared, unchanged);
    m_Chosen.Take(m_imagePrepared.GetPalette(), m_Settings.abColorEnabled,
                  unchanged.abColorEnabled);
    OnTraceOutdated();
  };

  m_editBrightness.SetFilter(m_editBrightness.kInteger);
  m_editBrightness.AttachSpinner(0, 100);
  m_buttonColor.SetLocked(true);
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  m_buttonBackground.Show(page && page->GetScanImage());
  AcceptDroppedFiles();
}

void Dialog::UpdateControls() {
  // The settings outlast the window, but scale and high pass start afresh. This must come before
  // ShowModeControls, which shows the fields.
  m_Settings.nScale = 100;
  m_Settings.bHighPass = false;
  ShowModeControls();
  StartTimer('open', 0);
}

// The window is there before its picture is read.
void Dialog::OnTimer(long id) {
  // Stopped first, so that it fires once however long the reading takes. A source may be there
  // already, and then it stays.
  KillTimer(id);
  if (!m_pSource) TraceSelectedImage();
  m_editBrightness.SetFocus();
}

// Sets up what differs between the modes and ends with ShowSettings. It also gives up cropping,
// painting and picking, since the new mode may not offer them.
void Dialog::ShowModeControls() {
  const ModeValue& value = kModeValues[m_Settings.nMode];
  m_staticBrightness.SetTextFromId(value.label);
  m_sliderBrightness.SetRange(value.least, value.most);
  m_editBrightness.SetSpinRange(double(value.least), double(value.most));
  // ShowSettings casts the chosen index to Preview::Mode, so the order of the items must match
  // that enum. The mask item comes last because colours do without it.
  m_comboEditMode.ResetContent();
  m_comboEditMode.AddStringById(kNoneText);
  m_comboEditMode.AddStringById(kCropText);
  if (m_Settings.nMode != Settings::kColors) m_comboEditMode.AddStringById(kDrawMaskText);
  m_comboEditMode.SetCurSel(0);
  m_bPicking = false;
  ShowSettings();
}

// Brings all controls in line with the settings and the state. It changes neither, so it can be
// called after any change.
void Dialog::ShowSettings() {
  ShowFields();
  m_sliderBrightness.SetPos(GetModeValue(m_Settings, m_Settings.nMode));
  m_editBrightness.SetInt(GetModeValue(m_Settings, m_Settings.nMode));
  m_buttonColor.SetColor(JOV_Color(m_Settings.nColor));

  using Controls = std::initializer_list<JOV_Control*>;
  for (JOV_Control* control :
       Controls{&m_groupSettings, &m_groupCleanUp, &m_groupOutput, &m_rowEdit, &m_rowView,
                &m_buttonRestoreSettings, &m_buttonSave, &m_buttonOk})
    control->Enable(m_pSource != nullptr);
  // The traces that are collected belong to one picture.
  for (JOV_Control* control : Controls{&m_buttonInput, &m_buttonBackground})
    control->Enable(!m_pResult && !m_bPicking);
  const bool inColors = m_Settings.nMode == Settings::kColors;
  for (JOV_Control* control : Controls{&m_staticBrightness, &m_sliderBrightness, &m_editBrightness})
    control->Enable(!m_bPicking);

  m_rowColor.Show(m_Settings.nMode == Settings::kOneColor);
  m_controlPaletteScrollView.Show(inColors);
  m_staticPaletteHint.Show(inColors);
  m_buttonUpdateMask.Show(!inColors);
  for (JOV_Control* control :
       Controls{&m_controlColorPreview, &m_staticColorPreviewRgb, &m_staticChooseAColorFromImage})
    control->Show(m_bPicking);
  // Picking overrides the edit mode without touching the list, so the same edit mode is back when
  // picking ends.
  const auto edit = Preview::Mode(m_comboEditMode.GetCurSel());
  m_rowBrush.Show(edit == Preview::kPaint);
  m_controlPreview.SetInteractionMode(m_bPicking ? Preview::kPick : edit);
}

bool Dialog::ReadModeValue() {
  long value = GetModeValue(m_Settings, m_Settings.nMode);
  m_editBrightness.GetIntChecked(value);
  // Tried on fresh settings, so that a refused number of colours leaves the real ones alone. The
  // other modes refuse nothing: a threshold of 300 is clamped to 255.
  const bool isValid = m_Settings.nMode != Settings::kColors || Settings().SetColors(value);
  if (isValid && SetModeValue(m_Settings, value)) RefreshPreparedImage();
  // Writes the stored value back, which replaces a number that was clamped or refused.
  ShowSettings();
  return isValid;
}

void Dialog::OnEditEnd(long id) {
  JOV_String refusal;
  // A bound field keeps its own refusal. An id that ReadField doesn't know is taken for the mode's
  // edit box.
  if (ReadField(id))
    refusal = TakeFieldRefusal();
  else if (!ReadModeValue())
    refusal = JOV_String(kBadColorsText);
  if (refusal.IsEmpty()) return;
  JOV_ReportError(this, JOV_String(kCheckText), "%s", refusal.GetString());
  RefuseEdit(*this, id);
}

// True when the command has been dealt with. Ids without a case are offered to the bound fields.
bool Dialog::OnCommand(long id) {
  const double zoom = m_controlPreview.GetView().scale;
  switch (id) {
    case 'bAui':
      ChooseImageFile();
      break;
    case 'bBkg':
      TraceBackground();
      break;
    case 'lAub':
      if (SetModeValue(m_Settings, m_sliderBrightness.GetPos())) RefreshPreparedImage();
      // The edit box alone follows the slider; a full ShowSettings isn't needed while it is being
      // dragged.
      m_editBrightness.SetInt(m_sliderBrightness.GetPos());
      break;
    case 'bCol':
      m_bPicking = !m_bPicking;
      // As a hover, this fills the sample with the present colour and changes no setting. A second
      // press ends the picking the same way.
      OnColorPicked(m_Settings.nColor, true);
      ShowSettings();
      break;
    case 'bMsk':
      m_controlPreview.m_Mask.clear();
      RefreshPreparedImage();
      break;
    case 'mEdt':
      ShowSettings();
      break;
    case 'uPrv':
      // Prepared pixels stay good for another crop, but the paper may be another colour there. The
      // user's choice is applied last, so that it wins over LeaveOutPaper.
      if (!m_bImageDirty) {
        LeaveOutPaper(*m_pSource, m_imagePrepared, m_Settings);
        m_Chosen.ApplyTo(m_imagePrepared.GetPalette(), m_Settings.abColorEnabled);
        m_controlPalette.Refresh();
      }
      OnTraceOutdated();
      break;
    case 'bZmi':
      // A quarter in and a fifth out undo each other: from 2 by 0.5 to 2.5, and from 2.5 by 0.5
      // back to 2.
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
      // With traces collected, OnClose asks what to do with them. Otherwise false leaves the
      // cancelling to the caller.
      return m_pResult && OnClose();
    default:
      return ReadField(id);
  }
  return true;
}

// Collected traces aren't dropped by closing: the question that comes instead ends the window with
// 'ok  ', and Run places them, or leaves it open.
bool Dialog::OnClose() {
  if (!m_pResult) return JOV_Dialog::OnClose();
  AskToContinue();
  return true;
}

void Dialog::OnModeChanged() {
  ShowModeControls();
  // Pixels prepared for one mode are no use to another. The palette shows this very image, so it
  // is refreshed once the image is empty.
  m_imagePrepared.Destroy();
  m_controlPalette.Refresh();
  RefreshPreparedImage(m_Settings.nMode == Settings::kColors ? TraceTask::kPrepare
                                                             : TraceTask::kPreview);
}

// Needs a source. When the larger picture would be too much, the old scale stays and ShowFields
// sets the list back to it.
void Dialog::SetResample(long percent) {
  if (CanResample(m_pSource->image, percent)) {
    m_Settings.nScale = percent;
    return RefreshPreparedImage();
  }
  ShowFields();
  JOV_MessageBox(this, kCheckText, kTooLargeText);
}

void Dialog::OnColorPicked(std::optional<uint32_t> color, bool bHover) {
  if (color) {
    // Red is in the lowest byte: 0x204080 reads as R 128, G 64, B 32.
    m_staticColorPreviewRgb.FormatText("R: %d; G: %d; B: %d", int(*color & 0xFF),
                                       int(*color >> 8 & 0xFF), int(*color >> 16 & 0xFF));
    m_controlColorPreview.FillColor(JOV_Color(*color));
  }
  // Hovering ends here, with the sample shown. A click goes on and ends the picking; one without a
  // colour keeps the old colour and prepares nothing anew.
  if (bHover) return;
  m_bPicking = false;
  m_Settings.nColor = color.value_or(m_Settings.nColor);
  ShowSettings();
  if (color) RefreshPreparedImage();
}

// Goes back to what the window opened with, not to fixed defaults, and only for these values and
// the number of the present mode. The user's choice of colours is forgotten too.
void Dialog::RestoreSettings() {
  m_Settings.fAlphaMax = m_SettingsAtOpening.fAlphaMax;
  m_Settings.nTurdSize = m_SettingsAtOpening.nTurdSize;
  SetModeValue(m_Settings, GetModeValue(m_SettingsAtOpening, m_Settings.nMode));
  m_Chosen = {};
  RefreshPreparedImage();
  ShowSettings();
}
