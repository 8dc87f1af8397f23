/*
 * Owns at most one real-time session per type, in an array indexed by that type, and turns the
 * sessions' state changes into global events. CreateSession has to come first: without a session,
 * Send drops the message and logs it. Update drives the sessions that exist, and destroying one
 * empties its slot for a new one.
 */
#include "net/network_system.h"

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "engine/object/log.h"

GAME_SYSTEM(NetworkSystem);

namespace {
// Tells just two types apart; any other value is logged as EST_C2Fight.
const char* TypeName(ESessionType type) { return type == ESessionType::EST_C2Match ? "EST_C2Match" : "EST_C2Fight"; }
}  // namespace

void NetworkSystem::Release() {
  for (auto& session : sessions_) {
    if (session) session->Destory();
    session = nullptr;
  }
}

void NetworkSystem::Update(float) {
  for (auto& session : sessions_)
    if (session) session->Update();
}

WebSocketSession& NetworkSystem::CreateSession(ESessionType type, std::string url, std::string secret,
                                               std::string path) {
  auto& session = sessions_[size_t(type)];
  // The existing session keeps its url, secret and path, and the new arguments are ignored. To
  // change them, call DestorySession first.
  if (session) {
    engine::Log(std::string("NetworkSystem ") + TypeName(type) + " Session Already Created!");
    return *session;
  }
  session = engine::New<WebSocketSession>(type, std::move(url), std::move(secret), std::move(path));
  // Builds the callback for one state. It copies type and state, because it runs after this
  // function has returned.
  auto tell = [this, type](ESessionState state) {
    return engine::Callback<void(WebSocketSession&)>{this, [type, state](WebSocketSession&) {
                                                       SessionStateEvent event;
                                                       event.SessionType = type;
                                                       event.SessionState = state;
                                                       EventDispatcher::Instance().DispatchEvent(std::move(event));
                                                     }};
  };
  session->OnConnected.Add(tell(ESessionState::ESS_Connected));
  session->OnDisConnected.Add(tell(ESessionState::ESS_DisConnected));
  // A reconnection is announced as ESS_Connected too, so listeners can't tell it from the first
  // connection.
  session->OnReConnected.Add(tell(ESessionState::ESS_Connected));
  return *session;
}

engine::Ref<WebSocketSession> NetworkSystem::GetSession(ESessionType type) const { return sessions_[size_t(type)]; }

void NetworkSystem::DestorySession(ESessionType type) {
  auto& session = sessions_[size_t(type)];
  if (!session) return engine::Log(std::string("NetworkSystem ") + TypeName(type) + " Session Is Null!");
  session->Destory();
  session = nullptr;
}

void NetworkSystem::Send(ESessionType type, const Message& message) {
  auto& session = sessions_[size_t(type)];
  if (!session) return engine::Log(std::string("NetworkSystem ") + TypeName(type) + " Session Is Null!");
  session->Send(message);
}
