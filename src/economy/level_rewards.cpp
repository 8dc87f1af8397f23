#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/sub_system.h"
#include "economy/currency_model.h"
#include "progress/level_data.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"

// Grants the stars of a won level when the player returns home, and lets them fly to the counter.
class StarCurrencyModel : public GlobalSystem<StarCurrencyModel>, public IInitable {
 public:
  void Init() override { EventDispatcher::Instance().Listen(this, &StarCurrencyModel::OnTMatchResultExecute); }

 private:
  static constexpr int32_t kStar = 3;  // item id

  void OnTMatchResultExecute(const TMatchResultExecuteEvent& event) {
    if (event.ExecuteType != TMatchResultExecuteType::Star || !event.LevelData->win) return;
    const int32_t stars = std::max(1, event.LevelData->stars);
    CurrencyModel::Instance()->AddRes(ResourceId::Key, stars, {.reason = BiUtil::ItemChangeReason::Star});
    if (!event.turn) return;
    FlySystem::Instance().FlyItem(kStar, stars, FindFlySource(), {this, [turn = event.turn] {}});
  }
};
GAME_SYSTEM(StarCurrencyModel);
