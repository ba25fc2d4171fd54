#pragma once

#include <string_view>

class JOV_Image;

/// One of the program's pictures, this many device pixels large; `scale` of them make a logical
/// one. Empty in a program without windows.
JOV_Image RenderPicture(std::string_view name, long width, long height, double scale);

/// The window kit draws them, since their colours follow the windows'.
void SetPictureRenderer(decltype(&RenderPicture) renderer);
