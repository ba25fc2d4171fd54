#pragma once

#include "workspace/subscription.h"

class JOV_Dialog;
class Workspace;

/// Floating windows step aside for a preview and for the welcome screen. It changes with kTool and
/// kDocuments.
bool NeedsClearView(Workspace& workspace);

/// Hides a window for that time, for as long as the answer is kept. One that the user opens
/// meanwhile stays.
[[nodiscard]] Subscription StepAsideForClearView(Workspace& workspace, JOV_Dialog& window);
