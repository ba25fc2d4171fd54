#include "cutting/job/placement.h"

#include <algorithm>
#include <cmath>

#include "document/data.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// Lines that are no farther apart are cut as one. Inches.
constexpr double kTouching = 0.06 / 25.4;

}  // namespace

CutLayout CutLayout::Of(const JOV_VektData& document) {
  return {document.GetMatSize(), document.GetOrientation() == JOV_VektData::kVertical};
}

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
  const Point zero = cutter.OrientPoint({0, 0}, frame);
  const Point x = cutter.OrientPoint({1, 0}, frame) - zero;
  const Point y = cutter.OrientPoint({0, 1}, frame) - zero;
  m_Orient = Matrix3x3::Affine(x.x, x.y, y.x, y.y, zero.x, zero.y);
  m_Whole = m_Mirror * m_Scale * m_Orient;
  const MarkCorrection& correction = layout.correction;
  m_bCorrected = correction.perspective || correction.rotation != 0 ||
                 correction.offset != Point{} || correction.stretch != Point{1, 1};

  const Point middle = (m_Scale * m_Orient).Map(layout.GetMatRect().Center());
  m_Inwards = {std::copysign(1.0, middle.x), std::copysign(1.0, middle.y)};
  JOV_Rect<double> box = layout.bounds;
  if (const auto& tile = layout.tile)
    box = {std::max(box.left, tile->left), std::max(box.top, tile->top),
           std::min(box.right, tile->right), std::min(box.bottom, tile->bottom)};
  m_rcJob = ToMachine(box);

  const CopyGrid& grid = layout.copies;
  m_nRows = size_t(std::clamp<int64_t>(grid.nAlongLength, 1, CopyGrid::kMostPerSide));
  m_nColumns = size_t(std::clamp<int64_t>(grid.nAlongWidth, 1, CopyGrid::kMostPerSide));
  m_AlongLength = GetCopyStep(layout.bVertical, grid.dSpacingLength);
  m_AlongWidth = GetCopyStep(!layout.bVertical, grid.dSpacingWidth);
}

JobPlacement::Point JobPlacement::ToMachine(Point page) const {
  if (!m_bCorrected) return m_Whole.Map(page);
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
  const bool bWhole =
      !m_Layout.tile || (m_Layout.bOnlyTile && m_Layout.GetMatRect().Contains(m_Layout.bounds));
  if (mode == CutMode::kWysiwyg && bWhole) return {};
  return RoundPosition(m_Inwards * dMargin - GetOriginCorner(m_rcJob));
}

JobPlacement::CopyStep JobPlacement::GetCopyStep(bool bAlongPageX, double dSpacing) const {
  const Matrix3x3 toPage = m_Whole.Inverse();
  const double gap = kDocumentUnitsPerInch;
  const Point inch = m_Whole.Map(bAlongPageX ? Point{gap, 0} : Point{0, gap}) - m_Whole.Map({});
  const bool bAlongX = std::abs(inch.x) > std::abs(inch.y);
  const double extent = bAlongX ? m_rcJob.Width() : m_rcJob.Height();
  const double perInch = std::abs(bAlongX ? inch.x : inch.y);
  // Neighbours overlap by no more than a position is rounded.
  const double step = std::max(std::floor(extent + dSpacing * perInch + 1e-6), std::round(extent));
  const Point way = bAlongX ? Point{step * m_Inwards.x, 0} : Point{0, step * m_Inwards.y};
  return {RoundPosition(way), toPage.Map(way) - toPage.Map({}),
          step > 0 && step - extent < kTouching * perInch};
}

std::vector<JobPlacement::Position> JobPlacement::GetCopyOffsets() const {
  std::vector<Position> offsets;
  for (size_t column = 0; column < m_nColumns; ++column)
    for (size_t place = 0; place < m_nRows; ++place) {
      const size_t row = column % 2 ? m_nRows - 1 - place : place;
      offsets.push_back(m_AlongWidth.way * int64_t(column) + m_AlongLength.way * int64_t(row));
    }
  return offsets;
}

std::vector<JobPlacement::Point> JobPlacement::GetCopiesBeside(size_t copy) const {
  std::vector<Point> ways;
  const auto add = [&ways](bool bExists, const CopyStep& step, double sign) {
    if (bExists && step.bTouches) ways.push_back(step.onPage * sign);
  };
  const size_t column = copy / m_nRows, place = copy % m_nRows;
  const double onwards = column % 2 ? -1 : 1;
  add(column > 0, m_AlongWidth, -1);
  add(place > 0, m_AlongLength, -onwards);
  ways.push_back({});
  add(place + 1 < m_nRows, m_AlongLength, onwards);
  add(column + 1 < m_nColumns, m_AlongWidth, 1);
  return ways;
}

std::vector<Matrix3x3> JobPlacement::GetPreviewMatrices() const {
  const Matrix3x3 turn = m_Scale * m_Orient;
  Point offset = ToPoint(GetJobOffset(m_nCutMode));
  if (m_nCutMode == CutMode::kCenter) offset = offset + turn.Map(m_Layout.GetMatRect().Center());
  std::vector<Matrix3x3> matrices;
  for (const Position copy : GetCopyOffsets())
    matrices.push_back(m_Whole * Matrix3x3::Translation(offset.x + copy.x, offset.y + copy.y) *
                       turn.Inverse());
  return matrices;
}
