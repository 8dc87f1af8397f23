// The window before a challenge level of the card album: what it pays, and the boosters to take along.
#include "config/game_config_manager.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/time/time_text.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "modes/match/screens/boost_slots.h"
#include "progress/clock.h"
#include "progress/home_param.h"
#include "progress/special_level_model.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"

using namespace engine;

namespace {

class SpecialLevelPrepareView : public UIPopup {
 public:
  static constexpr Address<SpecialLevelPrepareView> kAddress{"UICollectCard/UICollectCardChallenge"};
  void OnViewOpen(ViewParam param) override;

 private:
  void Tick();
  void OnLater();
  void OnStart();
  RowRef<SpecialLevel> level_;
  Own<BoostSlots> boosts_;
  bool left_ = false;
  Bound<Image> reward_{this, "Root/TagReward/Icon"};
  Bound<Label> count_{this, "Root/TagReward/NumText"};
  Bound<Label> time_{this, "Root/Time/Text"};
  Bound<Node> slots_{this, "Root/Boosts"};
  Bound<Button> close_{this, "Root/CloseButton", &SpecialLevelPrepareView::OnLater};
  Bound<Button> later_{this, "Root/Buttons/LaterButton", &SpecialLevelPrepareView::OnLater};
  Bound<Button> start_{this, "Root/Buttons/StartButton", &SpecialLevelPrepareView::OnStart};
};
GAME_VIEW(SpecialLevelPrepareView);

// When the player comes home from a challenge level, shows only the cards that it paid. Otherwise a lost one would
// count as a won level.
bool ComesFromOne(const FsmParamDecoration& from) {
  if (from.FromStateType != FsmStateType::TripleMatch || from.PlayType != TMatchPlayType::SpecialLevel) return false;
  TMatchSpecialLevelModel::Instance()->TryToShowGetRewardView();
  return true;
}
bool ShowCards(LobbyTurn turn) { return TMatchSpecialLevelModel::Instance()->TryToShowGetRewardView(std::move(turn)); }
const bool joined = JoinLobby({.name = "SpecialLevel", .onReturnHome = &ComesFromOne, .prize = &ShowCards});

void SpecialLevelPrepareView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  auto model = TMatchSpecialLevelModel::Instance();
  level_ = model->GetCurrentCfg();
  boosts_ = New<BoostSlots>(slots_);
  later_->node()->SetActive(!model->ShowSpecialLevel());
  TimeTickModel::Instance()->Register({this, &SpecialLevelPrepareView::Tick});
  if (!level_ || level_->RewardID.empty() || level_->RewardCnt.empty()) return;
  if (auto item = GameConfigManager::Instance()->GetItem(level_->RewardID[0])) reward_->SetSprite(ItemSprite(*item));
  count_->SetText("x" + std::to_string(level_->RewardCnt[0]));
  auto own = std::dynamic_pointer_cast<SpecialLevelPrepareViewParam>(param);
  BiUtil::SendGameEvent(BiUtil::GameEventCardLevelPage, level_->Id, own ? own->source : "");
}
void SpecialLevelPrepareView::Tick() {
  const int64_t left = TMatchSpecialLevelModel::Instance()->GetLeftOpeningTime();
  time_->SetText(CommonUtils::FormatPropItemTime(std::max<int64_t>(left, 0)));
}
void SpecialLevelPrepareView::OnLater() {
  if (std::exchange(left_, true)) return;
  if (level_) BiUtil::SendGameEvent(BiUtil::GameEventCardLevelLater, level_->Id);
  DoViewClose();
}
void SpecialLevelPrepareView::OnStart() {
  if (!std::exchange(left_, true)) TMatchSpecialLevelModel::Instance()->EnterGame();
}

}  // namespace
