#pragma once

#include "geometry/matrix.h"

class JOV_VektData;

/// From the page to the sheet that a printer prints it on, in document units. The sheet lies in the
/// top left corner of a vertical mat, and turns with the mat.
Matrix3x3 GetPageToSheet(const JOV_VektData& document);
