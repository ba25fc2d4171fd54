/*
 * Creates document objects from the defaults and keeps their state: selection, visibility, locks,
 * names, clip type and z ids. Whatever is saved is changed together with a call of MarkModified,
 * directly or through SetProperty. That call climbs from the object to the outermost parent, so
 * that everything around it counts as changed and the root can note it. Selection isn't counted.
 */
#include "document/objects/object.h"

#include <algorithm>
#include <atomic>

#include "document/document_id.h"
#include "document/objects/artwork.h"
#include "document/objects/object_defaults.h"
#include "document/objects/root.h"

namespace {

// Layers are searched even when hidden, since their objects can be shown one by one. A group
// counts by its own state alone.
bool HoldsShown(const JOV_VektObject& container) {
  return std::ranges::any_of(container.GetChildren(), [](const auto& child) {
    return !OnlyServes(*child) && (child->IsLayer() ? HoldsShown(*child) : child->IsVisible());
  });
}

}  // namespace

JOV_VektObjectDefaults& GetObjectDefaults() {
  static JOV_VektObjectDefaults defaults;
  return defaults;
}

// The defaults are copied, so changing them later leaves existing objects alone.
JOV_VektObject::JOV_VektObject(Kind kind) : m_nKind(kind), m_nObjectId(NewDocumentId()) {
  const JOV_VektObjectDefaults& defaults = GetObjectDefaults();
  m_Properties.appearance.fillColor = defaults.color;
  m_Properties.appearance.strokeColor = defaults.color;
  m_Properties.appearance.shadowSize = defaults.shadowSize;
  m_Properties.keepAspectRatio = defaults.keepAspectRatio;
  if (kind != kImage) return;
  m_Properties.appearance.strokeType = StrokeType::kNone;
  m_Properties.appearance.cutDrawType = CutDrawType::kPrintCutPrint;
}

JOV_VektObject::~JOV_VektObject() = default;

bool JOV_VektObject::IsContainer() const {
  switch (m_nKind) {
    case kGroup:
    case kText:
    case kFolder:
    case kGroupPath:
    case kRoot:
    case kCanvas:
      return true;
    default:
      return false;
  }
}

bool JOV_VektObject::IsGroupKind() const { return m_nKind == kGroup || m_nKind == kFolder; }

void JOV_VektObject::SetObjectId(int64_t id) {
  if (!m_pParent && ReuseDocumentId(id)) m_nObjectId = id;
}

// The object and all its parents get the same change number. The count rises once per level: an
// object in a group right below the root adds 3.
void JOV_VektObject::MarkModified(ChangeKind kind) {
  const int64_t change = NewChangeNumber();
  for (JOV_VektObject* object = this; object; object = object->m_pParent) {
    object->m_nChangeNumber = change;
    // A change to one letter may move the stones of others, and one in a clip what is seen in it.
    if (object->IsContainer() && (object != this || kind != kChangedPlace))
      object->m_pAttached = nullptr;
    ++s_nModifiedCount;
    if (object->m_nKind == kRoot) static_cast<JOV_VektObjectRoot*>(object)->Note(*this, kind);
  }
}

int64_t JOV_VektObject::NewChangeNumber() {
  // Atomic because trees of different threads draw from it. The first number given is 1, which
  // leaves 0 for an object that hasn't changed yet.
  static std::atomic<int64_t> last = 0;
  return ++last;
}

void JOV_VektObject::SetSelected(bool value, bool recursive) {
  m_bSelected = value;
  if (!recursive) return;
  for (const auto& child : m_vChildren) child->SetSelected(value, true);
}

void JOV_VektObject::SetVisible(bool value) {
  VisitTree([value](JOV_VektObject& object) {
    // The root keeps its state, but the visit goes on to what is below it. Objects that have the
    // value already aren't counted.
    if (object.m_nKind == kRoot || object.m_Properties.visible == value) return;
    object.m_Properties.visible = value;
    object.MarkModified();
  });
}

