#pragma once
#include <array>
#include <string>
#include "core/enums/activity.h"
#include "core/enums/shop.h"
#include "core/events/activity.h"
#include "core/item_types.h"

// Three variants of one event: bells for a fir tree, yarn for a house of cats, keys for a toy castle. Another variant
// needs a row here, an item with its toy, texts, a calendar file, an atlas, a folder with a file "all.like", and its
// own entry wherever the code or buttonorder.json names CASD.
struct ExchangeCopy {
  const char *name, *folder;  // prefix of its view names; folder of its templates
  EActivityType kind;
  ItemType item;
  const char* icon;     // of that item, in UIIconAllAtlas
  const char* hue;      // of its buttons in the lobby, to show that they belong together
  const char* theme;    // in the keys of its texts: UI_cattery_desc
  const char* lack;     // key of the text that more items are needed, for the time after the end
  const char* changed;  // name of the event that is sent when the player's items change
  ShopPartSource shortage;
  const char *flySound, *growSound;  // the number of the step is appended to growSound
  std::array<float, 6> shares;       // part of the bar that each step takes
  bool sellsPack;                    // in the window that tells how to get more items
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
