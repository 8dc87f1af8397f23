#pragma once
#include <algorithm>
#include <memory>
#include <vector>
#include "core/item_data.h"
#include "engine/object/completion.h"
#include "modes/match/board/backdrop.h"
#include "pvp/duel/duel_param.h"
#include "pvp/duel/line.h"
#include "pvp/duel/side.h"
#include "pvp/duel/statistics.h"

class Robot;

// One duel: the player's board below, the opponent's above, the clock and the single result. Screens only show it.
class Duel : public engine::Object {
 public:
  static engine::Ref<Duel> Current();  // null outside of a duel

  explicit Duel(std::shared_ptr<FsmParamPVP> param);
  ~Duel() override;
  void Begin();
  void Update();
  void Hide();  // takes both boards off the screen at once, because destroying them takes until the end of the frame

  const FsmParamPVP& Param() const { return *param_; }
  DuelSide& Player() const { return *own_; }
  DuelSide& Rival() const { return *other_; }
  DuelLine* Line() const { return line_.get(); }
  bool RivalOffline() const { return offline_; }
  int32_t LeftSeconds() const;  // 0 or less once the time is over
  bool Use(ItemType booster);   // false: none is left, or it would have no effect now
  void Leave();                 // gives up and goes home: a duel that isn't won by now is lost

  // --- called by DuelLine
  void Hold(bool held);                     // held: the connection is down; boards freeze, but the clock runs on
  void OnEnterRoom(bool left, bool alone);  // left: the opponent has gone; alone: they haven't come yet
  void OnPlaces(std::shared_ptr<Places> places, int32_t frame);
  void OnReady(int64_t start);                    // both players are ready; start: server time in ms
  void OnOtherState(bool offline, bool changed);  // changed: not just repeated by the server
  void OnVerdict(bool won, bool otherWon);
  void OnRoomDeleted();

 private:
  void Fit();  // adapts the background and the boards to the size of the screen
  void OnOpponentThere();
  void Refund();
  DuelSide* MakeSide(const BoardPlace& place, engine::Ref<Stage> stage, bool own);
  engine::Task<> BuildBoards();
  engine::Task<> BuildIfNobodyElse();
  void TakeLaid();
  engine::Task<> Prepared();
  engine::Task<> Start(int64_t start);
  void Do(Operation operation);
  void OnPick(engine::Ref<Toy> toy);
  void OnCleared(SystemMgrType side);
  void OnOverflown(SystemMgrType side);
  engine::Task<> OnTimeOut();
  engine::Task<> Decide(bool won, bool otherWon);  // against a robot, first reports to the server, for up to 10 s
  engine::Task<> ReportToServer(bool won);         // after a duel against a robot
  engine::Task<> ShowResult(bool won, bool otherWon);
  bool BothLost() const;
  int32_t UsedSeconds() const;
  int32_t LastFrame() const { return std::max(operations_ - 1, 0); }

  std::shared_ptr<FsmParamPVP> param_;
  engine::Ref<engine::Node> node_;
  engine::Ref<Backdrop> backdrop_;
  engine::Vec2 canvas_;  // size of the screen that both boards are fitted to
  engine::Own<DuelSide> own_, other_;
  engine::Own<DuelLine> line_;
  engine::Own<Robot> robot_;
  PVPBiManager statistics_;
  std::vector<ItemData> used_;                            // boosters, which come back if the duel is called off
  std::shared_ptr<Places> laid_;                          // the opponent's layout, if this device had begun its own
  int64_t entered_ = 0, start_ = 0, end_ = 0, over_ = 0;  // server time in ms
  // The time of the last frame. After a pause, the duel waits for the server until hearsUntil_.
  int64_t awake_ = 0, hearsUntil_ = 0;
  int32_t operations_ = 0;  // number of the player's operations so far
  bool alone_ = false, refunded_ = false, offline_ = false, builds_ = false, started_ = false;
  bool decided_ = false;  // the duel has ended on this device; the server's verdict may still follow
  bool told_ = false, shown_ = false;
  engine::Completion<bool> report_;  // set when the server has the result of a duel against a robot
};
