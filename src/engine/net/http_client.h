#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/task.h"

namespace engine {

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;  // in the order in which they are sent

enum class HttpEnd : uint8_t {
  Finished,  // an answer came, whatever its status
  Error,
  Aborted,
  ConnectTimedOut,
  TimedOut,
};

struct HttpResponse {
  HttpEnd end = HttpEnd::Aborted;
  int status = 0;
  HttpHeaders headers;
  std::string body;   // empty when it was streamed
  std::string error;  // for the log: never holds addresses' queries or bodies
  bool Good() const { return end == HttpEnd::Finished && ((status >= 200 && status < 300) || status == 304); }
  std::string_view Header(std::string_view name) const;  // the first of that name, in any case; empty: none
};

struct HttpRequest {
  std::string method = "GET";  // GET, HEAD or POST
  std::string address;         // http or https
  HttpHeaders headers;
  std::string body;
  int64_t range_from = -1, range_to = -1;  // bytes, both included; -1: open
  double connect_seconds = 20;
  double seconds = 60;            // for the whole request, the streaming included; 0: as long as it takes
  int64_t most_bytes = 64 << 20;  // a longer body is an error
  size_t fragment = 0;            // more than 0: the body is handed over in pieces of that size as it comes
  // On the main thread. Pieces come before the end; both only while the owner lives.
  Callback<void(std::string)> on_fragment;
  Callback<void(const HttpResponse&)> on_end;
};

// A request under way. Every one ends exactly once, never inside the call that started or aborted it.
class HttpCall {
 public:
  HttpCall() = default;
  void Abort() const;
  int64_t Received() const;  // bytes of the body
  int64_t Expected() const;  // as the server said; -1: it did not
  int Status() const;        // 0 until the answer begins
  explicit operator bool() const { return bool(state_); }

 private:
  friend class HttpThread;
  friend HttpCall SendHttp(HttpRequest);
  struct State;
  std::shared_ptr<State> state_;
};

// Runs on a thread of its own. Nothing is cached, no cookies, no redirects for POST, the body as it was sent.
HttpCall SendHttp(HttpRequest request);

}  // namespace engine
