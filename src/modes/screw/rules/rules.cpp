#include "modes/screw/rules/rules.h"

#include <algorithm>

using namespace engine;

namespace {
constexpr int32_t kFirstSlots = 5, kIceStages = 3;

bool Contains(const std::vector<int32_t>& list, int32_t item) {
  return std::find(list.begin(), list.end(), item) != list.end();
}
}  // namespace

// --- what holds screws

// One row for each kind of blocker, in the order in which they are checked.
struct ScrewRules::Kind {
  ScrewBlocker kind;
  bool (*holds)(const ScrewRules&, const HeldScrew&);
  // Called before screws leave. Returns true if the blocker has changed.
  bool (*moves)(const ScrewRules&, HeldScrew&, const std::vector<int32_t>& leaving);
  // Returns true if this blocker loses the level. Checked from the moment `asked` on.
  bool (*lost)(const ScrewRules&, const HeldScrew&);
  LevelFailReason reason;
  Moment asked = Moment::Landed;
};
const ScrewRules::Kind ScrewRules::kKinds[] = {
    {ScrewBlocker::ConnectBlocker,
     [](const ScrewRules& rules, const HeldScrew& rope) {
       bool first = true;
       for (int32_t other : rope.others) {
         if (rules.taken_[size_t(other)]) continue;
         if (rules.Held(other, ScrewBlocker::ConnectBlocker)) return true;
         if (std::exchange(first, false) && rules.bodies_->Covered(other)) return true;
       }
       return false;
     },
     nullptr, nullptr, LevelFailReason::ConnectFailed},
    {ScrewBlocker::IceBlocker, [](const ScrewRules&, const HeldScrew& ice) { return ice.count > 0; },
     [](const ScrewRules& rules, HeldScrew& ice, const std::vector<int32_t>&) {
       if (rules.bodies_->Covered(ice.screw)) return false;
       ice.over = --ice.count == 0;
       return true;
     },
     [](const ScrewRules& rules, const HeldScrew&) {  // only frozen screws are left
       for (size_t i = 0; i < rules.taken_.size(); ++i)
         if (auto* ice = rules.Blocker(int32_t(i), ScrewBlocker::IceBlocker); !rules.taken_[i] && (!ice || ice->over))
           return false;
       return true;
     },
     LevelFailReason::IceFailed},
    {ScrewBlocker::ShutterBlocker, [](const ScrewRules&, const HeldScrew& shutter) { return shutter.count > 0; },
     [](const ScrewRules& rules, HeldScrew& shutter, const std::vector<int32_t>& leaving) {
       shutter.over = Contains(leaving, shutter.screw);
       if (!shutter.over && rules.bodies_->Covered(shutter.screw)) return false;
       shutter.count = shutter.over ? 0 : 1 - shutter.count;
       return true;
     },
     [](const ScrewRules& rules, const HeldScrew& shutter) {
       if (!shutter.count || rules.state_ != ScrewGameState::InProgress || rules.bodies_->Moving()) return false;
       return !rules.AnyOpen();
     },
     LevelFailReason::ShutterFailed},
    {ScrewBlocker::BombBlocker, [](const ScrewRules&, const HeldScrew&) { return false; },
     [](const ScrewRules& rules, HeldScrew& bomb, const std::vector<int32_t>& leaving) {
       bomb.over = Contains(leaving, bomb.screw);
       if (!bomb.over && rules.bodies_->Covered(bomb.screw)) return false;
       if (!bomb.over) --bomb.count;
       return true;
     },
     [](const ScrewRules&, const HeldScrew& bomb) { return bomb.count <= 0; }, LevelFailReason::BombFailed,
     Moment::Leaves},
    {ScrewBlocker::LockBlocker, [](const ScrewRules&, const HeldScrew&) { return true; },
     [](const ScrewRules&, HeldScrew& lock, const std::vector<int32_t>& leaving) {
       return lock.over = Contains(leaving, lock.others[0]);
     },
     nullptr, LevelFailReason::LockFailed},
    {ScrewBlocker::TieBlocker, [](const ScrewRules&, const HeldScrew& tie) { return !tie.others.empty(); },
     [](const ScrewRules&, HeldScrew& tie, const std::vector<int32_t>& leaving) {
       bool cut = std::erase_if(tie.others, [&](int32_t other) { return Contains(leaving, other); }) > 0;
       tie.over = tie.others.empty();
       return cut;
     },
     nullptr, LevelFailReason::TieFailed},
};

