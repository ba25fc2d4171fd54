#pragma once

#include <cstdint>

#include "document/paths/path.h"

/// What is done along a path.
enum class CutAction { kCut, kDraw, kScore, kFlexCut, kFlexCutTovak, kCreasing };

constexpr bool IsFold(CutAction action) {
  return action == CutAction::kScore || action == CutAction::kCreasing;
}

/// A copy of one path of a job, in document units.
struct CutOutline {
  JOV_VektPath path;
  CutAction nAction = CutAction::kCut;
  size_t nTool = 0;       // which of the job's tool records
  size_t nObject = 0;     // the place of its object in the job, from back to front
  int64_t nObjectId = 0;  // of the object on the page that it comes from
};
