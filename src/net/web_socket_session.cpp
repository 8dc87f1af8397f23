#include "net/web_socket_session.h"

#include "core/services/account_service.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "net/body.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/pvp_api.pb.h"
#include "net/socket_line.h"

using engine::Log;
using engine::LogFault;

namespace {
constexpr double kSendInterval = 0.05;  // seconds of real time between two batches
constexpr int kMostPackages = 100;
constexpr size_t kFullBatch = 1024;  // bytes of payload after which a batch ends
constexpr int kMostPushes = 101;     // delivered in one frame
constexpr int kMissesPerCorrection = 100;

// The two types of sessions only differ in the names of their messages.
const Message& Entry(ESessionType type) {
  if (type == ESessionType::EST_C2Match) return wire::CMatchProtocolEntry::default_instance();
  return wire::CRoomProtocolEntry::default_instance();
}
const Message& Reconnect(ESessionType type) {
  if (type == ESessionType::EST_C2Match) return wire::CMatchReconnect::default_instance();
  return wire::CRoomReconnect::default_instance();
}
std::string StateName(ESessionState state) {
  static const char* const names[] = {"ESS_Created",      "ESS_Connecting",   "ESS_Connected",
                                      "ESS_DisConnected", "ESS_Reconnecting", "ESS_Destory"};
  return names[int(state)];
}
}  // namespace

WebSocketSession::WebSocketSession(ESessionType type, std::string host, std::string secret, std::string path)
    : type_(type), host_(std::move(host)), secret_(std::move(secret)), path_(std::move(path)) {}
WebSocketSession::~WebSocketSession() = default;

std::string WebSocketSession::ToString() const {
  return StateName(state_) + " | " + std::to_string(messages_.size()) + " " + std::to_string(clientSn_) + " " +
         std::to_string(pushes_.size()) + " " + std::to_string(serverSn_);
}

void WebSocketSession::Update() {
  const engine::Reach reach = engine::Platform::Get().reach;
  bool reachable = Account::Get().HasLogin() && reach != engine::Reach::None;
  // After a change of network, the old connection is dead, but would only notice that after its next ping.
  if (reach == engine::Reach::None) reach_ = reach;  // so that the same network counts as new when it returns
  if (reachable && socket_ && reach != reach_) {
    retryAt_ = 0;
    Lose();
  }
  if (reachable && state_ == ESessionState::ESS_Created) Open(ESessionState::ESS_Connecting);
  if (reachable && state_ == ESessionState::ESS_DisConnected && engine::Time().realNow >= retryAt_)
    Open(ESessionState::ESS_Reconnecting);
  SendBatch();
  DeliverPushes();
}

void WebSocketSession::Destory() {
  state_ = ESessionState::ESS_Destory;
  socket_ = nullptr;
  connectedTimes_ = 0;
  messages_.clear();
  pushes_.clear();
  onPush_ = nullptr;
  clientSn_ = serverSn_ = 0;
  Log("[WebSocketSession] Destory.");
}

// --- the connection

void WebSocketSession::Open(ESessionState next) {
  state_ = next;
  Log("[WebSocketSession] " + std::string(next == ESessionState::ESS_Connecting ? "Connecting." : "Reconnecting."));
  token_ = Account::Get().Token();
  reach_ = engine::Platform::Get().reach;
  socket_ = OpenSocket(LineOptions(host_ + path_));
  socket_->onConnect = {this, &WebSocketSession::OnSocketConnect};
  socket_->onDisconnect = {this, &WebSocketSession::OnSocketDisconnect};
  socket_->onError = {this, &WebSocketSession::OnSocketError};
  socket_->onEvent = {this, &WebSocketSession::OnSocketEvent};
}

void WebSocketSession::OnSocketConnect() {
  bool again = connectedTimes_ > 0;
  state_ = ESessionState::ESS_Connected;
  ++connectedTimes_;
  connectedAt_ = engine::Time().realNow;
  Log(again ? "[WebSocketSession] ReConnected." : "[WebSocketSession] Connected.");
  if (!again) return OnConnected(*this);
  // Before the first message there is nothing to correct, and the server might answer with an older session's numbers.
  if (clientSn_ || serverSn_) CorrectSN(true);
  OnReConnected(*this);
}
void WebSocketSession::OnSocketDisconnect() {
  Log("[WebSocketSession] DisConnected.");
  bool shortLived = engine::Time().realNow - connectedAt_ < kShortLife;
  retryAt_ = shortLived ? engine::Time().realNow + kShortLife : 0;
  Lose();
}
void WebSocketSession::OnSocketError(const std::string& why) {
  Log("[WebSocketSession] Error " + why);
  retryAt_ = engine::Time().realNow + kShortLife;
  Lose();
}
void WebSocketSession::Lose() {
  socket_ = nullptr;
  state_ = ESessionState::ESS_DisConnected;
  OnDisConnected(*this);
}