const HeldScrew* ScrewRules::Blocker(int32_t screw, ScrewBlocker kind) const {
  for (auto& blocker : blockers_)
    if (blocker.screw == screw && blocker.kind == kind) return &blocker;
  return nullptr;
}
bool ScrewRules::HeldBy(int32_t screw, ScrewBlocker by) const {
  auto* blocker = Blocker(screw, by);
  auto& kind = *std::ranges::find(kKinds, by, &Kind::kind);
  return blocker && !blocker->over && kind.holds(*this, *blocker);
}
bool ScrewRules::Held(int32_t screw, ScrewBlocker except) const {
  for (auto& kind : kKinds)
    if (kind.kind != except && HeldBy(screw, kind.kind)) return true;
  return false;
}
void ScrewRules::CheckBlockers(Moment now) {
  for (auto& kind : kKinds) {
    if (!kind.lost || kind.asked > now) continue;
    for (auto& blocker : blockers_)
      if (state_ == ScrewGameState::InProgress && blocker.kind == kind.kind && !blocker.over &&
          kind.lost(*this, blocker))
        Fail(kind.reason);
  }
}
void ScrewRules::PanelsRest() { Judge(); }

// --- the level

ScrewRules::ScrewRules(std::shared_ptr<const ScrewPlan> plan, Ref<ScrewBodies> bodies)
    : plan_(std::move(plan)),
      bodies_(bodies),
      taken_(plan_->screws.size()),
      flights_(plan_->screws.size()),
      area_(kFirstSlots, -1) {
  for (auto& blocker : plan_->blockers) {
    blockers_.push_back({blocker});
    if (blocker.kind == ScrewBlocker::IceBlocker) blockers_.back().count = kIceStages;
  }
  for (auto& box : plan_->boxes) boxes_.emplace_back(box.shapes.size());
}
int32_t ScrewRules::TakenCount() const { return int32_t(std::count(taken_.begin(), taken_.end(), true)); }
int32_t ScrewRules::Open() const { return std::min(two_ ? 2 : 1, int32_t(boxes_.size()) - box_); }
int32_t ScrewRules::FreeInArea() const { return int32_t(std::count(area_.begin(), area_.end(), -1)); }
int32_t ScrewRules::FirstFree() const {
  auto free = std::find(area_.begin(), area_.end(), -1);
  return free == area_.end() ? -1 : int32_t(free - area_.begin());
}
int32_t ScrewRules::FreeSlots(int32_t box) const {
  return int32_t(
      std::count_if(boxes_[size_t(box)].begin(), boxes_[size_t(box)].end(), [](auto& s) { return s.screw < 0; }));
}

