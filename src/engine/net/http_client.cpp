#include "engine/net/http_client.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <thread>

#include "engine/data/text.h"
#include "engine/object/loop.h"

namespace engine {

std::string_view HttpResponse::Header(std::string_view name) const {
  for (auto& [key, value] : headers)
    if (EqualNoCase(key, name)) return value;
  return {};
}

struct HttpCall::State {
  HttpRequest request;
  HttpResponse response;
  std::string fragment;
  bool headOver = false;        // the empty line after the headers has come
  const char* fault = nullptr;  // why the rest of the response was refused
  curl_slist* headers = nullptr;
  CURL* curl = nullptr;
  std::atomic<bool> aborted = false;
  std::atomic<int64_t> received = 0, expected = -1;
  std::atomic<int> status = 0;
  ~State() {
    curl_slist_free_all(headers);
    if (curl) curl_easy_cleanup(curl);
  }
};

// One thread for all requests.
class HttpThread {
 public:
  using State = HttpCall::State;
  static HttpThread& Get() {
    static auto* thread = new HttpThread;  // lives as long as the process
    return *thread;
  }
  void Send(std::shared_ptr<State> state) {
    {
      std::lock_guard hold(lock_);
      coming_.push_back(std::move(state));
    }
    Wake();
  }
  void Wake() {
    if (CURLM* multi = multi_) curl_multi_wakeup(multi);  // null while the thread starts: it then checks coming_ anyway
  }

