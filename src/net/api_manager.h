#pragma once
#include <functional>
#include <memory>
#include <string>
#include "core/manager.h"
#include "core/services/account_service.h"
#include "core/services/server_time_service.h"
#include "engine/object/callback.h"
#include "engine/object/completion.h"
#include "engine/object/task.h"
#include "net/deliveries.h"
#include "net/messages.h"
#include "net/profile_requests.h"
#include "net/protocol/answers.h"
#include "net/segmentation_requests.h"
#include "net/socket_io_manager.h"

namespace engine {
struct HttpResponse;
enum class Reach : uint8_t;
}  // namespace engine
namespace wire {
class PNotificationMessage;
}
struct SealedBody;

struct PendingRequest;

struct APISettings {
  std::string url;       // of the game server, without a slash at the end
  std::string secret;    // shared with the server: the key of every body
  int32_t timeout = 15;  // seconds; a route may take longer
  bool socket_io = false;
  bool notifications = false;
  // In place of any server: fills the answer to a request, or gives an error.
  std::function<wire::ErrorCode(const PendingRequest&, Message& answer)> stand_in = nullptr;
};

// One request on its way. Exactly one of its two callbacks is called, once.
struct PendingRequest {
  using OnAnswer = std::function<void(const Message&)>;
  using OnError = std::function<void(wire::ErrorCode, const std::string&, const Message*)>;
  std::string name;          // "CLogin"
  const wire::Route* route;  // lives as long as the process
  std::string body;          // neither packed nor enciphered yet
  const Message* form;       // an empty answer
  OnAnswer on_answer;
  OnError on_error;
  bool answered = false;
};

// What came of a request that was awaited. It reads like a pointer: `if (answer) Show(answer->name());`
template <class Resp>
struct AskAnswer {
  wire::ErrorCode code = wire::ErrorCode(1);  // UNKNOWN_ERROR, also when nobody was left to answer
  std::string text = {};                      // the server's own, for the log
  std::shared_ptr<const Resp> message = {};   // some errors bring one, too
  explicit operator bool() const { return code == wire::ErrorCode(0); }
  const Resp& operator*() const { return message ? *message : Resp::default_instance(); }
  const Resp* operator->() const { return &**this; }
};

// The game's one client of its game server: takes requests and answers them later, on the main thread, with the typed
// answer or an error; keeps the server's clock; hands out what the server pushes.
class APIManager : public Manager<APIManager>, public ServerTimeService {
 public:
  using OnMessage = engine::Callback<void(const Message&)>;
  using OnFault = engine::Callback<void(wire::ErrorCode, const std::string&, const Message*)>;

  APIManager();
  ~APIManager() override;
  void InitImmediately() override;  // as the build's settings say
  void Init(APISettings settings);

  // auto answer = co_await api.Ask(request); The way for most: whoever has gone meanwhile doesn't go on.
  template <class Req, class Resp = typename wire::AnswerTo<Req>::Type>
  engine::Completion<AskAnswer<Resp>> Ask(const Req& request) {
    engine::Completion<AskAnswer<Resp>> done;
    Begin(NewRequest(
        request, Resp::default_instance(),
        [done](const Message& answer) { done.Set({wire::ErrorCode(0), "", Copy<Resp>(&answer)}); },
        [done](wire::ErrorCode code, const std::string& text, const Message* answer) {
          done.Set({code, text, Copy<Resp>(answer)});
        }));
    return done;
  }

  // The answer's class is the request's with an S in front. An error may bring an answer too: a conflict of profiles
  // brings the server's. Errors 2 (not a pair) and 4 (no route) come inside this call, everything else later.
  template <class Req, class Resp>
  void Send(const Req& request, engine::Callback<void(const Resp&)> on_answer = nullptr,
            engine::Callback<void(wire::ErrorCode, const std::string&, const Resp*)> on_error = nullptr) {
    Begin(NewRequest<Req, Resp>(request, std::move(on_answer), std::move(on_error)));
  }
  // The same without classes: prefer the one above.
  void Send(const Message& request, OnMessage on_answer = nullptr, OnFault on_error = nullptr) {
    Begin(NewRequest(request, std::move(on_answer), std::move(on_error)));
  }

  LoginStatus loginStatus() const { return Account::Get().Status(); }
  bool HasLogin() const { return Account::Get().HasLogin(); }
  void Clear() { Account::Get().Clear(); }
  bool HasNetwork() const { return reach_ != engine::Reach(); }
  engine::Reach GetNetworkStatus() const { return reach_; }  // as of the last second

