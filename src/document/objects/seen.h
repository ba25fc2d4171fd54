#pragma once

#include "document/objects/clip_area.h"

// What is seen of a tree. Boxes, counts, operations, searches and cuts all walk it by VisitSeen.

enum CollectFlags : unsigned {
  kCollectAll = 0,
  kCollectVisible = 1,
  kCollectUnlocked = 2,
  kCollectEditable = 3,
  kWithPictures = 4,       // which count by their edges
  kWithCutFrames = 8,      // the frames of clips that are cut themselves
  kMasksForPictures = 16,  // a mask stands for pictures, for no blade has to follow it
  kFramesForPaint = 32,    // a frame that is cut stands for what is only printed in it
};

/// Neither the object nor what is in it counts: hidden or locked, a picture, or what only serves
/// (document/objects/artwork.h). A clip's frame is meant when it is named itself, so walks pass
/// over it as a child.
bool IsLeftOut(const JOV_VektObject& object, unsigned flags = kCollectEditable);

/// The area is what the clips around a leaf let be seen of it.
template <class Object>
struct SeenLeaf {
  Object& leaf;
  const ClipArea& area;
  bool isFrameLine;  // it only serves, and is cut all the same
};

/// Whether the flags say that a group's frame counts in the place of its artwork.
bool IsFrameMeant(const JOV_VektObject& group, unsigned flags);

template <class Object, class Visit>
void WalkSeen(Object& object, unsigned flags, Visit& visit, const ClipArea& area,
              bool isFrameLine) {
  if (IsLeftOut(object, flags)) return;
  if (!object.IsContainer()) {
    if (!isFrameLine || IsCutFrame(object)) visit(SeenLeaf<Object>{object, area, isFrameLine});
    return;
  }
  const JOV_VektObject* frame = GetClipFrame(object);
  const bool isFrameMeant = frame && IsFrameMeant(object, flags);
  const ClipArea inner = area.Within(object, !(flags & kCollectVisible));
  for (const auto& child : object.GetChildren())
    if (child.get() != frame) {
      if (!isFrameMeant) WalkSeen<Object>(*child, flags, visit, inner, isFrameLine);
    } else if (isFrameMeant || (flags & kWithCutFrames)) {
      WalkSeen<Object>(*child, flags, visit, area, isFrameLine || !isFrameMeant);
    }
}

/// Calls `visit` with the leaves from back to front, whole, with what `area` and the groups in the
/// tree leave of each.
template <class Tree, class Visit>
void VisitSeen(Tree& tree, unsigned flags, Visit&& visit, const ClipArea& area = {}) {
  using Object = std::conditional_t<std::is_const_v<Tree>, const JOV_VektObject, JOV_VektObject>;
  WalkSeen<Object>(tree, flags, visit, area, false);
}

/// Lies in a mask.
bool IsMasked(const JOV_VektObject& object);
/// A mask hides outlines that are cut. A blade can't follow it, so they are cut whole.
bool HasMaskedOutlines(const JOV_VektObject& tree);

/// The room that objects take on the material, in inches: their box, and what is cut of them, as
/// stones on the outline or a frame, which may reach beyond it. Whatever fits, aligns or spaces
/// objects goes by it. All zeros for nothing.
JOV_Rect<double> GetRoom(const JOV_VektObject& object);
JOV_Rect<double> GetRoom(const std::vector<JOV_VektObject*>& objects);