 private:
  HttpThread() {
    std::thread([this] { Run(); }).detach();
  }
  void Run() {
    curl_global_init(CURL_GLOBAL_DEFAULT);  // takes some ms, so not on the main thread
    multi_ = curl_multi_init();
    while (true) {
      std::vector<std::shared_ptr<State>> coming;
      {
        std::lock_guard hold(lock_);
        coming.swap(coming_);
      }
      for (auto& state : coming) Begin(std::move(state));
      for (auto at = running_.begin(); at != running_.end();) {
        auto state = at->second;
        ++at;
        if (state->aborted) End(state, HttpEnd::Aborted, "aborted");
      }
      int active = 0;
      curl_multi_perform(multi_, &active);
      int left = 0;
      while (CURLMsg* message = curl_multi_info_read(multi_, &left))
        if (message->msg == CURLMSG_DONE) Done(message->easy_handle, message->data.result);
      curl_multi_poll(multi_, nullptr, 0, 1000, nullptr);
    }
  }
  void Begin(std::shared_ptr<State> state) {
    auto& request = state->request;
    CURL* curl = state->curl = curl_easy_init();
    auto set = [curl](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
    set(CURLOPT_URL, request.address.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    // An https request must not be redirected to http.
    set(CURLOPT_REDIR_PROTOCOLS_STR, request.address.starts_with("https:") ? "https" : "http,https");
    // A proxy can't reach servers on this machine.
    for (auto here : {"http://127.0.0.1:", "http://localhost:"})
      if (request.address.starts_with(here)) set(CURLOPT_PROXY, "");
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_TCP_NODELAY, 1L);
    set(CURLOPT_CONNECTTIMEOUT_MS, long(request.connectSeconds * 1000));
    set(CURLOPT_TIMEOUT_MS, long(request.seconds * 1000));
    if (request.method == "HEAD") {
      set(CURLOPT_NOBODY, 1L);
    } else if (request.method == "POST") {
      set(CURLOPT_POST, 1L);
      set(CURLOPT_POSTFIELDS, request.body.data());
      set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
    }
    set(CURLOPT_FOLLOWLOCATION, request.method == "POST" ? 0L : 1L);
    set(CURLOPT_MAXREDIRS, 5L);
    state->headers = HeadersOf(request);
    set(CURLOPT_HTTPHEADER, state->headers);
    if (request.rangeFrom >= 0 || request.rangeTo >= 0) set(CURLOPT_RANGE, RangeOf(request).c_str());
    set(CURLOPT_WRITEDATA, state.get());
    set(CURLOPT_WRITEFUNCTION, &HttpThread::OnBody);
    set(CURLOPT_HEADERDATA, state.get());
    set(CURLOPT_HEADERFUNCTION, &HttpThread::OnHeader);
    curl_multi_add_handle(multi_, curl);
    running_[curl] = std::move(state);
  }
  static curl_slist* HeadersOf(const HttpRequest& request) {
    curl_slist* headers = nullptr;
    auto add = [&](const std::string& line) { headers = curl_slist_append(headers, line.c_str()); };
    auto clean = [](std::string text) {  // a line break would start another header
      std::erase_if(text, [](char c) { return uint8_t(c) < 32 || c == 127; });
      return text;
    };
    for (auto& [name, value] : request.headers) add(clean(name) + (value.empty() ? ";" : ": " + clean(value)));
    // Empty headers keep curl from adding its own.
    add("Expect:");
    add("Accept:");
    bool typed = std::any_of(request.headers.begin(), request.headers.end(),
                             [](auto& header) { return EqualNoCase(header.first, "content-type"); });
    if (!typed) add("Content-Type:");
    return headers;
  }
  static std::string RangeOf(const HttpRequest& request) {  // "100-", "-99" or "100-199"
    auto number = [](int64_t at) { return at < 0 ? std::string() : std::to_string(at); };
    return number(request.rangeFrom) + '-' + number(request.rangeTo);
  }
  static size_t OnHeader(char* data, size_t, size_t size, void* to) {
    auto& state = *static_cast<State*>(to);
    std::string_view line = Trim({data, size});
    if (line.starts_with("HTTP/")) {  // another response begins, for example after a redirect
      state.response.headers.clear();
      state.headOver = false;
      long status = 0;
      curl_easy_getinfo(state.curl, CURLINFO_RESPONSE_CODE, &status);
      state.status = int(status);
    } else if (auto colon = line.find(':'); colon != line.npos) {
      state.response.headers.emplace_back(line.substr(0, colon), Trim(line.substr(colon + 1)));
      if (!EqualNoCase(line.substr(0, colon), "content-length")) return size;
      int64_t length = 0;
      if (!ParseNumber(Trim(line.substr(colon + 1)), length) || length < 0)
        return Refuse(state, "the length of the response is unreadable");
      state.expected = length;
    } else if (line.empty()) {
      state.headOver = true;
    }
    return size;
  }
  static size_t Refuse(State& state, const char* why) {  // returning 0 makes curl end the request
    state.fault = why;
    return 0;
  }
  static size_t OnBody(char* data, size_t, size_t size, void* to) {
    auto& state = *static_cast<State*>(to);
    if (state.aborted) return 0;
    if ((state.received += int64_t(size)) > state.request.mostBytes) return Refuse(state, "the response is too long");
    if (!state.request.fragment) {
      state.response.body.append(data, size);
      return size;
    }
    state.fragment.append(data, size);
    while (state.fragment.size() >= state.request.fragment) {
      Hand(Get().running_[state.curl], state.fragment.substr(0, state.request.fragment));
      state.fragment.erase(0, state.request.fragment);
    }
    return size;
  }
  static void Hand(std::shared_ptr<State> state, std::string piece) {
    Post([state = std::move(state), piece = std::move(piece)]() mutable {
      if (!state->aborted) state->request.onFragment(std::move(piece));
    });
  }
  void Done(CURL* curl, CURLcode result) {
    auto state = running_[curl];
    if (result == CURLE_OK && !state->headOver && !state->aborted)
      return End(state, HttpEnd::Error, "the response ended within its headers");
    if (result == CURLE_OK) {
      long status = 0;
      curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
      state->response.status = int(status);
      if (!state->fragment.empty()) Hand(state, std::move(state->fragment));
      return End(state, state->aborted ? HttpEnd::Aborted : HttpEnd::Finished, "");
    }
    long sent = 0;  // bytes of the request; 0 if there was no connection yet
    curl_easy_getinfo(curl, CURLINFO_REQUEST_SIZE, &sent);
    HttpEnd end = state->aborted                       ? HttpEnd::Aborted
                  : result != CURLE_OPERATION_TIMEDOUT ? HttpEnd::Error
                  : sent > 0                           ? HttpEnd::TimedOut
                                                       : HttpEnd::ConnectTimedOut;
    End(state, end, state->fault ? state->fault : curl_easy_strerror(result));
  }
  void End(std::shared_ptr<State> state, HttpEnd end, std::string error) {
    curl_multi_remove_handle(multi_, state->curl);
    running_.erase(state->curl);
    Post([state = std::move(state), end, error = std::move(error)]() mutable {
      auto& response = state->response;
      response.end = state->aborted ? HttpEnd::Aborted : end;
      response.error = std::move(error);
      if (response.end != HttpEnd::Finished) response.status = 0, response.body.clear(), response.headers.clear();
      state->request.onEnd(response);
      // Destroy the callbacks here, because they belong to the main thread, and the network thread may be the last to
      // release the state.
      state->request.onEnd = nullptr;
      state->request.onFragment = nullptr;
    });
  }

  std::atomic<CURLM*> multi_ = nullptr;
  std::mutex lock_;
  std::vector<std::shared_ptr<State>> coming_;
  std::map<CURL*, std::shared_ptr<State>> running_;
};

void HttpCall::Abort() const {
  if (!state_ || state_->aborted.exchange(true)) return;
  HttpThread::Get().Wake();
}
int64_t HttpCall::Received() const { return state_ ? state_->received.load() : 0; }
int64_t HttpCall::Expected() const { return state_ ? state_->expected.load() : -1; }
int HttpCall::Status() const { return state_ ? state_->status.load() : 0; }

static std::string userAgent;
void SetUserAgent(std::string text) { userAgent = std::move(text); }

HttpCall SendHttp(HttpRequest request) {
  constexpr const char* kAgent = "User-Agent";
  const bool named =
      std::ranges::any_of(request.headers, [](auto& header) { return EqualNoCase(header.first, kAgent); });
  if (!named && !userAgent.empty()) request.headers.emplace_back(kAgent, userAgent);
  HttpCall call;
  call.state_ = std::make_shared<HttpCall::State>();
  call.state_->request = std::move(request);
  HttpThread::Get().Send(call.state_);
  return call;
}

}  // namespace engine
