#pragma once

class JOV_VektObject;
class PolygonRegion;

/// Parts the outlines of a filled shape where a line runs there and back, which isn't seen: a ring
/// that is one outline becomes two, and a disc that is drawn as a slice loses the line to its
/// middle. Other slits stay, and so does all along which some lines run.
void PartSeams(JOV_VektObject& shape, const PolygonRegion& lines);
