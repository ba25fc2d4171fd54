#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <tuple>
#include <unordered_map>

#include "cutting/job/placement.h"

class JOV_VektCutJobList;

/// The ticks and the order that the user has given the colours and materials of a project's runs,
/// and the numbers of its copies. Ticks are kept by the ids of the pages' objects, since groups
/// come, go and change their values.
///
///     choices.Note(jobs);
///     jobs.Prepare(...);
///     choices.Restore(jobs);
class GroupChoices {
 public:
  void Note(JOV_VektCutJobList& jobs);
  void Restore(JOV_VektCutJobList& jobs) const;

 private:
  struct Choice {
    int nTime = 0;             // when it was noted: what lies beyond the mat isn't always listed
    size_t nPlace = SIZE_MAX;  // of its group; those that the user hasn't seen yet come last
    bool bEnabled = true;
    bool bExpanded = false;
  };
  using Choices = std::unordered_map<int64_t, Choice>;

  int m_nTime = 0;
  /// An object may be in several: its shadow has a colour of its own.
  std::map<unsigned, Choices> m_ByColor[2];  // of the fills, of the strokes
  Choices m_ByMaterial;
  /// The keys that weren't to be cut with the material that was at a place at a time.
  std::set<std::tuple<int, size_t, int64_t>> m_UntickedKeys;
  CopyGrid m_Copies;
  bool m_bCopyFill = false;
  /// Of the material, which was typed for this mat.
  JOV_Point<double> m_CopyArea, m_MatSize;
};
