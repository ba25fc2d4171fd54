#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "cutting/job/job.h"
#include "cutting/job/placement.h"

class JOV_VektCutJobList;
class JOV_VektPage;

/// The ticks and the order that the user has given the colours and materials of a project's runs,
/// the numbers of its copies, and the values that a colour's film needs. Ticks are kept by the ids
/// of the pages' objects, since groups come, go and change their values.
///
///     choices.Note(jobs);
///     jobs.Prepare(...);
///     choices.Restore(jobs);
///     jobs.Build(...);
///     choices.RestoreTools(jobs, cutter);
class GroupChoices {
 public:
  void Note(JOV_VektCutJobList& jobs);
  void Restore(JOV_VektCutJobList& jobs) const;

  // The order of the materials is saved with the page, once the user has moved one.
  void TakeMaterialPlaces(const JOV_VektPage& page);
  /// True when any has changed.
  static bool StoreMaterialPlaces(JOV_VektCutJobList& jobs, JOV_VektPage& page);

  /// After the user has set a job's tool, in place of what the Cut window says.
  void NoteTool(JOV_VektCutJobList& jobs, const JOV_VektCutJob& job, const JOV_VektCutter& cutter);
  /// Gives it to the jobs of the same colour while that window says the same as then.
  void RestoreTools(JOV_VektCutJobList& jobs, const JOV_VektCutter& cutter) const;

 private:
  struct Choice {
    int nTime = 0;             // when it was noted: what lies beyond the mat isn't always listed
    size_t nPlace = SIZE_MAX;  // of its group; those that the user hasn't seen yet come last
    bool bEnabled = true;
    bool bExpanded = false;
  };
  using Choices = std::unordered_map<int64_t, Choice>;

  /// What one tool of one machine works on.
  struct Film {
    using Color = std::tuple<int, uint32_t, int64_t>;

    int nBrand, nModel, nHolder;
    Color color, below;
    std::optional<JOV_VektPen> pen;
    bool operator==(const Film&) const = default;
  };
  struct ToolChoice {
    Film film;
    JOV_VektCutJob::Tool said, chosen;
  };
  /// None where a job isn't for a colour alone, or works with two holders at once.
  static std::optional<Film> FindFilm(JOV_VektCutJobList& jobs, const JOV_VektCutJob& job,
                                      const JOV_VektCutter& cutter);

  static constexpr int kFromFile = 1;  // before all that is noted
  int m_nTime = kFromFile;
  /// An object may be in several: its shadow has a colour of its own.
  std::map<unsigned, Choices> m_ByColor[2];  // of the fills, of the strokes
  Choices m_ByMaterial;
  /// The keys that weren't to be cut with the material that was at a place at a time.
  std::set<std::tuple<int, size_t, int64_t>> m_UntickedKeys;
  std::vector<ToolChoice> m_vTools;
  CopyGrid m_Copies;
  bool m_bCopyFill = false;
  /// Of the material, which was typed for this mat.
  JOV_Point<double> m_CopyArea, m_MatSize;
};
