#include "net/socket_io_manager.h"

#include <google/protobuf/message.h>

#include "core/device/sdk_events.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "net/api_manager.h"
#include "net/body.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/route.pb.h"
#include "net/socket_line.h"

namespace {
constexpr float kPingInterval = 30;
constexpr float kFirstDelay = 8, kLongestDelay = 256;
}  // namespace

SocketIOManager::SocketIOManager(APIManager& api, std::string path)
    : api_(api), path_(std::move(path)), reconnectDelay_(kFirstDelay) {}

void SocketIOManager::Connect() {
  if (!Account::Get().HasLogin() || connecting_ || Connected()) return;
  connecting_ = true;
  token_ = Account::Get().Token();
  socket_ = OpenSocket(LineOptions(api_.Settings().url + path_));
  socket_->onConnect = {this, &SocketIOManager::OnConnect};
  socket_->onDisconnect = {this, &SocketIOManager::OnDisconnect};
  socket_->onError = {this, &SocketIOManager::OnError};
  socket_->onEvent = {this, &SocketIOManager::OnEvent};
}

void SocketIOManager::Disconnect() {
  if (connecting_ && token_ != Account::Get().Token()) {  // it would open for the previous player
    Close();
    return Connect();
  }
  if (!Connected()) return;
  asked_ = true;
  socket_->Disconnect();
  asked_ = false;
}
void SocketIOManager::Close() {
  socket_ = nullptr;
  connecting_ = false;
  FailAll();
}
void SocketIOManager::Reopen() {
  reconnectDelay_ = kFirstDelay;
  reconnectTimer_ = 0;
  if (Connected()) return Disconnect();
  Close();
  Connect();
}
void SocketIOManager::FailAll() {
  for (auto& request : std::exchange(underWay_, {}))
    api_.Fail(request, wire::CONNECTION_CLOSED_ERROR, "the line was closed");
}

void SocketIOManager::OnConnect() {
  connecting_ = false;
  reconnectDelay_ = kFirstDelay;
  reconnectTimer_ = 0;
  connectedAt_ = engine::Time().realNow;
  engine::Log("SocketIO Connected");
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::SocketIoConnected);
  EventManager::Instance().Trigger(SDKEvents::SocketIOConnected{this});
}
void SocketIOManager::OnDisconnect() {
  connecting_ = false;
  FailAll();
  engine::Log("SocketIO Disconnect");
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::SocketIoDisconnected);
  EventManager::Instance().Trigger(SDKEvents::SocketIODisconnected{this});
  if (asked_ || engine::Time().realNow - connectedAt_ >= kShortLife) Connect();
}
void SocketIOManager::OnError(const std::string& why) {
  connecting_ = false;  // the next attempt is due after the delay
  engine::Log("SocketIO Error: " + why);
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::SocketIoError);
  EventManager::Instance().Trigger(SDKEvents::SocketIOError{this, why});
}

void SocketIOManager::OnEvent(const std::string& name, const SocketPacket& packet) {
  if (name == "/debug" || name == "/error")
    return engine::Log("websocket " + name.substr(1) + ": " + packet.arguments.ToJson());
  if (name != "/push" || !packet.arguments.Size()) return;
  auto& push = packet.arguments.At(0).Text();
  if (!pushes_.Wants(push)) return engine::Log("websocket push " + push + " no callbacks");
  std::string plain;
  OpenBody(packet.Body(), false, api_.Settings().secret, plain);
  pushes_.Take(push, plain);
}

void SocketIOManager::Update(float delta) {
  pushes_.DeliverOne();
  if (!Connected() && (reconnectTimer_ += delta) > reconnectDelay_) {
    if (reconnectDelay_ < kLongestDelay) reconnectDelay_ *= 2;
    reconnectTimer_ = 0;
    Connect();
  }
  if ((pingTimer_ += delta) > kPingInterval && Connected()) {
    pingTimer_ = 0;
    socket_->Emit("/ping");
  }
}

void SocketIOManager::Send(const std::shared_ptr<PendingRequest>& request) {
  if (!Connected()) return api_.Fail(request, wire::CONNECTION_CLOSED_ERROR, "the line isn't open");
  std::erase_if(underWay_, [](auto& earlier) { return earlier->answered; });
  underWay_.push_back(request);
  SealedBody body = SealBody(request->body, request->route->gzip(), api_.Settings().secret);
  socket_->Emit(request->name, std::move(body.bytes), body.packed,
                {this, [this, request](const SocketPacket& packet) { OnAnswer(request, packet); }});
  TimeOut(request).Detach();
}
void SocketIOManager::Send(const Message& request, engine::Callback<void(const Message&)> onAnswer,
                           engine::Callback<void(wire::ErrorCode, const std::string&, const Message*)> onError) {
  auto pending = APIManager::NewRequest(request, std::move(onAnswer), std::move(onError));
  if (APIManager::Check(pending)) Send(pending);
}

engine::Task<> SocketIOManager::TimeOut(std::shared_ptr<PendingRequest> request) {
  co_await engine::Seconds{api_.TimeOut(*request)};
  api_.Fail(request, wire::HTTP_TIMEOUT_ERROR, "websocket timeout");
}

void SocketIOManager::OnAnswer(const std::shared_ptr<PendingRequest>& request, const SocketPacket& packet) {
  api_.Attempt(request, [&] {
    LineAnswer answer;
    if (!ReadLineAnswer(packet, answer)) throw std::runtime_error("unreadable answer");
    api_.Answer(request, answer.code, std::move(answer.text), packet.Body(), answer.packed, token_);
  });
}
