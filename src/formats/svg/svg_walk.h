#pragma once

#include <unordered_map>
#include <vector>

#include "formats/importer.h"
#include "formats/object_builder.h"
#include "formats/svg/svg_document.h"
#include "formats/svg/svg_paint.h"

class JOV_VektPicture;

/// Draws an SVG document into a builder, element by element. Definitions are drawn where they are
/// used; a reference to something that is being drawn is passed over.
class SvgWalk {
 public:
  SvgWalk(const SvgDocument& document, const ImportOptions& options, ObjectBuilder& builder)
      : m_document(document), m_options(options), m_result(builder), m_pBuilder(&builder) {}

  void Run();

 private:
  using Rect = JOV_Rect<double>;
  enum Purpose { kArtwork, kClipping, kMasking, kPattern, kMeasuring };

  /// What an element is drawn with.
  struct State {
    SvgStyle style;
    SvgMeasure measure;
    Matrix3x3 matrix;
    double opacity = 1;  // with that of the groups around it
    Purpose purpose = kArtwork;
    bool isInHiddenGroup = false;
    bool isAlphaMask = false;         // only where it is painted counts, not in which colour
    const SvgElement* use = nullptr;  // that names this very element
  };
  using Drawing = void (SvgWalk::*)(const SvgElement&, const State&);

  // svg_walk.cpp
  static Drawing FindDrawing(const SvgElement& element, const State& state);
  SvgStyle Cascade(const SvgElement& element, const SvgStyle& outer);
  /// The style of a definition comes from where it stands, not from where it is used.
  const SvgStyle& GetStyleInPlace(const SvgElement& element);
  const SvgElement* FindUnused(std::string_view reference, std::string_view name = {}) const;
  /// `box` is what "transform-box" names, unless that is the viewport.
  Matrix3x3 GetTransform(const SvgStyle::Own& style, SvgMeasure measure,
                         std::optional<Rect> box = {});
  /// What the style asks for and objects can't show.
  void NoteLostLooks(const SvgElement& element, const SvgStyle& style);
  void Draw(const SvgElement& element, const State& outer);
  void DrawChildren(const SvgElement& element, const State& state);
  void DrawDefinition(const SvgElement& definition, State state, Purpose purpose);
  void DrawGroup(const SvgElement& element, const State& state);
  void DrawSwitch(const SvgElement& element, const State& state);
  void DrawUse(const SvgElement& element, const State& state);
  void DrawViewport(const SvgElement& element, const State& state);
  void DrawText(const SvgElement& element, const State& state);
  /// These answer how many groups they have begun.
  int BeginClips(const SvgElement& element, Drawing drawing, const State& state);
  int BeginClipRect(const Rect& rect, const Matrix3x3& matrix);
  /// The box of an element in its own coordinates.
  Rect Measure(const SvgElement& element, Drawing drawing, State state);

  // svg_walk_shapes.cpp
  void DrawShape(const SvgElement& element, const State& state);
  void DrawImage(const SvgElement& element, const State& state);
  Rect GetOutlineBox() const;
  /// Sets the fill of a look; none for a pattern, which is answered.
  const SvgElement* ChoosePaint(const SvgPaint& paint, double opacity, const State& state,
                                JOV_VektAppearance& look);
  void ChooseStroke(const State& state, ImportPaint& paint);
  /// Nothing for one that has no cells.
  std::optional<ImportPattern> MakePattern(const SvgElement& pattern, State state);

  const SvgDocument& m_document;
  const ImportOptions& m_options;
  ObjectBuilder& m_result;
  ObjectBuilder* m_pBuilder;  // another while something is measured
  std::vector<const SvgElement*> m_vUnderWay;
  std::unordered_map<const SvgElement*, SvgStyle> m_mapStyles;
  std::unordered_map<const SvgElement*, Rect> m_mapBoxes;  // see Measure
  std::unordered_map<std::string_view, std::shared_ptr<const JOV_VektPicture>> m_mapPictures;
  size_t m_nShown = 0;  // objects that are not hidden
};
