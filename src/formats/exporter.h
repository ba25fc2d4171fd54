#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "document/objects/object.h"
#include "formats/render_settings.h"

/// The choices of the export windows, and what the caller knows of page and cutter.
struct JOV_VektExportOptions {
  enum Units : int { kPixels = 0, kInches = 1, kCentimeters = 2, kMillimeters = 3 };
  enum Origin : int { kTopLeft = 0, kTopRight = 1, kBottomLeft = 2, kBottomRight = 3 };

  double fDpi = 72;
  Units nUnits = kPixels;
  bool bSelectionOnly = false;
  /// Plain outlines and colours at 72 to the inch, for programs that know nothing else.
  bool bDesignSpaceCompatible = false;
  /// In inches, as the canvas shows the mat. While a tile is written, the tile's.
  double fPageWidth = 1;
  double fPageHeight = 1;
  /// In inches, for files that go to a cutter. Without it they take the page.
  std::optional<JOV_Rect<double>> rcCutArea;
  /// The mat's arrow is at its left edge and not at the top. A page that is no mat has none.
  std::optional<bool> bArrowAtLeft;

  /// The registration marks, as a group. They come last, selected or not, and in no tile.
  const JOV_VektObject* pMarks = nullptr;
  /// In document units, with their overlaps. From two on, each goes into a file of its own.
  std::vector<JOV_Rect<double>> vTiles;
  bool bPrefersTiles = false;  // for a window that asks whether to keep them

  // Plotter files
  double fPenWidth = 0.35;
  long nPenVelocity = 32;
  long nPlotterUnits = 1016;            // to the inch
  Origin nPlotterOrigin = kBottomLeft;  // a plotter's own; from the top left a design is mirrored
  long nCurveResolution = 1;            // 0 low, 1 normal, 2 high

  JOV_VektRenderSettings picture;  // of PNG, JPEG, BMP and TIFF

  /// Receives the number of a text with what the user has to know about a file that was written.
  unsigned* pWarning = nullptr;
};

/// Writes objects as a file. The base chooses what is written and puts the file in place safely; a
/// format yields the bytes.
class JOV_VektObjectExporter {
 public:
  virtual ~JOV_VektObjectExporter() = default;

  /// Writes the children of a container, such as a page's root. False when any file could not be
  /// written; one that was there before is whole then.
  bool ExportObjects(const JOV_VektObject& parent, const JOV_Path& path,
                     const JOV_VektExportOptions& options);
  /// The first tile goes to the path, the second beside it to "design.svg_T02.svg".
  static JOV_Path GetTilePath(const JOV_Path& path, size_t index);
  /// False without tiles.
  bool ExportTiles(const JOV_VektObject& parent, const JOV_Path& path,
                   const JOV_VektExportOptions& options);
  bool ExportTile(size_t index, const JOV_VektObject& parent, const JOV_Path& path,
                  const JOV_VektExportOptions& options);
  /// The bytes of one file, whatever the tiles.
  std::optional<std::string> ExportToMemory(const JOV_VektObject& parent,
                                            const JOV_VektExportOptions& options);

 protected:
  const JOV_VektExportOptions& GetOptions() const { return m_options; }

  /// Nothing when the file can't be made.
  virtual std::optional<std::string> Finish() = 0;

  /// The container that is being written, and what of it belongs in a file.
  const JOV_VektObject& GetParent() const { return *m_pParent; }
  std::unique_ptr<JOV_VektObject> MakeTree() const;
  /// Of the file that is being written; empty for one in memory.
  const JOV_Path& GetPath() const { return m_path; }

  /// Tells of all objects from the bottom up, welded and in document units, by the calls below.
  void WriteObjects();
  /// The same for one, as a clip or mask.
  void Write(const JOV_VektObject& object);
  /// A layer, group or text with something to write in it. The clip or mask of a clipping group
  /// comes here, and not among the children.
  virtual void BeginGroup(const JOV_VektObject& group, const JOV_VektObject* clip) {}
  virtual void EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) {}
  /// Its own paths are the outline, and all of them are painted alike, in a colour or a gradient.
  /// What is cut and isn't seen has a clear paint, so that a reader finds it.
  virtual void Shape(const JOV_VektObject& shape) {}
  virtual void Picture(const JOV_VektObject& picture) {}
  /// A pattern comes as the fill of its shape. Else a picture of its tiles comes before the shape.
  virtual bool TakesPatterns() const { return false; }

 private:
  void WriteShape(const JOV_VektObject& shape);

  JOV_VektExportOptions m_options;
  JOV_Path m_path;
  const JOV_VektObject* m_pParent = nullptr;
};

/// For formats that know nothing of piercing: each hole is a short stab, or a cutter would cut
/// along their row.
void VisitPathOrStabs(const JOV_VektPath& path,
                      const std::function<void(const JOV_VektPath&)>& visit);
