/*
 * Lays a picture as tiles over an object and keeps them in place when the object changes.
 * GetPlacing turns the settings into one matrix from the unit square of the first tile to the
 * page, and SetStart works back from a point on the page to the origins. Both depend on size,
 * angle and shear, so whatever changes those must do it before calling SetStart. Render uses the
 * matrix directly for plain tiles; mirrored or shifted ones are first built into a cell of two by
 * two, which then repeats like a single tile.
 */
#include "document/pictures/pattern_fill.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <tuple>

#include <cairo.h>

#include "document/appearance/appearance.h"
#include "document/paths/path_list.h"
#include "document/pictures/fill_pattern.h"
#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "geometry/matrix.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

using Surface = JOV_VektPicture::Surface;
using SurfacePtr = std::shared_ptr<const Surface>;

// Keeps infinity and NaN out of the matrices, where one such value would spoil the whole placing.
double OrZero(double value) { return std::isfinite(value) ? value : 0; }

/// With its sign: as a shear, -10 degrees are not 350.
double ToRadians(double degrees) { return std::fmod(OrZero(degrees), 360) * kDegree; }

/// Where the tiles begin, at 0 or before it. Every second one may be mirrored or shifted, so an
/// origin of more than a tile counts, too.
double GetStart(double origin, double tile) {
  // The result is above -2 * tile and at most 0. With tiles of 100, an origin of -130 gives -30,
  // 30 gives -70, and 130 gives 30 and then -170.
  if (!(origin > 0)) return std::fmod(OrZero(origin), tile);
  const double start = std::fmod(OrZero(origin), 2 * tile) - tile;
  return start > 0 ? start - 2 * tile : start;
}

/// The origin by which tiles begin there: where it can be, the near edge of the tile that is seen
/// most, which so stays when the tiles get another size.
double GetOrigin(double start, double tile) {
  // Undoes GetStart up to whole pairs of tiles. With tiles of 100, a start of -70 becomes the
  // origin 30, -30 stays -30, and -170 becomes 30 by the remainder and then 130.
  const double slack = tile * 1e-6;
  double rest = std::remainder(start, 2 * tile);
  // A hair below a full tile is the same place as a hair below minus one, and is treated like it,
  // so that rounding doesn't make the origin jump.
  if (rest > tile - slack) rest -= 2 * tile;
  if (rest > slack) return rest + tile;
  // At 0 it would be the tile before that one.
  return rest < -tile / 2 ? std::max(rest + tile, slack) : std::min(rest, 0.0);
}

// Works in tile units, where a tile is a unit square. Nodes from 0.95 to 2.05 count as inside tile
// 1: the slack lifts 0.95 over the edge and allows up to 2.1.
bool IsInOneTile(const JOV_VektPathList& outline, const Matrix3x3& placing) {
  constexpr double kSlack = 0.1;
  const Matrix3x3 toTiles = placing.Inverse();
  JOV_Point<double> least(kFarthest, kFarthest), most(-kFarthest, -kFarthest);
  for (const auto& path : outline.GetPaths())
    for (const auto& node : path->GetNodes()) {
      const auto [x, y] = toTiles.Map({node.m_dX, node.m_dY});
      least = {std::min(least.x, x), std::min(least.y, y)};
      most = {std::max(most.x, x), std::max(most.y, y)};
    }
  const JOV_Point<double> tile(std::floor(least.x + kSlack), std::floor(least.y + kSlack));
  return most.x < tile.x + 1 + kSlack && most.y < tile.y + 1 + kSlack;
}

/// How the second row or column lies in a cell of two by two tiles.
struct CellLayout {
  // Counted in pixels of the surface that is being repeated, whose size may differ from the
  // picture's.
  JOV_Point<long> shift;  // of the second row across, of the second column down, in pixels
  bool mirrorH = false;
  bool mirrorV = false;
  friend bool operator==(const CellLayout&, const CellLayout&) = default;
};

SurfacePtr MakeCell(const Surface& tile, const CellLayout& layout) {
  const long width = 2 * tile.width, height = 2 * tile.height;
  auto pixels = std::make_unique_for_overwrite<uint8_t[]>(size_t(4 * width * height));
  // From a place in the cell to one in the tile, along one side.
  const auto within = [](long place, long side, bool mirrored) {
    // For a side of 4, the places 0 to 7 read 0 1 2 3 3 2 1 0 when mirrored, and 0 1 2 3 twice
    // when not. The place must not be negative, or the remainder would be, too; the shifts from
    // Render are 0 or more.
    place %= 2 * side;
    return place < side ? place : mirrored ? 2 * side - 1 - place : place - side;
  };
  uint8_t* to = pixels.get();
  for (long y = 0; y < height; ++y)
    for (long x = 0; x < width; ++x, to += 4) {
      const long fromX =
          within(x + (y < tile.height ? 0 : layout.shift.x), tile.width, layout.mirrorH);
      const long fromY =
          within(y + (x < tile.width ? 0 : layout.shift.y), tile.height, layout.mirrorV);
      std::memcpy(to, &tile.pixels[size_t(4 * (fromY * tile.width + fromX))], 4);
    }
  return std::make_shared<Surface>(Surface{width, height, tile.opaque, std::move(pixels)});
}

