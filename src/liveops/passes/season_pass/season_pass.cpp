#include "liveops/passes/season_pass/season_pass.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/hub/modules/golden_pass.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/services/team_service.h"
#include "decoration/manager.h"
#include "decoration/tables.h"
#include "economy/energy_model.h"
#include "engine/data/text.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "progress/clock.h"
#include "storage/avatar.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

// The server time, in the format of the record.
std::string NowText() { return std::to_string(ServerTime::Get().NowMs()); }
uint64_t TimeIn(const std::string& text) {
  uint64_t time = 0;
  ParseNumber(text, time);
  return time;
}
void Dispatch(std::string_view event) { EventDispatcher::Instance().DispatchEvent(event); }
const char* Text(bool yes) { return yes ? "True" : "False"; }

std::vector<GoldenPassActivityModel*>& Passes() {
  static auto* passes = new std::vector<GoldenPassActivityModel*>;
  return *passes;
}

}  // namespace

const std::vector<GoldenPassActivityModel*>& AllPasses() { return Passes(); }
GoldenPassActivityModel& PassOf(const PassCopy& copy) { return *Passes().at(size_t(copy.number) - 1); }

GoldenPassActivityModel::GoldenPassActivityModel(const PassCopy& copy) : LiveEvent(copy.kind), copy_(copy) {
  if (Passes().size() < size_t(copy.number)) Passes().resize(size_t(copy.number));
  Passes()[size_t(copy.number) - 1] = this;
}

// --- tables

const GoldenPassBase& GoldenPassActivityModel::Base() const {
  static const GoldenPassBase none;
  if (base_.Rows().empty()) return none;  // don't ask for the player's group yet: the first call chooses it
  auto group = GoldenPassConfig::Model::Instance().Group();
  for (auto& row : base_.Rows())
    if (group && row.Id == group->BaseId) return row;
  return none;
}
const GoldenPassCyclicRewards& GoldenPassActivityModel::Repeating() const {
  static const GoldenPassCyclicRewards none;
  auto row = repeating_.Find(&GoldenPassCyclicRewards::GroupId, Base().Id);
  return row ? *row : none;
}
PassLadder GoldenPassActivityModel::ReadLadder() const {
  PassLadder ladder{.step = Repeating().NeedPoint};
  for (auto& row : rewards_.Rows())
    if (row.GroupId == Base().Id) ladder.rows.push_back(&row);
  return ladder;
}
bool GoldenPassActivityModel::AreTablesValid() const {
  auto& gift = Repeating();
  const size_t gifts = gift.PayRewardID.size();
  return Base().Id != 0 && !Base().DifficultToPoint.empty() && gifts > 0 && gift.PayRewardCnt.size() == gifts &&
         gift.PayRewardWeight.size() == gifts && gift.BoxType.size() == gifts && ReadLadder().IsValid();
}
void GoldenPassActivityModel::OnListed() {
  static int32_t listed = 0;
  listed_ = ++listed;
  ladder_ = ReadLadder();
  CheckFirstTime();
}

// --- the record

Ref<StorageActivityGoldenPass> GoldenPassActivityModel::Record() const {
  return RecordIn(GoldenPassRecords(), [](auto&) {});
}
void GoldenPassActivityModel::CheckFirstTime() {
  auto record = Record();
  if (record->firstGetActitityTime->empty() &&
      (copy_.everybodyTookPart || Currency::Get().MainLevel() >= UnlockLevel()))
    record->firstGetActitityTime = NowText();
}
bool GoldenPassActivityModel::TookPart() const {
  if (!HasTables()) return false;
  const std::string& first = Record()->firstGetActitityTime;
  return first.empty() ? copy_.everybodyTookPart : TimeIn(first) < Run().end;
}
// A look that lasts for a time stays until the season ends. If it is bought after that, it comes as coins.
bool GoldenPassActivityModel::Lends(int32_t look) const { return AvatarModel::Instance()->IsLimit(look) && IsOpen(); }
void GoldenPassActivityModel::GiveLooks() {
  looks_.clear();
  for (int32_t id : Base().BuyRewardIds) {
    looks_.push_back(Lends(id) ? ItemData{id, 1} : CommonUtils::AsGranted({id, 1}));
    if (looks_.back().id != id)
      CommonUtils::AddRewards({&looks_.back(), 1},
                              {.reason = BiUtil::ItemChangeReason::Iap, .data1 = std::to_string(id)});
  }
}
void GoldenPassActivityModel::UnlockLooks() {
  if (!Record()->isBuy) return;
  auto looks = AvatarModel::Instance();
  for (int32_t id : Base().BuyRewardIds) {
    auto row = GameConfigManager::Instance()->GetItem(id);
    const auto type = row ? CommonUtils::GetItemType(*row) : ItemType::None;
    const bool look = type == ItemType::Avatar || type == ItemType::AvatarFrame;
    if (look && !looks->IsUnlocked(id) && (Lends(id) || !looks->IsLimit(id))) looks->UnLock(id, Run().end);
  }
}

