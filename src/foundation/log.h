#pragma once

class JOV_Path;

// The program's log: a file for each day, of which seven are kept. Warnings go to the system's log
// too. Any thread may write. Never log a password, a token or a key.

/// False when the folder can't be written in; nothing is logged then.
bool OpenLog(const JOV_Path& folder);
void CloseLog();

void LogInfo(const char* format, ...) __attribute__((format(printf, 1, 2)));
void LogWarning(const char* format, ...) __attribute__((format(printf, 1, 2)));
