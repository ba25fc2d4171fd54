#pragma once

#include <memory>
#include <vector>

class JOV_VektObject;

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
