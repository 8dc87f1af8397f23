#include "net/api_manager.h"

#include <google/protobuf/message.h>

#include <thread>

#include "core/services/attribution_service.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/text.h"
#include "engine/net/http_client.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "net/body.h"
#include "net/client_facts.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/notification_api.pb.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/route.pb.h"
#include "net/server_address.h"

namespace {
constexpr float kNetworkInterval = 1, kHeartBeatInterval = 60;  // seconds
constexpr uint64_t kLongestWithoutSync = 7'200'000;             // ms
constexpr uint64_t kFirstDay = 1'767'225'600'000;               // ms: the beginning of 2026, before the first build
constexpr size_t kLargeBody = 32768;

uint64_t DeviceTime() { return uint64_t(engine::Platform::Get().NowMs()); }
}  // namespace

APIManager::APIManager() = default;
APIManager::~APIManager() = default;

void APIManager::InitImmediately() {
  std::thread(ReadSchemas).detach();
  auto& build = ConfigurationController::Instance();
  Init({build.APIServerURL(), build.APIServerSecret(), build.APIServerTimeout(), build.SocketIOEnabled(),
        build.ServerNotificationEnabled()});
}
void APIManager::Init(APISettings settings) {
  settings_ = std::move(settings);
  reach_ = engine::Platform::Get().reach;
  if (settings_.socketIo) requestLine_ = engine::New<SocketIOManager>(*this, "/socket.io/");
  if (settings_.notifications) {
    notificationLine_ = engine::New<SocketIOManager>(*this, "/api/notification/socket.io/");
    notificationLine_->RegisterPushCallbacks<wire::PNotificationMessage>({this, &APIManager::OnNotification});
  }
}

void APIManager::Update(float delta) {
  networkTimer_ += delta;
  if (networkTimer_ >= kNetworkInterval) {
    networkTimer_ = 0;
    OnReach(engine::Platform::Get().reach);
  }
  heartbeatTimer_ += delta;
  if (heartbeatTimer_ > kHeartBeatInterval) {
    heartbeatTimer_ = 0;
    HeartBeat();
  }
  if (requestLine_) requestLine_->Update(delta);
  if (notificationLine_) notificationLine_->Update(delta);
  answers_.DeliverOne();
  errors_.DeliverOne();
  notifications_.DeliverOne();
}

// After a change of network, the old connections are dead, but would only notice that after their next ping. So reopen
// them.
void APIManager::OnReach(engine::Reach reach) {
  if (std::exchange(reach_, reach) == reach || !HasNetwork()) return;
  heartbeatTimer_ = 0;
  HeartBeat();
  for (auto* line : {requestLine_.get(), notificationLine_.get()})
    if (line) line->Reopen();
}

// --- the clock

// The device's clock may have been changed during the pause, so ask the server for the time again.
void APIManager::OnPause(bool paused) {
  if (paused) return;
  heartbeatTimer_ = 0;
  HeartBeat();
}

uint64_t APIManager::NowMs() const {
  uint64_t now = DeviceTime();
  // The device's clock was set back, or wasn't compared with the server's for too long.
  if (now < lastSyncLocal_ || (lastSyncLocal_ && now - lastSyncLocal_ > kLongestWithoutSync)) now = lastSyncLocal_;
  return now + uint64_t(offset_);
}

void APIManager::SaveServerTime(uint64_t serverMs) {
  if (serverMs < kFirstDay) return;
  lastSyncServer_ = serverMs;
  lastSyncLocal_ = DeviceTime();
  offset_ = int64_t(serverMs - lastSyncLocal_);
}

void APIManager::HeartBeatWithCallback(engine::Callback<void(bool)> onFinish) {
  Send<wire::CHeartBeat, wire::SHeartBeat>(
      {},
      {this,
       [this, onFinish](const wire::SHeartBeat& answer) {
         SaveServerTime(answer.timestamp());
         onFinish(true);
       }},
      {this, [onFinish](wire::ErrorCode code, const std::string& text, auto*) {
         onFinish(false);
         engine::Log("heart beat errno = " + ErrorName(code) + " errmsg = " + text);
       }});
  Attribution::Get().TrackEvent("heart_beat", 0, "{}");
}

// --- requests

APIManager::Request APIManager::NewRequest(const Message& request, const Message& form,
                                           PendingRequest::OnAnswer onAnswer, PendingRequest::OnError onError) {
  auto pending = std::make_shared<PendingRequest>();
  pending->name = MessageName(request);
  pending->route = FindRoute(request);
  pending->body = request.SerializeAsString();
  pending->form = &form;
  pending->onAnswer = std::move(onAnswer);
  pending->onError = std::move(onError);
  return pending;
}

