/*
 * Carries out the edits on a page's tree of objects and keeps the selection in step with them.
 * Children are stored bottom first, so walks from the top go backwards, and an insertion at a
 * child's index lands right beneath it. Edits that take selected objects out of the tree copy the
 * list and clear the selection first, because deselecting touches the objects themselves.
 * DeleteSelection, DeleteEmptyContainers and MoveSelectionInto end in DeleteObjects, which filters
 * what it is given. A clone copies the plain state and keeps the ids in its trees, so the
 * selection can be carried over by id.
 */
#include "document/pages/page.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <ranges>
#include <unordered_map>

#include "document/data.h"
#include "document/document_id.h"
#include "document/objects/artwork.h"
#include "document/objects/canvas_object.h"
#include "document/objects/seen.h"
#include "document/operations/sources.h"
#include "document/pages/leave_locked.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Objects = std::vector<JOV_VektObject*>;

// Atomic, so that one thread may change it while another makes a page.
std::atomic<bool> s_bGuidesVisible = true;

constexpr uint32_t kLayerColors[] = {0x0000DD, 0x00DD00, 0xDD0000, 0xDD00DD, 0xDDDD00, 0x00DDDD,
                                     0x7096FF, 0x8CD9B4, 0xCF966E, 0xB06E8F, 0xB585ED, 0x4155E9,
                                     0x33BE7E, 0x495D00, 0x7A00E1, 0x88A3B9, 0x112B4C};

template <class T>
std::unique_ptr<T> CloneWithIds(const T& object) {
  // The cast holds only as long as Clone answers an object of the very class it was called on.
  return std::unique_ptr<T>(static_cast<T*>(object.Clone(true).release()));
}

/// What is selected, but an import that is selected whole passes its neighbours with its layer, in
/// which it would have nothing to pass.
Objects GetStacked(const JOV_VektSelection& selection) {
  Objects objects = GetWholes(selection.GetObjects());
  // Counts upwards: an object adds one to its parent, and a labelled layer whose count reaches its
  // number of children adds one to its own parent in turn. With three of three children selected
  // the third completes the layer; with two of three the climb ends there.
  std::unordered_map<const JOV_VektObject*, size_t> chosen;  // of the children of each
  const auto isWhole = [&chosen](const JOV_VektObject& layer) {
    return layer.IsLayer() && !layer.GetLabel().IsEmpty() &&
           chosen[&layer] == layer.GetChildren().size();
  };
  for (const JOV_VektObject* object : objects)
    while (++chosen[object = object->GetParent()] && isWhole(*object)) {
    }
  // Replaces an object by the outermost layer that is selected whole. Several entries may then
  // name the same layer, so the list is reduced to wholes again.
  for (JOV_VektObject*& object : objects)
    while (isWhole(*object->GetParent())) object = object->GetParent();
  return GetWholes(std::move(objects));
}

/// A layer in which all that is seen is locked, as a template that is drawn on. One that is only
/// hidden, to cut the colours one by one, is scaled with the others.
bool IsOutOfReach(const JOV_VektObject& object) {
  // Only visible leaves are gathered, so a layer with nothing visible gives an empty list. The
  // test for empty is needed because all_of is true of an empty list.
  const ObjectList seen = GetLeaves(object, kCollectVisible | kWithPictures);
  return object.IsLayer() && !seen.empty() && std::ranges::all_of(seen, &JOV_VektObject::IsLocked);
}

}  // namespace

// Relies on the corners bearing the right names: the left edge is the lesser x of the two left
// corners, and so on. With left corners at x = 1 and x = 0.8 it is 0.8.
JOV_Rect<double> JOV_VektRegistrationArea::GetBounds() const {
  return {std::min(topLeft.x, bottomLeft.x), std::min(topLeft.y, topRight.y),
          std::max(topRight.x, bottomRight.x), std::max(bottomLeft.y, bottomRight.y)};
}

