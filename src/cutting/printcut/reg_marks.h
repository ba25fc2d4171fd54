#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "cutting/printcut/mark_correction.h"
#include "cutting/printcut/mark_styles.h"
#include "document/output/printed_sheet.h"

class JOV_GfxContext2d;
class JOV_Settings;
class JOV_VektObject;
class JOV_XmlNode;
class JOV_XmlWriter;

/// All that the place of the marks depends on, in inches on the mat as it is shown.
struct MarkSheet {
  std::optional<JOV_Rect<double>> design;  // the box around what is cut
  JOV_VektRegistrationArea page;
  bool landscape = true;  // the mat is shown turned (JOV_VektData::kVertical)
  JOV_Point<double> mat = {12, 12};
  JOV_Point<double> material = {12, 12};
  Paper paper;
  bool fromFarEnd = true;       // the machine counts segments from the right or the bottom
  bool placedByCamera = false;  // the design came from a photo of the camera mat
};

/// One printed mark, in document units.
struct PrintedMark {
  std::vector<std::vector<JOV_Point<double>>> lines;  // stroked with the marks' thickness
  std::vector<std::vector<JOV_Point<double>>> areas;  // filled
  std::vector<JOV_Rect<double>> circles;              // filled
  std::optional<MarkCorner> corner;                   // none for segment marks, arrow and bar
  int number = 0;                                     // printed beside it; 0 for none
  bool grey = false;

  JOV_Rect<double> GetBounds() const;
};

/// The registration marks of print and cut: the user's settings for them, their last layout, and
/// where a machine found them. A plain value, of which a job takes a copy.
///
///     marks.CreateMarks(sheet);                      // then draw or print them
///     marks.SetMeasuredMark(kTopLeftMark, found);    // for each mark
///     correction = marks.ComputeTransform(settings.GetUnitsPerInch());
class JOV_VektRegMarks {
 public:
  /// Why the last layout failed.
  enum LayoutError { kNoError, kNoDesign, kOffLeft, kOffTop, kOffRight, kOffBottom, kNoRoom };

  JOV_VektRegMarks(MarkStyle style, MarkLayout kind);

  MarkStyle GetStyle() const { return m_nStyle; }
  const MarkStyleRow& GetStyleRow() const { return GetMarkStyleRow(m_nStyle); }

  // Settings. A setter answers false for a value out of the style's range.

  const RegMarkSettings& GetSettings() const { return m_Settings; }
  /// Each value through its setter, but for the kind, which is the cutter settings' to choose.
  void SetSettings(const RegMarkSettings& settings);
  /// All but the kind.
  void ResetToDefaults();
  MarkLayout GetKind() const { return m_Settings.kind; }
  void SetKind(MarkLayout kind) { m_Settings.kind = kind; }
  bool IsShown() const { return m_Settings.show; }
  void SetShown(bool show) { m_Settings.show = show; }
  bool SetThickness(double millimetres);
  bool SetSize(double millimetres);
  bool SetOffset(double inches);
  void SetOffsetType(MarkPlacement placement);
  bool SetMargins(const JOV_Rect<double>& inches);
  bool SetSensitivity(int64_t sensitivity);
  void SetSegMarks(bool on) { m_Settings.segmentsX = on; }
  void SetSegMarks2(bool on) { m_Settings.segmentsY = on; }
  bool SetSegX(double millimetres);
  bool SetSegY(double millimetres);

  /// The element of the cutter's settings file, but for its kind on reading.
  void WriteXml(const char* name, JOV_XmlWriter& writer) const;
  void ReadXml(const JOV_XmlNode& element);
  /// The short forms, which ReadXml takes too: with the offset, or with the four margins.
  void WriteShortXml(const char* name, JOV_XmlWriter& writer) const;
  void WriteXmlSilhouette(JOV_XmlWriter& writer) const;
  void SavePrefs(const char* prefix, JOV_Settings& store) const;
  void LoadPrefs(const char* prefix, const JOV_Settings& store);

  // The layout.

  /// Replaces the last layout and forgets what was measured. False: see GetLayoutError. Marks that
  /// are off the material are there all the same, so that the user sees why.
  bool CreateMarks(const MarkSheet& sheet);
  void DeleteMarks();
  LayoutError GetLayoutError() const { return m_nLayoutError; }
  const std::vector<PrintedMark>& GetMarks() const { return m_vMarks; }
  /// They are those that a photo has shown: there is nothing to print.
  bool AreFromPhoto() const { return IsScanned() || IsOnCameraMat(); }
  /// Null for a corner without a mark.
  const PrintedMark* GetMark(MarkCorner corner) const;
  /// The rectangle whose corners carry the marks, in inches.
  const JOV_Rect<double>& GetMarkArea() const { return m_rcMarkArea; }
  /// Where the machine is to find the four corners, in inches, printed or not.
  const MarkPoints& GetExpectedPositions() const { return m_Expected; }
  /// Into how many pieces segment marks divide these edges, and how long one is in millimetres
  /// where they are spread evenly.
  int GetTopSegmentCount() const { return m_nSegments.x; }
  int GetLeftSegmentCount() const { return m_nSegments.y; }
  /// Every mark lies within a rectangle in inches. False after a layout that failed.
  bool FitsInside(const JOV_Rect<double>& rect) const;

  // Showing them; contexts are in document units.

  /// A black shape for each mark, named by its number.
  std::vector<std::unique_ptr<JOV_VektObject>> CreateObjects() const;
  void DrawOnCanvas(JOV_GfxContext2d& context) const;
  /// The same with pale numbers, which no sensor takes for a mark.
  void DrawOutput(JOV_GfxContext2d& context) const;
  /// Two lines outside the marks, by which a sheet is laid straight.
  void DrawAlignmentLines(JOV_GfxContext2d& context) const;
  /// A target for calibrating, at a point in inches.
  void DrawCrossHair(JOV_GfxContext2d& context, JOV_Point<double> at) const;

  // Measuring, in machine units along the page's axes.

  void SetMeasuredMark(MarkCorner corner, JOV_Point<double> at) { m_Measured[corner] = at; }
  const MeasuredMarks& GetMeasuredMarks() const { return m_Measured; }
  void ClearMeasuredMarks() { m_Measured = {}; }
  /// Nothing when the marks can't be where they were measured: the cut must not start.
  std::optional<MarkCorrection> ComputeTransform(JOV_Point<double> unitsPerInch) const;

 private:
  friend class MarkLayouter;
  bool IsScanned() const;
  bool IsOnCameraMat() const { return GetStyleRow().hasCameraMat && m_Sheet.placedByCamera; }
  void Draw(JOV_GfxContext2d& context, uint32_t numberColor) const;

  MarkStyle m_nStyle;
  RegMarkSettings m_Settings;

  MarkSheet m_Sheet;
  LayoutError m_nLayoutError = kNoError;
  std::vector<PrintedMark> m_vMarks;
  JOV_Rect<double> m_rcMarkArea;
  MarkPoints m_Expected;
  JOV_Point<int> m_nSegments = {1, 1};
  double m_fSegmentSpacing = 0;
  MeasuredMarks m_Measured;
};

/// The word for a layout in files, and back; an unknown word leaves the layout.
const char* GetMarkLayoutWord(MarkLayout layout);
bool ReadMarkLayoutWord(std::string_view word, MarkLayout& layout);
