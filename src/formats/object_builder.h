#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "document/operations/operation.h"
#include "formats/import_result.h"

class JOV_VektPicture;

/// A cell that is laid side by side over what is filled with it.
struct ImportPattern {
  JOV_Rect<double> cell;
  JOV_Point<double> step;  // to the next cell
  Matrix3x3 matrix;        // from these coordinates to the reader's
  /// Draws one cell into the builder, through this matrix.
  std::function<void(const Matrix3x3&)> drawCell;
  /// What is filled is a rectangle: a single cell in it is how some writers place a drawing, which
  /// is cut as such.
  bool isPlaced = false;
};

/// How an outline is painted. The stroke's width, the dashes and the gradient are in the
/// coordinates of the builder's matrix, as the outline was.
struct ImportPaint {
  JOV_VektAppearance look;  // at first black, filled and stroked
  std::vector<double> dashes;
  JOV_String name;
  std::optional<ImportPattern> pattern;  // the fill of the look stands in where it can't be laid
  bool isStrokeBelow = false;            // the fill covers what it has in common with the stroke
  bool isOwn = false;                    // from our own files, which say what is cut

  static ImportPaint Fill(const JOV_Color& color, ObjectFillRule rule = ObjectFillRule::kEvenOdd);
  /// A width of 0 is a thin line, whatever the matrix and the units.
  static ImportPaint Stroke(const JOV_Color& color = JOV_Color::kBlack, double width = 0);
  /// By the number that our own files give beside the look.
  void SetLineType(double number);
};

/// Makes the objects of an import. A reader draws into it as onto a page:
///
///     builder.SetUnits(kDocumentUnitsPerInch / 25.4, ObjectBuilder::kYUp);
///     builder.MoveTo({0, 0});
///     builder.LineTo({10, 0});
///     builder.Paint(ImportPaint::Stroke());
///
/// - What is painted later lies on top. Empty shapes and groups go.
/// - What is filled is closed, so that what is seen is what is cut.
/// - One shape is one object: a stroke of the outline just filled joins it. Where an object can't
///   show both (dashes, a stroke that stays open or lies below), they are a group in which the area
///   is cut and the stroke only printed. A pattern is a clipping group, whose frame is cut.
/// - A clip is its group's last child and never cut; one that hides nothing is dropped.
/// - At the limits (foundation/limits.h), or when the import is cancelled, it stops and takes no
///   more. Readers look at IsStopped in their loops.
class ObjectBuilder {
 public:
  using Point = JOV_Point<double>;
  /// Paths as they were drawn, in document units.
  using Outline = std::vector<JOV_VektPath>;
  enum YAxis { kYDown, kYUp };

  /// A larger file may make more.
  explicit ObjectBuilder(uint64_t fileSize = 0);

  // Coordinates go through the matrix and then the units, as both are when a point is given.

  void SetUnits(double documentUnitsPerUnit, YAxis yAxis = kYDown);
  void SetMatrix(const Matrix3x3& matrix);
  /// A rectangle that a viewer shows as the page, perhaps with nothing beyond it.
  void AddPage(const JOV_Rect<double>& box, bool bClips = false);
  const Matrix3x3& GetMatrix() const { return m_mMatrix; }
  /// Both together: from the reader's coordinates to document units.
  const Matrix3x3& GetFullMatrix() const { return m_mFull; }
  /// By how much that makes lengths longer, on average.
  double GetScale() const;

  // The outline. A line or curve without a current point begins at its own first point; after
  // ClosePath it begins where that path did.

  void MoveTo(Point to);
  void LineTo(Point to);
  void CurveTo(Point control1, Point control2, Point to);
  void QuadTo(Point control, Point to);
  /// The points center + a cos t + b sin t for t from `start` on, in radians; a line leads there
  /// from the current point. For a circle a is (r, 0) and b is (0, r).
  void Arc(Point center, Point a, Point b, double start, double sweep);
  void ClosePath();
  void AddRect(const JOV_Rect<double>& rect);
  /// From the left, over the side of the smaller y.
  void AddEllipse(Point center, double radiusX, double radiusY);
  std::optional<Point> GetCurrentPoint() const;
  const Outline& GetOutline() const { return m_vOutline; }
  Outline TakeOutline() { return std::exchange(m_vOutline, {}); }
  void SetOutline(Outline outline) { m_vOutline = std::move(outline); }

  // Objects. The answers are null where nothing was made, and hold until the group ends.

  /// Makes a shape of the outline, which is empty afterwards.
  JOV_VektObject* Paint(const ImportPaint& paint);
  /// Fills the innermost clip with the paint's fill. Null without one.
  JOV_VektObject* PaintClip(const ImportPaint& paint);
  /// The picture fills the square from (0, 0) to (1, 1), its first row at y = 0. It comes of
  /// JOV_VektPicture::FromData or FromImage; null is noted as a gap. In a mask that goes by opacity
  /// alone it is white.
  JOV_VektObject* Picture(std::shared_ptr<const JOV_VektPicture> picture, double opacity = 1,
                          bool bWhite = false);
  /// For what only one format has, such as texts. It comes in document units.
  JOV_VektObject* AddObject(std::unique_ptr<JOV_VektObject> object);

