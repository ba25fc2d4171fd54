#include "foundation/files/file_info.h"

#include <fcntl.h>
#include <sys/stat.h>

namespace {

bool GetDate(const JOV_Path& path, unsigned which, struct statx_timestamp statx::*stamp,
             JOV_Date& date) {
  struct statx info = {};
  return ::statx(AT_FDCWD, path.GetPathText().c_str(), 0, which, &info) == 0 &&
         info.stx_mask & which && date.SetFromTimeT((info.*stamp).tv_sec);
}

}  // namespace

bool JOV_FileInfo::GetCreateDate(JOV_Date& date) const {
  return GetDate(m_path, STATX_BTIME, &statx::stx_btime, date);
}

bool JOV_FileInfo::GetModifiedDate(JOV_Date& date) const {
  return GetDate(m_path, STATX_MTIME, &statx::stx_mtime, date);
}
