#include "config/game_config_manager.h"
#include "engine/ui/label.h"
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"
#include "modes/match/screens/level_cells.h"
#include "modes/match/screens/super_light.h"
#include "progress/super_light_model.h"

using namespace engine;

namespace {

int32_t Streak() {
  auto match = Match::Current();
  return match && match->Kind().main ? match->GetGifts().HatLevel() : 0;
}

// A page before a level is given up: what the hat brings for wins in a row, which the player would lose. Super
// lightning is only lost once it is full.
class HatStake : public UIView {
 public:
  static constexpr Address<HatStake> kAddress{"UITMatchMain/UIHatStake"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(param);
    const int32_t streak = std::max(Streak(), 1);
    times_->SetText("x" + std::to_string(streak));
    if (auto row = GameConfigManager::Instance()->GetGlodenHatterByTimes(streak)) ShowLevelCells(cells_, CellsOf(*row));
    const bool charges = SuperLightModel::Instance()->RealWinCnt() > 0;
    wins_->SetActive(charges);
    if (!charges) return;
    ShowSuperLightWins(wins_);
    text_->SetKey(SuperLightModel::Instance()->HaveSuperLight() ? "&key.UI_tm_hat_stake_super"
                                                                : "&key.UI_tm_hat_stake_charge");
  }

 private:
  Bound<Label> text_{this, "Text"};
  Bound<Label> times_{this, "Hat/Times"};
  Bound<Node> cells_{this, "Cells"};
  Bound<Node> wins_{this, "Wins"};
};
GAME_VIEW(HatStake);
const bool stake = RegisterLevelPanel({"Hat", LevelMoment::AtStake, [] { return Streak() > 0; }, kViewKind<HatStake>});

}  // namespace
