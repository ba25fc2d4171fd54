/*
 * Draws dashed lines and runs the dialog that edits their lengths. The fields are filled from a
 * style; when an edit ends, all of them are read back into m_Style, which the preview then shows.
 * The original stays unchanged, because it is the key by which the style is found in the shared
 * list when it is to be replaced.
 */
#include "app/sidebar/appearance/line_style_dialog.h"

#include <algorithm>

#include "app/sidebar/appearance/swatches.h"
#include "document/appearance/line_styles.h"
#include "ui/dialogs/message_box.h"
#include "ui/theme.h"
#include "workspace/settings/app_folders.h"

namespace {

enum Texts : unsigned { kProgramName = 10000, kNotSaved = 112015 };

constexpr long kMargin = 4;
constexpr double kMaxLength = 9999;

}  // namespace

void DrawLineStyle(JOV_GfxContext2d& context, const JOV_VektStrokeDash& style,
                   const JOV_Rect<long>& rect) {
  // Less than a pixel wouldn't be seen.
  std::array<double, 10> lengths = style.m_fLengths;
  for (double& length : lengths) length = std::clamp(length, 1.0, kMaxLength);
  // Half a pixel down, a line of width 1 fills one row of pixels: at 12.5 it covers 12 to 13.
  const double y = double(rect.Center().y) + 0.5;
  context.Save();
  context.SetLineWidth(1);
  context.SetDash(lengths.data(), style.m_nCount);
  context.MoveTo(double(rect.left + kMargin), y);
  context.LineTo(double(rect.right - kMargin), y);
  context.Stroke();
  context.Restore();
}

void JOV_VektControlLineStylePreview::SetStroke(const JOV_VektStrokeDash& style) {
  m_Style = style;
  Redraw();
}

void JOV_VektControlLineStylePreview::Render(JOV_GfxContext2d& context) {
  context.Erase(GetThemeColors().field);
  context.SetColor(GetThemeColors().text);
  DrawLineStyle(context, m_Style, context.GetRect());
  FrameSwatch(context, context.GetRect());
}

JOV_VektEditLineStyleDialog::JOV_VektEditLineStyleDialog(const JOV_VektStrokeDash& style)
    : m_Original(style), m_Style(style) {}

void JOV_VektEditLineStyleDialog::InitControls() {
  for (size_t i = 0; JOV_ControlEditBox & field : m_Lengths) {
    field.SetFilter(JOV_ControlEditBox::kInteger);
    field.AttachSpinner(0, kMaxLength);
    field.SetDouble(m_Style.m_fLengths[i++], 0);
  }
  const int index = GetLineStyles().FindStyle(m_Original);
  // A style that isn't in the list, or isn't a custom one, can only be added.
  m_Replace.Enable(index >= 0 && GetLineStyles().GetStyles()[size_t(index)].m_bCustom);
  m_Preview.SetStroke(m_Style);
}

void JOV_VektEditLineStyleDialog::OnEditEnd(long) {
  // Beginning with the original keeps the last two of the ten lengths, which have no field.
  std::array<double, 10> lengths = m_Original.m_fLengths;
  for (size_t i = 0; const JOV_ControlEditBox& field : m_Lengths)
    lengths[i++] = std::clamp(field.GetDouble(), 0.0, kMaxLength);
  m_Style.Set(lengths);
  m_Preview.SetStroke(m_Style);
}

bool JOV_VektEditLineStyleDialog::OnCommand(long id) {
  if (id != 'bAdd' && id != 'bRep') return false;
  JOV_VektLineStyleSet& styles = GetLineStyles();
  if (id == 'bRep') styles.ReplaceStyle(styles.FindStyle(m_Original), m_Style);
  const size_t index = size_t(styles.FindOrAddStyle(m_Style));
  // The entry in the list is taken over, as it may be one that was there before.
  m_Style = styles.GetStyles()[index];
  // A failed save is reported, but the dialog still ends with the style chosen.
  if (!styles.Save(JOV_VektAppFolders::Get(JOV_VektAppFolders::kLineStyles)))
    JOV_MessageBox(this, kProgramName, kNotSaved);
  EndModal('ok  ');
  return true;
}
