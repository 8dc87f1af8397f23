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
  std::string url;       // address of the game server, without a slash at the end
  std::string secret;    // shared with the server; encrypts all message bodies
  int32_t timeout = 15;  // seconds; a route may allow more
  bool socketIo = false;
  bool notifications = false;
  // For tests: replaces the server. Fills the answer to a request, or returns an error.
  std::function<wire::ErrorCode(const PendingRequest&, Message& answer)> standIn = nullptr;
};

// A request that is being processed. Exactly one of its two callbacks is called, exactly once.
struct PendingRequest {
  using OnAnswer = std::function<void(const Message&)>;
  using OnError = std::function<void(wire::ErrorCode, const std::string&, const Message*)>;
  std::string name;          // "CLogin"
  const wire::Route* route;  // lives as long as the process
  std::string body;          // not yet compressed or encrypted
  const Message* form;       // an empty message of the answer's type
  OnAnswer onAnswer;
  OnError onError;
  bool answered = false;
};

// The result of Ask(). Use it like a pointer: `if (answer) Show(answer->name());`
template <class Resp>
struct AskAnswer {
  wire::ErrorCode code = wire::ErrorCode(1);  // UNKNOWN_ERROR, also if the request was abandoned
  std::string text = {};                      // the server's error text, for the log
  std::shared_ptr<const Resp> message = {};   // some errors come with one, too
  explicit operator bool() const { return code == wire::ErrorCode(0); }
  const Resp& operator*() const { return message ? *message : Resp::default_instance(); }
  const Resp* operator->() const { return &**this; }
};

// The game's client for its game server. It sends requests and returns the typed answer or an error later, on the main
// thread. It also keeps the server's time, and passes on what the server pushes.
class APIManager : public Manager<APIManager>, public ServerTimeService {
 public:
  using OnMessage = engine::Callback<void(const Message&)>;
  using OnFault = engine::Callback<void(wire::ErrorCode, const std::string&, const Message*)>;

  APIManager();
  ~APIManager() override;
  void InitImmediately() override;  // uses the build's settings
  void Init(APISettings settings);

  // The usual way to send a request: auto answer = co_await api.Ask(request); If the caller is gone by then, it doesn't
  // resume.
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

  // Sends a request with callbacks. The answer's class is named like the request's, with an S instead of the C. An
  // error may come with an answer, too: a profile conflict contains the server's profile. Errors 2 (the classes don't
  // match) and 4 (no route) are reported during this call, all others later.
  template <class Req, class Resp>
  void Send(const Req& request, engine::Callback<void(const Resp&)> onAnswer = nullptr,
            engine::Callback<void(wire::ErrorCode, const std::string&, const Resp*)> onError = nullptr) {
    Begin(NewRequest<Req, Resp>(request, std::move(onAnswer), std::move(onError)));
  }
  // The same for messages whose classes aren't known at compile time. Prefer the one above.
  void Send(const Message& request, OnMessage onAnswer = nullptr, OnFault onError = nullptr) {
    Begin(NewRequest(request, std::move(onAnswer), std::move(onError)));
  }

  LoginStatus loginStatus() const { return Account::Get().Status(); }
  bool HasLogin() const { return Account::Get().HasLogin(); }
  void Clear() { Account::Get().Clear(); }
  bool HasNetwork() const { return reach_ != engine::Reach(); }
  engine::Reach GetNetworkStatus() const { return reach_; }  // updated once per second

  // The server's time in milliseconds since 1970, UTC. Until the server has sent it, the device's time.
  uint64_t NowMs() const override;
  uint64_t GetServerTime() const { return NowMs(); }
  void SaveServerTime(uint64_t serverMs);  // ignores times before 2026, which can't be right
  uint64_t GetLastSyncServerTime() const { return lastSyncServer_; }
  uint64_t GetLastSyncLocalTime() const { return lastSyncLocal_; }
  int64_t GetServerTimeOffset() const { return offset_; }

  void HeartBeat() { HeartBeatWithCallback(nullptr); }
  void HeartBeatWithCallback(engine::Callback<void(bool)> onFinish);

  // Registers a handler for messages that the server sends to this player unasked. There is one handler per class: the
  // last one registered counts.
  template <class Push>
  void RegisterNotification(engine::Callback<void(const Push&)> onPush) {
    notifications_.Register<Push>(std::move(onPush));
  }
  // Registers a handler for messages that come over the connection for requests, if there is one.
  template <class Push>
  void OnPush(engine::Callback<void(const Push&)> onPush) {
    if (requestLine_) requestLine_->RegisterPushCallbacks<Push>(std::move(onPush));
  }
  void JoinNotificationChannel(const std::string& channel);

  // Call this after a login: reopens the connections that are open, with the new token.
  void CloseWebsockets();
  SocketIOManager* RequestLine() const { return requestLine_.get(); }
  SocketIOManager* NotificationLine() const { return notificationLine_.get(); }

  // Called once per frame. Delivers at most one answer, one error, and one push from each queue.
  void Update(float delta);
  void OnFrame(float delta) override { Update(delta); }
  void OnPause(bool paused) override;

  // --- for the connections
  using Request = std::shared_ptr<PendingRequest>;
  static Request NewRequest(const Message& request, OnMessage onAnswer, OnFault onError);
  static bool Check(const Request&);  // false: it can't be sent; its onError has been called
  const APISettings& Settings() const { return settings_; }
  double TimeOut(const PendingRequest&) const;  // seconds
  void Fail(const Request&, wire::ErrorCode, std::string text, std::shared_ptr<Message> answer = nullptr);
  // Runs one step in the processing of a request. If the step throws, the request fails, because its caller may hold a
  // lock until one of the callbacks is called.
  void Attempt(const Request&, const std::function<void()>& step);
  // Handles the server's answer; throws if it can't be read. `token`: the one with which the request was sent.
  void Answer(const Request&, int code, std::string text, std::string_view body, bool packed, std::string_view token);

 private:
  template <class Resp>
  static std::shared_ptr<const Resp> Copy(const Message* answer) {
    return answer ? std::make_shared<const Resp>(static_cast<const Resp&>(*answer)) : nullptr;
  }
  template <class Req, class Resp>
  static Request NewRequest(const Req& request, engine::Callback<void(const Resp&)> onAnswer,
                            engine::Callback<void(wire::ErrorCode, const std::string&, const Resp*)> onError) {
    return NewRequest(
        request, Resp::default_instance(),
        [onAnswer](const Message& answer) { onAnswer(static_cast<const Resp&>(answer)); },
        [onError](wire::ErrorCode code, const std::string& text, const Message* answer) {
          onError(code, text, static_cast<const Resp*>(answer));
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
  std::shared_ptr<Message> Read(const Request&, std::string_view body, bool packed) const;  // null: unreadable
  void OnNotification(const wire::PNotificationMessage&);

  APISettings settings_;
  Service<ServerTimeService> timeService_{this};
  ProfileRequests profileRequests_{*this};
  UserGroupConfigManager segmentationRequests_{*this};
  engine::Reach reach_{};
  float networkTimer_ = 0, heartbeatTimer_ = 0;
  uint64_t lastSyncServer_ = 0, lastSyncLocal_ = 0;
  int64_t offset_ = 0;
  Deliveries answers_, errors_;
  PushInbox notifications_;
  engine::Own<SocketIOManager> requestLine_, notificationLine_;
};
