#pragma once
#include <array>
#include "core/item_types.h"
#include "engine/scene/node.h"
#include "modes/match/level/match.h"
#include "ui/widgets/early_tap_filter.h"

// The four boosters below the bar of a level.
class BoosterBar : public engine::Object {
 public:
  BoosterBar(engine::Ref<Match> match, engine::Ref<engine::Node> row);
  void ShowHints(float delta);  // called every frame; hints only appear while the clock runs
  engine::Ref<engine::Node> ButtonOf(ItemType type) const;

 private:
  struct Button {
    ItemType type;
    const char* name;
    ResourceId resource;
    const char* tutorial;
    int32_t opens = 0;  // the level that unlocks it
    RowRef<Game::Item> item;
    engine::Ref<engine::Node> node;
    EarlyTapFilter used;
  };
  void Refresh(const Button& button);
  void RefreshAll();
  void OnTap(size_t place);
  ItemType Hint() const;
  void OnPlayed() { idle_ = 0; }

  engine::Ref<Match> match_;
  std::array<Button, 4> buttons_;
  float looked_ = 0, idle_ = 0, unused_ = 0;  // seconds: since the last look, the last move, the last booster
};
