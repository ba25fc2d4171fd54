#pragma once

#include <functional>

#include "document/text/text_object.h"

class Workspace;

/// Changes the letters or the style of texts that are on the page. What is drawn of a plain one
/// stays where its alignment holds it: centred about its middle, or at its right edge. Without
/// letters the text's origin keeps that place. Another alignment moves only a line that is being
/// typed where the user has clicked: it is laid to that point anew. A new text that was begun
/// without a click goes on from its origin until it is left.
///
/// The first letters of a text are set off from the ground on which they end up.
void ChangeAligned(Workspace& workspace, const std::vector<JOV_VektObjectGroupText*>& texts,
                   const std::function<void()>& change);
