#include "modes/match/screens/combo_bar.h"

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "engine/ui/button.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level/match.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/shake_manager.h"

using namespace engine;

namespace {
constexpr float kWarning = 2;  // seconds left
constexpr float kFull = 0.2f;  // seconds that a completed stage is seen
}  // namespace

ComboBar::ComboBar(Ref<ComboRun> combo, Ref<Node> node) : combo_(combo), node_(node) {
  node_->SetActive(true);
  combo_->Changed.Add({this, &ComboBar::Refresh});
  combo_->Completed.Add({this, &ComboBar::OnCompleted});
  if (auto row = GameConfigManager::Instance()->GetItem(combo_->Stage().rewardId))
    node_->Find<Image>("Icon")->SetSprite(ItemSprite(*row));
  auto match = Match::Current();
  GuideSubSystem::Instance()->RegisterTarget(match && match->Data()->playType == TMatchPlayType::SpecialLevel
                                                 ? GuideTargetType::SpecialLevelCombo
                                                 : GuideTargetType::HappyFoodCombo,
                                             node_);
  Refresh();
}
void ComboBar::Refresh() {
  if (!full_) Show(combo_->Count(), std::max(combo_->Stage().cnt, 1));
}
void ComboBar::Show(int32_t count, int32_t all) {
  node_->Find<Label>("Text")->SetText(ProgressText(count, all));
  auto slider = node_->Find<Slider>("Bar");
  KillTweens(slider);
  Change(slider, &Slider::Value, &Slider::SetValue, float(count) / float(all), 0.1f);
}
void ComboBar::OnCompleted(const ComboData& stage) {
  const int32_t all = std::max(stage.cnt, 1);
  Show(all, all);
  full_ = true;
  CallLater(kFull, {this, [this] {
                      full_ = false;
                      Refresh();
                    }});
  AudioSysManager::Instance()->PlaySound("yx_common_bling");
  ShakeManager::Instance().ShakeLight();
  auto icon = node_->Find("Icon");
  CompleteTweens(icon);
  icon->SetScale(1.5f);
  ScaleTo(icon, 1, 0.4f).SetEase(Ease::OutBack);
  if (stage.useRight) return;
  TMatchAddGameItemHandleEvent gathered;
  gathered.id = stage.rewardId;
  gathered.cnt = stage.rewardCnt;
  gathered.source = icon;
  EventDispatcher::Instance().DispatchEvent(gathered);
}
void ComboBar::Update() {
  const bool warns = combo_->Count() > 0 && combo_->Left() < kWarning;
  if (warns == blink_.Alive()) return;
  auto bar = node_->Find("Bar");
  if (warns) {
    blink_ = ScaleTo(bar, Vec3{1.03f, 1.15f, 1}, 0.25f).SetLoops(-1, true);
  } else {
    blink_.Kill();
    bar->SetScale(1);
  }
}
