#pragma once
#include "engine/object/object.h"
#include "pvp/duel/side.h"

class Duel;
class WebSocketSession;
namespace wire {
class CommonServerPushPackage;
class CUploadFrames;
class MatchItemInfo;
}  // namespace wire

enum class DuelEnd : int32_t { Full = 1, TimeOut, Clear };  // how the player's board ended; numbers of the server

// The connection of a duel to its room on the server. It sends the player's operations and receives the opponent's.
class DuelLine : public engine::Object {
 public:
  DuelLine(Duel& duel, const std::string& address);
  ~DuelLine() override;
  void Update();  // sends the operations since the last frame
  void Do(const Operation& operation);
  void SendPlaces(const Places& places, int32_t frame);  // Places::source is the level for a new board
  void SendReady();
  void SendResult(DuelEnd end, int32_t frame);
  void OnPush(const wire::CommonServerPushPackage& package);  // a message from the server

 private:
  void OnConnected(WebSocketSession&);
  void OnLost(WebSocketSession&);
  void OnBack(WebSocketSession&);
  Duel& duel_;
  engine::Ref<WebSocketSession> session_;
  std::unique_ptr<wire::CUploadFrames> done_;
};
