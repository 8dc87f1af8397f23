#include "core/composition.h"
#include "progress/home_param.h"
#include "pvp/duel/duel.h"
#include "pvp/screens/screens.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// The state of the game during a duel.
class StatePVP : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::PVP; }
  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override {
    auto wish = std::dynamic_pointer_cast<FsmParamPVP>(param);
    if (!wish) co_return true;  // EnterFinish() then goes home
    duel_ = New<Duel>(wish);
    UIViewSystem::Instance()->Open<UIPVPMainController>();
    UIViewSystem::Instance()->Open<PVPLoadingView>();
    duel_->Begin();
    co_return true;
  }
  void EnterFinish() override {
    if (!duel_) return GoHome(FsmStateType::PVP);
    AudioSysManager::Instance()->PlayMusic("Level_bgm_01");
  }
  void Update(float) override {
    if (duel_) duel_->Update();
  }
  void Exit(FsmStateType) override {
    // Hide everything at once, because home is built in this same frame, which may take a while.
    if (duel_) duel_->Hide();
    duel_ = nullptr;
    if (auto screen = UIViewSystem::Instance()->Get<UIPVPMainController>()) screen->SceneObject()->SetActive(false);
    UIViewSystem::Instance()->CloseAll(
        {UIViewLayer::Lobby, UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice});
  }

 private:
  Own<Duel> duel_;
};
GAME_STATE(StatePVP);

}  // namespace
