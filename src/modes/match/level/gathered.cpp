#include "modes/match/level/gathered.h"

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"

using namespace engine;

namespace {
// The item that a toy carries; 0: none.
int32_t ItemOfToy(int32_t toy) {
  auto row = TMatchConfigManager::Instance()->GetItem(toy);
  return row ? row->BoosterId : 0;
}
int32_t ToyOfItem(int32_t item) {
  auto row = GameConfigManager::Instance()->GetItem(item);
  return row && row->MatchItemId ? row->MatchItemId : item;
}
}  // namespace

Gathered::Gathered(Match& match) : match_(match) {
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &Gathered::OnThing);
  bus.Listen(this, &Gathered::OnItem);
  bus.Listen(this, &Gathered::OnThings);
  bus.Listen(this, &Gathered::OnItems);
}
void Gathered::OnThing(const TMatchNeedCollectItemEvent& event) { things_.emplace(event.itemId, 0); }
void Gathered::OnItem(const TMatchNeedCollectGameItemEvent& event) { items_.emplace(event.itemId, 0); }
void Gathered::Add(const Toy& toy) {
  auto known = things_.find(toy.Id());
  if (known == things_.end()) return;
  ++known->second;
  Changed({ItemOfToy(toy.Id()), 1, Ref<Object>(toy.node())});
}
void Gathered::OnThings(const TMatchTripleBoostHandleEvent& event) {
  match_.Data()->tripleItems[event.id] += event.cnt;
  auto known = things_.find(event.id);
  if (known == things_.end()) return;
  known->second += event.cnt;
  Changed({ItemOfToy(event.id), event.cnt});
}
void Gathered::OnItems(const TMatchAddGameItemHandleEvent& event) {
  auto known = items_.find(event.id);
  if (known == items_.end()) return;
  auto* source = std::any_cast<Ref<Node>>(&event.source);
  known->second += event.cnt;
  Changed({event.id, event.cnt, source ? Ref<Object>(*source) : nullptr});
}
std::vector<TMatchRewardItemData> Gathered::Cells() const {
  std::vector<TMatchRewardItemData> cells;
  auto add = [&](int32_t item, int32_t count) {
    auto row = GameConfigManager::Instance()->GetItem(item);
    if (row && count > 0) cells.push_back({row->Atlas, row->Icon, true, count});
  };
  for (auto [toy, count] : things_) add(ItemOfToy(toy), count);
  for (auto [item, count] : items_) add(item, count);
  return cells;
}

// --- for events

Ref<Node> EventPieces::Drop(int32_t itemId, int32_t count) {
  auto match = Match::Current();
  if (!match) return nullptr;
  const int32_t toy = ToyOfItem(itemId);
  TMatchNeedCollectItemEvent announced;
  announced.itemId = toy;
  EventDispatcher::Instance().DispatchEventImmediately(announced);
  Ref<Node> first;
  for (int32_t i = 0; i < count; ++i)
    if (auto added = match->GetBoard().Add(toy); added && !first) first = added->node();
  return first;
}
int32_t EventPieces::Count(int32_t itemId, const TMatchLevelData& level) {
  auto found = level.tripleItems.find(ToyOfItem(itemId));
  return found == level.tripleItems.end() ? 0 : found->second;
}
