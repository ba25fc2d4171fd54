#pragma once

#include <vector>

class JOV_VektObject;

// These work on the objects where they are in their tree, and change neither the picture nor the
// stacking among them.

/// The group takes the place of the topmost object. Groups and layers that become empty go. Null
/// without objects.
JOV_VektObject* GroupObjects(std::vector<JOV_VektObject*> objects);

/// Plain groups and texts; a group that clips has to be released first.
bool CanUngroup(const JOV_VektObject& object);
/// Dissolves groups, splits texts in lines into a layer of letters and turns arched ones into
/// shapes. Answers what stands in the objects' places then.
std::vector<JOV_VektObject*> UngroupObjects(const std::vector<JOV_VektObject*>& objects);

/// Makes a group a layer, in which each object is picked by itself.
JOV_VektObject* ReplaceByLayer(JOV_VektObject& group);
