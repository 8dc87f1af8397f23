#include "core/composition.h"
#include "engine/data/text.h"
#include "modes/screw/play/screw_level.h"
#include "modes/screw/windows/front.h"
#include "progress/home_param.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/notices/notice.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// The state of the game while a level of the screw puzzle is played.
class StateScrewGame : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::ScrewGame; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override;
  void EnterFinish() override;
  void Update(float delta) override {
    if (level_) level_->Update(delta);
  }
  void Exit(FsmStateType) override;

 private:
  Own<ScrewLevel> level_;
  bool open_ = false;
};
GAME_STATE(StateScrewGame);

Task<bool> StateScrewGame::PreEnterAsync(std::shared_ptr<FsmParam> param) {
  auto wish = std::dynamic_pointer_cast<FsmParamScrewGame>(param);
  AudioSysManager::Instance()->StopAllMusic();
  level_ = New<ScrewLevel>(wish ? wish->LevelId : 0);
  open_ = level_->Open();
  if (open_) UIViewSystem::Instance()->Open<ScrewFront>();
  co_return true;  // even without a level: EnterFinish then leads home
}
void StateScrewGame::EnterFinish() {
  if (open_) return void(level_->Begin().Detach());
  OpenNotice(
      {.text = Format("No Exits LevelId:{0}, please restart game!!!!!!", level_->Played().levelId), .cross = false});
  GoHome(FsmStateType::ScrewGame);
}
void StateScrewGame::Exit(FsmStateType) {
  level_->Close();
  level_ = nullptr;
  AudioSysManager::Instance()->ResumeAllMusic();
  UIViewSystem::Instance()->CloseAll(
      {UIViewLayer::Lobby, UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
}

}  // namespace
