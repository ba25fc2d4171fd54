#pragma once

#include <optional>
#include <vector>

#include "cutting/models/cutter.h"
#include "geometry/matrix.h"

class JOV_VektData;

/// The design repeated along the mat's length (its height as it is stored) and its width.
struct CopyGrid {
  static constexpr int64_t kMostPerSide = 1000;

  int64_t nAlongLength = 1;
  int64_t nAlongWidth = 1;
  double dSpacingLength = 0.1;  // inches
  double dSpacingWidth = 0.1;

  /// Neighbours may have an edge in common.
  bool Touch() const {
    constexpr double kTouching = 0.0025;
    return (nAlongLength > 1 && dSpacingLength < kTouching) ||
           (nAlongWidth > 1 && dSpacingWidth < kTouching);
  }
};

/// What a driver knows of the page.
struct CutLayout {
  JOV_Point<double> matSize{12, 12};  // inches, unturned
  bool bVertical = false;
  /// Around all that comes onto the sheet, so that drawn and cut runs meet. Document units.
  JOV_Rect<double> bounds;
  std::optional<JOV_Rect<double>> tile;
  CopyGrid copies;
  /// Of print and cut; the run puts it here once the marks are measured.
  MarkCorrection correction;

  /// The mat of a document, with nothing on it.
  static CutLayout Of(const JOV_VektData& document);
  /// As it is shown, in document units.
  JOV_Rect<double> GetMatRect() const;
};

/// Where a job lands in a machine: mirrored, turned into the machine's axes, moved as the cut mode
/// asks, and repeated. Drivers and previews use the same one.
///
///     const JobPlacement placement(cutter, jobs.GetLayout());
///     for (const Matrix3x3& matrix : placement.GetPreviewMatrices()) Draw(objects, matrix);
class JobPlacement {
 public:
  using Point = JOV_Point<double>;
  using Position = JOV_Point<int64_t>;

  JobPlacement(const JOV_VektCutter& cutter, const CutLayout& layout);

  /// A point of the page in the machine's units and axes, before any offset.
  Point ToMachine(Point page) const;
  JOV_Rect<double> ToMachine(const JOV_Rect<double>& page) const;
  /// Between the page's axes and the machine's, both in machine units; for measured marks.
  Point Orient(Point point) const { return m_Orient.Map(point); }
  Point Unorient(Point point) const { return m_Orient.Inverse().Map(point); }
  /// Where a position of the head is on the page, in document units.
  Point ToPage(Point machine) const { return (m_Scale * m_Orient).Inverse().Map(machine); }

  bool IsCorrected() const { return m_bCorrected; }

  /// Around the job, or its tile, in the machine.
  const JOV_Rect<double>& GetJobBounds() const { return m_rcJob; }
  /// The corner of a box in the machine that is nearest to the origin.
  Point GetOriginCorner(const JOV_Rect<double>& box) const;
  /// What is added to every point. At the origin, `dMargin` stays free for the knife's holder.
  Position GetJobOffset(CutMode mode, double dMargin = 0) const;
  /// The point of the page over which the head stands before the job.
  Point GetStart() const;
  /// What is added for each copy, in the order of cutting: up one column and down the next.
  std::vector<Point> GetCopyOffsets() const;
  /// They have edges in common, and are planned as one job.
  bool DoCopiesTouch() const { return m_Layout.copies.Touch() && !m_bCorrected; }
  /// The offsets on the page.
  std::vector<Point> GetCopyWays() const;
  /// Around all copies of the job, in the machine.
  JOV_Rect<double> GetBoundsOfCopies() const;

  /// For each copy, from the page to where it will be cut, with the settings' cut mode. A job that
  /// is centred on the head is shown in the middle of the mat.
  std::vector<Matrix3x3> GetPreviewMatrices() const;

 private:
  CutLayout m_Layout;
  CutMode m_nCutMode;
  Matrix3x3 m_Mirror, m_Scale, m_Orient;
  Matrix3x3 m_Whole;  // the three in a row
  bool m_bCorrected;
  Point m_Inwards;  // from the origin onto the mat, 1 or -1 on each axis
  JOV_Rect<double> m_rcJob;
};

/// What lies within a tile of a box that touches it, be it only a line.
inline JOV_Rect<double> ClipToTile(const JOV_Rect<double>& box, const JOV_Rect<double>& tile) {
  return {std::max(box.left, tile.left), std::max(box.top, tile.top),
          std::min(box.right, tile.right), std::min(box.bottom, tile.bottom)};
}

/// Half away from zero, as every position is rounded. What a file with few digits leaves of a half
/// counts as one too: equal slots would else be cut in different widths.
inline JOV_Point<int64_t> RoundPosition(JOV_Point<double> point) {
  constexpr double kHalf = 0.5 + 0.01;
  return {int64_t(point.x + (point.x < 0 ? -kHalf : kHalf)),
          int64_t(point.y + (point.y < 0 ? -kHalf : kHalf))};
}
inline JOV_Point<double> ToPoint(JOV_Point<int64_t> position) {
  return {double(position.x), double(position.y)};
}