/// The letters of a text and the redraws of a drag all ask for the same one.
SurfacePtr GetCell(const SurfacePtr& tile, const CellLayout& layout) {
  // One cell per thread is remembered. The tile is held weakly, so this doesn't keep its pixels
  // alive; once it is gone, lock() gives null and the cell is built anew. The tile passed in must
  // not be null.
  thread_local struct {
    std::weak_ptr<const Surface> tile;
    CellLayout layout;
    SurfacePtr cell;
  } last;
  if (last.tile.lock() != tile || last.layout != layout)
    last = {tile, layout, MakeCell(*tile, layout)};
  return last.cell;
}

}  // namespace

bool operator==(const std::shared_ptr<const JOV_VektPatternFill>& a,
                const std::shared_ptr<const JOV_VektPatternFill>& b) {
  // Compares the fills and not just the pointers; two nulls are equal, and null differs from any
  // fill.
  return a.get() == b.get() || (a && b && *a == *b);
}

bool JOV_VektPatternFill::operator==(const JOV_VektPatternFill& other) const {
  const auto settings = [](const JOV_VektPatternFill& p) {
    return std::tie(p.m_nSourceType, p.m_nDataId3, p.m_nDataId4, p.m_fOriginX, p.m_fOriginY,
                    p.m_fWidth, p.m_fHeight, p.m_fRotate, p.m_fSkew, p.m_nOffsetType, p.m_fOffset,
                    p.m_bTransformSync, p.m_bMirrorH, p.m_bMirrorV);
  };
  const auto &a = m_pPicture, &b = other.m_pPicture;
  // When both follow their objects, their placing is ignored, as each object's own transforms have
  // changed it. Pictures match as the same object or by equal data.
  return ((m_bTransformSync && other.m_bTransformSync) || settings(*this) == settings(other)) &&
         (a == b || (a && b && a->GetData() == b->GetData()));
}

bool JOV_VektPatternFill::SetImageFile(const JOV_Path& path) {
  // A file that is already in use isn't read again.
  if (m_pPicture && path.Equals(m_pathSource)) return true;
  JOV_VektPicture::Ptr picture = LoadPatternPicture(path);
  if (!picture) return false;
  SetPicture(std::move(picture));
  m_pathSource = path;
  return true;
}

void JOV_VektPatternFill::SetPicture(JOV_VektPicture::Ptr picture) {
  m_pPicture = std::move(picture);
  m_nDpiX = m_pPicture ? m_pPicture->GetResolution().x : 72;
  m_nDpiY = m_pPicture ? m_pPicture->GetResolution().y : 72;
}

double JOV_VektPatternFill::GetImageWidthInches() const {
  // Without a picture this is 1 pixel at 72 per inch, so the size stays above 0 and Cover can
  // divide by it.
  return double(m_pPicture ? m_pPicture->GetWidth() : 1) / double(m_nDpiX > 0 ? m_nDpiX : 72);
}

double JOV_VektPatternFill::GetImageHeightInches() const {
  return double(m_pPicture ? m_pPicture->GetHeight() : 1) / double(m_nDpiY > 0 ? m_nDpiY : 72);
}

// Matrices apply from left to right: the tile is sheared first and then turned. The shear is the
// angle in radians, not its tangent, so 45 degrees move a point by about 0.785 for each unit down.
// Transform computes m_fSkew by the same rule.
Matrix3x3 JOV_VektPatternFill::GetSlant() const {
  const double angle = ToRadians(m_fRotate), sine = std::sin(angle), cosine = std::cos(angle);
  return Matrix3x3::Affine(1, 0, ToRadians(m_fSkew), 1, 0, 0) *
         Matrix3x3::Affine(cosine, sine, -sine, cosine, 0, 0);
}

JOV_Point<double> JOV_VektPatternFill::GetTileSize() const {
  // At least one document unit, because GetStart divides by the size and the placing has to be
  // invertible.
  return {std::clamp(OrZero(m_fWidth) * kDocumentUnitsPerInch, 1.0, kFarthest),
          std::clamp(OrZero(m_fHeight) * kDocumentUnitsPerInch, 1.0, kFarthest)};
}

