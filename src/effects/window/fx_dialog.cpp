/*
 * Runs the modal window in which an effect or generator is set up, with a preview computed on a
 * worker, and applies the result to the page after OK. What the user does arrives in OnCommand or
 * OnEditEnd; changed settings go on to OnSettingsChanged, which asks the runner for a new run or
 * just updates the status. A run that ends comes back through the callback given in the
 * constructor, which shows the scene and releases an OK that is waiting for it. UpdateData then
 * moves the finished change into m_Accepted, and Run commits it once the modal loop has ended.
 */
#include "effects/window/fx_dialog.h"

#include "document/data.h"
#include "document/objects/artwork.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/workspace.h"

namespace {

enum StatusTexts { kWorking = 114003, kOutOfDate = 114004 };
constexpr long kSlowTimer = 'slow';

/// What the user has last chosen, until the program ends.
struct FxAutoPreview {
  // Off at first: a kAsRemembered window then computes one preview as it opens, through
  // UpdateControls, and further ones on demand.
  bool isOn = false;
};

/// Cancel doesn't wait for the worker, which has its own copies.
class WaitWindow : public JOV_ProgressHUD {
  using JOV_ProgressHUD::JOV_ProgressHUD;
  bool OnCommand(long id) override {
    if (id == 'not!') EndModal(id);
    return true;
  }
};

std::vector<JOV_VektObject*> FindSources(const Workspace& workspace, const FxWindow& window) {
  std::vector<JOV_VektObject*> sources;
  if (window.bOnPage)
    for (const auto& object : workspace.GetCurrentPage()->GetRoot().GetChildren())
      sources.push_back(object.get());
  else if (window.bOnSelection)
    sources = GetSelectedSources(workspace);
  // A frame isn't seen, so an effect is for what it shows.
  if (sources.size() == 1 && IsClipFrame(*sources[0])) sources = GetWholes(sources);
  return sources;
}

/// What goes behind the sources goes behind the groups that they are in.
void AnchorInLayer(ObjectChange& change, const JOV_VektObjectRoot& root) {
  for (ObjectChange::Addition& addition : change.additions) {
    if (addition.place != ObjectChange::kBehindSource) continue;
    const JOV_VektObject* anchor = root.FindById(addition.sourceId);
    // Climbs until the parent is a layer or the root. For a shape in group A inside group B on a
    // layer, the addition gets B's id. An id that isn't found leaves the addition as it was.
    while (anchor && anchor->GetParent() != &root && !anchor->GetParent()->IsLayer())
      anchor = anchor->GetParent();
    if (anchor) addition.sourceId = anchor->GetObjectId();
  }
}

}  // namespace

JOV_VektFxDialog::JOV_VektFxDialog(Workspace& workspace, const FxWindow& window)
    : m_Workspace(workspace),
      m_Window(window),
      m_vSources(FindSources(workspace, window)),
      m_Runner(m_vSources, [this](ObjectChange::Objects scene, const OperationResult& result) {
        ShowResult(std::move(scene), result);
        ShowStatus();
        // A run overtaken by newer settings is still shown, but GetResult is null for it, so a
        // waiting OK holds out for the run with the present settings.
        if (m_pWait && m_Runner.GetResult()) m_pWait->EndModal('ok  ');
      }) {
  // kAutomatic and kAlways match neither test and keep the member's default, true.
  if (window.preview == FxWindow::kAsRemembered)
    m_bAutoPreview = workspace.Get<FxAutoPreview>().isOn;
  if (window.preview == FxWindow::kOnDemand) m_bAutoPreview = false;
}

JOV_VektFxDialog::~JOV_VektFxDialog() = default;

bool JOV_VektFxDialog::Run() {
  // The program goes on being served meanwhile, and the result fits only this page.
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  if (!page || DoModal(m_Window.frame, m_Workspace.GetOwner()) != 'ok  ') return false;
  if (m_Workspace.GetCurrentPage() != page) return false;
  AnchorInLayer(m_Accepted, page->GetRoot());
  return Commit(std::move(m_Accepted));
}

