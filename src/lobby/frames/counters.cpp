#include <algorithm>
#include <cmath>

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/decoration.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/services/analytics_service.h"
#include "core/time/time_text.h"
#include "core/utils.h"
#include "economy/currency_model.h"
#include "economy/energy_model.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/underway.h"
#include "storage/global.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_targets.h"
#include "ui/lobby_view.h"
#include "ui/notices/star_popups.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// Shows how much the player has of a resource. Earned items fly to the latest visible counter of their kind.
class ResBar : public Component {
 public:
  void OnCreated() override {
    all_.push_back(this);
    if (auto button = node()->Get<Button>()) button->Clicked.Add({this, &ResBar::OnTap});
    EventDispatcher::Instance().Listen(this, &ResBar::OnLanded);
  }
  void OnDestroyed() override { std::erase(all_, this); }

  template <class T>
  static Ref<Node> GetTopView() {
    for (size_t i = all_.size(); i-- > 0;)
      if (auto* bar = dynamic_cast<T*>(all_[i]); bar && bar->node()->Active()) return bar->node()->FindDeep("Icon");
    return nullptr;
  }

 protected:
  virtual void OnTap() = 0;
  virtual bool Counts(ItemType type) const = 0;
  void Write(const char* label, std::string_view text) {
    if (auto found = node()->FindDeep(label))
      if (auto shown = found->Get<Label>(); shown && shown->Text() != text) shown->SetText(text);
  }
  void Show(const char* part, bool shown) {
    if (auto found = node()->FindDeep(part); found && found->ActiveSelf() != shown) found->SetActive(shown);
  }

 private:
  void OnLanded(const CurrencyFlyAniEnd& landed) {
    auto icon = node()->FindDeep("Icon");
    if (!icon || !Counts(landed.itemType)) return;
    KillTweens(icon);
    icon->SetScale(1.15f);
    ScaleTo(icon, 1, 0.12f);
  }
  static inline std::vector<ResBar*> all_;
};

// Shows an amount. When the amount changes, the number counts up or down to it.
class AmountBar : public ResBar {
 public:
  explicit AmountBar(ResourceId resource, ItemType item) : resource_(resource), item_(item) {}
  void OnEnabled() override {
    if (CurrencyModel::Instance()) ShowNow();  // null in the preview of the template
  }
  void OnFrame(float) override {
    if (CurrencyModel::Instance()) CountOn();
  }
  void OnDisabled() override { run_.Kill(); }

 protected:
  bool Counts(ItemType type) const override { return type == item_; }
  ResourceId resource_;
  void ShowNow() {
    run_.Kill();
    ShowNumber(target_ = int32_t(ShownAmount(resource_)));
  }
  void CountOn() {
    const auto target = int32_t(ShownAmount(resource_));
    if (std::exchange(target_, target) == target) return;
    run_.Kill();
    const int64_t from = number_, way = int64_t(target) - from;
    run_ = Count(0, 1, 1, {this, [this, from, way](float part) {
                             ShowNumber(int32_t(from + int64_t(double(part) * double(way))));
                           }});
    run_.OnComplete({this, [this, target] { ShowNumber(target); }});
  }
  void ShowNumber(int32_t number) {
    number_ = number;
    Write("CountText", Format("{0:N0}", number));
  }

 private:
  const ItemType item_;
  int32_t number_ = 0, target_ = 0;
  Tween run_;
};

class CoinNum : public AmountBar {
 public:
  CoinNum() : AmountBar(ResourceId::Coin, ItemType::Coin) {}

 private:
  void OnTap() override {
    if (UIViewSystem::Instance()->HasPopup()) return;  // the counter in a window only shows the amount
    EventDispatcher::Instance().DispatchEvent(
        JumpToLobbyNavigationTypeEvent{.type = UILobbyNavigationBarViewUIType::Shop});
  }
};
GAME_COMPONENT(CoinNum);

// For windows of the screw puzzle, which stay open below the shop.
class ScrewCoinNum : public CoinNum {
  void OnTap() override { OpenSmallShop(ShopPartSource::ScrewGame); }
};
GAME_COMPONENT(ScrewCoinNum);

class MakeUpCoinNumber : public CoinNum {
  void OnTap() override { OpenSmallShop(ShopPartSource::makeUp); }
};
GAME_COMPONENT(MakeUpCoinNumber);

// For stories: won coins fly here, but a tap doesn't open the shop.
class ChapterCoinNumber : public CoinNum {
  void OnTap() override {}
};
GAME_COMPONENT(ChapterCoinNumber);

class BeginnerRebateCoinNum : public CoinNum {
  void OnTap() override { OpenSmallShop(ShopPartSource::beginnerRebate); }
};
GAME_COMPONENT(BeginnerRebateCoinNum);

// Mini-game coins. Only players of both main games earn them.
class MiniGameCoinNum : public AmountBar {
 public:
  MiniGameCoinNum() : AmountBar(ResourceId::MiniGameCoin, ItemType::MiniGameCoin) {}

 private:
  void OnTap() override {}
};
GAME_COMPONENT(MiniGameCoinNum);

class StarsNum : public AmountBar {
 public:
  StarsNum() : AmountBar(ResourceId::Key, ItemType::Star) {}

 private:
  void OnTap() override {
    if (CommonUtils::ShowsTown()) UIViewSystem::Instance()->Open<StarHelp>();
  }
};
GAME_COMPONENT(StarsNum);

