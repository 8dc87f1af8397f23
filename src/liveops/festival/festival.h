#pragma once
#include <optional>
#include <vector>
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "social/ranks/rank_board.h"
#include "social/ranks/rank_view.h"
#include "storage/event_collections.h"

struct GameTaskEvent;
struct TMatchActivityResultEvent;

// The food festival: a road of levels of its own, played for tickets that won levels of the main road bring. The best
// of what was gathered in each counts: it ranks the player, and is paid in coins behind the last level.
class HappyFoodController : public GlobalSystem<HappyFoodController>, public LiveEvent, public IInitable {
 public:
  HappyFoodController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_HAPPY_FOOD) {}
  void Init() override;
  bool IsOpen() const override {
    if (!LiveEvent::IsOpen()) return false;
    ranks.Upload();  // the road doesn't wait for them
    return true;
  }
  bool InReward() const override { return LiveEvent::InReward() && ranks.IsReady(); }
  int32_t OpensAt() const override { return base_.First().OpenLevel; }
  bool PopsUp() const;
  void OnPopped();

  int32_t Tickets() const;
  int32_t GetAddNum() const;  // tickets for the main level that is played, once it is won
  void AddTickets(int32_t count, BiUtil::ItemChangeReasonArgs reason);
  bool HasTickets() const;                                    // enough for what the player can play next
  int32_t TakeGained() { return std::exchange(gained_, 0); }  // won or bought since he last saw them

  const std::vector<HappyFoodLevel>& Levels() const { return levels_.Rows(); }
  RowRef<HappyFoodLevel> GetLevelConfig(int32_t id) const;
  int32_t Next() const { return HasTables() ? *Record()->currentLevelId : 1; }  // behind the last one: all are won
  int32_t Passed() const { return HasTables() ? int32_t(Record()->levelData.Count()) : 0; }
  bool IsPassAll() const { return HasTables() && Passed() >= int32_t(Levels().size()); }
  bool CanPlay(int32_t id) const { return id == Next() || (IsPassAll() && GetLevelConfig(id)); }
  int32_t Best(int32_t id) const;
  int32_t Total() const { return HasTables() ? *Record()->collect : 0; }
  bool EnterGame(int32_t id);  // takes its tickets when it stands; false: he has too few
  // What the last won level changed. All of it is booked.
  struct Won {
    int32_t level = 0, gained = 0;
    bool first = false;
    std::vector<ItemData> box;  // behind the last level
  };
  std::optional<Won> TakeWon() { return std::exchange(won_, {}); }

  RankBoard ranks{"happy_food", 100, {this, [this] { return RankedRun{Run().id, Run().end, Total()}; }}};
  RankLook Look() const { return RankLookOf(prizes_.Rows(), "UIIconAllAtlas/ticket", &GradeOfStarBox); }
  bool HasRankReward() const { return InReward() && Total() > 0 && !Record()->isClaimRank; }
  std::vector<ItemData> ClaimRank(int32_t rank);  // done with, also when the rank wins nothing

  RowRef<HappyFoodGiftPack> Pack() const;  // for the player's group
  bool OffersPack() const { return IsOpen() && !Record()->isBuyGiftPack && Pack(); }

  engine::Ref<StorageActivityHappyFood> Record() const;

 private:
  bool IsSound() const override;
  void OnListed() override;
  void OnLevelBegins(const PlayedLevel& level) override;
  void OnLevelWon(const PlayedLevel& level) override;
  void OnNewDay() override { Record()->popUped = Record()->popedRank = false; }
  void OnEnter();
  void OnCreate();
  void OnStart();
  void OnWon();
  void Book(int32_t won, int32_t coins);
  void PayBox();
  void OnTask(const GameTaskEvent& event);
  void OnResult(const TMatchActivityResultEvent& event);
  void OnSold(const IAPSuccessEvent& sale) override;
  std::vector<ItemData> used_;  // in the level that is played
  std::optional<Won> won_;
  int32_t gained_ = 0;
  uint64_t popped_ = 0;
  EventTable<HappyFoodBase> base_{*this, "base"};
  EventTable<HappyFoodLevel> levels_{*this, "level"};
  EventTable<HappyFoodCombo> combos_{*this, "combo", 0};
  EventTable<HappyFoodRank> prizes_{*this, "rank"};
  EventTable<HappyFoodGiftPack> packs_{*this, "giftpack"};
};
