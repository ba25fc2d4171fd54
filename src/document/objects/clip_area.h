#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "document/objects/artwork.h"
#include "geometry/polygons.h"

/// Where the clipping groups around an object let it be seen, as the canvas draws it: inside any
/// outline of each one's frame. Masks have no edge and count for nothing here. Cheap to copy, and
/// worked out when it is first asked: the frames have to stay as they are until then.
class ClipArea {
 public:
  using Paths = std::vector<JOV_VektPath>;

  /// Hides nothing.
  ClipArea() = default;
  /// That of all groups around an object.
  static ClipArea Around(const JOV_VektObject& object);
  /// What is left of this one for the artwork in a container. A hidden frame leaves nothing, unless
  /// visibility isn't asked for.
  ClipArea Within(const JOV_VektObject& container, bool bWithHidden = false) const;

  bool IsEverywhere() const { return !m_pFrame; }
  bool Shows(JOV_Point<double> point) const;
  enum Sight { kUnseen, kAtTheEdge, kSeen };
  Sight Judge(const JOV_Rect<double>& box) const;

  /// What is seen of some paths of a leaf; nothing when that is all of them. What is drawn as an
  /// area is closed along the edge, lines and unfilled outlines end there.
  std::optional<Paths> Clip(const JOV_VektObject& leaf,
                            const std::vector<const JOV_VektPath*>& paths) const;
  /// Around what is seen of an object's outlines, or of what is cut of them and of its frames;
  /// all zeros for nothing.
  JOV_Rect<double> GetBounds(const JOV_VektObject& object, bool bOutput = false) const;

 private:
  struct Frame;
  struct Shape;
  const Shape& GetShape() const;
  void IncludeSeenPart(const JOV_VektObject& leaf, bool bOutput, JOV_Rect<double>& box) const;
  /// The seen area of the closed paths and the seen pieces of the others. False when all is seen.
  bool Divide(const JOV_VektObject& leaf, const std::vector<const JOV_VektPath*>& paths,
              Polygons& area, Paths& lines) const;

  std::shared_ptr<Frame> m_pFrame;
};
