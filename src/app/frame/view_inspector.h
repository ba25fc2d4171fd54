#pragma once

#include <memory>

class JOV_Dialog;

/// For developers, in the gallery: the views of any open window as a tree. A click on a row flashes
/// its view. The window is made, and not yet shown.
std::unique_ptr<JOV_Dialog> MakeViewInspector();
