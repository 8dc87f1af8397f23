#pragma once
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// Before a level: what lies among its toys, and how much of it the next box needs. Its template is
// Activities/Chests/ChestStrip; RegisterLevelPanel shows it.
class EventStrip : public UIView {
 public:
  static std::string BoxPicture(int32_t box, bool open = false);  // from 1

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
