#include "core/scene/cell_container.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "ui/view_system.h"
#include "ui/widgets/early_tap_filter.h"

using namespace engine;

namespace {

// Asks the player which of the games to begin with.
class LittleGameSelectView : public UIPopup {
 public:
  static constexpr Address<LittleGameSelectView> kAddress{"UILittleGame/UILittleGameSelect"};

  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    auto& guides = *GuideSubSystem::Instance();
    games_ = {item_.get()};
    games_.UpdateWith(LittleGameManager::Instance()->GetOpenedGameModels(true),
                      [&](auto& model, Node& cell, int32_t index) {
                        cell.Find<Image>("Icon")->SetSprite(model->IconName(1));
                        cell.Find<Label>("Text")->SetKey(std::string("&key.") + model->game.name);
                        cell.Get<Button>()->Clicked.Add({this, [this, model] { OnClickItem(model); }});
                        guides.RegisterTarget(GuideTargetType::LittleGameSelect, &cell, std::to_string(index));
                      });
    guides.RegisterTarget(GuideTargetType::LittleGameSelect, item_->Parent());
    guides.Trigger(GuideTrigger::SelectLittleGame);
  }

 private:
  void OnClickItem(Ref<MiniGameModel> model) {
    if (std::exchange(chosen_, true)) return;
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::LittleGameSelect);
    DoViewClose();
    model->Start().Detach();
  }
  // The close button lies over the lobby's button that opens this window. So the second tap of a double tap must not
  // close it, unless the lobby has opened the window by itself.
  void OnClickClose() {
    if (turn_ || !earlyTaps_.Blocks()) DoViewClose();
  }
  bool chosen_ = false;
  EarlyTapFilter earlyTaps_;
  CellContainerWrapper<> games_;
  Bound<Node> item_{this, "LitGItem"};
  Bound<Button> close_{this, "CloseButton", &LittleGameSelectView::OnClickClose};
};
GAME_VIEW(LittleGameSelectView);

}  // namespace

bool OpenChoice(LobbyTurn turn) { return OpenInTurn<LittleGameSelectView>(std::move(turn)); }
