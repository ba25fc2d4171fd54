#pragma once

#include <functional>

#include "document/text/text_object.h"

class Workspace;

/// Changes the letters, the size or the font of texts that are on the page. What is drawn of a
/// plain one stays where its alignment holds it: centred about its middle, or at its right edge.
/// Without letters the text's origin keeps that place. A text that is still being typed for the
/// first time goes on from where it was begun.
void ChangeAligned(Workspace& workspace, const std::vector<JOV_VektObjectGroupText*>& texts,
                   const std::function<void()>& change);
