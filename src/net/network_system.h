#pragma once
#include <array>
#include "core/events.h"
#include "core/sub_system.h"
#include "net/web_socket_session.h"

// Raised when a session is connected, reconnected or disconnected.
struct SessionStateEvent : GameEvent<"SessionStateEvent"> {
  ESessionType SessionType = ESessionType::EST_C2Match;
  ESessionState SessionState = ESessionState::ESS_Created;
};

// The real-time sessions of the duel: one to find an opponent, one for the fight.
class NetworkSystem : public GlobalSystem<NetworkSystem>, public IInitable, public IUpdatable {
 public:
  using ESessionType = ::ESessionType;
  void Release() override;
  void Update(float) override;

  // Returns the existing session if there already is one of this type.
  WebSocketSession& CreateSession(ESessionType type, std::string url, std::string secret, std::string path);
  engine::Ref<WebSocketSession> GetSession(ESessionType type) const;
  void DestorySession(ESessionType type);
  // Messages are sent in order, including those from before the session is connected.
  void Send(ESessionType type, const Message& message);

 private:
  std::array<engine::Own<WebSocketSession>, size_t(ESessionType::EST_Max)> sessions_;
};
