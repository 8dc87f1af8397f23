#include "analytics/bi_util.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/fsm.h"
#include "core/game.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level/match.h"
#include "modes/match/screens/main_screen.h"
#include "progress/home_param.h"
#include "progress/level_data.h"
#include "progress/level_moments.h"
#include "progress/match_param.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// The state of the game while a level of the triple match is played.
class StateTMatch : public IFsmState {
 public:
  StateTMatch() {
    EventDispatcher::Instance().AddEventListener(EventName::TMATCH_GAME_TRY_AGAIN, this, &StateTMatch::TryAgain);
  }
  FsmStateType Type() const override { return FsmStateType::TripleMatch; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override;
  void EnterFinish() override;
  void Update(float delta) override {
    if (match_) match_->Update(delta);
  }
  void Exit(FsmStateType) override;

 private:
  void TryAgain();
  std::shared_ptr<FsmParamTMatch> param_;
  Own<Match> match_;
  bool built_ = false;
};
GAME_STATE(StateTMatch);

Task<bool> StateTMatch::PreEnterAsync(std::shared_ptr<FsmParam> param) {
  param_ = std::dynamic_pointer_cast<FsmParamTMatch>(param);
  built_ = false;
  if (!param_) co_return false;
  match_ = New<Match>(param_);
  UIViewSystem::Instance()->Open<UITMatchMainController>();
  built_ = co_await match_->Build();
  co_return true;  // even if the level couldn't be built: EnterFinish then leads home
}
void StateTMatch::EnterFinish() {
  if (!built_) return GoHome(FsmStateType::TripleMatch);
  const bool demon = match_->Kind().main && param_->layoutCfg.DifficultyMark == int32_t(TMatchDifficulty::Demon);
  AudioSysManager::Instance()->PlayMusic(demon ? "Level_bgm_02" : "Level_bgm_01");
  if (match_->Kind().main) {
    if (param_->level > 1) AudioSysManager::Instance()->PlaySound("Yx_Level_item");
    BiUtil::SendEnterGameEvent(param_->level);
  }
  match_->Begin().Detach();
}
void StateTMatch::Exit(FsmStateType) {
  if (param_ && param_->level == 1) GuideSubSystem::Instance()->ClearCacheFinishedGuide();
  if (auto left = std::exchange(match_, nullptr)) LevelMoments::Leave(left->Played(), left->Data()->win);
  UIViewSystem::Instance()->CloseAll(
      {UIViewLayer::Lobby, UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
}
void StateTMatch::TryAgain() {
  if (match_) Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param_, true);
}

}  // namespace
