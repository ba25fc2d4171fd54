#pragma once

#include <vector>

#include "document/data.h"

class JOV_Settings;
class Workspace;

/// The sides of an unturned mat in thousandths of an inch: x along the feed, y across the cutter.
/// The user reads and types them as the mat goes into the cutter: its width, which is y, first.
using MatSize = JOV_Point<int64_t>;

/// The sizes of the Mat Size menu, each with its command.
struct MatPresetRow {
  long code;
  MatSize size;
  const char* title;
};
inline constexpr MatPresetRow kMatPresets[] = {{'mSz1', {12000, 6000}, "6 × 12 in"},
                                               {'mSz2', {12000, 12000}, "12 × 12 in"},
                                               {'mSz3', {24000, 12000}, "12 × 24 in"},
                                               {'mSzD', {24000, 24000}, "24 × 24 in"},
                                               {'mSz4', {11000, 8500}, "Letter (8.5 × 11 in)"},
                                               {'mSz7', {11690, 8270}, "A4 (210 × 297 mm)"},
                                               {'mSz6', {16540, 11690}, "A3 (297 × 420 mm)"}};

/// A size that the user has named.
struct JOV_VektMatSizeItem {
  JOV_String name;
  MatSize size{12000, 12000};
  DocumentUnits units = DocumentUnits::kInch;  // in which it was typed

  /// With the size, in those units.
  JOV_String GetTitle(const char* inchSign = "\"") const;
};

/// The user's sizes. They are loaded and saved with the settings.
struct JOV_VektMatSizeList {
  static JOV_VektMatSizeList& Get();

  std::vector<JOV_VektMatSizeItem> items;

  /// Whatever the case of the letters; null without one.
  JOV_VektMatSizeItem* FindByName(const JOV_String& name);
  void Load(const JOV_Settings& settings);
  void Save(JOV_Settings& settings) const;
};

/// Gives the current document another mat, in one undo step.
void SetCustomMatSize(Workspace& workspace, MatSize size);
/// The current document's mat and units become those of new ones.
void RememberMat(Workspace& workspace);
