#pragma once

#include <span>

class JOV_VektObject;

/// Writers round the points of a fill and of its stroke in different coordinates.
inline constexpr double kRounding = 0.05;

/// Makes what only repeats the outlines of the others printed and not cut, wherever it begins and
/// whichever way it runs. That is the stroke, since the fill tells the material; but the fill where
/// a clip takes more of it.
void CutRepeatsOnce(std::span<JOV_VektObject* const> fills,
                    std::span<JOV_VektObject* const> strokes);

/// The same for objects that have all been given one line type, as an import may have left them. Of
/// what is drawn the stroke stays, since it tells the pen.
void CutRepeatsOnce(std::span<JOV_VektObject* const> objects);
