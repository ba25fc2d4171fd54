#include "foundation/debug_log.h"

#include <utility>

#include "foundation/date.h"

namespace {

std::string Line(const char* format, va_list arguments) {
  JOV_String text;
  if (!text.FormatList(format, arguments)) text = "(a line that can't be written)";
  return text.Std() + "\n";
}

}  // namespace

bool JOV_DebugLog::SetFile(const JOV_Path& path, bool bTruncate) {
  m_path = path;
  m_bDeferred = m_bKeepPending = false;
  return !bTruncate || m_path.CreateEmptyFile(true);
}

void JOV_DebugLog::SetFileDeferred(const JOV_Path& path) {
  m_path = path;
  m_bDeferred = true;
  m_bKeepPending = false;
}

void JOV_DebugLog::Printf(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const std::string line = Line(format, arguments);
  va_end(arguments);
  Prepare();
  Append(std::exchange(m_sPending, {}) + line);
}

void JOV_DebugLog::PrintLine(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const std::string line = Line(format, arguments);
  va_end(arguments);
  if (m_bDeferred) {
    m_sPending += line;
  } else {
    Append(line);
  }
}

void JOV_DebugLog::LogElapsed(bool bRestart) {
  const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - m_TimerMark;
  Printf("%f sec\n", elapsed.count());
  if (bRestart) ResetTimer();
}

void JOV_DebugLog::Prepare() {
  const bool keep = std::exchange(m_bKeepPending, false);
  const bool create = std::exchange(m_bDeferred, false) || (keep && !m_path.FileExists());
  if (keep) {
    m_bKept = true;
    const JOV_Date now;
    const JOV_String name = FormatString(
        "%s_%d-%d-%d-%d-%d-%d%s", m_path.GetFileName(JOV_Path::kWithoutExtension).c_str(),
        now.GetYear(), now.GetMonth(), now.GetDay(), now.GetHour(), now.GetMinute(),
        now.GetSecond(), m_path.GetExtension(JOV_Path::kWithDot).c_str());
    if (create) {
      m_path.SetFileName(name);
    } else {
      m_path.RenameFile(name);
    }
  }
  if (create) m_path.CreateEmptyFile(true);
}

void JOV_DebugLog::Append(const std::string& text) {
  if (!m_path.FileExists()) return;
  if (const JOV_File file = m_path.OpenFile("a")) std::fputs(text.c_str(), file.get());
}
