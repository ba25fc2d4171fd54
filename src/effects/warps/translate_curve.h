#pragma once

#include <cmath>

#include "document/operations/sources.h"
#include "geometry/polygons.h"

enum WarpTexts {
  kRefusalBehindTheEye = 114010,
  kRefusalEdgeOn = 114011,
  kRefusalTooWild = 114012,
  kRefusalTooTall = 142160,
};

/// Takes outlines through a mapping of the plane. A warp derives from it and tells where a point
/// goes. Everything is in document units.
class JOV_VektTranslateCurve {
 public:
  using Point = JOV_Point<double>;
  static constexpr Point kNoImage{HUGE_VAL, HUGE_VAL};

  /// The box is that of all that is warped, as one picture.
  explicit JOV_VektTranslateCurve(const JOV_Rect<double>& source)
      : m_rcSource(source), m_ptCentre(source.Center()) {}
  virtual ~JOV_VektTranslateCurve() = default;

  virtual Point TranslatePoint(Point point) const = 0;

  /// Adds the image of a path in few smooth curves. False, from then on, when a point has no image
  /// or the images are more than can be cut: GetRefusal tells.
  bool TranslatePath(const JOV_VektPath& path, JOV_VektPathList& output);
  /// A leaf's stones, each as it is in its new place.
  ObjectPointer TranslateStones(const JOV_VektObject& leaf);
  /// The image of a straight line, for the guides of a preview.
  JOV_VektPath TranslateLine(Point from, Point to);
  /// The images of the box's four sides.
  std::vector<JOV_VektPath> TranslateBox();
  int GetRefusal() const { return m_nRefusal; }

 protected:
  /// Where something is seen that lies beside the centre, so many times as far from the eye.
  Point Project(Point offset, double distance) const {
    constexpr double kNearest = 0.01;
    return distance > kNearest && std::isfinite(distance) ? m_ptCentre + offset * (1 / distance)
                                                          : kNoImage;
  }

  const JOV_Rect<double> m_rcSource;
  const Point m_ptCentre;
  /// The source is looked at this often at least, and between where its image bends. A mapping that
  /// jumps has no between.
  double m_fStep = 8;
  bool m_bContinuous = true;
  int m_nNoImageText = kRefusalBehindTheEye;

 private:
  Point Map(Point point);
  void AddImages(const JOV_BezierCurve& curve, double from, double to, Point end, int depth,
                 Polygon& images);

  int m_nRefusal = 0;
  size_t m_nPoints = 0;
};

/// How the results of a warp come onto the page. Pictures, hidden and locked objects stay as they
/// are.
namespace JOV_VektFx {

/// The box that a mapping is fitted to.
JOV_Rect<double> GetBounds(Sources sources);

/// Each shape in the place of its source; a text becomes a group of shapes.
OperationResult WarpInPlace(Sources sources, JOV_VektTranslateCurve& mapping, const Cancel& cancel);

struct Gathering {
  const char* name = "";
  std::vector<JOV_VektPath> guides;  // beside the images, and moved along with them
  bool bKeepGuides = false;          // as an outline in the group
};
/// All in one new group, which is centred where the sources were.
OperationResult WarpIntoGroup(Sources sources, JOV_VektTranslateCurve& mapping, Gathering gathering,
                              const Cancel& cancel);

/// The image of a leaf, in its look.
ObjectPointer TranslateObject(const JOV_VektObject& leaf, JOV_VektTranslateCurve& mapping);

}  // namespace JOV_VektFx
