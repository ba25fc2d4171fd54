#pragma once

#include "geometry/polygons.h"

/// The way that one outline takes when it slides once around another, or along its inside, and
/// touches it all the time: the corners of that way, as distances by which it is moved. Both
/// outlines may run in either direction and have dents, but don't cross themselves.
///
/// It is one way only. Room that can't be reached by sliding, as behind a neck, isn't found. Empty
/// when there is no room inside, or when the way doesn't come back to its start.
Polygon OrbitNfp(Polygon fixed, Polygon moving, bool bInside);
