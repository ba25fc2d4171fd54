#pragma once

#include <cstdint>

#include "document/appearance/line_type.h"
#include "document/paths/path.h"

/// A copy of one path of a job, in document units.
struct CutOutline {
  JOV_VektPath path;
  CutAction nAction = CutAction::kCut;
  size_t nTool = 0;       // which of the job's tool records
  size_t nObject = 0;     // the place of its object in the job, from back to front
  int64_t nObjectId = 0;  // of the object on the page that it comes from
  double dDensity = 1;    // of a dash less, with the gap after it
  JOV_VektPath gap;
  // Of what is left of one that shares its outline: an end that runs along another.
  bool bStartJoined = false, bEndJoined = false;
  size_t nNet = 0;  // of loose lines that meet in threes, and may enclose something together
};
