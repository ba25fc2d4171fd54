#include "workspace/tools/tool.h"

#include "document/pages/page.h"
#include "geometry/units.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kDeleteStep = 4010 };

constexpr double kReach = 3;  // pixels beside an outline that still hit it

bool IsTyped(const JOV_KeyEvent& key) {
  if (key.sText.empty() || (key.nModifiers & kModifierControl)) return false;
  const auto first = static_cast<unsigned char>(key.sText.front());
  return first >= ' ' && first != 127;
}

template <class Test>
JOV_VektObject* FindTopmost(const JOV_VektObject& layer, const Test& isHit) {
  const auto& children = layer.GetChildren();
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    JOV_VektObject& object = **child;
    if (object.IsLayer()) {
      if (JOV_VektObject* found = FindTopmost(object, isHit)) return found;
    } else if (object.IsVisible() && !object.IsLocked() && isHit(object)) {
      return &object;
    }
  }
  return nullptr;
}

}  // namespace

JOV_VektPage& JOV_VektToolUI::GetPage() const { return *m_Workspace.GetCurrentPage(); }

bool JOV_VektToolUI::OnKeyEvent(const JOV_KeyEvent& key) {
  switch (key.nKey) {
    case JOV_KeyEvent::kLeft:
      return OnKeyArrow(-1, 0, key.nModifiers);
    case JOV_KeyEvent::kRight:
      return OnKeyArrow(1, 0, key.nModifiers);
    case JOV_KeyEvent::kUp:
      return OnKeyArrow(0, -1, key.nModifiers);
    case JOV_KeyEvent::kDown:
      return OnKeyArrow(0, 1, key.nModifiers);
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

JOV_VektObject* JOV_VektToolUI::FindObjectAt(JOV_Point<double> inches, unsigned flags) const {
  const JOV_Point<double> point = inches * kDocumentUnitsPerInch;
  const double reach = kReach / m_Canvas.GetZoom();
  const unsigned search =
      flags & kFindFilled ? JOV_VektPathList::kEverything : JOV_VektPathList::kUnfilledByOutline;
  const auto isInBox = [&](const JOV_VektObject& object) {
    const bool isText = object.IsTextGroup() || object.GetKind() == JOV_VektObject::kGroupPath;
    return (isText || !(flags & kFindText)) && object.HitTestControlBox(point, reach);
  };
  const auto isHit = [&](const JOV_VektObject& object) {
    return isInBox(object) && object.HitTestPaths(point, reach, search);
  };

  const JOV_VektSelection::Objects& selected = GetPage().GetSelection().GetObjects();
  for (JOV_VektObject* object : selected)
    if (isHit(*object)) return object;
  const JOV_VektObject& root = GetPage().GetRoot();
  if (JOV_VektObject* found =
          flags & kFindOutline ? FindTopmost(root, isHit) : FindTopmost(root, isInBox))
    return found;
  for (JOV_VektObject* object : selected)
    if (isInBox(*object)) return object;
  return nullptr;
}
