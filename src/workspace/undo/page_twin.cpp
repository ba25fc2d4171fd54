/*
 * Records undo steps by comparison: a PageTwin remembers the last known state of its page, and
 * TakeChanges compares with it whatever the root's journal names, returns the differences as an
 * edit with a before and an after, and remembers the new state. Apply carries an edit out in
 * either direction, first rebuilding the tree, then setting matrices, label and canvas.
 * DocumentTwin does the same for the mat and the list of pages, and after applying takes the
 * changes once more, so that the twins agree with the document and undoing isn't recorded itself.
 */
#include "workspace/undo/page_twin.h"

#include <algorithm>
#include <unordered_set>

#include "document/document_id.h"
#include "document/objects/canvas_object.h"
#include "document/operations/repeats_anew.h"
#include "document/pages/page.h"

namespace {

using Object = JOV_VektObject;

/// Its children have states of their own.
bool IsOpen(const Object& object) {
  return object.IsGroupKind() || object.GetKind() == Object::kRoot;
}

/// The object itself, or the text or the like of which it is a part.
const Object& GetStateHolder(const Object& object) {
  const Object* whole = &object;
  // Goes on to the top, so the outermost closed ancestor wins: for a part of a text in a group
  // that is the text, whose state is a copy of its whole tree.
  for (const Object* parent = object.GetParent(); parent; parent = parent->GetParent())
    if (!IsOpen(*parent)) whole = parent;
  return *whole;
}

template <class Visit>
void VisitWholes(const Object& object, Visit&& visit) {
  visit(object);
  if (!IsOpen(object)) return;
  for (const auto& child : object.GetChildren()) VisitWholes(*child, visit);
}

// Cuts off the common start and end, so {1, 2, 3, 4} turned into {1, 5, 3, 4} gives start 1,
// before {2} and after {5}. The backward search ends at the first difference, so that no entry
// counts for both.
PageEdit::ChildrenItem FindDifference(int64_t parentId, const std::vector<int64_t>& before,
                                      const std::vector<int64_t>& after) {
  const auto [first, firstAfter] = std::ranges::mismatch(before, after);
  const auto [last, lastAfter] = std::mismatch(before.rbegin(), std::reverse_iterator(first),
                                               after.rbegin(), std::reverse_iterator(firstAfter));
  return {parentId,
          size_t(first - before.begin()),
          {{first, last.base()}, {firstAfter, lastAfter.base()}}};
}

template <class T>
std::unique_ptr<T> CopyOf(const T* object) {
  return std::unique_ptr<T>(object ? static_cast<T*>(object->Clone(true).release()) : nullptr);
}

/// From a copy, which was made at that change number.
bool Differs(const Object* object, const Object* copy, int64_t change) {
  // Goes by id and change number, not by contents, so a copy has to keep the id of its original.
  if (!object || !copy) return object != copy;
  return object->GetObjectId() != copy->GetObjectId() || object->GetChangeNumber() != change;
}

std::vector<JOV_VektGuideline> ListGuides(const JOV_VektPage& page) {
  std::vector<JOV_VektGuideline> list;
  for (const auto* guides : {&page.GetGuides().GetHorizontals(), &page.GetGuides().GetVerticals()})
    for (const auto& guide : *guides) list.push_back(*guide);
  return list;
}

}  // namespace

// Looking.

PageTwin::PageTwin(std::shared_ptr<JOV_VektPage> page)
    : m_pPage(std::move(page)), m_Label(GetLabel()) {
  // The twin starts from the page as it is, so earlier journal entries are dropped and the edit
  // that Compare fills goes unused; what counts is the nodes it leaves.
  m_pPage->GetRoot().TakeJournal();
  TakeTemplate();
  PageEdit unused;
  VisitWholes(m_pPage->GetRoot(),
              [&](const Object& object) { Compare(object, Object::kChangedAll, unused); });
  UpdateRepeats();
}

PageEdit::Label PageTwin::GetLabel() const {
  return {m_pPage->GetName(), m_pPage->GetColor(), m_pPage->GetRegistration(),
          ListGuides(*m_pPage)};
}

bool PageTwin::HasOtherTemplate() const {
  const JOV_VektObjectCanvas* canvas = m_pPage->GetCanvasObject();
  const JOV_VektObjectCanvas* copy = m_Template.copy.get();
  return m_pPage->IsCanvasVisible() != m_Template.shown ||
         Differs(m_pPage->GetScanImage(), m_Template.photo.get(), m_nPhotoChange) ||
         Differs(canvas, copy, m_nTemplateChange) ||
         (canvas && canvas->GetSettings() != copy->GetSettings());
}

