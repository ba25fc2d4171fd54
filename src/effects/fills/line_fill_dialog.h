#pragma once

#include "document/attachments/settings.h"

class Workspace;

/// What the line fill window was last confirmed with.
JOV_VektLineFillSettings GetLastLineFill(const Workspace& workspace);