// Expects a quarter turn: only the sign of m12 is read, and what isn't positive counts as
// counterclockwise.
void JOV_VektRegistrationArea::Turn(const Matrix3x3& turn) {
  const bool bClockwise = turn.m12 > 0;
  // Here the four numbers belong to the sides and change places without being mapped. Clockwise
  // the old bottom becomes the left: {1, 2, 3, 4} turns into {4, 1, 2, 3}.
  if (mode == kRectangle)
    rect = bClockwise ? JOV_Rect<double>{rect.bottom, rect.left, rect.top, rect.right}
                      : JOV_Rect<double>{rect.top, rect.right, rect.bottom, rect.left};
  if (mode != kCorners) return;
  // The corners are renamed before they are mapped, or GetBounds would take the wrong ones for
  // left and top. Clockwise the old bottom left becomes the top left, hence the rotation by three;
  // the other way it is the old top right.
  std::array round{topLeft, topRight, bottomRight, bottomLeft};
  std::ranges::rotate(round, round.begin() + (bClockwise ? 3 : 1));
  topLeft = turn.Map(round[0]);
  topRight = turn.Map(round[1]);
  bottomRight = turn.Map(round[2]);
  bottomLeft = turn.Map(round[3]);
  rect = GetBounds();
  if (!photo.IsEmpty())
    photo = BoxBetween(turn.Map({photo.left, photo.top}), turn.Map({photo.right, photo.bottom}));
}

bool PrintedLayout::IsLike(const PrintedLayout& other) const {
  // Half a millimetre in inches, about 0.0197. It limits the shift and the change of size taken
  // together: 0.015 across and 0.015 in size make 0.0212, which is another place, though either
  // alone would pass.
  constexpr double kOtherPlace = 0.5 / 25.4;
  const JOV_Point<double> way = places - other.places;
  return std::hypot(way.x, way.y, size - other.size) <= kOtherPlace;
}

JOV_VektPage::JOV_VektPage(const State& state, std::unique_ptr<JOV_VektObjectRoot> root)
    : m_State(state), m_pRoot(std::move(root)) {}

JOV_VektPage::JOV_VektPage(JOV_VektData& data)
    : JOV_VektPage({.id = NewDocumentId(),
                    .name = data.NextPageName(true),
                    .guidesVisible = s_bGuidesVisible},
                   std::make_unique<JOV_VektObjectRoot>()) {
  m_pData = &data;
}

JOV_VektPage::~JOV_VektPage() = default;

// The copy's m_pData stays null and the scan image is left behind. The selection goes by id, as
// its pointers lead into this page's tree and not into the copy's.
std::unique_ptr<JOV_VektPage> JOV_VektPage::Clone() const {
  std::unique_ptr<JOV_VektPage> copy(new JOV_VektPage(m_State, CloneWithIds(*m_pRoot)));
  if (m_pCanvasObject) copy->m_pCanvasObject = CloneWithIds(*m_pCanvasObject);
  copy->m_Selection.SelectIds(m_Selection.GetIds());
  return copy;
}

int JOV_VektPage::GetIndex() const { return m_pData ? m_pData->IndexOfPage(this) : -1; }

void JOV_VektPage::SetPageId(int64_t id) {
  if (ReuseDocumentId(id)) m_State.id = id;
}

void JOV_VektPage::SetGuidesVisibleByDefault(bool visible) { s_bGuidesVisible = visible; }

void JOV_VektPage::SetCanvasObject(std::unique_ptr<JOV_VektObjectCanvas> canvas) {
  m_pCanvasObject = std::move(canvas);
}

const JOV_VektObject* JOV_VektPage::FindSheetPhoto() const {
  constexpr double kOtherPlace = 0.5 / 25.4;
  const JOV_Rect<double>& place = m_State.registration.photo;
  const JOV_VektObject* found = nullptr;
  // Bounds are in document units and the noted place is in inches, hence the division. Containing
  // each other when grown by half a millimetre means that no edge is further off than that, so a
  // photo that was moved or scaled since isn't taken. Of several that fit, the last one visited is
  // answered.
  VisitSeen(std::as_const(*m_pRoot), kWithPictures, [&](const auto& seen) {
    const JOV_Rect<double> box = seen.leaf.GetBounds() / kDocumentUnitsPerInch;
    if (seen.leaf.GetKind() == JOV_VektObject::kImage && !place.IsEmpty() &&
        Grown(box, kOtherPlace).Contains(place) && Grown(place, kOtherPlace).Contains(box))
      found = &seen.leaf;
  });
  return found;
}

