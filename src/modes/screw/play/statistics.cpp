#include "modes/screw/play/statistics.h"

#include <algorithm>

#include "config/feature_config_managers.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "economy/energy_model.h"
#include "economy/mini_game_coins.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "modes/screw/play/screw_level.h"
#include "net/api_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {
using Info = brimwell_bi::BiEventBrimwell_ScrewLevelInfo;
struct Counter {
  uint32_t (Info::*get)() const;
  void (Info::*set)(uint32_t);
};
Counter CounterOf(LevelFailReason reason) {
  switch (reason) {
    case LevelFailReason::Timer:
      return {&Info::time_respawn_coin_count, &Info::set_time_respawn_coin_count};
    case LevelFailReason::BombFailed:
      return {&Info::bomb_respawn_count, &Info::set_bomb_respawn_count};
    case LevelFailReason::CollectableArea:
    case LevelFailReason::ConnectFailed:
      return {&Info::no_grid_respawn_count, &Info::set_no_grid_respawn_count};
    default:
      return {&Info::no_noil_respawn_count, &Info::set_no_noil_respawn_count};
  }
}
uint32_t NumberOf(LevelFailReason reason) {
  switch (reason) {
    case LevelFailReason::CollectableArea:
    case LevelFailReason::ConnectFailed:
      return 1;
    case LevelFailReason::Timer:
      return 2;
    case LevelFailReason::BombFailed:
      return 3;
    case LevelFailReason::ShutterFailed:
      return 4;
    case LevelFailReason::IceFailed:
      return 5;
    default:
      return 0;
  }
}
void Add(Info& info, Counter counter) { (info.*counter.set)((info.*counter.get)() + 1); }

auto Today() {
  constexpr size_t kDays = 7;
  const std::string day = CommonUtils::GetMonthAndDay(ServerTime::Get().NowMs());
  auto& days = GetStorage<StorageScrew>().playerTrack.playerTrackInfos;
  if (!days.Count() || *days[days.Count() - 1]->time != day) days.Add(New<StorageScrewPlayerTrackInfo>())->time = day;
  while (days.Count() > kDays) days.RemoveAt(0);
  return days[days.Count() - 1];
}

const bool told = RegisterSalePlace(FsmStateType::ScrewGame, []() -> std::pair<std::string, std::string> {
  auto level = ScrewLevel::Current();
  if (!level) return {"screw_in", "1"};
  auto counts = GetStorage<StorageScrew>().playerInfo.records.Get(level->Played().index);
  return {level->Rules().State() == ScrewGameState::Fail ? "screw_revive" : "screw_in",
          std::to_string(counts ? counts->failedInfo.Get("PlayCount") : 1)};
});
}  // namespace

void CountScrewLogin() {
  auto today = Today();
  ++today->loginCount;
}
void CountScrewEntry() {
  auto today = Today();
  ++today->enterScrewCount;
}

ScrewStatistics::ScrewStatistics(const ScrewLevel& level) : level_(level), info_(std::make_unique<Info>()) {}
ScrewStatistics::~ScrewStatistics() = default;

void ScrewStatistics::Begin(int32_t tries) {
  constexpr uint32_t kFirstSlots = 5;
  auto& played = level_.Played();
  info_->set_level_count(uint32_t(played.index));
  info_->set_level_id(uint32_t(played.levelId));
  info_->set_level_difficulty(uint32_t(played.difficulty));
  info_->set_initial_nail_count(uint32_t(played.screws));
  info_->set_excess_nail_count(uint32_t(played.screws));
  info_->set_level_limit_time(uint32_t(level_.SecondsLeft()));
  SetTimes();
  info_->set_current_win(uint32_t(*GetStorage<StorageScrew>().playerInfo.currentWinStreak));
  info_->set_total_toolbox_count(uint32_t(level_.Plan().boxes.size()));
  info_->set_grid_count(kFirstSlots);
  info_->set_enter_time(uint32_t(tries));
  info_->set_energy_infinite(EnergyModel::Instance()->IsEnergyUnlimited());
  info_->set_level_result("enter");
  level_.Rules().Filled.Add({this, &ScrewStatistics::OnFilled});
  Analytics::Get().SendEvent(*info_);
}
void ScrewStatistics::SetTimes() {
  const auto left = uint32_t(std::max(0.f, level_.SecondsLeft()));
  info_->set_excess_time_count(left);
  info_->set_level_time(level_.Row().seconds > 0 ? info_->level_limit_time() - std::min(left, info_->level_limit_time())
                                                 : uint32_t(level_.SecondsPlayed()));
}
void ScrewStatistics::OnFilled(int32_t box) {
  info_->set_finish_toolbox_count(info_->finish_toolbox_count() + 1);
  waiting_ += Format("{0}: {1}\n", box, level_.Rules().InArea());
}
void ScrewStatistics::Count(BoosterType booster) {
  constexpr Counter kCounters[] = {{},
                                   {&Info::bonusslot, &Info::set_bonusslot},
                                   {&Info::hammer, &Info::set_hammer},
                                   {&Info::bonusmodule, &Info::set_bonusmodule}};
  Add(*info_, kCounters[size_t(booster)]);
}
uint32_t ScrewStatistics::Revives(LevelFailReason reason) const { return (info_.get()->*CounterOf(reason).get)(); }
void ScrewStatistics::CountRevive(LevelFailReason reason) {
  Add(*info_, CounterOf(reason));
  if (std::exchange(revived_, true)) return;
  info_->set_first_respawn_noil_thing(uint32_t(level_.Rules().TakenCount() - level_.Rules().InArea()));
  info_->set_first_respawn_toolbox_thing(info_->finish_toolbox_count());
}
void ScrewStatistics::Finish(const char* result) {
  if (std::exchange(finished_, true)) return;
  auto& rules = level_.Rules();
  info_->set_level_result(result);
  info_->set_over_toolbox_grid_noil_count(waiting_);
  SetTimes();
  if (level_.Won()) {
    const bool week = !level_.Special() && APIManager::Instance().GetLastSyncServerTime() != 0 &&
                      level_.Played().index >= ScrewGameConfigManager::Instance()->GlobalConfig().WeeklyChallengeUnlcok;
    info_->set_collection_count(week ? uint32_t(level_.Played().screws) : 0);
    info_->set_excess_nail_count(0);
    info_->set_level_clover_score(uint32_t(MiniGameCoinModel::Instance()->GetRewardCount()));
    info_->set_rv(1);  // factor of the rewards: they are paid once
  } else {
    info_->set_collection_count(uint32_t(rules.TakenCount()));
    info_->set_excess_nail_count(info_->initial_nail_count() -
                                 std::min(info_->collection_count(), info_->initial_nail_count()));
    info_->set_grid_noil_count(uint32_t(rules.InArea()));
    info_->set_grid_count(uint32_t(rules.Slots()));
    if (uint32_t reason = NumberOf(rules.Reason()); reason && rules.State() == ScrewGameState::Fail)
      info_->set_fail_reason(reason);
  }
  Analytics::Get().SendEvent(*info_);
}
