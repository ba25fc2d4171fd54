/*
 * One logger writes to a daily file and, from warnings upwards, to the system's log. The message
 * is formatted first and then written under the lock that also guards opening and closing. While
 * no log is open, messages are dropped.
 */
#include "foundation/log.h"

#include <cstdarg>
#include <mutex>

#include <spdlog/logger.h>
#include <spdlog/sinks/daily_file_sink.h>
#include <spdlog/sinks/syslog_sink.h>

#include "foundation/files/path.h"
#include "foundation/files/path_list.h"
#include "foundation/string.h"

namespace {

constexpr size_t kKeptFiles = 7;

// Needed for every use of s_log, as its sinks are the single-threaded kind that don't lock by
// themselves.
std::mutex s_lock;
std::unique_ptr<spdlog::logger> s_log;

// spdlog itself only counts back to the first day on which the program didn't run.
void DeleteOldFiles(const JOV_Path& folder) {
  JOV_PathList files;
  folder.GetChildPaths(files);
  std::vector<JOV_Path> logs;
  for (const JOV_Path& file : files)
    if (file.GetFileName().starts_with("marlune_") && file.GetExtension() == "log")
      logs.push_back(file);
  // Nine logs lose the first two of the list. Adding on the left, instead of subtracting from the
  // size, keeps the unsigned numbers from wrapping round when there are fewer than seven.
  for (size_t i = 0; i + kKeptFiles < logs.size(); ++i) logs[i].DeleteFile();
}

void Write(spdlog::level::level_enum level, const char* format, va_list arguments) {
  JOV_String text;
  text.FormatList(format, arguments);
  const std::lock_guard lock(s_lock);
  // Passed as a finished text and not as a format, so braces in a message stay as they are.
  if (s_log) s_log->log(level, spdlog::string_view_t(text.Std()));
}

}  // namespace

bool OpenLog(const JOV_Path& folder) {
  const std::lock_guard lock(s_lock);
  try {
    // Changes files at midnight and appends to a file that is there already. The sink puts the
    // date after "marlune_", the beginning that DeleteOldFiles looks for.
    const auto daily = std::make_shared<spdlog::sinks::daily_file_sink_st>(
        folder.GetPathText() + "/marlune.log", 0, 0, false, kKeptFiles);
    const auto system =
        std::make_shared<spdlog::sinks::syslog_sink_st>("marlune", 0, LOG_USER, false);
    system->set_level(spdlog::level::warn);
    s_log = std::make_unique<spdlog::logger>("marlune", spdlog::sinks_init_list{daily, system});
    s_log->flush_on(spdlog::level::info);
  } catch (const spdlog::spdlog_ex&) {
    s_log.reset();
    return false;
  }
  DeleteOldFiles(folder);
  return true;
}

void CloseLog() {
  const std::lock_guard lock(s_lock);
  s_log.reset();
}

void LogInfo(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  Write(spdlog::level::info, format, arguments);
  va_end(arguments);
}

void LogWarning(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  Write(spdlog::level::warn, format, arguments);
  va_end(arguments);
}
