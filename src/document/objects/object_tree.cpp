/*
 * Keeps the object tree, in which a parent owns its children by unique pointers and each child
 * points back to it. Insert and Release convert a child's matrix into the parent's space and back,
 * tell the root which ids it can find, and follow the boxes while these are valid. Removing,
 * replacing and gathering objects build on the two, so nothing moves on the page when it changes
 * its parent.
 */
#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "document/objects/object.h"
#include "document/objects/root.h"

JOV_VektObject* JOV_VektObject::GetChild(size_t index) const {
  return index < m_vChildren.size() ? m_vChildren[index].get() : nullptr;
}

int JOV_VektObject::IndexOfChild(const JOV_VektObject* child) const {
  if (!child || child->m_pParent != this) return -1;
  return int(std::ranges::find(m_vChildren, child, &std::unique_ptr<JOV_VektObject>::get) -
             m_vChildren.begin());
}

bool JOV_VektObject::IsAncestorOf(const JOV_VektObject* object) const {
  if (!object) return false;
  do object = object->m_pParent;
  while (object && object != this);
  return object != nullptr;
}

JOV_VektObjectRoot* JOV_VektObject::GetRoot() const {
  const JOV_VektObject* top = this;
  while (top->m_pParent) top = top->m_pParent;
  // A tree that hangs under no root yields null, and callers then skip the bookkeeping of ids.
  if (top->m_nKind != kRoot) return nullptr;
  return static_cast<JOV_VektObjectRoot*>(const_cast<JOV_VektObject*>(top));
}

JOV_VektObject* JOV_VektObject::GetLayer() const {
  JOV_VektObject* object = m_pParent;
  while (object && !object->IsLayer()) object = object->m_pParent;
  return object;
}

JOV_VektObject* JOV_VektObject::GetTopAncestor() {
  JOV_VektObject* object = this;
  while (object->m_pParent && object->m_pParent->m_nKind != kRoot) object = object->m_pParent;
  return object;
}

int JOV_VektObject::GetDepth() const {
  int depth = 0;
  // The root isn't counted: a layer right below it has depth 0, and a shape in that layer has 1.
  for (const JOV_VektObject* object = m_pParent; object; object = object->m_pParent)
    if (object->m_nKind != kRoot) ++depth;
  return depth;
}

// The child has to be loose, and this container must not lie in it, or the two would own each
// other.
bool JOV_VektObject::CanTakeChild(const JOV_VektObject* child) const {
  return child && !child->m_pParent && child->m_nKind != kRoot && IsContainer() && child != this &&
         !child->IsAncestorOf(this);
}

void JOV_VektObject::Insert(std::unique_ptr<JOV_VektObject> child, int index) {
  JOV_VektObject& object = *child;
  const Matrix3x3 full = GetFullTransform();
  // The matrix becomes relative to this container, so the object stays in place: one at x = 30,
  // put into a group that is moved by 10, gets 20.
  if (!full.IsIdentity()) object.MultiplyMatrix(full.Inverse());
  object.m_SavedState = nullptr;
  object.m_pParent = this;
  m_vChildren.insert(m_vChildren.begin() + std::clamp(index, 0, int(m_vChildren.size())),
                     std::move(child));
  // Comes before the change is marked, since registering can give the object a new id.
  if (JOV_VektObjectRoot* root = GetRoot()) root->Register(object);
  if (m_bBoxesValid) FollowChildBoxes({}, object.GetBoxes());
  object.MarkModified(kChangedAll);
}

// Undoes what Insert did, but leaves it to the caller to take the pointer out of the list.
void JOV_VektObject::Release(JOV_VektObject& child) {
  if (JOV_VektObjectRoot* root = GetRoot()) root->Forget(child);
  // The boxes have to be read before the matrix changes below.
  if (m_bBoxesValid) FollowChildBoxes(child.GetBoxes(), {});
  child.MultiplyMatrix(GetFullTransform());
  child.m_SavedState = nullptr;
  child.m_pParent = nullptr;
}

std::unique_ptr<JOV_VektObject> JOV_VektObject::RemoveChild(const JOV_VektObject* child) {
  const int index = IndexOfChild(child);
  if (index < 0) return nullptr;
  std::unique_ptr<JOV_VektObject> taken = std::move(m_vChildren[size_t(index)]);
  m_vChildren.erase(m_vChildren.begin() + index);
  Release(*taken);
  MarkModified(kChangedChildren);
  return taken;
}

std::unique_ptr<JOV_VektObject> JOV_VektObject::RemoveFromParent() {
  return m_pParent ? m_pParent->RemoveChild(this) : nullptr;
}

