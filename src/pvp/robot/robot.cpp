#include "pvp/robot/robot.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "engine/data/random.h"
#include "engine/object/loop.h"
#include "pvp/robot/eyes.h"

using namespace engine;

namespace {
constexpr float kError = 1, kBooster = 2;  // seconds for a mistake and for a booster
constexpr size_t kCrowded = 4;             // toys in the bar; with more, it may use a broom
bool Passes(int32_t percent) { return Chance().Range(0, 100) < percent; }
float Drawn(const std::vector<int32_t>& range) {  // range: in ms; returns seconds
  return range.size() < 2 ? 1 : float(Chance().Range(range[0], range[1])) / 1000;
}
}  // namespace

Robot::Robot(DuelSide& side, DuelSide& player, const PVPRobot& skill)
    : side_(side),
      player_(player),
      skill_(skill),
      windmills_(skill.WindmillCnt),
      brooms_(skill.BroomCnt),
      magnets_(skill.MagnetCnt) {}

Task<> Robot::Play() {
  for (;; co_await NextFrame()) {  // looks once a frame at most
    co_await Wait(0);
    seen_ = LookAt(side_.GetBoard());
    Group group;
    if (!Choose(group)) continue;
    if (group.empty())
      co_await StirOrTap();
    else
      co_await TapGroup(std::move(group));
  }
}
bool Robot::Choose(Group& group) {
  std::vector<Group> wanted, others;
  OrderedMap<int32_t, Group> kinds;
  for (auto& toy : seen_) kinds[toy->Id()].push_back(toy);
  for (auto& [id, toys] : kinds)
    if (toys.size() >= 3) (side_.Targets().contains(id) ? wanted : others).push_back(toys);
  if (wanted.empty() && others.empty()) return true;
  auto& from = Passes(skill_.TagetSelectPer) && !wanted.empty() ? wanted : others;
  if (from.empty()) return false;
  group = from[size_t(Chance().Range(0, int32_t(from.size())))];
  return true;
}

// Waits for this many seconds of the duel, without counting interruptions. Wait(0) returns once the duel is running.
Task<> Robot::Wait(float seconds) {
  while (seconds > 0 || side_.held || side_.Status() != PVPGameStatus::Play) {
    co_await NextFrame();
    if (!side_.held && side_.Status() == PVPGameStatus::Play) seconds -= float(Time().delta);
  }
}
void Robot::Tap(Ref<Toy> toy) {
  std::erase(seen_, toy);
  side_.Add({.frame = ++frame_, .uid = side_.UidOf(toy)});
}
bool Robot::TapNear() {
  if (seen_.empty()) return false;
  Tap(seen_[size_t(Chance().Range(0, std::min(3, int32_t(seen_.size()))))]);
  return true;
}
bool Robot::Use(ItemType booster, int32_t& stock) {
  if (stock < 1) return false;
  for (auto& item : GameConfigManager::Instance()->ItemList())
    if (ItemType(item.ItemType) == booster && item.ResourceId) {
      --stock;
      side_.Add({.frame = ++frame_, .boost = item.ItemId});
      return true;
    }
  return false;
}

Task<> Robot::TapGroup(Group group) {
  for (auto& toy : group) {
    if (Passes(skill_.MissPer)) {
      if (!TapNear()) co_return;
      co_await Wait(kError);
      if (side_.GetBoard().GetBar().Toys().size() > kCrowded && Passes(skill_.BroomUsePer) &&
          Use(ItemType::Broom, brooms_)) {
        co_await Wait(kBooster);
        co_return;
      }
    }
    if (!toy || std::ranges::find(seen_, toy) == seen_.end()) co_return;  // already taken by mistake
    const int32_t before = side_.Matches();
    Tap(toy);
    co_await Wait(Drawn(skill_.ClickInterval));
    if (side_.Matches() == before) continue;
    co_await Wait(Drawn(skill_.TripleInterval));
    co_await PullWhenBehind();
    co_return;
  }
}
Task<> Robot::PullWhenBehind() {
  const auto left = int32_t(side_.Targets().size());
  if (int32_t(player_.Targets().size()) >= left || magnets_ < left || !Passes(skill_.MagnetUsePer)) co_return;
  while (side_.TargetsLeft() > 0 && Use(ItemType::Magnet, magnets_)) co_await Wait(kBooster);
}
Task<> Robot::StirOrTap() {
  if (windmills_ > 0 && Passes(skill_.WindmillUsePer) && Use(ItemType::Windmill, windmills_))
    co_await Wait(kBooster);
  else if (TapNear())
    co_await Wait(Drawn(skill_.ClickInterval));
}
