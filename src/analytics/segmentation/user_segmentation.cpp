#include "analytics/segmentation/user_segmentation.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

#include "analytics/segmentation/rule.h"
#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/told.h"
#include "core/services/account_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "core/time/units.h"
#include "engine/data/document.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;
using Rules::Value;

GAME_SYSTEM(UserSegmentationController);
GAME_SYSTEM(UserSegmentationManager);

namespace {

constexpr int64_t kMonth = 30 * kDayMs;

StorageUserSegmentation& Record() { return GetStorage<StorageGlobal>().userSegmentation; }
uint64_t Now() { return ServerTime::Get().NowMs(); }
int32_t Today() { return CommonUtils::GetTotalDays(Now()); }
float PriceOf(const Shop& row) {
  float price = 0;
  ParseNumber(row.Price, price);
  return price;
}

void AddToDay(StorageDictionary<int32_t, int32_t>& record, int32_t count) {
  record.Set(Today(), record.Get(Today(), 0) + count);
  std::vector<int32_t> old;
  for (auto [day, known] : record)
    if (Today() - day >= 31) old.push_back(day);
  for (int32_t day : old) record.Remove(day);
}

// --- the values for the rules

struct Purchases {
  float sum = 0, largest = 0;
  int32_t count = 0;
};
Purchases Since(int32_t days) {
  Purchases found;
  for (auto [time, price] : Record().purchaseRecord)
    if (time >= Now() - uint64_t(days) * kDayMs) {
      found.sum += price;
      found.largest = std::max(found.largest, price);
      ++found.count;
    }
  return found;
}
int32_t Since(const StorageDictionary<int32_t, int32_t>& record, int32_t days) {  // including today
  int32_t sum = 0;
  for (auto [day, count] : record)
    if (day >= Today() - days) sum += count;
  return sum;
}
Value Spending(int32_t days) { return Since(days).sum; }
Value SpendingTimes(int32_t days) { return Since(days).count; }
Value MaxSpending(int32_t days) { return Since(days).largest; }
Value SpendingAverage(int32_t days) { return Since(days).sum / float(days); }
Value RvNum(int32_t days) { return Since(Record().rvRecord, days); }
Value LevelEntryAverage(int32_t days) {
  auto& record = Record().enterLevleRecord;
  return record.Count() ? Value(float(Since(record, days)) / float(days)) : Value(0);
}
Value RegisterDays(int32_t) {
  uint64_t since = GetStorage<StorageCommon>().installedAt;
  return since < Now() ? int32_t((Now() - since) / kDayMs) : 0;
}
Value Campaign(int32_t) {
  int32_t number;
  return ParseNumber(*GetStorage<StorageCommon>().marketing.campaign, number) ? number : -1;
}
Value Country(int32_t) {
  std::string country = GetStorage<StorageCommon>().country;
  return country.empty() ? Value() : Value(country);
}
Value IapTotal(int32_t) {
  float total = 0;
  for (auto [id, times] : GetStorage<StorageGlobal>().shop.purchasedTimes)
    if (auto row = GameConfigManager::Instance()->GetShopCfgById(id)) total += PriceOf(*row) * float(times);
  return total;
}

struct Measure {
  std::string_view alias;
  Value (*value)(int32_t days);
  int32_t days = 0;
};
constexpr Measure kMeasures[] = {
    {"RegisterDays", &RegisterDays},
    {"Campaign", &Campaign},
    {"Country", &Country},
    {"Spending3Days", &Spending, 3},
    {"Spending7Days", &Spending, 7},
    {"Spending14Days", &Spending, 14},
    {"Spending21Days", &Spending, 21},
    {"Spending30Days", &Spending, 30},
    {"SpendingTimes3Days", &SpendingTimes, 3},
    {"SpendingTimes7Days", &SpendingTimes, 7},
    {"SpendingTimes14Days", &SpendingTimes, 14},
    {"SpendingTimes30Days", &SpendingTimes, 30},
    {"MaxSpending3Days", &MaxSpending, 3},
    {"MaxSpending5Days", &MaxSpending, 5},
    {"MaxSpending7Days", &MaxSpending, 7},
    {"MaxSpending10Days", &MaxSpending, 10},
    {"MaxSpending14Days", &MaxSpending, 14},
    {"MaxSpending15Days", &MaxSpending, 15},
    {"MaxSpending30Days", &MaxSpending, 30},
    {"RvNum3Days", &RvNum, 3},
    {"RvNum7Days", &RvNum, 7},
    {"RvNum14Days", &RvNum, 14},
    {"RvNum30Days", &RvNum, 30},
    {"IapTotal", &IapTotal},
    {"Spending3DaysAverage", &SpendingAverage, 3},
    {"Spending5DaysAverage", &SpendingAverage, 5},
    {"Spending7DaysAverage", &SpendingAverage, 7},
    {"Spending10DaysAverage", &SpendingAverage, 10},
    {"Spending15DaysAverage", &SpendingAverage, 15},
    {"Spending30DaysAverage", &SpendingAverage, 30},
    {"LevelEntry3DaysAverage", &LevelEntryAverage, 3},
    {"LevelEntry5DaysAverage", &LevelEntryAverage, 5},
};

// --- the rules

template <class Row>
bool RuleHolds(const Row& row, int32_t basic) {
  std::string rule = row.RuleExpression;
  auto preset = [](std::string_view name) -> const std::string* {
    auto& presets = UserSegmentationConfigManager::Instance()->PresetList();
    auto found = std::find_if(presets.rbegin(), presets.rend(), [&](auto& row) { return row.PresetKey == name; });
    return found == presets.rend() ? nullptr : &found->PresetValue;
  };
  auto measure = [basic](std::string_view name) {
    if (name == "BasicGroup") return Value(basic);
    auto* known = std::ranges::find(kMeasures, name, &Measure::alias);
    // An absent value would only make its own comparison false, and "not" would turn that into true for everybody.
    if (known == std::end(kMeasures)) throw std::invalid_argument("unknown value " + std::string(name));
    return known->value(known->days);
  };
  std::string fault;
  bool holds = Rules::Expand(rule, preset) && Rules::Holds(rule, measure, &fault);
  if (!fault.empty()) LogFault("the segmentation rule \"" + rule + "\": " + fault);
  if (holds) DebugUtil::Log("the player is in the segment {0}", row.SegmentationId);
  return holds;
}

// The result for one type of segment, with its date.
struct SegmentationInfo {
  int32_t SegmentationId = 0;
  int64_t UpdateTimeStamp = 0;
};
constexpr const char *kBasic = "USER_BASIC_SEGMENTATION_HUB", *kBehavioral = "USER_FLEXIBLE_SEGMENTATION_HUB";
std::optional<SegmentationInfo> Known(const char* key) {
  Document info;
  if (!Document::Parse(GetStorage<StorageCommon>().extensions.Get(key), info) || !info) return {};
  return SegmentationInfo{int32_t(info["SegmentationId"].Integer()), info["UpdateTimeStamp"].Integer()};
}
// Don't store an unchanged result: each change uploads the whole save, and this is called every minute.
void Remember(const char* key, int32_t id) {
  auto known = Known(key);
  if (known && known->SegmentationId == id && CommonUtils::GetTotalDays(uint64_t(known->UpdateTimeStamp)) == Today())
    return;
  auto info = Document::NewObject();
  info.Set("SegmentationId", id);
  info.Set("UpdateTimeStamp", int64_t(Now()));
  GetStorage<StorageCommon>().extensions.Set(key, info.ToJson());
}
void Forget(const char* key) {
  if (auto& known = GetStorage<StorageCommon>().extensions; !known.Get(key).empty()) known.Set(key, "");
}

}  // namespace

