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

enum class DuelEnd : int32_t { Full = 1, TimeOut, Clear };  // of the own board, as the server numbers them

// A duel's line to its room on the server: what the player does goes out, what the other does comes in.
class DuelLine : public engine::Object {
 public:
  DuelLine(Duel& duel, const std::string& address);
  ~DuelLine() override;
  void Update();  // sends what was done since the last frame
  void Do(const Operation& operation);
  void SendPlaces(const Places& places, int32_t frame);  // source: the level, when the board is new
  void SendReady();
  void SendResult(DuelEnd end, int32_t frame);
  void OnPush(const wire::CommonServerPushPackage& package);  // of the server

 private:
  void OnConnected(WebSocketSession&);
  void OnLost(WebSocketSession&);
  void OnBack(WebSocketSession&);
  Duel& duel_;
  engine::Ref<WebSocketSession> session_;
  std::unique_ptr<wire::CUploadFrames> done_;
};
