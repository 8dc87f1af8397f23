#pragma once
#include <deque>
#include <memory>
#include <string>
#include <vector>
#include "engine/object/event.h"
#include "net/messages.h"
#include "net/socket_io.h"

namespace engine {
enum class Reach : uint8_t;
}
namespace wire {
class CommonServerPushPackage;
}

enum class ESessionType : int32_t { EST_C2Match, EST_C2Fight, EST_Max };
enum class ESessionState : int32_t {
  ESS_Created,  // hasn't tried to connect yet
  ESS_Connecting,
  ESS_Connected,
  ESS_DisConnected,
  ESS_Reconnecting,
  ESS_Destory,
};

// Exchanges numbered messages with the server. Connections may break: whatever the other side hasn't received is sent
// again.
class WebSocketSession : public engine::Object {
 public:
  WebSocketSession(ESessionType type, std::string host, std::string secret, std::string path);
  ~WebSocketSession() override;

  engine::Event<WebSocketSession&> OnConnected, OnDisConnected, OnReConnected;

  ESessionState State() const { return state_; }
  ESessionType Type() const { return type_; }
  void Update();
  void Destory();
  void Send(const Message& message);
  using OnPush = engine::Callback<void(const wire::CommonServerPushPackage&)>;
  void RegisterPushMsg(OnPush onPush);
  void UnRegisterPushMsg() { onPush_ = nullptr; }
  std::string ToString() const;  // for the developers' network view

 private:
  struct Waiting {
    std::string protocol, payload;
    bool routed;
  };
  void Open(ESessionState next);
  void OnSocketConnect();
  void OnSocketDisconnect();
  void OnSocketError(const std::string& why);
  void OnSocketEvent(const std::string& name, const SocketPacket& packet);
  void Lose();
  void SendBatch();
  void CorrectSN(bool forced);
  void OnCorrected(const SocketPacket& packet);
  void Take(const SocketPacket& packet);
  void DeliverPushes();

  const ESessionType type_;
  const std::string host_, secret_, path_;
  ESessionState state_ = ESessionState::ESS_Created;
  engine::Own<SocketIo> socket_;
  std::string token_;      // with which the connection was opened
  engine::Reach reach_{};  // over which it was opened
  int connectedTimes_ = 0;
  double connectedAt_ = 0, retryAt_ = 0, lastSend_ = 0;  // real time

  std::vector<Waiting> messages_;  // all of them, because the server may request any one again
  int32_t clientSn_ = 0;           // number of the next message to send
  OnPush onPush_;
  std::deque<std::shared_ptr<wire::CommonServerPushPackage>> pushes_;
  int32_t serverSn_ = 0;  // number of the next push
  int32_t lastCorrectServerSn_ = -1;
  int correctMissTimes_ = 0;
};
using ISession = WebSocketSession;  // name for future features
