#pragma once

class JOV_VektObject;
class Workspace;

/// Lets the user change the name, the colour, the eye and the lock of an object, in one undo step.
/// Without one it is for the selected objects, of which only a single one can be named.
void ShowLayerProperties(Workspace& workspace, JOV_VektObject* object);
