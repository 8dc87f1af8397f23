#include <cmath>

#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "liveops/offers/screw_chances/level_chest.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "storage/screw.h"
#include "ui/popup.h"
#include "ui/rewards/lucky_wheel.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

ScrewLevelChestController& Chest() { return *ScrewLevelChestController::Instance(); }

class UIScrewLevelChestSpinRewardPopUp : public UIPopup {
 public:
  static constexpr Address<UIScrewLevelChestSpinRewardPopUp> kAddress{"UILuckySpin/UILuckySpin"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    wheel_ = AddChildView<LuckyWheel>(place_);
    Refresh();
  }

 protected:
  Callback<void()> EmptyCloseAction() override {
    return {this, [this] { DoViewClose(); }};
  }

 private:
  void Refresh() {
    if (auto chest = Chest().CurrentLevelChest()) wheel_->Show(Chest().Gifts(*chest));
    ShowCount();
  }
  void ShowCount() {
    auto say = [](Label& label, const char* key, int32_t number) {
      label.SetText(LocalizationManager::Instance().GetLocalizedStringWithFormat(key, std::to_string(number)));
    };
    const int32_t turns = Chest().AvailableRewardNum();
    say(*next_, "&key.UI_common_level_desc", Chest().NextRewardRequestLevel());
    say(*turns_, "&key.UI_common_level_desc2", turns);
    play_->SetInteractable(turns > 0);
  }
  Task<> OnPlay() {
    const auto slot = Chest().Spin();
    ShowCount();
    if (!slot) co_return;
    play_->SetInteractable(false);
    co_await wheel_->TurnTo(*slot);
    wheel_->Fly(*slot);
    EventDispatcher::Instance().DispatchEvent(EventName::SCREW_LEVEL_CHEST_PROGRESS_UPDATED);
    co_await Seconds(0.6f);
    Refresh();
  }
  Ref<LuckyWheel> wheel_;
  Bound<Node> place_{this, "Root/Wheel"};
  Bound<Label> next_{this, "Root/DescText"};
  Bound<Label> turns_{this, "Root/TipsText"};
  Bound<Button> play_{this, "Root/PlayButton", &UIScrewLevelChestSpinRewardPopUp::OnPlay};
};
GAME_VIEW(UIScrewLevelChestSpinRewardPopUp);

// Beside the screws' level button.
class UIScrewLevelChestEntranceView : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    icon_->SetSprite("UIIconAllAtlas/wheel");
    RefreshOn(EventName::SCREW_LEVEL_CHEST_PROGRESS_UPDATED);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  bool Shown() override { return Chest().IsOpen(); }
  bool HasClaim() override { return Chest().AvailableRewardNum() > 0; }
  float Part() override { return Chest().Part(); }
  int32_t TakeGained() override { return Chest().TakeGained(); }
  std::string Text() override {
    auto chest = Chest().CurrentLevelChest();
    return chest ? Format("{0}/{1}", int32_t(std::lround(Chest().Part() * float(chest->Level))), chest->Level) : "";
  }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventScrewLevelChestClick);
    UIViewSystem::Instance()->Open<UIScrewLevelChestSpinRewardPopUp>();
  }
  Bound<Image> icon_{this, "Icon"};
};
const bool joined = RegisterLobbyEntry({"ButtonGradeBox", &kViewKind<UIScrewLevelChestEntranceView>, kScrewPage});

}  // namespace
