/*
 * Keeps the list of selected objects and answers questions about it. The same list is held three
 * ways: pointers in the order of selection, their ids, and a set for quick lookup. The ids outlast
 * changes to the tree: when its membership number differs from the one last seen, Refresh looks
 * the objects up again. Nothing listed lies inside something else that is listed; Add and Refresh
 * see to that. Append and Unlist change the three together, but Unlist leaves the objects' own
 * marks to its callers.
 */
#include "document/pages/selection.h"

#include <algorithm>

#include "document/drawing/draw_flags.h"
#include "document/objects/folder.h"
#include "document/objects/looks_in_reach.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "document/pictures/pattern_fill.h"
#include "document/text/text_object.h"
#include "document/text/text_selection.h"

namespace {

bool IsImage(const JOV_VektObject* object) { return object->GetKind() == JOV_VektObject::kImage; }

}  // namespace

void JOV_VektSelection::Refresh() const {
  if (!m_pPage) return;
  const JOV_VektObjectRoot& root = m_pPage->GetRoot();
  // Stores the new number and compares the old one in a single step, so an unchanged tree costs
  // next to nothing. It is const because readers call it, though it writes the lists.
  if (std::exchange(m_nMembershipNumber, root.GetMembershipNumber()) == root.GetMembershipNumber())
    return;
  m_vObjects.clear();
  m_setListed.clear();
  // The ids are taken out first, since Append adds them anew. An id that the tree no longer holds
  // is dropped for good.
  for (const int64_t id : std::exchange(m_vIds, {}))
    if (JOV_VektObject* object = root.FindById(id)) Append(*object);
  // A selected object may have been moved into a selected group and would then count twice.
  Unlist([this](const JOV_VektObject& object) { return FindListedAncestor(object) != nullptr; });
}

// Makes no checks: the caller has to know that the object isn't listed, neither itself nor through
// an ancestor. Without a page the object is listed but not marked.
void JOV_VektSelection::Append(JOV_VektObject& object) const {
  m_vObjects.push_back(&object);
  m_vIds.push_back(object.GetObjectId());
  m_setListed.insert(&object);
  if (m_pPage) object.SetSelected(true, true);
}

void JOV_VektSelection::Unlist(const std::function<bool(const JOV_VektObject&)>& test) const {
  // The set shrinks while the test still runs on later objects. With A, B and C nested and listed,
  // B may be gone when C is tested, but the search for a listed ancestor climbs on to A, which
  // stays.
  std::erase_if(m_vObjects,
                [&](JOV_VektObject* object) { return test(*object) && m_setListed.erase(object); });
  m_vIds.clear();
  for (const JOV_VektObject* object : m_vObjects) m_vIds.push_back(object->GetObjectId());
}

// Finds the nearest one above, not the object itself. It doesn't refresh, so something that does,
// such as Contains, has to be called before.
JOV_VektObject* JOV_VektSelection::FindListedAncestor(const JOV_VektObject& object) const {
  JOV_VektObject* ancestor = object.GetParent();
  while (ancestor && !m_setListed.contains(ancestor)) ancestor = ancestor->GetParent();
  return ancestor;
}

const JOV_VektSelection::Objects& JOV_VektSelection::GetObjects() const {
  Refresh();
  return m_vObjects;
}

JOV_VektSelection::Objects JOV_VektSelection::GetObjectsInTreeOrder() const {
  // A copy, so the order of selection stays as it is; SortByTreeOrder is what changes that.
  Objects objects = GetObjects();
  if (objects.size() > 1) JOV_VektObject::SortObjects(objects);
  return objects;
}

JOV_VektObject* JOV_VektSelection::GetAt(int index) const {
  return index >= 0 && size_t(index) < GetCount() ? m_vObjects[size_t(index)] : nullptr;
}

// True only of what is listed itself; something inside a selected group isn't found.
bool JOV_VektSelection::Contains(const JOV_VektObject* object) const {
  Refresh();
  return m_setListed.contains(object);
}

std::vector<int64_t> JOV_VektSelection::GetIds() const {
  Refresh();
  return m_vIds;
}

void JOV_VektSelection::Add(JOV_VektObject* object, bool toggle, bool includeHidden) {
  if (!object || object->IsLocked() || !(object->IsVisible() || includeHidden)) return;
  // On a page only objects of its own tree can be selected, and not the root.
  if (m_pPage && (object->GetRoot() != &m_pPage->GetRoot() || !object->GetParent())) return;
  // When toggling, Remove also succeeds for an object inside a selected group, and then nothing is
  // added. Contains must come before FindListedAncestor, as it brings the set up to date.
  if ((toggle && Remove(object)) || Contains(object) || FindListedAncestor(*object)) return;

  bool holdsListed = false;
  // A group takes the place of what was selected in it. Looking in the set first saves rebuilding
  // the lists when nothing inside is listed.
  object->VisitTree([&](JOV_VektObject& inner) { holdsListed |= m_setListed.contains(&inner); });
  if (holdsListed) Unlist([object](const auto& listed) { return object->IsAncestorOf(&listed); });
  Append(*object);
}

