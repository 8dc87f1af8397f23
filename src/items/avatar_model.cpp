#include "items/avatar_model.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/events/screw.h"
#include "core/launch_steps.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "items/rewards.h"
#include "items/unseen.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

GAME_SYSTEM(AvatarModel);

namespace {

using Kind = AvatarModel::Kind;
using UnLockType = AvatarModel::UnLockType;
using Event = BiUtil::GameEventType;

StorageAvatar& Record() { return GetStorage<StorageGlobal>().avatarData; }

// Everything in which portraits, frames and badges differ.
struct Look {
  Kind kind;
  ItemType item;
  Stored<int32_t> StorageAvatar::* worn;
  StorageList<int32_t> StorageAvatar::* redPoints;
  Event unlocked, used;  // analytics events; kNone: not reported
};
constexpr Event kNone = Event(-1);
constexpr Look kLooks[] = {
    {Kind::Avatar, ItemType::Avatar, &StorageAvatar::usingAvatar, &StorageAvatar::avatarRedPoints,
     Event::GameEventUnlockHead, Event::GameEventGetHead},
    {Kind::Frame, ItemType::AvatarFrame, &StorageAvatar::usingAvatarFame, &StorageAvatar::avatarFrameRedPoints, kNone,
     kNone},
    {Kind::Badge, ItemType::Badge, &StorageAvatar::usingBadge, &StorageAvatar::badgeRedPoints, Event::GameEventGetBadge,
     Event::GameEventUseBadge},
};
const Look& Of(Kind kind) { return kLooks[size_t(kind)]; }

void Count(Event event, int32_t id) {
  if (event != kNone) BiUtil::SendGameEvent(event, id);
}
void RefreshViews() { EventDispatcher::Instance().DispatchEvent(EventName::PortraitChange); }

template <class Row>
RowRef<Row> Find(const std::vector<Row>& rows, int32_t id) {
  auto row = std::ranges::find(rows, id, &Row::Item_id);
  return row == rows.end() ? nullptr : &*row;
}
template <class F>
void EachRow(F f) {
  for (auto& row : GameConfigManager::Instance()->AvatarList()) f(row);
  for (auto& row : GameConfigManager::Instance()->AvatarFrameList()) f(row);
}

const bool joined = [] {
  for (auto& look : kLooks)
    RegisterReward(look.item, [](auto&, const ItemData& item, auto&) {
      AvatarModel::Instance()->UnLock(item.id, uint64_t(std::max(item.cnt, 0)));
    });
  return RegisterLaunchStep("Heads", [] { AvatarModel::Instance()->CheckState(); });
}();

}  // namespace

void AvatarModel::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &AvatarModel::OnGameWin);
  bus.AddEventListener(EventScrewGameWin::kName, this, &AvatarModel::OnScrewGameWin);
}

// An item stays unlocked even if the tables raise its requirement later. Items that the tables have since made free are
// unlocked for everyone.
void AvatarModel::CheckState() {
  const int32_t level = Currency::Get().MainLevel();
  EachRow([&](const Avatar& row) {
    const auto type = UnLockType(row.Unlock_type);
    const bool open = type == UnLockType::DefaultUnLock || (type == UnLockType::Level && level >= row.Unlock_param);
    if (type == UnLockType::DefaultUnLock || !Record().states.ContainsKey(row.Item_id))
      Record().states.Set(row.Item_id, open);
    if (type == UnLockType::DefaultUnLock) Record().limits.Remove(row.Item_id);  // it may have been time-limited before
  });
  UseDefault(Kind::Avatar);
  UseDefault(Kind::Frame);
}

// --- selected items

RowRef<Avatar> AvatarModel::UsingAvatar() {
  UseDefault(Kind::Avatar);
  return Find(GameConfigManager::Instance()->AvatarList(), Record().usingAvatar);
}
RowRef<AvatarFrame> AvatarModel::UsingFrame() {
  UseDefault(Kind::Frame);
  return Find(GameConfigManager::Instance()->AvatarFrameList(), Record().usingAvatarFame);
}
RowRef<Badge> AvatarModel::UsingBadge() {
  return Find(GameConfigManager::Instance()->BadgeList(), Record().usingBadge);
}
int32_t AvatarModel::UsingBadgeItemId() {
  auto badge = UsingBadge();
  return badge ? badge->Item_id : 0;
}

