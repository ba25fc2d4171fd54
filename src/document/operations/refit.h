#pragma once

#include "document/operations/sources.h"

/// Fewer nodes for outlines that have too many. Tolerances are in document units.
namespace JOV_VektPathCollector {

/// Of all that is seen of the object, without the handles.
size_t CountNodes(const JOV_VektObject& object);

/// Gives each shape an outline of few smooth curves: the Simplify command. One that would not get
/// simpler stays as it is.
OperationResult Collect(Sources sources, double tolerance, const Cancel& cancel = {});

/// Gives flattened outlines their curves back and keeps their corners, in an object that is being
/// made and all below it.
void Refit(JOV_VektObject& object, double tolerance);

}  // namespace JOV_VektPathCollector

namespace JOV_VektObjectUtilsRemoveDoubleLines {

/// Of two paths of a shape whose boxes agree within the tolerance, deletes the narrower one: what
/// tracing makes of both edges of a thin line. For an object that is being made, and all below it.
void RemoveAll(JOV_VektObject& object, double tolerance);

}  // namespace JOV_VektObjectUtilsRemoveDoubleLines
