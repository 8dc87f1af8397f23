#include "core/composition.h"

#include "core/fsm.h"
#include "core/sub_system_manager.h"
#include "engine/object/log.h"

namespace {

struct SystemSlot {
  std::string_view name;
  AddSystem add = nullptr;
};
struct StateSlot {
  std::string_view name;
  FsmStateType type;
  MakeState make = nullptr;
};

constinit SystemSlot framework[] = {
    {"CoroutineManager"}, {"RecycleSystem"}, {"SDKManagerPack"}, {"RenderTextureFactory"}, {"UIViewSystem"},
};
constinit SystemSlot gameplay[] = {
    {"TimeTickModel"},
    {"CrossDaysModel"},
    {"OnlineTimeModel"},
    {"DynamicModel"},
    {"AudioSysManager"},
    {"GameSettingSubSystem"},
    {"GamePauseManager"},
    {"DetectNetSystem"},
    {"LittleGameManager"},
    {"StorageSubSystem"},
    {"InviteInstallManager"},
    {"CurrencyModel"},
    {"EnergyModel"},
    {"UnlimitItemModel"},
    {"DecorationModel"},
    {"TMatchModel"},
    {"TMatchSpecialLevelModel"},
    {"StarCurrencyModel"},
    {"LivesBankModel"},
    {"RemoveAdModel"},
    {"SignInModel"},
    {"FLGModel"},
    {"NewIceBreakModel"},
    {"StartGiftPackModel"},
    {"BeginnerGiftModel"},
    {"CollectCardModel"},
    {"DecorationGiftPackModel"},
    {"ButtonSortModel"},
    {"ABBoostTestModel"},
    {"ABShopModel"},
    {"IAPController"},
    {"AccountSubSystem"},
    {"NetworkSystem"},
    {"NetworkSubSystem"},
    {"DownloadRecorder"},
    {"CustomDownloadSubsystem"},
    {"PaymentController"},
    {"LobbyTaskSystem"},
    {"GameConfigManager"},
    {"ComGameSystemConfigManager"},
    {"TMatchConfigManager"},
    {"FLGConfigManager"},
    {"LittleGameCommonConfigManager"},
    {"TMatchActivityConfigManager"},
    {"PVPConfigManager"},
    {"OneLineConfigManager"},
    {"FindFriendConfigManager"},
    {"PipeConfigManager"},
    {"DynamicConfigManager"},
    {"CollectCardConfigManager"},
    {"DecorationGiftPackConfigManager"},
    {"LineDianDianConfigManager"},
    {"GameSystemConfigManager"},
    {"MakeUpConfigManager"},
    {"MiniCookingConfigManager"},
    {"GameTaskConfigManager"},
    {"PushGiftPackConfigManager"},
    {"PlotConfigManager"},
    {"ScrewGameConfigManager"},
    {"StorySubSystem"},
    {"GameTaskSystem"},
    {"DecorationSubSystem"},
    {"GuideSubSystem"},
    {"DecoManager"},
    {"TeamManager"},
    {"TeamChat"},
    {"LevelChestModel"},
    {"LeaderBoardManager"},
    {"CrazyBoxController"},
    {"DailyTaskController"},
    {"InviteController"},
    {"CollectCoinController"},
    {"CollectDiamondController"},
    {"StarChallengeController"},
    {"CollectGuildController"},
    {"PiggyBankController"},
    {"RechargeGiftPackController"},
    {"GoldenPassController"},
    {"GoldenPass2Controller"},
    {"GoldenPass3Controller"},
    {"GoldenPass4Controller"},
    {"GoldenPass5Controller"},
    {"GoldenPass6Controller"},
    {"GoldenPass7Controller"},
    {"GoldenPass8Controller"},
    {"GoldenPass9Controller"},
    {"GoldenPass10Controller"},
    {"GoldenPass11Controller"},
    {"GoldenPass12Controller"},
    {"WinStreakController"},
    {"SpeedRaceController"},
    {"EndlessGiftPackController"},
    {"EndlessGiftPack2Controller"},
    {"EndlessGiftPack3Controller"},
    {"EndlessGiftPack4Controller"},
    {"GoldenPassCommonController"},
    {"TripleGiftPackController"},
    {"HappyFoodController"},
    {"PVPActivityController"},
    {"HCEActivityController"},
    {"SuperStarController"},
    {"CatteryActivityController"},
    {"BoxingDuelActivityController"},
    {"GuildLifeController"},
    {"KittenWheelController"},
    {"FruitWinstreakController"},
    {"LuckyPackController"},
    {"LuckyPack2Controller"},
    {"SelectablePackController"},
    {"IslandDecorationController"},
    {"IslandDecoration2Controller"},
    {"SlotGiftPackController"},
    {"MonopolyController"},
    {"PersistController"},
    {"WeeklyChallengeController"},
    {"SignInWheelController"},
    {"ReviveGiftPackController"},
    {"ShibaInuController"},
    {"SuperWinstreakController"},
    {"DigTreasureController"},
    {"SmashEggController"},
    {"SmashEgg2Controller"},
    {"MarblesActivityController"},
    {"CrazyBoxGiftController"},
    {"RechargeRebateController"},
    {"PartnerActivityController"},
    {"CASDActivityController"},
    {"AvatarModel"},
    {"AvatarGiftModel"},
    {"SuperLightModel"},
    {"CustomizedGiftPackController"},
    {"MailBackController"},
    {"BackGiftController"},
    {"BeginnerRebateController"},
    {"ActivityMutuallyExclusiveController"},
    {"NewbeTaskController"},
    {"PushGiftPackModel"},
    {"BackOnceController"},
    {"IslandDecorationGiftController"},
    {"IslandDecorationGift2Controller"},
    {"GameBIManager"},
    {"AppIconChangerSystem"},
    {"ScrewGameManager"},
    {"ScrewWeeklyChallengeController"},
    {"ActivityScrewWinStreakController"},
    {"ActivityScrewSealSpeedRaceController"},
    {"ScrewEndlessGiftPackController"},
    {"ActivityScrewWinStreak60Controller"},
    {"ScrewTripleGiftPackController"},
    {"ScrewOnePlusOneGiftPackController"},
    {"ActivityScrewGoldenPassController"},
    {"ScrewCoinGiftPackController"},
    {"ScrewLiveGiftPackController"},
    {"ActivityScrewWaveDuelController"},
    {"ScrewFirstPurchaseController"},
    {"ScrewLevelChestController"},
    {"ScrewReviveGiftPackController"},
    {"ScrewIceBreakModel"},
    {"MiniGameCoinModel"},
    {"UserSegmentationConfigManager"},
    {"UserSegmentationManager"},
    {"UserSegmentationController"},
    {"EvaluationSystemModel"},
    {"EvaluationSystemConfigManager"},
    {"LayerDropModel"},
};
constinit StateSlot states[] = {
    {"StateLaunch", FsmStateType::Launch},
    {"StateLogin", FsmStateType::Login},
    {"StateDecoration", FsmStateType::Decoration},
    {"StateTMatch", FsmStateType::TripleMatch},
    {"StateFLGGame", FsmStateType::FLG},
    {"StateActivity", FsmStateType::Activity},
    {"StateCG", FsmStateType::CG},
    {"StateTransition", FsmStateType::Transition},
    {"StatePVP", FsmStateType::PVP},
    {"StateOneLineGame", FsmStateType::OneLine},
    {"StateFindFriendGame", FsmStateType::FindFriend},
    {"StatePipeGame", FsmStateType::Pipe},
    {"StateLineDianDianGame", FsmStateType::LineDianDian},
    {"StateMakeUp", FsmStateType::MakeUp},
    {"StateMiniCooking", FsmStateType::MiniCooking},
    {"StatePlot", FsmStateType::Plot},
    {"StateScrewGame", FsmStateType::ScrewGame},
};

template <class Slot>
Slot* Find(std::span<Slot> slots, std::string_view name) {
  for (auto& slot : slots)
    if (slot.name == name) return &slot;
  return nullptr;
}
void AddGroup(SubSystemManager& to, std::string_view group, std::span<const SystemSlot> slots) {
  if (!to.AddGroup(group)) return;
  for (auto& slot : slots)
    if (slot.add) engine::Guarded(slot.name, [&] { slot.add(to, group); });
}

}  // namespace

bool JoinGame(std::string_view system, AddSystem add) {
  auto* slot = Find<SystemSlot>(framework, system);
  if (!slot) slot = Find<SystemSlot>(gameplay, system);
  if (!slot) return engine::LogFault("not in the list of subsystems: " + std::string(system)), false;
  if (slot->add) return engine::LogFault("two subsystems are called " + std::string(system)), false;
  slot->add = add;
  return true;
}
bool JoinGame(std::string_view state, MakeState make) {
  auto* slot = Find<StateSlot>(states, state);
  if (!slot) return engine::LogFault("not in the list of states: " + std::string(state)), false;
  if (slot->make) return engine::LogFault("two states are called " + std::string(state)), false;
  slot->make = make;
  return true;
}

void AddSubSystems(SubSystemManager& to) {
  AddGroup(to, "Framework", framework);
  AddGroup(to, "Gameplay", gameplay);
}
void AddStates(Framework::Fsm& to) {
  for (auto& slot : states)
    if (slot.make) engine::Guarded(slot.name, [&] { to.RigsterState(slot.type, slot.make()); });
}
