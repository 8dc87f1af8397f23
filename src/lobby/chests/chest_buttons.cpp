#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/events/match.h"
#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "lobby/chests/level_chest_model.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "ui/popup.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

auto& Chests() { return *LevelChestModel::Instance(); }
std::string Progress(const ChestKind& chest) { return ProgressText(chest.read().total, Chests().Full(chest)); }

// Shows how far a chest is filled.
class ChestPopup : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    const ChestKind& chest = Chest();
    const int32_t full = Chests().Full(chest);
    slider_->SetValue(full > 0 ? float(chest.read().total) / float(full) : 0);
    plan_->SetText(Progress(chest));
  }

 protected:
  virtual const ChestKind& Chest() const = 0;
  Callback<void()> EmptyCloseAction() override { return {this, &ChestPopup::OnClose}; }

 private:
  void OnClose() { DoViewClose(); }
  Bound<Slider> slider_{this, "Root/InsideGroup/Slider"};
  Bound<Label> plan_{this, "Root/InsideGroup/Slider/PlanText"};
  Bound<Button> close_{this, "CloseButton", &ChestPopup::OnClose};
  Bound<Button> continue_{this, "ContinueButton", &ChestPopup::OnClose};
};

class UIStarChestPopup : public ChestPopup {
 public:
  static constexpr Address<UIStarChestPopup> kAddress{"UIStarsBox/UIStarsBox"};

 private:
  const ChestKind& Chest() const override { return kStarChest; }
};
GAME_VIEW(UIStarChestPopup);

class UILevelChestPopup : public ChestPopup {
 public:
  static constexpr Address<UILevelChestPopup> kAddress{"UIStarsBox/UILevelBox"};
  void OnViewOpen(ViewParam param) override {
    ChestPopup::OnViewOpen(std::move(param));
    // The level at which the chest will be full, because each won level adds one.
    const int32_t level = Chests().Full(kLevelChest) + Currency::Get().MainLevel() - kLevelChest.read().total;
    help_->SetText(FilledText("&key.UI_common_level_desc", level));
  }

 private:
  const ChestKind& Chest() const override { return kLevelChest; }
  Bound<Label> help_{this, "HelpText"};
};
GAME_VIEW(UILevelChestPopup);

template <const ChestKind& chest, class Popup, class Reward>
class ChestButton : public LobbyEntry {
 private:
  std::string_view RefreshEvent() override { return TMatchResultExecuteEvent::kName; }
  bool Shown() override { return Chests().IsOpen(chest); }
  LobbyFace Face() override {
    const int32_t full = Chests().Full(chest);
    return {.text = Progress(chest),
            .claim = Chests().IsFull(chest),
            .part = full > 0 ? float(chest.read().total) / float(full) : 0};
  }
  int32_t TakeGained() override { return Chests().TakeGained(chest); }
  void OnTap() override {
    Analytics::Get().SendGameEvent(chest.clicked, {});
    if (!Chests().IsFull(chest)) return void(UIViewSystem::Instance()->Open<Popup>());
    auto items = Chests().Claim(chest);
    Refresh();
    ShowGranted<Reward>(std::move(items), {.reason = chest.reason}, {}, chest.box);
  }
};
const bool joined =
    RegisterLobbyEntry({"ButtonStars", &kViewKind<ChestButton<kStarChest, UIStarChestPopup, UIGetStarsRewardView>>}) &&
    RegisterLobbyEntry(
        {"ButtonGradeBox", &kViewKind<ChestButton<kLevelChest, UILevelChestPopup, UIGetGradeRewardView>>});

}  // namespace
