#pragma once

#include <deque>

#include "cutting/job/cut_task.h"

/// What is cut of a task, in its order and each line once. It points into the task.
struct CutSequence {
  struct Step {
    const CutOutline* pOutline;
    bool bInner;  // it lies within another
  };

  explicit CutSequence(const CutTask& task, bool bOuterOnly = false);

  std::vector<Step> vSteps;
  std::deque<CutOutline> vRests;  // of outlines that others cut in part
};
