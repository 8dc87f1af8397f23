#pragma once
#include <array>
#include <string>
#include "core/enums/activity.h"
#include "core/enums/shop.h"
#include "core/events/activity.h"
#include "core/item_types.h"

// Three events of one kind: bells for a fir, yarn for a house of cats, keys for a toy castle. Another one is a row
// here, a controller of a few lines, a calendar file, an atlas and a folder with a file "all.like".
struct ExchangeCopy {
  const char *name, *folder;  // of its classes and of its templates
  EActivityType kind;
  ItemType item;
  const char* icon;     // of that item, in UIIconAllAtlas
  const char* hue;      // of its buttons in the lobby, so that one sees which belong together
  const char* theme;    // in the keys of its texts: UI_cattery_desc
  const char* lack;     // the key that says that more are needed, when the event is over
  const char* changed;  // an event of the bus: the player has more or less of them
  ShopPartSource shortage;
  const char *flySound, *growSound;  // the second goes on with the number of the step
  std::array<float, 6> shares;       // of the bar, by step
  bool sellsPack;                    // beside what says how to get more
  std::string ViewName(std::string_view role) const { return std::string(name).append(role); }
  std::string Folder() const { return std::string("Activities/").append(folder); }
};

inline constexpr auto kExchanges = [] {
  using enum EActivityType;
  return std::to_array<ExchangeCopy>({
      {"HCE",
       "HappyChristmasEve",
       OPS_EVENT_TYPE_HAPPY_CHRISTMASEVE,
       ItemType::HCEBell,
       "bell",
       "red",
       "Christmas",
       "UI_Christmas_bell_lack",
       EventName::HCEBellChanged,
       ShopPartSource::hce,
       "YX_XMAS_bell",
       "YX_XMAS_dressup",
       {.071f, .189f, .18f, .18f, .18f, .2f},
       false},
      {"Cattery",
       "Cattery",
       OPS_EVENT_TYPE_CATTERY,
       ItemType::CatteryCollect,
       "yarn",
       "purple",
       "cattery",
       "UI_cattery_collect_lack",
       EventName::CatteryCollectChanged,
       ShopPartSource::cattery,
       "YX_cattery_7",
       "YX_cattery_",
       {.071f, .189f, .18f, .18f, .18f, .2f},
       true},
      {"CASD",
       "CASD",
       OPS_EVENT_TYPE_CASD,
       ItemType::CASDCollect,
       "key",
       "blue",
       "casd",
       "UI_casd_collect_lack",
       EventName::CASDCollectChanged,
       ShopPartSource::CASD,
       "YX_cattery_7",
       "YX_CASD_",
       {.071f, .209f, .17f, .2f, .2f, .15f},
       true},
  });
}();
