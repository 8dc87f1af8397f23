#pragma once
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// Shown before a level: the item that the event hides among the toys, and how many of them the next box needs. The
// template is Activities/Chests/ChestStrip. Register it with RegisterLevelPanel.
class EventStrip : public UIView {
 public:
  static std::string BoxPicture(int32_t box, bool open = false);  // box: from 1

 protected:
  void Show(int32_t itemId, int32_t box, float part, int32_t gathered, int32_t needed);
  void Show(const std::string& icon, const std::string& prize, float part, int32_t gathered, int32_t needed);

 private:
  Bound<engine::Image> icon_{this, "Icon"};
  Bound<engine::Image> box_{this, "Box"};
  Bound<engine::Slider> bar_{this, "Bar"};
  Bound<engine::Label> text_{this, "Bar/Text"};
  Bound<engine::Label> count_{this, "Count"};
};
