#pragma once

#include <string>

class JOV_VektObject;

/// What the user calls an object: its name or, where it has only one that the program has given it,
/// its text, its picture's file or its kind.
std::string GetShownName(JOV_VektObject& object);
