#pragma once

#include "online/http.h"

/// Asks whether there is a newer version. Nothing is downloaded.
struct UpdateVersions {
  int64_t localMajor = 0;
  int64_t localMinor = 0;
  int64_t serverMajor = 0;
  int64_t serverMinor = 0;

  /// On a worker. Fills in the server's version.
  OnlineFailure Ask(const std::string& server, const std::string& productCode,
                    const Cancel& cancel);
  /// Another major version is another product, and no update.
  bool IsNewerVersionAvailable() const {
    return serverMajor == localMajor && localMinor < serverMinor;
  }
};
