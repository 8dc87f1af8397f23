/*
 * Registers debug menus for resources, chests, looks, levels and the special levels. Each constant
 * at the end of a group of options is initialized by AddDebugOptions, so registration happens at
 * program start, while the lambdas run when a developer uses an option. A Press option runs an
 * action, a Live option gives out a reference to the variable itself, and a Value option has one
 * function to read and one to apply a number. The helpers at the top change the save directly or
 * go through the models.
 */
#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/debug_util.h"
#include "core/debug_values.h"
#include "core/enums/match.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/game.h"
#include "core/services/next_level_service.h"
#include "core/services/team_service.h"
#include "core/text/enum_name.h"
#include "core/time/units.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "economy/unlimit_item_model.h"
#include "engine/platform/platform.h"
#include "items/rewards.h"
#include "progress/match_model.h"
#include "progress/special_level_model.h"
#include "storage/currency.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

namespace {

// Passed along with everything given here, so that statistics can tell these gains from real ones.
const BiUtil::ItemChangeReasonArgs kReason{.reason = BiUtil::ItemChangeReason::Debug};
// Entered in the menus and kept only while the game runs. Other options read them: AddItem uses
// the first two, LevelDifficultTest the next two.
int32_t itemId = 0, itemCount = 0, firstLevel = 1, lastLevel = 1, unpaidDays = 0;

StorageGlobal& Global() { return GetStorage<StorageGlobal>(); }
StorageTMatch& Match() { return GetStorage<StorageTMatch>(); }
void Raise(std::string_view event) { EventDispatcher::Instance().DispatchEvent(event); }
// Goes through AddRes, so counts below 1 are ignored and the total is capped.
void Give(ResourceId id, int32_t count) { CurrencyModel::Instance()->AddRes(id, count, kReason); }
void GiveFreeLevels(int64_t ms) { EnergyModel::Instance()->AddEnergyUnlimitedTime(ms, kReason); }
// Gives one piece by way of the rewards, which also accept items that aren't resources, such as
// avatars and badges.
void GiveItem(int32_t id) { CommonUtils::AddRewards(std::vector<ItemData>{{id, 1}}, kReason); }
void EndWindow(ItemType type) {
  // Time 0 is long past, so the window is over at once. The entry itself stays in the dictionary.
  GetStorage<StorageCurrency>().unlimitItemEndUTCTimeInSecondsDict.Set(int32_t(type), 0);
}
// How EnterLayeredLevel lays the toys. Where levels are laid in layers anyway, the game chooses these values itself.
TMatchLevelRandomizer::Param layers{.RandomSeed = 1, .GridSize = {1.05f, 0.95f, 1.05f}, .RandomRotation = true};
// `layout` is a pointer to a member of the level's row. It selects the column with the layout's
// ID, so that normal and easier layouts can share this function.
void Enter(int32_t level, int32_t TMatch::Level::* layout, bool layered = false) {
  auto tables = TMatchConfigManager::Instance();
  auto row = tables->GetLevel(level);
  // An unknown level also ends up as null here, so the one check below covers a missing row and a
  // missing layout.
  auto found = row ? tables->GetLayout(level, (*row).*layout) : nullptr;
  if (!found) return DebugUtil::LogError("there is no level {0}", level);
  auto param = std::make_shared<FsmParamTMatch>();
  param->level = level;
  param->layoutCfg = *found;
  // Otherwise randomizerData keeps its default. `layers` is read at this moment, so the seed,
  // shuffle and rotation have to be set before entering.
  if (layered) param->randomizerData = layers;
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param);
}

