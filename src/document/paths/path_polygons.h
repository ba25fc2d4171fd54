#pragma once

#include <vector>

#include "document/paths/path.h"
#include "geometry/outline_fitter.h"
#include "geometry/polygons.h"

class JOV_VektObject;

// Outlines on their way to polygons and back.

/// How closely curves follow the polygons that an operation has made, unless the user says.
inline constexpr double kRefitTolerance = 0.1;
/// The same where all that an operation works on lies in this box: what is small may be enlarged.
double GetRefitTolerance(const JOV_Rect<double>& box);

/// Points along a path, whose lines stay within the tolerance of it. That of a closed path ends on
/// its first point.
Polygon PathToPolyline(const JOV_VektPath& path, double tolerance = kPolygonTolerance);
/// The same for one curve, without its start: points at even steps of its parameter.
void AppendCurve(Polygon& points, const JOV_BezierCurve& curve, double tolerance);
Polygon RectToPolygon(const JOV_Rect<double>& rect);
double GetPerimeter(const Polygons& outlines);
/// Thinner than any blade could cut around, or a line there and back.
bool IsSliver(const Polygon& polygon);

/// The clean area that closed paths of an object enclose by its fill rule.
Polygons GetEnclosedArea(const JOV_VektObject& object,
                         const std::vector<const JOV_VektPath*>& paths);
/// The same for the outline as it is seen, attachments aside.
Polygons GetShownArea(const JOV_VektObject& object);

// These add paths; with a tolerance above 0 in few smooth curves.
void AddPolygon(JOV_VektPathList& paths, const Polygon& polygon, bool bClosed,
                double tolerance = 0);
/// Where an edge still runs along one of the closed paths that the area was made of, that part of
/// the path comes back as it was.
void AddPolygons(JOV_VektPathList& paths, const Polygons& area, double tolerance = 0,
                 std::vector<const JOV_VektPath*> sources = {});

void AddCopy(JOV_VektPathList& paths, const JOV_VektPath& path);
void AddSegments(JOV_VektPathList& paths, const std::vector<OutlineSegment>& segments,
                 bool bClosed);
/// Goes on from the path's last node, or starts it.
void AppendSegment(JOV_VektPath& path, const OutlineSegment& segment);

/// Turns to the left by an angle in degrees; different ones for the two axes skew.
Matrix3x3 GetTurnMatrix(double angleX, double angleY);
inline Matrix3x3 GetTurnMatrix(double angle) { return GetTurnMatrix(angle, angle); }
/// Takes one box to another. Across a box that is only a line it just moves.
Matrix3x3 MapBox(const JOV_Rect<double>& from, const JOV_Rect<double>& to);
