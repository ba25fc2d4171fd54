#pragma once

#include "document/objects/object.h"

// What of a tree is artwork. Some objects only serve others: the frame of a clipping group or mask
// says where its siblings are seen, the line of a text on a path where the letters stand. Neither
// is seen, picked by its look, measured, or taken for a shape by an operation. A text's line is
// never cut; a frame is cut if its line type says so.
//
// What a frame leaves of the artwork is told by clip_area.h. Whoever walks a tree asks these two
// and keeps no rule of their own.

/// The topmost child of a clipping group or mask, a shape or a group of them; else null.
const JOV_VektObject* GetClipFrame(const JOV_VektObject& group);
bool IsClipFrame(const JOV_VektObject& object);
/// Some of a frame has a line type that is cut, as one has that the user made.
bool IsCutFrame(const JOV_VektObject& frame);
/// The object is a frame or lies in one.
bool IsInClipFrame(const JOV_VektObject& object);
/// A frame or a text's line. What lies in it serves too.
bool OnlyServes(const JOV_VektObject& object);

/// Calls `visit` with the leaves that are artwork, pictures among them, hidden and locked ones too.
/// Whoever names an object means it, even one that serves.
template <class Object, class Visit>
void VisitArtwork(Object& object, Visit&& visit) {
  if (!object.IsContainer()) visit(object);
  for (const auto& child : object.GetChildren())
    if (!OnlyServes(*child)) VisitArtwork<Object>(*child, visit);
}

/// The leaves for whose look and line type a container speaks: all but those of a frame that isn't
/// cut, which would else come to be cut with the design, or change what a mask lets through.
template <class Object, class Visit>
void VisitLooks(Object& object, Visit&& visit) {
  if (!object.IsContainer()) visit(object);
  for (const auto& child : object.GetChildren())
    if (!IsClipFrame(*child) || IsCutFrame(*child)) VisitLooks<Object>(*child, visit);
}

/// A mask hides outlines that are cut. A blade can't follow it, so they are cut whole.
bool HasMaskedOutlines(const JOV_VektObject& tree);