PageEdit::Template PageTwin::TakeTemplate() {
  const JOV_VektObjectCanvas* canvas = m_pPage->GetCanvasObject();
  m_nTemplateChange = canvas ? canvas->GetChangeNumber() : 0;
  const Object* photo = m_pPage->GetScanImage();
  m_nPhotoChange = photo ? photo->GetChangeNumber() : 0;
  return std::exchange(m_Template, {CopyOf(canvas), m_pPage->IsCanvasVisible(), CopyOf(photo)});
}

bool PageTwin::HasChanges() const {
  return m_pPage->GetRoot().HasJournalEntries() || m_Label != GetLabel() || HasOtherTemplate();
}

PageEdit PageTwin::TakeChanges() {
  std::unordered_map<const Object*, unsigned> changed;
  for (const auto& [id, changes] : m_pPage->GetRoot().TakeJournal()) {
    const Object* object = m_pPage->FindObjectById(id);
    // Something gone shows up in its former parent's list of children instead, from which
    // DropIfGone takes it.
    if (!object) continue;
    const Object& whole = GetStateHolder(*object);
    // A closed object is stored as a whole tree, so a change to a part or to its children is a
    // change to itself.
    if (&whole != object || (!IsOpen(whole) && (changes & Object::kChangedChildren))) {
      changed[&whole] |= Object::kChangedItself;
      continue;
    }
    changed[object] |= changes;
    // Moving a container moves what is inside, though the journal may name only the container, so
    // matrices and boxes within are compared too.
    if (const unsigned deep = changes & (Object::kChangedAll | Object::kChangedPlace))
      VisitWholes(whole, [&](const Object& inner) { changed[&inner] |= deep; });
  }

  PageEdit edit{.page = m_pPage};
  for (const auto& [object, changes] : changed) Compare(*object, changes, edit);
  // By index: a container that has gone adds the item for its own children.
  for (size_t i = 0; i < edit.children.size(); ++i)
    for (const int64_t id : std::vector(edit.children[i].ids.before)) DropIfGone(id, edit);
  // Braces evaluate from left to right: the old label is taken out before the new one is read. The
  // canvas below depends on this too, as TakeTemplate replaces m_Template.
  if (m_Label != GetLabel()) edit.label = {std::exchange(m_Label, GetLabel()), GetLabel()};
  if (HasOtherTemplate()) edit.canvas = {TakeTemplate(), m_Template};
  UpdateRepeats();
  return edit;
}

void PageTwin::UpdateRepeats() {
  // Emptied even if there are no repeats, or the places would pile up.
  const auto places = std::exchange(m_vPlaces, {});
  if (!m_bHasRepeats || places.empty()) return;
  FindRepeatsAnew(m_pPage->GetRoot(), places);
  // Finding repeats may itself enter changes in the journal; they follow from the step and aren't
  // to be taken for another.
  m_pPage->GetRoot().TakeJournal();
}

ObjectState PageTwin::GetState(const Object& object) {
  // A container's copy has no children, as each has its own node; a closed object takes its parts
  // along.
  return {IsOpen(object) ? object.CopyWithoutChildren(true) : object.CopyTree(true),
          object.GetMatrix()};
}

void PageTwin::Compare(const Object& object, unsigned changes, PageEdit& edit) {
  const int64_t id = object.GetObjectId();
  // Makes an empty node for an id seen for the first time; its missing copy then becomes the
  // before state, which marks an object that has come.
  Node& node = m_mapNodes[id];
  ObjectState& state = node.state;
  const bool itself = changes & (Object::kChangedItself | Object::kChangedAll);
  if (object.GetParent()) {
    // A mere transform is kept as two matrices, without a copy. A closed object qualifies only if
    // DiffersByMatrixAlone finds stroke width, fill and the matrices of its parts unaffected.
    if (itself || !state.copy || (!IsOpen(object) && !DiffersByMatrixAlone(object, *state.copy))) {
      const ObjectState now = GetState(object);
      edit.objects.push_back({id, {std::exchange(state, now), now}});
    } else if (state.matrix != object.GetMatrix()) {
      edit.transforms.push_back({id, {state.matrix, object.GetMatrix()}});
      // The copy isn't made anew, so from here on its own matrix is out of date and this one
      // counts.
      state.matrix = object.GetMatrix();
    }
  }
  // Both the box it had and the one it has now, since repeats can change where it was as well as
  // where it is.
  m_vPlaces.push_back(std::exchange(node.box, object.GetOwnPaths().GetCurveBounds()));
  m_vPlaces.push_back(node.box);
  m_bHasRepeats |= object.GetAppearance().typeAlone.has_value();

  if (changes == Object::kChangedPlace) return;
  std::vector<int64_t> children;
  if (IsOpen(object))
    for (const auto& child : object.GetChildren()) children.push_back(child->GetObjectId());
  if (children == node.children) return;
  edit.children.push_back(FindDifference(id, node.children, children));
  node.children = std::move(children);
}

