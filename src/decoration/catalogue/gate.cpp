/*
 * Adds a button to the lobby that opens the catalogue, and a lesson that points at it. Both are
 * registered during static initialisation through joined. The button stores itself in SelfView
 * when its view opens, and Teach refuses to start until that has happened.
 */
#include "config/game_config_manager.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/texts_service.h"
#include "decoration/catalogue/select_popup.h"
#include "decoration/manager.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int32_t kMarketHall = 103;  // the catalogue is explained once this area is open

// The lobby's button that opens the catalogue of the home world.
class UILobbyMainViewDecorationSelect : public LobbyEntry {
 public:
  static inline Ref<UILobbyMainViewDecorationSelect> SelfView;
  void OnViewOpen(ViewParam param) override {
    SelfView = this;
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::DecorationGateView, SceneObject());
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  // Teach checks another level, ExtraDecorationUnlock, so the button may show before its lesson
  // can run.
  bool Shown() override {
    return Currency::Get().MainLevel() >= GameConfigManager::Instance()->GlobalConfig().ActivityDecoUnlock;
  }
  LobbyFace Face() override { return {.text = Texts::Get().Get("&key.UI_lobby_decorate")}; }
  void OnTap() override {
    DecorationSelectPopup::Show(std::make_shared<DecorationSelectPopupParam>());
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::DecorationGateView);
  }
};

// Returns false while the lesson can't start; turn is handed on only once every condition holds.
bool Teach(LobbyTurn turn) {
  auto area = DecoManager::Instance()->FindArea(kMarketHall);
  auto& gate = UILobbyMainViewDecorationSelect::SelfView;
  if (Currency::Get().MainLevel() < GameConfigManager::Instance()->GlobalConfig().ExtraDecorationUnlock || !area ||
      area->Status() == DecoAreaStatus::Lock || !gate || !CommonUtils::ShowsTown() ||
      UIViewSystem::Instance()->HasPopup())
    return false;
  return GuideSubSystem::Instance()->Trigger(GuideTrigger::Decoration, "", std::move(turn));
}

// The && makes the lesson join only if the button was registered.
const bool joined = RegisterLobbyEntry({"ButtonDecoration", &kViewKind<UILobbyMainViewDecorationSelect>,
                                        kClassicPage | kTMatchPage, nullptr, "palette", "orange"}) &&
                    JoinLobby({.name = "Catalogue", .teaches = &Teach});

}  // namespace
