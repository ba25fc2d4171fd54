#pragma once

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

#include "support/test_home.h"

/// The machine's end of a pseudo terminal.
struct Terminal {
  Terminal() {
    grantpt(fd), unlockpt(fd);
    std::filesystem::create_symlink(ptsname(fd), path);
  }
  ~Terminal() { Unplug(); }
  void Unplug() {
    unlink(path.c_str());
    close(std::exchange(fd, -1));
  }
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
  /// A link of its own: after unplugging, the terminal's number may go to any other process.
  const std::string path = std::string(MakeTestFolder()) + "/tty";
};
