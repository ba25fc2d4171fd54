#pragma once

#include <cerrno>
#include <cstdlib>
#include <string>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

/// The machine's end of a pseudo terminal.
struct Terminal {
  Terminal() { grantpt(fd), unlockpt(fd); }
  ~Terminal() { Unplug(); }
  void Unplug() { close(std::exchange(fd, -1)); }
  std::string Read() const {
    std::string bytes;
    char block[4096];
    for (ssize_t n; (n = read(fd, block, sizeof block)) > 0;) bytes.append(block, n);
    return bytes;
  }
  /// Nobody holds the other end.
  bool IsFree() const {
    char byte;
    Read();
    return read(fd, &byte, 1) < 0 && errno == EIO;
  }
  int fd = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK);
  const std::string path = (grantpt(fd), ptsname(fd));
};
