#pragma once
#include <algorithm>
#include <memory>
#include "engine/object/completion.h"
#include "modes/match/board/backdrop.h"
#include "pvp/duel/duel_param.h"
#include "pvp/duel/line.h"
#include "pvp/duel/side.h"
#include "pvp/duel/statistics.h"

class Robot;

// One duel: the player's board below, the other's above, the clock, and the one end that it comes to. Screens only show
// it.
class Duel : public engine::Object {
 public:
  static engine::Ref<Duel> Current();  // none outside of a duel

  explicit Duel(std::shared_ptr<FsmParamPVP> param);
  ~Duel() override;
  void Begin();
  void Update();

  const FsmParamPVP& Param() const { return *param_; }
  DuelSide& Player() const { return *own_; }
  DuelSide& Rival() const { return *other_; }
  DuelLine* Line() const { return line_.get(); }
  bool RivalOffline() const { return offline_; }
  int32_t LeftSeconds() const;  // 0 or less once the time is over
  bool Use(ItemType booster);   // false: it would do nothing now
  void Leave();                 // home. What isn't won by now is lost

  // --- what its line tells
  void Hold(bool held);                     // it is down: nobody can do anything, and the clock runs
  void OnEnterRoom(bool left, bool alone);  // the other has gone; he hasn't come yet
  void OnPlaces(std::shared_ptr<Places> places, int32_t frame);
  void OnReady(int64_t start);  // both are; of the server's clock
  void OnOtherState(bool offline);
  void OnVerdict(bool won, bool otherWon);
  void OnRoomDeleted();

 private:
  void Fit();        // what is behind the boards, and where both are seen
  void OnCompany();  // he doesn't wait alone any more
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
  engine::Task<> Decide(bool won, bool otherWon);  // against a robot: once the server has it
  engine::Task<> Tell(bool won);                   // to the server, of a duel against a robot
  engine::Task<> ShowResult(bool won, bool otherWon);
  bool BothLost() const;
  int32_t UsedSeconds() const;
  int32_t LastFrame() const { return std::max(operations_ - 1, 0); }

  std::shared_ptr<FsmParamPVP> param_;
  engine::Ref<engine::Node> node_;
  engine::Ref<Backdrop> backdrop_;
  engine::Vec2 canvas_;  // that both boards fit
  engine::Own<DuelSide> own_, other_;
  engine::Own<DuelLine> line_;
  engine::Own<Robot> robot_;
  PVPBiManager statistics_;
  std::shared_ptr<Places> laid_;                          // by the other, after this device had begun its own
  int64_t entered_ = 0, start_ = 0, end_ = 0, over_ = 0;  // of the server's clock, in ms
  int64_t awake_ = 0, hears_until_ = 0;                   // the last frame; after a nap
  int32_t operations_ = 0;                                // of the player so far
  bool alone_ = false, spared_ = false, offline_ = false, builds_ = false, started_ = false;
  bool decided_ = false;  // nothing that happens now changes its end
  bool told_ = false, shown_ = false;
  engine::Completion<bool> report_;  // the server has what came of a duel against a robot
};
