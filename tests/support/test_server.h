/*
 * Listens on a loopback port and serves connections one by one on a thread of its own. The usual
 * constructor wraps the answer function in Serve, which reads a request, records it under the
 * mutex and sends the reply; the other constructor hands each accepted socket to the caller's
 * function. Either way the accept loop closes the socket afterwards.
 */
#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

/// A web server on 127.0.0.1 that answers one request after the other, as well or as badly as the
/// test likes.
class TestServer {
 public:
  /// Gets the whole request and answers all the bytes to send; with none the server stalls.
  using Answer = std::function<std::string(const std::string& request)>;

  static std::string Reply(const std::string& body, int status = 200,
                           const std::string& head = "") {
    return "HTTP/1.1 " + std::to_string(status) + " X\r\n" + head +
           "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
  }

  explicit TestServer(Answer answer)
      : TestServer(std::in_place, [this, answer](int peer) { Serve(peer, answer); }) {}
  /// For those that speak on the socket themselves.
  TestServer(std::in_place_t, std::function<void(int peer)> serve) {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* raw = reinterpret_cast<sockaddr*>(&address);
    // The port was left at 0, so the kernel picks a free one, and getsockname writes it back into
    // the address.
    if (bind(m_nSocket, raw, size) || listen(m_nSocket, 4) || getsockname(m_nSocket, raw, &size))
      std::abort();
    m_nPort = ntohs(address.sin_port);
    m_thread = std::thread([this, serve] {
      for (int peer; (peer = accept(m_nSocket, nullptr, nullptr)) >= 0; close(peer)) serve(peer);
    });
  }
  ~TestServer() {
    // This makes the waiting accept fail, which ends the loop, so that join can return. The socket
    // is closed only once the thread no longer uses it.
    shutdown(m_nSocket, SHUT_RDWR);
    m_thread.join();
    close(m_nSocket);
  }

  std::string GetUrl(const std::string& start = "http://127.0.0.1") const {
    return start + ':' + std::to_string(m_nPort);
  }
  std::vector<std::string> GetRequests() {
    const std::lock_guard lock(m_mutex);
    return m_vRequests;
  }

 private:
  static bool IsWhole(const std::string& request) {
    const size_t end = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
    // Without a Content-Length in the head, the blank line ends the request. With the blank line
    // at 50 and a length of 10, it is whole from 50 + 4 + 10 = 64 bytes.
    return end != request.npos &&
           (length > end ||
            request.size() >= end + 4 + std::stoul(request.substr(length + 16, 12)));
  }

  void Serve(int peer, const Answer& answer) {
    std::string request;
    char bytes[4096];
    for (ssize_t count; !IsWhole(request) && (count = read(peer, bytes, sizeof bytes)) > 0;)
      request.append(bytes, size_t(count));
    {
      const std::lock_guard lock(m_mutex);
      m_vRequests.push_back(request);
    }
    // Called without the lock, so an answer may use GetRequests. An empty reply holds the
    // connection until the peer closes it or reading fails.
    const std::string reply = answer(request);
    send(peer, reply.data(), reply.size(), MSG_NOSIGNAL);
    while (reply.empty() && read(peer, bytes, sizeof bytes) > 0) continue;
  }

  const int m_nSocket = socket(AF_INET, SOCK_STREAM, 0);
  int m_nPort = 0;
  std::mutex m_mutex;
  std::vector<std::string> m_vRequests;
  std::thread m_thread;
};
