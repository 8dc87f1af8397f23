#pragma once
#include <span>
#include "config/rows/screw_game.h"
#include "core/enums/screw.h"
#include "engine/object/event.h"
#include "engine/object/task.h"
#include "engine/scene/math.h"
#include "storage/screw.h"

class ScrewLevel;

// The boosters of a screw level: one more slot, a hammer for a panel, a second box. One is taken out of the player's
// stock only when it takes effect.
class ScrewBoosters : public engine::Object {
 public:
  struct Kind {
    BoosterType type;
    const char* name;
    int32_t resource, opens;  // from this level on
    int32_t ScrewGame::Global::* price;
    Stored<bool> StorageScrew::* shown;
    bool (*ready)(const ScrewBoosters&);
  };
  static std::span<const Kind> Kinds();

  explicit ScrewBoosters(ScrewLevel& level);
  bool Opened(const Kind& kind) const;
  int64_t Stock(const Kind& kind) const;
  bool Helps(const Kind& kind) const;  // it can be used, now or as soon as nothing flies any more
  bool Ready(const Kind& kind) const;
  const char* WhyNot(const Kind& kind) const;  // the text to show if the level has no use for it now, else null
  bool Use(const Kind& kind);                  // a hammer then waits for a tap on a panel
  static constexpr int32_t kGift = 2;
  const Kind* GrantUnlocked();  // grants kGift of the booster that this level unlocks, once; null: none
  void StrikeAt(engine::Vec2 screen);
  void PutHammerAway();

  // A slot for a video, offered to players who have lost this level several times. The offer ends when any slot is
  // added.
  bool OffersSlot() const { return offersSlot_; }
  engine::Task<> EarnSlot();

  // Adds slots, also those that were paid for otherwise. After two of them, the player's own booster can't be used.
  void AddSlots(int32_t count);
  int32_t Slots() const { return slots_; }  // without the one that was earned by a video
  engine::Event<> Changed;

 private:
  bool Take(const Kind& kind);
  void OpenSlots(int32_t count);
  engine::Task<> Strike(int32_t panel, engine::Vec2 screen);
  ScrewLevel& level_;
  int32_t slots_ = 0;
  bool strikes_ = false, offersSlot_ = false;
};
