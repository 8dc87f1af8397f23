#include "liveops/contests/duel_sides.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/services/team_service.h"
#include "core/time/time_text.h"
#include "engine/data/random.h"
#include "engine/motion/tween.h"
#include "engine/object/guard.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/view_helpers.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

void DuelSides::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  CommonUtils::ShowOwnHead(own_);
  ownName_->SetText(Team::Get().PlayerName());
  CommonUtils::TryToAddMyGoldNameEffect(ownName_);
}
void DuelSides::Show(const DuelRival& rival, int32_t own, int32_t other) {
  const bool known = !rival.name.empty();
  search_.Stop();
  unknown_->SetActive(!known);
  other_->SetActive(known);
  otherName_->SetText(rival.name);
  if (known) CommonUtils::UpdateHeadShow(other_, rival.head);
  bars_->SetActive(known);
  versus_->SetActive(!known);
  seconds_->node()->SetActive(false);
  heads_->Rectangle()->SetAnchoredPosition({0, known ? -50.f : 0});  // below the bars
  Score(own, other);
}
void DuelSides::Score(int32_t own, int32_t other, float seconds) {
  ownScore_->SetText(std::to_string(own));
  otherScore_->SetText(std::to_string(other));
  // The leader's bar is full, and no bar is ever empty.
  auto strength = [most = float(std::max({own, other, 1}))](int32_t score) {
    return 0.3f + 0.7f * float(score) / most;
  };
  for (auto [bar, part] : {std::pair(ownBar_.get(), strength(own)), {otherBar_.get(), 1 - strength(other)}})
    if (seconds <= 0)
      bar->SetValue(part);
    else
      Change(bar, &Slider::Value, &Slider::SetValue, part, seconds).SetEase(Ease::OutBack).SetUnscaled();
}
void DuelSides::Crown(int32_t side) {
  for (auto [crown, wears] : {std::pair(ownCrown_.get(), side > 0), {otherCrown_.get(), side < 0}}) {
    if (wears && !crown->ActiveSelf()) CommonUtils::TweenOpen((crown->SetActive(true), crown));
    if (!wears) crown->SetActive(false);
  }
}
Task<> DuelSides::Search(int32_t timeMs) {
  unknown_->SetActive(false);
  other_->SetActive(true);
  search_ = RunPast().Detach();
  seconds_->node()->SetActive(true);
  auto audio = AudioSysManager::Instance();
  const Guard sound([audio, id = audio->PlaySound("activity_pvp_scroll", true)] { audio->StopSoundById(id); });
  co_await Milliseconds(timeMs);
}
Task<> DuelSides::RunPast() {
  const auto avatars = GameConfigManager::Instance()->GetRobotCanUseAvatars();
  const double since = Time().realNow;
  for (size_t i = size_t(Chance().Range(0, 100)); !avatars.empty(); ++i) {
    seconds_->SetText(std::to_string(int32_t(Time().realNow - since)) + CommonUtils::LocalTimeS());
    CommonUtils::UpdateHeadShow(other_, avatars[i % avatars.size()]->Item_id);
    co_await Milliseconds(100);
  }
}

void DuelWinPopup::Show(const DuelRival& rival, int32_t own, int32_t other, int32_t gained) {
  points_->SetText("+" + std::to_string(gained));
  sides_ = AddChildView<DuelSides>(place_);
  sides_->Show(rival, own - gained, other);
  CallLater(0.7f, {this, [=, this] { Collect(own, other, gained); }}, true);
}
void DuelWinPopup::Collect(int32_t own, int32_t other, int32_t gained) {
  const int32_t icons = std::min(gained, 10);
  const float apart = std::min(0.15f, 0.9f / float(std::max(icons, 1)));
  auto& flights = FlySystem::Instance();
  for (int32_t i = 1; i <= icons; ++i)
    flights.FlyObject(Copy(icon_, SceneObject()),
                      {.from = flights.PlaceOf(icon_),
                       .to = flights.PlaceOf(place_->Find("Heads/Own/Head")),
                       .time = 0.5f,
                       .delay = apart * float(i - 1),
                       .trail = false},
                      {this, [=, this] { OnLanded(own - gained + gained * i / icons, other); }});
}
void DuelWinPopup::OnLanded(int32_t own, int32_t other) { sides_->Score(own, other, 0.3f); }
