#pragma once

#include <span>

class JOV_VektObject;

/// Makes what only repeats the outlines of the others printed and not cut, wherever it begins and
/// whichever way it runs. That is the stroke, since the fill tells the material; but the fill where
/// a clip takes more of it.
void CutRepeatsOnce(std::span<JOV_VektObject* const> fills,
                    std::span<JOV_VektObject* const> strokes, double tolerance);
