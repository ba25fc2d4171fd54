#pragma once

#include <optional>

#include "foundation/color.h"

class JOV_VektObject;
class JOV_VektObjectGroupText;
class Workspace;

// New objects look as what was selected last. That is often the very shape that they lie on, or was
// to be seen elsewhere.

/// The colours for new objects were chosen with nothing selected: they are meant for the mat too.
bool& IsNewLookChosen(Workspace& workspace);

/// Black or white, where more than a share of an object of the current page can't be told from what
/// lies under it. None where it can, or where nothing would help.
std::optional<JOV_Color> FindColorOffGround(Workspace& workspace, JOV_VektObject& object,
                                            double mostUnseen);

/// Gives a text that colour.
void SetOffFromGround(Workspace& workspace, JOV_VektObjectGroupText& text);
/// It still has the colour that it got so. Nobody has chosen that, and it may be unseen elsewhere.
bool IsSetOffFromGround(Workspace& workspace, const JOV_VektObjectGroupText& text);
