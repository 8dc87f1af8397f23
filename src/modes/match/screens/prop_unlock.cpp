#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/item_types.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "lobby/lobby_task_system.h"
#include "modes/match/level/progress.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

struct UIPropUnlockControllerParam : UIViewParam {
  explicit UIPropUnlockControllerParam(int32_t itemId = 0, LobbyTurn turn = {})
      : UIViewParam(std::move(turn)), itemId(itemId) {}
  int32_t itemId;
};

// Presents a booster, once, when its level is reached.
class UIPropUnlockController : public UIPopup {
 public:
  static constexpr Address<UIPropUnlockController> kAddress{"UILobbyMain/UIPropLock"};
  static ViewParam Sample() { return std::make_shared<UIPropUnlockControllerParam>(11); }
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    auto own = std::dynamic_pointer_cast<UIPropUnlockControllerParam>(param);
    item_ = own ? GameConfigManager::Instance()->GetItem(own->itemId) : nullptr;
    if (!item_) return;
    name_->SetKey("&key." + item_->Name);
    desc_->SetKey("&key." + item_->Desc);
    icon_->SetSprite(ItemSprite(*item_));
    count_ = int32_t(std::max<int64_t>(Currency::Get().Amount(item_->ResourceId) - 1, 0));
    num_->SetText(count_ ? "x" + std::to_string(count_) : "");
  }

 private:
  void OnGet() {
    if (std::exchange(taken_, true)) return;
    DoViewClose();
    if (item_ && count_ > 0) FlySystem::Instance().FlyItem(item_->ItemId, count_, icon_->node());
  }
  RowRef<Game::Item> item_;
  int32_t count_ = 0;
  bool taken_ = false;
  Bound<Label> name_{this, "Root/NameText"};
  Bound<Label> desc_{this, "Root/DescText"};
  Bound<Label> num_{this, "Root/NumText"};
  Bound<Image> icon_{this, "Root/Icon"};
  Bound<Button> get_{this, "Root/GetButton", &UIPropUnlockController::OnGet};
};
GAME_VIEW(UIPropUnlockController);

constexpr int32_t kLastPresented = 14;

bool TryToOpenPropUnlock(LobbyTurn turn) {
  const auto& g = TMatchConfigManager::Instance()->GlobalConfig();
  const std::pair<int32_t, ItemType> levels[] = {
      {g.MatchLevelBoosterLightningUnlock, ItemType::Lighting}, {g.MatchLevelBoosterClockUnlock, ItemType::Clock},
      {g.MatchLevelBoosterUnlock1, ItemType::Magnet},           {g.MatchLevelBoosterUnlock2, ItemType::Broom},
      {g.MatchLevelBoosterUnlock3, ItemType::Windmill},         {g.MatchLevelBoosterUnlock4, ItemType::Frozen}};
  const int32_t level = Progress::MainLevel();
  auto& shown = GetStorage<StorageTMatch>().levelBoost.showedUnlockPropItemType;
  const auto due = std::ranges::find_if(
      levels, [&](auto& booster) { return booster.first <= level && !shown.Contains(int32_t(booster.second)); });
  if (level > kLastPresented || due == std::end(levels)) return false;
  // If a chest has just become full, don't keep the player from it, unless the next level teaches this booster or is
  // the last one that presents any.
  if (due->first < level && level < kLastPresented && LobbyTaskSystem::Instance()->BringsAChest()) return false;
  auto& items = GameConfigManager::Instance()->ItemList();
  const auto item =
      std::ranges::find_if(items, [&](auto& row) { return row.ItemType == int32_t(due->second) && row.ResourceId; });
  if (item == items.end() || !UIViewSystem::Instance()->Open<UIPropUnlockController>(
                                 std::make_shared<UIPropUnlockControllerParam>(item->ItemId, std::move(turn))))
    return false;
  shown.Add(int32_t(due->second));
  return true;
}
const bool unlock = JoinLobby({.name = "Boosters", .result = &TryToOpenPropUnlock});

}  // namespace
