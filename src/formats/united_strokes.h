#pragma once

class JOV_VektObject;

/// Makes one outline of the strokes that a filled letter is built of, which is what is seen of
/// them. Outlines that only touch, as tiles do, and all others that overlap none keep their nodes.
void UniteStrokes(JOV_VektObject& shape);
