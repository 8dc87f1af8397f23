#include "liveops/framework/streak_panel.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "modes/match/level_lists.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

void StreakPanel::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  const auto pays = Pays();
  if (pays.empty()) return SceneObject()->SetActive(false);  // this event doesn't reward a streak
  if (pays.size() < steps_->ChildCount())
    LogFault(Format("{0} => 配置出错啦，检查基础配置的连赢倍数配置数量不是5个", Kind().name));
  for (size_t i = 0; i < steps_->ChildCount(); ++i) {
    steps_->Child(i)->SetActive(i < pays.size());
    if (i < pays.size()) steps_->Child(i)->Find<Label>("NumText")->SetText(Mark() + std::to_string(pays[i]));
  }
  auto* level = dynamic_cast<LevelPanelParam*>(param.get());
  const bool atStake = level && level->moment == LevelMoment::AtStake;
  stake_->node()->SetActive(atStake);
  const int32_t from = std::clamp(Streak(level != nullptr), 0, kLast);
  Select(from);
  crown_->SetPosition(Above(from));
  const bool rests = !level || (atStake && RestsAtStake());
  const int32_t to = rests ? from : atStake ? 0 : std::min(from + 1, kLast);
  if (to != from) Move(from, to).Detach();
}
Vec3 StreakPanel::Above(int32_t step) const {
  Vec3 place = crown_->Position();
  place.x = steps_->Position().x + steps_->Child(size_t(step))->Position().x;
  return place;
}
void StreakPanel::Select(int32_t step) {
  for (size_t i = 0; i < steps_->ChildCount(); ++i) steps_->Child(i)->Find("Selected")->SetActive(int32_t(i) == step);
}
Task<> StreakPanel::Move(int32_t from, int32_t to) {
  co_await Milliseconds(500);
  const bool climbs = to > from;
  AudioSysManager::Instance()->PlaySound(climbs ? "activity_pinballmachine_win" : "activity_pinballmachine_fail");
  JumpTo(crown_, Above(to), climbs ? 50 : 20, 1, 0.5f);
  co_await Milliseconds(500);
  Select(to);
}
