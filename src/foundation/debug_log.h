#pragma once

#include <chrono>
#include <string>

#include "foundation/files/path.h"
#include "foundation/string.h"

/// A text file for diagnosis. Every line is on the disk when the call returns, so that a crash
/// loses none. One thread uses a log.
class JOV_DebugLog {
 public:
  /// False when the file is to begin empty and can't.
  bool SetFile(const JOV_Path& path, bool bTruncate);
  /// The file is made with the first Printf; what PrintLine gets until then comes first in it.
  void SetFileDeferred(const JOV_Path& path);

  void Printf(const char* format, ...) __attribute__((format(printf, 2, 3)));
  /// As Printf, but does not make the file.
  void PrintLine(const char* format, ...) __attribute__((format(printf, 2, 3)));

  void ResetTimer() { m_TimerMark = std::chrono::steady_clock::now(); }
  /// The seconds since the timer was reset.
  void LogElapsed(bool bRestart);

  /// For when something went wrong: the next Printf moves the file to a name with the time in it,
  /// where the next run of the program leaves it alone. Once for each log.
  void MarkForKeeping() { m_bKeepPending = !m_bKept; }

 private:
  /// Makes the file, or moves it, when that is due.
  void Prepare();
  void Append(const std::string& text);

  JOV_Path m_path;
  bool m_bDeferred = false;
  bool m_bKept = false;
  bool m_bKeepPending = false;
  std::chrono::steady_clock::time_point m_TimerMark = std::chrono::steady_clock::now();
  std::string m_sPending;
};
