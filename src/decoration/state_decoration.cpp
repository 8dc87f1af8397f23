#include <algorithm>
#include <set>

#include "assets/version_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/decoration.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/fsm.h"
#include "core/game.h"
#include "core/join_lobby.h"
#include "core/launch_steps.h"
#include "core/services/currency_service.h"
#include "core/services/island_service.h"
#include "decoration/manager.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/downloads.h"
#include "decoration/map/pinch_map.h"
#include "decoration/tables.h"
#include "economy/energy_model.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/preferences.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "engine/ui/touch.h"
#include "launch/asset_check_manager.h"
#include "lobby/film/cg_video_manager.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_task_system.h"
#include "lobby/show_later.h"
#include "lobby/story/story_sub_system.h"
#include "progress/home_param.h"
#include "progress/level_data.h"
#include "progress/level_result.h"
#include "progress/pending_reward.h"
#include "storage/decoration.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/loading/loading_screen.h"
#include "ui/notices/star_popups.h"
#include "ui/scene_root.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

std::vector<int32_t> OpenAreas() {
  std::vector<int32_t> open;
  for (auto [worldId, world] : GetStorage<StorageDecoration>().worldMap)
    if (world->state == 1)
      for (auto [areaId, area] : world->areasData)
        if (worldId > 1 || area->state != 0) open.push_back(areaId);
  return open;
}
// Returns the events from which the player has looks.
std::vector<std::string> EventsWithLooks() {
  std::set<std::string> events;
  auto world = DecoManager::Instance()->CurrentWorld();
  if (!world) return {};
  for (auto& look : DecorationConfigManager::Instance().ActivityAreaStageConfigList())
    if (auto area = world->Area(look.areaId); area && area->ThemeStageOwned(look.themeid, look.stageid))
      events.insert(look.activityName);
  for (auto& area : world->Areas())
    area->EachNode([&](DecoNode& node) {
      for (auto& item : node.Items())
        if (item->IsOwned()) events.insert(item->GetActivityName());
    });
  return {events.begin(), events.end()};
}
std::vector<AssetGroup> PicturesNeeded() {
  auto needed = AssetCheckDecoration::GetActivityResRequired(EventsWithLooks());
  for (int32_t area : OpenAreas())
    for (auto& bundle : AssetCheckDecoration::GetResRequired(area)) needed.push_back(bundle);
  return needed;
}

constexpr int32_t kBubblesFrom = 3;  // the main level
constexpr char kMusic[] = "Home_bgm_03";

// Returns true if a look that costs stars is still for sale.
bool SellsLooks(const DecoWorld& world) {
  bool sells = false;
  for (auto& area : world.Areas())
    area->EachNode([&](DecoNode& node) {
      for (auto& look : node.Items())
        sells |= look->NeedsBuying() && look->Config().openResource == int32_t(ResourceId::Key);
    });
  return sells;
}

constexpr char kSeason[] = "Home.SecondIsland";  // set while the player finds the second island at home

bool HomeOfScrews() { return CommonUtils::IsMixGamePlayer() && ScrewLobbyPage() == MixGamePlayType::ScrewGame; }

// Home: the town that the player builds, with the lobby on top of it. Every mode returns here. The lobby opens even if
// the map fails.
class StateDecoration : public IFsmState {
 public:
  StateDecoration() {
    auto& bus = EventDispatcher::Instance();
    // After the start, the home world is shown before the running events are known.
    bus.AddEventListener(ActivityUpdateEvent::kName, this, &StateDecoration::ChangeIsland);
    bus.Listen(this, &StateDecoration::OnLobby);
  }
  FsmStateType Type() const override { return FsmStateType::Decoration; }

  Task<bool> PreEnterAsync(std::shared_ptr<FsmParam> param) override {
    param_ = std::dynamic_pointer_cast<FsmParamDecoration>(param);
    if (!param_) param_ = std::make_shared<FsmParamDecoration>(FsmStateType::Non);
    // Without a network, or if the server doesn't answer, the game continues with what is on the device.
    const bool fetches = param_->FromStateType == FsmStateType::Login && Platform::Get().reach != Reach::None &&
                         !VersionManager::Instance().IsServerSilent();
    if (fetches) {
      using Loading = UILoadingController;
      auto shown = std::make_shared<Loading::LoadingData>();
      Loading::Show({this, [shown] { return *shown; }});
      Loading::SetStep(Loading::LoadingStep::DownloadRes);
      auto pictures = co_await AssetCheckManager::instance().DownloadLevelRequiredResAsync(
          {this, [shown](float progress, const std::string& sizes) { *shown = {progress, sizes}; }});
      if (pictures.DownloadRequired && !pictures.DownloadSuccess) co_return false;  // the player was told
      Loading::SetStep(Loading::LoadingStep::InitScene);
    }
    EnergyModel::Instance()->OnGameResReady();
    Guarded("the home's map", [&] { EnterWorld(); });
    if (auto* lobby = CommonUtils::TryGetLobbyView())
      lobby->Show();
    else
      CommonUtils::OpenLobbyView();
    if (fetches) UILoadingController::Hide();
    co_return true;
  }

