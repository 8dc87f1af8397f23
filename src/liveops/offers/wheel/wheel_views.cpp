#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/app.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/texts_service.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/wheel/wheel.h"
#include "lobby/lobby_entries.h"
#include "ui/fly/fly_system.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/looks.h"

using namespace engine;

namespace {

auto& Wheel() { return *KittenWheelController::Instance(); }
constexpr size_t kSectors = KittenWheelController::kSectors;

void OpenShop(const char* from) {
  auto& row = Wheel().Row();
  BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatShop, row.Id, from, Wheel().Needed(),
                        Wheel().Prize(row, kSectors - 1));
  UIViewSystem::Instance()->Open<ShopWholePopup>();
}

// Tells the player that no turn is left and that a purchase brings the next one.
class KittenWheelDeficiencyPopup : public EventPopup {
 public:
  static constexpr Address<KittenWheelDeficiencyPopup> kAddress{"Activities/KittenWheel/UIKittenWheelDeficiency"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    need_->SetText(Wheel().NeededText());
  }

 private:
  LiveEvent& Event() override { return Wheel(); }
  void OnShop() {
    OpenShop("no_chance");
    DoViewClose();
  }
  Bound<Label> need_{this, "Root/NeedText"};
  Bound<Button> shop_{this, "Root/ShopButton", &KittenWheelDeficiencyPopup::OnShop};
};

struct KittenWheelRewardViewParams : UIViewParam {
  int32_t cost = 300, coins = 600;
  Underway prize;
  Callback<void()> closed;
  void OnNotOpened(const ViewKind&, const ViewParam&) override { closed(); }
};
// Counts from the coins that the turn cost up to the prize.
class KittenWheelRewardView : public UIPopup {
 public:
  static constexpr Address<KittenWheelRewardView> kAddress{"Activities/KittenWheel/UIKittenWheelReward"};
  static ViewParam Sample() { return std::make_shared<KittenWheelRewardViewParams>(); }
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    param_ = std::static_pointer_cast<KittenWheelRewardViewParams>(param);
    number_->SetText(Format("{0:N0}", param_->cost));
    Count(float(param_->cost), float(param_->coins), 0.5f,
          {this, [this](float now) { number_->SetText(Format("{0:N0}", int32_t(now))); }})
        .SetTarget(number_->node())
        .SetDelay(0.6f)
        .SetEase(Ease::OutQuart);
  }
  Task<> OnViewClose() override {
    param_->closed();
    return UIPopup::OnViewClose();
  }

 private:
  void OnContinue() {
    if (std::exchange(left_, true)) return;
    FlySystem::Instance().FlyItem(kCoinItem, param_->coins, Ref<Node>(icon_));
    param_->prize = {};  // from now on, the flight holds back the counter
    DoViewClose();
  }
  std::shared_ptr<KittenWheelRewardViewParams> param_;
  bool left_ = false;
  Bound<Label> number_{this, "Root/NumberText"};
  Bound<Node> icon_{this, "Root/Icon"};
  Bound<Button> continue_{this, "Root/ContinueButton", &KittenWheelRewardView::OnContinue};
};

class KittenWheelMainPopup : public EventPopup {
 public:
  static constexpr Address<KittenWheelMainPopup> kAddress{"Activities/KittenWheel/UIKittenWheelMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    ShowWheel();
    ShowNews().Detach();
    EventDispatcher::Instance().AddEventListener(EventName::POPUP_CLOSE, this, &KittenWheelMainPopup::OnPopupClose);
  }

