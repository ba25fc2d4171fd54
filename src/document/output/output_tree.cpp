/*
 * Copies what a container holds, prunes the copy to what is to be output, and unites shapes marked
 * Weld in such a tree. MakeOutputTree clones each child whole; Choose then walks original and
 * clone side by side and only lists what has to go, so that the two stay aligned until the removal
 * at the end. WeldMarked changes a tree in place: it settles each clipping group by itself first,
 * then replaces the topmost shape of every union and removes the other members. The originals are
 * only read.
 */
#include "document/output/output_tree.h"

#include "document/appearance/same_look.h"
#include "document/data.h"
#include "document/objects/artwork.h"
#include "document/objects/folder.h"
#include "document/objects/seen.h"
#include "document/objects/shown_name.h"
#include "document/operations/results.h"
#include "document/output/cut_job_objects.h"
#include "document/pages/page.h"
#include "document/pictures/pattern_fill.h"
#include "document/text/text_on_path.h"

namespace {

using Object = JOV_VektObject;
using Objects = std::vector<Object*>;

/// Lists what has to leave the copy. False when nothing of the object would be left.
bool Choose(const Object& object, Object& copy, unsigned flags, Objects& gone) {
  if (object.IsHiddenWithChildren() || IsTextGuide(object)) return false;
  // The flags are this call's own, so a selected container frees everything beneath it from the
  // selection test, but not its siblings.
  if (object.IsSelected()) flags &= ~kSelectionOnly;
  if (!object.IsContainer())
    return !(flags & kSelectionOnly) && (IsPrinted(object) || !(flags & kPrinted));
  const Object* frame = GetClipFrame(object);
  bool isSomethingLeft = false;
  for (size_t i = 0; i < object.GetChildren().size(); ++i) {
    const Object& child = *object.GetChild(i);
    // The same index finds the child's clone only as long as nothing has been taken out of the
    // copy.
    Object& childCopy = *copy.GetChild(i);
    if (&child == frame) {
      // With no flags the frame can't fail for being unselected or unprinted. If it is hidden or a
      // text guide, the whole group goes, since its members would lose their clip.
      if (!Choose(child, childCopy, 0, gone)) return false;
      if ((flags & kSelectionOnly) && !child.IsSelected())
        childCopy.SetCutDrawType(CutDrawType::kPrintCutPrint);
      // Asked of the copy, after its cut type may have changed. A frame that is cut keeps a group
      // whose members all go, but not when only printing counts.
      isSomethingLeft |= !(flags & kPrinted) && IsCutFrame(childCopy);
    } else {
      const bool isLeft = Choose(child, childCopy, flags, gone);
      isSomethingLeft |= isLeft;
      // A group that ends up empty is listed by its caller as well, so the list can hold both a
      // group and its members.
      if (!isLeft) gone.push_back(&childCopy);
    }
  }
  return isSomethingLeft;
}

// The order is back to front. A clipping group is welded at once on its own, and none of its
// members gets into the outer list, so replacing them leaves the pointers collected here good.
void CollectMarked(Object& object, Objects& marked) {
  for (const auto& child : object.GetChildren())
    if (GetClipFrame(*child))
      WeldMarked(*child);
    else if (child->IsContainer())
      CollectMarked(*child, marked);
    else if (child->GetAppearance().weld && !IsClipFrame(*child))
      marked.push_back(child.get());
}

/// A union has the look of its topmost member.
bool HaveOneLook(const Object& first, const Object& second) {
  using Look = JOV_VektAppearance;
  const Look &a = first.GetAppearance(), &b = second.GetAppearance();
  // A picture that belongs to its shape doesn't go on in the next.
  if (a.fillType == FillType::kPattern && a.pattern && a.pattern->m_bTransformSync) return false;
  const auto isSame = [&](auto type, auto... details) {
    // Details count only where the type isn't 0: two shapes without a fill are alike even if one
    // still carries red and the other blue.
    return a.*type == b.*type && (int(a.*type) == 0 || ((a.*details == b.*details) && ...));
  };
  return isSame(&Look::fillType, &Look::fillColor, &Look::fillAlpha, &Look::gradient,
                &Look::pattern) &&
         isSame(&Look::strokeType, &Look::strokeColor, &Look::strokeAlpha, &Look::pen) &&
         (a.strokeType == StrokeType::kNone || IsSameLook(a.strokeWidth, b.strokeWidth));
}

/// In the place of the topmost, a union would hide what lies on the others.
bool HidesOthers(const Objects& members, const ObjectList& parts) {
  // The members must not be empty and must stand in the order of the parts. With parts A, B, C and
  // members A and C, B is compared with A alone: if their boxes touch, a union in the place of C
  // would cover B. Parts below A or above C don't matter.
  auto member = members.begin();
  const auto last = std::ranges::find(parts, members.back());
  for (auto part = std::ranges::find(parts, *member); part != last; ++part)
    if (*part == *member)
      ++member;
    else if (std::any_of(members.begin(), member, [part](const Object* below) {
               return below->GetOutputBounds().Touches((*part)->GetOutputBounds());
             }))
      return true;
  return false;
}

// A clipping group counts as one part, whatever it holds; a plain group counts only through its
// leaves, so an empty one adds nothing.
void AddPaintedParts(const Object& object, ObjectList& parts) {
  if (!object.IsContainer() || GetClipFrame(object)) return parts.push_back(&object);
  for (const auto& child : object.GetChildren()) AddPaintedParts(*child, parts);
}

}  // namespace