APIManager::Request APIManager::NewRequest(const Message& request, OnMessage onAnswer, OnFault onError) {
  auto* form = FindMessage("S" + MessageName(request).substr(1));
  // A message without an answer class is not a request. Check() will refuse it.
  return NewRequest(request, form ? *form : request, std::move(onAnswer), std::move(onError));
}

bool APIManager::Check(const Request& request) {
  std::string_view name = request->name, answer = MessageName(*request->form);
  if (!name.starts_with('C') || !answer.starts_with('S') || name.substr(1) != answer.substr(1)) {
    engine::LogFault(engine::Format("request type {0} response type {1} not match", name, answer));
    request->onError(wire::PARAMETER_ERROR, "request and response type not match", nullptr);
    return false;
  }
  if (!request->route)
    request->onError(wire::API_NOT_EXISTS_ERROR, "api mapping dosen't contain the " + request->name, nullptr);
  return request->route != nullptr;
}

void APIManager::Begin(const Request& request) {
  if (!Check(request)) return;
  if (settings_.standIn) {
    std::shared_ptr<Message> filled(request->form->New());
    auto code = settings_.standIn(*request, *filled);
    return Finish(request, code, ErrorName(code), std::move(filled));
  }
  auto& scheme = request->route->scheme();
  if (requestLine_ && requestLine_->Connected() && (scheme == "ws" || scheme == "wss"))
    return requestLine_->Send(request);
  SendByHttp(request).Detach();
}

double APIManager::TimeOut(const PendingRequest& request) const {
  return std::max(int32_t(request.route->timeout()), settings_.timeout);
}

engine::Task<> APIManager::SendByHttp(Request request) {
  if (!HasNetwork()) co_return Fail(request, wire::NETWORK_ERROR, "no network");
  if (!request->route->ignore_auth()) {
    auto status = Account::Get().Status();
    if (status == LoginStatus::Logout) co_return Fail(request, wire::TOKEN_EXPIRE_ERROR, "not login");
    if (status != LoginStatus::Login) {  // a login is under way: wait for the new token
      double until = engine::Time().realNow + TimeOut(*request);
      co_await engine::Until{[until] { return Account::Get().HasLogin() || engine::Time().realNow > until; }};
      if (!Account::Get().HasLogin())
        co_return Fail(request, wire::HTTP_TIMEOUT_ERROR, "timeout wating for login lock");
    }
  }
  Attempt(request, [&] { Seal(request); });
}

void APIManager::Attempt(const Request& request, const std::function<void()>& step) {
  try {
    step();
  } catch (const std::exception& error) {
    // Don't report a failed upload of statistics to the statistics, because that could go on forever.
    request->name == "CSendEvents" ? engine::LogCurrentException(request->name) : ReportCurrentException(request->name);
    Fail(request, wire::UNKNOWN_ERROR, error.what());
  }
}

// Compressing a whole save takes milliseconds, so large bodies are compressed on another thread.
void APIManager::Seal(const Request& request) {
  bool mayPack = request->route->gzip();
  if (!mayPack || request->body.size() < kLargeBody)
    return Post(request, SealBody(request->body, mayPack, settings_.secret));
  std::thread([self = engine::Ref(this), request = request, secret = settings_.secret]() mutable {
    auto sealed = SealBody(request->body, true, secret);
    engine::Post([self, request = std::move(request), sealed = std::move(sealed)] {
      if (self) self->Attempt(request, [&] { self->Post(request, sealed); });
    });
  }).detach();
}

void APIManager::Post(const Request& request, SealedBody body) {
  ServerAddress address;
  if (!ParseServerAddress(settings_.url, address))
    return Fail(request, wire::HTTP_ERROR, "not a server address that is safe to use");
  ClientFacts facts = GetClientFacts();
  std::string token = Account::Get().Token();
  engine::HttpRequest http{.method = "POST", .address = settings_.url + request->route->uri()};
  http.headers = {{"x-type", "protobuf"},
                  {"content-type", "application/octet-stream"},
                  {"x-method", request->route->method()},
                  {"x-accept-gzip", "1"},
                  {"x-platform", facts.platform},
                  {"x-client-version-name", facts.version},
                  {"x-client-version-code", facts.versionCode},
                  {"User-Agent", facts.userAgent},
                  {"x-device-id", facts.deviceId}};
  if (facts.userGroup) http.headers.emplace_back("x-user-group", std::to_string(*facts.userGroup));
  if (!token.empty()) http.headers.emplace_back("x-token", token);
  if (body.packed) http.headers.emplace_back("x-gzip", "1");
  http.body = std::move(body.bytes);
  http.seconds = TimeOut(*request);
  http.onEnd = {this, [this, request, token](const engine::HttpResponse& r) {
                  Attempt(request, [&] { OnHttpEnd(request, r, token); });
                }};
  engine::SendHttp(std::move(http));
}

