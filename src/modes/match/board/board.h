#pragma once
#include "engine/data/random.h"
#include "engine/object/event.h"
#include "modes/match/board/bar.h"
#include "modes/match/board/pile_touch.h"
#include "modes/match/board/tray.h"

// A pile of toys with the bar below it, and the touches that move toys from one to the other. Listeners decide what
// these moves bring, and when the level ends. It is destroyed with its node.
class Board : public engine::Component {
 public:
  static engine::Ref<Board> Make(const BoardPlace& place, uint64_t seed);
  // Makes one of several boards on a stage. Without `fingers`, it only shows what another player does.
  static engine::Ref<Board> Make(const BoardPlace& place, uint64_t seed, engine::Ref<Stage> stage, bool fingers);

  // --- events
  engine::Event<engine::Ref<Toy>> Taken;     // left the pile; raised after all that were taken together have left it
  engine::Event<engine::Ref<Toy>> Returned;  // moved from the bar back to the pile
  engine::Event<engine::Ref<Toy>> Opened;    // a toy that carries an item has reached the bar, or a clock was touched
  engine::Event<int32_t> Matched;            // three of this kind have met
  engine::Event<int32_t> Changed;            // how many lie in the bar
  engine::Event<> Full;                      // the last toy has landed in the last slot

  // --- toys
  // Adds a toy, which falls from a random place of its layer. Layer 0: the one that its row names.
  engine::Ref<Toy> Add(int32_t id, int32_t layer = 0);
  // All toys in the pile, on their way and in the bar, in the order in which they were added.
  const std::vector<engine::Ref<Toy>>& Toys() const { return toys_; }
  engine::Ref<Toy> ToyOf(engine::Ref<engine::Node> node) const { return node ? node->Get<Toy>() : nullptr; }
  engine::Ref<Toy> At(engine::Vec2 screen);  // the toy of the pile that is at a point of the screen; null: none
  int32_t CountInPile(int32_t id) const;     // including those that mystery toys hide
  engine::Vec3 DropPlace(const Toy& toy, int32_t layer);
  void SuspendGravity();  // until Release()
  // Lets the toys push each other apart before the player sees them, without gravity, which stays off until Release().
  engine::Task<> Settle();
  engine::Task<> Fall();  // simulates a fall of 7.5 seconds, then brings the toys to rest
  void Release();
  // Tilts the far wall more for a large pile, so that all of it can be seen, and even more above a banner.
  void FitFarWall(bool banner);
  void ShuffleAll(int32_t weakest = 1000, int32_t strongest = 1250);  // throws each toy with a force between them
  void Uncover(engine::Ref<Toy> toy);  // lifts it above the others, face up, without moving it on the screen
  void PopAll();                       // makes the toys in the pile vanish, in a wave away from the bar
  void Discard(engine::Ref<Toy> toy);  // destroys it; a toy that it hides comes out
  void LookInside(float after);  // brings toys that have left the tray back after so many seconds, not after three

  // --- the bar
  Bar& GetBar() { return bar_; }
  // Moves these toys to the bar; a single clock opens where it lies. If there isn't room for all of them, they hop and
  // it returns false.
  bool Take(std::vector<engine::Ref<Toy>> toys);
  void EmptyBar();                              // all toys back into the pile, in one step
  int32_t IndexOf(engine::Ref<Toy> toy) const;  // its place in the bar; 0 for one that isn't there
  bool HasLanded() const;                       // no toy is still flying there
  void SetSlots(int32_t slots) { bar_.SetSlots(size_t(slots)); }

  engine::Random& GetChance() { return chance_; }
  Tray& GetTray() { return *tray_; }
  PileTouch& Touch() { return *touch_; }
  // Shows a flat effect over a place, in its own colours or mixed with `hue`. It disappears after two seconds.
  engine::Ref<engine::Node> ShowEffect(std::string_view address, engine::Vec3 at, const engine::Color* hue = nullptr);

  void OnFrame(float delta) override;

 private:
  void Arrange();
  engine::Vec3 SlotOf(engine::Ref<Toy> toy) const;
  engine::Vec3 PlaceInPile();
  void OnLanded(engine::Ref<Toy> toy);
  engine::Task<> Meet(std::vector<engine::Ref<Toy>> three);
  engine::Task<> Open(engine::Ref<Toy> toy);
  engine::Task<> Vanish(engine::Ref<Toy> toy);
  void KeepInside();

  Bar bar_;
  engine::Ref<Tray> tray_;
  engine::Ref<PileTouch> touch_;
  std::vector<engine::Ref<Toy>> toys_;
  std::vector<engine::Ref<Toy>> row_;                 // as the bar shows it, including those that are about to meet
  std::vector<std::vector<engine::Ref<Toy>>> meets_;  // groups of three that are still on their way
  engine::Random chance_{1};
  bool gravitySuspended_ = false;
  float looked_ = 0;  // seconds since the last check that all toys are inside
};