// The currency of an island's season. The counter is the child "Bar", which is hidden while no island is shown.
class IslandCoinBar : public AmountBar {
 public:
  IslandCoinBar() : AmountBar(ResourceId::Decoration, ItemType::IslandDecToken) {}
  void OnCreated() override {
    AmountBar::OnCreated();
    EventDispatcher::Instance().Listen(this, &IslandCoinBar::OnShow);
  }
  static Ref<Node> Place() {  // null while the bar is hidden
    auto icon = GetTopView<IslandCoinBar>();
    return icon && icon->Active() ? icon : nullptr;
  }

 private:
  static constexpr int32_t kSecondIsland = 112;
  void OnShow(const IslandCoinShowEvent& event) {
    resource_ = event.areaID == kSecondIsland ? ResourceId::Decoration2 : ResourceId::Decoration;
    Show("Bar", event.isShow);
    if (!event.isShow) return;
    ShowNow();
    if (auto row = GameConfigManager::Instance()->GetItemByResourceId(resource_))
      if (auto sprite = GetSpriteVariant(row->Atlas, row->Icon))
        node()->FindDeep("Icon")->Get<Image>()->SetSprite(sprite);
  }
  void OnTap() override {}
};
GAME_COMPONENT(IslandCoinBar);

void OpenScrewShopForLives() {
  auto shop = std::make_shared<ShopBaseViewParam>();
  shop->atPacks = true;
  UIViewSystem::Instance()->Open<ScrewShopMainPopup>(shop);
}

// Shows the number of lives and the time until the next one, or how long lives are unlimited.
class LifeNumber : public ResBar {
 public:
  void OnEnabled() override {
    since_ = 1;
    OnFrame(0);  // the lobby's first frame stays on the screen for a while, so it must be right
  }
  void OnFrame(float delta) override {
    if (!EnergyModel::Instance()) return;
    auto& lives = *EnergyModel::Instance();
    const int64_t count = ShownAmount(ResourceId::Energy), free = lives.EnergyUnlimitedLeftShowTime();
    const std::pair now(count, free > 0);
    if ((since_ += delta) < 1 && now == shown_) return;
    since_ = 0;
    shown_ = now;
    const bool waits = free <= 0 && !lives.IsEnergyFull();
    ShowCount(count, free > 0);
    Show("CountText", free <= 0);
    Show("Infinite", free > 0);
    Show("BuyImage", waits);
    Write("TimeText", free > 0 ? FreeTime(free)
                      : waits  ? Utils::GetTimeString("%mm:%ss", int32_t(lives.LeftAutoAddEnergyTime() / 1000))
                               : CommonUtils::LocalEnergyFullStrStr());
  }

 protected:
  virtual void ShowCount(int64_t count, bool /*hidden*/) { Write("CountText", std::to_string(count)); }
  virtual std::string FreeTime(int64_t ms) const { return CommonUtils::GetUnlimiteLeftTimeString(ms); }

 private:
  // Players of both games have no tab for the lives bank. On the triple-match page, a tap here opens it, even if no
  // lives are missing.
  void OnTap() override {
    const bool mix = CommonUtils::IsMixGamePlayer(), screws = mix && ScrewLobbyPage() == MixGamePlayType::ScrewGame;
    auto& lives = *EnergyModel::Instance();
    if ((!mix || screws) && (lives.IsEnergyFull() || lives.IsEnergyUnlimited())) return;
    if (!mix) return void(UIViewSystem::Instance()->Open("UiOutLivesController"));
    if (screws) return OpenScrewShopForLives();
    EventDispatcher::Instance().DispatchEvent(
        JumpToLobbyNavigationTypeEvent{.type = UILobbyNavigationBarViewUIType::Energy});
    Analytics::Get().SendGameEvent(BiUtil::GameEventType::GameEventLivesbankClick,
                                   {std::to_string(GetStorage<StorageGlobal>().livesBankHelpData.Count())});
  }
  bool Counts(ItemType type) const override { return type == ItemType::Energy || type == ItemType::EnergyInfinity; }
  float since_ = 1;
  std::pair<int64_t, bool> shown_;  // number of lives, and whether they are unlimited
};
GAME_COMPONENT(LifeNumber);

// The windows of the screw puzzle have room for an exact time, and count new lives one by one.
class ScrewLifeNumber : public LifeNumber {
  void OnDisabled() override {
    run_.Kill();
    target_ = -1;
  }
  void OnTap() override { OpenScrewShopForLives(); }
  std::string FreeTime(int64_t ms) const override { return CommonUtils::FormatPropItemTime(ms); }
  void ShowCount(int64_t count, bool hidden) override {
    const int64_t before = std::exchange(target_, count);
    if (before == count) return;
    run_.Kill();
    if (before < 0 || hidden) return LifeNumber::ShowCount(count, hidden);
    run_ = Count(float(before), float(count), 1,
                 {this, [this](float now) { LifeNumber::ShowCount(std::lround(now), false); }});
  }
  int64_t target_ = -1;  // -1: nothing is shown yet
  Tween run_;
};
GAME_COMPONENT(ScrewLifeNumber);

const bool targets = RegisterFlyTarget({&ResBar::GetTopView<CoinNum>, ItemType::Coin}) &&
                     RegisterFlyTarget({&ResBar::GetTopView<StarsNum>, ItemType::Star}) &&
                     RegisterFlyTarget({&IslandCoinBar::Place, ItemType::IslandDecToken}) &&
                     RegisterFlyTarget({&ResBar::GetTopView<LifeNumber>, ItemType::Energy}) &&
                     RegisterFlyTarget({&ResBar::GetTopView<LifeNumber>, ItemType::EnergyInfinity});

}  // namespace
