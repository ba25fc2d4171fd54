/*
 * Gives tools their default behaviour: it sorts key events into handlers by meaning, deletes the
 * selection in one undo step, and finds what lies under the pointer. Hit tests take points in
 * inches and a reach in pixels, which is divided by the zoom so that it feels the same at each
 * magnification. FindObjectAt prefers a selected part to the whole around it; the menu's press
 * falls back on FindObjectNear.
 */
#include "workspace/tools/tool.h"

#include <algorithm>

#include "document/pages/object_search.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kDeleteStep = 4010 };

// Pixels.
constexpr double kReach = 3;       // beside an outline they still hit it
constexpr double kClickReach = 5;  // for a click, which moves nothing

bool IsTyped(const JOV_KeyEvent& key) {
  if (key.sText.empty() || (key.nModifiers & kModifierControl)) return false;
  // As unsigned, the first byte of a UTF-8 character beyond ASCII passes: é starts with 195, which
  // a signed char would hold as -61 and so below the space.
  const auto first = static_cast<unsigned char>(key.sText.front());
  return first >= ' ' && first != 127;
}

}  // namespace

JOV_VektPage& JOV_VektToolUI::GetPage() const { return *m_Workspace.GetCurrentPage(); }

bool JOV_VektToolUI::OnKeyEvent(const JOV_KeyEvent& key) {
  if (const auto [dx, dy] = key.GetArrow(); dx || dy) return OnKeyArrow(dx, dy, key.nModifiers);
  switch (key.nKey) {
    case JOV_KeyEvent::kReturn:
      return key.bKeypad ? OnKeyEnter(key.nModifiers) : OnKeyReturn(key.nModifiers);
    case JOV_KeyEvent::kEscape:
      return OnKeyEscape();
    case JOV_KeyEvent::kDelete:
      return OnKeyDeleteForward();
    case JOV_KeyEvent::kBackspace:
      return OnKeyDelete();
    case JOV_KeyEvent::kTab:
      return OnKeyTab(key.nModifiers);
    default:
      return IsTyped(key) && OnText(key.sText);
  }
}

void DeleteSelection(Workspace& workspace) {
  UndoScope step(workspace, kDeleteStep);
  workspace.GetCurrentPage()->DeleteSelection();
  step.Commit();
}

bool JOV_VektToolUI::OnKeyDeleteForward() {
  DeleteSelection(m_Workspace);
  return true;
}

bool JOV_VektToolUI::OnMenuPress(const ToolMouse& mouse) {
  JOV_VektObject* object =
      FindObjectAt(mouse.point, JOV_VektPathList::kUnfilledByOutline, kSmallLetter);
  if (!object) object = FindObjectNear(mouse.point);
  if (!object || !object->IsSelected()) Select(object, mouse);
  return true;
}

void JOV_VektToolUI::Select(JOV_VektObject* object, const ToolMouse& mouse) {
  // Shift keeps the others only when there is an object to add; a Shift press on nothing still
  // clears.
  if (!object || !mouse.HasShift()) GetPage().ClearSelection();
  GetPage().GetSelection().Add(object);
  m_Workspace.Notify(Workspace::kSelection);
}

JOV_VektObject* JOV_VektToolUI::FindObjectAt(JOV_Point<double> inches, unsigned search,
                                             double letterHeight) const {
  // Pixels per inch, for the searches in inches. HitTestPaths and HitTestControlBox work in
  // document units and divide by the zoom alone: at zoom 2 a reach of 3 pixels is 1.5 units.
  const double dpi = m_Canvas.GetZoom() * kDocumentUnitsPerInch;
  JOV_VektObject& root = GetPage().GetRoot();
  JOV_VektObject* topmost = FindTopmostAt(root, nullptr, inches, kReach / dpi,
                                          kSearchOutline | (search ? 0u : kSearchFill));
  topmost = FindLetteringAt(root, inches, letterHeight / dpi, topmost);
  // A selected part wins over the topmost object only if it lies inside that object, so something
  // selected beneath another isn't found here. With nothing hit, the box of a selected object is
  // enough.
  for (JOV_VektObject* object : GetPage().GetSelection().GetObjects())
    if (topmost ? topmost->IsAncestorOf(object) && IsAt(*object, inches, search)
                : object->HitTestControlBox(inches * kDocumentUnitsPerInch,
                                            kReach / m_Canvas.GetZoom()))
      return object;
  return topmost;
}

JOV_VektObject* JOV_VektToolUI::FindObjectNear(JOV_Point<double> inches) const {
  const double dpi = m_Canvas.GetZoom() * kDocumentUnitsPerInch;
  return FindOutlineNear(GetPage().GetRoot(), inches, kClickReach / dpi);
}

bool JOV_VektToolUI::IsAt(const JOV_VektObject& object, JOV_Point<double> inches,
                          unsigned search) const {
  const double zoom = m_Canvas.GetZoom();
  return object.HitTestPaths(inches * kDocumentUnitsPerInch, kReach / zoom, search) ||
         FindSmallLetterAt(object, inches, kSmallLetter / (zoom * kDocumentUnitsPerInch));
}

bool JOV_VektToolUI::IsOnSelection(JOV_Point<double> inches, unsigned search) const {
  // Tests the paths alone: neither the boxes of small letters nor the control box count, unlike in
  // FindObjectAt.
  return std::ranges::any_of(GetPage().GetSelection().GetObjects(),
                             [&](const JOV_VektObject* object) {
                               return object->HitTestPaths(inches * kDocumentUnitsPerInch,
                                                           kReach / m_Canvas.GetZoom(), search);
                             });
}
