#pragma once

#include <functional>

namespace platform {

/// Has `start` connect Qt to the desktop. On GNOME's Wayland that goes through XWayland, unless it
/// would be blurred there or the user has chosen: natively, Qt 6.4 opens every question in the
/// screen's corner, and a click beside one leaves no window with the keys.
void StartOnDesktop(const std::function<void()>& start);

}  // namespace platform
