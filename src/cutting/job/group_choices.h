#pragma once

#include <cstddef>
#include <map>
#include <unordered_map>

class JOV_VektCutJobList;
class JOV_VektObject;

/// The ticks and the order that the user has given the colours and materials of a run. They are
/// kept by the page's objects, since groups come, go and change their values.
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
    int nTime;      // when it was noted: what lies beyond the mat isn't always listed
    size_t nPlace;  // of its group
    bool bEnabled;
    bool bExpanded = false;
  };
  using Choices = std::unordered_map<const JOV_VektObject*, Choice>;

  int m_nTime = 0;
  /// An object may be in several: its shadow has a colour of its own.
  std::map<unsigned, Choices> m_ByColor;
  Choices m_ByMaterial;
  /// Whether a key is cut with the material at a place.
  std::map<std::pair<size_t, const JOV_VektObject*>, bool> m_Keys;
};
