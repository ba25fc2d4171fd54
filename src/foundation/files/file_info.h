#pragma once

#include "foundation/date.h"
#include "foundation/files/path.h"

/// When a file was made and when its content last changed. False, leaving the date, for a file that
/// there is not and for a disk that keeps no such date.
class JOV_FileInfo {
 public:
  explicit JOV_FileInfo(JOV_Path path) : m_path(std::move(path)) {}

  bool GetCreateDate(JOV_Date& date) const;
  bool GetModifiedDate(JOV_Date& date) const;

 private:
  JOV_Path m_path;
};