void UserSegmentationController::AddPurchasedRecord(const Shop& row) {
  auto& record = Record().purchaseRecord;
  uint64_t now = Now();
  if (record.ContainsKey(now)) return;
  record.Add(now, PriceOf(row));
  std::vector<uint64_t> old;
  for (auto [time, price] : record)
    if (now - time > kMonth) old.push_back(time);  // also those of the future, if the clock was ahead
  for (uint64_t time : old) record.Remove(time);
}
void UserSegmentationController::AddRvRecord(int32_t count) { AddToDay(Record().rvRecord, count); }
void UserSegmentationController::AddEnterLevelTimes() { AddToDay(Record().enterLevleRecord, 1); }

void UserSegmentationManager::Init() {
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this,
                                               &UserSegmentationManager::OnLoginSuccess);
  EventManager::Instance().Subscribe(this, &UserSegmentationManager::OnLateLogin);
}
void UserSegmentationManager::ReloadUserSegmentation(bool anew) {
  auto tables = UserSegmentationConfigManager::Instance();
  if (!Account::Get().HasLogin() || tables->BaseList().empty()) return;
  int32_t version = tables->BaseList().front().Version;
  anew = anew || Record().currentVersion < version;
  if (Record().currentVersion < version) Record().currentVersion = version;

  auto basic = Known(kBasic), behavioral = Known(kBehavioral);
  if (anew || !behavioral || CommonUtils::GetTotalDays(uint64_t(behavioral->UpdateTimeStamp)) != Today()) {
    int32_t basicId = basic && !anew ? basic->SegmentationId : 0;
    if (tables->BasicRulesList().empty() || tables->BehavioralRulesList().empty())
      LogFault("basicrules or behavioralrules is empty, so players get no segment");
    for (auto& rule : tables->BasicRulesList())
      if (RuleHolds(rule, basicId)) {
        Remember(kBasic, basicId = rule.SegmentationId);
        break;
      }
    int32_t id = 0;
    for (auto& rule : tables->BehavioralRulesList())
      if (basicId != 0 && rule.SegmentationId / basicId == 1 && RuleHolds(rule, basicId)) {
        Remember(kBehavioral, id = rule.SegmentationId);
        break;
      }
    if (anew && !basicId) Forget(kBasic);  // no rule applies any more
    if (anew && !id) Forget(kBehavioral);
    basic = Known(kBasic), behavioral = Known(kBehavioral);
  }
  if (!behavioral) return;
  segId_ = behavioral->SegmentationId;
  if (basic) basicSegId_ = basic->SegmentationId;
  for (auto& row : tables->MappingList())
    if (row.UserGroup == segId_) {
      mapping_ = &row;
      break;
    }
  EventDispatcher::Instance().DispatchEvent(EventName::UserSegmentationRefresh);
}
int32_t UserSegmentationManager::Group(int32_t UserSegmentation::Mapping::* column) {
  if (!mapping_)
    for (auto& row : UserSegmentationConfigManager::Instance()->MappingList())
      if (row.UserGroup == segId_ && !mapping_) mapping_ = &row;
  return mapping_ ? (*mapping_).*column : 100;
}
