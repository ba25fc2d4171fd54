#pragma once

#include <deque>
#include <vector>

#include "cutting/job/cut_outline.h"

/// An outline as the order sees it, and what is cut of it.
struct CutShape {
  const CutOutline* pOutline;
  std::vector<const CutOutline*> vStrokes;
};

/// Drawings of boxes and machine parts often come as loose lines that meet. What is cut of those,
/// and goes on from one other and from no third one, becomes one stroke, and a shape of its own:
/// closed where it comes back to its start, so that holes are known to lie in it. Keeps the new
/// outlines in `made`. False, changing nothing, where there is none.
bool JoinLooseLines(std::vector<CutShape>& shapes, std::deque<CutOutline>& made);
