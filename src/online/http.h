#pragma once

#include <functional>
#include <string>
#include <vector>

#include "foundation/cancel.h"
#include "foundation/files/path.h"
#include "foundation/string.h"

/// A field of a form: a text, or with a path that file.
struct JOV_InternetHttpFormField {
  std::string m_strName;
  std::string m_strValue;
  JOV_Path m_pathFile;
};

/// Why a request to a server gave nothing.
enum class OnlineFailure {
  kNone,
  kCancelled,
  kUnsafeAddress,  // no https
  kUnreachable,
  kCertificate,
  kStalled,
  kCutOff,
  kTooLarge,
  kNotSignedIn,
  kRefused,
  kBadReply,
  kLocalFile,  // it can't be read or written
};

/// What to tell the user; empty for none and for a cancel.
JOV_String GetFailureText(OnlineFailure failure);

struct HttpReply {
  OnlineFailure failure = OnlineFailure::kNone;
  long status = 0;
  std::string body;  // whole, or empty

  explicit operator bool() const { return failure == OnlineFailure::kNone; }
};

/// One request to a web server. It waits for the reply, so it belongs on a worker:
///
///     const HttpReply reply = JOV_InternetHttp{.url = address, .cancel = cancel}.Send();
///
/// Only https with a certificate that holds is spoken, after a redirection too; plain http goes to
/// this machine, or to a device that is named as one.
struct JOV_InternetHttp {
  std::string url;
  /// Goes in a header, and only to the server of the url.
  std::string token;
  /// With any, they are posted; as several parts when one is a file.
  std::vector<JOV_InternetHttpFormField> fields;
  size_t mostBytes = size_t{1} << 20;
  /// It is given up after so long without progress, and after so long in all.
  int stallMilliseconds = 20'000;
  int totalSeconds = 120;
  bool isLocalDevice = false;  // a cutter's camera
  JOV_Path trustedAuthority;   // a file of certificates in place of the system's
  Cancel cancel;
  std::function<void(long percent)> progress;

  HttpReply Send() const;
};
