#pragma once

#include "formats/object_builder.h"
#include "formats/paint/color_space.h"
#include "formats/paint/path.h"

namespace paint {

struct State;

/// A cell that is laid side by side over whatever is filled with it.
struct Tiling {
  JOV_Rect<double> box;
  double stepX = 0;
  double stepY = 0;
  /// Paints one cell, beginning with this state.
  std::function<void(const State&)> paintCell;

  static Tiling Read(const Value& pattern, std::function<void(const State&)> paintCell);
};

/// What a fill or a stroke is painted with: a colour, or a pattern where one is set.
struct Ink {
  SharedColorSpace space = GetDeviceColorSpace(1);
  Rgb color;
  double alpha = 1;
  std::shared_ptr<const JOV_VektGradient> gradient;
  std::shared_ptr<const Tiling> tiling;
  Matrix3x3 patternMatrix;  // from the coordinates of either to the page

  void SetColor(SharedColorSpace newSpace, std::span<const double> components);
};

/// One clip, within those before it.
struct Clip {
  std::shared_ptr<const Clip> outer;
  size_t depth = 1;
  Path path;
  ObjectFillRule rule = ObjectFillRule::kWinding;
  /// A mask has this in the place of a path: it paints what the content is seen through.
  std::function<void()> paintMask;
};

/// The graphics state, as far as it shows in objects.
struct State {
  Matrix3x3 matrix;  // to the page
  Ink fill;
  Ink stroke;
  double lineWidth = 1;
  int lineCap = 0;
  int lineJoin = 0;
  double miterLimit = 10;
  Numbers dashes;
  BlendMode blendMode = BlendMode::kNormal;
  std::shared_ptr<const Clip> clip;

  void AddClip(Clip inner);
  /// To two opposite corners in the current coordinates, if there are such.
  void ClipToBox(const Numbers& box);
};

/// Turns painting into the builder's objects. Clips belong to the states and may come and go in any
/// order; their groups are opened only when something is painted in them.
class Painter {
 public:
  /// The page has this many units to the point, and y upwards.
  explicit Painter(ObjectBuilder& builder, double unitsPerPoint = 1);

  void Fill(const Path& path, ObjectFillRule rule, const State& state);
  void Stroke(const Path& path, const State& state);
  /// Fills the clip, or without one the page, with a gradient in the state's coordinates.
  void Shade(const JOV_VektGradient& gradient, const Path& page, const State& state);
  /// The picture covers the unit square of the placing, its first row at y = 0. Null is noted as a
  /// gap.
  void Picture(std::shared_ptr<const JOV_VektPicture> picture, const Matrix3x3& placing,
               const State& state);

  ObjectBuilder& GetBuilder() { return m_builder; }

 private:
  void EnterClip(const std::shared_ptr<const Clip>& clip);
  void Open(const Clip& clip);
  void Trace(const Path& path);
  ImportPaint MakeFill(const Ink& ink, ObjectFillRule rule);
  bool Tile(const Path& path, ObjectFillRule rule, const State& state);

  ObjectBuilder& m_builder;
  double m_fRounding;  // by which writers miss a point that they give twice
  std::vector<std::shared_ptr<const Clip>> m_vOpen;
  JOV_VektObject* m_pFilled = nullptr;  // the last object, if it is a fill
  Path m_filledPath;
  int m_nTilingDepth = 0;
  size_t m_nCells = 0;
};

}  // namespace paint
