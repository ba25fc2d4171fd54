#pragma once

#include <cstddef>

#include "document/attachments/settings.h"
#include "geometry/polygons.h"

class JOV_GfxContext2d;
class JOV_VektObject;
class JOV_VektPathList;

/// No attachment has more stones, holes, lines or cells than this.
inline constexpr size_t kMostAttachmentPieces = 250'000;

// These add an attachment's paths for the outline of an object, which they only read. False when
// there would be too many pieces. What they make doesn't depend on where the object lies.
bool BuildAttachment(const JOV_VektObject& object, const JOV_VektRhinestoneSettings& settings,
                     JOV_VektPathList& paths);
bool BuildAttachment(const JOV_VektObject& object, const JOV_VektLatticeSettings& settings,
                     JOV_VektPathList& paths);
bool BuildAttachment(const JOV_VektObject& object, const JOV_VektLineFillSettings& settings,
                     JOV_VektPathList& paths);
bool BuildAttachment(const JOV_VektObject& object, const JOV_VektPierceData& settings,
                     JOV_VektPathList& paths);
bool BuildAttachment(const JOV_VektObject& object, const JOV_VektAttachment& attachment,
                     JOV_VektPathList& paths);

/// 0 when an object and all below it can carry the attachment, else the id of a text that tells the
/// user why not.
int CheckAttachment(const JOV_VektObject& object, const JOV_VektAttachment& attachment);

/// One family of a lattice's bars for a box in document units, before it is centred and clipped.
/// None when the settings have no such bars.
Polygons BuildLatticeBars(const JOV_VektLatticeSettings& settings, bool bVertical,
                          const JOV_Rect<double>& box);
