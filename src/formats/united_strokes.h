#pragma once

class JOV_VektObject;
class PolygonRegion;

/// Makes one outline of the strokes that a filled letter is built of, or of one that runs over
/// itself, which is what is seen of them. Outlines that lie apart keep their nodes, and so do all
/// where they only touch, as tiles do, or where some lines show what is inside.
void UniteStrokes(JOV_VektObject& shape, const PolygonRegion& lines);
