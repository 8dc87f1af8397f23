#pragma once
#include <array>
#include "core/events.h"
#include "core/sub_system.h"
#include "net/web_socket_session.h"

// A session stands, also again, or does not any more.
struct SessionStateEvent : GameEvent<"SessionStateEvent"> {
  ESessionType SessionType = ESessionType::EST_C2Match;
  ESessionState SessionState = ESessionState::ESS_Created;
};

// The real-time sessions of the duel: one while it looks for an opponent, one for the fight.
class NetworkSystem : public GlobalSystem<NetworkSystem>, public IInitable, public IUpdatable {
 public:
  using ESessionType = ::ESessionType;
  void Release() override;
  void Update(float) override;

  // A session that is there already stays as it is.
  WebSocketSession& CreateSession(ESessionType type, std::string url, std::string secret, std::string path);
  engine::Ref<WebSocketSession> GetSession(ESessionType type) const;
  void DestorySession(ESessionType type);
  // Goes out in order, also what is said before the session stands.
  void Send(ESessionType type, const Message& message);

 private:
  std::array<engine::Own<WebSocketSession>, size_t(ESessionType::EST_Max)> sessions_;
};
