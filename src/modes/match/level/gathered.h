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

// What the player collects in a level besides its goals: items of events that lie among the toys, and rewards of
// combos. Only kinds that an event has announced count.
class Gathered : public engine::Object {
 public:
  explicit Gathered(Match& match);
  const std::map<int32_t, int32_t>& Things() const { return things_; }  // by id of the toy
  const std::map<int32_t, int32_t>& Items() const { return items_; }    // by id of the item
  std::vector<TMatchRewardItemData> Cells() const;                      // for kinds of which there is at least one
  void Add(const Toy& toy);                                             // call it when the toy has come into the bar
  struct Gain {
    int32_t item = 0, more = 0;
    engine::Ref<engine::Object> from;  // the node that it came from; null: unknown
  };
  engine::Event<const Gain&> Changed;

 private:
  void OnThing(const TMatchNeedCollectItemEvent& event);
  void OnItem(const TMatchNeedCollectGameItemEvent& event);
  void OnThings(const TMatchTripleBoostHandleEvent& event);
  void OnItems(const TMatchAddGameItemHandleEvent& event);
  Match& match_;
  std::map<int32_t, int32_t> things_, items_;
};