// An object can be taken out of a selected group, which is then replaced by the rest of its
// contents. If G holds A, B and H, and H holds C and D, removing C from a selected G leaves D, A
// and B selected.
bool JOV_VektSelection::Remove(JOV_VektObject* object) {
  if (!object) return false;
  JOV_VektObject* listed = Contains(object) ? object : FindListedAncestor(*object);
  if (!listed) return false;
  Unlist([listed](const JOV_VektObject& other) { return &other == listed; });
  // Has to come before the siblings are added, or it could take away their new marks.
  if (m_pPage) listed->SetSelected(false, true);
  // Climbs from the object to the group that was listed, adding the siblings at each level. Add
  // leaves out the hidden and locked ones.
  for (; object != listed; object = object->GetParent())
    for (const auto& sibling : object->GetParent()->GetChildren())
      if (sibling.get() != object && !OnlyServes(*sibling)) Add(sibling.get());
  return true;
}

void JOV_VektSelection::Clear() {
  // Goes through Keep so that the objects lose their marks as well.
  Keep([](const JOV_VektObject&) { return false; });
}

// The list is taken by value, since it may be a copy of the selection's own, which Clear empties.
void JOV_VektSelection::Select(Objects objects) {
  Clear();
  for (JOV_VektObject* object : objects) Add(object);
}

void JOV_VektSelection::SelectIds(const std::vector<int64_t>& ids) {
  if (!m_pPage) return;
  Clear();
  // An id that isn't found gives null, which Add ignores.
  for (const int64_t id : ids) Add(m_pPage->FindObjectById(id));
}

void JOV_VektSelection::SortByTreeOrder() {
  const Objects sorted = GetObjectsInTreeOrder();
  Clear();
  // Append rather than Add, which would refuse hidden objects that had been selected on purpose.
  // They were listed before, so no checks are needed.
  for (JOV_VektObject* object : sorted) Append(*object);
}

void JOV_VektSelection::Keep(const std::function<bool(const JOV_VektObject&)>& test) {
  // A copy, as it takes the old list to find what was dropped and has to lose its mark.
  const Objects before = GetObjects();
  Unlist([&test](const JOV_VektObject& object) { return !test(object); });
  if (!m_pPage) return;
  for (JOV_VektObject* object : before)
    if (!m_setListed.contains(object)) object->SetSelected(false, true);
}

void JOV_VektSelection::KeepWithoutImages() {
  Keep([](const JOV_VektObject& object) { return !IsImage(&object); });
}

bool JOV_VektSelection::RemoveEmptyTextGroups() {
  Objects empty = GetObjects();
  std::erase_if(empty, [](const JOV_VektObject* object) {
    return !object->IsTextGroup() || !object->GetChildren().empty();
  });
  if (empty.empty() || !m_pPage) return false;
  // The objects must be deselected while they still exist. Once there is an empty text, the others
  // lose their selection too.
  Clear();
  m_pPage->DeleteObjects(empty);
  return true;
}

// What is selected.

size_t JOV_VektSelection::CountObjects(JOV_VektObject** last) const {
  // A layer counts for its members, a group for one. Where nothing is counted here, the caller's
  // pointer stays as it was, so it should be set beforehand.
  size_t count = 0;
  for (JOV_VektObject* object : GetObjects()) {
    if (object->IsLayer()) {
      count += static_cast<JOV_VektObjectGroupFolder*>(object)->CountMembers(last);
      continue;
    }
    ++count;
    if (last) *last = object;
  }
  return count;
}

bool JOV_VektSelection::HasMultiple() const {
  return GetCount() > 1 || (!IsEmpty() && GetAt(0)->GetChildren().size() > 1);
}

bool JOV_VektSelection::IsMultiple() const {
  // Of single objects only a group passes: a lone layer with five children has multiple but isn't
  // multiple.
  return HasMultiple() && (GetCount() > 1 || GetAt(0)->GetKind() == JOV_VektObject::kGroup);
}

bool JOV_VektSelection::HasMoreThanOnePath() const {
  size_t count = 0;
  // The count runs on from object to object and the search stops as soon as it passes one: two
  // objects with a path each are enough.
  return std::ranges::any_of(GetObjects(), [&count](const JOV_VektObject* object) {
    return (count += object->GetPathCount()) > 1;
  });
}