// --- levels of the triple match

void GoldenPassActivityModel::SetEnterDifficult(int32_t difficulty) {
  if (IsOpen()) Record()->gameDifficult = difficulty;
}
int32_t GoldenPassActivityModel::GetAddNum() const {
  if (!HasTables() || !Record()->canAddPoint || Record()->gameDifficult < 1) return 0;
  auto& points = Base().DifficultToPoint;
  return points[size_t(std::min(*Record()->gameDifficult, int32_t(points.size()))) - 1];
}
void GoldenPassActivityModel::OnLevelWon(const PlayedLevel&) {
  if (!copy_.everybodyTookPart) CheckFirstTime();
  auto record = Record();
  const int32_t before = ladder_.Reported(record->collectPoint);
  record->collectPoint += GetAddNum();
  gained_ += GetAddNum();
  const int32_t after = ladder_.Reported(record->collectPoint);
  if (copy_.sellsLevels && after > before)
    BiUtil::SendGameEvent(BiUtil::GameEventBpUpgrade, after, Text(record->isBuy), "normal");
}

// --- gifts

PassPrize GoldenPassActivityModel::PrizeOf(const GoldenPassRewards& row, bool paid) const {
  auto& ids = paid ? row.PayRewardID : row.FreeRewardID;
  auto& counts = paid ? row.PayRewardCnt : row.FreeRewardCnt;
  PassPrize prize{.box = paid ? row.PayIsBox : row.FreeIsBox};
  if (ids.empty()) {
    prize.kind = PassPrize::Kind::Treasure;
    return prize;
  }
  const bool his = (paid ? Record()->payRecord : Record()->freeRecord).Contains(row.Level);
  if (paid && !row.ThemeIconName.empty()) {
    prize.kind = PassPrize::Kind::Theme;
    prize.theme = row.ThemeIconName;
    if (!his && DecoManager::Instance()->OwnsTheme(Theme()))
      prize = {.kind = PassPrize::Kind::Items, .items = {DecoManager::kThemeAsCoins}};
  } else {
    if (prize.box) prize.kind = PassPrize::Kind::Box;
    for (size_t i = 0; i < (prize.box ? ids.size() : 1); ++i) {
      const ItemData item{ids[i], counts[i]};
      prize.items.push_back(his ? item : CommonUtils::AsGranted(item));
    }
  }
  return prize;
}
GoldenPassRewardStatus GoldenPassActivityModel::StatusOf(const GoldenPassRewards& row, bool paid) const {
  auto record = Record();
  if (row.Point > record->lastShowPoint || (paid && !record->isBuy)) return Status::Lock;
  return (paid ? record->payRecord : record->freeRecord).Contains(row.Level) ? Status::Received : Status::Available;
}
bool GoldenPassActivityModel::IsHaveRewardClaim() const {
  if (!HasTables()) return false;
  auto record = Record();
  for (auto* row : ladder_.rows) {
    if (row->Point > record->collectPoint) break;
    if (!record->freeRecord.Contains(row->Level) || (record->isBuy && !record->payRecord.Contains(row->Level)))
      return true;
  }
  return CanClaimRepeating();
}
BiUtil::ItemChangeReasonArgs GoldenPassActivityModel::ClaimReason(int32_t level, bool paid) const {
  return {.reason = BiUtil::ItemChangeReason::BattlepassBp,
          .data1 = std::to_string(ladder_.Reported(Record()->collectPoint)),
          .data2 = std::to_string(level),
          .data3 = !paid        ? "0"
                   : IsGolden() ? "2"
                                : "1"};
}
std::vector<ItemData> GoldenPassActivityModel::Claim(const GoldenPassRewards& row, bool paid) {
  if (StatusOf(row, paid) != Status::Available) return {};
  PassPrize prize = PrizeOf(row, paid);
  auto record = Record();
  (paid ? record->payRecord : record->freeRecord).Add(row.Level);
  if (prize.kind == PassPrize::Kind::Theme) ClaimTheme();
  if (!prize.items.empty()) {
    const auto reason = ClaimReason(row.Level, paid);
    prize.items = CommonUtils::AddRewards(prize.items, reason);
    BiUtil::SendGameEvent(BiUtil::GameEventBpClaimrewards, row.Level, reason.data3, ItemsAsText(prize.items));
  }
  Dispatch(EventName::ClaimedGoldenPassReward);
  return prize.items;
}
// Grants the theme at its last stage.
void GoldenPassActivityModel::ClaimTheme() {
  auto& home = *DecoManager::Instance();
  home.RewardAreaTheme(Theme(), home.PlaceOfTheme(Theme()).stage);
  BiUtil::SendGameEvent(BiUtil::GameEventBpDecoration, Theme());
}
int32_t GoldenPassActivityModel::RepeatingFrom() const {
  return std::max(*Record()->cyclicPointRecord, ladder_.Last().Point);
}
bool GoldenPassActivityModel::CanClaimRepeating() const {
  return IsBought() && Record()->collectPoint - RepeatingFrom() >= ladder_.step;
}
std::pair<ItemData, int32_t> GoldenPassActivityModel::ClaimRepeating() {
  if (!CanClaimRepeating()) return {};
  auto& gift = Repeating();
  const auto place = size_t(DrawWeighted(gift.PayRewardWeight));
  std::vector<ItemData> items{{gift.PayRewardID[place], gift.PayRewardCnt[place]}};
  const int32_t before = (RepeatingFrom() - ladder_.Last().Point) / ladder_.step;
  Record()->cyclicPointRecord = RepeatingFrom() + ladder_.step;
  const size_t row = ladder_.rows.size() + 1;  // its place in the list, from 1
  items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::BattlepassBpLoop,
                                          .data1 = std::to_string(before),
                                          .data2 = std::to_string(row)});
  BiUtil::SendGameEvent(BiUtil::GameEventBpLoop, before, ItemsAsText(items), row);
  Dispatch(EventName::ClaimedGoldenPassReward);
  return {items[0], gift.BoxType[place]};
}
std::vector<ItemData> GoldenPassActivityModel::AllPaid() const {
  std::vector<ItemData> all;
  for (auto* row : ladder_.rows) CommonUtils::AddUp(all, PrizeOf(*row, true).items);
  return all;
}
std::vector<ItemData> GoldenPassActivityModel::ClaimAll() {
  std::vector<ItemData> all;
  Record()->lastShowPoint = *Record()->collectPoint;
  for (auto* row : ladder_.rows)
    for (bool paid : {false, true}) CommonUtils::AddUp(all, Claim(*row, paid));
  while (CanClaimRepeating()) CommonUtils::AddUp(all, {ClaimRepeating().first});
  return all;
}

