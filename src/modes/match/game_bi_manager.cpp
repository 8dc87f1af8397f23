#include "modes/match/game_bi_manager.h"

#include <algorithm>
#include <numeric>

#include "analytics/segmentation/user_segmentation.h"
#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "core/text/enum_name.h"
#include "economy/energy_model.h"
#include "economy/mini_game_coins.h"
#include "economy/purchase/iap_controller.h"
#include "economy/unlimit_item_model.h"
#include "engine/object/loop.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "modes/match/difficulty/evaluation_model.h"
#include "modes/match/level/match.h"
#include "modes/match/level/progress.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "storage/global.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_SYSTEM(GameBIManager);

namespace {
constexpr int32_t kArea = 101;

bool Brings(bool chosen, ResourceId resource, ItemType window) {
  return (chosen && Currency::Get().Amount(resource) > 0) || UnlimitItemModel::Instance()->IsUnlimitedItem(window);
}
int32_t Sum(const std::vector<int32_t>& counts) { return std::accumulate(counts.begin(), counts.end(), 0); }

const bool told = RegisterSalePlace(FsmStateType::TripleMatch, []() -> std::pair<std::string, std::string> {
  auto match = Match::Current();
  const auto type = match ? match->Data()->playType : TMatchPlayType::Normal;
  const bool asked = std::ranges::any_of(UIViewSystem::Instance()->OpenViews(),
                                         [](auto& view) { return view->Kind().name == "UITMatchContinueController"; });
  return {type != TMatchPlayType::Normal                ? std::string(EnumName(type))
          : asked && match && !match->Rules().Settled() ? "tm_revive"
                                                        : "tm_in",
          std::to_string(GetStorage<StorageTMatch>().mainLevelFailCnt)};
});
}  // namespace

GameBIManager::GameBIManager() : info_(std::make_unique<brimwell_bi::BiEventBrimwell_LevelInfo>()) {}
GameBIManager::~GameBIManager() = default;
void GameBIManager::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_ENTER, this, &GameBIManager::OnEnter);
  bus.AddEventListener(EventName::TMATCH_GAME_ENTER_ACTIVITY, this, &GameBIManager::OnEnterActivity);
  bus.Listen(this, &GameBIManager::OnTriple);
}

void GameBIManager::OnEnter() {
  EnterLevel("normal");
  if (auto segments = UserSegmentationController::Instance()) segments->AddEnterLevelTimes();
}
void GameBIManager::OnEnterActivity() {
  auto match = Match::Current();
  if (match && match->Data()->playType == TMatchPlayType::SpecialLevel) EnterLevel("card");
}
void GameBIManager::EnterLevel(const char* type) {
  auto match = Match::Current();
  if (!match) return;
  info_ = std::make_unique<brimwell_bi::BiEventBrimwell_LevelInfo>();
  goalsTaken_ = othersTaken_ = 0;
  revived_ = false;

  const TMatch::Layout& layout = match->Param().layoutCfg;
  const auto& saved = GetStorage<StorageTMatch>();
  const bool clock = Brings(saved.levelBoost.useClock, ResourceId::Clock, ItemType::ClockInfinity);
  const bool lightning = Brings(saved.levelBoost.useLighting, ResourceId::Lighting, ItemType::LightingInfinity);
  // A main level has put the streak at stake and taken it out of the save; others leave it there.
  const int32_t record = GetStorage<StorageGlobal>().glodenHatter.winningStreakCnt;
  const int32_t streak = std::max(match->GetGifts().HatLevel(), record), goals = Sum(layout.TargetItemCnt);
  const bool super = match->GetGifts().SuperLight();
  auto hat = streak > 0 ? GameConfigManager::Instance()->GetGlodenHatterByTimes(streak) : nullptr;
  const bool hatStrikes = hat && std::ranges::any_of(hat->RewardID, [](int32_t id) {
                            auto item = GameConfigManager::Instance()->GetItem(id);
                            return item && ItemType(item->ItemType) == ItemType::Lighting;
                          });

  info_->set_level_count(uint32_t(match->Data()->level));
  info_->set_level_id(uint32_t(layout.Id));
  info_->set_area_id(kArea);
  info_->set_level_difficulty(uint32_t(layout.DifficultyMark));
  info_->set_level_type(type);
  info_->set_total_time(uint32_t(layout.LevelTimes));
  info_->set_enter_time(uint32_t(*saved.mainLevelFailCnt));
  info_->set_energy_infinite(EnergyModel::Instance()->IsEnergyUnlimited());

  info_->set_lightning(lightning);
  info_->set_clock(clock);
  info_->set_lightning_use(Boosters::Unlimited(ItemType::Lighting));
  info_->set_timing_use(Boosters::Unlimited(ItemType::Clock));
  info_->set_buff_win(uint32_t(std::min(streak, 3)));
  info_->set_lightning_super(lightning && super);
  info_->set_lightning_super_buff(super && hatStrikes);

  info_->set_left_goal_count(uint32_t(goals));
  info_->set_left_step_count(uint32_t(goals));
  info_->set_initial_thing_count(uint32_t(goals + Sum(layout.NormalItemCnt)));
  for (auto& toy : match->GetBoard().Toys()) {
    const int32_t id = toy->hides ? toy->hides : toy->Id();
    ++(*(match->Rules().IsGoal(id) ? info_->mutable_goal_items_cfg() : info_->mutable_nongoal_items_cfg()))[id];
  }

  info_->set_dynamic_difficulty(uint32_t(DynamicModel::Instance()->DynamicType));
  info_->set_dynamic_difficulty_count(DynamicModel::Instance()->DynamicCount);
  constexpr const char* kTests[] = {"None", "HandSpeed_H", "HandSpeed_VH", "EagleEye_H", "EagleEye_VH"};
  const auto test = size_t(*saved.evaluation.curLevelEvaluationType);
  info_->set_level_strategy_type(test < std::size(kTests) ? kTests[test] : std::to_string(int32_t(test)));
  info_->set_dynamic_strategy_type_count(EvaluationSystemModel::Instance()->AddCnt);
  if (auto& layers = match->Param().randomizerData; layers && layers->RandomSeed)
    info_->set_position_random_seed(uint32_t(*layers->RandomSeed));
  info_->set_level_result("enter");
  Analytics::Get().SendEvent(*info_);
}

