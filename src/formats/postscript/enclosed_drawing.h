#pragma once

#include <string>
#include <string_view>

// What is cut unseen, or seen and not cut, PostScript has no words for. So the files that we write
// hold the drawing once more, as SVG, in comments that every other program passes over.

void EncloseDrawing(std::string& program, std::string_view svg);
/// The SVG, which may be packed. Empty for a file without one, or in which anything has been
/// changed since: then the program tells what is drawn.
std::string FindEnclosedDrawing(std::string_view program);
