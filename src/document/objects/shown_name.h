#pragma once

#include <string>

class JOV_VektObject;

/// The name of weeding lines. Projects hold it, and copies add a number.
inline constexpr char kWeedingName[] = "<Weeding>";
bool IsWeeding(const JOV_VektObject& object);
/// With a fill, the user has made a panel of them.
bool IsWeedingLine(const JOV_VektObject& object);
/// A weld with it would swallow the artwork. Without a frame, weeding lines end at what they are
/// welded with.
bool IsWeedingFrame(const JOV_VektObject& object);

/// What the user calls an object: its name or, where it has only one that the program has given it,
/// its text, its picture's file or its kind.
std::string GetShownName(const JOV_VektObject& object);