void JOV_VektObject::SetLocked(bool value) {
  VisitTree([value](JOV_VektObject& object) {
    if (object.m_nKind == kRoot || object.m_Properties.locked == value) return;
    object.m_Properties.locked = value;
    object.MarkModified();
  });
}

void JOV_VektObject::ToggleVisible() {
  // The children go first, because the test below needs their new state. In a visible group with
  // one shown and one hidden child the two swap, one is seen, and the group stays visible; with
  // all shown, all get hidden and the group follows.
  for (const auto& child : m_vChildren)
    if (!OnlyServes(*child)) child->ToggleVisible();
  // Hidden, a group or its frame would hide what has just come to be seen in it.
  if (m_nKind == kRoot || (IsVisible() && !IsLayer() && HoldsShown(*this))) return;
  SetProperty(m_Properties.visible, !IsVisible());
  // Parts that only serve turn together with their container, and stay as they are when it does.
  for (const auto& child : m_vChildren)
    if (OnlyServes(*child)) child->ToggleVisible();
}

// Each object flips by itself, so a mixed subtree stays mixed and a second call restores it.
void JOV_VektObject::ToggleLocked() {
  VisitTree([](JOV_VektObject& object) {
    if (object.m_nKind == kRoot) return;
    object.m_Properties.locked = !object.m_Properties.locked;
    object.MarkModified();
  });
}

// Looks at direct children only, but hides everything below a match.
void JOV_VektObject::HideNamedParts() {
  for (const auto& child : m_vChildren)
    for (const char* name : {"Piece", "Pieces", "Embellishment", "Embellishments"})
      if (child->GetName() == name) child->SetVisible(false);
}

void JOV_VektObject::SetName(const JOV_String& name) { SetProperty(m_Properties.name, name); }

void JOV_VektObject::SetSourcePath(const JOV_Path& path) {
  // The new path is stored in any case; only a different text counts as a change.
  const bool same = m_Properties.sourcePath.GetPathText() == path.GetPathText();
  m_Properties.sourcePath = path;
  if (!same) MarkModified();
}

void JOV_VektObject::SetClipType(ClipType value) {
  SetProperty(m_Properties.clipType, value);
  if (IsContainer()) InvalidateBoxes();  // they go around what is seen
}

void JOV_VektObject::SetLayerColorRecursive(const JOV_Color& color) {
  SetProperty(m_Properties.layerColor, color);
  if (IsLayer()) return;
  for (const auto& child : m_vChildren) child->SetLayerColorRecursive(color);
}

void JOV_VektObject::AddZ(uint32_t id, ZList list) {
  if (id == 0) return;
  for (const auto& child : m_vChildren) child->AddZ(id, list);
  // A container passes the id on and keeps none, so an empty one drops it.
  if (IsContainer()) return;
  auto& ids = m_Properties.zIds[list];
  if (std::ranges::find(ids, id) != ids.end()) return;
  ids.push_back(id);
  MarkModified();
}

// Works on this object's own list alone and doesn't go on to the children.
void JOV_VektObject::RemoveZ(uint32_t id, ZList list) {
  if (std::erase(m_Properties.zIds[list], id)) MarkModified();
}

bool JOV_VektObject::HasZList(ZList list) const {
  return !m_Properties.zIds[list].empty() ||
         std::ranges::any_of(m_vChildren,
                             [list](const auto& child) { return child->HasZList(list); });
}

// Visits the whole source, as its ids sit in the leaves. AddZ leaves out doubles and, when this is
// a container, hands the ids to its own leaves.
void JOV_VektObject::MergeZList(const JOV_VektObject& source) {
  source.VisitTree([this](const JOV_VektObject& object) {
    for (const ZList list : {kZ, kZ2})
      for (const uint32_t id : std::vector(object.GetZList(list))) AddZ(id, list);
  });
}
