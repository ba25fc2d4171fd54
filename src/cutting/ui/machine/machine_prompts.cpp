/*
 * Gives small dialogs what their forms lack: a drawing of the blade in its holder, and the
 * handling of their buttons. The drawing uses fixed coordinates from the middle of the control's
 * top edge. The paper mode dialog fills its lists from the settings and writes them back only on
 * 'bCut', so closing it otherwise stores nothing.
 */
#include "cutting/ui/machine/machine_prompts.h"

#include "cutting/ui/form_rows.h"

void JOV_VektInsertBladeDialog::Picture::Render(JOV_GfxContext2d& context) {
  context.FillRoundRect(context.GetRect(), 0xFFFFFFu, 6);
  context.Translate(double(context.GetWidth()) / 2, 0);
  context.FillRect({-70, 168, 70, 178}, 0xC8DCE6u);  // the backing
  context.FillRect({-70, 162, 70, 168}, 0x4B4BE0u);  // the film on it
  context.FillRoundRect({-5, 18, 5, 40}, 0x909090u, 2);
  context.FillRoundRect({-20, 34, 20, 128}, 0xB08A5Au, 5);
  context.FillRoundRect({-40, 72, 40, 92}, 0x505050u, 4);  // the clamp
  context.FillRoundRect({-15, 126, 15, 160}, 0x787878u, 5);
  // The tip reaches from 160 to 168: through the film, and just to the backing.
  context.MoveTo(-3, 160);
  context.LineTo(3, 160);
  context.LineTo(3, 168);
  context.SetColor(0x202020);
  context.Fill();
}

bool JOV_VektCutRepeatDialog::OnCommand(long id) {
  if (id == 'bRep') EndModal(id);
  return id == 'bRep';
}

void JOV_VektEcraftPaperModeDialog::InitControls() {
  FillList(m_Mode, {123220, 123221, 123222});
  FillList(m_Paper, {123223, 123224});
  FillList(m_Passes, {123225, 123226, 123227, 123228, 123229});
  m_Mode.SetCurSel(m_Settings.m_nCutDrawMode);
  m_Paper.SetCurSel(m_Settings.m_nPaperMode);
  // Passes count from 1 and entries from 0, so 3 passes select entry 2.
  m_Passes.SetCurSel(m_Settings.GetToolData(0).m_nPasses - 1);
}

bool JOV_VektEcraftPaperModeDialog::OnCommand(long id) {
  if (id != 'bCut') return false;
  m_Settings.m_nCutDrawMode = JOV_VektCutterSettings::CutDrawMode(m_Mode.GetCurSel());
  m_Settings.m_nPaperMode = JOV_VektCutterSettings::PaperMode(m_Paper.GetCurSel());
  if (m_Passes.GetCurSel() >= 0) m_Settings.GetToolData(0).m_nPasses = m_Passes.GetCurSel() + 1;
  EndModal('ok  ');
  return true;
}
