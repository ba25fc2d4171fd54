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
};

/// Neither the object nor what is in it counts: hidden or locked, a picture, or what only serves
/// (document/objects/artwork.h). A clip's frame is meant when it is named itself, so walks pass
/// over it as a child.
bool IsLeftOut(const JOV_VektObject& object, unsigned flags = kCollectEditable);

/// The clips around a leaf. Many walks never ask for their area, so it is worked out then.
class ClipsAround {
 public:
  ClipsAround(const ClipArea& area) : m_Area(area) {}
  ClipsAround(const ClipsAround& outer, const JOV_VektObject& container, bool bWithHidden)
      : m_pOuter(&outer),
        m_pContainer(&container),
        m_bWithHidden(bWithHidden),
        m_bMasked(outer.m_bMasked || container.GetClipType() == JOV_VektObject::kClipMask) {}

  const ClipArea& GetArea() const {
    if (!m_Area) m_Area = m_pOuter->GetArea().Within(*m_pContainer, m_bWithHidden);
    return *m_Area;
  }
  bool IsMasked() const { return m_bMasked; }

 private:
  const ClipsAround* m_pOuter = nullptr;
  const JOV_VektObject* m_pContainer = nullptr;
  bool m_bWithHidden = false;
  bool m_bMasked = false;
  mutable std::optional<ClipArea> m_Area;
};

/// It and the clips last as long as the call that gets them.
template <class Object>
struct SeenLeaf {
  Object& leaf;
  const ClipsAround& clips;
  bool isFrameLine;  // it only serves, and is cut all the same
};

/// Masks nothing but pictures.
bool IsPictureMask(const JOV_VektObject& group);

template <class Object, class Visit>
void WalkSeen(Object& object, unsigned flags, Visit& visit, const ClipsAround& clips,
              bool isFrameLine) {
  if (IsLeftOut(object, flags)) return;
  if (!object.IsContainer()) {
    if (!isFrameLine || IsCutFrame(object)) visit(SeenLeaf<Object>{object, clips, isFrameLine});
    return;
  }
  const JOV_VektObject* frame = GetClipFrame(object);
  const bool isForPictures = (flags & kMasksForPictures) && frame && IsPictureMask(object);
  const ClipsAround inner(clips, object, !(flags & kCollectVisible));
  for (const auto& child : object.GetChildren())
    if (child.get() != frame) {
      if (!isForPictures) WalkSeen<Object>(*child, flags, visit, inner, isFrameLine);
    } else if (isForPictures || (flags & kWithCutFrames)) {
      WalkSeen<Object>(*child, flags, visit, clips, isFrameLine || !isForPictures);
    }
}

/// Calls `visit` with the leaves from back to front, whole, with what `area` and the groups in the
/// tree leave of each.
template <class Tree, class Visit>
void VisitSeen(Tree& tree, unsigned flags, Visit&& visit, const ClipArea& area = {}) {
  using Object = std::conditional_t<std::is_const_v<Tree>, const JOV_VektObject, JOV_VektObject>;
  WalkSeen<Object>(tree, flags, visit, area, false);
}

/// A mask hides outlines that are cut. A blade can't follow it, so they are cut whole.
bool HasMaskedOutlines(const JOV_VektObject& tree);

/// The room that objects take on the material, in inches: their box, and the frames in them that
/// are cut, which may reach beyond what is seen. Whatever fits, aligns or spaces objects goes by
/// it. All zeros for nothing.
JOV_Rect<double> GetRoom(const JOV_VektObject& object);
JOV_Rect<double> GetRoom(const std::vector<JOV_VektObject*>& objects);