void PageTwin::DropIfGone(int64_t id, PageEdit& edit) {
  const Object* object = m_pPage->FindObjectById(id);
  // Still there in its own right, so it has only changed its parent or its order. One that has
  // become part of a closed object loses its node, since the state of the whole now covers it.
  if (object && &GetStateHolder(*object) == object) return;
  auto entry = m_mapNodes.extract(id);
  if (!entry) return;
  Node& node = entry.mapped();
  m_vPlaces.push_back(node.box);
  edit.objects.push_back({id, {std::move(node.state), {}}});
  // For a deleted group 5 with children 6 and 7 this adds {6, 7} against nothing, and the loop in
  // TakeChanges then drops those as well.
  if (!node.children.empty()) edit.children.push_back({id, 0, {std::move(node.children), {}}});
}

/// For an object that was only transformed. Fills lie in page coordinates and have moved along, and
/// going back to a saved transform brings back the stroke's width too.
bool PageTwin::DiffersByMatrixAlone(const Object& object, const Object& copy) {
  const JOV_VektAppearance& look = object.m_Properties.appearance;
  const JOV_VektAppearance& old = copy.m_Properties.appearance;
  if (look.pattern || look.strokeWidth != old.strokeWidth) return false;
  if (look.gradient &&
      (!old.gradient || look.gradient->GetTransform() != old.gradient->GetTransform()))
    return false;
  return std::ranges::equal(object.m_vChildren, copy.m_vChildren, [](auto& child, auto& oldChild) {
    return child->GetMatrix() == oldChild->GetMatrix() && DiffersByMatrixAlone(*child, *oldChild);
  });
}

// Applying. The tree's own operations keep objects in their places by working out new matrices,
// which would cost the last bits; here all matrices are known.

struct PageTwin::Rebuild {
  PageEdit& edit;
  const bool forward;
  JOV_VektObjectRoot& root;
  std::unordered_map<int64_t, Object*> named;                  // what the items name, or null
  std::unordered_map<int64_t, std::unique_ptr<Object>> loose;  // in no parent for now
  std::vector<std::unique_ptr<Object>> replaced;
  std::vector<Object*> made;
  std::vector<Object*> inserted;
};

void PageTwin::Apply(PageEdit& edit, bool forward) {
  JOV_VektPage& page = *edit.page;
  Rebuild rebuild{edit, forward, page.GetRoot()};
  for (const auto& item : edit.objects) rebuild.named[item.id] = page.FindObjectById(item.id);
  for (const auto& item : edit.children)
    rebuild.named[item.parentId] = page.FindObjectById(item.parentId);
  // All removals come before all insertions: an object that went from one group to another is
  // taken out for the first group's item and waits in `loose` for the second's.
  TakeOut(rebuild);
  Exchange(rebuild);
  PutIn(rebuild);
  Settle(rebuild);

  for (const auto& item : edit.transforms)
    if (Object* object = page.FindObjectById(item.id))
      SetMatrix(*object, item.matrix.GetTo(forward));
  if (edit.label) {
    // Each stays as it is unless this step has changed it.
    const PageEdit::Label &from = edit.label->GetFrom(forward), &to = edit.label->GetTo(forward);
    if (from.name != to.name) page.SetName(to.name);
    if (from.color != to.color) page.SetColor(to.color);
    if (from.registration != to.registration) page.GetRegistration() = to.registration;
    // Most of what is done to guides is no step, and isn't lost for one.
    if (from.guides != to.guides && ListGuides(page) == from.guides) {
      page.GetGuides().Clear();
      for (const JOV_VektGuideline& guide : to.guides) page.GetGuides().Add(guide);
    }
  }
  if (edit.canvas) {
    // The page gets copies, so that the edit keeps its own for the next undo or redo.
    page.SetCanvasObject(CopyOf(edit.canvas->GetTo(forward).copy.get()));
    page.SetCanvasVisible(edit.canvas->GetTo(forward).shown);
    page.SetScanImage(CopyOf(edit.canvas->GetTo(forward).photo.get()));
  }
}

