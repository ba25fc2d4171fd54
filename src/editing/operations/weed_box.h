#pragma once

#include <array>

#include "document/objects/shown_name.h"
#include "document/operations/sources.h"
#include "geometry/polygons.h"

/// A frame around artwork and straight lines across it that stop at the artwork, so that the waste
/// can be peeled off in strips. It keeps what it needs of the objects. Everything is in inches.
class JOV_VektObjectWeedBox {
 public:
  enum Kind : int {
    kNormal = 0,  // in the gaps between the objects
    kInvert = 1,  // inside them
    kShort = 2,   // in the one gap where it was placed
    kDetail = 3,  // in the gaps and in the holes
  };
  struct WEED_LINE {
    double fX = 0;  // where it was placed
    double fY = 0;
    Kind nKind = kNormal;
    bool bVertical = false;

    bool operator==(const WEED_LINE&) const = default;
  };

  /// Both are false, leaving the frame, without artwork or for margins that leave no frame.
  bool SetObjects(Sources objects, double marginX, double marginY);
  bool UpdateFrame(double marginX, double marginY);
  void SetFrameEnabled(bool bEnabled) { m_bFrame = bEnabled; }
  JOV_Rect<double> GetFrame() const;
  void SetName(const JOV_String& name) { m_sName = name; }

  /// Both are false outside the frame.
  bool AddWeedLineHorizontal(Kind kind, double x, double y) { return Add({x, y, kind, false}); }
  bool AddWeedLineVertical(Kind kind, double x, double y) { return Add({x, y, kind, true}); }
  /// Also where it has a gap; horizontal ones first.
  std::optional<WEED_LINE> FindLineNear(double x, double y) const;
  void RemoveLine(const WEED_LINE& line);
  void ClearLines() { m_vLines.clear(); }

  /// The frame and the pieces of the lines as a grey outline; null when there is neither.
  ObjectPointer MakeWeedObject() const;
  /// Into a context whose coordinates are document units, the lines in red.
  void Draw(JOV_GfxContext2d& context) const;

 private:
  using Spans = std::vector<std::pair<double, double>>;

  bool Add(const WEED_LINE& line);
  /// Along the line, in document units.
  Spans ComputeSpans(const WEED_LINE& line) const;
  void AddLines(JOV_VektPathList& paths) const;

  JOV_String m_sName = kWeedingName;
  JOV_Rect<double> m_rcArtwork;  // both in document units
  JOV_Rect<double> m_rcFrame;
  /// Each shape for horizontal lines, and with x and y exchanged for vertical ones.
  std::array<std::vector<PolygonRegion>, 2> m_vShapes;
  std::vector<WEED_LINE> m_vLines;
  bool m_bFrame = true;
};