Matrix3x3 JOV_VektPatternFill::GetPlacing(const JOV_Rect<double>& box) const {
  const auto [width, height] = GetTileSize();
  // Scales and moves the unit square to the upright first tile, then slants it about the centre of
  // the box. A box with another centre therefore moves the tiles even when the origins stay the
  // same.
  return Matrix3x3::Affine(width, 0, 0, height,
                           box.left + GetStart(m_fOriginX * kDocumentUnitsPerInch, width),
                           box.top + GetStart(m_fOriginY * kDocumentUnitsPerInch, height)) *
         GetSlant().About(box.Center());
}

void JOV_VektPatternFill::SetStart(JOV_Point<double> start, const JOV_Rect<double>& box) {
  const auto [width, height] = GetTileSize();
  // Takes the slant back about the same centre that GetPlacing uses, so that the distance to the
  // box's corner can be measured along upright axes.
  const JOV_Point<double> upright = GetSlant().About(box.Center()).Inverse().Map(start);
  m_fOriginX = GetOrigin(upright.x - box.left, width) / kDocumentUnitsPerInch;
  m_fOriginY = GetOrigin(upright.y - box.top, height) / kDocumentUnitsPerInch;
}

// With upright tiles of 100 and the origin 0, a left edge that goes from 0 to 30 makes the origin
// -30, so a tile still begins at 0 on the page.
void JOV_VektPatternFill::ChangeBox(const JOV_Rect<double>& from, const JOV_Rect<double>& to) {
  SetStart(GetPlacing(from).Map({0, 0}), to);
}

void JOV_VektPatternFill::Transform(const Matrix3x3& matrix, const JOV_Rect<double>& from,
                                    const JOV_VektPathList& outline) {
  const Matrix3x3 before = GetPlacing(from), after = before * matrix;
  JOV_Point<double> across(after.m11, after.m12), down(after.m21, after.m22);
  // A negative product means that the tile was flipped, which width, height, angle and shear can't
  // express. One side is turned back: the one down if the side across still points roughly its old
  // way, else the one across.
  if (Cross(across, down) < 0) {
    const bool isUpsideDown = Dot(across, {before.m11, before.m12}) > 0;
    JOV_Point<double>& turned = isUpsideDown ? down : across;
    turned = turned * -1;
    // After turning a side back, the tile in sight is the one before the start, an odd one, and so
    // the mirror setting flips it. For a flip of 0 to 100 onto itself, the start is at 100 and the
    // picture is seen in tile -1.
    if (IsInOneTile(outline, after)) (isUpsideDown ? m_bMirrorV : m_bMirrorH) = true;
  }
  // The height is measured at right angles to the side across. Sides of (100, 0) and (20, 50) give
  // width 100, height 5000 / 100 = 50 and a shear of 2000 / 100 / 50 = 0.4 radians.
  const double width = Length(across), height = Cross(across, down) / width;
  // Must come before the new size is stored: the offset grows by the ratio of new to old along its
  // own direction.
  const auto [oldWidth, oldHeight] = GetTileSize();
  m_fOffset *= m_nOffsetType == kColumn ? height / oldHeight : width / oldWidth;
  m_fWidth = width / kDocumentUnitsPerInch;
  m_fHeight = height / kDocumentUnitsPerInch;
  m_fRotate = std::atan2(across.y, across.x) / kDegree;
  // Kept short of a full turn, because ToRadians would take 360 degrees for 0.
  m_fSkew = std::clamp(Dot(across, down) / width / height / kDegree, -359.0, 359.0);
  // Last, since SetStart reads the size, angle and shear that were just set.
  SetStart(after.Map({0, 0}), outline.GetCurveBounds());
}

void JOV_VektPatternFill::Cover(const JOV_VektPathList& outline) {
  constexpr double kMargin = 1.02;  // or the far edge shows the next tile
  const Matrix3x3 slant = GetSlant();
  // The outline is measured with the slant taken back, which gives the upright rectangle that one
  // tile has to cover.
  JOV_Rect<double> seen;
  for (const auto& path : outline.GetPaths())
    seen = Unite(seen, path->GetCurveBounds(slant.Inverse()));
  const double ratio = GetImageHeightInches() / GetImageWidthInches();
  // The larger of two needs: for 100 by 80 and a ratio of 0.5, the height asks for a width of 160,
  // and with the margin the tile becomes 163.2 by 81.6.
  const double width = kMargin * std::max(seen.Width(), seen.Height() / ratio);
  m_fWidth = width / kDocumentUnitsPerInch;
  m_fHeight = m_fWidth * ratio;
  const JOV_Point<double> middle = seen.Center();
  // The tile is centred on the outline while upright and its corner then slanted, because SetStart
  // expects a point on the page.
  SetStart(slant.Map({middle.x - width / 2, middle.y - width * ratio / 2}),
           outline.GetCurveBounds());
}

