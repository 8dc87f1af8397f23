#pragma once
#include <vector>
#include "config/rows/event_collections.h"
#include "core/item_data.h"
#include "core/sub_system.h"
#include "liveops/framework/live_event.h"
#include "storage/event_collections.h"

struct GameTaskEvent;
struct TMatchActivityResultEvent;

// The food festival: levels of its own, played for tickets that won levels of the main road bring. The best of what was
// gathered in each counts.
class HappyFoodController : public GlobalSystem<HappyFoodController>, public LiveEvent, public IInitable {
 public:
  HappyFoodController() : LiveEvent(EActivityType::OPS_EVENT_TYPE_HAPPY_FOOD) {}
  void Init() override;
  void Release() override {}
  int32_t OpensAt() const override { return base_.First().OpenLevel; }

  int32_t Tickets() const;
  int32_t GetAddNum() const;  // tickets for the main level that is played, once it is won
  RowRef<HappyFoodLevel> GetLevelConfig(int32_t id) const;
  void EnterGame(int32_t id);  // whoever asks has taken the tickets

 private:
  void OnListed() override;
  engine::Ref<StorageActivityHappyFood> GetRecord() const;
  void OnMainLevel();
  void OnMainLevelWon();
  void OnCreate();
  void OnStart();
  void OnWon();
  void OnTask(const GameTaskEvent& event);
  void OnResult(const TMatchActivityResultEvent& event);
  std::vector<ItemData> used_;  // in the level that is played
  EventTable<HappyFoodBase> base_{*this, "base"};
  EventTable<HappyFoodLevel> levels_{*this, "level"};
  EventTable<HappyFoodCombo> combos_{*this, "combo"};
};
