#include "core/composition.h"

#include <algorithm>

#include "core/fsm.h"
#include "core/place_list.h"
#include "core/sub_system_manager.h"
#include "engine/object/log.h"

namespace {

// Services that all other subsystems need
constexpr std::string_view kFramework[] = {
    "CoroutineManager", "RecycleSystem", "SDKManagerPack", "RenderTextureFactory", "UIViewSystem",
};
// Init() may only use the subsystems above its own in this list, Start() may use all. Events and offers whose Init()
// uses no other event needn't be here.
constexpr std::string_view kGameplay[] = {
    "TimeTickModel",
    "CrossDaysModel",
    "OnlineTimeModel",
    "DynamicModel",
    "AudioSysManager",
    "GameSettingSubSystem",
    "GamePauseManager",
    "DetectNetSystem",
    "LittleGameManager",
    "StorageSubSystem",
    "InviteInstallManager",
    "CurrencyModel",
    "EnergyModel",
    "UnlimitItemModel",
    "TMatchModel",
    "TMatchSpecialLevelModel",
    "StarCurrencyModel",
    "LivesBankModel",
    "RemoveAdModel",
    "SignInModel",
    "NewIceBreakModel",
    "StartGiftPackModel",
    "BeginnerGiftModel",
    "CollectCardModel",
    "DecorationGiftPackModel",
    "ABBoostTestModel",
    "ABShopModel",
    "IAPController",
    "AccountSubSystem",
    "NetworkSystem",
    "NetworkSubSystem",
    "DownloadRecorder",
    "CustomDownloadSubsystem",
    "PaymentController",
    "LobbyTaskSystem",
    "GameConfigManager",
    "ComGameSystemConfigManager",
    "TMatchConfigManager",
    "FLGConfigManager",
    "LittleGameCommonConfigManager",
    "TMatchActivityConfigManager",
    "PVPConfigManager",
    "OneLineConfigManager",
    "FindFriendConfigManager",
    "PipeConfigManager",
    "DynamicConfigManager",
    "CollectCardConfigManager",
    "DecorationGiftPackConfigManager",
    "LineDianDianConfigManager",
    "GameSystemConfigManager",
    "MakeUpConfigManager",
    "MiniCookingConfigManager",
    "GameTaskConfigManager",
    "PushGiftPackConfigManager",
    "PlotConfigManager",
    "ScrewGameConfigManager",
    "StorySubSystem",
    "GameTaskSystem",
    "GuideSubSystem",
    "DecoManager",
    "TeamManager",
    "TeamChat",
    "LevelChestModel",
    "LeaderBoardManager",
    "CrazyBoxController",
    "DailyTaskController",
    "InviteController",
    "CollectCoinController",
    "CollectDiamondController",
    "StarChallengeController",
    "CollectGuildController",
    "PiggyBankController",
    "RechargeGiftPackController",
    "GoldenPassController",
    "GoldenPass2Controller",
    "GoldenPass3Controller",
    "GoldenPass4Controller",
    "GoldenPass5Controller",
    "GoldenPass6Controller",
    "GoldenPass7Controller",
    "GoldenPass8Controller",
    "GoldenPass9Controller",
    "GoldenPass10Controller",
    "GoldenPass11Controller",
    "GoldenPass12Controller",
    "WinStreakController",
    "SpeedRaceController",
    "EndlessGiftPackController",
    "EndlessGiftPack2Controller",
    "EndlessGiftPack3Controller",
    "EndlessGiftPack4Controller",
    "GoldenPassCommonController",
    "TripleGiftPackController",
    "HappyFoodController",
    "PVPActivityController",
    "HCEActivityController",
    "SuperStarController",
    "CatteryActivityController",
    "BoxingDuelActivityController",
    "GuildLifeController",
    "KittenWheelController",
    "FruitWinstreakController",
    "LuckyPackController",
    "LuckyPack2Controller",
    "SelectablePackController",
    "IslandDecorationController",
    "IslandDecoration2Controller",
    "SlotGiftPackController",
    "MonopolyController",
    "PersistController",
    "WeeklyChallengeController",
    "SignInWheelController",
    "ReviveGiftPackController",
    "ShibaInuController",
    "SuperWinstreakController",
    "DigTreasureController",
    "SmashEggController",
    "SmashEgg2Controller",
    "MarblesActivityController",
    "CrazyBoxGiftController",
    "RechargeRebateController",
    "PartnerActivityController",
    "CASDActivityController",
    "AvatarModel",
    "AvatarGiftModel",
    "SuperLightModel",
    "CustomizedGiftPackController",
    "MailBackController",
    "BackGiftController",
    "BeginnerRebateController",
    "NewbeTaskController",
    "PushGiftPackModel",
    "BackOnceController",
    "IslandDecorationGiftController",
    "IslandDecorationGift2Controller",
    "GameBIManager",
    "ScrewGameManager",
    "ScrewWeeklyChallengeController",
    "ActivityScrewWinStreakController",
    "ActivityScrewSealSpeedRaceController",
    "ScrewEndlessGiftPackController",
    "ActivityScrewWinStreak60Controller",
    "ScrewTripleGiftPackController",
    "ScrewOnePlusOneGiftPackController",
    "ActivityScrewGoldenPassController",
    "ScrewCoinGiftPackController",
    "ScrewLiveGiftPackController",
    "ActivityScrewWaveDuelController",
    "ScrewFirstPurchaseController",
    "ScrewLevelChestController",
    "ScrewReviveGiftPackController",
    "ScrewIceBreakModel",
    "MiniGameCoinModel",
    "UserSegmentationConfigManager",
    "UserSegmentationManager",
    "UserSegmentationController",
    "EvaluationSystemModel",
    "EvaluationSystemConfigManager",
    "LayerDropModel",
    kOthers,
};
constexpr std::string_view kStates[] = {
    "StateLaunch",         "StateLogin",     "StateDecoration",       "StateTMatch", "StateFLGGame",
    "StateActivity",       "StateCG",        "StateTransition",       "StatePVP",    "StateOneLineGame",
    "StateFindFriendGame", "StatePipeGame",  "StateLineDianDianGame", "StateMakeUp", "StateMiniCooking",
    "StatePlot",           "StateScrewGame",
};
constinit PlaceList<AddSystem> framework{"subsystems below the game", kFramework};
constinit PlaceList<AddSystem> gameplay{"subsystems", kGameplay};
constinit PlaceList<MakeState> states{"states", kStates};

}  // namespace

bool JoinGame(std::string_view system, AddSystem add) {
  return (std::ranges::count(kFramework, system) ? framework : gameplay).Fill(system, add);
}
bool JoinGame(std::string_view state, MakeState make) { return states.Fill(state, make); }

void AddSubSystems(SubSystemManager& to) {
  auto add = [&](std::string_view group, const PlaceList<AddSystem>& systems) {
    if (!to.AddGroup(group)) return;
    for (auto* system : systems) engine::Guarded(system->name, [&] { system->value(to, group); });
  };
  add("Framework", framework);
  add("Gameplay", gameplay);
}
void AddStates(Framework::Fsm& to) {
  for (auto* state : states)
    engine::Guarded(state->name, [&] {
      auto made = state->value();
      const FsmStateType type = made->Type();
      to.RigsterState(type, std::move(made));
    });
}
