#pragma once
#include <span>
#include "config/rows/screw_game.h"
#include "core/enums/screw.h"
#include "engine/object/event.h"
#include "engine/object/task.h"
#include "engine/scene/math.h"
#include "storage/screw.h"

class ScrewLevel;

// What helps in a screw level: one more slot, a hammer for a panel, a second box. It leaves the player's stock in the
// moment in which it works.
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
  bool Helps(const Kind& kind) const;  // it could be used now, were it not for what still flies
  bool Ready(const Kind& kind) const;
  bool Use(const Kind& kind);  // a hammer waits for its panel
  static constexpr int32_t kGift = 2;
  const Kind* Bring();  // the one that this level opens, with as many; none: it has none, or has brought it
  void StrikeAt(engine::Vec2 screen);
  void PutHammerAway();

  // One slot for a video, for whoever has lost this level before; over with the first slot that comes.
  bool OffersSlot() const { return offers_slot_; }
  engine::Task<> EarnSlot();

  // Slots that were paid for otherwise; the player's own booster rests after them.
  void AddSlots(int32_t count);
  int32_t Slots() const { return slots_; }  // without the one that was earned by a video
  engine::Event<> Changed;

 private:
  bool Take(const Kind& kind);
  void OpenSlots(int32_t count);
  engine::Task<> Strike(int32_t panel);
  ScrewLevel& level_;
  int32_t slots_ = 0;
  bool strikes_ = false, offers_slot_ = false;
};
