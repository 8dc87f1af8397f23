#include "modes/match/level/boosters.h"

#include <algorithm>
#include <utility>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/tasks.h"
#include "core/events/told.h"
#include "core/services/currency_service.h"
#include "economy/unlimit_item_model.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "modes/match/game_bi_manager.h"
#include "modes/match/level/match.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/shake_manager.h"

using namespace engine;

namespace {
void Sound(const char* name) { AudioSysManager::Instance()->PlaySound(name); }
}  // namespace

Boosters::Boosters(Match& match) : match_(match) { EventDispatcher::Instance().Listen(this, &Boosters::OnUse); }

// --- the stock

int64_t Boosters::Stock(const Game::Item& booster) { return Currency::Get().Amount(booster.ResourceId); }
bool Boosters::Unlimited(ItemType type) {
  const ItemType window = type == ItemType::Lighting || type == ItemType::SuperLight ? ItemType::LightingInfinity
                          : type == ItemType::Clock                                  ? ItemType::ClockInfinity
                                                                                     : ItemType::None;
  return window != ItemType::None && UnlimitItemModel::Instance()->IsUnlimitedItem(window);
}
void Boosters::OnUse(const GameItemUseEvent& event) { Use(event.itemId); }
bool Boosters::Spend(const Game::Item& booster) {
  if (!booster.ResourceId) return true;
  const bool food = match_.Data()->playType == TMatchPlayType::ActivityHappyFood;
  if (!Unlimited(ItemType(booster.ItemType)) &&
      !Currency::Get().Cost(
          booster.ResourceId, 1,
          {.reason = food ? BiUtil::ItemChangeReason::FoodLevelActivite : BiUtil::ItemChangeReason::PlayLevel,
           .data1 = std::to_string(match_.Data()->level)}))
    return false;
  EventDispatcher::Instance().DispatchEvent(GameItemChangeEvent{.itemId = booster.ItemId});
  return true;
}
bool Boosters::Use(int32_t itemId) {
  auto booster = GameConfigManager::Instance()->GetItem(itemId);
  if (!booster || !Spend(*booster)) return false;
  Apply(*booster);
  return true;
}

// --- what they do

bool Boosters::Running(ItemType type) const { return std::ranges::find(running_, type) != running_.end(); }
bool Boosters::Ready(ItemType type) {
  auto& bar = match_.GetBoard().GetBar();
  switch (type) {
    case ItemType::Magnet: {
      auto pull = ChoosePull();
      return !Running(type) && !pull.empty() && bar.HasRoom(pull.size());
    }
    case ItemType::Broom:
      return !Running(type) && !bar.Toys().empty() && !bar.Full();
    case ItemType::Frozen:
      return !match_.Rules().Frozen();
    default:
      return !Running(type);
  }
}
void Boosters::Apply(const Game::Item& booster, int32_t times) {
  const auto type = ItemType(booster.ItemType);
  const int32_t strength = booster.EffectValue1 * times;
  GameBIManager::Instance()->CountUse(booster.ItemId);
  ShakeManager::Instance().ShakeSelection();
  switch (type) {
    case ItemType::Magnet:
      for (int32_t i = 0; i < times; ++i) Magnet().Detach();
      break;
    case ItemType::Broom:
      Broom().Detach();
      break;
    case ItemType::Windmill:
      Sound("Yx_Wind");
      match_.GetBoard().ShuffleAll();
      Run(type, 1).Detach();
      break;
    case ItemType::Frozen:
      Sound("Yx_Freeze");
      match_.Rules().Freeze(float(strength));
      break;
    case ItemType::Clock:
    case ItemType::ClockInfinity:
      Sound("Yx_Clock");
      match_.Rules().AddTime(float(strength));
      break;
    case ItemType::Lighting:
    case ItemType::LightingInfinity:
      Lightning(strength, false).Detach();
      break;
    case ItemType::SuperLight:
    case ItemType::SuperLight_GoldHat:
      if (booster.EffectValue1 % 2)
        LogFault(Format("super lightning {0} strikes two at once, so it needs an even number", booster.ItemId));
      Lightning(strength, true).Detach();
      break;
    default:
      break;
  }
  Applied(type);
  GameTaskEvent task;
  task.Category = GameTaskCategory::UseBoost;
  task.DicData = {{booster.ItemId, times}};
  EventDispatcher::Instance().DispatchEvent(task);
}
Task<> Boosters::Run(ItemType type, float seconds) {
  running_.push_back(type);
  co_await Seconds(seconds);
  running_.erase(std::ranges::find(running_, type));
}

