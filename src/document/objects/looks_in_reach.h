#pragma once

#include "document/objects/artwork.h"

/// The leaves that a new look of a container reaches, and that say what it has: what is locked or
/// hidden in it keeps its own (VisitLooks), unless the container is so itself.
template <class Object, class Visit>
void VisitLooksInReach(Object& object, Visit&& visit) {
  const bool withLocked = object.IsLocked(), withHidden = !object.IsVisible();
  VisitLooks(object, [&](Object& leaf) {
    if ((withLocked || !leaf.IsLocked()) && (withHidden || leaf.IsVisible())) visit(leaf);
  });
}
