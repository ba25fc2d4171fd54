#pragma once

#include "foundation/rect.h"

class JOV_Dialog;

/// Where it was, if a screen is still there; else, and for an empty rectangle, in the middle and as
/// large as is pleasant.
void PlaceWindow(JOV_Dialog& window, const JOV_Rect<long>& place, bool maximized);
/// The place is the one that it has when it isn't maximised.
void GetWindowPlace(const JOV_Dialog& window, JOV_Rect<long>& place, bool& maximized);
