#include "ui/lobby_view.h"
#include "config/localization_manager.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/view.h"

using namespace engine;

namespace {

// The lobby of players without the screw puzzle.
class UILobbyView : public UIView, public IUILobbyView {
 public:
  static constexpr Address<UILobbyView> kAddress{"UILobbyMain/UILobbyMain"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::Lobby; }
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    Show();
  }
  IUILobbyMainView* MainView() const override { return nullptr; }
  IUILobbyNavBarView* NavBarView() const override { return nullptr; }
  void Show() override {
    SceneObject()->SetActive(true);
    level_->SetText(LocalizationManager::Instance().GetLocalizedStringWithFormat(
        "&key.UI_common_level_desc", std::to_string(Currency::Get().MainLevel())));
  }
  void Hide() override { SceneObject()->SetActive(false); }

 private:
  void OnPlay() { NextLevel::Get().Open(); }
  Bound<Button> play_{this, "LevelGroup/Play", &UILobbyView::OnPlay};
  Bound<Label> level_{this, "LevelGroup/Play/Text"};
};
GAME_VIEW(UILobbyView);

}  // namespace
