/*
 * Turns what the mouse, wheel, keys and text input do over the canvas into calls on the current
 * tool, or into panning, zooming, dragging a guide or choosing another tool. Handlers reach the
 * tool through ActivateTool, which brings the stack of tools in line with the workspace's tool and
 * page and gives null when there is no page or a preview is shown. A press sets m_nTrack, which
 * says where moves go until OnMouseUp clears it. Tools lent by held keys lie above the chosen one
 * on the stack; UpdateTemporaryTools works them out anew when keys change or a drag ends.
 */
#include "document/data.h"
#include "document/pages/page.h"
#include "foundation/files/in_folder.h"
#include "platform/main_queue.h"
#include "workspace/canvas/canvas.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

// The zoom is multiplied by this to the power of the notches: two notches make a factor of 1.44,
// and two notches back its inverse.
constexpr double kZoomPerNotch = 1.2;
constexpr double kPixelsPerNotch = 60;

/// These only change how the page is seen: a path that is being drawn can go on afterwards.
constexpr long kViewCommands[] = {'mZmi', 'mZmo', 'mZma', 'mZmf', 'mZms', 'mGrd', 'mSrl', 'mDou'};

/// While the space bar is held.
constexpr ToolId kLendToHand[] = {ToolId::kArrow, ToolId::kArrowNode, ToolId::kZoom,
                                  ToolId::kZoomOut};

}  // namespace

// Starts the tool afresh when the page or the chosen tool differs from the last call, dropping a
// guide drag, lifted objects, the caret and a preview that belonged to the old state. Callers must
// be ready for null.
JOV_VektToolUI* JOV_VektControlMatUI::ActivateTool() {
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  const auto place = page ? std::pair(page->GetData()->GetSerial(), page->GetPageId())
                          : std::pair<int64_t, int64_t>();
  const bool moved = std::exchange(m_ToolPage, place) != place;
  const auto chosen = ToolId(m_Workspace.GetTool());
  // The base is compared, not the current tool, or a tool lent by a held key would pass for a new
  // choice and be thrown away.
  if (moved || (page && (m_Tools.IsEmpty() || m_Tools.GetBase() != chosen))) {
    m_Tools.Clear();
    m_GuideDrag.reset();
    LiftSelection(false);
    HideTextCursor();
    EndPreview();
    if (moved) m_bMatStale = true;
    if (page) {
      // Still there when the page was left while typing.
      m_Workspace.GetSelection()->SetTextCursor(false);
      ShowTool();
      LetWrite();
      if (moved && !page->IsEmpty()) m_nTextFound = GetSelectedText();
    }
  }
  // Done even when nothing was started afresh, since the selected text may have changed since the
  // last call.
  TakeText(Writes());
  return page && !m_Preview ? &m_Tools.GetCurrent() : nullptr;
}

void JOV_VektControlMatUI::ShowToolStatus() {
  const ToolInfo* row = ToolRow::Find(ToolId(m_Workspace.GetTool()));
  m_Workspace.GetWindow().SetStatusText(row && row->statusText ? JOV_String(row->statusText)
                                                               : JOV_String());
}

void JOV_VektControlMatUI::ShowTool() {
  const auto id = ToolId(m_Workspace.GetTool());
  const ToolInfo* row = ToolRow::Find(id);
  WorkspaceWindow& window = m_Workspace.GetWindow();
  ShowToolStatus();
  if (row && row->hintPage) window.ShowHint(row->hintPage);
  if (IsTextTool(id) && m_Workspace.GetSettings().auto_prop_tabs)
    window.ShowSection(SectionType::kText);
  SetCursor(row ? row->cursor : CursorKind::kArrow);
  m_Tools.Push(id);
}

// Whether letters go into a text. A text that was already selected when the page was entered does
// not count: with object 7 noted in m_nTextFound and still selected this is false, and once
// nothing is selected, 0 differs from 7 and it is true. An empty page has no such text, so there a
// text tool writes at once.
bool JOV_VektControlMatUI::Writes() const {
  return IsTextTool(ToolId(m_Workspace.GetTool())) &&
         (m_nTextFound != GetSelectedText() || m_Workspace.GetCurrentPage()->IsEmpty());
}

