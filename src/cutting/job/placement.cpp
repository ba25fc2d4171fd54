/*
 * Turns points of the page, in document units, into positions of the machine. The constructor
 * joins mirror, scale and orientation into one matrix and boxes the job with it; offsets, copies
 * and previews are worked out from that box and those matrices. ToMachine leaves out the job's
 * offset and the copies' offsets, so callers add GetJobOffset and one entry of GetCopyOffsets
 * themselves.
 */
#include "cutting/job/placement.h"

#include <algorithm>
#include <cmath>

#include "document/data.h"
#include "geometry/plane.h"
#include "geometry/units.h"

CutLayout CutLayout::Of(const JOV_VektData& document) {
  return {document.GetMatSize(), document.GetOrientation() == JOV_VektData::kVertical};
}

// A mat of 12 by 24 inches is 24 wide and 12 high when vertical.
JOV_Rect<double> CutLayout::GetMatRect() const {
  const JOV_Point<double> size = matSize * kDocumentUnitsPerInch;
  return {0, 0, bVertical ? size.y : size.x, bVertical ? size.x : size.y};
}

JobPlacement::JobPlacement(const JOV_VektCutter& cutter, const CutLayout& layout)
    : m_Layout(layout), m_nCutMode(cutter.GetSettings().GetCutMode()) {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  m_Mirror = Matrix3x3::Scale(settings.m_bCutMirrorH ? -1 : 1, settings.m_bCutMirrorV ? -1 : 1)
                 .About(layout.bounds.Center());
  m_Scale = Matrix3x3::Scale(cutter.PixelsToDeviceX(1), cutter.PixelsToDeviceY(1));
  const JobFrame frame = cutter.GetJobFrame(layout.matSize.x, layout.matSize.y, layout.bVertical);
  // The matrix is read off OrientPoint by probing the origin and one step along each axis, so it
  // holds only while OrientPoint is affine.
  const Point zero = cutter.OrientPoint({0, 0}, frame);
  const Point x = cutter.OrientPoint({1, 0}, frame) - zero;
  const Point y = cutter.OrientPoint({0, 1}, frame) - zero;
  m_Orient = Matrix3x3::Affine(x.x, x.y, y.x, y.y, zero.x, zero.y);
  m_Whole = m_Mirror * m_Scale * m_Orient;
  const MarkCorrection& correction = layout.correction;
  m_bCorrected = correction.perspective || correction.rotation != 0 ||
                 correction.offset != Point{} || correction.stretch != Point{1, 1};

  const Point middle = (m_Scale * m_Orient).Map(layout.GetMatRect().Center());
  // copysign never gives 0, even for a middle at 0, so each axis has a direction.
  m_Inwards = {std::copysign(1.0, middle.x), std::copysign(1.0, middle.y)};
  m_rcJob = ToMachine(layout.tile ? ClipToTile(layout.bounds, *layout.tile) : layout.bounds);
}

JobPlacement::Point JobPlacement::ToMachine(Point page) const {
  if (!m_bCorrected) return m_Whole.Map(page);
  // The correction works in inches on the mirrored page, between mirror and scale, so m_Whole
  // can't stand in for it.
  const Point inches = m_Layout.correction.Map(m_Mirror.Map(page) * (1 / kDocumentUnitsPerInch));
  return m_Orient.Map(m_Scale.Map(inches * kDocumentUnitsPerInch));
}

JOV_Rect<double> JobPlacement::ToMachine(const JOV_Rect<double>& page) const {
  const Point a = ToMachine(Point{page.left, page.top});
  const Point b = ToMachine(Point{page.right, page.bottom});
  return BoxBetween(a, b);
}

JobPlacement::Point JobPlacement::GetOriginCorner(const JOV_Rect<double>& box) const {
  return {m_Inwards.x > 0 ? box.left : box.right, m_Inwards.y > 0 ? box.top : box.bottom};
}