  void EnterFinish() override {
    if (param_->FromStateType == FsmStateType::Login)
      if (auto world = DecoManager::Instance()->CurrentWorld())
        for (auto& area : world->Areas()) {  // an update may have removed what was left to build
          if (Built built; DecoManager::Instance()->FinishArea(*area, built)) ShowLater(built.rewards);
          area->RemoveMask();  // also if the previous area has just unlocked this one
        }
    AudioSysManager::Instance()->PlayMusic(kMusic);
    EventDispatcher::Instance().DispatchEvent(EventName::DecorationEnterFinish);
    UIRoot::Instance().RemoveTouchBlock();
    if (param_->OnEnterFinish) Guarded("arriving at home", param_->OnEnterFinish);
    if (auto map = DecoMap::Instance()) map->ShowBubbles(Currency::Get().MainLevel() >= kBubblesFrom);
    const bool rests = param_->brief && !PendingReward::Waits();
    const bool taken = LobbyTaskSystem::Instance()->ComesHome(*param_) || rests;
    if (!taken) TellWhereIslandIs();
    Arrive(!taken).Detach();
  }

  void Exit(FsmStateType next) override {
    LobbyTaskSystem::Instance()->BreakTaskList();
    LobbyTaskSystem::Instance()->ResetCheckTimes();
    if (auto* lobby = CommonUtils::TryGetLobbyView()) lobby->Hide();
    DropFlights();
    std::vector<UIViewLayer> stay{UIViewLayer::Notice, UIViewLayer::Loading, UIViewLayer::TopNotice};
    if (KeepsLobby(next)) stay.push_back(UIViewLayer::Lobby);
    UIViewSystem::Instance()->CloseAll(stay);
    away_ = SceneRoot::Instance().Hide();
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
    away_.Release();
    ShowIsland();
    map->GatherPictures();
    map->LookAtSuggestNode(0).Detach();
  }
  void ShowIsland() {
    season_ = IslandSeasons::Get().IsOpen(kSecondIsland);
    if (season_) Preferences::Get().SetInt(kSeason, 1);
    DecoManager::Instance()->ShowIslandAreaByID(DecoManager::Instance()->HomeIsland());
  }
  // The second island shows while its event runs.
  void ChangeIsland() {
    const auto game = Main::Game();  // null while the game ends
    const auto map = DecoMap::Instance();
    if (!game || !game->IsInDecoration() || (map && map->IsStill())) return;  // the player may be building there
    if (season_ != IslandSeasons::Get().IsOpen(kSecondIsland)) ShowIsland();
  }
  // Says once where the second island is, if another one has taken its place. At a login, windows would cover that.
  void TellWhereIslandIs() const {
    const bool login = param_->FromStateType == FsmStateType::Login;
    if (season_ || login || !Preferences::Get().Has(kSeason) || !CommonUtils::ShowsTown()) return;
    Preferences::Get().Delete(kSeason);
    if (DecoManager::Instance()->HomeIsland() != kSecondIsland) FlySystem::Instance().ShowTip("&key.UI_island_gone");
  }
  void OnLobby(const LobbyMainShowStateEvent& lobby) {
    if (lobby.enable) ChangeIsland();  // this had to wait until the player was done
  }
  static Task<> Arrive(bool showsList) {
    if (!showsList) LevelResult::UpdateButtons();  // the list that does this won't run
    co_await IntroduceWorld();
    if (!showsList || !Main::Game()->IsInDecoration()) co_return;
    LobbyTaskSystem::Instance()->Start(HomeOfScrews() ? LobbyList::Screws : LobbyList::TripleMatch);
  }
  // Plays the opening video once, then shows the town from a distance, so that the player sees how much there is to
  // build.
  static Task<> IntroduceWorld() {
    auto map = DecoMap::Instance();
    auto seen = []() -> auto& { return GetStorage<StorageGlobal>().guide.worldIntroFinished; };
    if (!map || map->World()->Id() != 1 || seen().Get(1)) co_return;
    if (auto* lobby = CommonUtils::TryGetLobbyView()) lobby->Hide();  // also until the video shows its first frame
    co_await CGVideoManager::Instance().TryStartCG(
        {&CGVideoManager::Instance(), [] { AudioSysManager::Instance()->PlayMusic("CG_Opening", false); }});
    co_await NextFrame();
    if (!map || !Main::Game()->IsInDecoration()) co_return;  // for example if another device has taken over
    if (auto* lobby = CommonUtils::TryGetLobbyView()) lobby->Show();
    AudioSysManager::Instance()->PlayMusic(kMusic);
    {
      TouchLock still;
      const Vec2 square = map->PlaceOf(*map->World()->Areas().front());
      map->PinchMap().FocusTargetPosition(square, 2);
      co_await map->PinchMap().FocusPosition(square, 1, 1.8f);
    }
    auto stories = StorySubSystem::Instance();
    co_await stories->Play(StoryTrigger::AfterWorldIntro, "1");
    if (!stories->CanTriggerStory(StoryTrigger::AfterWorldIntro, "1"))
      seen().Set(1, true);  // the player has seen it to the end
  }
  // Keeps the lobby open for modes from which the player soon returns.
  static bool KeepsLobby(FsmStateType next) {
    using enum FsmStateType;
    for (auto mode : {TripleMatch, PVP, OneLine, FindFriend, Pipe, LineDianDian, MakeUp, Plot, ScrewGame})
      if (mode == next) return true;
    return false;
  }
  std::shared_ptr<FsmParamDecoration> param_;
  Guard away_;
  bool season_ = false;  // the second island shows because its event runs
};
GAME_STATE(StateDecoration);

