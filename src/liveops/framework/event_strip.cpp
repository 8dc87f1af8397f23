#include "liveops/framework/event_strip.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/services/server_time_service.h"
#include "engine/data/text.h"
#include "modes/match/level_lists.h"

using namespace engine;

std::string EventStrip::BoxPicture(int32_t box, bool open) {
  constexpr const char* kHues[] = {"green", "blue", "purple"};  // as in the reward windows
  return Format("RewardAtlas/{0}_{1}", open ? "box-open" : "box", kHues[size_t(std::clamp(box, 1, 3)) - 1]);
}
void EventStrip::Show(int32_t itemId, int32_t box, float part, int32_t gathered, int32_t needed) {
  auto row = GameConfigManager::Instance()->GetItem(itemId);
  Show(row ? row->Atlas + "/" + row->Icon : "", BoxPicture(box), part, gathered, needed);
}
void EventStrip::Show(const std::string& icon, const std::string& prize, float part, int32_t gathered, int32_t needed) {
  icon_->SetSprite(icon);
  box_->SetSprite(prize);
  bar_->SetValue(part);
  for (auto& text : {text_.get(), count_.get()}) text->SetText(ProgressText(gathered, needed));
  constexpr size_t kWide = 2;  // with more strips, there is no room for bars
  const bool narrow = FindLevelPanels(LevelMoment::Strip).size() > kWide;
  bar_->node()->SetActive(!narrow);
  count_->node()->SetActive(narrow);
  for (auto& picture : {icon_.get(), box_.get()}) picture->node()->SetScale(narrow ? 0.7f : 1);
  // The time left makes room for that of doubled items, which is below the icon.
  if (narrow) left_->node()->Rectangle()->SetAnchoredPosition({42, 6});
}
void EventStrip::ShowLeft(int64_t ms) {
  if (ms > 0)
    left_->Until(int64_t(ServerTime::Get().NowMs()) + ms, {this, [this] { SceneObject()->SetActive(false); }});
}
