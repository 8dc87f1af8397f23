// Super lightning, which players earn by winning level after level: its button in the lobby and its windows.
#include "modes/match/screens/super_light.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/item_types.h"
#include "core/services/next_level_service.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "progress/super_light_model.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

auto Super() { return SuperLightModel::Instance(); }
Ref<Node> gate;  // the icon of the lobby's button, while it is shown

class SuperLightGateView : public LobbyEntry {
 public:
  static constexpr Address<SuperLightGateView> kAddress{"SuperLightning/UISuperLightningEntry"};
  void OnViewOpen(ViewParam param) override {
    gate = icon_.get();
    LobbyEntry::OnViewOpen(param);
  }

 protected:
  bool Shown() override { return Super()->IsActived(); }
  void OnTap() override { Super()->OpenMainView(false); }
  LobbyFace Face() override {
    return {.text = Super()->GetPercentString(), .part = std::min(Super()->GetPercent(), 1.f)};
  }
  int32_t TakeGained() override { return Super()->TakeGained(); }

 private:
  Bound<Node> icon_{this, "Icon"};
};
GAME_VIEW(SuperLightGateView);
const bool entry =
    RegisterLobbyEntry({"ButtonSuperLightning", &kViewKind<SuperLightGateView>, kClassicPage | kTMatchPage,
                        [] { return Super()->HaveSuperLight(); }, "superlight"});

// How it is earned, with a mark for each win so far.
class SuperLightMainView : public UIPopup {
 public:
  static constexpr Address<SuperLightMainView> kAddress{"SuperLightning/UISuperLightning"};
  void OnViewOpen(ViewParam param) override;

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &SuperLightMainView::OnClose}; }

 private:
  void OnClose() { DoViewClose(); }
  void OnHelp();
  void OnContinue();
  Bound<Node> marks_{this, "Root/Marks"};
  Bound<Label> count_{this, "Root/CountText"};
  Bound<Label> text_{this, "Root/Text"};
  Bound<Button> close_{this, "Root/CloseButton", &SuperLightMainView::OnClose};
  Bound<Button> help_{this, "Root/HelpButton", &SuperLightMainView::OnHelp};
  Bound<Button> continue_{this, "Root/PlayButton", &SuperLightMainView::OnContinue};
};
GAME_VIEW(SuperLightMainView);

// Only an animation: the player has super lightning as soon as the count is full.
class SuperLightClaimView : public UIPopup {
 public:
  static constexpr Address<SuperLightClaimView> kAddress{"SuperLightning/UISuperLightningReward"};
  void OnViewOpen(ViewParam param) override;

 private:
  void OnClaim();
  Bound<Node> icon_{this, "Root/Icon"};
  Bound<Button> claim_{this, "Root/ClaimButton", &SuperLightClaimView::OnClaim};
};
GAME_VIEW(SuperLightClaimView);

void SuperLightMainView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  const int32_t goal = GameConfigManager::Instance()->GlobalConfig().SuperLightWinCnt;
  const int32_t won = std::min(goal, Super()->RealWinCnt());
  count_->SetText(std::to_string(won) + "/" + std::to_string(goal));
  ShowSuperLightWins(marks_);
  if (Super()->HaveSuperLight()) text_->SetKey("&key.UI_superlight_ready");
}
void SuperLightMainView::OnHelp() { HelpPopup::Show("SuperLightning/UISuperLightningHelp"); }
void SuperLightMainView::OnContinue() {
  DoViewClose();
  NextLevel::Get().Open();
}

void SuperLightClaimView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  if (!gate) return;
  claim_->node()->SetActive(false);
  icon_->SetActive(false);
  auto flies = Copy(gate, FlySystem::Instance().Root());
  FlySystem::Instance().FlyObject_Flutter(
      flies,
      {.from = gate->WorldPosition().xy(), .to = icon_->WorldPosition().xy(), .time = 0.5f, .scale = 2, .trail = false},
      {this, [this] {
         icon_->SetActive(true);
         claim_->node()->SetActive(true);
       }});
}
void SuperLightClaimView::OnClaim() {
  claim_->SetInteractable(false);
  for (auto& item : GameConfigManager::Instance()->ItemList())
    if (ItemType(item.ItemType) == ItemType::SuperLight_GoldHat) {
      FlySystem::Instance().FlyItem(item.ItemId, 1, icon_);
      break;
    }
  DoViewClose();
}

}  // namespace

void ShowSuperLightWins(Ref<Node> marks) {
  const int32_t goal = GameConfigManager::Instance()->GlobalConfig().SuperLightWinCnt;
  for (int32_t i = 0; i < goal; ++i) {
    auto mark = Copy(marks->Find("Win"), marks);
    mark->Find("Icon")->SetActive(i < Super()->RealWinCnt());
    mark->SetActive(true);
  }
}