const bool joined = [] {
  AssetCheckManager::homeNeeds = &PicturesNeeded;
  AssetCheckManager::homeIsBare = [] { return std::ranges::any_of(OpenAreas(), &AssetCheckDecoration::IsMissing); };
  RegisterLaunchStep("Worlds", [] { DecoManager::Instance()->LoadWorlds(); });
  RegisterLaunchStep("IslandAreas", [] { DecoManager::Instance()->RequestUnlockIslandAreasConfig(); });
  JoinLobby({.name = "LevelFinished", .onReturnHome = [](const FsmParamDecoration& from) {
               if (from.FromStateType == FsmStateType::TripleMatch && from.PlayType == TMatchPlayType::Normal &&
                   from.lastMatchLevelData && from.lastMatchLevelData->win)
                 GuideSubSystem::Instance()->Trigger(GuideTrigger::BackHomeFromTMatch,
                                                     std::to_string(from.lastMatchLevelData->level));
               return false;
             }});
  JoinLobby({.name = "BackFromTMatch", .onReturnHome = [](const FsmParamDecoration& from) {
               if (from.FromStateType == FsmStateType::TripleMatch && from.PlayType == TMatchPlayType::Normal)
                 EventDispatcher::Instance().DispatchEvent(EventName::BackFromTMatch);
               return false;
             }});
  JoinLobby({.name = "Plot", .onReturnHome = [](const FsmParamDecoration& from) {
               return from.FromStateType == FsmStateType::Plot;  // the list of chapters opens instead
             }});
  StarHelp::Suggest = [] {
    auto world = DecoManager::Instance()->CurrentWorld();
    auto next = world ? world->GetNormalSuggestNode() : nullptr;
    if (!next) return world && SellsLooks(*world) ? StarHelp::Suggestion::Looks : StarHelp::Suggestion::Nothing;
    return Currency::Get().CanAfford(next->Config().costType, next->Config().price) ? StarHelp::Suggestion::CanBuild
                                                                                    : StarHelp::Suggestion::TooDear;
  };
  StarHelp::Affordable = [] {
    if (Currency::Get().MainLevel() < kBubblesFrom) return 0;  // the player hasn't learned to build yet
    auto world = DecoManager::Instance()->CurrentWorld();
    auto next = world ? world->GetNormalSuggestNode() : nullptr;
    return next && Currency::Get().CanAfford(next->Config().costType, next->Config().price) ? next->Id() : 0;
  };
  StarHelp::Build = [] {
    auto world = DecoManager::Instance()->CurrentWorld();
    auto next = world ? world->GetNormalSuggestNode() : nullptr;
    auto map = DecoMap::Instance();
    if (!next || !map) return;
    if (!AssetCheckDecoration::IsMissing(next->Area().Id()))
      map->OpenPlot(next->Id(), Visit::Build).Detach();
    else  // its pictures can be downloaded there
      map->LookAtSuggestNode(0.6f).Detach();
  };
  AudioSysManager::playHomeMusic = [] {
    if (Main::Game() && Main::Game()->IsInDecoration()) AudioSysManager::Instance()->PlayMusic(kMusic);
  };
  Framework::Fsm::homeWorldId = [] {
    return DecoManager::Instance() ? DecoManager::Instance()->GetCurrentWorldId() : 0;
  };
  return true;
}();

}  // namespace