void GameBIManager::OnTriple(const TMatchTripleEvent& event) {
  auto match = Match::Current();
  if (!match) return;
  if (!match->Rules().IsGoal(event.id)) {
    othersTaken_ -= event.deltaCnt;
    return;
  }
  goalsTaken_ -= event.deltaCnt;
  info_->set_left_goal_count(uint32_t(std::max(int32_t(info_->left_goal_count()) + event.deltaCnt, 0)));
}
void GameBIManager::AddPlayFrame(Command command, int32_t item) { AddLater(command, item).Detach(); }
Task<> GameBIManager::AddLater(Command command, int32_t item) {
  co_await NextFrame();
  auto match = Match::Current();
  if (!match) co_return;
  auto& action = *info_->add_player_actions();
  action.set_time(int64_t(Time().now * 1000));
  action.set_command_type(int32_t(command));
  command == Command::Toy ? action.set_item_id(item) : action.set_prop_id(item);
  action.set_collector_cnt(int32_t(match->GetBoard().GetBar().Toys().size()));  // without toys that have been matched
  action.set_target_cnt(goalsTaken_);
  action.set_normal_cnt(othersTaken_);
}
void GameBIManager::CountUse(int32_t item) {
  using Info = brimwell_bi::BiEventBrimwell_LevelInfo;
  struct Counter {
    ItemType type;
    uint32_t (Info::*count)() const;
    void (Info::*set)(uint32_t);
    bool action;  // a magnet's is added when it pulls
  };
  static constexpr Counter kCounters[] = {
      {ItemType::Magnet, &Info::magent, &Info::set_magent, false},
      {ItemType::Broom, &Info::broom, &Info::set_broom, true},
      {ItemType::Windmill, &Info::windmill, &Info::set_windmill, true},
      {ItemType::Frozen, &Info::frozen, &Info::set_frozen, true},
      {ItemType::Clock, &Info::timing_buff, &Info::set_timing_buff, false},
      {ItemType::ClockInfinity, &Info::timing_buff, &Info::set_timing_buff, false},
      {ItemType::Lighting, &Info::lightning_buff, &Info::set_lightning_buff, false},
      {ItemType::LightingInfinity, &Info::lightning_buff, &Info::set_lightning_buff, false},
      {ItemType::SuperLight, &Info::lightning_buff, &Info::set_lightning_buff, false},
      {ItemType::SuperLight_GoldHat, &Info::lightning_buff, &Info::set_lightning_buff, false},
  };
  auto row = GameConfigManager::Instance()->GetItem(item);
  auto counter = row ? std::ranges::find(kCounters, ItemType(row->ItemType), &Counter::type) : std::end(kCounters);
  if (counter == std::end(kCounters)) return;
  (info_.get()->*counter->set)((info_.get()->*counter->count)() + 1);
  if (counter->action) AddPlayFrame(Command::Booster, item);
}
void GameBIManager::CountRevive(LevelStop reason, bool video) {
  auto& info = *info_;
  if (reason == LevelStop::Time && video)
    info.set_time_respawn_ad_count(info.time_respawn_ad_count() + 1);
  else if (reason == LevelStop::Time)
    info.set_time_respawn_count(info.time_respawn_count() + 1);
  else if (video)
    info.set_space_respawn_ad_count(info.space_respawn_ad_count() + 1);
  else
    info.set_space_respawn_count(info.space_respawn_count() + 1);
}
void GameBIManager::SetFirstRevieData() {
  auto match = Match::Current();
  if (!match || std::exchange(revived_, true)) return;
  int32_t all = 0, goals = 0;
  for (auto [id, count] : match->Data()->tripleItems) {
    all += count;
    if (match->Rules().IsGoal(id)) goals += count;
  }
  info_->set_first_respawn_remove_thing(uint32_t(std::max(all, 0)));
  info_->set_first_respawn_remove_goal(uint32_t(std::max(goals, 0)));
}

void GameBIManager::Finish(const char* result, LevelStop reason) {
  auto match = Match::Current();
  if (!match) return;
  if (match->Data()->playType == TMatchPlayType::ActivityHappyFood)
    return void(EventDispatcher::Instance().DispatchEventImmediately(TMatchActivityResultEvent{.result = result}));
  const bool won = reason == LevelStop::None;
  const uint32_t left = uint32_t(match->Data()->LastTimes);
  info_->set_left_time_count(left);
  info_->set_level_time(info_->total_time() > left ? info_->total_time() - left : 0);
  info_->set_level_result(result);
  info_->set_remove_thing_count(uint32_t(match->GetBoard().GetBar().Matched()));
  if (!won) info_->set_fail_reason(uint32_t(reason));
  if (auto combo = match->GetCombo(); combo && won && match->Data()->playType == TMatchPlayType::SpecialLevel)
    info_->set_level_combo(uint32_t(combo->CoinCollect()));
  if (match->Kind().main && won) info_->set_level_score(uint32_t(match->Data()->stars));
  if (won) info_->set_level_clover_score(uint32_t(MiniGameCoinModel::Instance()->GetRewardCount()));
  SendLater().Detach();
}
Task<> GameBIManager::SendLater() {
  co_await NextFrame();
  Analytics::Get().SendEvent(*info_);
}
