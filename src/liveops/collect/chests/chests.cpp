#include "liveops/collect/chests/chests.h"

#include <algorithm>

#include "core/composition.h"
#include "engine/data/random.h"
#include "items/rewards.h"
#include "liveops/framework/activity_model.h"
#include "liveops/framework/draws.h"
#include "modes/match/game_bi_manager.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "progress/match_model.h"

using namespace engine;

GAME_SYSTEM(CollectCoinController);
GAME_SYSTEM(CollectDiamondController);

bool ChestEvent::AreTablesValid() const {
  return std::ranges::all_of(Chests(), [](auto& chest) { return chest.CollectNum > 0; }) &&
         !base_.First().ItemRandomCnt.empty();
}

bool ChestEvent::IsOpen() const { return (LiveEvent::IsOpen() || (LiveEvent::InReward() && CanClaim())) && !IsOver(); }
bool ChestEvent::InReward() const {
  auto& base = base_.First();
  return LiveEvent::InReward() && ActivityModel::CheckOpenType(base.OpenType, base.OpenTypeParam) && !IsOver();
}
bool ChestEvent::IsPreview() const { return LiveEvent::IsPreview() && !IsOver(); }

// --- chests

int32_t ChestEvent::Stages() const {
  return int32_t(std::ranges::count_if(Chests(), [&](auto& chest) { return InRound(chest); }));
}
int32_t ChestEvent::Target(int32_t stages) const {
  int32_t sum = 0;
  for (auto& chest : Chests())
    if (InRound(chest) && stages-- > 0) sum += chest.CollectNum;
  return sum;
}
int32_t ChestEvent::Stage() const { return HasTables() ? *Record().stage : 1; }
int32_t ChestEvent::Gathered() const { return HasTables() ? Record().collectNum - Target(Stage() - 1) : 0; }
int32_t ChestEvent::Needed() const { return HasTables() ? Target(Stage()) - Target(Stage() - 1) : 0; }
float ChestEvent::Part() const {
  const int32_t needed = Needed();
  return needed > 0 ? std::clamp(float(Gathered()) / float(needed), 0.f, 1.f) : 0;
}
bool ChestEvent::IsFull(int32_t missing) const { return HasTables() && !IsOver() && Gathered() + missing >= Needed(); }

std::vector<ItemData> ChestEvent::Claim() {
  if (!CanClaim() || !(IsOpen() || InReward())) return {};
  int32_t place = Stage();
  std::vector<ItemData> items;
  for (auto& chest : Chests())
    if (InRound(chest) && --place == 0) items = DrawPools(chest);
  Advance();
  items = CommonUtils::AddRewards(items, {.reason = BiUtil::ItemChangeReason::CollectionActivite, .data1 = word_});
  BiUtil::SendGameEvent(BiUtil::GameEventCollectionChestGet, ItemsAsText(items), word_);
  RefreshViews();
  return items;
}
bool ChestEvent::PopsUp() const { return IsOpen() && !Record().popup && IsJustWinInTMatch(); }

// --- levels

void ChestEvent::OnLevelBegins(const PlayedLevel&) {
  auto& counts = base_.First().ItemRandomCnt;
  pieces_.Drop(*this, ItemId(), IsOpen() ? counts[size_t(Chance().Range(0, int32_t(counts.size())))] : 0);
}
void ChestEvent::OnLevelWon(const PlayedLevel& level) {
  auto& told = GameBIManager::Instance()->LevelInfo();
  told.set_collection_count(told.collection_count() + LevelPieces::CollectedSoFar(ItemId()));
  const int32_t count = pieces_.Won(*this, ItemId(), level);
  if (count <= 0 || (!IsOpen() && !IsFull(count))) return;  // the event is over: they only count if they fill the chest
  auto record = Record();
  record.collectNum += count;
  gained_ += count;
}

// --- the two events

ChestEvent::RecordFields CollectCoinController::Record() const {
  auto record = RecordIn(CollectCoinRecords(), [](StorageActivityCollectCoin& fresh) { fresh.round = 1; });
  return {record->round, record->round, record->collectNum, record->popup};
}
void CollectCoinController::Advance() {
  auto record = Record();
  ++record.round;
}
bool CollectCoinController::IsOver() const { return HasTables() && Record().round > int32_t(Chests().size()); }

ChestEvent::RecordFields CollectDiamondController::Record() const {
  auto record =
      RecordIn(CollectDiamondRecords(), [](StorageActivityCollectDiamond& fresh) { fresh.round = 1, fresh.stage = 1; });
  return {record->round, record->stage, record->collectNum, record->popup};
}
void CollectDiamondController::Advance() {
  auto record = Record();
  ++record.stage;
  if (record.stage <= Stages()) return;
  ++record.round;
  record.stage = 1;
}
bool CollectDiamondController::IsOver() const { return HasTables() && Stages() == 0; }
