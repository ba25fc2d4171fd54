#pragma once

#include <algorithm>

#include "document/objects/seen.h"
#include "document/operations/operation.h"

// What operations work on: the outlines in their sources, whole or as they are seen.

/// The sources, with each layer replaced by what is in it.
ObjectList CollectMembers(Sources sources);
/// The objects with an outline of their own, back to front. They are whole, whatever clips them.
ObjectList GetLeaves(Sources sources, unsigned flags = kCollectEditable);
ObjectList GetLeaves(const JOV_VektObject& source, unsigned flags = kCollectEditable);

/// Leaves for whoever takes their outlines, and what has been made to stand for some of them.
class SeenLeaves {
 public:
  /// What is seen of a leaf within an area.
  void Add(const JOV_VektObject& leaf, const ClipArea& area);

  auto begin() const { return m_vLeaves.begin(); }
  auto end() const { return m_vLeaves.end(); }
  size_t size() const { return m_vLeaves.size(); }
  bool empty() const { return m_vLeaves.empty(); }
  const JOV_VektObject* operator[](size_t index) const { return m_vLeaves[index]; }

 private:
  ObjectList m_vLeaves;
  ObjectChange::Objects m_vParts;
};
/// The same as they are seen within the clipping groups of the sources: without those that are
/// clipped away, and with the seen part in the place of one that crosses a clip's edge.
SeenLeaves GetSeenLeaves(Sources sources, unsigned flags = kCollectEditable);
SeenLeaves GetSeenLeaves(const JOV_VektObject& source, unsigned flags = kCollectEditable);
/// Around all that is seen or cut of the sources, pictures and stones included.
JOV_Rect<double> GetArtworkBounds(Sources sources);

/// A text, with its path if it has one: its letters can't be replaced one by one.
bool IsLettering(const JOV_VektObject& object);
JOV_Rect<double> ComputeBounds(Sources sources);

/// The paths that an object brings to an operation: its attachment's or else those that are seen.
/// Pierced holes are no outline, so the outline stands for them.
std::vector<const JOV_VektPath*> GetOperandPaths(const JOV_VektObject& leaf,
                                                 bool bWithAttachment = true);
/// Nothing of the leaf encloses an area.
bool IsOpenLine(const JOV_VektObject& leaf);
/// Of leaves that become one outline, the one whose look it gets: the first that is cut, or else
/// the first. In an import the others may only be printed, as a stroke that repeats a fill. An open
/// line, which may have none, gives its look to an area only if there is no other.
template <class Leaves>
const JOV_VektObject& ChooseLook(const Leaves& leaves) {
  return **std::ranges::min_element(leaves, {}, [](const JOV_VektObject* leaf) {
    return std::pair(!leaf->CanBeCut(), IsOpenLine(*leaf));
  });
}
/// One outline can't be cut here and drawn, scored, dashed, pierced or only printed there, nor have
/// one kind of pierced holes here and another there.
bool AreWorkedAlike(const JOV_VektObject& first, const JOV_VektObject& second);
/// One is an open line with a tool of its own: on a machine with several that may be for creasing.
bool IsFoldOf(const JOV_VektObject& first, const JOV_VektObject& second);
/// With one tool and material, too: outlines that are only put together are cut as the first is, so
/// a fold mustn't become part of the cut that it meets.
bool AreCutAlike(const JOV_VektObject& first, const JOV_VektObject& second);
