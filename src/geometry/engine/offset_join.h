#pragma once

#include "geometry/engine/shape.h"

/// The points of a join at which the moved edge before it ends and the one after it starts.
struct OffsetJoin {
  int first;
  int last;
};

/// Adds to an offset outline what joins two moved edges at a corner, with the edges in between. The
/// directions are those of the edges before and after the corner, with the length 1. A positive
/// distance moves to the right of them (y grows downwards, so that is down for an edge that runs to
/// the right), a negative one to the left.
OffsetJoin AddOffsetJoin(Shape& outline, JoinKind join, double distance, Shape::Point corner,
                         Shape::Point before, Shape::Point after, double miterLimit);
