#pragma once

#include "document/operations/sources.h"

/// For each source on a page, how much that is seen now would be hidden if all of them became one
/// object in its place, in pixels of a small picture. Infinite for one without an outline.
/// What the flags leave out of the sources counts as something else. Without the strokes of filled
/// shapes those that only lie edge to edge hide nothing.
std::vector<double> CountHidden(Sources sources, unsigned flags = kCollectEditable,
                                bool bWithStrokes = true);

/// The source in whose place the least would be hidden: the wanted one if no other is better.
const JOV_VektObject& FindCommonPlace(Sources sources, const JOV_VektObject& wanted);
