#pragma once

#include <vector>

#include "foundation/stroke_dash.h"

class JOV_Path;

/// The line styles that the user can choose from: a solid line and some dashed ones, then the
/// user's own, which are kept in a file. Objects hold copies of theirs.
class JOV_VektLineStyleSet {
 public:
  JOV_VektLineStyleSet() { ResetDefaults(); }

  const std::vector<JOV_VektStrokeDash>& GetStyles() const { return m_vStyles; }
  /// The first style with the same lengths, or -1.
  int FindStyle(const JOV_VektStrokeDash& style) const;
  /// The place of such a style, which is added to the user's own when there is none: for dashes
  /// that come from a file.
  int FindOrAddStyle(const JOV_VektStrokeDash& style);
  /// Gives one of the user's own other lengths. False for any other.
  bool ReplaceStyle(int index, const JOV_VektStrokeDash& style);
  /// Leaves only the styles that are always there.
  void ResetDefaults();

  /// Adds the user's own styles from the file in a folder. False when there is none to read.
  bool Load(const JOV_Path& folder);
  bool Save(const JOV_Path& folder) const;

 private:
  std::vector<JOV_VektStrokeDash> m_vStyles;
};

/// The program's set.
JOV_VektLineStyleSet& GetLineStyles();
