#pragma once

#include <deque>

#include "cutting/job/cut_task.h"
#include "cutting/job/loose_lines.h"
#include "document/output/cut_once.h"

/// What is cut of a task, in its order and each line once. It points into the task.
struct CutSequence {
  struct Step {
    const CutOutline* pOutline;
    bool bInner;  // it lies within another
  };

  /// With `copies`, the ways to each on the page, they are cut one after the other.
  explicit CutSequence(const CutTask& task, bool bOuterOnly = false,
                       const std::vector<JOV_Point<double>>& copies = {{}});

  std::vector<Step> vSteps;
  /// The copies, what is left of outlines that others cut in part, and joined lines.
  std::deque<CutOutline> vMade;

 private:
  CutShape TakeShape(const CutOutline& outline, std::optional<std::vector<CutStretch>>& rest);
};
