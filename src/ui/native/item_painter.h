#pragma once

#include <QPainter>

#include "ui/menu.h"

/// Lets the program's own code draw an item of a list or menu, over the background that is there.
void DrawItem(const JOV_DrawItemCallback& draw, QPainter& painter, const QRect& rect, long item,
              bool selected);
