#pragma once
#include <memory>
#include <string>
#include <vector>
#include "engine/object/task.h"
#include "net/deliveries.h"
#include "net/socket_io.h"

class APIManager;
struct PendingRequest;

// A persistent connection to the game server, for requests with their answers and for the server's pushes. It opens and
// reopens by itself while a player is logged in.
class SocketIOManager : public engine::Object {
 public:
  SocketIOManager(APIManager& api, std::string path);

  void Connect();
  bool Connected() const { return socket_ && socket_->Connected(); }
  bool Connecting() const { return connecting_; }
  const std::string& Path() const { return path_; }
  void Disconnect();  // then reopens with the current token
  void Close();       // until the next attempt is due
  void Reopen();      // immediately and in any state: call it when the network has changed
  void Update(float delta);
  void Send(const std::shared_ptr<PendingRequest>& request);
  // Like APIManager::Send, but always over this connection.
  void Send(const Message& request, engine::Callback<void(const Message&)> onAnswer,
            engine::Callback<void(wire::ErrorCode, const std::string&, const Message*)> onError);

  template <class Push>
  void RegisterPushCallbacks(engine::Callback<void(const Push&)> onPush) {
    pushes_.Register<Push>(std::move(onPush));
  }
  template <class Push>
  void UnRegisterPushCallbacks() {
    pushes_.Unregister<Push>();
  }

 private:
  void OnConnect();
  void OnDisconnect();
  void OnError(const std::string& why);
  void OnEvent(const std::string& name, const SocketPacket& packet);
  void OnAnswer(const std::shared_ptr<PendingRequest>& request, const SocketPacket& packet);
  engine::Task<> TimeOut(std::shared_ptr<PendingRequest> request);
  void FailAll();  // all requests that were sent over the old connection

  APIManager& api_;
  const std::string path_;
  engine::Own<SocketIo> socket_;
  std::vector<std::shared_ptr<PendingRequest>> underWay_;
  PushInbox pushes_;
  std::string token_;  // with which the connection was opened
  bool connecting_ = false, asked_ = false;
  double connectedAt_ = 0;
  float pingTimer_ = 0, reconnectTimer_ = 0, reconnectDelay_;
};
