#include "assets/helpers/view_helpers.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/decoration.h"
#include "core/events/match.h"
#include "core/fsm.h"
#include "core/launch_steps.h"
#include "core/services/currency_service.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "economy/home_param.h"
#include "economy/level_data.h"
#include "economy/purchase/iap_controller.h"
#include "engine/object/log.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/home_steps.h"
#include "lobby/lobby_task_system.h"
#include "storage/screw.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/notices/star_popups.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int32_t kBubblesFrom = 3;  // the main level

// Home: the town that the player builds, with the lobby on top of it. Every mode comes back here. Whatever fails on the
// way in, the lobby opens.
class StateDecoration : public IFsmState {
 public:
  FsmStateType Type() const override { return FsmStateType::Decoration; }

  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override {
    param_ = std::dynamic_pointer_cast<FsmParamDecoration>(param);
    if (!param_) param_ = std::make_shared<FsmParamDecoration>(FsmStateType::Non);
    Guarded("the home's map", [&] { EnterWorld(); });
    if (auto* lobby = CommonUtils::TryGetLobbyView())
      lobby->Show();
    else
      CommonUtils::OpenLobbyView();
    co_return true;
  }

  void EnterFinish() override {
    if (param_->FromStateType == FsmStateType::Login)
      if (auto world = DecoManager::Instance()->CurrentWorld())
        for (auto& area : world->Areas()) area->TryFinish();
    AudioSysManager::Instance()->PlayMusic("Home_bgm_03");
    EventDispatcher::Instance().DispatchEvent(EventName::DecorationEnterFinish);
    UIRoot::Instance().RemoveTouchBlock();
    if (param_->OnEnterFinish) Guarded("arriving at home", param_->OnEnterFinish);
    if (auto map = DecoMap::Instance()) map->ShowBubbles(Currency::Get().MainLevel() >= kBubblesFrom);
    if (RunHomeSteps(*param_) || param_->FromStateType == FsmStateType::Plot) return;
    const bool screws = CommonUtils::IsMixGamePlayer() && ScrewLobbyPage() == MixGamePlayType::ScrewGame;
    LobbyTaskSystem::Instance()->Start(screws ? LobbyList::Screws : LobbyList::TripleMatch);
  }

  void Exit(FsmStateType next) override {
    LobbyTaskSystem::Instance()->BreakTaskList();
    LobbyTaskSystem::Instance()->ResetCheckTimes();
    if (auto* lobby = CommonUtils::TryGetLobbyView()) lobby->Hide();
    std::vector<UIViewLayer> stay{UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice};
    if (KeepsLobby(next)) stay.push_back(UIViewLayer::Lobby);
    UIViewSystem::Instance()->CloseAll(stay);
    if (auto map = DecoMap::Instance()) map->node()->SetActive(false);
  }

 private:
  void EnterWorld() {
    auto& home = *DecoManager::Instance();
    // A login may have brought another player's save.
    if (param_->FromStateType == FsmStateType::Login) home.LoadWorlds();
    auto world = home.CurrentWorld();
    if (!world) return LogFault("there is no home world");
    if (world->Id() > 1) world->TryUnlock();
    auto map = DecoMap::Make(*world);
    map->node()->SetActive(true);
    map->LookAtSuggestNode(0).Forget();
  }
  // These modes come back soon.
  static bool KeepsLobby(FsmStateType next) {
    using enum FsmStateType;
    for (auto mode : {TripleMatch, PVP, OneLine, FindFriend, Pipe, LineDianDian, MakeUp, Plot, ScrewGame})
      if (mode == next) return true;
    return false;
  }
  std::shared_ptr<FsmParamDecoration> param_;
};
GAME_STATE(StateDecoration);

const bool joined = [] {
  RegisterLaunchStep("Worlds", [] { DecoManager::Instance()->LoadWorlds(); });
  RegisterHomeStep("LevelFinished", [](const FsmParamDecoration& from) {
    if (from.FromStateType == FsmStateType::TripleMatch && from.lastMatchLevelData && from.lastMatchLevelData->win)
      GuideSubSystem::Instance()->Trigger(GuideTrigger::BackHomeFromTMatch,
                                          std::to_string(from.lastMatchLevelData->level));
    return false;
  });
  RegisterHomeStep("BackFromTMatch", [](const FsmParamDecoration& from) {
    if (from.FromStateType == FsmStateType::TripleMatch && from.PlayType == TMatchPlayType::Normal)
      EventDispatcher::Instance().DispatchEvent(EventName::BackFromTMatch);
    return false;
  });
  StarHelp::Suggest = [] {
    auto world = DecoManager::Instance()->CurrentWorld();
    auto next = world ? world->GetNormalSuggestNode() : nullptr;
    if (!next) return StarHelp::Suggestion::Nothing;
    return Currency::Get().CanAfford(next->Config().costType, next->Config().price) ? StarHelp::Suggestion::CanBuild
                                                                                    : StarHelp::Suggestion::TooDear;
  };
  StarHelp::Build = [] {
    auto world = DecoManager::Instance()->CurrentWorld();
    if (auto next = world ? world->GetNormalSuggestNode() : nullptr) DecoManager::Instance()->Select(next->Id());
  };
  Framework::Fsm::currentWorld = [] {
    return DecoManager::Instance() ? DecoManager::Instance()->GetCurrentWorldId() : 0;
  };
  return true;
}();

}  // namespace
