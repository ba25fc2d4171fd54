#pragma once

struct JOV_VektAppearance;
class JOV_VektPathList;

/// Fills an empty list with the outline that stands in an object's place for the shadow styles: it
/// runs at the shadow's size around the area of the closed paths and around the lines of the open
/// ones. A negative size lies inside.
void MakeShadow(const JOV_VektPathList& outline, const JOV_VektAppearance& look,
                JOV_VektPathList& shadow);
