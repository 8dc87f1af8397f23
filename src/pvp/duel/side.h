#pragma once
#include <deque>
#include <memory>
#include <vector>
#include "core/enums/pvp.h"
#include "core/item_types.h"
#include "engine/data/ordered_map.h"
#include "modes/match/board/board.h"

// A toy of a duel, as both devices know it. Its position is relative to the middle of the box's near edge, because the
// same box is at the bottom of one screen and at the top of the other.
struct LaidToy {
  int32_t id = 0, uid = 0;
  engine::Vec3 at, angles;
};
struct Places {
  int32_t source = 0;  // 1: moved by a broom, 2: by a windmill; for a new board: the level
  std::vector<LaidToy> toys;
};
// Anything that changes a board: a toy is picked, a booster is used, or the toys get new positions.
struct Operation {
  int32_t frame = 0, uid = 0, boost = 0;  // boost: item id of the booster
  std::shared_ptr<const Places> places = {};
};

// One player's half of a duel. The result only depends on its layout and its operations, so that it is the same on both
// devices. The positions and flights of toys may differ.
class DuelSide : public engine::Object {
 public:
  DuelSide(engine::Ref<Board> board, const TMatch::Layout& level);
  Board& GetBoard() const { return *board_; }

  // --- its toys
  engine::Task<> Build(std::vector<int32_t> toys);  // drops a new pile
  void CopyPile(const std::vector<LaidToy>& toys);  // copies the pile of the other device
  void Move(const Places& places);                  // moves the toys that are still in the pile
  std::vector<LaidToy> PlacesInPile() const;
  int32_t UidOf(engine::Ref<Toy> toy) const;  // 0: it isn't on this board

  // --- its state
  PVPGameStatus Status() const { return status_; }
  // Moves on to a later status. Returns false if the present one isn't earlier than `to`.
  bool Raise(PVPGameStatus to);
  const engine::OrderedMap<int32_t, int32_t>& Targets() const { return targets_; }  // toys still to find, by id
  int32_t TargetsLeft() const;
  int32_t Matches() const { return matches_; }  // triples found so far
  engine::Event<> TargetsChanged, Cleared, Overflown;

  // --- its operations
  void Add(Operation operation) { waiting_.push_back(std::move(operation)); }
  void Update();  // plays one operation per frame while the duel runs
  bool held = false;
  bool playsSounds = false;  // when toys are picked; on the player's own side, the touch does that

  // --- boosters
  bool Ready(ItemType booster) const;              // true if it would have an effect now
  int32_t Waits(int32_t boost) const;              // how often this booster is queued
  bool mirrorsOtherDevice = false;                 // that device sends where the toys end up
  engine::Event<int32_t> Used;                     // a booster starts; with its item id
  engine::Event<ItemType, bool> Works;             // true: a booster starts; false: it has ended
  engine::Event<std::shared_ptr<Places>> Stirred;  // a booster has moved the toys; with their new positions

 private:
  const char* NameInLog() const { return playsSounds ? "P2" : "P1"; }
  engine::Vec3 Near() const;  // the origin of the positions of LaidToy
  void FindTargets();
  void Play(const Operation& operation);
  bool Take(const std::vector<engine::Ref<Toy>>& toys);
  void Count(engine::Ref<Toy> toy, int32_t change);
  std::vector<engine::Ref<Toy>> Pull() const;  // the toys that a magnet would take
  engine::Task<> Boost(ItemType booster);
  void End(ItemType booster);

  engine::Ref<Board> board_;
  const TMatch::Layout& level_;
  std::vector<engine::Ref<Toy>> toys_;  // index: uid - 1
  engine::OrderedMap<int32_t, int32_t> targets_;
  std::deque<Operation> waiting_;
  std::vector<ItemType> working_;
  PVPGameStatus status_ = PVPGameStatus::Create;
  int32_t matches_ = 0;
};
