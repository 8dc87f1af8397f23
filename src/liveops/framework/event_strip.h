#pragma once
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"
#include "ui/widgets/countdown.h"

// Shown before a level: the item that the event hides among the toys, how many of them the next box needs, and how long
// the event still runs. The template is Activities/Chests/ChestStrip. Register it with RegisterLevelPanel.
class EventStrip : public UIView {
 public:
  static std::string BoxPicture(int32_t box, bool open = false);  // box: from 1

 protected:
  void Show(int32_t itemId, int32_t box, float part, int32_t gathered, int32_t needed);
  void Show(const std::string& icon, const std::string& prize, float part, int32_t gathered, int32_t needed);
  void ShowLeft(int64_t ms);  // the strip disappears when this time is over

 private:
  Bound<engine::Image> icon_{this, "Icon"};
  Bound<engine::Image> box_{this, "Box"};
  Bound<engine::Slider> bar_{this, "Bar"};
  Bound<engine::Label> text_{this, "Bar/Text"};
  Bound<engine::Label> count_{this, "Count"};
  Bound<Countdown> left_{this, "Left"};
};