bool JOV_VektFxDialog::Commit(ObjectChange change) {
  return Apply(m_Workspace, m_Window.undoName, std::move(change));
}

JOV_Rect<double> JOV_VektFxDialog::GetSourceBounds() const {
  return ComputeBounds(GetSeenLeaves(m_vSources, kCollectEditable | kWithCutFrames)) /
         kDocumentUnitsPerInch;
}

// The window

void JOV_VektFxDialog::AttachControls() {
  // A derived constructor may have made its own already. Later code uses m_pOutput without a null
  // test, so one has to exist from here on.
  if (!m_pOutput) UseOutputPreview<Preview>();
  JOV_Dialog::AttachControls();
  if (m_Window.form) m_Pane.CreateChild(m_Window.form, this, 'xSet');
  AttachFields(*this, &m_Pane);
  SetFieldUnits(m_Workspace.GetCurrentData()->GetUnits());
}

void JOV_VektFxDialog::InitControls() {
  SetTitleById(m_Window.title);
  m_checkAutoPreview.SetCheck(m_bAutoPreview);
  // Counts on the order of FxWindow::Preview: kAsRemembered and kAutomatic stand before kAlways,
  // kOnDemand after it.
  m_checkAutoPreview.Show(m_Window.preview < FxWindow::kAlways);
  m_buttonUpdatePreview.Show(m_Window.preview != FxWindow::kAlways);
  m_InputSide.Show(m_pInput != nullptr);
  m_OutputTitle.Show(m_pInput != nullptr);
  for (Preview* preview : {m_pOutput.get(), m_pInput.get()}) {
    if (!preview) continue;
    preview->SetLook({.drawFlags = kDrawStroke | kDrawFill | kDrawThinLines | kDrawBareCuts,
                      .background = Preview::Look::Picture().background,
                      .grid = Preview::kNoGrid});
    preview->EnableZoom(true);
    preview->SetObjects(m_vSources);
  }
}

void JOV_VektFxDialog::UpdateControls() {
  ShowFields();
  UpdatePreview();
}

bool JOV_VektFxDialog::OnCommand(long id) {
  if (id == 'cUpd') {
    m_bAutoPreview = m_checkAutoPreview.GetCheck();
    if (m_Window.preview == FxWindow::kAsRemembered)
      m_Workspace.Get<FxAutoPreview>().isOn = m_bAutoPreview;
    OnSettingsChanged();
  } else if (id == 'bUpd') {
    ReadFields();
    UpdatePreview();
  } else if (ReadField(id) || id == 'uSin' || id == 'uSon') {
    OnSettingsChanged();
  } else {
    return OnZoom(id);
  }
  return true;
}

void JOV_VektFxDialog::OnEditEnd(long id) {
  if (ReadField(id)) OnSettingsChanged();
}

bool JOV_VektFxDialog::OnZoom(long id) {
  const bool isInput = id == 'bZmi' || id == 'bZmo' || id == 'bZms';
  if (!(isInput && m_pInput) && id != 'oZmi' && id != 'oZmo' && id != 'oZms') return false;
  Preview& preview = isInput ? *m_pInput : *m_pOutput;
  const double scale = preview.GetView().scale;
  // The low byte of the id is its last letter, so 'bZmi' and 'oZmi' both give 'i'.
  const char way = char(id);
  // Steps in and out match: at scale 1 the step in is 0.25, and at 1.25 the step out is 1.25 / 5,
  // again 0.25.
  if (way == 'i') preview.Zoom(Preview::kZoomIn, scale / 4);
  if (way == 'o') preview.Zoom(Preview::kZoomOut, scale / 5);
  if (way == 's') preview.Zoom(Preview::kFit);
  return true;
}

