#pragma once
#include <deque>
#include <memory>
#include <vector>
#include "core/enums/pvp.h"
#include "core/item_types.h"
#include "engine/data/ordered_map.h"
#include "modes/match/board/board.h"

// A toy of a duel, as both devices know it. Its place counts from the middle of its box's near edge, since the same box
// lies below on one screen and above on the other.
struct LaidToy {
  int32_t id = 0, uid = 0;
  engine::Vec3 at, angles;
};
struct Places {
  int32_t source = 0;  // what has moved them: 1 a broom, 2 a windmill
  std::vector<LaidToy> toys;
};
// All that changes a board: a toy is picked, a booster used, or else the toys get new places.
struct Operation {
  int32_t frame = 0, uid = 0, boost = 0;  // the booster's item
  std::shared_ptr<const Places> places = {};
};

// One player's half of a duel. What decides comes from its layout and its operations alone, so that both devices see
// the same; where toys lie and how they fly may differ.
class DuelSide : public engine::Object {
 public:
  DuelSide(engine::Ref<Board> board, const TMatch::Layout& level);
  Board& GetBoard() const { return *board_; }

  // --- its toys
  engine::Task<> Build(std::vector<int32_t> toys);  // a new pile
  void Lay(const std::vector<LaidToy>& toys);       // the same as elsewhere
  void Move(const Places& places);                  // those that still lie there
  std::vector<LaidToy> PlacesInPile() const;
  int32_t UidOf(engine::Ref<Toy> toy) const;  // 0: none of them

  // --- how it stands
  PVPGameStatus Status() const { return status_; }
  bool Raise(PVPGameStatus to);                                                     // only upwards
  const engine::OrderedMap<int32_t, int32_t>& Targets() const { return targets_; }  // toys still to find, by id
  int32_t TargetsLeft() const;
  int32_t Matches() const { return matches_; }  // triples so far
  engine::Event<> TargetsChanged, Cleared, Overflown;

  // --- what is done to it
  void Add(Operation operation) { waiting_.push_back(std::move(operation)); }
  void Update();  // plays one a frame, while the duel is on and nobody holds it
  bool held = false;
  bool heard = false;  // what is picked sounds here. The player's own does so at his finger

  // --- boosters
  bool Ready(ItemType booster) const;              // it would do something now
  int32_t Waits(int32_t boost) const;              // so many of it are asked for, but not played yet
  bool repeats = false;                            // it shows another device's board, which tells where its toys end
  engine::Event<int32_t> Used;                     // a booster's item, as it begins to work
  engine::Event<ItemType, bool> Works;             // it begins, it is over
  engine::Event<std::shared_ptr<Places>> Stirred;  // a booster has come to its end, and this is where all lie now

 private:
  engine::Vec3 Near() const;  // from where places count
  void FindTargets();
  void Play(const Operation& operation);
  bool Take(const std::vector<engine::Ref<Toy>>& toys);
  void Count(engine::Ref<Toy> toy, int32_t change);
  std::vector<engine::Ref<Toy>> Pull() const;  // by the magnet
  engine::Task<> Boost(ItemType booster);
  void End(ItemType booster);

  engine::Ref<Board> board_;
  const TMatch::Layout& level_;
  std::vector<engine::Ref<Toy>> toys_;  // by uid, which begins with 1
  engine::OrderedMap<int32_t, int32_t> targets_;
  std::deque<Operation> waiting_;
  std::vector<ItemType> working_;
  PVPGameStatus status_ = PVPGameStatus::Create;
  int32_t matches_ = 0;
};
