#pragma once

#include <span>

class JOV_VektObject;

/// Writers round the points of a fill and of its stroke in different coordinates.
inline constexpr double kRounding = 0.05;

/// Makes a shape that only repeats the outlines of others printed and not cut, or cutting by colour
/// would give it a sheet of its own. That is the stroke, since the fill tells the material; but the
/// fill where a clip takes more of it, and of what is drawn, since the stroke tells the pen.
void CutRepeatsOnce(std::span<JOV_VektObject* const> objects);

/// What is only printed because it repeats something that is cut gets the line type of that: when
/// the originals go, or when the repeats become other shapes. But not where something that stays is
/// cut along the same edge.
void CutInsteadOf(std::span<JOV_VektObject* const> originals,
                  std::span<JOV_VektObject* const> repeats,
                  std::span<JOV_VektObject* const> staying = {});
