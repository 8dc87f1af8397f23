#include "pvp/duel/side.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/debug_util.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/physics/physics.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {
struct Work {
  ItemType booster;
  const char* sound;
  float seconds;
  int32_t source;  // Places::source when it ends; 0: it moves no toys
};
constexpr Work kWorks[] = {{ItemType::Magnet, "Yx_Magnet", 0.8f, 0},
                           {ItemType::Broom, "Yx_Broom", 1.6f, 1},
                           {ItemType::Windmill, "Yx_Wind", 3, 2}};
}  // namespace

DuelSide::DuelSide(Ref<Board> board, const TMatch::Layout& level) : board_(board), level_(level) {
  board_->Taken.Add({this, [this](Ref<Toy> toy) { Count(toy, -1); }});
  board_->Returned.Add({this, [this](Ref<Toy> toy) { Count(toy, 1); }});
}

// --- its toys

Vec3 DuelSide::Near() const { return {0, 0, board_->GetTray().Place().front}; }
Task<> DuelSide::Build(std::vector<int32_t> toys) {
  for (int32_t id : toys)
    if (auto toy = board_->Add(id)) toys_.push_back(toy);
  FindTargets();
  board_->FitFarWall(false);
  co_await board_->Fall();
}
void DuelSide::CopyPile(const std::vector<LaidToy>& toys) {
  for (auto& laid : toys) {
    auto toy = board_->Add(laid.id);
    if (toys_.size() < size_t(laid.uid)) toys_.resize(size_t(laid.uid));
    toys_[size_t(laid.uid) - 1] = toy;
    if (!toy) continue;
    toy->node()->SetPosition(laid.at + Near());
    toy->node()->SetAngles(laid.angles);
    toy->GetBody()->Sleep();
  }
  board_->FitFarWall(false);
  FindTargets();
}
std::vector<LaidToy> DuelSide::PlacesInPile() const {
  std::vector<LaidToy> places;
  for (size_t i = 0; i < toys_.size(); ++i)
    if (auto& toy = toys_[i]; toy && toy->InPile())
      places.push_back({toy->Id(), int32_t(i) + 1, toy->node()->Position() - Near(), toy->node()->Angles()});
  return places;
}
int32_t DuelSide::UidOf(Ref<Toy> toy) const {
  auto at = std::find(toys_.begin(), toys_.end(), toy);
  return !toy || at == toys_.end() ? 0 : int32_t(at - toys_.begin()) + 1;
}
void DuelSide::Move(const Places& places) {
  for (auto& place : places.toys) {
    auto toy = place.uid > 0 && size_t(place.uid) <= toys_.size() ? toys_[size_t(place.uid) - 1] : nullptr;
    if (!toy || !toy->InPile()) continue;  // picked in the meantime
    toy->node()->SetPosition(place.at + Near());
    toy->node()->SetAngles(place.angles);
    toy->GetBody()->SetVelocity({});
    toy->GetBody()->SetTurnSpeed({});
  }
  board_->LookInside(0.5f);
}

// --- toys to find

void DuelSide::FindTargets() {
  for (size_t i = 0; i < level_.TargetItemId.size() && i < level_.TargetItemCnt.size(); ++i)
    if (level_.TargetItemCnt[i] > 0) targets_[level_.TargetItemId[i]] = level_.TargetItemCnt[i];
  for (auto& toy : toys_)
    if (toy) toy->target = targets_.contains(toy->Id());
  TargetsChanged();
}
int32_t DuelSide::TargetsLeft() const {
  int32_t sum = 0;
  for (auto& [id, left] : targets_) sum += left;
  return sum;
}
void DuelSide::Count(Ref<Toy> toy, int32_t change) {
  auto target = targets_.find(toy->Id());
  if (target == targets_.end()) return;
  target.value() += change;
  if (target->second <= 0) targets_.erase(target);
  TargetsChanged();
  if (targets_.empty()) Cleared();
}
bool DuelSide::Raise(PVPGameStatus to) {
  if (to <= status_) return false;
  DebugUtil::Log("[{0}] 切换游戏状态，切换前:{1}, 切换后:{2}", NameInLog(), int32_t(status_), int32_t(to));
  status_ = to;
  return true;
}

// --- operations

