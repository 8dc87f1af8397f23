#include "liveops/framework/event_strip.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "engine/data/text.h"

using namespace engine;

std::string EventStrip::BoxPicture(int32_t box, bool open) {
  constexpr const char* kHues[] = {"green", "blue", "purple"};  // those of the reward windows
  return Format("RewardAtlas/{0}_{1}", open ? "box-open" : "box", kHues[size_t(std::clamp(box, 1, 3)) - 1]);
}
void EventStrip::Show(int32_t itemId, int32_t box, float part, int32_t gathered, int32_t needed) {
  if (auto row = GameConfigManager::Instance()->GetItem(itemId)) icon_->SetSprite(row->Atlas + "/" + row->Icon);
  box_->SetSprite(BoxPicture(box));
  bar_->SetValue(part);
  text_->SetText(Format("{0}/{1}", gathered, needed));
}