  // Groups. Each Begin, and Clip, has its EndGroup; Finish ends those that are left open.

  void BeginGroup(const JOV_String& name = {});
  /// These begin a group whose clip or mask is what is painted up to BeginContent.
  void BeginClip(const JOV_String& name = "<clipped>", const char* clipName = "<ClipPath>");
  /// A mask has the backdrop's colour wherever nothing is painted in it. One that only crops
  /// becomes a clip (formats/hard_mask.h), unless a gap was noted in it.
  void BeginMask(const JOV_String& name = "<masked>", std::optional<JOV_Color> backdrop = {});
  void BeginContent();
  /// The same in short, with the outline as the clip.
  void Clip(ObjectFillRule rule);
  /// Answers the group, if it stays.
  JOV_VektObject* EndGroup();

  // The result.

  /// Counts work that makes nothing, such as following references. False when stopped.
  bool Step(uint64_t steps = 1);
  bool IsStopped() const { return m_bStopped; }
  void NoteGap(ImportGaps gap) { m_nGaps |= gap; }
  void Note(unsigned note) { m_nNotes |= note; }
  /// The outline is where registration marks are wanted; it makes no object.
  void PlaceMarks();
  /// The layer of all objects outside open groups, for work on the whole.
  JOV_VektObject& GetTop() { return *m_vLevels.front().group; }
  /// Ends the drawing of artwork: takes in its masks (formats/masked_picture.h) and makes it fit
  /// for a blade (formats/cut_review.h).
  void ReviewCuts();
  /// With `bToOrigin` the box of the objects begins at (0, 0).
  ImportResult Finish(bool bToOrigin);

 private:
  struct Level {
    std::unique_ptr<JOV_VektObject> group;
    JOV_VektObject::ClipType clipType = JOV_VektObject::kNoClip;
    std::unique_ptr<JOV_VektObject> clip;  // from BeginContent on
    bool isClip = false;                   // of the level before
    size_t clipFills = 0;                  // children made by PaintClip
    std::optional<JOV_Color> backdrop;
    unsigned gaps = 0;  // of the mask, and before that of all around it
  };

  void BeginClipped(JOV_VektObject::ClipType type, const JOV_String& name, const char* clipName);
  /// The path that goes on; it begins at the point when there is none.
  JOV_VektPath& GetOpenPath(Point first);
  void Stop();
  bool Count(uint64_t objects, uint64_t nodes);
  CutDrawType GetCutType(const ImportPaint& paint) const;
  JOV_VektObject* AddShape(Outline outline, const ImportPaint& paint, bool bFill, bool bStroke);
  JOV_VektObject* PaintClip(const JOV_VektObject& clip, ImportPaint paint);
  JOV_VektObject* AddPattern(const Outline& outline, const ImportPaint& paint);
  void ApplyStroke(JOV_VektObject& shape, const ImportPaint& paint) const;
  /// In document units. All 0 for a solid line, which programs also write as dashes without gaps.
  std::array<double, 10> GetDashes(const ImportPaint& paint) const;
  JOV_VektObject* AddStroke(Outline outline, const ImportPaint& paint);
  JOV_VektObject* Add(std::unique_ptr<JOV_VektObject> object);

  Matrix3x3 m_mMatrix;
  Matrix3x3 m_mUnits;
  Matrix3x3 m_mFull;
  Outline m_vOutline;
  std::vector<Level> m_vLevels;
  /// Cut of the last object, if that has no stroke yet: a shape, or the frame of a pattern.
  JOV_VektObject* m_pFilled = nullptr;
  std::vector<JOV_Rect<double>> m_vPages;  // in document units
  std::optional<JOV_Rect<double>> m_rcShown;
  std::optional<JOV_Rect<double>> m_rcMarks;
  int64_t m_nObjectsLeft;
  int64_t m_nNodesLeft;
  int64_t m_nWeightLeft;  // of what is cut in the end
  double m_fLeftInCells;  // objects
  int m_nPatternDepth = 0;
  bool m_bIsInPattern = false;    // what fills one is only printed
  std::set<uint64_t> m_Placed;    // pictures, by their numbers
  uint64_t m_nRepeatedBytes = 0;  // of those placed again
  /// Made of others, by their numbers.
  std::map<uint64_t, std::shared_ptr<const JOV_VektPicture>> m_White;
  unsigned m_nGaps = 0;
  unsigned m_nNotes = 0;
  bool m_bStopped = false;
};
