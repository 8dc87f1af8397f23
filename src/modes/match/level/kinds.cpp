#include "modes/match/level/kinds.h"

#include "core/events/match.h"

using namespace EventName;

const LevelKind& KindOf(TMatchPlayType type) {
  static constexpr LevelKind kMain{
      true,   TMATCH_GAME_START,      TMATCH_GAME_FAIL,       "UI_return_reward_help_target", nullptr,
      "main", ShopPartSource::relive, ShopPartSource::buyitem};
  static constexpr LevelKind kFood{
      false,       TMATCH_GAME_START_ACTIVITY,      TMATCH_GAME_FAIL_ACTIVITY,       "UI_foodfes_level_title", "blue",
      "happyfood", ShopPartSource::happyfoodrelive, ShopPartSource::happyfoodbuyprop};
  static constexpr LevelKind kSpecial = [] {
    LevelKind kind = kFood;
    kind.title = "UI_spelevel_title1";
    kind.hue = kind.word = nullptr;
    kind.continues = ShopPartSource::relive;
    kind.boosters = ShopPartSource::buyitem;
    return kind;
  }();
  return type == TMatchPlayType::Normal ? kMain : type == TMatchPlayType::SpecialLevel ? kSpecial : kFood;
}
