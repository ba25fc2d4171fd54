/*
 * Forks and runs a program with its streams on /dev/null, then kills and reaps it in the
 * destructor.
 */
#pragma once

#include <csignal>
#include <string>
#include <vector>

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

/// A program that runs as long as this lives.
class Daemon {
 public:
  explicit Daemon(std::vector<std::string> arguments) {
    std::vector<char*> pointers;
    for (std::string& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    m_nId = fork();
    if (m_nId != 0) return;
    // The kernel kills the child when the thread that forked it ends, even if the destructor never
    // runs.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    const int nowhere = open("/dev/null", O_RDWR);
    for (const int stream : {0, 1, 2}) dup2(nowhere, stream);
    execvp(pointers[0], pointers.data());
    // Reached only when execvp fails. _exit skips exit handlers inherited from the parent, such as
    // the one that deletes the test home.
    _exit(127);
  }
  ~Daemon() {
    kill(m_nId, SIGKILL);
    waitpid(m_nId, nullptr, 0);
  }
  Daemon(const Daemon&) = delete;
  Daemon& operator=(const Daemon&) = delete;

 private:
  pid_t m_nId = -1;
};
