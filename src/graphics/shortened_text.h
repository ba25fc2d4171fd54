#pragma once

#include <string>

class JOV_GfxContext2d;

/// The text, or as many of its first characters as fit with an ellipsis, in the context's font.
std::string Shorten(JOV_GfxContext2d& context, const std::string& text, double room);