int64_t JOV_VektControlMatUI::GetSelectedText() const {
  const JOV_VektSelection* selection = m_Workspace.GetSelection();
  const JOV_VektObject* text = selection ? selection->GetSingleTextObject() : nullptr;
  return text ? text->GetObjectId() : 0;
}

// The order matters: composing, preview and lent tools are ended while the old tool is still in
// place, and the workspace has the new id before ActivateTool compares it with the base.
void JOV_VektControlMatUI::SetTool(ToolId id) {
  if (!ToolRow::Find(id)) return;
  FinishComposing();
  EndPreview();
  PopTool();
  m_Workspace.SetTool(id);
  ActivateTool();
  // Choosing the tool that is already the base changes nothing for ActivateTool, which then skips
  // its own LetWrite.
  LetWrite();
  TakeText(Writes());
  Redraw();
}

void JOV_VektControlMatUI::PushTool(ToolId id) {
  const ToolInfo* row = ToolRow::Find(id);
  // Without a base there is nothing to lend over, and a tool that is already on top is not put
  // there twice.
  if (!row || m_Tools.IsEmpty() || id == GetToolType()) return;
  // Lending the base tool to itself means going back to it, so the lent ones are taken off
  // instead.
  if (id == GetBaseToolType()) return PopTool();
  FinishComposing();
  SetCursor(row->cursor);
  m_Tools.Push(id);
  Redraw();
}

void JOV_VektControlMatUI::PopTool() {
  if (!HasTemporaryTool()) return;
  const ToolInfo* row = ToolRow::Find(GetBaseToolType());
  SetCursor(row ? row->cursor : CursorKind::kArrow);
  m_Tools.PopTemporary();
  Redraw();
}

void JOV_VektControlMatUI::CancelToolActions() {
  FinishComposing();
  PopTool();
  // The lent tool is gone by now, so it is the chosen tool that is told to cancel.
  m_Tools.GetCurrent().CancelAction();
  m_GuideDrag.reset();
  LiftSelection(false);
  Redraw();
}

// The keys that are held say which tools are lent: each may lend to one more, as the hand does to
// the zoom tool and that to zooming out.
void JOV_VektControlMatUI::UpdateTemporaryTools() {
  // The tool that began a drag keeps it to the end; OnMouseUp calls this again for keys that
  // changed meanwhile.
  if (m_nTrack != Track::kNone || !ActivateTool()) return;
  PopTool();
  if (m_bSpace && std::ranges::count(kLendToHand, GetToolType())) PushTool(ToolId::kHand);
  // With the space bar and Ctrl held over the arrow, the hand may give way to the zoom tool in one
  // round and that to zooming out in the next. A round that changes nothing ends the loop, and
  // three are the limit, so two tools that lend to each other cannot keep it running.
  for (int round = 0; round < 3; ++round) {
    const ToolId before = GetToolType();
    m_Tools.GetCurrent().OnModifiersChanged(m_nModifiers);
    if (GetToolType() == before) break;
  }
}

bool JOV_VektControlMatUI::OfferCommand(long code) {
  // Tested before the track and before composing is finished, so these commands work in the middle
  // of a drag and during a preview.
  if (std::ranges::count(kViewCommands, code)) {
    const Command* command = CommandRows::Find(code);
    if (!command || !command->IsEnabled(m_Workspace)) return false;
    command->run(m_Workspace);
    return true;
  }
  if (m_nTrack != Track::kNone || !ActivateTool()) return false;
  FinishComposing();
  // The right press has picked something for the menu, so deleting it is not left to the tool.
  if (code == 'mOxx' && m_bDeletesSelection) return false;
  PopTool();  // a shortcut's Ctrl may have lent the canvas to the arrow
  Redraw();
  JOV_VektToolUI& tool = m_Tools.GetCurrent();
  return tool.OnCommand(code) || (code == 'mOxx' && tool.OnKeyDeleteForward());
}