bool JOV_VektSelection::IsUngroupable() const {
  return GetCount() == 1 &&
         (GetAt(0)->GetKind() == JOV_VektObject::kGroup || GetAt(0)->IsTextGroup());
}

bool JOV_VektSelection::AllImages() const {
  // Nothing selected has to be asked for, as all_of would call an empty selection all images.
  return !IsEmpty() && std::ranges::all_of(m_vObjects, [](const auto* object) {
    return HoldsOnlyPictures(*object);
  });
}

JOV_VektObject* JOV_VektSelection::GetFirstImage() const {
  // Looks at the selected objects themselves, so a picture inside a group isn't found.
  const auto found = std::ranges::find_if(GetObjects(), IsImage);
  return found == m_vObjects.end() ? nullptr : *found;
}

JOV_VektObject* JOV_VektSelection::GetSingleTextObject() const {
  JOV_VektObject* object = nullptr;
  return CountObjects(&object) == 1 ? GetTextOf(object) : nullptr;
}

JOV_VektObject* JOV_VektSelection::GetSingleObjectWithOnePath() const {
  return GetCount() == 1 && GetAt(0)->GetPathCount() == 1 ? GetAt(0) : nullptr;
}

JOV_VektObject* JOV_VektSelection::GetTargetLayer() const {
  if (IsEmpty()) return nullptr;
  // The last in the order of selection, not the topmost.
  JOV_VektObject* last = m_vObjects.back();
  return last->IsLayer() ? last : last->GetLayer();
}

JOV_VektObject* JOV_VektSelection::GetEarliestTopObject() const {
  return IsEmpty() ? nullptr : GetObjectsInTreeOrder().front()->GetTopAncestor();
}

JOV_VektSelection::Objects JOV_VektSelection::GetThings() const {
  Objects things = GetObjects();
  // Opens a lone layer, and a lone layer in that, until there are several things or something
  // else. A layer that holds a layer with three shapes gives the three shapes. If it comes down to
  // one thing or none, the selection is answered as it is.
  while (things.size() == 1 && things[0]->IsLayer()) {
    const JOV_VektObject& layer = *things[0];
    things.clear();
    for (const auto& child : layer.GetChildren())
      if (child->IsVisible() && !child->IsLocked()) things.push_back(child.get());
  }
  return things.size() > 1 ? things : GetObjects();
}

// Looks.

const JOV_VektStrokeDash* JOV_VektSelection::GetCommonDashSettings() const {
  const JOV_VektStrokeDash* first = nullptr;
  bool same = true;
  for (const JOV_VektObject* object : GetObjects())
    VisitLooksInReach(*object, [&](const JOV_VektObject& leaf) {
      if (IsImage(&leaf)) return;
      const JOV_VektStrokeDash* dash = leaf.GetDashSettings();
      // A leaf without dashes makes the answer null, even if it is the first and a later one sets
      // this pointer. When a dash is compared, there is a first one to compare it with.
      if (!first) first = dash;
      same = same && dash && dash->Equals(*first);
    });
  return same ? first : nullptr;
}

