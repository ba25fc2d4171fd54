#pragma once

#include "document/operations/operation.h"

class JOV_VektData;

// What of a page goes to a printer, a picture, a preview or a file. They draw, write or measure
// this tree and have no rules of their own.

enum OutputFlags : unsigned {
  kPrinted = 1,        // only what a printer gets
  kSelectionOnly = 2,  // what is selected itself or in something that is
};

/// For a print job or a file of the current page: of several pages each gets a name of its own.
JOV_String NamePage(const JOV_VektData& document);

/// False for lines that only a blade follows.
bool IsPrinted(const JOV_VektObject& leaf);
/// Nothing in a container goes to a printer, but something to the blade, as with a puzzle without a
/// photo. Its lines are all that there is to show.
bool IsOnlyCut(const JOV_VektObject& parent);

/// Copies of the children of a container, without all that is hidden, the lines that texts follow
/// and what isn't asked for. Of clipping groups and masks the members are chosen like all others.
ObjectPointer MakeOutputTree(const JOV_VektObject& parent, unsigned flags);

/// Unites the shapes of such a tree that are marked Weld and have one look, each time in the place
/// of the topmost, unless that would hide others. Those in a clipping group or mask stay in there.
void WeldMarked(JOV_VektObject& tree);

/// The leaves and clipping groups that it is painted of, back to front.
ObjectList GetPaintedParts(const JOV_VektObject& tree);
