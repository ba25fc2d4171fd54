#pragma once

#include <vector>

#include "document/text/glyph.h"

// How a gradient goes along with the letters that it fills while these are laid out anew.

/// Some letters that share a gradient. The box is around them as they would stand if nothing had
/// been done to the text since that was laid across it, so that a turned text is measured along its
/// lines.
struct LetterGradient {
  JOV_VektGradient gradient;
  std::vector<JOV_VektObjectGlyph*> letters;
  JOV_Rect<double> box;
};
using LetterGradients = std::vector<LetterGradient>;

/// Those of a text as it stands; letters that have no place yet are left out.
LetterGradients FindGradients(const std::vector<JOV_VektObjectGlyph*>& glyphs);

/// Lets each follow from where its letters were `before`. While one types it keeps spanning them,
/// and stays where it is once it was dragged elsewhere.
void FollowLetters(const LetterGradients& before, const std::vector<JOV_VektObjectGlyph*>& glyphs,
                   bool bTyped = false);
