#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "core/services/mini_games_service.h"
#include "core/services/texts_service.h"
#include "core/utils.h"
#include "economy/energy_model.h"
#include "economy/lives_bank_model.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"
#include "progress/home_param.h"
#include "ui/popup.h"
#include "ui/view_system.h"
#include "ui/widgets/early_tap_filter.h"

using namespace engine;

namespace {

constexpr size_t kMostAtOnce = 5;  // lives that a level takes from the bank
auto& Lives() { return *EnergyModel::Instance(); }

// Opens when the player has no lives left, or taps the counter while some are missing. They can wait, buy lives, or
// take them from their lives bank.
class UiOutLivesController : public UIPopup {
 public:
  static constexpr Address<UiOutLivesController> kAddress{"UILobbyMain/UIOutLives"};

  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    price_->SetText(std::to_string(Price()));
    inMatch_ = Main::Game()->IsInMatch();
    SceneObject()->Find("Purse")->SetActive(inMatch_);  // the lobby has its own coin counter
    const size_t banked = size_t(LivesBankModel::Instance()->Count());
    bank_->node()->SetActive(!inMatch_ || banked > 0);
    if (inMatch_) bankText_->SetText(FilledText("&key.UI_common_notice9", std::min(banked, kMostAtOnce)));
    games_->SetActive(!MiniGames::Get().Icons().empty() &&
                      MiniGames::Get().AssetState() == CommonRes::AssetState::Downloaded);
    Fit();
    auto& bus = EventDispatcher::Instance();
    bus.Listen(this, &UiOutLivesController::OnLives);
    bus.Listen(this, &UiOutLivesController::OnSale);
    ShowCount();
  }
  void OnViewUpdate(float deltaTime) override {
    UIPopup::OnViewUpdate(deltaTime);
    if ((since_ += deltaTime) < 1) return;
    since_ = 0;
    const std::string left = Utils::GetTimeString("%mm:%ss", int32_t(Lives().LeftAutoAddEnergyTime() / 1000));
    if (left != countDown_->Text()) countDown_->SetText(left);
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &UiOutLivesController::OnClose}; }
  void HideBank() {
    bank_->node()->SetActive(false);
    Fit();
  }

 private:
  static int32_t Price() { return GameConfigManager::Instance()->GlobalConfig().EnergyGemPrice; }
  void Fit() {
    constexpr float kAlone = 920, kEach = 152;
    auto& root = RectOf(SceneObject()->Find("Root"));
    const int more = int(bank_->node()->ActiveSelf()) + int(games_->ActiveSelf());
    root.SetSizeDelta({root.SizeDelta().x, kAlone + kEach * float(more)});
  }
  // Lives may be left, or come back while the window is open.
  void ShowCount() {
    const int32_t lives = Lives().EnergyNumber();
    title_->SetKey(lives > 0 ? "&key.UI_lobby_lives" : "&key.UI_POPUP_ENERGY_REFILL_Title");
    number_->SetText(std::to_string(lives));
  }
  void OnLives(const EnergyChangedEvent&) {
    ShowCount();
    if (Lives().IsEnergyFull()) DoViewClose();
  }
  void OnSale(const IAPSuccessEvent&) {
    if (Lives().IsEnergyUnlimited()) DoViewClose();
  }
  Task<> OnRefill() {
    if (earlyTaps_.BlocksUnread()) co_return;  // a double tap on the button that led here must not buy anything
    if (Lives().BuyEnergyWithCoin()) {
      EventDispatcher::Instance().DispatchEvent(EventName::BuyEnergyInOutLives);
      DoViewClose();
      co_return;
    }
    if (Lives().IsEnergyFull()) co_return DoViewClose();  // the lives have come back in the meantime
    refill_->SetInteractable(false);
    IAPController::Instance()->OpenPartPopup(int32_t(Price() - Currency::Get().Amount(ResourceId::Coin)),
                                             ShopPartSource::buylives, "2");
    co_await Seconds(1);
    refill_->SetInteractable(true);
  }
  void OnRefillButton() { OnRefill().Detach(); }
  void OnBank() {
    if (earlyTaps_.Blocks()) return;
    if (inMatch_)
      LivesBankModel::Instance()->TryToUseLivesInMatch();
    else
      EventDispatcher::Instance().DispatchEvent(
          JumpToLobbyNavigationTypeEvent{.type = UILobbyNavigationBarViewUIType::Energy});
    Leave();
  }
  // Opens the mini-games, which cost no lives. A player who is in a level goes home first.
  void OnGames() {
    if (earlyTaps_.Blocks()) return;
    Leave();
    if (Main::Game()->IsInDecoration()) return void(MiniGames::Get().Open());
    auto home = std::make_shared<FsmParamDecoration>(Main::Game()->Fsm().CurrentState()->Type());
    home->OnEnterFinish = [] { MiniGames::Get().Open(); };
    GoHome(std::move(home));
  }
  void Leave() {
    for (auto& view : UIViewSystem::Instance()->OpenViews())
      if (view->Kind().name == "UITMatchLevelPrepareView") UIViewSystem::Instance()->Close(view);
    DoViewClose();
  }
  void OnClose() { DoViewClose(); }

  EarlyTapFilter earlyTaps_;
  bool inMatch_ = false;
  float since_ = 1;
  Bound<Label> title_{this, "Root/TitleText"};
  Bound<Label> number_{this, "Root/MiddleGroup/NumberText"};
  Bound<Label> countDown_{this, "Root/MiddleGroup/TimeText"};
  Bound<Button> refill_{this, "Root/ButtonGroup/RefillButton", &UiOutLivesController::OnRefillButton};
  Bound<Label> price_{this, "Root/ButtonGroup/RefillButton/PriceText"};
  Bound<Button> bank_{this, "Root/ButtonGroup/BankButton", &UiOutLivesController::OnBank};
  Bound<Label> bankText_{this, "Root/ButtonGroup/BankButton/Text"};
  Bound<Node> games_{this, "Root/ButtonGroup/Games"};
  Bound<Button> gamesButton_{this, "Root/ButtonGroup/Games/GamesButton", &UiOutLivesController::OnGames};
  Bound<Button> close_{this, "Root/CloseButton", &UiOutLivesController::OnClose};
};
GAME_VIEW(UiOutLivesController);

// For the screw puzzle. It has no button for the lives bank, which belongs to the other page.
class UIScrewOutLivesPopup : public UiOutLivesController {
 public:
  static constexpr Address<UIScrewOutLivesPopup> kAddress{"UILobbyMain/UIOutLives"};
  void OnViewOpen(ViewParam param) override {
    UiOutLivesController::OnViewOpen(std::move(param));
    HideBank();
  }
};
GAME_VIEW(UIScrewOutLivesPopup);

}  // namespace
