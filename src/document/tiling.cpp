/*
 * Divides a page into tiles and keeps them in step with its design. The tiles themselves hold the
 * area: a new layout takes their outer bounds, drops them and splits the area again, measuring
 * from the design's box so that the margin comes on top of the outer tiles. Fitting to a page
 * first decides, by the old design and tiles, whether they must last. If so they are moved along
 * with the design; otherwise a copy is laid out and compared with what is there. Settings and
 * points come in inches, tiles are kept in whole document units.
 */
#include "document/tiling.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <tuple>
#include <utility>

#include "document/tile_fitting.h"
#include "foundation/move_before.h"
#include "geometry/units.h"

namespace {

using Type = JOV_VektTilingData::Type;

constexpr double kHair = 0.25;  // by which a fixed size may be exceeded, as tiles are rounded

int64_t ToUnits(double inches) {
  // Clamped before the cast, because converting a NaN or a double beyond the range of int64_t is
  // undefined.
  if (!std::isfinite(inches)) return 0;
  return int64_t(std::clamp(inches * kDocumentUnitsPerInch, -kFarthest, kFarthest));
}

/// Where the tiles between two edges begin and end, when a length from `drawn` on is divided.
std::vector<int64_t> GetEdges(const JOV_VektTilingData::Division& division, int64_t start,
                              int64_t end, double drawn, double length) {
  double size = length;
  if (division.type == Type::kEven) {
    // No tile gets narrower than one unit: a length of 3 with nEven at 10 gives 3 tiles. A length
    // of 0 still counts as one, which avoids dividing by zero.
    size = length / double(std::clamp<int64_t>(int64_t(length), 1, division.nEven));
  } else if (division.type == Type::kFixed) {
    size = std::max({division.dFixed * kDocumentUnitsPerInch, 1.0,
                     length / double(JOV_VektTilingData::kMostPerSide)});
    // Whole units exceed no size, but they may take a tile more.
    const double whole = std::floor(size);
    // With a size of 100.5 and a length of 250, both sides give 3, so tiles of exactly 100 are
    // used. With a length of 201, whole units would need 3 tiles instead of 2, so the fraction
    // stays and the edges are rounded one by one.
    if (std::ceil((length + 1) / whole) == std::ceil((length - kHair) / size))
      size = whole, drawn = std::floor(drawn);
  }
  std::vector<int64_t> edges{start};
  // Each edge is computed from the start, so rounding errors don't add up. A rest of up to kHair
  // makes no tile of its own: 200.2 at a size of 100 gives two tiles. A custom division has the
  // whole length as its size and gets no inner edge.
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
    // An object from 10 to 100.5 with a seam at 100 has `most` at 1: the left tile is widened to
    // 100.5, and the right one, which holds only 0.5 of it, returned nothing above.
    if (before > 0 && before < most) tile.*low = object.*low;
    if (after > 0 && after < most) tile.*high = object.*high;
  }
  return tile;
}

JOV_Rect<double> WidenTile(const JOV_Rect<double>& tile,
                           const std::vector<JOV_Rect<double>>& objects) {
  JOV_Rect<double> wide = tile;
  // Each object is measured against the tile as it was, not the widened one, so that one hair
  // can't let in the next.
  for (const JOV_Rect<double>& object : objects)
    wide = Unite(wide, GetRoomInTile(tile, object).value_or(tile));
  return wide;
}

void JOV_VektTilingData::Set(Division& division, Division value) {
  value.nEven = std::clamp<int64_t>(value.nEven, 1, kMostPerSide);
  // Written as a negation so that NaN is turned down too; the former size then stays.
  if (!(value.dFixed > 0)) value.dFixed = division.dFixed;
  if (!(value.dOverlap >= 0)) value.dOverlap = 0;
  // Has to be compared before the assignment below. An overlap changes what is cut, not the grid,
  // so it leaves the tiles alone.
  const bool bOtherGrid = value.type != division.type || value.nEven != division.nEven ||
                          value.dFixed != division.dFixed;
  division = value;
  if (bOtherGrid) LayoutTiles();
}

void JOV_VektTilingData::MarkCustom(bool bColumns, bool bRows) {
  // Bypasses Set, whose new layout would merge the custom columns or rows into one.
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
  // Neighbours share twice the overlap: with 5 units, tiles meeting at 100 are cut up to 105 and
  // from 95.
  const int64_t y = m_Rows.bOverlap ? ToUnits(m_Rows.dOverlap) : 0;
  return {tile.rect.left - x, tile.rect.top - y, tile.rect.right + x, tile.rect.bottom + y};
}