void PageTwin::TakeOut(Rebuild& rebuild) {
  for (const auto& item : rebuild.edit.children) {
    Object* parent = rebuild.named[item.parentId];
    const std::vector<int64_t>& ids = item.ids.GetFrom(rebuild.forward);
    if (!parent || ids.empty()) continue;
    const std::unordered_set<int64_t> leaving(ids.begin(), ids.end());
    for (auto& child : parent->m_vChildren) {
      const int64_t id = child->GetObjectId();
      if (!leaving.contains(id)) continue;
      rebuild.root.Forget(*child);
      child->m_pParent = nullptr;
      rebuild.loose[id] = std::move(child);
    }
    std::erase(parent->m_vChildren, nullptr);
  }
}

void PageTwin::Exchange(Rebuild& rebuild) {
  std::unordered_map<const Object*, std::unique_ptr<Object>> successors;
  for (auto& item : rebuild.edit.objects) {
    ObjectState& from = rebuild.forward ? item.state.before : item.state.after;
    const ObjectState& to = item.state.GetTo(rebuild.forward);
    Object* old = from.copy ? rebuild.named[item.id] : nullptr;
    if (!to.copy && old) from = GetState(*old);  // it comes back as it leaves
    if (!to.copy || (from.copy && !old)) continue;

    std::unique_ptr<Object> made = to.copy->CopyTree(true);
    // After a transform that was recorded without a copy, the matrix inside to.copy is out of
    // date.
    made->m_mTransform = to.matrix;
    rebuild.made.push_back(rebuild.named[item.id] = made.get());
    if (!old) {
      rebuild.replaced.push_back(std::exchange(rebuild.loose[item.id], std::move(made)));
      continue;
    }
    // These change without steps, and stay as they are unless this step has changed them.
    using Properties = Object::Properties;
    // If a step recolours an unlocked shape and it is locked later, undo brings back the colour
    // and leaves the lock: before and after agree on the flag, so the present value is put on the
    // whole tree.
    for (const auto flag : {&Properties::visible, &Properties::locked, &Properties::expanded,
                            &Properties::keepAspectRatio})
      if (const bool present = old->m_Properties.*flag;
          from.copy->m_Properties.*flag == to.copy->m_Properties.*flag &&
          made->m_Properties.*flag != present)
        made->VisitTree([&](Object& part) { part.m_Properties.*flag = present; });
    if (IsOpen(*old) && IsOpen(*made)) {
      made->m_vChildren = std::exchange(old->m_vChildren, {});
      for (const auto& child : made->m_vChildren) child->m_pParent = made.get();
    }
    rebuild.root.Forget(*old);
    successors[old] = std::move(made);
  }

  const auto exchange = [&](std::unique_ptr<Object>& place) {
    auto successor = successors.extract(place.get());
    if (!successor) return;
    successor.mapped()->m_pParent = place->m_pParent;
    rebuild.replaced.push_back(std::exchange(place, std::move(successor.mapped())));
  };
  // Loose objects come first: they have no parent, and the loop below finds each slot through the
  // parent.
  for (auto& [id, object] : rebuild.loose) exchange(object);
  while (!successors.empty())
    for (auto& sibling : successors.begin()->first->m_pParent->m_vChildren) exchange(sibling);
}

void PageTwin::PutIn(Rebuild& rebuild) {
  for (const auto& item : rebuild.edit.children) {
    Object* parent = rebuild.named[item.parentId];
    if (!parent) continue;
    std::vector<std::unique_ptr<Object>> entering;
    for (const int64_t id : item.ids.GetTo(rebuild.forward)) {
      std::unique_ptr<Object>& child = rebuild.loose[id];
      if (!parent->CanTakeChild(child.get())) continue;
      child->m_pParent = parent;
      rebuild.inserted.push_back(child.get());
      entering.push_back(std::move(child));
    }
    auto& children = parent->m_vChildren;
    // TakeOut has left what the step didn't touch. Undoing {1, 2, 3, 4} to {1, 5, 3, 4} finds {1,
    // 3, 4} here and puts 2 back at index 1. The limit is for a list that has become shorter
    // without a step.
    children.insert(children.begin() + ptrdiff_t(std::min(item.start, children.size())),
                    std::move_iterator(entering.begin()), std::move_iterator(entering.end()));
  }
}