// Nothing reads the constant; it is there so that its initializer runs. Options that add resources
// go through the models and carry kReason, while those that clear them use SetRes, which works for
// any current count.
[[maybe_unused]] const bool items = AddDebugOptions(
    "[常用]道具体力代币",
    {Press("addCoin", "加1万Coin", 0, [] { Give(ResourceId::Coin, 10'000); }),
     Press("ClearCoin", "清空Coin", 0, [] { CurrencyModel::Instance()->SetRes(ResourceId::Coin, 0); }),
     Press("addKey", "加100钥匙", 0, [] { Give(ResourceId::Key, 100); }),
     Press("ClearKey", "清空钥匙", 0, [] { CurrencyModel::Instance()->SetRes(ResourceId::Key, 0); }),
     Press("addEnergy", "加1体力", 0, [] { EnergyModel::Instance()->AddEnergy(1, kReason); }),
     Press("addInfinityEnergy", "10分钟无限体力", 0, [] { GiveFreeLevels(10 * kMinuteMs); }),
     Press("add30sInfinityEnergy", "30秒无限体力", 0, [] { GiveFreeLevels(kMinuteMs / 2); }),
     Press("ClearEnergy", "清空体力", 0,
           [] {
             // Free time and the number of lives are separate. Setting only the number to 0 would
             // leave the free time that the options above can add.
             EnergyModel::Instance()->SetEnergyUnlimitedTime(0);
             EnergyModel::Instance()->SetEnergy(0);
           }),
     Press("AddOneLiveBank", "体力银行加1个系统免费赠送", 0,
           [] {
             // Read once, so that both times of the entry are equal.
             const int64_t now = engine::Platform::Get().NowMs();
             LivesBankModel::Instance()->AddHelpInfoToStorage(LivesBankModel::HelpType::Team, now, now, 222, 333,
                                                              "debug");
             LivesBankDataRefreshEvent changed;
             changed.isAdd = true;
             // Sent after the entry has been stored, so that a listener that reads the bank finds
             // it there.
             EventDispatcher::Instance().DispatchEvent(changed);
           }),
     Press("ClearBoost", "清空道具", 0,
           [] {
             using enum ResourceId;
             // CostRes would refuse a booster that is already at 0; SetRes simply stores the new
             // count.
             for (auto booster : {Magnet, Broom, Windmill, Frozen, Lighting, Clock})
               CurrencyModel::Instance()->SetRes(booster, 0);
           }),
     Press("Add10MinuteLighting", "添加10分钟无限闪电", 0,
           [] {
             UnlimitItemModel::Instance()->AddUnlimitedItemTime(ItemType::LightingInfinity, 10 * kMinuteMs, kReason);
           }),
     Press(
         "Add10MinuteClock", "添加10分钟无限时钟", 0,
         [] { UnlimitItemModel::Instance()->AddUnlimitedItemTime(ItemType::ClockInfinity, 10 * kMinuteMs, kReason); }),
     Press("Add100Magent", "添加100个磁铁道具", 0, [] { Give(ResourceId::Magnet, 100); }),
     Press("ClearInfinityLighting", "清除无限闪电时间", 0, [] { EndWindow(ItemType::LightingInfinity); }),
     Press("ClearInfinityClock", "清除无限时钟时间", 0, [] { EndWindow(ItemType::ClockInfinity); }),
     Live("ItemID", "道具ResourceId", 1, []() -> auto& { return itemId; }),
     Live("ItemCnt", "道具数量", 1, []() -> auto& { return itemCount; }), Press("AddItem", "添加指定道具数量", 0, [] {
       // Both start at 0, so pressing the button before entering something does nothing. A
       // negative count gets past this test but is dropped by AddRes.
       if (itemId != 0 && itemCount != 0) Give(ResourceId(itemId), itemCount);
     })});

// These options write to the record directly instead of going through a model.
[[maybe_unused]] const bool chests = AddDebugOptions(
    "[常用]收集活动", {Press("AddStarChest", "星星宝箱+20", 0,
                             [] {
                               Global().starChest.totalStars += 20;
                               // The stars were changed directly in the record, so the lobby has
                               // to be told. The event comes second, so that its listeners see the
                               // new total.
                               EventDispatcher::Instance().DispatchEventImmediately(EventName::LobbyRefreshShow);
                             }),
                       Press("StarChestReset", "星星宝箱重置", 0, [] { Clear(Global().starChest); }),
                       Press("AddLevelChest", "等级宝箱+20", 0, [] { Global().levelChest.totalLevel += 20; })});

// SuperLightWinCnt refers to the field in the save, so an entered number takes effect there
// without a separate step.
[[maybe_unused]] const bool light = AddDebugOptions(
    "[其它]超级闪电",
    {Press("SuperLightReset", "重置存档", 1, [] { Clear(Global().superLight); }),
     Press("PlayActiveAni", "播激活动画", 2, [] { UIViewSystem::Instance()->Open("SuperLightClaimView"); }),
     Live("SuperLightWinCnt", "设置当前连赢次数", 3, []() -> auto& { return Global().superLight.winCnt; }),
     Press("UseLight", "局内触发超级闪电", 4, [] {
       // Only announces that an item was used. CurrencyModel isn't asked to take one here.
       GameItemUseEvent used;
       used.itemId = 39;
       EventDispatcher::Instance().DispatchEvent(used);
     })});

// Three menus share one constant. Because of `&&`, a menu is registered only if the call before it
// returned true. The fields for an ID show 0, since they are inputs and have no current value to
// display.
[[maybe_unused]] const bool looks =
    AddDebugOptions("[其它]头像礼包", {Press("AvatarGiftReset", "重置存档", 1, [] { Clear(Global().avatarGift); })}) &&
    AddDebugOptions("[其它]头像", {Value(
                                      "AvatarId", "获得指定头像", 0, [] { return 0; },
                                      [](int32_t id) {
                                        // An ID without a row, or one of another item type, gives
                                        // nothing.
                                        auto row = GameConfigManager::Instance()->GetItem(id);
                                        if (row && row->ItemType == int32_t(ItemType::Avatar)) GiveItem(id);
                                      })}) &&
    AddDebugOptions("[常用]徽章", {Value(
                                       "GetBadge", "获得徽章", 0, [] { return 0; }, [](int32_t id) { GiveItem(id); }),
                                   Press("ClearBadges", "清除已拥有的徽章", 0, [] {
                                     auto& record = Global().avatarData;
                                     // Takes off the badge in use as well, so that none is worn
                                     // after all have been cleared.
                                     record.usingBadge = 0;
                                     // The dictionary is keyed by item ID and can hold other types
                                     // too. The row's type decides, so anything that isn't a badge
                                     // keeps its state.
                                     for (auto [id, state] : record.states)
                                       if (auto row = GameConfigManager::Instance()->GetItem(id);
                                           row && row->ItemType == int32_t(ItemType::Badge))
                                         record.states.Set(id, 0);
                                   })});

// CurLevelId stores the level and then quits, so the game has to be started again to continue from
// there. The options to enter a level call Enter and leave the saved level alone; they differ only
// in the layout column and in whether `layers` is used. The Layer options change `layers`, which
// takes effect the next time EnterLayeredLevel is used.
[[maybe_unused]] const bool levels = AddDebugOptions(
    "[常用]关卡相关",
    {Value(
         "CurLevelId", "设置关卡ID", 1, [] { return TMatchModel::GetMainLevel(); },
         [](int32_t level) { Match().mainLevel = level, QuitApp(); }),
     Live("LevelId1", "指定关卡ID 1", 1, []() -> auto& { return firstLevel; }),
     Live("LevelId2", "指定关卡ID 2", 1, []() -> auto& { return lastLevel; }),
     Value(
         "EnterNormalLevel", "进入常规指定关卡", 0, [] { return 1; },
         [](int32_t level) { Enter(level, &TMatch::Level::LayoutId); }),
     Value(
         "EnterEasyLevel", "进入简单指定关卡", 0, [] { return 1; },
         [](int32_t level) { Enter(level, &TMatch::Level::EasierLayoutId); }),
     Value(
         "EnterLayeredLevel", "进入分层指定关卡", 0, [] { return 1; },
         [](int32_t level) { Enter(level, &TMatch::Level::LayoutId, true); }),
     Value(
         "LayerSeed", "分层随机种子", 0, [] { return *layers.RandomSeed; },
         [](int32_t seed) { layers.RandomSeed = seed; }),
     Value(
         "LayerShuffleType", "分层打乱方式 0=数量 1=百分比", 0, [] { return int32_t(layers.shuffle.ShuffleType); },
         [](int32_t type) { layers.shuffle.ShuffleType = TMatchLevelRandomizerEShuffleType(type); }),
     Live("LayerShuffleNum", "分层打乱数值", 0, []() -> auto& { return layers.shuffle.ShuffleNum; }),
     Live("LayerRotation", "分层随机旋转", 0, []() -> auto& { return layers.RandomRotation; }),
     Press("PassCurLevel", "当前关卡直接胜利", 0, [] { Raise(EventName::TMATCH_GAME_TARGET_FINISH); }),
     Press("CurLevelTimeOut", "当前关卡超时", 0, [] { Raise(EventName::TMATCH_GAME_TIMEOUT); }),
     Press("DeleteCurDynamicCfg", "删掉当前动态关卡配置", 0,
           [] { TMatchConfigManager::Instance()->DeleteDynamicCfgCache(TMatchModel::GetMainLevel()); }),
     Press("LevelDifficultTest", "检测指定关卡难度并打印", 0,
           [] {
             // The last level is excluded: 10 and 13 print the levels 10, 11 and 12.
             for (int32_t level = firstLevel; level < lastLevel; ++level)
               DebugUtil::Log("{0}  difficult====================>{1}", level,
                              EnumName(TMatchDifficulty(TMatchConfigManager::Instance()->GetDifficulty(level))));
           }),
     Live("SetFailedCnt", "设置连败次数", 1, []() -> auto& { return Match().mainLevelFailCnt; }),
     Live("SetLastCoefficient", "设置上个难度3的卡关系数", 1, []() -> auto& { return Match().lastCoefficient; }),
     Value(
         "notPayDays", "设置未付费天数", 10, [] { return unpaidDays; },
         [](int32_t days) {
           // Remembered separately, because the save holds a time and not a number of days. The
           // field shows this number again.
           unpaidDays = days;
           // Moves the last purchase into the past: 3 puts it 72 hours before now, and 0 sets it
           // to now.
           Global().shop.lastBuyTime = engine::Platform::Get().NowMs() - days * kDayMs;
         }),
     Live("difficultyFactor", "难度增加系数", 11, []() -> auto& { return Match().difficultyFactor; }),
     Press("ShowLevelPrepareView", "弹出关卡准备界面", 0, [] { NextLevel::Get().Open(); }),
     Press("UpdateMyInfoToServer", "排行榜+1", 0, [] {
       // Raised first, so that the new level is already in the save when the player's info is
       // updated. Unlike CurLevelId, this keeps the game running.
       ++Match().mainLevel;
       Team::Get().UpdatePlayerInfo();
     })});

// The setters store their number first and then call the model or raise an event, because what
// follows works with the stored state.
[[maybe_unused]] const bool special = AddDebugOptions(
    "[其它]特殊关挑战",
    {Press("ClearSpecialLevelStorage", "清除存档", 0, [] { Clear(Global().specialLevel); }),
     Value(
         "SpecialLevelWinTimes", "设置普通关通过次数", 0, [] { return *Global().specialLevel.passTimes; },
         [](int32_t times) {
           Global().specialLevel.passTimes = times;
           // Writing the number alone triggers nothing, so the model is asked to check whether the
           // special levels open now.
           TMatchSpecialLevelModel::Instance()->CheckSpecialLevelOpen();
         }),
     Value(
         "SpecialLevelStage", "设置当前所处阶段", 0, [] { return *Global().specialLevel.currentStage; },
         [](int32_t stage) {
           Global().specialLevel.currentStage = stage;
           // Lets listeners refresh, since the stage was written past the model.
           Raise(EventName::SpecialLevelRefresh);
         }),
     Press("SpecialLevelCrossDay", "执行跨天", 0, [] { TMatchSpecialLevelModel::Instance()->OnCrossDay(); }),
     Value(
         "SpecialLevelEnterLevel", "直接进入指定id关卡", 0, [] { return *Global().specialLevel.index; },
         [](int32_t index) {
           // Stored before the model is used, so that its checks and EnterGame see the chosen
           // index.
           Global().specialLevel.index = index;
           auto model = TMatchSpecialLevelModel::Instance();
           // No level is entered in this case, but the index stays stored.
           if (model->PassAll()) return;
           // Has to come before EnterGame, so that the level starts with the challenge marked as
           // open in the save.
           model->SetOpenStorage();
           model->EnterGame();
         })});

}  // namespace