// With the title "Card" and the page "Inside" a document of two pages gives "Card - Inside", one
// of a single page just "Card".
JOV_String NamePage(const JOV_VektData& document) {
  const std::string& title = document.GetTitle().Std();
  if (document.GetPageCount() < 2) return title;
  return title + " - " + document.GetCurrentPage()->GetName().Std();
}

bool IsPrinted(const Object& leaf) {
  const LineType line = leaf.GetAppearance().GetLineType();
  return line.isPrinted && !IsFold(line.work) && !IsWeedingLine(leaf);
}

// An empty or wholly hidden container gives false, as nothing in it is cut. A frame line can count
// as cut, but not as printed.
bool IsOnlyCut(const Object& parent) {
  bool isCut = false, isPrinted = false;
  VisitSeen(parent, kCollectVisible | kWithPictures | kWithCutFrames, [&](const auto& seen) {
    isCut |= seen.leaf.CanBeCut();
    isPrinted |= !seen.isFrameLine && IsPrinted(seen.leaf);
  });
  return isCut && !isPrinted;
}

// The result is a new folder that the caller owns. It is there even when nothing was chosen, and
// then has no children.
ObjectPointer MakeOutputTree(const Object& parent, unsigned flags) {
  ObjectPointer tree = std::make_unique<JOV_VektObjectGroupFolder>();
  Objects gone;
  for (const auto& child : parent.GetChildren()) {
    Object* copy = tree->AddChild(child->Clone());
    if (!Choose(*child, *copy, flags, gone)) gone.push_back(copy);
  }
  Object::RemoveFromParents(gone);
  return tree;
}

void WeldMarked(Object& tree) {
  Objects marked;
  CollectMarked(tree, marked);
  if (marked.empty()) return;
  JOV_VektCutJobObjects output;
  output.AddObjects(marked);
  output.SetUp(
      {.bFitCurves = true, .bClipToArea = false, .bDashes = false, .shareASheet = HaveOneLook});
  // Good only until the first replacement below, so the test for hidden parts has to be done for
  // all unions before any is put in place.
  const ObjectList parts = GetPaintedParts(tree);
  Objects welds = output.FilterObjects(0), gone;
  std::erase_if(welds, [&](Object* united) {
    // What is its own source was united with nothing and stays as it is.
    return united == output.GetSource(united) || HidesOthers(output.GetSources(united), parts);
  });
  for (Object* united : welds) {
    Object* place = output.GetSource(united);
    // The other members stay in the tree until every union has its place.
    std::ranges::copy_if(output.GetSources(united), std::back_inserter(gone),
                         [place](const Object* member) { return member != place; });
    // A text holds nothing but its letters.
    if (Object* text = place->GetParent(); text->IsTextGroup()) {
      // The letters move to the new group instead of being copied, so pointers to them stay good
      // and the parent asked for below is that group.
      ObjectPointer group = MakeHolder(*text, false);
      group->TakeChildrenOf(*text);
      text->GetParent()->ReplaceChild(text, std::move(group));
    }
    place->GetParent()->ReplaceChild(place, united->Clone());
  }
  Object::RemoveFromParents(gone);
}

// Starts below the tree itself, so a clipping group that is passed in is listed by its members and
// not as one part.
ObjectList GetPaintedParts(const Object& tree) {
  ObjectList parts;
  for (const auto& child : tree.GetChildren()) AddPaintedParts(*child, parts);
  return parts;
}
