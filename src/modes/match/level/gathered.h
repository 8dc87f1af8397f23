#pragma once
#include <map>
#include "core/item_data.h"
#include "engine/object/event.h"

class Match;
class Toy;
struct TMatchAddGameItemHandleEvent;
struct TMatchNeedCollectGameItemEvent;
struct TMatchNeedCollectItemEvent;
struct TMatchTripleBoostHandleEvent;

// What a player gathers in a level besides its goals: things of events that lie among the toys, and what combos pay.
// Only what an event has announced counts.
class Gathered : public engine::Object {
 public:
  explicit Gathered(Match& match);
  const std::map<int32_t, int32_t>& Things() const { return things_; }  // by toy
  const std::map<int32_t, int32_t>& Items() const { return items_; }    // by item
  std::vector<TMatchRewardItemData> Cells() const;                      // of which there is at least one
  void Add(const Toy& toy);                                             // it came into the bar
  // So many of an item now, and the toy or the node that it came from.
  engine::Event<int32_t, int32_t, engine::Ref<engine::Object>> Changed;

 private:
  void OnThing(const TMatchNeedCollectItemEvent& event);
  void OnItem(const TMatchNeedCollectGameItemEvent& event);
  void OnThings(const TMatchTripleBoostHandleEvent& event);
  void OnItems(const TMatchAddGameItemHandleEvent& event);
  Match& match_;
  std::map<int32_t, int32_t> things_, items_;
};