void APIManager::OnHttpEnd(const Request& request, const engine::HttpResponse& response, std::string_view token) {
  switch (response.end) {
    case engine::HttpEnd::Error:
      return Fail(request, wire::UNKNOWN_ERROR, response.error);
    case engine::HttpEnd::Aborted:
      return Fail(request, wire::HTTP_ERROR, "http request aborted");
    case engine::HttpEnd::ConnectTimedOut:
    case engine::HttpEnd::TimedOut:
      return Fail(request, wire::HTTP_TIMEOUT_ERROR, "http request timeout");
    case engine::HttpEnd::Finished:
      break;
  }
  if (!response.Good()) return Fail(request, wire::HTTP_ERROR, std::to_string(response.status));

  int32_t code = wire::UNKNOWN_ERROR;
  std::string text = "Unknow";
  bool packed = false, hasCode = false, hasText = false;
  for (auto& [name, value] : response.headers) {
    uint64_t time = 0;
    if (engine::EqualNoCase(name, "x-server-time") && engine::ParseNumber(value, time)) SaveServerTime(time);
    if (engine::EqualNoCase(name, "x-errno") && !std::exchange(hasCode, true)) engine::ParseNumber(value, code);
    if (engine::EqualNoCase(name, "x-errmsg") && !value.empty() && !std::exchange(hasText, true)) text = value;
    if (engine::EqualNoCase(name, "x-gzip")) packed = true;
  }
  // Without a code, this may be a page of the local network, such as a hotspot's login. That isn't a fault of the game.
  if (!hasCode) return Fail(request, wire::UNKNOWN_ERROR, std::move(text), Read(request, response.body, packed));
  Answer(request, std::max(code, 0), std::move(text), response.body, packed, token);
}

std::shared_ptr<Message> APIManager::Read(const Request& request, std::string_view body, bool packed) const {
  std::shared_ptr<Message> answer(request->form->New());
  std::string plain;
  return OpenBody(body, packed, settings_.secret, plain) && answer->ParseFromString(plain) ? answer : nullptr;
}
void APIManager::Answer(const Request& request, int code, std::string text, std::string_view body, bool packed,
                        std::string_view token) {
  if (request->answered) return;
  auto answer = Read(request, body, packed);
  if (!answer) throw std::runtime_error("unreadable answer");
  if (code) {
    // A late answer to a request with an old token says nothing about the new one.
    bool current = token == Account::Get().Token();
    if (code == wire::TOKEN_EXPIRE_ERROR && current) Account::Get().OnTokenExpire();
    if (code == wire::REFRESH_TOKEN_EXPIRE_ERROR && current) Account::Get().OnRefreshTokenExpire();
  }
  Finish(request, wire::ErrorCode(code), std::move(text), std::move(answer));
}

void APIManager::Finish(const Request& request, wire::ErrorCode code, std::string text,
                        std::shared_ptr<Message> answer) {
  if (code) return Fail(request, code, std::move(text), std::move(answer));
  request->answered = true;
  answers_.Add(request->name, [request, answer] { request->onAnswer(*answer); });
}

void APIManager::Fail(const Request& request, wire::ErrorCode code, std::string text, std::shared_ptr<Message> answer) {
  if (std::exchange(request->answered, true)) return;
  errors_.Add(request->name, [request, code, text = std::move(text), answer = std::move(answer)] {
    request->onError(code, text, answer.get());
  });
}

// --- pushes

void APIManager::OnNotification(const wire::PNotificationMessage& message) {
  if (!notifications_.Wants(message.notification_type()))
    return engine::Log("notification callback for " + message.notification_type() + " not found");
  notifications_.Take(message.notification_type(), message.notification_data());
}

void APIManager::JoinNotificationChannel(const std::string& channel) {
  if (!notificationLine_ || !notificationLine_->Connected())
    return engine::Log("serverNotificaitonManager null or disconnected");
  wire::CJoinNotificationChannel join;
  join.set_channel_id(channel);
  notificationLine_->Send(join, {this, [](const Message&) { engine::Log("joined the player's channel"); }},
                          {this, [](wire::ErrorCode code, const std::string&, const Message*) {
                             engine::Log("failed to join the player's channel: " + ErrorName(code));
                           }});
}

void APIManager::CloseWebsockets() {
  if (requestLine_) requestLine_->Disconnect();
  if (notificationLine_) notificationLine_->Disconnect();
}
