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

/// Stands in for what objects can't carry.
inline constexpr Rgb kUnknownPaint = {0.75, 0.75, 0.75};

/// One clip, within those before it.
struct Clip {
  std::shared_ptr<const Clip> outer;
  size_t depth = 1;
  Path path;
  ObjectFillRule rule = ObjectFillRule::kWinding;
  /// A mask has this in the place of a path: it paints what the content is seen through.
  std::function<void()> paintMask;
  std::optional<Rgb> backdrop;  // of a mask, where it paints nothing
  bool isFrame = false;         // the box around a form or cell, which nobody drew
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
  bool hasWhitePictures = false;  // in a mask that goes by their opacity alone
  std::shared_ptr<const Clip> clip;

  void AddClip(Clip inner);
  /// To two opposite corners in the current coordinates, if there are such.
  void ClipToBox(const Numbers& box);
};

/// This program's own files mark each shape with it and the number of the line type. Others pass
/// over that.
inline constexpr char kLineTypeMark[] = "Marlune_LineType";

/// Turns painting into the builder's objects. Clips belong to the states and may come and go in any
/// order; their groups are opened only when something is painted in them.
class Painter {
 public:
  /// What the objects are called that have no name in the file.
  struct Names {
    bool areCounted = false;  // "<clipped 1>" and so on
    const char* clipGroup = "<ClipPath>";
    const char* clipShape = "";
    const char* picture = "";
  };

  /// The page has this many units to the point, and y upwards.
  Painter(ObjectBuilder& builder, const Names& names, double unitsPerPoint = 1);

  void Fill(const Path& path, ObjectFillRule rule, const State& state);
  void Stroke(const Path& path, const State& state);
  /// Fills the clip, or without one the page, with a gradient in the state's coordinates. It is cut
  /// where the clip is an outline of the drawing. `box` is the shading's own, if it has one. For a
  /// gradient that objects can't carry the outline is grey, and a page stays as it is.
  void Shade(const std::optional<JOV_VektGradient>& gradient, const Numbers& box, const Path& page,
             State state);
  /// The picture covers the unit square of the placing, its first row at y = 0. Null is noted as a
  /// gap.
  void Picture(std::shared_ptr<const JOV_VektPicture> picture, const Matrix3x3& placing,
               const State& state);

  /// What follows has the line type of the mark, and counts even where its paint is clear. Any
  /// other mark ends that.
  void SetLineType(std::string_view mark);

  /// What is painted between these two comes as a hidden group.
  void BeginHidden(const JOV_String& name);
  void EndHidden();

  ObjectBuilder& GetBuilder() { return m_builder; }

 private:
  void EnterClip(const std::shared_ptr<const Clip>& clip);
  void Open(const Clip& clip);
  void Trace(const Path& path);
  bool IsSeen(const Ink& ink) const;
  ImportPaint MakeFill(const Ink& ink, ObjectFillRule rule);
  /// For filling the path.
  ImportPattern MakePattern(const Ink& ink, const Path& path);
  /// A mask or cell is a page of its own, with clips of its own.
  void PaintApart(const std::function<void()>& paint);

  ObjectBuilder& m_builder;
  Names m_names;
  int m_nClips = 0;
  int m_nMasks = 0;
  std::optional<int> m_lineType;
  double m_fRounding;  // by which writers miss a point that they give twice
  std::vector<std::shared_ptr<const Clip>> m_vOpen;
  std::shared_ptr<const Clip> m_pShaded;  // the last outline that got a gradient
};

}  // namespace paint
