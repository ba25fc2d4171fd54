#include "document/tiling.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <tuple>
#include <utility>

#include "document/tile_editing.h"
#include "foundation/move_before.h"
#include "geometry/units.h"

namespace {

using Type = JOV_VektTilingData::Type;

constexpr double kHair = 0.25;  // by which a fixed size may be exceeded, as tiles are rounded

int64_t ToUnits(double inches) {
  if (!std::isfinite(inches)) return 0;
  return int64_t(std::clamp(inches * kDocumentUnitsPerInch, -kFarthest, kFarthest));
}

/// Where the tiles between two edges begin and end, when a length from `drawn` on is divided.
std::vector<int64_t> GetEdges(const JOV_VektTilingData::Division& division, int64_t start,
                              int64_t end, double drawn, double length) {
  double size = length;
  if (division.type == Type::kEven) {
    size = length / double(std::clamp<int64_t>(int64_t(length), 1, division.nEven));
  } else if (division.type == Type::kFixed) {
    size = std::max({division.dFixed * kDocumentUnitsPerInch, 1.0,
                     length / double(JOV_VektTilingData::kMostPerSide)});
    // Whole units exceed no size, but they may take a tile more.
    const double whole = std::floor(size);
    if (std::ceil((length + 1) / whole) == std::ceil((length - kHair) / size))
      size = whole, drawn = std::floor(drawn);
  }
  std::vector<int64_t> edges{start};
  for (int64_t i = 1; double(i) * size < length - kHair; ++i)
    edges.push_back(std::llround(drawn + double(i) * size));
  edges.push_back(end);
  return edges;
}

}  // namespace

std::optional<JOV_Rect<double>> GetRoomInTile(JOV_Rect<double> tile,
                                              const JOV_Rect<double>& object) {
  using Box = JOV_Rect<double>;
  if (!tile.Touches(object)) return {};
  for (const auto& [low, high] : {std::pair(&Box::left, &Box::right), {&Box::top, &Box::bottom}}) {
    // A line along the seam has no size, and stays.
    const double most = std::min(1.0, (object.*high - object.*low) / 2);
    const double before = tile.*low - object.*low, after = object.*high - tile.*high;
    if (object.*high - tile.*low < most || tile.*high - object.*low < most) return {};
    if (before > 0 && before < most) tile.*low = object.*low;
    if (after > 0 && after < most) tile.*high = object.*high;
  }
  return tile;
}

JOV_Rect<double> WidenTile(const JOV_Rect<double>& tile,
                           const std::vector<JOV_Rect<double>>& objects) {
  JOV_Rect<double> wide = tile;
  for (const JOV_Rect<double>& object : objects)
    wide = Unite(wide, GetRoomInTile(tile, object).value_or(tile));
  return wide;
}

void JOV_VektTilingData::Set(Division& division, Division value) {
  value.nEven = std::clamp<int64_t>(value.nEven, 1, kMostPerSide);
  if (!(value.dFixed > 0)) value.dFixed = division.dFixed;
  if (!(value.dOverlap >= 0)) value.dOverlap = 0;
  const bool bOtherGrid = value.type != division.type || value.nEven != division.nEven ||
                          value.dFixed != division.dFixed;
  division = value;
  if (bOtherGrid) LayoutTiles();
}

void JOV_VektTilingData::MarkCustom(bool bColumns, bool bRows) {
  if (bColumns) m_Columns.type = Type::kCustom;
  if (bRows) m_Rows.type = Type::kCustom;
}

JOV_VektTilingData::Tile* JOV_VektTilingData::GetTile(int64_t index) {
  return index >= 0 && index < std::ssize(m_vTiles) ? &m_vTiles[index] : nullptr;
}

JOV_VektTilingData::Tile* JOV_VektTilingData::TileAt(double x, double y) {
  const JOV_Rect<int64_t> point{ToUnits(x), ToUnits(y), ToUnits(x), ToUnits(y)};
  for (Tile& tile : m_vTiles)
    if (tile.rect.Contains(point)) return &tile;
  return nullptr;
}

void JOV_VektTilingData::SetAllActive(bool bActive) {
  for (Tile& tile : m_vTiles) tile.bActive = bActive;
}

bool JOV_VektTilingData::MoveTile(int64_t from, int64_t to) {
  return MoveBefore(m_vTiles, from, to);
}

JOV_Rect<int64_t> JOV_VektTilingData::GetTilesBounds() const {
  JOV_Rect<int64_t> bounds;
  for (const Tile& tile : m_vTiles) bounds = Unite(bounds, tile.rect);
  return bounds;
}

JOV_Rect<int64_t> JOV_VektTilingData::GetTileCutRect(const Tile& tile) const {
  const int64_t x = m_Columns.bOverlap ? ToUnits(m_Columns.dOverlap) : 0;
  const int64_t y = m_Rows.bOverlap ? ToUnits(m_Rows.dOverlap) : 0;
  return {tile.rect.left - x, tile.rect.top - y, tile.rect.right + x, tile.rect.bottom + y};
}

JOV_Rect<double> JOV_VektTilingData::GetDrawnPart(const JOV_Rect<int64_t>& tile) const {
  const JOV_Rect<double> all = Intersect(tile, GetTilesBounds()), &drawn = m_Design.box;
  if (drawn == JOV_Rect<double>{} || !drawn.Touches(all)) return all;
  return {std::max(all.left, drawn.left), std::max(all.top, drawn.top),
          std::min(all.right, drawn.right), std::min(all.bottom, drawn.bottom)};
}