// --- purchases

void GoldenPassActivityModel::BuySuccess(bool golden) {
  auto record = Record();
  if (!record->isBuy) GiveLooks();
  record->isBuy = true;
  auto energy = EnergyModel::Instance();
  energy->SetCanBeyondEnergy(Base().EnergyMax, int64_t(Run().rewardEnd), true);
  if (const int32_t missing = energy->MaxEnergy() - energy->EnergyNumber(); missing > 0)
    energy->AddEnergy(missing, {.reason = BiUtil::ItemChangeReason::Iap, .data1 = std::to_string(Base().ShopId)});
  if (golden) {
    record->isBuySvip = true;
    record->collectPoint += Base().AddPoint;
    auto& name = GetStorage<StorageGlobal>().avatarData.nameEffEndTime;
    name = std::max(*name, Run().rewardEnd);  // a late payment may be for an earlier season
    Team::Get().UpdatePlayerInfo();
  }
  Announce();
  UnlockLooks();
  StorageManager::Instance().SaveChanges();
  Dispatch(EventName::BuyGoldenPassSuccess);
}
void GoldenPassActivityModel::Announce() {
  if (!IsOpen() || !IsBought() || Record()->isShare || announcing_) return;
  announcing_ = true;
  Team::Get().SendBuyGoldenPassSuccess(Run().id, Base().GuildRewardTotalCount, {this, [this, id = Run().id](bool sent) {
                                                                                  announcing_ = false;
                                                                                  if (sent && id == Run().id)
                                                                                    Record()->isShare = true;
                                                                                }});
}
bool GoldenPassActivityModel::BuyLevel(int32_t level) {
  auto record = Record();
  if (!IsOpen() || !copy_.sellsLevels || level != ladder_.Next(record->collectPoint) || level > ladder_.Last().Level)
    return false;
  auto& row = *ladder_.rows[size_t(level)];
  if (row.BuyLevelCoin > 0 &&
      !Currency::Get().Cost(ResourceId::Coin, row.BuyLevelCoin, {.reason = BiUtil::ItemChangeReason::BpUpgrade}))
    return false;
  record->collectPoint = row.Point;
  BiUtil::SendGameEvent(BiUtil::GameEventBpUpgrade, level, Text(record->isBuy), "coin");
  Dispatch(EventName::GoldenPassBuyNodeSuccess);
  return true;
}
int32_t GoldenPassActivityModel::GoldenLevels() const {
  const int32_t points = HasTables() ? *Record()->collectPoint : 0;
  return HasTables() ? ladder_.LevelAt(points + Base().AddPoint) - ladder_.LevelAt(points) : 0;
}

// --- offers

bool GoldenPassActivityModel::OffersToday() const {
  return IsOpen() && !IsBought() && NotToday(Record()->lastPopupTime);
}
void GoldenPassActivityModel::MarkOffered() { NoteNow(Record()->lastPopupTime); }
bool GoldenPassActivityModel::ReviveCanShow() const {
  return IsOpen() && !IsBought() && HasCooledDown(Record()->lastReviveShowTime, Base().ReviveShowCd);
}
