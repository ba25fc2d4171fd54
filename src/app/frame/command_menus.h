#pragma once

class JOV_Control;
class JOV_Dialog;
class Workspace;

// Menus whose items are the workspace's commands and lists, named by their tags. They look at the
// tables when they open, so nobody has to keep them up to date. An item without a row is hidden,
// and so is a menu of such items. An item's property `otherShortcut` gives it a second key.

void BindMenuBar(JOV_Dialog& window, Workspace& workspace);

/// Opens a menu's form at a point of a control and returns when the chosen command is done.
void ShowCommandMenu(Workspace& workspace, const char* form, const JOV_Control& control, long x,
                     long y);
