#pragma once

#include <deque>

#include "cutting/job/cut_task.h"
#include "document/output/cut_once.h"

/// What is cut of a task, in its order and each line once. It points into the task.
struct CutSequence {
  struct Step {
    const CutOutline* pOutline;
    bool bInner;  // it lies within another
  };

  explicit CutSequence(const CutTask& task, bool bOuterOnly = false);

  /// The steps of a copy, which leaves edges to those that touch it, by their places in vSteps.
  /// What is left of an outline is added there. `beside` is from JobPlacement::GetCopiesBeside.
  std::vector<size_t> AddCopy(const std::vector<JOV_Point<double>>& beside);

  std::vector<Step> vSteps;

 private:
  CutLine MakeLine(const CutOutline& outline) const;
  void AddRest(Step step, std::optional<std::vector<CutStretch>>& rest);

  std::vector<std::pair<size_t, double>> m_vWorks;  // of the tools, with how far ends run on
  std::deque<CutOutline> m_vRests;                  // of outlines that others cut in part
  size_t m_nOwnSteps;
};
