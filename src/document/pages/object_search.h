#pragma once

#include "foundation/point.h"
#include "foundation/rect.h"

class JOV_VektObject;
class JOV_VektPath;
class JOV_VektSelection;

// Finds the objects of a page under a point, along a line or in an area, all in inches:
//
//     page.ClearSelection();
//     SelectInRect(page.GetRoot(), &page.GetSelection(), band, kSearchTouched);
//
// The searches go from the top down, enter layers, take groups as a whole and pass over what is
// hidden or locked. What they find is added to the selection, if one is given.

enum ObjectSearchFlags : unsigned {
  kSearchOutline = 0x4,     // at a point: the outline or a filled area, not just the box
  kSearchToggle = 0x8,      // at a point: what is selected already is deselected
  kSearchFill = 0x20,       // with kSearchOutline: areas without a fill too
  kSearchTouched = 0x100,   // in an area: also what lies there only in part
  kSearchNoImages = 0x200,  // in an area or along a line
};

/// Null when nothing is there.
JOV_VektObject* FindTopmostAt(JOV_VektObject& root, JOV_VektSelection* selection,
                              JOV_Point<double> point, double tolerance, unsigned flags = 0);
/// The topmost with any outline within reach.
JOV_VektObject* FindOutlineNear(JOV_VektObject& root, JOV_Point<double> point, double reach);

/// Letters less than `height` high are hard to hit by their strokes. This answers one of the object
/// whose box the point lies in or close beside, where the text is, or null.
const JOV_VektObject* FindSmallLetterAt(const JOV_VektObject& object, JOV_Point<double> point,
                                        double height);
/// Lettering with such a letter, if it lies over what was `found` at the point; else that. But
/// other lettering stays found, and so does what is plainly meant between the strokes: what is
/// smaller than the letter, as a heart in an "O", or thin, as a line under the text.
JOV_VektObject* FindLetteringAt(JOV_VektObject& root, JOV_Point<double> point, double height,
                                JOV_VektObject* found);

// These answer how many they found.

/// By the outlines, and by the boxes.
int SelectInRect(JOV_VektObject& root, JOV_VektSelection* selection, const JOV_Rect<double>& rect,
                 unsigned flags = 0);
int SelectInBox(JOV_VektObject& root, JOV_VektSelection* selection, const JOV_Rect<double>& rect,
                unsigned flags = 0);
/// By the outlines, in a closed path in document units.
int SelectInLasso(JOV_VektObject& root, JOV_VektSelection* selection, const JOV_VektPath& lasso,
                  unsigned flags = 0);
/// The objects whose boxes the line meets.
int SelectAlongLine(JOV_VektObject& root, JOV_VektSelection* selection, JOV_Point<double> from,
                    JOV_Point<double> to, unsigned flags = 0);
