#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/sub_system.h"
#include "economy/currency_model.h"
#include "progress/level_data.h"
#include "ui/fly/fly_system.h"

// Pays the stars of a won level when its player is home, and lets him see them.
class StarCurrencyModel : public GlobalSystem<StarCurrencyModel>, public IInitable {
 public:
  void Init() override { EventDispatcher::Instance().Listen(this, &StarCurrencyModel::OnTMatchResultExecute); }

 private:
  static constexpr int32_t kStar = 3;  // item

  void OnTMatchResultExecute(const TMatchResultExecuteEvent& event) {
    if (event.ExecuteType != TMatchResultExecuteType::Star || !event.LevelData->win) return;
    const int32_t stars = std::max(1, event.LevelData->stars);
    CurrencyModel::Instance()->AddRes(ResourceId::Key, stars, {.reason = BiUtil::ItemChangeReason::Star});
    if (!event.turn) return;
    auto& fly = FlySystem::Instance();
    const engine::Vec2 to = fly.PlaceOf(fly.GetTargetTransform(kStar));
    fly.FlyItem(kStar, stars, engine::Vec2{0, to.y - 9}, to, {this, [turn = event.turn] {}});
  }
};
GAME_SYSTEM(StarCurrencyModel);
