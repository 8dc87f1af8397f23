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

// The food festival: a road with levels of its own, which cost tickets. Winning main levels brings these. The player's
// best result in each festival level counts: the sum decides the rank, and is paid in coins after the last level.
class HappyFoodController : public GlobalSystem<HappyFoodController>, public LiveEvent, public IInitable {
 public:
  HappyFoodController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_HAPPY_FOOD) {}
  void Init() override;
  bool IsOpen() const override {
    if (!LiveEvent::IsOpen()) return false;
    ranks.Upload();  // in the background: the road can be used without the ranking
    return true;
  }
  bool InReward() const override { return LiveEvent::InReward() && ranks.IsReady(); }
  int32_t UnlockLevel() const override { return base_.First().OpenLevel; }
  bool PopsUp() const;
  void OnPopped();

  int32_t Tickets() const;
  int32_t GetAddNum() const;  // tickets for winning the present main level
  void AddTickets(int32_t count, BiUtil::ItemChangeReasonArgs reason);
  bool HasTickets() const;                                    // enough for what the player can play next
  int32_t TakeGained() { return std::exchange(gained_, 0); }  // tickets won or bought since the last call

  const std::vector<HappyFoodLevel>& Levels() const { return levels_.Rows(); }
  RowRef<HappyFoodLevel> GetLevelConfig(int32_t id) const;
  int32_t Next() const { return HasTables() ? *Record()->currentLevelId : 1; }  // past the last one: all are won
  int32_t Passed() const { return HasTables() ? int32_t(Record()->levelData.Count()) : 0; }
  bool IsPassAll() const { return HasTables() && Passed() >= int32_t(Levels().size()); }
  bool CanPlay(int32_t id) const { return id == Next() || (IsPassAll() && GetLevelConfig(id)); }
  int32_t Best(int32_t id) const;
  int32_t Total() const { return HasTables() ? *Record()->collect : 0; }
  bool EnterGame(int32_t id);  // the tickets are taken when the level is ready; false: too few
  // What the last won level has changed. All of it has been booked already.
  struct Won {
    int32_t level = 0, gained = 0;
    bool first = false;
    ItemData prize = {};             // of the level, for its first win
    std::vector<ItemData> box = {};  // contents of the box after the last level
  };
  std::optional<Won> TakeWon() { return std::exchange(won_, {}); }

  RankBoard ranks{"happy_food", 100, {this, [this] { return RankedRun{Run().id, Run().end, Total()}; }}};
  RankLook Look() const { return RankLookOf(prizes_.Rows(), "UIIconAllAtlas/ticket", &GradeOfStarBox); }
  bool HasRankReward() const { return InReward() && Total() > 0 && !Record()->isClaimRank; }
  std::vector<ItemData> ClaimRank(int32_t rank);  // only works once, even if the rank wins nothing

  RowRef<HappyFoodGiftPack> Pack() const;  // for the player's group
  bool OffersPack() const { return IsOpen() && !Record()->isBuyGiftPack && Pack(); }

  engine::Ref<StorageActivityHappyFood> Record() const;

 private:
  bool AreTablesValid() const override;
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
  std::vector<ItemData> used_;  // boosters used in the present level
  std::optional<Won> won_;
  int32_t gained_ = 0;
  uint64_t popped_ = 0;
  EventTable<HappyFoodBase> base_{*this, "base"};
  EventTable<HappyFoodLevel> levels_{*this, "level"};
  EventTable<HappyFoodCombo> combos_{*this, "combo", 0};
  EventTable<HappyFoodRank> prizes_{*this, "rank"};
  EventTable<HappyFoodGiftPack> packs_{*this, "giftpack"};
};
