#pragma once

#include <vector>

#include "foundation/rect.h"

class JOV_GfxContext2d;
class JOV_VektObject;

// Small pictures of objects for lists: centred in a rectangle of the context and as large as it has
// room for. The context is afterwards as it was.

/// A drawing from a file, as one of many. Its hairlines are seen, but where they lie close they
/// don't run into one black spot. False when it takes too long.
bool DrawFileInRect(const JOV_VektObject& drawing, JOV_GfxContext2d& context,
                    const JOV_Rect<double>& rect);

/// Within a margin, on a ground that shows them.
void DrawObjectsInRect(const std::vector<JOV_VektObject*>& objects, JOV_GfxContext2d& context,
                       const JOV_Rect<double>& rect);
/// What is seen of them through a tile, which is in document units.
void DrawTileInRect(const std::vector<JOV_VektObject*>& objects, const JOV_Rect<double>& tile,
                    JOV_GfxContext2d& context, const JOV_Rect<double>& rect, double margin = 2.5);