// The preview

void JOV_VektFxDialog::OnSettingsChanged() {
  ShowFields();
  for (Preview* preview : {m_pOutput.get(), m_pInput.get()})
    if (preview) preview->Redraw();
  // Without automatic preview the old picture stays and is called out of date, until the settings
  // are computed or set back to those of the last run.
  m_bAutoPreview ? UpdatePreview() : ShowStatus();
}

void JOV_VektFxDialog::UpdatePreview() {
  // Timed from the first request after a pause. Restarting the timer during a busy spell would put
  // the notice off for as long as a slider moves.
  if (!m_Runner.IsBusy()) {
    m_bSlow = false;
    StartTimer(kSlowTimer, 300);
  }
  if (GetFieldRefusal().IsEmpty()) m_Runner.Request(MakeJob());
  ShowStatus();
}

void JOV_VektFxDialog::OnTimer(long id) {
  if (id != kSlowTimer) return;
  KillTimer(id);
  // The run may be over by now; that does no harm, since ShowStatus asks IsBusy first and the next
  // run from idle resets this.
  m_bSlow = true;
  ShowStatus();
}

void JOV_VektFxDialog::ShowResult(ObjectChange::Objects scene, const OperationResult&) {
  m_pOutput->SetObjects(std::move(scene));
}

void JOV_VektFxDialog::SetNote(const JOV_String& note) {
  m_sNote = note;
  ShowStatus();
}

// The first that applies wins: a refused field, a refused result, a run under way, then the note
// or the out-of-date text. A run shows the old note until it counts as slow, so quick ones don't
// make the text flicker.
void JOV_VektFxDialog::ShowStatus() {
  const OperationResult* result = m_Runner.GetResult();
  JOV_String refusal = GetFieldRefusal();
  if (refusal.IsEmpty() && result && result->IsRefused())
    refusal = JOV_String(unsigned(result->refusal));
  if (!refusal.IsEmpty())
    m_Status.SetText("⚠ " + refusal.Std());
  else if (m_Runner.IsBusy())
    m_Status.SetText(m_bSlow ? JOV_String(kWorking) : m_sNote);
  else
    m_Status.SetText(result ? m_sNote : JOV_String(kOutOfDate));
}

// OK

bool JOV_VektFxDialog::WaitForResult() {
  if (m_Runner.GetResult()) return true;
  UpdatePreview();
  WaitWindow wait(this, JOV_String(m_Window.title), JOV_ProgressHUD::kCanCancel);
  JOV_Thread none({});
  m_pWait = &wait;
  // When no worker thread starts, the runner computes within UpdatePreview. Its callback has then
  // run while m_pWait was still null, and nothing would close the wait window.
  if (!m_Runner.GetResult()) wait.Show(none);
  m_pWait = nullptr;
  if (wait.GetResult() == 'not!') m_Runner.Stop();
  return wait.GetResult() != 'not!' && m_Runner.GetResult();
}

bool JOV_VektFxDialog::UpdateData() {
  ReadFields();
  JOV_String refusal = GetFieldRefusal(true);
  if (refusal.IsEmpty()) {
    if (!WaitForResult()) return false;
    OperationResult& result = *m_Runner.GetResult();
    if (!result.IsRefused()) {
      // A run for other settings can still be under way, as when a value was changed and set back.
      // Stopped, it no longer reaches ShowResult.
      m_Runner.Stop();
      // This takes the change out of the runner's stored result, which GetResult would still
      // return, so it can be accepted just once.
      m_Accepted = std::move(result.change);
      return true;
    }
    refusal = JOV_String(unsigned(result.refusal));
  }
  ShowStatus();
  JOV_MessageBoxOptions(this, JOV_MessageBoxOptions::kOk | JOV_MessageBoxOptions::kNotice)
      .Show(JOV_String(m_Window.title), "%s", refusal.GetString());
  return false;
}
