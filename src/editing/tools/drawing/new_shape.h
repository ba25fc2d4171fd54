#pragma once

#include <memory>

#include "foundation/stroke_dash.h"

class JOV_VektObject;
class Workspace;

enum class NewShapeLook { kLine, kArea };

/// Of what is drawn next; the rest of its look is the workspace's default appearance.
JOV_VektStrokeDash& GetDefaultLineStyle(Workspace& workspace);

/// Gives a shape of the current page the look for new objects, as far as its outline can have it
/// and white can be seen there.
void ApplyNewLook(Workspace& workspace, JOV_VektObject& shape, NewShapeLook look);

/// Gives what a tool has drawn the look for new objects, puts it on the page in one undo step and
/// selects it. Null, and no step, for a shape without an outline.
JOV_VektObject* AddNewShape(Workspace& workspace, unsigned undoText,
                            std::unique_ptr<JOV_VektObject> shape, NewShapeLook look);
