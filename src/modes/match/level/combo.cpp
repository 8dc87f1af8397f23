#include "modes/match/level/combo.h"

#include "config/game_config_manager.h"
#include "modes/match/level/match.h"

void ComboRun::CollectOne() {
  const ComboData done = Stage();
  if (++count_ >= done.cnt) {
    coins_ += done.rewardCnt;
    count_ = 0;
    if (stage_ + 1 < stages_.size()) ++stage_;
  }
  left_ = float(Stage().cd);
  Changed();
  if (count_ != 0) return;
  auto booster = done.useRight ? GameConfigManager::Instance()->GetItem(done.rewardId) : nullptr;
  if (booster) match_.GetBoosters().Apply(*booster, done.rewardCnt);
  Completed(done);
}
void ComboRun::Update(float delta) {
  if (count_ == 0 || left_ <= 0) return;
  left_ -= delta;
  if (left_ > 0) return;
  count_ = 0;
  Changed();
}