std::vector<std::unique_ptr<JOV_VektObject>> JOV_VektObject::RemoveFromParents(
    const std::vector<JOV_VektObject*>& objects) {
  std::unordered_map<const JOV_VektObject*, size_t> places;
  for (size_t i = 0; i < objects.size(); ++i) places.emplace(objects[i], i);

  std::vector<std::unique_ptr<JOV_VektObject>> taken(objects.size());
  for (const JOV_VektObject* object : objects) {
    JOV_VektObject* parent = object ? object->m_pParent : nullptr;
    // The first object of a parent takes its listed siblings along, so those have no parent when
    // their turn comes.
    if (!parent) continue;
    for (auto& child : parent->m_vChildren) {
      const auto place = places.find(child.get());
      if (place == places.end()) continue;
      parent->Release(*child);
      // Leaves a null in the list. It is erased after the loop, so that the walk isn't disturbed.
      taken[place->second] = std::move(child);
    }
    std::erase(parent->m_vChildren, nullptr);
    parent->MarkModified(kChangedChildren);
  }
  std::erase(taken, nullptr);
  return taken;
}

std::unique_ptr<JOV_VektObject> JOV_VektObject::ReplaceChild(
    const JOV_VektObject* child, std::unique_ptr<JOV_VektObject>&& replacement) {
  const int index = IndexOfChild(child);
  // Asked before anything is removed: on refusal the tree is unchanged and the caller still owns
  // the replacement.
  if (index < 0 || !CanTakeChild(replacement.get())) return nullptr;
  std::unique_ptr<JOV_VektObject> taken = RemoveChild(child);
  Insert(std::move(replacement), index);
  return taken;
}

void JOV_VektObject::DeleteAllChildren() {
  if (m_vChildren.empty()) return;
  if (JOV_VektObjectRoot* root = GetRoot())
    for (const auto& child : m_vChildren) root->Forget(*child);
  m_vChildren.clear();
  InvalidateBoxes();
  MarkModified(kChangedChildren);
}

void JOV_VektObject::TakeChildrenOf(JOV_VektObject& other, int index) {
  if (!IsContainer() || &other == this || other.IsAncestorOf(this)) return;
  std::vector<JOV_VektObject*> children;
  for (const auto& child : other.m_vChildren) children.push_back(child.get());
  // Without this, a start at -1 would put the first two children at place 0 one after the other,
  // and so swap them.
  index = std::clamp(index, 0, int(m_vChildren.size()));
  for (auto& child : RemoveFromParents(children)) Insert(std::move(child), index++);
}

void JOV_VektObject::MoveToIndex(int index) {
  if (!m_pParent) return;
  auto& siblings = m_pParent->m_vChildren;
  const auto from = siblings.begin() + GetIndexInParent();
  // The index is the place after the move. Of a, b, c, d, moving a to 2 gives b, c, a, d, and
  // moving d to 1 gives a, d, b, c.
  const auto to = siblings.begin() + std::clamp(index, 0, int(siblings.size()) - 1);
  if (from == to) return;
  if (from < to)
    std::rotate(from, from + 1, to + 1);
  else
    std::rotate(to, from, from + 1);
  // The frame is the last child, so a new order can change what clips the others.
  if (m_pParent->GetClipType() == kClipPath) m_pParent->InvalidateBoxes();
  m_pParent->MarkModified(kChangedChildren);
}

// Brings objects into the order in which VisitTree meets them and drops nulls and repeats. Objects
// of several trees are grouped by tree, in the order in which the trees are first met.
void JOV_VektObject::SortObjects(std::vector<JOV_VektObject*>& objects) {
  std::unordered_set<const JOV_VektObject*> waiting(objects.begin(), objects.end());
  waiting.erase(nullptr);
  std::vector<JOV_VektObject*> sorted;
  sorted.reserve(objects.size());
  for (JOV_VektObject* object : objects) {
    if (!waiting.contains(object)) continue;
    while (object->m_pParent) object = object->m_pParent;
    object->VisitTree([&](JOV_VektObject& visited) {
      if (waiting.erase(&visited)) sorted.push_back(&visited);
    });
  }
  objects = std::move(sorted);
}

size_t JOV_VektObject::GetPathCount() const {
  size_t count = 0;
  // GetPathList yields the shadow's outlines where there are some, so those are what is counted.
  VisitTree([&](const JOV_VektObject& object) { count += object.GetPathList().GetPathCount(); });
  return count;
}

size_t JOV_VektObject::GetNodeCount() const {
  size_t count = 0;
  VisitTree([&](const JOV_VektObject& object) { count += object.GetPathList().TotalNodeCount(); });
  return count;
}
