#include "document/tiling.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "foundation/move_before.h"
#include "geometry/units.h"

namespace {

using Type = JOV_VektTilingData::Type;

constexpr double kMargin = 0.1;  // inches around the objects
constexpr double kHair = 0.25;   // by which a fixed size may be exceeded, as tiles are rounded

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

/// The widest and the highest outline, but for frames, which grow with whatever comes into them. Of
/// a single one the sides are exchanged: it was scaled if they have grown alike.
JOV_Point<double> FindLargest(const std::vector<JOV_Rect<double>>& outlines,
                              const JOV_Rect<double>& all) {
  JOV_Point<double> largest;
  for (const JOV_Rect<double>& outline : outlines) {
    if (outline.Width() < 0.999 * all.Width()) largest.x = std::max(largest.x, outline.Width());
    if (outline.Height() < 0.999 * all.Height()) largest.y = std::max(largest.y, outline.Height());
  }
  if (largest == JOV_Point<double>()) return {all.Height(), all.Width()};
  return {largest.x > 0 ? largest.x : all.Width(), largest.y > 0 ? largest.y : all.Height()};
}

/// A shape that was added has made the whole larger, but not the others with it.
bool IsScaled(double from, double to, double scale) {
  constexpr double kRounding = 0.02;
  return std::abs(to - from * scale) <= 0.02 * std::abs(to - from) + kRounding;
}

/// How the shapes were scaled of which these were the largest, though something has come or gone as
/// well; 1 where that can't be told. One of them may have been as large as the whole, or be so now.
double FindScale(JOV_Point<double> before, const JOV_Rect<double>& allBefore, JOV_Point<double> now,
                 const JOV_Rect<double>& all) {
  for (const double scale : {now.x / before.x, now.y / before.y}) {
    const auto isScaled = [scale](double from, double allFrom, double to, double allTo) {
      return IsScaled(from, to, scale) || IsScaled(allFrom, to, scale) ||
             IsScaled(from, allTo, scale);
    };
    if (std::abs(scale - 1) > 0.001 && isScaled(before.x, allBefore.Width(), now.x, all.Width()) &&
        isScaled(before.y, allBefore.Height(), now.y, all.Height()))
      return scale;
  }
  return 1;
}

/// Shapes that would fit the mat and yet lie in several tiles.
std::vector<JOV_Rect<double>> FindCut(const std::vector<JOV_VektTilingData_Tile>& tiles,
                                      const std::vector<JOV_Rect<double>>& outlines,
                                      JOV_Point<double> mat) {
  std::vector<JOV_Rect<double>> cut;
  std::ranges::copy_if(outlines, std::back_inserter(cut), [&](const JOV_Rect<double>& outline) {
    return outline.Width() <= mat.x && outline.Height() <= mat.y &&
           std::ranges::count_if(tiles, [&outline](const auto& tile) {
             return GetRoomInTile(tile.rect, outline).has_value();
           }) >= 2;
  });
  return cut;
}

void MoveOuterEdges(JOV_VektTilingData& tiling, const JOV_Rect<int64_t>& area) {
  using Box = JOV_Rect<int64_t>;
  const Box old = tiling.GetTilesBounds();
  for (auto& tile : tiling.GetTiles())
    for (const auto side : {&Box::left, &Box::top, &Box::right, &Box::bottom})
      if (tile.rect.*side == old.*side) tile.rect.*side = area.*side;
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
  const JOV_Rect<double> all = Intersect(tile, GetTilesBounds()), &drawn = m_rcDrawn;
  if (drawn == JOV_Rect<double>{} || !drawn.Touches(all)) return all;
  return {std::max(all.left, drawn.left), std::max(all.top, drawn.top),
          std::min(all.right, drawn.right), std::min(all.bottom, drawn.bottom)};
}

bool JOV_VektTilingData::LeavesSomeOut() const {
  const JOV_Rect<int64_t> all = GetTilesBounds();
  return m_rcDrawn != JOV_Rect<double>{} && !all.IsEmpty() &&
         !JOV_Rect<double>(all).Contains(m_rcDrawn);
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
  const JOV_Rect<double> drawn = std::exchange(m_rcDrawn, objects);
  const JOV_Point<double> largest = std::exchange(m_Largest, FindLargest(outlines, objects));
  // What the user has left out of the design stays out as long as it is the same.
  if (leavesSomeOut && std::abs(objects.Width() - drawn.Width()) < kSizeSlack &&
      std::abs(objects.Height() - drawn.Height()) < kSizeSlack) {
    const int64_t x = round(objects.left - drawn.left), y = round(objects.top - drawn.top);
    m_rcDrawn = drawn.Moved(double(x), double(y));
    for (Tile& tile : m_vTiles) tile.rect = tile.rect.Moved(x, y);
    return;
  }
  const int64_t margin = ToUnits(kMargin);
  JOV_Rect<int64_t> area{round(objects.left) - margin, round(objects.top) - margin,
                         round(objects.right) + margin, round(objects.bottom) + margin};
  if (objects.Width() == 0 && objects.Height() == 0)
    area = {0, 0, round(dMatWidth * kDocumentUnitsPerInch),
            round(dMatHeight * kDocumentUnitsPerInch)};

  const auto isNear = [](int64_t a, int64_t b, int64_t most) { return std::abs(a - b) <= most; };
  const int64_t left = old.left - area.left, right = area.right - old.right;
  const int64_t top = old.top - area.top, bottom = area.bottom - old.bottom;
  // A frame that comes around the objects adds the same on all sides, and takes it away when it
  // goes; but before it they may have been moved within the margin.
  const auto [least, most] = std::minmax({left, right, top, bottom});
  const bool bFrame = objects.Width() > 0 && (least > 0 || most < 0) && isNear(left, right, 20) &&
                      isNear(top, bottom, 20) && isNear(left + right, top + bottom, 10);
  const bool bByHand = m_Columns.type == Type::kCustom || m_Rows.type == Type::kCustom;
  const bool bMayScale = bByHand && m_vTiles.size() >= 2 && !drawn.IsEmpty() &&
                         !objects.IsEmpty() && m_Columns.type != Type::kFixed &&
                         m_Rows.type != Type::kFixed;
  const JOV_Point<double> growth(objects.Width() - drawn.Width(),
                                 objects.Height() - drawn.Height());
  const double scaleX = objects.Width() / drawn.Width();
  const double scaleY = objects.Height() / drawn.Height();
  // An earlier project doesn't tell the outlines that the tiles were fitted to.
  const bool bKnown = largest != JOV_Point<double>();
  const JOV_Point<double> before = bKnown ? largest : FindLargest({}, drawn);
  const JOV_Point<double> now = bKnown ? m_Largest : FindLargest({}, objects);
  const bool bScaled = bMayScale && (bKnown || !bFrame) &&
                       std::max(std::abs(growth.x), std::abs(growth.y)) >= 1 &&
                       IsScaled(before.x, now.x, scaleX) && IsScaled(before.y, now.y, scaleY);
  const auto scaleTiles = [&](double factorX, double factorY) {
    const auto x = [&](int64_t edge) {
      return round(objects.left + (double(edge) - drawn.left) * factorX);
    };
    const auto y = [&](int64_t edge) {
      return round(objects.top + (double(edge) - drawn.top) * factorY);
    };
    JOV_VektTilingData scaled = *this;
    for (Tile& tile : scaled.m_vTiles)
      tile = {{x(tile.rect.left), y(tile.rect.top), x(tile.rect.right), y(tile.rect.bottom)}};
    return scaled;
  };
  const JOV_Point<double> mat = JOV_Point<double>(dMatWidth, dMatHeight) * kDocumentUnitsPerInch;
  // The lines go along with the shapes, and back with them, where they cut through none. If a side
  // is as long as before, nothing was scaled.
  const auto followShapes = [&] {
    if (!bMayScale || std::min(std::abs(growth.x), std::abs(growth.y)) < 1) return false;
    const double factor = FindScale(before, drawn, now, objects);
    JOV_VektTilingData scaled = scaleTiles(factor, factor);
    MoveOuterEdges(scaled, area);
    const auto isEmpty = [](const Tile& tile) { return tile.rect.IsEmpty(); };
    if (factor == 1 || std::ranges::any_of(scaled.m_vTiles, isEmpty) ||
        !FindCut(scaled.m_vTiles, outlines, mat).empty())
      return false;
    m_vTiles = std::move(scaled.m_vTiles);
    return true;
  };
  if (bByHand && !bScaled && !old.IsEmpty() && JOV_Rect<double>(old).Contains(objects)) {
    if (!FindCut(m_vTiles, outlines, mat).empty()) followShapes();
    return;
  }

  JOV_VektTilingData anew = *this;
  anew.m_vTiles = {{area}};
  anew.LayoutTiles();
  // Tiles that still fit stay as the user has arranged them; the margin takes up small changes,
  // unless a fixed size would be exceeded. Even then, those that were cut aren't cut again.
  const bool bBegun = !std::ranges::all_of(m_vTiles, &Tile::bActive);
  const bool bMayStay = !old.IsEmpty() && (bBegun || anew.m_vTiles.size() <= m_vTiles.size());
  if (bMayStay && isNear(area.left, old.left, 5) && isNear(area.top, old.top, 5) &&
      isNear(area.right, old.right, 5) && isNear(area.bottom, old.bottom, 5))
    return;
  if (bMayStay && isNear(area.Width(), old.Width(), 4) && isNear(area.Height(), old.Height(), 4)) {
    for (Tile& tile : m_vTiles)
      tile.rect = tile.rect.Moved(area.left - old.left, area.top - old.top);
    return;
  }
  // Lines drawn by hand still lie between the objects when a frame has come around those.
  using Box = JOV_Rect<int64_t>;
  if (bByHand && bFrame && !bScaled && m_vTiles.size() >= 2) return MoveOuterEdges(*this, area);
  // They also go with a design that was scaled. One that has only grown has something new, which
  // they would cut through unless they run past it.
  const auto runPast = [&](auto side, double growth) {
    return std::abs(growth) < 1 || std::ranges::all_of(m_vTiles, [&](const Tile& tile) {
             return tile.rect.*side == old.*side;
           });
  };
  if (bScaled || (bMayScale && !leavesSomeOut && runPast(&Box::left, growth.x) &&
                  runPast(&Box::top, growth.y))) {
    std::vector<Tile> scaled = scaleTiles(scaleX, scaleY).m_vTiles;
    const std::vector<JOV_Rect<double>> cut = FindCut(scaled, outlines, mat);
    const auto wasThere = [&drawn](const auto& outline) { return drawn.Contains(outline); };
    if (bScaled || cut.empty() || std::ranges::any_of(cut, wasThere)) {
      m_vTiles = std::move(scaled);
      return;
    }
  }
  if (!followShapes()) m_vTiles = std::move(anew.m_vTiles);
}