void JOV_VektPatternFill::Render(JOV_GfxContext2d& context, const JOV_Rect<double>& box,
                                 double alpha) const {
  if (!m_pPicture) return;
  Matrix3x3 placing = GetPlacing(box);

  const bool plain = m_nOffsetType == kNoOffset && !m_bMirrorH && !m_bMirrorV;
  // From a pixel of the picture to the unit square; joined with the placing, it tells GetSurface
  // how large a pixel comes out.
  const Matrix3x3 perPixel =
      Matrix3x3::Scale(1 / double(m_pPicture->GetWidth()), 1 / double(m_pPicture->GetHeight()));
  SurfacePtr surface = m_pPicture->GetSurface(context, perPixel * placing, plain ? 16000 : 4096);
  if (surface && !plain) {
    const auto getShift = [this](OffsetType type, double side, long pixels) {
      // The shift is where the second row begins to read in the tile. An offset of 25 on a side of
      // 100 starts at 75, so 200 pixels are read from 150 on and the row appears 25 further along.
      const double offset = std::fmod(OrZero(m_fOffset) * kDocumentUnitsPerInch, side);
      const double shift = -GetStart(offset, side) / side;
      return type == m_nOffsetType ? std::lround(shift * double(pixels)) : 0;
    };
    const auto [width, height] = GetTileSize();
    const JOV_Point shift(getShift(kRow, width, surface->width),
                          getShift(kColumn, height, surface->height));
    surface = GetCell(surface, {shift, m_bMirrorH, m_bMirrorV});
    // The cell holds two tiles each way, so its unit square has to cover twice the length; the
    // start stays the same.
    placing = Matrix3x3::Scale(2, 2) * placing;
  }

  // Counted from a tile that is in sight: cairo loses its way in a pattern far from the origin.
  cairo_t* cairo = context.GetCairo();
  JOV_Rect<double> sight;
  cairo_clip_extents(cairo, &sight.left, &sight.top, &sight.right, &sight.bottom);
  const JOV_Point<double> tile = placing.Inverse().Map(sight.Center());
  // Moves by whole repeats, which leaves the look unchanged. It has to follow the doubling above:
  // a step of one tile would swap the plain rows with the mirrored or shifted ones.
  placing = Matrix3x3::Translation(std::floor(tile.x), std::floor(tile.y)) * placing;

  context.Save();
  if (SetSourceSurface(context, surface, placing, true)) cairo_paint_with_alpha(cairo, alpha);
  context.Restore();
}

// The order and the widths of the fields must match ReadBinary, with the vertical mirror before
// the horizontal one. Numbers are narrowed to float, and the source type, path and library numbers
// are not part of the record.
void JOV_VektPatternFill::WriteBinary(JOV_BitStream& stream) const {
  stream.WriteUInt32(0);  // the version
  for (const double value : {m_fOriginX, m_fOriginY, m_fWidth, m_fHeight})
    stream.WriteFloat(float(value));
  stream.WriteUInt8(uint8_t(m_nOffsetType));
  for (const double value : {m_fOffset, m_fRotate, m_fSkew}) stream.WriteFloat(float(value));
  for (const bool value : {m_bTransformSync, m_bMirrorV, m_bMirrorH}) stream.WriteUInt8(value);
  stream.WriteUInt16(uint16_t(m_pPicture ? m_pPicture->GetWidth() : 0));
  stream.WriteUInt16(uint16_t(m_pPicture ? m_pPicture->GetHeight() : 0));
  if (m_pPicture) return m_pPicture->WriteBinary(stream);
  // These zeros take the place of the picture's own record.
  stream.WriteUInt8(0);
  stream.WriteUInt32(0);
}

void JOV_VektPatternFill::ReadBinary(JOV_BitReader& reader) {
  reader.ReadUInt32();
  for (double* value : {&m_fOriginX, &m_fOriginY, &m_fWidth, &m_fHeight})
    *value = OrZero(reader.ReadFloat());
  const uint8_t offsetType = reader.ReadByte();
  // An unknown kind of offset is read as none, so the enum holds no other value than its three.
  m_nOffsetType = offsetType <= kColumn ? OffsetType(offsetType) : kNoOffset;
  for (double* value : {&m_fOffset, &m_fRotate, &m_fSkew}) *value = OrZero(reader.ReadFloat());
  for (bool* value : {&m_bTransformSync, &m_bMirrorV, &m_bMirrorH}) *value = reader.ReadByte();
  reader.ReadUInt32();  // the size, which the picture knows itself
  // Goes through SetPicture so that the resolution is set along with the picture.
  SetPicture(JOV_VektPicture::ReadBinary(reader));
}
