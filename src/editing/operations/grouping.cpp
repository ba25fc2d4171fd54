/*
 * Regroups objects directly in their tree and hands back raw pointers to what stands there
 * afterwards; the tree keeps the ownership. Grouping puts a new group at the topmost object's
 * place and then moves the objects into it. Ungrouping goes the other way and works through the
 * parent, so an object has to pass the check for ungrouping first, as the loop over the objects
 * sees to.
 */
#include "editing/operations/grouping.h"

#include "document/objects/artwork.h"
#include "document/objects/folder.h"
#include "document/operations/convert.h"
#include "document/operations/results.h"
#include "document/text/text_object.h"

namespace {

using Object = JOV_VektObject;
using Objects = std::vector<Object*>;

// The object must have a parent. The raw pointer is read first, since the move leaves `other`
// empty.
Object* Replace(Object& object, ObjectPointer other) {
  Object* placed = other.get();
  object.GetParent()->ReplaceChild(&object, std::move(other));
  return placed;
}

/// A layer with a text for each letter that is seen.
ObjectPointer SplitIntoLetters(const JOV_VektObjectGroupText& text) {
  ObjectPointer layer = MakeHolder(text, true);
  layer->SetName("<Text Folder>");
  // An empty copy of the text is the pattern for the letters, so that each keeps the settings of
  // the whole.
  const ObjectPointer blank = text.Clone();
  blank->DeleteAllChildren();
  AsText(blank.get())->SetJustify(TextJustify::kLeft);
  const JOV_VektObjectGroupText::Glyphs glyphs = text.GetGlyphs();
  for (const JOV_VektObjectGlyph* glyph : glyphs) {
    // A glyph without outlines, such as a space, gets no text. The gap remains, because each
    // letter is placed by its own cursor line: if the first starts at x 10 and the third at 34,
    // the third text moves by 24.
    if (glyph->GetOwnPaths().IsEmpty()) continue;
    JOV_VektObjectGroupText& letter = *AsText(layer->AddChild(blank->Clone()));
    // The new text starts where its letter does, so that typing goes on from there.
    const auto way = glyph->GetCursorLine(true).from - glyphs[0]->GetCursorLine(true).from;
    letter.TransformPaths(Matrix3x3::Translation(way.x, way.y));
    letter.AddChild(glyph->Clone());
    letter.AdoptLayout();
    letter.SetName(glyph->GetCharacter());
  }
  return layer;
}

/// Whether a text's letters become texts of their own; those of the others become shapes.
bool IsInLines(const JOV_VektObjectGroupText& text) {
  return text.GetTextKind() == TextKind::kPlain || text.GetTextKind() == TextKind::kVertical;
}

/// What a text is split into. Another split would only wrap it once more.
bool IsSingleLetter(const Object& object) {
  const JOV_VektObjectGroupText* text = AsText(&object);
  return text && IsInLines(*text) &&
         std::ranges::count_if(text->GetChildren(), [](const auto& glyph) {
           return !glyph->GetOwnPaths().IsEmpty();
         }) == 1;
}

void Ungroup(Object& object, Objects& results) {
  Object& parent = *object.GetParent();
  // Read before the tree changes, because the results are to stand at this index.
  const int index = object.GetIndexInParent();
  if (const JOV_VektObjectGroupText* text = AsText(&object)) {
    if (IsInLines(*text)) return results.push_back(Replace(object, SplitIntoLetters(*text)));
    // The change makes new objects, so the result is looked up by index and not through the old
    // pointer.
    ReplaceInTree(parent, JOV_VektObjectUtilsPath::MakeCompound(ObjectList{text}, true).change);
    results.push_back(parent.GetChild(size_t(index)));
  } else {
    // The pointers are noted while the children are still listed here. Moving them to the parent
    // changes their owner but not their address, and only the emptied group is deleted.
    for (const auto& child : object.GetChildren()) results.push_back(child.get());
    parent.TakeChildrenOf(object, index);
    parent.DeleteChild(&object);
  }
}

}  // namespace

Object* GroupObjects(Objects objects) {
  objects = GetWholes(std::move(objects));
  if (objects.empty()) return nullptr;
  Object::SortObjects(objects);
  const Object& top = *objects.back();
  // The group goes in while the topmost object still marks the place; taking the objects out first
  // would lose it. They are then added in sorted order, which keeps their stacking.
  Object* group =
      top.GetParent()->InsertChild(std::make_unique<JOV_VektObjectGroup>(), top.GetIndexInParent());
  for (ObjectPointer& object : TakeOut(objects)) group->AddChild(std::move(object));
  group->SetName("<group>");
  group->SetLayerColorRecursive(JOV_Color(top.GetLayerColor()));
  return group;
}

bool CanUngroup(const Object& object) {
  const bool isPlain =
      object.GetKind() == Object::kGroup && object.GetClipType() == Object::kNoClip;
  if (!isPlain && !object.IsTextGroup()) return false;
  // Ungrouping puts the contents into the parent, so a root can't be dissolved, nor can a part of
  // a larger whole.
  if (!object.GetParent() || &GetWhole(object) != &object) return false;
  return !object.IsPermGroup() && object.GetPathCount() > 0 && !IsSingleLetter(object);
}

Objects UngroupObjects(const Objects& objects) {
  Objects results;
  // What can't be ungrouped is passed on as it is, so that the results stand for all the objects
  // given.
  for (Object* object : objects)
    CanUngroup(*object) ? Ungroup(*object, results) : results.push_back(object);
  return results;
}

Object* ReplaceByLayer(Object& group) {
  ObjectPointer layer = MakeHolder(group, true);
  layer->TakeChildrenOf(group);
  return Replace(group, std::move(layer));
}