/// Brings the index of ids, nodes, boxes and the journal up to date with the new tree.
void PageTwin::Settle(Rebuild& rebuild) {
  JOV_VektObjectRoot& root = rebuild.root;
  for (const auto* objects : {&rebuild.inserted, &rebuild.made})
    for (Object* object : *objects) {
      if (object->GetRoot() != &root) continue;
      object->VisitTree([&root](Object& inner) {
        // An id is taken only by what has changed its place without a step.
        while (root.m_mapById.emplace(inner.m_nObjectId, &inner).first->second != &inner) {
          // The first owner keeps its entry, so the newcomer gets new ids until one is free. The
          // mark lets the twin learn it.
          inner.m_nObjectId = NewDocumentId();
          inner.MarkModified(Object::kChangedAll);
        }
      });
      ++root.m_nMembershipNumber;
    }
  for (Object* object : rebuild.made) {
    object->UpdateNodes(object->GetFullTransform());
    object->InvalidateBoxes();
    object->MarkModified();
  }
  for (const auto& item : rebuild.edit.children)
    if (Object* parent = rebuild.named[item.parentId]) {
      parent->InvalidateBoxes();
      parent->MarkModified(Object::kChangedChildren);
    }
}

void PageTwin::SetMatrix(Object& object, const Matrix3x3& matrix) {
  Object& parent = *object.m_pParent;
  // Read before the matrix changes, so that the parent's box can go from the old to the new; if
  // the parent's boxes are out of date anyway, that is spared.
  const Object::Boxes before = parent.m_bBoxesValid ? object.GetBoxes() : Object::Boxes{};
  object.m_mTransform = matrix;
  object.UpdateNodes(object.GetFullTransform());
  if (parent.m_bBoxesValid) parent.FollowChildBoxes(before, object.GetBoxes());
  object.MarkModified(Object::kChangedPlace);
}

// The document.

DocumentTwin::DocumentTwin(JOV_VektData& data) : m_Data(data) { TakeChanges(); }

JOV_VektData::Pages DocumentTwin::GetPages() const {
  JOV_VektData::Pages pages;
  for (const PageTwin& twin : m_vPages) pages.push_back(twin.GetPage());
  return pages;
}

bool DocumentTwin::HasChanges() const {
  return m_Mat != m_Data.GetMat() || GetPages() != m_Data.GetPages() ||
         std::ranges::any_of(m_vPages, &PageTwin::HasChanges);
}

DocumentEdit DocumentTwin::TakeChanges() {
  DocumentEdit edit;
  for (PageTwin& twin : m_vPages)
    if (PageEdit changes = twin.TakeChanges(); !changes.IsEmpty())
      edit.pages.push_back(std::move(changes));
  if (m_Mat != m_Data.GetMat()) edit.mat = {std::exchange(m_Mat, m_Data.GetMat()), m_Data.GetMat()};
  if (GetPages() == m_Data.GetPages()) return edit;

  edit.pageList = {GetPages(), m_Data.GetPages()};
  std::vector<PageTwin> old = std::exchange(m_vPages, {});
  for (const auto& page : m_Data.GetPages()) {
    const auto found = std::ranges::find(old, page, &PageTwin::GetPage);
    // A page that stays keeps its twin; a new one starts from its present content, which therefore
    // makes no edit of its own.
    m_vPages.push_back(found == old.end() ? PageTwin(page) : std::move(*found));
  }
  return edit;
}

void DocumentTwin::Apply(DocumentEdit& edit, bool forward) {
  for (PageEdit& page : edit.pages) PageTwin::Apply(page, forward);
  if (edit.mat) {
    // Size and orientation each stay as they are unless this step has changed them.
    JOV_VektData::Mat from = edit.mat->GetFrom(forward);
    const JOV_VektData::Mat& to = edit.mat->GetTo(forward);
    // Giving `from` the new orientation leaves only the rest to compare. If a step changed the
    // size and the mat was turned later without one, undo restores the size and keeps the turn.
    const bool turned = std::exchange(from.orientation, to.orientation) != to.orientation;
    JOV_VektData::Mat mat = from == to ? m_Data.GetMat() : to;
    mat.orientation = turned ? to.orientation : m_Data.GetOrientation();
    m_Data.SetMat(mat);
  }
  if (edit.pageList) {
    // No page is lost that has come without a step.
    JOV_VektData::Pages pages = edit.pageList->GetTo(forward);
    // Undoing the arrival of B, with C come since without a step: {A} is wanted, C is in neither
    // list and goes to the end, B is left out.
    for (const auto& page : m_Data.GetPages())
      if (!std::ranges::count(pages, page) &&
          !std::ranges::count(edit.pageList->GetFrom(forward), page))
        pages.push_back(page);
    m_Data.SetPages(std::move(pages));
  }
  // The result is dropped: the twins only catch up, so the next step doesn't contain this one.
  TakeChanges();
}