JobPlacement::Position JobPlacement::GetJobOffset(CutMode mode, double dMargin) const {
  if (mode == CutMode::kCenter) return RoundPosition(m_rcJob.Center() * -1);
  // Tiles are cut one after the other from pieces that only have to be as large as they are.
  if (mode == CutMode::kWysiwyg && !m_Layout.tile) return {};
  // With inwards (1, -1), a margin of 40 and the near corner at (100, -200), the offset is (-60,
  // 160), which brings that corner to (40, -40).
  return RoundPosition(m_Inwards * dMargin - GetOriginCorner(m_rcJob));
}

JobPlacement::Point JobPlacement::GetStart() const {
  return m_Whole.Inverse().Map(ToPoint(GetJobOffset(m_nCutMode)) * -1);
}

std::vector<JobPlacement::Point> JobPlacement::GetCopyOffsets() const {
  const CopyGrid& grid = m_Layout.copies;
  const auto getStep = [&](bool bAlongPageX, double spacing) {
    const Matrix3x3 turn = m_Scale * m_Orient;
    const double gap = kDocumentUnitsPerInch;
    const Point inch = turn.Map(bAlongPageX ? Point{gap, 0} : Point{0, gap}) - turn.Map({});
    const auto step = [&](double extent, double perInch) {
      // An extent of 1000.4 with a gap of 40 gives 1040.4, stepped as 1040. The rounded-up extent,
      // 1001, is the least, so a tiny gap can't round into an overlap.
      const double exact = extent + spacing * std::abs(perInch);
      // One plan serves all that lie apart, so they lie whole positions apart.
      return DoCopiesTouch() ? exact : std::max(std::floor(exact + 1e-6), std::ceil(extent - 1e-6));
    };
    return std::abs(inch.x) > std::abs(inch.y)
               ? Point{m_Inwards.x * step(m_rcJob.Width(), inch.x), 0}
               : Point{0, m_Inwards.y * step(m_rcJob.Height(), inch.y)};
  };
  const Point alongLength = getStep(m_Layout.bVertical, grid.dSpacingLength);
  const Point alongWidth = getStep(!m_Layout.bVertical, grid.dSpacingWidth);
  const int64_t rows = std::clamp<int64_t>(grid.nAlongLength, 1, CopyGrid::kMostPerSide);
  const int64_t columns = std::clamp<int64_t>(grid.nAlongWidth, 1, CopyGrid::kMostPerSide);
  std::vector<Point> offsets;
  // Three rows and two columns run 0, 1, 2 and then 2, 1, 0, so the head goes on beside the copy
  // it has just cut.
  for (int64_t column = 0; column < columns; ++column)
    for (int64_t row = 0; row < rows; ++row)
      offsets.push_back(alongWidth * double(column) +
                        alongLength * double(column % 2 ? rows - 1 - row : row));
  return offsets;
}

std::vector<JobPlacement::Point> JobPlacement::GetCopyWays() const {
  const Matrix3x3 toPage = m_Whole.Inverse();
  std::vector<Point> ways;
  // The inverse may carry a shift; taking the mapped origin away leaves the bare direction and
  // length.
  for (const Point copy : GetCopyOffsets()) ways.push_back(toPage.Map(copy) - toPage.Map({}));
  return ways;
}

JOV_Rect<double> JobPlacement::GetBoundsOfCopies() const {
  JOV_Rect<double> all = m_rcJob;
  for (const Point copy : GetCopyOffsets()) all = Unite(all, m_rcJob.Moved(copy.x, copy.y));
  return all;
}

std::vector<Matrix3x3> JobPlacement::GetPreviewMatrices() const {
  const Matrix3x3 turn = m_Scale * m_Orient;
  Point offset = ToPoint(GetJobOffset(m_nCutMode));
  if (m_nCutMode == CutMode::kCenter) offset = offset + turn.Map(m_Layout.GetMatRect().Center());
  std::vector<Matrix3x3> matrices;
  // Undoing only scale and orientation leaves the mirror in, so the preview shows the design as it
  // is cut.
  for (const Point copy : GetCopyOffsets())
    matrices.push_back(m_Whole * Matrix3x3::Translation(offset.x + copy.x, offset.y + copy.y) *
                       turn.Inverse());
  return matrices;
}
