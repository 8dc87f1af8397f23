#include "config/game_config_manager.h"
#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/mini_games.h"
#include "core/game.h"
#include "core/item_types.h"
#include "core/services/currency_service.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/cooking/cooking.h"
#include "minigames/findfriend/find_friend.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/linediandian/line_dian_dian.h"
#include "minigames/oneline/one_line.h"
#include "minigames/pipe/pipe.h"
#include "minigames/story/plot_model.h"
#include "minigames/touch/touch.h"
#include "storage/global.h"

namespace {

int32_t dots = 1, pipes = 1, kitchen = 1, figure = 0, scene = 0;  // levels that the "enter" options open

template <const MiniGame& game>
void Enter(int32_t level, bool force = false) {  // force: also from another level of the same game
  Main::Game()->Fsm().ChangeState(game.state, std::make_shared<MiniGameParam>(level), force);
}
template <const MiniGame& game>
void PassAll() {
  for (auto* row : ModelOf(game).Levels()) ModelOf(game).Win(row->Id);
}
template <class Save>
void Forget() {
  Clear(GetStorage<Save>());
}

// Draws once by the usual rules, as after a level that was won again.
void DropHead(int32_t id) { LittleGameManager::Instance()->RewardAvatar(id, BiUtil::GameEventLineHead); }
std::vector<int32_t> WaitingHeads() {
  std::vector<int32_t> waiting;
  for (auto& head : LittleGameManager::Instance()->GetAvatarInfos())
    if (head.status == AvatarInfo::Unlocked) waiting.push_back(head.id);
  return waiting;
}

[[maybe_unused]] const bool heads = AddDebugOptions(
    "[小游戏]第二代",
    {Press("LittleGame_DropAvatar", "奖励一个头像", 2, [] { DropHead(0); }),
     Press("LittleGame_RewardAll", "获得所有已解锁的头像", 3,
           [] {
             for (int32_t id : WaitingHeads()) DropHead(id);
           }),
     Press("LittleGame_ResetDrop", "重置掉落上限", 4, [] { GetStorage<StorageLittleGame>().todayRewardCount = 0; })});

[[maybe_unused]] const bool lineDianDian = AddDebugOptions(
    "[小游戏]连点点小游戏",
    {Press("LineDianDianEnter", "进入关卡", 0, [] { Enter<LineDianDian::kGame>(dots); }),
     Value(
         "LineDianDianlevel", "关卡", 1, [] { return std::max(dots, 1); }, [](int32_t wanted) { dots = wanted; }),
     Press("LineDianDianPassAll", "全通关", 2, &PassAll<LineDianDian::kGame>),
     Press("LineDianDianClear", "清空存档", 3, &Forget<StorageLineDianDian>)});

[[maybe_unused]] const bool oneLine = AddDebugOptions(
    "[小游戏]一笔画",
    {Live("OneLineLevelId", "指定关卡ID", 1, []() -> auto& { return figure; }),
     Press("EnterOneLineLevel", "进入关卡", 0, [] { Enter<OneLine::kGame>(figure); }),
     Press("WinOneLineLevel", "通过指定关卡", 0, [] { ModelOf(OneLine::kGame).Win(figure); }),
     Press("ShowOneLineEnter", "显示大厅入口", 0, [] { LittleGameManager::Instance()->ShowOneLineEnter = true; }),
     Press("PassAllOneLine", "全通关", 0, &PassAll<OneLine::kGame>),
     Press("WinOneLineReset", "清空存档", 0, &Forget<StorageOneLine>)});

[[maybe_unused]] const bool pipe = AddDebugOptions(
    "[小游戏]接水管",
    {Press("PipeEnter", "进入关卡", 0, [] { Enter<Pipe::kGame>(std::max(pipes, 1)); }),
     Value("PipeLevel", "关卡", 1, [] { return std::max(pipes, 1); }, [](int32_t wanted) { pipes = wanted; })});

[[maybe_unused]] const bool findFriend = AddDebugOptions(
    "[小游戏]找茬", {Live("FindFriendLevelId", "指定关卡ID", 1, []() -> auto& { return scene; }),
                     Press("EnterFindFriendLevel", "进入关卡", 0, [] { Enter<FindFriend::kGame>(scene, true); }),
                     Press("PassAllFindFriend", "全通关", 0, &PassAll<FindFriend::kGame>),
                     Press("WinFindFriendReset", "清空存档", 0, &Forget<StorageFindFriend>)});

void ForgetTouches() {
  auto& save = GetStorage<StorageASMR>();
  save.closeShort = save.isPopGuide = false;
  save.startTime = 0;
  save.levelInfos.Clear();
}
void PassTouches() {
  auto& passed = GetStorage<StorageASMR>().levelInfos;
  passed.Clear();
  for (auto* row : ModelOf(FLG::kGame).Levels()) {
    if (row->UnlockLevel == 0) continue;
    auto info = passed.Add(engine::New<StorageASMRLevelInfo>());
    info->id = row->Id;
    info->isFinished = true;
    info->maxComplete = 100;
    info->passTime = 2;
  }
  for (auto& head : LittleGameManager::Instance()->GetAvatarInfos())
    if (head.status == AvatarInfo::Locked) head.status = AvatarInfo::Unlocked;
}
[[maybe_unused]] const bool touches = AddDebugOptions(
    "[小游戏]FLG",
    {Press("FLG_Open", "打开", 0,
           [] {
             if (CloseDebugMenu) CloseDebugMenu();
             TouchGame::Get().Open();
           }),
     Press("FLG_PassAll", "通过所有关卡", 0, &PassTouches), Press("FLG_Clean", "清除存档", 0, &ForgetTouches),
     Press("FLG_CloseShort", "关闭震动", 0, [] { GetStorage<StorageLittleGame>().closeShort = true; }),
     Press("FLG_OpenShort", "开启震动", 0, [] { GetStorage<StorageASMR>().closeShort = false; }),
     Press("FLG_ResetDrop", "重置掉落上限", 0, [] { GetStorage<StorageASMR>().todayRewardCount = 0; })});

[[maybe_unused]] const bool makeUp =
    AddDebugOptions("[小游戏]美妆", {Press("ClearMakeUpStorage", "清空存档", 0, &Forget<StorageMakeUp>)});

void ForgetCookingLessons() {
  GuideSubSystem::Instance()->ClearCacheFinishedGuide();
  auto& finished = GetStorage<StorageGlobal>().guide.guideFinished;
  for (auto& row : GameConfigManager::Instance()->GuideList()) {
    const auto first = row.TargetTypes.empty() ? GuideTargetType::None : GuideTargetType(row.TargetTypes[0]);
    const bool cooks = first == GuideTargetType::MiniCookingUI || first == GuideTargetType::MiniCookingDevice;
    if (cooks && finished.ContainsKey(row.GuideId)) finished.Remove(row.GuideId);
  }
}
void AddKitchenMoney() {
  auto& model = ModelOf(MiniCooking::kGame);
  if (!Main::Game()->IsIn(FsmStateType::MiniCooking)) return;
  MiniCooking::Kitchen(*model.Find(model.GetCurPlayLevel())).AddMoney(1000);
  EventDispatcher::Instance().DispatchEventImmediately(EventAddMoney{});
}
void FinishKitchens() {
  for (auto* row : ModelOf(MiniCooking::kGame).Levels()) MiniCooking::Kitchen(*row).Finish();
}
[[maybe_unused]] const bool cooking =
    AddDebugOptions("[小游戏]Cooking",
                    {Press("MiniCookingReset", "清除存档", 0, &Forget<StorageMiniCooking>),
                     Press("MiniCookingFinishAll", "通关所有关卡", 0, &FinishKitchens),
                     Press("MiniCookingAddMoney", "局内使用\n加钱1000", 0, &AddKitchenMoney),
                     Press("MiniCookingResetGuide", "清除引导记录", 0, &ForgetCookingLessons),
                     Press("MiniCookingEnter", "进入关卡", 0, [] { Enter<MiniCooking::kGame>(std::max(kitchen, 1)); }),
                     Value(
                         "MiniCookingLevel", "关卡", 1, [] { return std::max(kitchen, 1); },
                         [](int32_t wanted) { kitchen = wanted; })});

// Marks the chapters up to this one as finished, whatever is left to do in them.
void FinishChapters(int32_t last) {
  for (auto* chapter : ModelOf(kPlot).Levels())
    if (chapter->Id <= last) GetStorage<StoragePlot>().chapters.GetOrAdd(chapter->Id)->claimed = true;
}
[[maybe_unused]] const bool stories = AddDebugOptions(
    "[小游戏]asmr3.0",
    {Press("PlotReset", "清空存档", 0, &Forget<StoragePlot>),
     Value(
         "PlotCoinNumber", "清空存档", 0, [] { return Currency::Get().Amount(ResourceId::MiniGameCoin); },
         [](int32_t count) {
           const ItemData coins{4, count};
           CommonUtils::AddRewards({&coins, 1}, {.reason = BiUtil::ItemChangeReason::Debug});
         }),
     Value("CompleteFinish", "完成指定章节", 0, [] { return 0; }, [](int32_t last) { FinishChapters(last); })});

}  // namespace
