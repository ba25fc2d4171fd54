#pragma once

#include <span>

class JOV_Color;
class JOV_VektObject;
class PolygonRegion;

/// Writers round the points of a fill and of its stroke in different coordinates.
inline constexpr double kRounding = 0.05;

/// Of a page or the like. What is traced has white that is a little grey; cream is a colour.
bool IsPaperWhite(const JOV_Color& color);

/// The nearest group that clips the object.
const JOV_VektObject* FindClipping(const JOV_VektObject& object);

/// Of shapes that no group clips.
PolygonRegion GetEdges(std::span<JOV_VektObject* const> shapes);

/// Makes a shape that only repeats the outlines of others printed and not cut, or cutting by colour
/// would give it a sheet of its own. That is the stroke, since the fill tells the material; but the
/// fill where a clip takes more of it, and of what is drawn, since the stroke tells the pen.
void CutRepeatsOnce(std::span<JOV_VektObject* const> objects);

/// The same for what is only printed already, in files that don't tell why.
void RecognizeRepeats(JOV_VektObject& tree);
