#include <cmath>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "liveops/offers/screw_chances/level_chest.h"
#include "liveops/offers/screw_chances/wheel_popup.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "storage/screw.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

ScrewLevelChestController& Chest() { return *ScrewLevelChestController::Instance(); }

class UIScrewLevelChestSpinRewardPopUp : public WheelPopup {
 public:
  static constexpr Address<UIScrewLevelChestSpinRewardPopUp> kAddress{"UILuckySpin/UILuckySpin"};

 private:
  std::vector<ItemData> Gifts() const override {
    auto chest = Chest().CurrentLevelChest();
    return chest ? Chest().Gifts(*chest) : std::vector<ItemData>();
  }
  bool ShowCount() override {
    const int32_t turns = Chest().AvailableRewardNum();
    desc_->SetText(FilledText("&key.UI_luckyspin_next", Chest().NextRewardRequestLevel()));
    tips_->SetText(FilledText("&key.UI_common_level_desc2", turns));
    return turns > 0;
  }
  Task<std::optional<size_t>> Turn() override { co_return Chest().Spin(); }
  float Rest() const override { return 1.35f; }
  void OnTurned() override { EventDispatcher::Instance().DispatchEvent(EventName::SCREW_LEVEL_CHEST_PROGRESS_UPDATED); }
  const char* WhyNone() const override { return "&key.UI_common_level_tips"; }
};
GAME_VIEW(UIScrewLevelChestSpinRewardPopUp);

// The lobby's entry, beside the level button of the screw puzzle.
class UIScrewLevelChestEntranceView : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    icon_->SetSprite("UIIconAllAtlas/wheel");
    RefreshOn(EventName::SCREW_LEVEL_CHEST_PROGRESS_UPDATED);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  bool Shown() override { return Chest().IsOpen(); }
  LobbyFace Face() override {
    const float part = Chest().Part();
    auto chest = Chest().CurrentLevelChest();
    return {.text = chest ? ProgressText(int32_t(std::lround(part * float(chest->Level))), chest->Level) : "",
            .claim = Chest().AvailableRewardNum() > 0,
            .part = part};
  }
  int32_t TakeGained() override { return Chest().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventScrewLevelChestClick);
    UIViewSystem::Instance()->Open<UIScrewLevelChestSpinRewardPopUp>();
  }
  Bound<Image> icon_{this, "Icon"};
};
const bool joined = RegisterLobbyEntry({"ButtonGradeBox", &kViewKind<UIScrewLevelChestEntranceView>, kScrewPage});

}  // namespace