void WebSocketSession::OnSocketEvent(const std::string& name, const SocketPacket& packet) {
  if (name == "/push") return Take(packet);
  if (name == "/debug") return Log("[WebSocketSession] OnDebug : " + packet.arguments.ToJson());
  if (name != "/error") return;
  int32_t code = 0;
  auto& first = packet.arguments.At(0);
  engine::ParseNumber(first.Text().empty() ? first.ToJson() : first.Text(), code);
  bool current = token_ == Account::Get().Token();
  if (code == wire::TOKEN_EXPIRE_ERROR && current) Account::Get().OnTokenExpire();
  if (code == wire::REFRESH_TOKEN_EXPIRE_ERROR && current) Account::Get().OnRefreshTokenExpire();
  Log("[WebSocketSession] OnError : " + std::to_string(code));
}

// --- messages that we send

void WebSocketSession::Send(const Message& message) {
  messages_.push_back({MessageName(message), message.SerializeAsString(), FindRoute(message) != nullptr});
}

void WebSocketSession::SendBatch() {
  double now = engine::Time().realNow;
  if (state_ != ESessionState::ESS_Connected || now - lastSend_ <= kSendInterval) return;
  lastSend_ = now;
  wire::CMatchProtocolEntry batch;  // CRoomProtocolEntry has the same fields
  size_t bytes = 0;
  for (int i = 0; i < kMostPackages && bytes <= kFullBatch && size_t(clientSn_) < messages_.size(); ++i) {
    int32_t number = clientSn_++;
    auto& message = messages_[size_t(number)];
    if (!message.routed) {
      LogFault("[WebSocketSession] api mapping dosen't contain the " + message.protocol);
      continue;
    }
    auto* package = batch.add_packages();
    package->set_client_sn(number);
    package->set_protocol(message.protocol);
    package->set_payload(message.payload);
    bytes += message.payload.size();
  }
  if (batch.packages_size())
    socket_->Emit(MessageName(Entry(type_)), SealBody(batch.SerializeAsString(), false, secret_).bytes, false);
}

// Tells the server the number of the next push that we expect, and asks which of our messages it expects next. Unless
// `forced`, repeats this for the same push only after 100 more pushes in the wrong order.
void WebSocketSession::CorrectSN(bool forced) {
  if (!forced && serverSn_ == lastCorrectServerSn_ && ++correctMissTimes_ < kMissesPerCorrection) return;
  wire::CMatchReconnect request;  // CRoomReconnect has the same fields
  request.set_max_server_sn(serverSn_);
  lastCorrectServerSn_ = serverSn_;
  correctMissTimes_ = 0;
  Log("[WebSocketSession] Correct clientSN send: " + std::to_string(serverSn_));
  socket_->Emit(MessageName(Reconnect(type_)), SealBody(request.SerializeAsString(), false, secret_).bytes, false,
                {this, &WebSocketSession::OnCorrected});
}
void WebSocketSession::OnCorrected(const SocketPacket& packet) {
  LineAnswer answer;
  wire::SMatchReconnect corrected;
  std::string plain;
  bool readable = ReadLineAnswer(packet, answer) && OpenBody(packet.Body(), answer.packed, secret_, plain) &&
                  (answer.code || corrected.ParseFromString(plain));
  // A number beyond the end of our list would make the next messages disappear.
  if (!readable || answer.code || corrected.max_client_sn() > int64_t(messages_.size())) {
    lastCorrectServerSn_ = -1;
    if (!answer.code) LogFault("[WebSocketSession] an unreadable answer to " + MessageName(Reconnect(type_)));
    return;
  }
  if (corrected.max_client_sn() >= 0) clientSn_ = corrected.max_client_sn();
}

// --- pushes from the server

void WebSocketSession::RegisterPushMsg(OnPush onPush) {
  if (onPush_) Log("[WebSocketSession] RegisterPushMsg callback duplicated, replace.");
  onPush_ = std::move(onPush);
}

void WebSocketSession::Take(const SocketPacket& packet) {
  if (!packet.arguments.Size()) return;
  wire::PNotificationPvp batch;
  std::string plain;
  OpenBody(packet.Body(), false, secret_, plain);
  if (packet.arguments.At(0).Text() != "PNotificationPvp" || !batch.ParseFromString(plain))
    return LogFault("[WebSocketSession] an unreadable push");
  for (auto& package : *batch.mutable_packages()) {
    if (!onPush_) return LogFault("[WebSocketSession] OnPush CommonServerPushPackage no callbacks");
    auto numbers = [&] { return engine::Format(" {0}, expected {1}", package.server_sn(), serverSn_); };
    if (package.server_sn() < serverSn_) return Log("[WebSocketSession] discard push" + numbers());
    if (package.server_sn() > serverSn_) {
      Log("[WebSocketSession] push is not continue, correctSN!" + numbers());
      return CorrectSN(false);
    }
    ++serverSn_;
    pushes_.push_back(std::make_shared<wire::CommonServerPushPackage>(std::move(package)));
  }
}

void WebSocketSession::DeliverPushes() {
  for (int i = 0; i < kMostPushes && !pushes_.empty(); ++i) {
    auto push = std::move(pushes_.front());
    pushes_.pop_front();
    engine::Guarded("[WebSocketSession] DoPush", [&] { onPush_(*push); });  // may destroy this session
  }
}
