#pragma once
#include "config/rows/game.h"
#include "config/table.h"
#include "core/item_types.h"
#include "engine/object/event.h"
#include "modes/match/board/toy.h"

class Match;
struct GameItemUseEvent;

// What boosters do in a level. Use() takes one from the player's stock, if that kind has a stock. Apply() is for
// boosters that were paid for otherwise, such as those of a continue or a combo.
class Boosters : public engine::Object {
 public:
  explicit Boosters(Match& match);

  bool Use(int32_t itemId);               // false: the player has none
  bool Spend(const Game::Item& booster);  // takes one from the stock, unless it costs nothing now
  void Apply(const Game::Item& booster, int32_t times = 1);
  void EmptyBar();            // immediately, without the delay of a broom
  void Pull();                // lets magnets that are about to pull do so immediately
  bool Ready(ItemType type);  // it would do something now
  bool Running(ItemType type) const;
  bool Pulls() const { return pulls_; }    // the toys that are leaving the pile right now are taken by a magnet
  bool Sweeps() const { return sweeps_; }  // the broom is about to empty the bar
  engine::Event<ItemType> Applied;
  engine::Event<engine::Ref<Toy>> Struck;  // lightning is about to remove a toy
  static int64_t Stock(const Game::Item& booster);
  static bool Unlimited(ItemType type);  // it costs nothing for a limited time

 private:
  std::vector<engine::Ref<Toy>> ChoosePull();  // for the magnet
  std::vector<engine::Ref<Toy>> FreeToys(int32_t id, size_t most);
  std::vector<engine::Ref<Toy>> ChooseStruck(int32_t triples);
  void OnUse(const GameItemUseEvent& event);
  engine::Task<> Magnet();
  engine::Task<> Broom();
  engine::Task<> Lightning(int32_t triples, bool super);
  engine::Task<> Strike(engine::Ref<Toy> toy, bool super);
  engine::Task<> Run(ItemType type, float seconds);

  Match& match_;
  std::vector<ItemType> running_;
  int32_t magnets_ = 0;  // about to pull
  bool pulls_ = false, sweeps_ = false;
};
