#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "document/operations/operation.h"

class ClipArea;

// What operations share: finding the outlines in their sources, and putting results in their place.

/// Refusals that several operations have.
enum OperationTexts {
  kRefusalBadNumbers = 102000,
  kRefusalNothingLeft = 102003,
  kRefusalTooManyCopies = 102009,
};

using ObjectList = std::vector<const JOV_VektObject*>;
using ObjectPointer = std::unique_ptr<JOV_VektObject>;

enum CollectFlags : unsigned {
  kCollectAll = 0,
  kCollectVisible = 1,
  kCollectUnlocked = 2,
  kCollectEditable = 3,
  kWithPictures = 4,   // which count by their edges; for GetSeenLeaves, as is the next
  kWithCutFrames = 8,  // the frames of clipping groups that are cut themselves
};

/// The sources, with each layer replaced by what is in it.
ObjectList CollectMembers(Sources sources);
/// The objects with an outline of their own, back to front and each once. Pictures and what only
/// serves (document/objects/artwork.h) are none. They are whole, whatever clips them.
ObjectList GetLeaves(Sources sources, unsigned flags = kCollectEditable);
ObjectList GetLeaves(const JOV_VektObject& source, unsigned flags = kCollectEditable);

/// Leaves for whoever takes their outlines, and what has been made to stand for some of them.
class SeenLeaves {
 public:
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
/// A copy that looks and cuts the same, and in which only pictures are still clipped. A frame that
/// is cut becomes a plain line, where the artwork doesn't cut its edge already. Null for nothing.
ObjectPointer CopyAsSeen(const JOV_VektObject& object);
/// A clipping group of the object within a frame that isn't cut.
ObjectPointer PutIntoFrame(ObjectPointer object, const std::vector<JOV_VektPath>& frame);

/// A text, with its path if it has one: its letters can't be replaced one by one.
bool IsLettering(const JOV_VektObject& object);
JOV_Rect<double> ComputeBounds(Sources sources);

/// The paths that an object brings to an operation: its attachment's or else those that are seen.
/// Pierced holes are no outline, so the outline stands for them.
std::vector<const JOV_VektPath*> GetOperandPaths(const JOV_VektObject& leaf,
                                                 bool bWithAttachment = true);
/// Of leaves that become one outline, the one whose look it gets: the first that is cut, or else
/// the first. In an import the others may only be printed, as a stroke that repeats a fill.
template <class Leaves>
const JOV_VektObject& ChooseLook(const Leaves& leaves) {
  const auto cut = std::ranges::find_if(leaves, &JOV_VektObject::CanBeCut);
  return cut != leaves.end() ? **cut : *leaves[0];
}
/// Both or neither, and with the same holes: only then can their outlines become one shape's.
bool ArePiercedAlike(const JOV_VektObject& first, const JOV_VektObject& second);

// What a leaf carries outlives its outline: line type, tool, material, pen, dashes, Weld, fill and
// library ids go to every shape that is made of it by one of these. Its style is in the paths that
// are seen, and so is an attachment in the operand paths.

/// Without paths, waiting for some that are made of the operand paths. It is pierced if the object
/// is.
ObjectPointer MakeShapeLike(const JOV_VektObject& source, bool bWithName = true);
/// The same with the operand paths.
ObjectPointer MakePlainCopy(const JOV_VektObject& leaf);
/// The object itself, with its id and attachment, but waiting for a new outline. Its style is gone:
/// it is in the paths that are seen, from which that outline is made.
ObjectPointer MakeReworked(const JOV_VektObject& leaf);
/// For what has been cut out of a leaf: the pattern of its fill stays where it was on the page.
void KeepPattern(JOV_VektObject& part, const JOV_VektObject& leaf);
/// A letter as a shape that stands alone and is cut as the letter was, with its attachment.
ObjectPointer MakeLoneLetter(const JOV_VektObject& glyph);
/// An empty layer or group, named and hidden or locked as an object is.
ObjectPointer MakeHolder(const JOV_VektObject& source, bool bFolder);

/// Nothing for "leave it alone", null for "delete it".
using Rewritten = std::optional<ObjectPointer>;
using Rewrite = std::function<Rewritten(const JOV_VektObject& leaf)>;
enum class Clipped {
  kAsSeen,     // a clipping group of which a leaf is replaced becomes a plain group of what is seen
  kAsAreas,    // the same, but a frame that is cut stays a whole frame, and is replaced too
  kInPlace,    // whole leaves are replaced within the clip: for what moves no outline
  kLeftAlone,  // clipping groups and masks aren't entered
};
/// Replaces the editable leaves one by one. A text of which a letter is replaced becomes a group of
/// shapes. What `rewrite` gets may be a copy, with the leaf's id, that doesn't outlast the call.
ObjectChange RewriteLeaves(Sources sources, const Rewrite& rewrite, const Cancel& cancel = {},
                           bool bTextAsFolder = false, Clipped clipped = Clipped::kAsSeen);

/// Deletes the editable leaves of all sources; the result stands where those of one source did.
/// Frames that were cut stay beside it, as in CopyAsSeen.
ObjectChange ReplaceLeaves(Sources sources, const JOV_VektObject& anchor, ObjectPointer result);
