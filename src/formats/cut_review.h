#pragma once

#include <vector>

#include "foundation/rect.h"

class JOV_VektObject;

/// Makes artwork that was painted for the eye fit for a blade, and answers what is to be noted
/// (ImportNotes). Each of the pages is a rectangle that a viewer shows as such; our own files,
/// which say what is cut, have none.
///
/// - The strokes that a letter is built of are cut as the one outline that is seen.
/// - A line there and back within a filled shape, which isn't seen, isn't cut either.
/// - A stroke that only repeats filled outlines is cut once, wherever it stands.
/// - The unpainted edge of a page or of artboards goes, and a white page behind all is only
///   printed. Where that reaches a little beyond its page, it gets the page's size.
/// - What has an opacity of one percent, to catch the pointer, goes too.
/// - Noted are cuts that can't be seen, thick lines, which are cut along their middle, and thin
///   bars in place of lines, which the blade goes around.
unsigned ReviewCuts(JOV_VektObject& artwork, const std::vector<JOV_Rect<double>>& pages);

/// Too thick to be taken for the line that the blade makes.
bool IsThickCut(const JOV_VektObject* stroke);
