#pragma once

#include "document/objects/object.h"

/// What attachment, dashes and preferences leave of a look: how an object is painted on paper, in
/// pictures and in files. Only the canvas shows more.
struct Painting {
  FillType fill;        // stones have a colour
  JOV_Color fillColor;  // that of the line for stones along one without a fill
  bool isStroked;       // with the object's stroke, or lines without one
  JOV_Color strokeColor;
  bool isLines;  // dashes, a line fill, holes or a single-line letter: no area
  bool fillsOpenPaths;
  const JOV_VektStrokeDash* dash;

  bool Fills(const JOV_VektPath& path) const {
    return fill != FillType::kNone && (fillsOpenPaths || path.IsClosed());
  }
};

/// Without its attachment, the object's own outline is painted.
Painting GetPainting(const JOV_VektObject& leaf, bool bAttachment = true);
/// The one by which a leaf is sorted for jobs by colour: that of its stroke or of its fill. None
/// where that is a pattern or a gradient, or there is neither.
std::optional<JOV_Color> GetCutColor(const JOV_VektObject& leaf, bool bStrokeColors);
/// The one by which a leaf is drawn: that of its own pen, or else of its stroke, or without one of
/// its fill.
JOV_Color GetPenColor(const JOV_VektObject& leaf);
/// Whether the object is hit inside its outline. Nothing is painted there between dashes or holes,
/// whatever fill is chosen.
bool HasSeenArea(const JOV_VektObject& leaf);
/// Stones and holes are no lines, which could be dashed.
const JOV_VektStrokeDash* GetLineDash(const JOV_VektObject& leaf);
