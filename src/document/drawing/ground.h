#pragma once

#include <cstdint>
#include <span>

class JOV_VektObject;

/// What pictures of artwork lie on in windows and lists: white, or a light grey where all of the
/// artwork is nearly white. `drawFlags` is what it is drawn with.
uint32_t GetGround(std::span<const JOV_VektObject* const> artwork, unsigned drawFlags = 0);