bool JOV_VektSelection::CopyAppearanceToDefaults(JOV_VektAppearance& defaults) const {
  // One object's kind of fill in another one's colour may be nothing that is seen. What is only
  // printed may be the white page behind a drawing, and white isn't seen on a mat. What isn't
  // printed, as the cut line around a photo, and weeding lines are hollow for the knife's sake.
  // But what was typed in white lies on something, and letters are never such lines.
  const bool showsWhite =
      m_pPage && (m_pPage->IsCanvasVisible() || m_pPage->GetColor().GetLuminance() < 0.9);
  const auto isWhite = [](const JOV_Color& color) { return color.GetLuminance() > 0.99; };
  const JOV_VektAppearance* first = nullptr;
  bool isOpenArea = false;
  for (const JOV_VektObject* object : GetObjects())
    VisitLooksInReach(*object, [&](const JOV_VektObject& leaf) {
      const JOV_VektAppearance& look = leaf.GetAppearance();
      const bool isFilledWhite = look.fillType == FillType::kColor && isWhite(look.fillColor);
      const bool isStrokedWhite =
          look.strokeType == StrokeType::kColor && isWhite(look.strokeColor);
      // White throughout: both fill and stroke, or one of them while the other is missing. A white
      // area with a black outline doesn't count.
      const bool isAllWhite =
          (isFilledWhite && (isStrokedWhite || look.strokeType == StrokeType::kNone)) ||
          (isStrokedWhite && look.fillType == FillType::kNone);
      const bool isForKnife = !look.GetLineType().isPrinted || IsWeeding(leaf);
      if (!leaf.IsVisible() || IsImage(&leaf) ||
          (leaf.GetKind() != JOV_VektObject::kGlyph && (isForKnife || (isAllWhite && !showsWhite))))
        return;
      // The first look found is kept, unless it isn't cut and a later one is. After a printed area
      // and two cut shapes it is the first cut shape's.
      if (first && (!look.GetLineType().IsCut() || first->GetLineType().IsCut())) return;
      first = &look;
      isOpenArea = leaf.GetKind() != JOV_VektObject::kGlyph && leaf.HasFill() &&
                   !std::ranges::all_of(leaf.GetOwnPaths().GetPaths(), &JOV_VektPath::IsClosed);
    });
  // Nothing has been written by now, so the defaults stay whole if no look is fit for use.
  if (!first) return false;
  defaults.fillType = first->fillType;
  defaults.fillColor = first->fillColor;
  defaults.gradient = first->gradient;
  defaults.pattern = first->pattern;
  // The next shape isn't turned, and so neither is its picture.
  if (const auto& own = first->pattern;
      own && own->m_bTransformSync && (own->m_fRotate != 0 || own->m_bMirrorH || own->m_bMirrorV)) {
    // The pattern is shared and const, so a copy is set upright and the object's own stays turned.
    JOV_VektPatternFill upright = *own;
    upright.m_fOriginX = upright.m_fOriginY = upright.m_fRotate = upright.m_fSkew = 0;
    upright.m_bMirrorH = upright.m_bMirrorV = false;
    defaults.pattern = std::make_shared<const JOV_VektPatternFill>(std::move(upright));
  }
  // A new open line gets a stroke whatever was chosen, or it might be unseen.
  if (!isOpenArea || defaults.strokeType != StrokeType::kNone)
    defaults.strokeType = first->strokeType;
  defaults.strokeColor = first->strokeColor;
  defaults.pen = first->pen;

  // Unlike fill and stroke, which come from one look, these are taken only where the whole
  // selection agrees. GetCommon works on a copy, so that a mixed answer doesn't reach the
  // defaults.
  const auto take = [this](auto get, auto& member) {
    auto value = member;
    if (GetCommon(get, value) == Common::kSame) member = std::move(value);
  };
  take(&JOV_VektObject::GetStyle, defaults.style);
  take(&JOV_VektObject::GetShadowType, defaults.shadowType);
  take(&JOV_VektObject::GetCutDrawType, defaults.cutDrawType);
  // What is drawn next has to be seen.
  const auto takeOpacity = [&](auto get, double& member) {
    double opacity = member;
    take(get, opacity);
    // A common opacity of 0.1 leaves the default alone, as does exactly 0.2.
    if (opacity > 0.2) member = opacity;
  };
  takeOpacity(&JOV_VektObject::GetFillAlpha, defaults.fillAlpha);
  takeOpacity(&JOV_VektObject::GetStrokeAlpha, defaults.strokeAlpha);
  take(&JOV_VektObject::GetStrokeWidth, defaults.strokeWidth);
  take(&JOV_VektObject::GetStrokeCap, defaults.strokeCap);
  take(&JOV_VektObject::GetStrokeJoin, defaults.strokeJoin);
  return true;
}

void JOV_VektSelection::SetGradient(const JOV_VektGradient* gradient, bool acrossAll) {
  const JOV_Rect<double> box = GetBounds();
  // With the box the gradient is given the bounds of the whole selection. The box lives only until
  // Set returns, so its address mustn't be kept.
  Set(&JOV_VektObject::SetGradient, gradient, acrossAll ? &box : nullptr);
}

void JOV_VektSelection::Draw(JOV_GfxContext2d& context, unsigned flags) const {
  const JOV_Color fill(JOV_Color::kGreen);
  for (const JOV_VektObject* object : GetObjects()) {
    // Only shapes have nodes to edit, and the path along which a text runs.
    const auto isShape = [](const auto& one) { return one.GetKind() == JOV_VektObject::kShape; };
    // The path of such a text is drawn with its nodes alone; the object as a whole follows below
    // without any.
    if (object->GetKind() == JOV_VektObject::kGroupPath && (flags & kDrawNodes))
      for (const auto& child : object->GetChildren())
        if (!child->IsContainer())
          child->Draw(context, kDrawNodes, &fill, &object->GetLayerColor());
    object->Draw(context, isShape(*object) ? flags : flags & ~kDrawNodes, &fill,
                 &object->GetLayerColor());
  }
}
