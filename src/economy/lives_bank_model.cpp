#include "economy/lives_bank_model.h"

#include <algorithm>

#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/team_service.h"
#include "core/time/time_text.h"
#include "economy/energy_model.h"
#include "engine/data/sort.h"
#include "engine/platform/platform.h"
#include "items/taken.h"
#include "net/api_manager.h"
#include "net/protocol/team_api.pb.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(LivesBankModel);

namespace {

constexpr size_t kMost = 10, kMostInMatch = 5;
constexpr float kFetchEvery = 60;  // seconds
constexpr int64_t kFirstGifts = 4;

auto& Bank() { return GetStorage<StorageGlobal>().livesBankHelpData; }
void NotifyRefresh(bool isAdd) {
  LivesBankDataRefreshEvent changed;
  changed.isAdd = isAdd;
  EventDispatcher::Instance().DispatchEvent(changed);
}

}  // namespace

void LivesBankModel::Update(float deltaTime) {
  if (!isReady_ || (updateTime_ += deltaTime) < kFetchEvery) return;
  updateTime_ = 0;
  SendGetLivesBankInfo();
}
void LivesBankModel::SendGetLivesBankInfo() {
  APIManager::Instance().Send<wire::CGetMyHelpInfo, wire::SGetMyHelpInfo>({}, {this, &LivesBankModel::OnHelp});
}
void LivesBankModel::OnHelp(const wire::SGetMyHelpInfo& answer) {
  bool added = false;
  for (auto& help : answer.help_list()) {
    const auto id = int64_t(help.send_id()), time = int64_t(help.send_time());
    if (IsFull() || Bank().ContainsKey(std::to_string(id)) || !RecordTeamGift(id, time)) continue;
    added |= AddHelpInfoToStorage(HelpType::Team, id, time, int64_t(help.send_player_id()),
                                  int64_t(help.ask_player_id()), help.send_player_name());
  }
  if (added) NotifyRefresh(true);
}

int32_t LivesBankModel::Count() const { return int32_t(Bank().Count()); }
bool LivesBankModel::IsFull() const { return Bank().Count() >= kMost; }
LivesBankModel::Entries LivesBankModel::GetStorageHelpList() const {
  LivesBankModel::Entries list;
  for (auto [id, entry] : Bank()) list.push_back(entry);
  StableSort(list, [](auto& a, auto& b) {
    return a->helpType != b->helpType ? *a->helpType < *b->helpType : *a->sendTime > *b->sendTime;
  });
  return list;
}
bool LivesBankModel::AddHelpInfoToStorage(HelpType type, int64_t sendId, int64_t sendTime, int64_t sendPlayer,
                                          int64_t askPlayer, const std::string& name) {
  const std::string key = std::to_string(sendId);
  if (IsFull() || Bank().ContainsKey(key)) return false;
  auto entry = Bank().GetOrAdd(key);
  entry->helpType = int32_t(type);
  entry->sendId = sendId;
  entry->sendPlayerId = sendPlayer;
  entry->askPlayerId = askPlayer;
  entry->sendPlayerName = name;
  entry->sendTime = sendTime;
  return true;
}

void LivesBankModel::TryToSendFreeLives() {
  auto& last = GetStorage<StorageGlobal>().livesBank.lastSendFreeTime;
  const int64_t now = Platform::Get().NowMs();
  // A stored day in the future doesn't count as sent: the clock was ahead when it was stored.
  if (Team::Get().HasTeam() || CommonUtils::GetTotalDays(uint64_t(*last)) == CommonUtils::GetTotalDays(uint64_t(now)))
    return;
  if (last == 0)
    for (int64_t id = 1; id <= kFirstGifts; ++id) AddHelpInfoToStorage(HelpType::Free, id, id);
  if (!AddHelpInfoToStorage(HelpType::Free, now, now)) return;  // no room: the next call tries again
  last = now;
  NotifyRefresh(true);
}

bool LivesBankModel::IsEnergyFull() const { return EnergyModel::Instance()->IsEnergyFull(); }
bool LivesBankModel::TryToUseLives(int64_t sendId) {
  const std::string key = std::to_string(sendId);
  auto entry = Bank().Get(key);
  auto energy = EnergyModel::Instance();
  if (!entry || energy->IsEnergyFull() || energy->IsEnergyUnlimited()) return false;
  const int32_t type = entry->helpType;
  Bank().Remove(key);
  energy->AddEnergy(1, {.reason = BiUtil::ItemChangeReason::Livesbank, .data1 = std::to_string(type)});
  BiUtil::SendGameEvent(BiUtil::GameEventLivesbankUse, Count(), type);
  NotifyRefresh(false);
  return true;
}
void LivesBankModel::TryToUseLivesInMatch() {
  std::vector<int64_t> ids;
  for (auto [key, entry] : Bank()) ids.push_back(entry->sendId);
  ids.resize(std::min(ids.size(), kMostInMatch));
  for (int64_t id : ids)
    if (!TryToUseLives(id)) return;
}