JOV_Rect<int64_t> JOV_VektTilingData::GetCutBounds() const {
  JOV_Rect<int64_t> bounds;
  for (const Tile& tile : m_vTiles) bounds = Unite(bounds, GetTileCutRect(tile));
  return bounds;
}

JOV_Rect<double> JOV_VektTilingData::GetDrawnPart(const JOV_Rect<int64_t>& tile) const {
  const JOV_Rect<double> all = Intersect(tile, GetTilesBounds()), &drawn = m_Design.box;
  // Without this test, a box that lies elsewhere would give a rectangle with its sides swapped.
  if (drawn == JOV_Rect<double>{} || !drawn.Touches(all)) return all;
  return {std::max(all.left, drawn.left), std::max(all.top, drawn.top),
          std::min(all.right, drawn.right), std::min(all.bottom, drawn.bottom)};
}

bool JOV_VektTilingData::FollowDesign() const {
  return HasLinesByHand() || !std::ranges::all_of(m_vTiles, &Tile::bActive);
}

bool JOV_VektTilingData::LeavesSomeOut() const {
  const JOV_Rect<int64_t> all = GetTilesBounds();
  return m_Design.box != JOV_Rect<double>{} && !all.IsEmpty() &&
         !JOV_Rect<double>(all).Contains(m_Design.box);
}

void JOV_VektTilingData::LayoutTiles() {
  if (m_vTiles.empty()) return;
  // Both are read from the present tiles, so this must come before they are cleared. For a design
  // from 9 to 309 in an area from 0 to 318, three even columns get their edges at 0, 109, 209 and
  // 318.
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
                                   double dMatHeight, std::vector<Outline> outlines,
                                   std::vector<Outline> hidden) {
  const auto round = [](double value) { return int64_t(std::llround(value)); };
  const bool bEmpty = objects.Width() == 0 && objects.Height() == 0;
  // Both depend on the old tiles, and the second on the old design, so they are settled before the
  // exchange below.
  const bool bFollow = FollowDesign(), leavesSomeOut = LeavesSomeOut();
  if (bFollow && bEmpty) return;  // something may come yet
  if (outlines.empty() && hidden.empty() && !bEmpty) outlines = {{objects}};
  const Design before = std::exchange(m_Design, {objects, std::move(outlines), std::move(hidden)});
  const JOV_Point<double> mat = JOV_Point<double>(dMatWidth, dMatHeight) * kDocumentUnitsPerInch;
  if (bFollow) {
    const auto getMost = [](const Division& division, double other) {
      return division.type == Type::kFixed ? division.dFixed * kDocumentUnitsPerInch : other;
    };
    const auto isTooLarge = [&](const Tile& tile) {
      const JOV_Rect<double> drawn = GetDrawnPart(tile.rect);
      // The margin and one unit of rounding are allowed on top of a fixed size. Other divisions
      // have no limit here.
      return drawn.Width() > getMost(m_Columns, INFINITY) + kMargin + 1 ||
             drawn.Height() > getMost(m_Rows, INFINITY) + kMargin + 1;
    };
    if (FitTiles(m_vTiles, before, m_Design, {getMost(m_Columns, mat.x), getMost(m_Rows, mat.y)},
                 HasLinesByHand()) &&
        std::ranges::none_of(m_vTiles, isTooLarge))
      return;
  }
  m_Design.hidden = KeepCutLines({}, m_Design.hidden);

  // The copy already has the new design, which LayoutTiles needs, while the present tiles stay for
  // the comparison.
  JOV_VektTilingData anew = *this;
  anew.m_vTiles = {{{round(objects.left) - kMargin, round(objects.top) - kMargin,
                     round(objects.right) + kMargin, round(objects.bottom) + kMargin}}};
  if (bEmpty) anew.m_vTiles = {{{0, 0, round(mat.x), round(mat.y)}}};
  anew.LayoutTiles();
  // Tiles that still fit stay as the user has arranged them, with what he has left out.
  const bool bSameSize = std::abs(objects.Width() - before.box.Width()) <= kSameSize &&
                         std::abs(objects.Height() - before.box.Height()) <= kSameSize;
  if (!bFollow && bSameSize && !m_vTiles.empty() &&
      (leavesSomeOut || anew.m_vTiles.size() <= m_vTiles.size())) {
    const int64_t x = round(objects.left - before.box.left);
    const int64_t y = round(objects.top - before.box.top);
    for (Tile& tile : m_vTiles) tile.rect = tile.rect.Moved(x, y);
    // The box keeps its old size, so that small growth adds up: 3 units pass, but 3 more make 6,
    // which exceeds kSameSize and brings a new layout.
    m_Design.box = before.box.Moved(double(x), double(y));
    return;
  }
  m_vTiles = std::move(anew.m_vTiles);
}
