#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A socket that listens on this machine, on a free port.
inline int ListenOnLoopback(int& port) {
  int made = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in at{};
  at.sin_family = AF_INET;
  at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof at;
  bind(made, reinterpret_cast<sockaddr*>(&at), size);
  getsockname(made, reinterpret_cast<sockaddr*>(&at), &size);
  port = ntohs(at.sin_port);
  listen(made, 16);
  return made;
}

// A real server on this machine. Answers each request with the result of a function. Then it keeps the connection open
// for more, unless the answer was shorter than its stated length. With `goesDead`, it stays open even then, but
// silent.
class LoopbackServer {
 public:
  using Answer = std::function<std::string(const std::string& request)>;
  explicit LoopbackServer(Answer answer, bool goesDead = false) : answer_(std::move(answer)), goesDead_(goesDead) {
    thread_ = std::thread([this] { Accept(); });
  }
  ~LoopbackServer() {
    shutdown(socket_, SHUT_RDWR);
    thread_.join();
    {
      std::lock_guard hold(lock_);
      for (int line : lines_) shutdown(line, SHUT_RDWR);
    }
    for (auto& server : servers_) server.join();
    for (int line : lines_) close(line);
    close(socket_);
  }
  std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

 private:
  void Accept() {
    for (int line = 0; (line = accept(socket_, nullptr, nullptr)) >= 0;) {
      std::lock_guard hold(lock_);
      lines_.push_back(line);
      servers_.emplace_back([this, line] {
        while (Serve(line)) continue;
        shutdown(line, SHUT_RDWR);
      });
    }
  }
  static size_t BodySize(const std::string& text) {
    auto end = text.find("\r\n\r\n"), length = text.find("Content-Length: ");
    return length < end ? std::stoul(text.substr(length + 16)) : 0;
  }
  bool Serve(int line) {  // handles one request; false: close the connection
    std::string request;
    char buffer[65536];
    for (size_t end = request.npos; end == request.npos || request.size() < end + 4 + BodySize(request);) {
      ssize_t got = read(line, buffer, sizeof buffer);
      if (got <= 0) return false;
      request.append(buffer, size_t(got));
      end = request.find("\r\n\r\n");
    }
    std::string answer = answer_(request);
    for (size_t sent = 0; sent < answer.size();) {
      ssize_t wrote = send(line, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
      if (wrote <= 0) return false;
      sent += size_t(wrote);
    }
    const size_t head = answer.find("\r\n\r\n");
    return goesDead_ || (head != answer.npos && answer.size() >= head + 4 + BodySize(answer));
  }

  Answer answer_;
  bool goesDead_;
  int port_ = 0, socket_ = ListenOnLoopback(port_);
  std::thread thread_;
  std::mutex lock_;
  std::vector<int> lines_;
  std::vector<std::thread> servers_;
};