// Objects.

JOV_VektObject* JOV_VektPage::FindObjectById(int64_t id) const {
  return id == m_pRoot->GetObjectId() ? m_pRoot.get() : m_pRoot->FindById(id);
}

JOV_Color JOV_VektPage::NextLayerColor() {
  // The index is only reduced when it is used: with 17 colours, index 17 gives the first again. It
  // is part of the state, so a clone goes on with the same colour.
  return JOV_Color(kLayerColors[m_State.layerColorIndex++ % std::size(kLayerColors)]);
}

JOV_VektObject* JOV_VektPage::AddObject(std::unique_ptr<JOV_VektObject> object, unsigned flags) {
  if (object && (flags & kNextLayerColor)) object->SetLayerColorRecursive(NextLayerColor());
  return m_pRoot->AddChild(std::move(object));
}

JOV_VektObject* JOV_VektPage::InsertObjectBeside(std::unique_ptr<JOV_VektObject> object,
                                                 const JOV_VektObject* reference, unsigned flags) {
  // Checked before a colour is drawn, so a failed insertion uses none up. The object handed over
  // is destroyed then. The root can't be a reference, having no parent.
  if (!object || !reference || !reference->GetParent()) return nullptr;
  if (flags & kNextLayerColor) object->SetLayerColorRecursive(NextLayerColor());
  return reference->GetParent()->InsertChild(std::move(object), reference->GetIndexInParent());
}

void JOV_VektPage::CopyObjectsFrom(const JOV_VektPage& other) {
  // The other tree is cloned whole before anything is added here, so a page may also be copied
  // into itself.
  m_pRoot->TakeChildrenOf(*other.GetRoot().Clone());
}

void JOV_VektPage::DeleteObjects(const Objects& objects) {
  Objects doomed;
  // Drops null, the root and what belongs to another tree. The pointers are followed for this, so
  // they must still be alive.
  for (JOV_VektObject* object : objects)
    if (object && object != m_pRoot.get() && object->GetRoot() == m_pRoot.get())
      doomed.push_back(object);
  TakeOut(GetWholes(std::move(doomed)));
}

size_t JOV_VektPage::DeleteEmptyContainers(unsigned kinds) {
  Objects empty;
  // Collects first and deletes afterwards, as the tree mustn't change while it is visited. A group
  // that holds nothing but an empty group isn't counted, even if it goes with it.
  m_pRoot->VisitTree([&](JOV_VektObject& object) {
    const unsigned kind = object.GetKind() == JOV_VektObject::kGroup ? kGroups
                          : object.IsLayer()                         ? kLayers
                          : object.IsTextGroup()                     ? kTexts
                                                                     : EmptyKinds{};
    if ((kind & kinds) && object.GetChildren().empty()) empty.push_back(&object);
  });
  DeleteObjects(empty);
  return empty.size();
}

void JOV_VektPage::ShowAll(bool visible) {
  m_pRoot->SetVisible(visible);
  if (!visible) ClearSelection();
}

void JOV_VektPage::LockAll(bool locked) {
  m_pRoot->SetLocked(locked);
  if (locked) ClearSelection();
}

void JOV_VektPage::ToggleVisibleAll() {
  // Things may be hidden or shown after this, so the selection is cleared whichever way it went.
  m_pRoot->ToggleVisible();
  ClearSelection();
}

void JOV_VektPage::ToggleLockedAll() {
  m_pRoot->ToggleLocked();
  ClearSelection();
}

// The selection.

void JOV_VektPage::SelectAll() {
  ClearSelection();
  // Add refuses what is hidden or locked itself; the extra test catches layers that are only
  // locked in their contents. Going backwards makes the topmost the first selected, from which
  // SelectNextObject starts.
  for (const auto& object : m_pRoot->GetChildren() | std::views::reverse)
    if (!IsOutOfReach(*object)) m_Selection.Add(object.get());
}