void JOV_VektTilingData::SetDesign(const JOV_Rect<double>& box,
                                   std::vector<JOV_Rect<double>> outlines) {
  const auto getEdges = [](const auto& rect) {
    return std::tuple(rect.left, rect.top, rect.right, rect.bottom);
  };
  std::vector<JOV_Rect<double>> sorted = outlines;
  std::ranges::sort(sorted, {}, getEdges);
  if (!HasLinesByHand() || !std::ranges::includes(m_Design.all, sorted, {}, getEdges, getEdges))
    m_Design.all = std::move(sorted);
  m_Design.box = box;
  m_Design.outlines = std::move(outlines);
}

bool JOV_VektTilingData::LeavesSomeOut() const {
  const JOV_Rect<int64_t> all = GetTilesBounds();
  return m_Design.box != JOV_Rect<double>{} && !all.IsEmpty() &&
         !JOV_Rect<double>(all).Contains(m_Design.box);
}

void JOV_VektTilingData::LayoutTiles() {
  if (m_vTiles.empty()) return;
  const JOV_Rect<int64_t> area = GetTilesBounds();
  const JOV_Rect<double> drawn = GetDrawnPart(area);
  const auto x = GetEdges(m_Columns, area.left, area.right, drawn.left, drawn.Width());
  const auto y = GetEdges(m_Rows, area.top, area.bottom, drawn.top, drawn.Height());
  m_vTiles.clear();
  for (size_t row = 1; row < y.size(); ++row)
    for (size_t column = 1; column < x.size(); ++column)
      m_vTiles.push_back({{x[column - 1], y[row - 1], x[column], y[row]}});
}

void JOV_VektTilingData::FitToPage(const JOV_Rect<double>& objects, double dMatWidth,
                                   double dMatHeight,
                                   const std::vector<JOV_Rect<double>>& outlines) {
  const auto round = [](double value) { return int64_t(std::llround(value)); };
  const JOV_Rect<int64_t> old = GetTilesBounds();
  const bool leavesSomeOut = LeavesSomeOut();
  const bool bByHand = HasLinesByHand();
  Design before = m_Design;
  if (before.box == JOV_Rect<double>{}) before.box = old;  // an earlier project doesn't tell it
  SetDesign(objects, outlines.empty() ? std::vector{objects} : outlines);
  // Something was only hidden, or is shown again.
  if (bByHand && m_Design.all == before.all &&
      (leavesSomeOut || JOV_Rect<double>(old).Contains(objects)))
    return;
  // What the user has left out of the design stays out as long as it is the same, and lines that
  // were drawn by hand stay where they are in it.
  const double growth = std::max(std::abs(objects.Width() - before.box.Width()),
                                 std::abs(objects.Height() - before.box.Height()));
  if (bByHand ? growth < 1 : leavesSomeOut && growth < kSizeSlack) {
    const int64_t x = round(objects.left - before.box.left);
    const int64_t y = round(objects.top - before.box.top);
    for (Tile& tile : m_vTiles) tile.rect = tile.rect.Moved(x, y);
    before.box = before.box.Moved(double(x), double(y));
    if (!bByHand || IsScaled(before, m_Design)) {
      m_Design.box = before.box;
      return;
    }
    // Something else has changed besides.
    for (auto* outlines : {&before.outlines, &before.all})
      for (auto& outline : *outlines) outline = outline.Moved(double(x), double(y));
  }
  JOV_Rect<int64_t> area{round(objects.left) - kMargin, round(objects.top) - kMargin,
                         round(objects.right) + kMargin, round(objects.bottom) + kMargin};
  const JOV_Point<double> mat = JOV_Point<double>(dMatWidth, dMatHeight) * kDocumentUnitsPerInch;
  if (objects.Width() == 0 && objects.Height() == 0) {
    area = {0, 0, round(mat.x), round(mat.y)};
  } else if (bByHand) {
    if (m_Columns.type != Type::kFixed && m_Rows.type != Type::kFixed) {
      // A project that was opened may tell only the box of what was there.
      if (before.all.empty())
        std::ranges::copy_if(
            m_Design.all, std::back_inserter(before.all),
            [&before](const auto& outline) { return before.box.Contains(outline); });
      m_vTiles = FitTiles(m_vTiles, before, m_Design, area, mat);
      if (!m_vTiles.empty()) return;
    } else if (JOV_Rect<double>(old).Contains(objects)) {
      return;
    }
  }

  JOV_VektTilingData anew = *this;
  anew.m_vTiles = {{area}};
  anew.LayoutTiles();
  // Tiles that still fit stay as the user has arranged them; the margin takes up small changes,
  // unless a fixed size would be exceeded. Even then, those that were cut aren't cut again.
  const bool bBegun = !std::ranges::all_of(m_vTiles, &Tile::bActive);
  const bool bMayStay = !old.IsEmpty() && (bBegun || anew.m_vTiles.size() <= m_vTiles.size());
  const auto isNear = [](int64_t a, int64_t b, int64_t most) { return std::abs(a - b) <= most; };
  if (bMayStay && isNear(area.left, old.left, 5) && isNear(area.top, old.top, 5) &&
      isNear(area.right, old.right, 5) && isNear(area.bottom, old.bottom, 5))
    return;
  if (bMayStay && isNear(area.Width(), old.Width(), 4) && isNear(area.Height(), old.Height(), 4)) {
    for (Tile& tile : m_vTiles)
      tile.rect = tile.rect.Moved(area.left - old.left, area.top - old.top);
    return;
  }
  m_vTiles = std::move(anew.m_vTiles);
}
