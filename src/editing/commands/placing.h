#pragma once

#include <functional>

#include "foundation/point.h"

class JOV_VektData;
class JOV_VektObject;
class JOV_VektPage;
class JOV_VektPicture;
class Workspace;

// Where files and pictures go that come onto the page. Inches.

/// Where the user is looking, but no further in than lets a design of this size be cut.
JOV_Point<double> FindPlace(Workspace& workspace, JOV_Point<double> size);

/// Where a file goes that is to lie at `place`: it would hide its earlier version, and both would
/// be cut.
JOV_Point<double> StepAside(const JOV_VektPage& page, JOV_Point<double> place,
                            const std::function<bool(const JOV_VektObject&)>& isVersion);

/// What makes a picture fit onto the mat that is larger only because nobody has said its size:
/// cameras write 72 dots per inch, or none, and programs 96 as the desktop does. 1 for any other.
double GetScaleToFit(const JOV_VektPicture& picture, const JOV_VektData& document);