JOV_VektObject* JOV_VektPage::SelectNextObject(int direction) {
  const auto select = [this](JOV_VektObject* next) {
    if (!next->IsVisible() || next->IsLocked()) return false;
    m_Selection.Select({next});
    return true;
  };
  JOV_VektObject* object = m_Selection.IsEmpty() ? m_pRoot.get() : m_Selection.GetAt(0);
  // From the root, or from a layer when going up, the way leads inside first, to the topmost child
  // that can be selected.
  if (!object->GetParent() || (direction <= 0 && object->IsLayer()))
    for (const auto& child : object->GetChildren() | std::views::reverse)
      if (select(child.get())) return child.get();
  // An object without a neighbour passes the turn to the layer or group around it.
  for (; object->GetParent(); object = object->GetParent()) {
    const auto& siblings = object->GetParent()->GetChildren();
    const size_t count = siblings.size(), index = size_t(object->GetIndexInParent());
    // Starts one step away and stops short of a full round, so the object doesn't find itself.
    // With four siblings and index 1, a positive direction tries 0, 3, 2 and another one 2, 3, 0.
    for (size_t way = 1; way < count; ++way) {
      JOV_VektObject* next =
          siblings[(direction > 0 ? index + count - way : index + way) % count].get();
      if (select(next)) return next;
    }
  }
  return nullptr;
}

void JOV_VektPage::DeleteSelection() {
  LeaveLocked(*this);
  // A copy, as the next line empties the selection's own list. Clearing has to come before
  // deleting, because it still marks the objects as deselected.
  const Objects objects = m_Selection.GetObjects();
  ClearSelection();
  DeleteObjects(objects);
}

Objects JOV_VektPage::DuplicateObjects() {
  Objects copies;
  // In tree order, each copy lands above the one before, so their stacking stays. In a clip a copy
  // goes right beneath the frame, or it would become the frame itself. With the frame at 3, the
  // first copy takes 3 and moves the frame to 4, where the second goes.
  for (const JOV_VektObject* object : GetWholes(m_Selection.GetObjectsInTreeOrder())) {
    JOV_VektObject& parent = *object->GetParent();
    const JOV_VektObject* frame = GetClipFrame(parent);
    copies.push_back(
        parent.InsertChild(object->Clone(), frame ? frame->GetIndexInParent() : INT_MAX));
  }
  return copies;
}

bool JOV_VektPage::MoveSelectionInto(JOV_VektObject* group, const JOV_VektObject* reference) {
  if (!group || !group->IsContainer()) return false;
  Objects objects = GetWholes(m_Selection.GetObjectsInTreeOrder());
  // Nothing can be moved into itself or into something it contains.
  std::erase_if(objects, [group](const JOV_VektObject* object) {
    return object == group || object->IsAncestorOf(group);
  });
  // The place among the children that stay; what came to lie on a frame would be the frame.
  const int below = group->IndexOfChild(reference) - (reference && IsClipFrame(*reference));
  int index = below + 1;
  Objects clips;
  for (const JOV_VektObject* object : objects) {
    // Objects taken from at or beneath the place make it sink. With children A, B, C, D and C as
    // the reference, moving A and B lowers the index from 3 to 1, and the result is C, A, B, D.
    index -= object->GetParent() == group && object->GetIndexInParent() <= below;
    // Noted before the removal, after which an object no longer knows its clip. Whether the clip
    // is left empty can only be asked afterwards.
    if (GetClipFrame(*object->GetParent())) clips.push_back(object->GetParent());
  }
  ClearSelection();
  for (auto& object : JOV_VektObject::RemoveFromParents(objects))
    group->InsertChild(std::move(object), index++);
  std::erase_if(clips, [](const JOV_VektObject* clip) { return !IsEmptied(*clip); });
  DeleteObjects(clips);
  return true;
}

// The first flag of Restack is up rather than down, the second all the way rather than one step.
void JOV_VektPage::BringSelectionToFront() {
  m_pRoot->Restack(GetStacked(m_Selection), true, true);
}
void JOV_VektPage::BringSelectionForward() {
  m_pRoot->Restack(GetStacked(m_Selection), true, false);
}
void JOV_VektPage::SendSelectionBackward() {
  m_pRoot->Restack(GetStacked(m_Selection), false, false);
}
void JOV_VektPage::SendSelectionToBack() { m_pRoot->Restack(GetStacked(m_Selection), false, true); }
