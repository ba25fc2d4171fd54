#pragma once

#include <memory>

class JOV_VektObject;
class Workspace;

enum class NewShapeLook { kLine, kArea };

/// Gives what a tool has drawn the look for new objects, puts it on the page in one undo step and
/// selects it. Null, and no step, for a shape without an outline.
JOV_VektObject* AddNewShape(Workspace& workspace, unsigned undoText,
                            std::unique_ptr<JOV_VektObject> shape, NewShapeLook look);
