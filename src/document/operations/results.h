#pragma once

#include <optional>

#include "document/operations/operation.h"

class ClipArea;

// What operations put in the place of their sources.

// What a leaf carries outlives its outline: line type, tool, material, pen, dashes, Weld, fill and
// library ids go to every shape that is made of it by one of these. Its style is in the paths that
// are seen, and so is an attachment in the operand paths.

/// Without paths, waiting for some that are made of the operand paths. It is pierced if the object
/// is.
ObjectPointer MakeShapeLike(const JOV_VektObject& source, bool bWithName = true);
/// The same with the operand paths.
ObjectPointer MakePlainCopy(const JOV_VektObject& leaf);
/// Waiting for some that are made of the output paths, where pierced holes are among them.
ObjectPointer MakeOutputLike(const JOV_VektObject& leaf);
/// The object itself, with its id and attachment, but waiting for a new outline. Its style is gone:
/// it is in the paths that are seen, from which that outline is made.
ObjectPointer MakeReworked(const JOV_VektObject& leaf);
/// With stones or hatches, which are laid anew, a part gets the look that they hide.
void KeepAttachment(JOV_VektObject& part, const JOV_VektObject& leaf);
/// For what has been cut out of a leaf: the pattern of its fill stays where it was on the page.
void KeepPattern(JOV_VektObject& part, const JOV_VektObject& leaf);
/// What is seen of a leaf within an area. Nothing when that is all of it, null when it is none. The
/// part has the leaf's id and is made of its outline, or else it is new, of the output paths.
std::optional<ObjectPointer> MakeSeenPart(const JOV_VektObject& leaf, const ClipArea& area,
                                          bool bOutput = false);
/// A letter as a shape that stands alone and is cut as the letter was, with its attachment.
ObjectPointer MakeLoneLetter(const JOV_VektObject& glyph);
/// An empty layer or group, named and hidden or locked as an object is.
ObjectPointer MakeHolder(const JOV_VektObject& source, bool bFolder);

/// A copy that looks and cuts the same, and in which only pictures are still clipped. A frame that
/// is cut becomes a plain line, where the artwork doesn't cut its edge already. Null for nothing.
/// What is left of a shape would get its stones, or the lines that fill it, laid anew; as output it
/// has those that are seen.
ObjectPointer CopyAsSeen(const JOV_VektObject& object, bool bOutput = false);
/// A clipping group of the object within a frame that isn't cut.
ObjectPointer PutIntoFrame(ObjectPointer object, const std::vector<JOV_VektPath>& frame);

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
                           Clipped clipped = Clipped::kAsSeen, bool bTextAsFolder = false);

/// Deletes the editable leaves of all sources; the result stands where those of one source did.
/// Frames that were cut stay beside it as lines, as in CopyAsSeen, or what `trim` leaves of them.
using TrimLine = std::function<void(const JOV_VektObject& source, JOV_VektObject& line)>;
ObjectChange ReplaceLeaves(Sources sources, const JOV_VektObject& anchor, ObjectPointer result,
                           const TrimLine& trim = {});
