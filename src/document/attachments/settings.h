#pragma once

#include <cstdint>
#include <variant>

#include "foundation/string.h"

class JOV_XmlNode;
class JOV_XmlWriter;

// What is drawn and cut in the place of an object's outline. An object carries one of these records
// at most (JOV_VektObject::SetAttachment), and takes none that isn't valid.

/// Round stones along the outline, or in rows all over the inside.
struct JOV_VektRhinestoneSettings {
  enum Adjust : int { kEitherWay = 0, kDecrease = 1, kIncrease = 2 };

  double fStoneSize = 1.5;                   // millimetres
  double fStoneSpacing = 2;                  // between two stones, millimetres
  int64_t nAutoAdjustSpacingThreshold = 30;  // how far the spacing may change, percent
  int nAutoAdjustSpacing = kEitherWay;
  bool bFillShape = false;
  bool bAutoAdjustSpacing = false;  // so that each outline closes up evenly
  bool bSplitCircles = false;       // a stone is cut as two half circles of short lines
  JOV_String sStoneName;            // of its picture in JOV_VektRhinestoneStoneList

  /// From centre to centre, in document units.
  double GetPitch() const;
  bool IsValid() const;
  /// However the circles are cut.
  bool operator==(const JOV_VektRhinestoneSettings& other) const;
};

/// A grid of bars within the outline.
struct JOV_VektLatticeSettings {
  enum LineTypes : int { kHorizontal = 1, kVertical = 2, kAll = 3 };

  double fWidth = 0.1;    // of a bar, inches
  double fGap = 0.3;      // inches
  double fAngle = 30;     // of the vertical bars, degrees
  double fRotate = 0;     // of all bars
  bool bInverse = false;  // the bars are cut out of the object
  int nLineTypes = kAll;

  bool IsValid() const;
  bool operator==(const JOV_VektLatticeSettings&) const = default;

  /// The element "lattice". What it doesn't tell stays as it is.
  void ReadXml(const JOV_XmlNode& element);
  void WriteXml(JOV_XmlWriter& writer) const;
};

/// Parallel lines within the outline, for a pen to fill it with.
struct JOV_VektLineFillSettings {
  double fAngle = 0;          // degrees
  double fSpacing = 0.05;     // inches
  int64_t nCrossHatch = 0;    // further sets of lines, at even angles
  bool bAlternate = true;     // every second line runs back
  bool bKeepOutline = false;  // the outline is drawn too

  bool IsValid() const;
  bool operator==(const JOV_VektLineFillSettings&) const = default;
};

/// Holes along the outline instead of a cut.
struct JOV_VektPierceData {
  double dSpacing = 0.05;  // inches

  bool IsValid() const;
  bool operator==(const JOV_VektPierceData&) const = default;
};

struct JOV_VektAttachment {
  std::variant<JOV_VektRhinestoneSettings, JOV_VektLatticeSettings, JOV_VektLineFillSettings,
               JOV_VektPierceData>
      settings;

  /// Null when it is of another kind.
  template <class Settings>
  const Settings* Get() const {
    return std::get_if<Settings>(&settings);
  }
  bool IsValid() const;
  /// However alike they look, circles that are cut in another way make another attachment.
  bool operator==(const JOV_VektAttachment& other) const;
};
