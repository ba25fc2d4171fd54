#pragma once

#include <vector>

#include "foundation/files/path.h"

class CutSession;
class JOV_Dialog;
class JOV_VektDevice;
class Workspace;

struct JobLoopOptions {
  bool bToFile = false;   // to the session's path, and nothing to the machine
  bool bLaser = false;    // the pointer traces the outlines
  bool bToMarks = false;  // print and cut, through the session's correction
};

enum class JobLoopEnd {
  kDone,
  kStopped,  // by the user, or there was nothing to do
  kBack,     // the user gets the window again: to choose otherwise, or after an error
};

/// Builds the jobs and runs them one by one. Where there are several, each waits for the user.
JobLoopEnd RunJobs(CutSession& session, const JobLoopOptions& options);

/// The files into which the session's jobs, as they are built, would be saved: one for each step.
std::vector<JOV_Path> GetJobFiles(const CutSession& session, const JOV_Path& path);

/// The cutter's marks, for the page as it is now. Where they find no place, the user is told.
bool LayOutMarks(CutSession& session, JOV_Dialog* owner);

void ReportSent(Workspace& workspace);
void ReportFailedJob(Workspace& workspace, const JOV_VektDevice& device);
