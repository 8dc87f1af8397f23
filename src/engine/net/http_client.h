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
  Finished,  // a response came, whatever its status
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
  std::string error;  // for the log: contains no bodies and no queries of addresses
  bool Good() const { return end == HttpEnd::Finished && ((status >= 200 && status < 300) || status == 304); }
  std::string_view Header(std::string_view name) const;  // the first one of that name, ignoring case; empty: none
};

struct HttpRequest {
  std::string method = "GET";  // GET, HEAD or POST
  std::string address;         // http or https
  HttpHeaders headers;
  std::string body;
  // Bytes to fetch, both ends included. Without rangeTo (-1): up to the end; without rangeFrom: the last rangeTo.
  int64_t rangeFrom = -1, rangeTo = -1;
  double connectSeconds = 20;
  double seconds = 60;           // timeout of the whole request, including streaming; 0: none
  int64_t mostBytes = 64 << 20;  // a longer body is an error
  size_t fragment = 0;           // above 0: the body is streamed to onFragment in pieces of this size
  // Called on the main thread, and only while their owner exists. All fragments come before onEnd.
  Callback<void(std::string)> onFragment;
  Callback<void(const HttpResponse&)> onEnd;
};

// Refers to a request. onEnd is called exactly once, but never during the call that started or aborted the request.
class HttpCall {
 public:
  HttpCall() = default;
  void Abort() const;
  int64_t Received() const;  // bytes of the body so far
  int64_t Expected() const;  // the length of the body; -1: unknown
  int Status() const;        // 0 until the response begins
  explicit operator bool() const { return bool(state_); }

 private:
  friend class HttpThread;
  friend HttpCall SendHttp(HttpRequest);
  struct State;
  std::shared_ptr<State> state_;
};

// Sends a request on a background thread. There is no cache, there are no cookies, POST requests aren't redirected, and
// compressed bodies aren't unpacked.
HttpCall SendHttp(HttpRequest request);

// The "User-Agent" of all requests without a header of that name. Empty: they have none.
void SetUserAgent(std::string text);

}  // namespace engine