void JOV_VektControlMatUI::SetCursor(CursorKind kind) {
  m_nToolCursor = kind;
  ShowToolCursor();
}

void JOV_VektControlMatUI::ShowToolCursor() {
  // Each later test outranks the earlier ones: a dragged guide wins over panning, panning over the
  // arrow of rulers and previews, and that over the tool's own cursor.
  CursorKind kind =
      m_Preview || (m_nTrack == Track::kNone && IsOnRuler()) ? CursorKind::kArrow : m_nToolCursor;
  if (m_nTrack == Track::kPan) kind = CursorKind::kHandClosed;
  if (m_GuideDrag)
    kind = m_GuideDrag->IsHorizontal() ? CursorKind::kResizeUpDown : CursorKind::kResizeLeftRight;
  JOV_DrawnControl::SetCursor(GetCursor(kind));
}

// The document point is worked out at the call, so after a scroll or zoom the same pointer gives a
// new place on the page.
ToolMouse JOV_VektControlMatUI::GetMouse() const {
  return {ViewToDocument(m_Pointer), m_Pointer, m_nModifiers};
}

bool JOV_VektControlMatUI::IsOnRuler() const {
  // The smaller coordinate decides for both rulers: at x = 300 and y = 0 it is 0, which is on the
  // top one.
  return m_Workspace.GetSettings().show_rulers && std::min(m_Pointer.x, m_Pointer.y) < kRulerSize;
}

void JOV_VektControlMatUI::OnMouseDown(const JOV_MouseEvent& event) {
  // A second button pressed during a drag is ignored, or it would take over the track of the
  // first.
  if (m_nTrack != Track::kNone) return;
  m_Pointer = {double(event.x), double(event.y)};
  JOV_VektToolUI* tool = ActivateTool();
  if (event.nButton == JOV_MouseEvent::kRight) {
    m_bDeletesSelection = tool && !IsOnRuler() && tool->OnMenuPress(GetMouse());
  } else if (event.nButton == JOV_MouseEvent::kMiddle || (m_Preview && !IsOnRuler())) {
    m_nTrack = Track::kPan;
  } else if (tool && IsOnRuler()) {
    m_nTrack = Track::kGuide;
    m_GuideDrag.emplace(*m_Workspace.GetCurrentPage(), GetViewport(), m_Pointer);
  } else if (tool) {
    m_nTrack = Track::kTool;
    m_Workspace.GetWindow().SetStatusText({});
    event.bDoubleClick ? tool->OnDoubleClick(GetMouse()) : tool->OnMouseDown(GetMouse());
  }
  ShowToolCursor();
  Redraw();
}

void JOV_VektControlMatUI::OnMouseMove(const JOV_MouseEvent& event) {
  // The old position is kept for panning: a pointer that goes 10 pixels to the right scrolls by
  // -10.
  const Point before = std::exchange(m_Pointer, {double(event.x), double(event.y)});
  m_bPointerInside = true;
  JOV_VektToolUI* tool = ActivateTool();
  const JOV_VektData* data = m_Workspace.GetCurrentData();
  if (!data) return;
  const Point shown = ViewToDocument(m_Pointer) * GetUnitsPerInch(data->GetUnits());
  m_Workspace.GetWindow().ShowCursorPosition(shown.x, shown.y);

  if (m_nTrack == Track::kPan)
    ScrollBy(before.x - m_Pointer.x, before.y - m_Pointer.y);
  else if (m_GuideDrag)
    m_GuideDrag->MoveTo(GetViewport(), m_Pointer);
  else if (tool && m_nTrack != Track::kGuide)
    tool->OnMouseMove(GetMouse());
  ShowToolCursor();
  if (m_Workspace.GetSettings().show_rulers) Redraw();
}

