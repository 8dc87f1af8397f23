#pragma once
#include "engine/data/random.h"
#include "engine/object/event.h"
#include "modes/match/board/bar.h"
#include "modes/match/board/pile_touch.h"
#include "modes/match/board/tray.h"

// A pile of toys, the bar below it, and fingers that carry toys from one to the other. What that is worth, and when it
// ends, is decided by whoever listens. Goes with its node.
class Board : public engine::Component {
 public:
  static engine::Ref<Board> Make(const BoardPlace& place, uint64_t seed);
  // One of several on a stage; without fingers it only shows what somebody else does.
  static engine::Ref<Board> Make(const BoardPlace& place, uint64_t seed, engine::Ref<Stage> stage, bool fingers);

  // --- what happens
  engine::Event<engine::Ref<Toy>> Taken;     // has left the pile for the bar, with all that were taken at once
  engine::Event<engine::Ref<Toy>> Returned;  // out of the bar into the pile
  engine::Event<engine::Ref<Toy>> Opened;    // a thing with something in it has reached the bar, or a clock was touched
  engine::Event<int32_t> Matched;            // three of this kind have met
  engine::Event<int32_t> Changed;            // so many lie in the bar
  engine::Event<> Full;                      // the last toy has landed in the last slot

  // --- toys
  // Falls from a random place of its layer (0: its row's own), once it is awake.
  engine::Ref<Toy> Add(int32_t id, int32_t layer = 0);
  // In the pile, on their way and in the bar, those that came first first.
  const std::vector<engine::Ref<Toy>>& Toys() const { return toys_; }
  engine::Ref<Toy> ToyOf(engine::Ref<engine::Node> node) const { return node ? node->Get<Toy>() : nullptr; }
  engine::Ref<Toy> At(engine::Vec2 screen);  // in the pile, under a finger
  int32_t CountInPile(int32_t id) const;     // with those that a mystery still hides
  engine::Vec3 DropPlace(const Toy& toy, int32_t layer);
  void Hang();  // without weight, until Release()
  // Pushes the toys apart, unseen and without weight; then they hang until Release().
  engine::Task<> Settle();
  engine::Task<> Fall();  // the same with gravity: until all of it lies still
  void Release();
  // A large pile leans against a far wall that leans itself, so that all of it is seen; more so above a banner.
  void FitFarWall(bool banner);
  void ShuffleAll(float force = 1);
  void Uncover(engine::Ref<Toy> toy);  // it shows its face above all others, where it was seen
  void Cheer();                        // all that is left goes, in a wave away from the bar
  void Discard(engine::Ref<Toy> toy);  // for good, with whatever it hides

  // --- the bar
  Bar& GetBar() { return bar_; }
  // All or none; those that find no room hop.
  bool Take(std::vector<engine::Ref<Toy>> toys);
  void EmptyBar();                              // all toys back into the pile, in one step
  int32_t IndexOf(engine::Ref<Toy> toy) const;  // its place in the bar; 0 for one that isn't there
  bool HasLanded() const;                       // nothing flies there any more
  void SetSlots(int32_t slots) { bar_.SetSlots(size_t(slots)); }

  engine::Random& GetChance() { return chance_; }
  Tray& GetTray() { return *tray_; }
  PileTouch& Touch() { return *touch_; }
  // A flat effect of its own colours over a thing; gone after two seconds.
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
  std::vector<engine::Ref<Toy>> row_;                 // as the bar shows it, with those that are about to meet
  std::vector<std::vector<engine::Ref<Toy>>> meets_;  // three each, still on their way
  engine::Random chance_{1};
  bool hangs_ = false;  // the pile doesn't fall yet
  float looked_ = 0;    // seconds since all toys were last found inside
};