bool ScrewRules::FindPlace(int32_t screw, ScrewMove& move) const {
  auto& data = plan_->screws[size_t(screw)];
  for (int32_t box = box_; box < box_ + Open(); ++box) {
    auto& wanted = plan_->boxes[size_t(box)];
    if (wanted.color != data.color) continue;
    for (size_t slot = 0; slot < wanted.shapes.size(); ++slot)
      if (boxes_[size_t(box)][slot].screw < 0 && wanted.shapes[slot] == data.shape) {
        move = {screw, box, int32_t(slot)};
        return true;
      }
  }
  auto free = std::find(area_.begin(), area_.end(), -1);
  if (free == area_.end()) return false;
  move = {screw, -1, int32_t(free - area_.begin())};
  return true;
}
bool ScrewRules::Fits(int32_t screw) const {
  ScrewMove move;
  return FindPlace(screw, move) && move.box >= 0;
}
bool ScrewRules::MayTake(int32_t screw) const {
  return state_ == ScrewGameState::InProgress && FreeInArea() > 0 && IsOpen(screw);
}
bool ScrewRules::IsOpen(int32_t screw) const {
  return !taken_[size_t(screw)] && !Held(screw) && !bodies_->Covered(screw);
}
bool ScrewRules::AnyOpen() const {
  for (size_t i = 0; i < taken_.size(); ++i)
    if (IsOpen(int32_t(i))) return true;
  return false;
}
std::vector<int32_t> ScrewRules::Group(int32_t screw) const {
  std::vector<int32_t> group{screw};
  if (auto* rope = Blocker(screw, ScrewBlocker::ConnectBlocker); rope && !rope->over)
    for (int32_t other : rope->others)
      if (!taken_[size_t(other)]) group.push_back(other);
  return group;
}
void ScrewRules::Send(const ScrewMove& move) {
  (move.box < 0 ? area_[size_t(move.slot)] : boxes_[size_t(move.box)][size_t(move.slot)].screw) = move.screw;
  ++flights_[size_t(move.screw)];
  ++flying_;
}
std::vector<ScrewMove> ScrewRules::Take(int32_t screw) {
  std::vector<ScrewMove> moves;
  if (!MayTake(screw)) return moves;
  const auto group = Group(screw);
  for (int32_t one : group)
    if (ScrewMove move; FindPlace(one, move)) {
      Send(move);
      moves.push_back(move);
    } else {
      leftBehind_.push_back(one);
    }
  for (auto& kind : kKinds)
    for (auto& blocker : blockers_)
      if (kind.moves && blocker.kind == kind.kind && !blocker.over && kind.moves(*this, blocker, group))
        Changed(blocker);
  for (auto& move : moves) Leave(move.screw);
  CheckBlockers(Moment::Leaves);
  CheckWon();
  return moves;
}
void ScrewRules::Leave(int32_t screw) {
  taken_[size_t(screw)] = true;
  std::erase(leftBehind_, screw);  // one that was left behind may be tapped, too
  bodies_->Release(screw);
}
std::vector<ScrewMove> ScrewRules::Landed(int32_t screw) {
  --flying_;
  if (--flights_[size_t(screw)] == 0)
    for (size_t box = 0; box < boxes_.size(); ++box)
      for (auto& slot : boxes_[box])
        if (slot.screw == screw && !std::exchange(slot.filled, true) && IsFull(int32_t(box))) Filled(int32_t(box));
  return GoOn();
}
std::vector<ScrewMove> ScrewRules::GoOn() {
  std::vector<ScrewMove> moves;
  if (state_ == ScrewGameState::InProgress) {
    for (ScrewMove move; !leftBehind_.empty() && FindPlace(leftBehind_.back(), move); moves.push_back(move)) {
      Send(move);
      Leave(move.screw);
    }
    Pull(moves);
    CheckWon();
  }
  if (moves.empty()) Judge();
  return moves;
}
// Moves screws from the area to boxes that take them now, even if they are still on their way to the area.
void ScrewRules::Pull(std::vector<ScrewMove>& moves) {
  if (rowMoves_) return;
  for (int32_t& place : area_)
    if (ScrewMove move; place >= 0 && FindPlace(place, move) && move.box >= 0) {
      place = -1;
      Send(move);
      moves.push_back(move);
    }
}
void ScrewRules::CheckWon() {
  if (state_ != ScrewGameState::InProgress) return;
  for (int32_t box = box_; box < int32_t(boxes_.size()); ++box)
    if (FreeSlots(box)) return;
  state_ = ScrewGameState::Win;
  Won();
}
void ScrewRules::Fail(LevelFailReason reason) {
  state_ = ScrewGameState::Fail;
  reason_ = reason;
}
// For example, a panel may hang over the key of the very lock that holds it.
const HeldScrew* ScrewRules::Deadlock() const {
  if (bodies_->Moving() || FreeInArea() == 0 || AnyOpen()) return nullptr;
  for (auto& kind : kKinds)
    for (auto& blocker : blockers_)
      if (blocker.kind == kind.kind && !blocker.over && !taken_[size_t(blocker.screw)] &&
          !bodies_->Covered(blocker.screw) && kind.holds(*this, blocker))
        return &blocker;
  return nullptr;
}
void ScrewRules::Judge() {
  if (!Quiet()) return;
  if (state_ == ScrewGameState::InProgress) CheckBlockers(Moment::Landed);
  if (state_ == ScrewGameState::InProgress && FreeInArea() == 0 && !IsFull(box_))
    Fail(leftBehind_.empty() ? LevelFailReason::CollectableArea : LevelFailReason::ConnectFailed);
  if (auto* held = state_ == ScrewGameState::InProgress ? Deadlock() : nullptr)
    for (auto& kind : kKinds)
      if (kind.kind == held->kind) Fail(kind.reason);
  if (state_ == ScrewGameState::Fail && !std::exchange(told_, true)) Lost(reason_);
}