void DuelSide::Update() {
  if (held || status_ != PVPGameStatus::Play || waiting_.empty()) return;
  const Operation next = std::move(waiting_.front());
  waiting_.pop_front();
  Play(next);
}
void DuelSide::Play(const Operation& operation) {
  if (operation.places) {
    Move(*operation.places);
    for (auto& work : kWorks)
      if (work.source && work.source == operation.places->source) End(work.booster);
  } else if (operation.boost) {
    auto item = GameConfigManager::Instance()->GetItem(operation.boost);
    if (!item) return LogFault(Format("the opponent used an unknown booster: {0}", operation.boost));
    Used(operation.boost);
    Boost(ItemType(item->ItemType)).Detach();
  } else if (operation.uid > 0 && size_t(operation.uid) <= toys_.size()) {
    if (Take({toys_[size_t(operation.uid) - 1]}) && playsSounds)
      AudioSysManager::Instance()->PlaySound("Yx_Botton_tip");
  }
}
bool DuelSide::Take(const std::vector<Ref<Toy>>& toys) {
  auto& bar = board_->GetBar();
  const size_t before = bar.Toys().size();
  if (!board_->Take(toys)) return false;
  if (bar.Toys().size() < before + toys.size()) ++matches_;
  if (bar.Full() && Raise(PVPGameStatus::Lose)) Overflown();
  return true;
}

// --- boosters

// Returns the toys that complete a triple: of the first target that lacks one toy, otherwise of the first that lacks
// two, otherwise a whole triple.
std::vector<Ref<Toy>> DuelSide::Pull() const {
  for (int32_t rest : {1, 2, 0})
    for (auto& [id, left] : targets_) {
      if (left % 3 != rest) continue;
      std::vector<Ref<Toy>> pull;
      for (auto& toy : board_->Toys())
        if (pull.size() < size_t(rest ? rest : 3) && toy->InPile() && toy->Id() == id) pull.push_back(toy);
      return pull;
    }
  return {};
}
bool DuelSide::Ready(ItemType booster) const {
  if (status_ != PVPGameStatus::Play) return false;
  auto& bar = board_->GetBar();
  if (booster == ItemType::Magnet) {
    const auto pull = Pull();
    return !pull.empty() && bar.HasRoom(pull.size());
  }
  if (std::ranges::find(working_, booster) != working_.end()) return false;
  return booster != ItemType::Broom || !bar.Toys().empty();
}
int32_t DuelSide::Waits(int32_t boost) const { return int32_t(std::ranges::count(waiting_, boost, &Operation::boost)); }
Task<> DuelSide::Boost(ItemType booster) {
  auto* work = std::ranges::find(kWorks, booster, &Work::booster);
  if (work == std::end(kWorks)) co_return;
  AudioSysManager::Instance()->PlaySound(work->sound);
  working_.push_back(booster);
  Works(booster, true);
  if (booster == ItemType::Magnet) {
    const auto pull = Pull();
    for (auto& toy : pull) board_->ShowEffect("Particle/Prefabs/VFX_Adsorb", toy->node()->WorldPosition());
    if (!pull.empty()) {
      DebugUtil::Log("[{0}] 磁铁使用, id: {1}, 个数：{2}", NameInLog(), pull[0]->Id(), pull.size());
      Take(pull);
    }
  } else if (booster == ItemType::Broom) {
    board_->ShowEffect("Particle/Prefabs/VFX_Broom", board_->GetTray().Place().Slot(3));
    for (auto& toy : board_->GetBar().Toys())
      DebugUtil::Log("[{0}] 扫帚使用, id: {1}, uid：{2}", NameInLog(), toy->Id(), UidOf(toy));
    board_->EmptyBar();
    board_->LookInside(1.5f);  // before the other device is told where all toys lie
  } else {
    board_->ShuffleAll(1000, 3000);  // stronger than in normal levels
    board_->LookInside(2);
  }
  co_await Seconds(work->seconds);
  if (mirrorsOtherDevice && work->source) co_return;
  End(booster);
  if (work->source && !mirrorsOtherDevice) Stirred(std::make_shared<Places>(Places{work->source, PlacesInPile()}));
}
void DuelSide::End(ItemType booster) {
  auto at = std::ranges::find(working_, booster);
  if (at == working_.end()) return;
  working_.erase(at);
  Works(booster, false);
}
