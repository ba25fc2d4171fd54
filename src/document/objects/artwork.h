#pragma once

#include "document/objects/object.h"

// What of a tree is artwork. Some objects only serve others: the frame of a clipping group or mask
// says where its siblings are seen, the line of a text on a path where the letters stand. Neither
// is seen, picked by its look, measured, or taken for a shape by an operation. A text's line is
// never cut; a frame is cut if its line type says so, and the workspace shows that line.
//
// What the frames leave of the artwork is told by seen.h. Whoever walks a tree asks these two and
// keeps no rule of their own.

/// The topmost child of a clipping group or mask, a shape or a group of them; else null.
const JOV_VektObject* GetClipFrame(const JOV_VektObject& group);
bool IsClipFrame(const JOV_VektObject& object);
/// Some of a frame has a line type that is cut, as one has that the user made.
bool IsCutFrame(const JOV_VektObject& frame);
/// The object is a frame or lies in one.
bool IsInClipFrame(const JOV_VektObject& object);
/// A frame or a text's line. What lies in it serves too.
bool OnlyServes(const JOV_VektObject& object);

/// The leaves for whose look and line type a container speaks: all but those of a frame that isn't
/// cut, which would else come to be cut with the design, or change what a mask lets through.
template <class Object, class Visit>
void VisitLooks(Object& object, Visit&& visit) {
  if (!object.IsContainer()) visit(object);
  for (const auto& child : object.GetChildren())
    if (!IsClipFrame(*child) || IsCutFrame(*child)) VisitLooks<Object>(*child, visit);
}

/// Among other objects pictures have a say in no more of a look than its opacity.
bool HoldsOnlyPictures(const JOV_VektObject& object);

// The node tool and the layers panel can pick an object that is only a part of another. Whatever
// copies, deletes, gathers or restacks objects, or puts one beside another, takes the whole.

/// The text of a letter, the pair of a text on a path or of its line, the clipping group of a
/// frame. Else the object itself.
const JOV_VektObject& GetWhole(const JOV_VektObject& object);
JOV_VektObject& GetWhole(JOV_VektObject& object);
/// In the order given; each once, and none that lies in another.
std::vector<JOV_VektObject*> GetWholes(std::vector<JOV_VektObject*> objects);

/// A group or layer that has nothing left in it, or no more than its frame.
bool IsEmptied(const JOV_VektObject& container);
/// Takes objects out of wherever they are, none of which lies in another, and deletes the groups
/// and layers that this empties.
std::vector<std::unique_ptr<JOV_VektObject>> TakeOut(const std::vector<JOV_VektObject*>& objects);