void AvatarModel::UseDefault(Kind kind) {
  auto& worn = Record().*Of(kind).worn;
  auto wear = [&](auto& rows) {
    if (worn != 0 || rows.empty()) return;
    auto& first = rows.front();
    if (UnLockType(first.Unlock_type) != UnLockType::DefaultUnLock || first.Weights != 1) return;
    worn = first.Item_id;
    Count(Of(kind).used, first.Item_id);
  };
  auto& tables = *GameConfigManager::Instance();
  if (kind == Kind::Avatar) wear(tables.AvatarList());
  if (kind == Kind::Frame) wear(tables.AvatarFrameList());
}
void AvatarModel::Use(Kind kind, int32_t id) {
  auto& worn = Record().*Of(kind).worn;
  if (!IsUnlocked(id) || (kind == Kind::Badge && worn == id)) return;
  worn = id;
  Unseen{kUnseen}.Take({{id, 1}});  // no window needs to show it: the player has found it already
  Count(Of(kind).used, id);
  RefreshViews();
}

// --- unlocking

bool AvatarModel::IsUnlocked(int32_t id) const { return Record().states.Get(id) == 1; }
bool AvatarModel::IsLimit(int32_t id) const {
  auto& tables = *GameConfigManager::Instance();
  auto item = tables.GetItem(id);
  const bool portrait = item && CommonUtils::GetItemType(*item) == ItemType::Avatar;
  const int32_t type = portrait ? tables.GetAvatarUnLockType(id) : tables.GetAvatarFrameUnLockType(id);
  return UnLockType(type) == UnLockType::Limit;
}
bool AvatarModel::IsOutTime(const Avatar& row) const {
  return UnLockType(row.Unlock_type) == UnLockType::Limit &&
         ServerTime::Get().NowMs() >= Record().limits.Get(row.Item_id);
}

void AvatarModel::UnLock(int32_t id, uint64_t endTime) {
  auto& record = Record();
  if (IsLimit(id)) {
    // Rewards pass their item count here, which is no valid time. Ignore it, otherwise it would end a period that is
    // still running.
    if (endTime <= ServerTime::Get().NowMs())
      return DebugUtil::LogError("a temporary look needs an end time in the future");
    record.limits.Set(id, endTime);
  } else if (IsUnlocked(id)) {
    return;
  }
  record.states.Set(id, 1);
  auto item = GameConfigManager::Instance()->GetItem(id);
  if (!item) return engine::LogFault(engine::Format("there is no item {0}", id));
  for (auto& look : kLooks) {
    if (look.item != CommonUtils::GetItemType(*item)) continue;
    Count(look.unlocked, id);
    auto& points = record.*look.redPoints;
    if (!points.Contains(id)) points.Add(id);
  }
  RefreshViews();
}
void AvatarModel::UnlockByLevel(int32_t level) {
  EachRow([&](const Avatar& row) {
    if (UnLockType(row.Unlock_type) != UnLockType::Level || IsUnlocked(row.Item_id) || row.Unlock_param > level) return;
    UnLock(row.Item_id);
    Unseen{kUnseen}.Add({row.Item_id, 1});
  });
}
void AvatarModel::OnGameWin() { UnlockByLevel(Currency::Get().MainLevel()); }
void AvatarModel::OnScrewGameWin() { UnlockByLevel(ScrewMainLevel()); }
void AvatarModel::OnMiniGameReward(int32_t id) {
  UnLock(id);
  Unseen{kUnseen}.Add({id, 1});
}

void AvatarModel::CheckAllLimit() {
  auto& record = Record();
  const uint64_t now = ServerTime::Get().NowMs();
  std::vector<int32_t> over;
  for (auto&& [id, end] : record.limits)
    if (end <= now) over.push_back(id);
  for (int32_t id : over) {
    record.limits.Remove(id);
    record.states.Set(id, 0);
    for (auto& look : kLooks) {
      (record.*look.redPoints).Remove(id);
      if (record.*look.worn != id) continue;
      record.*look.worn = 0;
      UseDefault(look.kind);
    }
  }
  if (!over.empty()) RefreshViews();
}

// --- red points, which mark new items

bool AvatarModel::HaveRedPoint(Kind kind, int32_t id) const { return (Record().*Of(kind).redPoints).Contains(id); }
bool AvatarModel::ShouldShowRedPoint(Kind kind) const { return (Record().*Of(kind).redPoints).Count() > 0; }
bool AvatarModel::ShouldShowRedPoint() const {
  return std::ranges::any_of(kLooks, [&](auto& look) { return ShouldShowRedPoint(look.kind); });
}
void AvatarModel::CloseRedPoint(Kind kind, int32_t id) {
  (Record().*Of(kind).redPoints).Remove(id);
  Unseen{kUnseen}.Take({{id, 1}});
}
void AvatarModel::CloseAllRedPoint() {
  for (auto& look : kLooks)
    if (ShouldShowRedPoint(look.kind)) (Record().*look.redPoints).Clear();
  RefreshViews();
}

bool AvatarModel::IsActivity() const {
  const int32_t opens = GameConfigManager::Instance()->GlobalConfig().AvatarUnlock;
  return Currency::Get().MainLevel() >= opens || ScrewMainLevel() >= opens;
}
