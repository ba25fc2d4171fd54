#pragma once

#include "foundation/files/path.h"
#include "foundation/string.h"

class JOV_Dialog;

/// A warning that the user can ask not to see again.
class JOV_WarningDialog {
 public:
  /// 'ok  ' to go on, also when the flag says that there is no need to ask; 'not!' to leave it.
  /// Going on with the box checked clears the flag.
  static long ShowWarning(JOV_Dialog* owner, unsigned titleId, unsigned textId, bool& bShow);
};

/// Asks what to do with a file that is in the way of another, in work on one or many files.
class JOV_FileReplaceDialog {
 public:
  enum Answer : long {
    kNoFile = -1,  // nothing is in the way, nothing was asked
    kReplace = 1000,
    kReplaceAll = 1001,  // and the others without asking
    kKeep = 1002,
    kKeepAll = 1003,
    kStop = 1004,
  };
  static Answer Ask(const JOV_Path& path, JOV_Dialog* owner);
};
