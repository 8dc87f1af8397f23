#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>

// Answers each connection with what a function makes of the request's text, then closes it.
class LoopbackServer {
 public:
  using Answer = std::function<std::string(const std::string& request)>;
  explicit LoopbackServer(Answer answer) : answer_(std::move(answer)) {
    socket_ = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in at{};
    at.sin_family = AF_INET;
    at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(socket_, reinterpret_cast<sockaddr*>(&at), sizeof at);
    socklen_t size = sizeof at;
    getsockname(socket_, reinterpret_cast<sockaddr*>(&at), &size);
    port_ = ntohs(at.sin_port);
    listen(socket_, 16);
    thread_ = std::thread([this] { Serve(); });
  }
  ~LoopbackServer() {
    shutdown(socket_, SHUT_RDWR);
    thread_.join();
    close(socket_);
  }
  std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(port_) + path; }

 private:
  void Serve() {
    while (true) {
      int line = accept(socket_, nullptr, nullptr);
      if (line < 0) return;
      std::string request;
      char buffer[65536];
      size_t want = std::string::npos;
      while (request.size() < want) {
        ssize_t got = read(line, buffer, sizeof buffer);
        if (got <= 0) break;
        request.append(buffer, size_t(got));
        auto end = request.find("\r\n\r\n");
        if (end == request.npos) continue;
        auto length = request.find("Content-Length: ");
        want = end + 4 + (length < end ? std::stoul(request.substr(length + 16)) : 0);
      }
      std::string answer = answer_(request);
      for (size_t sent = 0; sent < answer.size();) {
        ssize_t wrote = send(line, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
        if (wrote <= 0) break;
        sent += size_t(wrote);
      }
      close(line);
    }
  }
  Answer answer_;
  int socket_ = -1;
  int port_ = 0;
  std::thread thread_;
};
