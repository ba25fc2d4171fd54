#pragma once

class JOV_VektObject;

/// Makes one outline of the strokes that a filled letter is built of, which is what is seen of
/// them. Outlines that lie apart keep their nodes, and so do all where they only touch, as tiles
/// do.
void UniteStrokes(JOV_VektObject& shape);