std::vector<Ref<Toy>> Boosters::FreeToys(int32_t id, size_t most) {
  std::vector<Ref<Toy>> found;
  for (auto& toy : match_.GetBoard().Toys())
    if (found.size() < most && toy->InPile() && toy->Id() == id) found.push_back(toy);
  return found;
}
// Prefers goals whose remaining number isn't a multiple of three, because one or two toys complete a triple there.
std::vector<Ref<Toy>> Boosters::ChoosePull() {
  auto& bar = match_.GetBoard().GetBar();
  struct Open {
    int32_t id, left;
    size_t place;
  };
  std::vector<Open> open;
  for (auto& goal : match_.Rules().Goals()) {
    if (goal.left < 1) continue;
    auto& toys = bar.Toys();
    auto first = std::find_if(toys.begin(), toys.end(), [&](auto& toy) { return toy->Id() == goal.toy->Id; });
    open.push_back({goal.toy->Id, goal.left, first == toys.end() ? 0 : size_t(first - toys.begin())});
  }
  StableSort(open, [](auto& a, auto& b) { return a.place < b.place; });
  const auto mystery = match_.Param().unknownElementCfg;
  for (int32_t rest : {1, 2, 0})
    for (auto& goal : open) {
      if (goal.left % 3 != rest) continue;
      const size_t wanted = rest ? size_t(rest) : 3;
      auto toys = FreeToys(goal.id, wanted);
      // In levels with mystery toys, some of this kind may still be hidden. If too few are visible or too few slots are
      // free, try the next goal, and finally take mystery toys.
      if (!toys.empty() && (!mystery || (toys.size() == wanted && bar.HasRoom(wanted)))) return toys;
    }
  if (mystery) return FreeToys(mystery->ItemId, 3 - bar.CountOf(mystery->ItemId) % 3);
  return {};
}
Task<> Boosters::Magnet() {
  Sound("Yx_Magnet");
  Run(ItemType::Magnet, 0.2f).Detach();
  ++magnets_;
  co_await Seconds(0.2);
  Pull();
}
// Also called before the player takes another toy, which could fill the room that the magnet was paid for.
void Boosters::Pull() {
  auto& board = match_.GetBoard();
  for (int32_t left = std::exchange(magnets_, 0); left > 0 && !match_.Rules().Settled(); --left) {
    auto pull = ChoosePull();
    for (auto& toy : pull) board.ShowEffect("Particle/Prefabs/VFX_Adsorb", toy->node()->WorldPosition());
    // Written a frame later, when the pulled toys count.
    auto magnet = GameConfigManager::Instance()->GetItemByResourceId(ResourceId::Magnet);
    if (magnet && !pull.empty())
      GameBIManager::Instance()->AddPlayFrame(GameBIManager::Command::Booster, magnet->ItemId);
    pulls_ = true;
    board.Take(pull);
    pulls_ = false;
  }
}
Task<> Boosters::Broom() {
  Run(ItemType::Broom, 3).Detach();
  sweeps_ = true;
  Sound("Yx_Broom");
  co_await Seconds(0.5);
  if (sweeps_) EmptyBar();
}
void Boosters::EmptyBar() {
  sweeps_ = false;
  auto& board = match_.GetBoard();
  board.ShowEffect("Particle/Prefabs/VFX_Broom", board.GetTray().Place().Slot(3));
  if (!match_.Rules().Settled()) board.EmptyBar();
}

// Chooses whole triples of toys that aren't goals, at most one triple of a kind in each round.
std::vector<Ref<Toy>> Boosters::ChooseStruck(int32_t triples) {
  std::vector<Ref<Toy>> free, struck;
  std::vector<int32_t> kinds;
  for (auto& toy : match_.GetBoard().Toys()) {
    if (!toy->InPile() || toy->Row().BoosterId || match_.Rules().IsGoal(toy->Id())) continue;
    free.push_back(toy);
    if (std::ranges::find(kinds, toy->Id()) == kinds.end()) kinds.push_back(toy->Id());
  }
  for (bool any = true; any && triples > 0;) {
    any = false;
    for (int32_t kind : kinds) {
      std::vector<Ref<Toy>> three;
      for (auto& toy : free)
        if (three.size() < 3 && toy->Id() == kind) three.push_back(toy);
      if (three.size() < 3 || triples == 0) continue;
      --triples;
      any = true;
      for (auto& toy : three) {
        toy->state = Toy::State::Exploed;
        std::erase(free, toy);
        struck.push_back(toy);
      }
    }
  }
  return struck;
}
Task<> Boosters::Lightning(int32_t triples, bool super) {
  const size_t atOnce = super ? 2 : 1;
  auto struck = ChooseStruck(triples);
  for (size_t i = 0; i < struck.size(); i += atOnce) {
    Sound("Yx_Lighting");
    for (size_t k = i; k < std::min(i + atOnce, struck.size()); ++k) Strike(struck[k], super).Detach();
    co_await Seconds(super ? 0.1 : 0.25);
  }
}
Task<> Boosters::Strike(Ref<Toy> toy, bool super) {
  auto& board = match_.GetBoard();
  board.ShowEffect(super ? "Particle/Prefabs/VFX_SuperLight01" : "Particle/Prefabs/VFX_Light01",
                   toy->node()->WorldPosition());
  co_await Seconds(0.15);
  toy->Grey();
  co_await Seconds(0.2);
  Struck(toy);
  board.Discard(toy);
}