void JOV_VektControlMatUI::OnMouseUp(const JOV_MouseEvent& event) {
  // The left button ends whatever is going on, the middle one just a pan.
  const bool ends = event.nButton == JOV_MouseEvent::kLeft ||
                    (m_nTrack == Track::kPan && event.nButton == JOV_MouseEvent::kMiddle);
  if (!ends) return;
  m_Pointer = {double(event.x), double(event.y)};
  JOV_VektToolUI* tool = ActivateTool();
  // Cleared before the tool is told and before UpdateTemporaryTools, which returns at once while a
  // track is set.
  const Track track = std::exchange(m_nTrack, Track::kNone);
  if (std::optional<GuideDrag> drag = std::exchange(m_GuideDrag, {})) {
    drag->MoveTo(GetViewport(), m_Pointer);
    if (drag->Drop(*m_Workspace.GetCurrentPage())) m_Workspace.MarkChanged(Workspace::kView);
  } else if (tool && track == Track::kTool) {
    ShowToolStatus();  // in place of what the drag told; the tool may have more to tell
    tool->OnMouseUp(GetMouse());
  }
  if (HasTemporaryTool() || m_bSpace) UpdateTemporaryTools();
  ShowToolCursor();
  Redraw();
}

void JOV_VektControlMatUI::OnMouseLeave() {
  m_bPointerInside = false;
  if (JOV_VektToolUI* tool = ActivateTool()) tool->OnMouseLeave();
  Redraw();
}

void JOV_VektControlMatUI::OnContextMenu(long x, long y) {
  // The mark left by the right press holds while the menu's listeners run and is cleared after
  // them, so that a later Delete is the tool's again.
  if (ActivateTool()) m_EventContextMenu.Fire({x, y});
  m_bDeletesSelection = false;
}

bool JOV_VektControlMatUI::OnWheel(const JOV_WheelEvent& event) {
  const double notches = event.dy != 0 ? event.dy : event.dx;  // some desktops turn it with Alt
  if (event.nModifiers & (kModifierControl | kModifierAlt)) {
    if (notches != 0)
      ZoomAround(GetZoom() * std::pow(kZoomPerNotch, notches), {double(event.x), double(event.y)});
    // The page has moved under a resting pointer, so a drag is told its new place in the document.
    if (m_nTrack == Track::kTool && ActivateTool()) m_Tools.GetCurrent().OnMouseMove(GetMouse());
    return true;
  }
  if (event.nModifiers & kModifierShift) {
    ScrollBy(std::round(-notches * kPixelsPerNotch), 0);
  } else {
    ScrollBy(std::round(-event.dx * kPixelsPerNotch), std::round(-event.dy * kPixelsPerNotch));
  }
  // Something else lies under the pointer now.
  OnMouseMove({.x = event.x, .y = event.y, .nModifiers = event.nModifiers});
  return true;
}

void JOV_VektControlMatUI::OnGesture(const JOV_GestureEvent& event) {
  if (m_nTrack != Track::kNone) return;
  // The factor applies to the zoom at the start, not to the last step: begun at 2, a factor of 1.5
  // gives 3 however many events came between.
  if (event.nKind == JOV_GestureEvent::kBegin) m_fGestureZoom = GetZoom();
  JOV_VektToolUI* tool = ActivateTool();
  if (!(tool && tool->OnGesture(event)) && event.nKind == JOV_GestureEvent::kMagnify)
    ZoomAround(m_fGestureZoom * event.fFactor, {double(event.x), double(event.y)});
  Redraw();
}

// What Delete removes is for the tool to say, but in a menu for what a right press has picked.
// During a drag no key is the menus': a tap on Alt would take the focus there. A letter chooses no
// tool while it can be typed.
bool JOV_VektControlMatUI::ClaimsKey(const JOV_KeyEvent& event) const {
  if (m_nTrack != Track::kNone) return true;
  if (event.nModifiers) return false;
  if (event.nKey == JOV_KeyEvent::kText) return Writes();
  return event.nKey == JOV_KeyEvent::kDelete && !m_bDeletesSelection;
}

