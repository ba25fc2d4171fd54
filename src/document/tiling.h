#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "foundation/point.h"
#include "foundation/rect.h"

/// A part of a page that is cut by itself. In document units.
struct JOV_VektTilingData_Tile {
  JOV_Rect<int64_t> rect;
  bool bActive = true;  // only active tiles are cut

  friend bool operator==(const JOV_VektTilingData_Tile&, const JOV_VektTilingData_Tile&) = default;
};

/// Where an object is cropped to a tile; nothing when it isn't in it. Seams lie on whole units, and
/// a shape that ends at one may reach a hair over it. It is whole in the tile that has the most of
/// it then, and no strip is left in the other.
std::optional<JOV_Rect<double>> GetRoomInTile(JOV_Rect<double> tile,
                                              const JOV_Rect<double>& object);
/// With the hairs by which the objects that are whole in it reach over its seams.
JOV_Rect<double> WidenTile(const JOV_Rect<double>& tile,
                           const std::vector<JOV_Rect<double>>& objects);

/// How a page that is larger than the material is divided. The tiles never overlap and together
/// cover their area; they are cut and numbered in the order in which they stand.
class JOV_VektTilingData {
 public:
  using Tile = JOV_VektTilingData_Tile;
  enum class Type { kEven = 0, kFixed = 1, kCustom = 2 };

  /// The columns, or the rows.
  struct Division {
    Type type = Type::kEven;
    int64_t nEven = 1;
    double dFixed = 1;    // inches
    double dOverlap = 0;  // inches, on either side
    bool bOverlap = false;

    friend bool operator==(const Division&, const Division&) = default;
  };
  static constexpr int64_t kMostPerSide = 100;
  static constexpr int64_t kMargin = 9;   // around the objects
  static constexpr double kSameSize = 4;  // by which a design may grow without being another

  const Division& GetColumns() const { return m_Columns; }
  const Division& GetRows() const { return m_Rows; }
  /// Both lay the tiles out again when the type, the count or the size has changed.
  void SetColumns(const Division& columns) { Set(m_Columns, columns); }
  void SetRows(const Division& rows) { Set(m_Rows, rows); }
  /// For tiles that were shaped by hand: the tiles stay.
  void MarkCustom(bool bColumns, bool bRows);

  const std::vector<Tile>& GetTiles() const { return m_vTiles; }
  /// For the project reader and for editing by hand.
  std::vector<Tile>& GetTiles() { return m_vTiles; }
  /// Null where there is none. The point is in inches.
  Tile* GetTile(int64_t index);
  Tile* TileAt(double x, double y);
  void ClearTiles() { m_vTiles.clear(); }
  void ReplaceWithSingleTile(const JOV_Rect<int64_t>& rect) {
    m_vTiles = {{rect}};
    m_Design = {};
  }
  void SetAllActive(bool bActive);
  /// Puts a tile before the one that is at `to` now.
  bool MoveTile(int64_t from, int64_t to);

  /// Else the page is cut in one piece.
  bool IsDivided() const { return m_vTiles.size() >= 2; }
  JOV_Rect<int64_t> GetTilesBounds() const;
  /// What is cut for a tile: itself and the overlaps.
  JOV_Rect<int64_t> GetTileCutRect(const Tile& tile) const;
  /// Around what is cut for all of them, finished or not.
  JOV_Rect<int64_t> GetCutBounds() const;
  /// The part of a tile, with its overlaps or without, that needs material: without the margin
  /// around the objects.
  JOV_Rect<double> GetDrawnPart(const JOV_Rect<int64_t>& tile) const;

  using Line = std::vector<JOV_Point<float>>;
  /// By these, tiles know what lies in them.
  struct Outline {
    JOV_Rect<double> box;
    int64_t nObjectId = 0;
    /// Points from which the straight way to the next is no visible detour. Null for a mere box.
    std::shared_ptr<const Line> line = nullptr;
    /// What is cut of a hidden one in finished tiles; null for all.
    std::shared_ptr<const std::vector<Line>> cut = nullptr;
  };
  /// What the tiles were fitted to.
  struct Design {
    JOV_Rect<double> box;           // around the objects
    std::vector<Outline> outlines;  // of the objects
    std::vector<Outline> hidden;    // those that aren't seen now, or only printed
  };
  const Design& GetDesign() const { return m_Design; }
  /// Also for the project reader.
  void SetDesign(Design design) { m_Design = std::move(design); }
  /// Whether the user has drawn lines between the tiles.
  bool HasLinesByHand() const {
    return IsDivided() && (m_Columns.type == Type::kCustom || m_Rows.type == Type::kCustom);
  }
  /// Whether they have to last when the design changes: some were drawn by hand or are cut already.
  bool FollowDesign() const;
  /// Whether the user has moved an outer edge inwards, over the objects.
  bool LeavesSomeOut() const;

  /// Divides the area of the present tiles anew, row by row. Outer tiles have the margin on top.
  void LayoutTiles();
  /// Makes the tiles cover a page: the box of its objects (document units) with a small margin, or
  /// its mat (inches, as it lies) when it is empty. By the outlines, those that were drawn by hand
  /// or are cut follow the design.
  void FitToPage(const JOV_Rect<double>& objects, double dMatWidth, double dMatHeight,
                 std::vector<Outline> outlines = {}, std::vector<Outline> hidden = {});

  friend bool operator==(const JOV_VektTilingData& a, const JOV_VektTilingData& b) {
    return a.m_Columns == b.m_Columns && a.m_Rows == b.m_Rows && a.m_vTiles == b.m_vTiles;
  }

 private:
  void Set(Division& division, Division value);

  Division m_Columns;
  Division m_Rows;
  std::vector<Tile> m_vTiles;
  Design m_Design;
};
