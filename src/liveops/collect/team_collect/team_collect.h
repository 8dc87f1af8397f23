#pragma once
#include <map>
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/services/team_event_service.h"
#include "core/sub_system.h"
#include "items/player_info.h"
#include "liveops/framework/level_pieces.h"
#include "liveops/framework/live_event.h"
#include "storage/event_collections.h"

namespace wire {
class TeamActivityInfo;
}

struct CollectGuildPlayerInfo {
  int64_t playerId = 0;
  std::string name;
  PlayerExtraInfo look;
  int32_t collectNum = 0;
};

// The members of a team collect items in levels, and their total opens three boxes for each member, one after the
// other. The server keeps the total. While a full box of a run can still be claimed, that run continues, even if the
// next one is already listed. So the save keeps the times of the run.
class CollectGuildController : public GlobalSystem<CollectGuildController>,
                               public LiveEvent,
                               public IInitable,
                               public TeamEventService {
 public:
  static constexpr int32_t kBoxes = 3;
  CollectGuildController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_COLLECT_GUILD) {}
  void Init() override;

  bool IsOpen() const override;
  bool InReward() const override;
  bool IsPreview() const override { return false; }
  int64_t LeftMs() const override;
  int64_t RewardLeftMs() const override;
  bool IsInCollecting() const;  // items from levels count now
  bool PopsUp() const;          // once in a run, after a won level
  void OnPopped();

  int32_t Claimed() const { return CollectGuildRecord().claimedId; }
  int32_t Total() const { return CollectGuildRecord().totoalCollectNum; }  // items of the whole team
  int32_t Target() const;                                                  // the total at which the next box opens
  float Part() const;                                 // progress from the previous box to the next, from 0 to 1
  float TotalPart() const;                            // progress on the bar with all three boxes, from 0 to 1
  std::vector<ItemData> BoxItems(int32_t box) const;  // box: from 0
  bool CanClaim() const;
  std::vector<ItemData> Claim();  // grants the next box; empty: none is full
  bool IsCollecting() const override { return IsInCollecting() && Total() < boxes_.Rows().back().CollectNum; }
  bool Left() const { return CollectGuildRecord().leave; }
  std::vector<CollectGuildPlayerInfo> Members() const;  // sorted by their items, the most first
  static int64_t Me();                                  // the player's own id

  int32_t ItemId() const { return base_.First().ItemID; }
  int32_t TakeGained() { return std::exchange(gained_, 0); }
  void AddCollectNum(int32_t count);
  void Begin();  // starts the listed run, unless the one before still has a box to claim

 private:
  bool AreTablesValid() const override;
  void OnListed() override;
  bool TakesPart() const;
  engine::Task<> KeepUp();
  engine::Task<> Synchronize();
  void Take(const wire::TeamActivityInfo& info);
  int32_t Missing() const;  // items of the player that the server doesn't know yet
  void OnTeam();
  void OnNoTeam();
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;

  LevelPieces pieces_;
  int32_t gained_ = 0;
  bool asking_ = false, again_ = false;
  std::string known_;                                  // the run that the server has answered for
  std::map<int64_t, CollectGuildPlayerInfo> members_;  // as the server knows them
  EventTable<CollectGuildBase> base_{*this, "base"};
  Service<TeamEventService> service_{this};
  EventTable<CollectGuildRewards> boxes_{*this, "rewards", kBoxes};
};

// Shows an item that flies into the level at its start. The turn ends when it has arrived.
void ShowFlyingPiece(LobbyTurn arrived);
