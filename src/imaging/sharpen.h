#pragma once

class JOV_Image;

/// Brings out the edges of a picture, as one that was made smaller needs it. Pictures of 2 or 4
/// pixels in width or height stay as they are.
void SharpenImage(JOV_Image& image);