  // Milliseconds since 1970 UTC by the server's clock; by the device's until the server has told its own.
  uint64_t GetServerTime() const;
  uint64_t NowMs() const override { return GetServerTime(); }
  void SaveServerTime(uint64_t server_ms);  // a time before the game existed is none
  uint64_t GetLastSyncServerTime() const { return last_sync_server_; }
  uint64_t GetLastSyncLocalTime() const { return last_sync_local_; }
  int64_t GetServerTimeOffset() const { return offset_; }

  void HeartBeat() { HeartBeatWithCallback(nullptr); }
  void HeartBeatWithCallback(engine::Callback<void(bool)> on_finish);

  // What the server tells this player unasked. One handler for each class: the last one counts.
  template <class Push>
  void RegisterNotification(engine::Callback<void(const Push&)> on_push) {
    notifications_.Register<Push>(std::move(on_push));
  }
  // The same for what comes over the line of the requests, when there is one.
  template <class Push>
  void OnPush(engine::Callback<void(const Push&)> on_push) {
    if (request_line_) request_line_->RegisterPushCallbacks<Push>(std::move(on_push));
  }
  void JoinNotificationChannel(const std::string& channel);

  // After a login: both lines open again at once, with the new token.
  void CloseWebsockets();
  SocketIOManager* RequestLine() const { return request_line_.get(); }
  SocketIOManager* NotificationLine() const { return notification_line_.get(); }

  // Once a frame. Delivers at most one answer, one error and one push.
  void Update(float delta);
  void OnFrame(float delta) override { Update(delta); }
  void OnPause(bool paused) override;

  // --- for the lines
  using Request = std::shared_ptr<PendingRequest>;
  static Request NewRequest(const Message& request, OnMessage on_answer, OnFault on_error);
  static bool Check(const Request&);  // false: it can't be sent, and its caller has been told
  const APISettings& Settings() const { return settings_; }
  double TimeOut(const PendingRequest&) const;  // seconds
  void Fail(const Request&, wire::ErrorCode, std::string text, std::shared_ptr<Message> answer = nullptr);
  // One step on a request's way. Whatever breaks there, the caller hears of it: he may hold a lock until then.
  void Attempt(const Request&, const std::function<void()>& step);
  // What the server said; throws when it can't be read. The token is the one that the question went out with.
  void Answer(const Request&, int code, std::string text, std::string_view body, bool packed, std::string_view token);

 private:
  template <class Resp>
  static std::shared_ptr<const Resp> Copy(const Message* answer) {
    return answer ? std::make_shared<const Resp>(static_cast<const Resp&>(*answer)) : nullptr;
  }
  template <class Req, class Resp>
  static Request NewRequest(const Req& request, engine::Callback<void(const Resp&)> on_answer,
                            engine::Callback<void(wire::ErrorCode, const std::string&, const Resp*)> on_error) {
    return NewRequest(
        request, Resp::default_instance(),
        [on_answer](const Message& answer) { on_answer(static_cast<const Resp&>(answer)); },
        [on_error](wire::ErrorCode code, const std::string& text, const Message* answer) {
          on_error(code, text, static_cast<const Resp*>(answer));
        });
  }
  void Finish(const Request&, wire::ErrorCode, std::string text, std::shared_ptr<Message> answer);
  static Request NewRequest(const Message& request, const Message& form, PendingRequest::OnAnswer,
                            PendingRequest::OnError);
  void Begin(const Request&);
  void OnReach(engine::Reach reach);
  engine::Task<> SendByHttp(Request request);
  void Seal(const Request&);
  void Post(const Request&, SealedBody body);
  void OnHttpEnd(const Request&, const engine::HttpResponse&, std::string_view token);
  std::shared_ptr<Message> Read(const Request&, std::string_view body, bool packed) const;  // none: unreadable
  void OnNotification(const wire::PNotificationMessage&);

  APISettings settings_;
  Service<ServerTimeService> time_service_{this};
  ProfileRequests profile_requests_{*this};
  UserGroupConfigManager segmentation_requests_{*this};
  engine::Reach reach_{};
  float network_timer_ = 0, heartbeat_timer_ = 0;
  uint64_t last_sync_server_ = 0, last_sync_local_ = 0;
  int64_t offset_ = 0;
  Deliveries answers_, errors_;
  PushInbox notifications_;
  engine::Own<SocketIOManager> request_line_, notification_line_;
};