 private:
  LiveEvent& Event() override { return Wheel(); }
  // Stays open after the end while the player has turns left or looks at a prize.
  bool IsUsefulAt(uint64_t now) override {
    return busy_ || Wheel().CanPlay() || UIViewSystem::Instance()->Get<KittenWheelRewardView>() ||
           EventPopup::IsUsefulAt(now);
  }
  void Refresh() override { way_->SetActive(Wheel().LeftMs() > 0); }  // payments don't count after the end
  void ShowWheel() {
    auto& row = Wheel().Row();
    for (size_t i = 0; i < std::min(kSectors, row.Multiples.size()); ++i)
      wheel_->Find<Label>(Format("Item{0}/Text", i + 1))->SetText("X" + Format("{0}", float(row.Multiples[i]) / 100));
    cost_->SetText(Format("{0:N0}", row.CostCoin));
    ShowTurns();
  }
  void ShowTurns() {
    const int32_t turns = Wheel().ShownTurns();
    turns_->SetText(std::to_string(turns));
    GreyOutUnless(*face_->node()->Parent(), turns > 0);
    part_->SetText(Wheel().PartText());
    need_->SetText(Wheel().NeededText());
  }
  // Shows the progress from a purchase once the shop above this window has closed.
  void OnPopupClose() {
    if (!busy_ && Wheel().HasNews()) ShowNews().Detach();
  }
  Task<> ShowNews() {
    busy_ = true;
    Guard over([this] { busy_ = false; });
    bar_->SetValue(Wheel().Part());
    while (Wheel().HasNews()) {
      const auto step = Wheel().TakeNews();
      part_->SetText("");
      co_await Count(step.from, step.to, 0.5f, {this, [this](float part) { bar_->SetValue(part); }});
      if (step.to < 1) continue;
      PlayUISound("activity_luckycat_fly");
      ShowTurns();
      co_await ScaleTo(turns_->node(), 1.5f, 0.15f);
      co_await ScaleTo(turns_->node(), 1, 0.15f);
    }
    bar_->SetValue(Wheel().Part());
    ShowTurns();
  }
  void OnPlay() {
    if (busy_) return;
    auto& row = Wheel().Row();
    const char* refused = nullptr;
    if (!Wheel().CanPlay()) {
      UIViewSystem::Instance()->Open<KittenWheelDeficiencyPopup>();
      refused = "no_chance";
    } else if (!Currency::Get().CanAfford(ResourceId::Coin, row.CostCoin)) {
      FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_luckyCat_noCoin"));
      refused = "no_coin";
    }
    if (refused)
      BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatSpinClick, row.Id, row.CostCoin, Wheel().Prize(row, kSectors - 1),
                            refused);
    else if (auto turn = Wheel().Play(); turn.sector >= 0)
      Turn(turn).Detach();
  }
  // The coins have been granted: a player who leaves during the turn only misses the animation.
  Task<> Turn(KittenWheelController::Turn turn) {
    busy_ = true;
    Guard over([this] { busy_ = false; });
    ShowTurns();
    PlayUISound("activity_luckycat_Rotation");
    constexpr float kSeconds = 3.2f, kSector = 60;
    constexpr int32_t kRounds = 6;
    const float at = kSector * float(turn.sector) + float(Chance().Range(-25, 25));
    const float from = wheel_->Angles().z;
    const float way = std::fmod(at - from, 360.f) - 360 * float(kRounds);
    co_await Count(0, 1, kSeconds,
                   {this, [this, from, way](float part) { wheel_->SetAngles({0, 0, from + way * part}); }})
        .SetEase(Ease::InOutCubic);
    Ref<Node> prize = wheel_->Find(Format("Item{0}/Text", turn.sector + 1));
    co_await ScaleTo(prize, 1.4f, 0.25f).SetEase(Ease::OutBack);
    co_await ScaleTo(prize, 1, 0.2f);
    auto param = std::make_shared<KittenWheelRewardViewParams>();
    param->cost = turn.row.CostCoin;
    param->coins = turn.coins;
    param->prize = turn.prize;
    param->closed = {this, &KittenWheelMainPopup::OnTurned};
    UIViewSystem::Instance()->Open<KittenWheelRewardView>(param);
  }
  Task<> OnViewClose() override {
    if (busy_) TellTurned();  // the player leaves before the wheel has stopped
    co_await EventPopup::OnViewClose();
  }
  void OnTurned() {
    ShowWheel();
    TellTurned();
  }
  static void TellTurned() { EventDispatcher::Instance().DispatchEvent(EventName::KittenWheelRefresh); }
  void OnShop() {
    if (!busy_) OpenShop("main_page");
  }
  bool busy_ = false;
  Bound<Node> wheel_{this, "Root/Wheel"};
  Bound<Node> way_{this, "Root/Well/Way"};
  Bound<Slider> bar_{this, "Root/Well/Way/Bar"};
  Bound<Label> part_{this, "Root/Well/Way/Bar/Text"};
  Bound<Label> need_{this, "Root/Well/Way/NeedText"};
  Bound<Label> turns_{this, "Root/PlayButton/Turns/Text"};
  Bound<Label> cost_{this, "Root/PlayButton/Price/Text"};
  Bound<Image> face_{this, "Root/PlayButton/Face"};
  Bound<Button> play_{this, "Root/PlayButton", &KittenWheelMainPopup::OnPlay};
  Bound<Button> shop_{this, "Root/Well/ShopButton", &KittenWheelMainPopup::OnShop};
  Bound<Button> close_{this, "Root/CloseButton", &KittenWheelMainPopup::OnClose};
};

class KittenWheelGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    RefreshOn(EventName::KittenWheelRefresh);
    RefreshOn(EventName::KittenWheelRefreshAmount);
    EventEntry::OnViewOpen(std::move(param));
  }

 private:
  LiveEvent& Event() override { return Wheel(); }
  std::string Icon() const override { return "wheel"; }
  bool Shown() override { return Wheel().IsOpen(); }
  LobbyFace Face() override { return WithTime({.claim = Wheel().CanPlay(), .part = Wheel().Part()}); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventLuckyCatPage, Wheel().Played() + 1, "click", Wheel().Needed(),
                          Wheel().Row().CostCoin);
    Wheel().Open();
  }
};

GAME_VIEW(KittenWheelDeficiencyPopup);
GAME_VIEW(KittenWheelRewardView);
GAME_VIEW(KittenWheelMainPopup);
const bool joined = RegisterLobbyEntry({"ButtonKittenWheel", &kViewKind<KittenWheelGateView>}) &&
                    JoinLobby({.name = "KittenWheel",
                               .sells = [](LobbyTurn turn) { return Wheel().TryPop(true, std::move(turn)); },
                               .back = [](LobbyTurn turn) { return Wheel().TryPop(false, std::move(turn)); }});

}  // namespace

bool KittenWheelController::IsShown() { return bool(UIViewSystem::Instance()->Get<KittenWheelMainPopup>()); }
bool KittenWheelController::Open(LobbyTurn turn) { return OpenInTurn<KittenWheelMainPopup>(std::move(turn)); }