// --- the row

bool ScrewRules::IsFull(int32_t box) const {
  return box < int32_t(boxes_.size()) &&
         std::all_of(boxes_[size_t(box)].begin(), boxes_[size_t(box)].end(), [](auto& slot) { return slot.filled; });
}
bool ScrewRules::StartRow() {
  if (rowMoves_ || !IsFull(box_)) return false;
  return rowMoves_ = true;
}
bool ScrewRules::RowWaits() const { return Open() > 1 && !IsFull(box_ + 1) && flying_ > 0; }
int32_t ScrewRules::SendBoxes() { return leaving_ = Open() > 1 && IsFull(box_ + 1) ? 2 : 1; }
std::vector<ScrewMove> ScrewRules::RowMoved() {
  rowMoves_ = false;
  two_ = false;
  box_ += std::exchange(leaving_, 0);
  return GoOn();
}

// --- help

void ScrewRules::AddSlot() { area_.push_back(-1); }
bool ScrewRules::CanOpenSecondBox() const {
  return state_ == ScrewGameState::InProgress && !two_ && !rowMoves_ && box_ + 1 < int32_t(boxes_.size());
}
std::vector<ScrewMove> ScrewRules::OpenSecondBox() {
  if (!CanOpenSecondBox()) return {};
  two_ = true;
  return GoOn();
}
void ScrewRules::Hold(bool held) {
  if (state_ == (held ? ScrewGameState::InProgress : ScrewGameState::InUseBooster))
    state_ = held ? ScrewGameState::InUseBooster : ScrewGameState::InProgress;
}
void ScrewRules::TimeOut() {
  if (state_ != ScrewGameState::InProgress && state_ != ScrewGameState::InUseBooster) return;
  Fail(LevelFailReason::Timer);
  Judge();
}
std::vector<ScrewMove> ScrewRules::Continue() {
  if (state_ != ScrewGameState::Fail) return {};
  // Remove the blockers of the kind that lost the level, if they hold a screw or are a bomb that went off.
  for (auto& kind : kKinds)
    for (auto& blocker : blockers_) {
      const bool bomb = blocker.kind == ScrewBlocker::BombBlocker;
      if (kind.reason != reason_ || blocker.kind != kind.kind || blocker.over) continue;
      // A rope is removed at both of its ends.
      auto* far = blocker.kind == ScrewBlocker::ConnectBlocker ? Blocker(blocker.others[0], blocker.kind) : nullptr;
      if (bomb ? blocker.count > 0 : !kind.holds(*this, blocker) && !(far && kind.holds(*this, *far))) continue;
      blocker.over = true;
      blocker.count = 0;
      Changed(blocker);
    }
  state_ = ScrewGameState::InProgress;
  reason_ = LevelFailReason::None;
  told_ = false;
  return GoOn();
}