bool JOV_VektControlMatUI::OnKeyDown(const JOV_KeyEvent& event) {
  const bool escape = event.nKey == JOV_KeyEvent::kEscape;
  if (m_Preview && (escape || event.nKey == JOV_KeyEvent::kReturn)) {
    EndPreview();
    return true;
  }
  JOV_VektToolUI* tool = ActivateTool();
  if (!tool && !m_Preview) return false;
  Redraw();
  if (event.nKey == JOV_KeyEvent::kSpace && !Writes()) {
    // A held key repeats, and just the first press lends a tool.
    if (!std::exchange(m_bSpace, true)) UpdateTemporaryTools();
    return true;
  }
  // During a drag keys are swallowed. Escape reaches the tool or drops the guide, but the track
  // stays until the button is released.
  if (m_nTrack != Track::kNone) {
    if (escape && m_nTrack == Track::kTool) tool->OnKeyEvent(event);
    if (escape) m_GuideDrag.reset();
    return true;
  }
  const bool isWritten = event.nKey == JOV_KeyEvent::kText || event.nKey == JOV_KeyEvent::kReturn;
  // While a text tool does not write, letters and Return are kept from it, so that letters can
  // choose a tool below.
  if (tool && !(isWritten && IsTextTool(GetToolType()) && !Writes()) && tool->OnKeyEvent(event)) {
    // The pointer would cover the letters. It comes back with its next move.
    if (m_Caret && !event.sText.empty())
      JOV_DrawnControl::SetCursor(GetCursor(CursorKind::kHidden));
    return true;
  }
  if (event.nModifiers || event.sText.size() != 1 || Writes()) return false;
  const auto row = std::ranges::find(ToolRow::GetAll(), event.sText.front(), &ToolInfo::key);
  // A row without a shortcut holds 0, which a text of one zero byte would match.
  if (row == ToolRow::GetAll().end() || !row->key) return false;
  SetTool(row->id);
  return true;
}

void JOV_VektControlMatUI::OnKeyUp(const JOV_KeyEvent& event) {
  // Released during a drag, the space bar leaves its tool lent until OnMouseUp sorts it out.
  if (event.nKey == JOV_KeyEvent::kSpace && std::exchange(m_bSpace, false)) UpdateTemporaryTools();
}

void JOV_VektControlMatUI::OnModifiersChanged(unsigned modifiers) {
  m_nModifiers = modifiers;
  // A move to the same place lets the drag take account of the new modifiers at once.
  if (m_nTrack == Track::kTool && ActivateTool()) m_Tools.GetCurrent().OnMouseMove(GetMouse());
  UpdateTemporaryTools();
  Redraw();
}

void JOV_VektControlMatUI::OnTextInput(const std::string& text) {
  JOV_VektToolUI* tool = ActivateTool();
  if (tool && m_nTrack == Track::kNone) tool->OnText(text);
  Redraw();
}

void JOV_VektControlMatUI::OnComposing() {
  JOV_VektToolUI* tool = ActivateTool();
  if (tool && m_nTrack == Track::kNone) tool->OnComposing();
  JOV_DrawnControl::SetCursor(GetCursor(CursorKind::kHidden));  // as when typing
}

void JOV_VektControlMatUI::OnDrop(const JOV_DropEvent& event) {
  std::vector<JOV_Path> files(event.vFiles.begin(), event.vFiles.end());
  if (const JOV_Path folder = JOV_VektAppFolders::GetWorkingFolder();
      !event.sPng.empty() && !folder.IsEmpty()) {
    // Counts through the whole run, so the pictures of two drops, cb1.png and cb2.png, do not
    // share a name.
    static int s_nDropped = 0;
    const JOV_Path picture = InFolder(folder, "cb" + std::to_string(++s_nDropped) + ".png");
    if (picture.WriteFile(event.sPng, true)) files.push_back(picture);
  }
  // The program that the files came from waits until the drop is over, so not for our questions.
  const Point point = ViewToDocument({double(event.x), double(event.y)});
  platform::PostToMain(
      [this, alive = std::weak_ptr(m_Subscription), files, text = event.sText, point] {
        // The canvas may be gone when this runs, so the weak pointer is asked before any member is
        // touched.
        if (alive.expired()) return;
        if (text.empty()) return OpenFiles(m_Workspace, files, point);
        for (const auto& drop : TextDropRow::GetAll()) drop(m_Workspace, text, point);
      });
}
