#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/economy.h"
#include "core/game.h"
#include "core/scene/cell_container.h"
#include "core/services/currency_service.h"
#include "core/services/season_pass_service.h"
#include "decoration/catalogue/select_popup.h"
#include "decoration/manager.h"
#include "decoration/tables.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/price.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "liveops/passes/season_pass/pass_view.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/item_view.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/early_tap_filter.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

using Source = SeasonPassService::Source;

struct PassShopParam : UIViewParam {
  PassShopParam(Source from = Source::LobbyPopup, LobbyTurn turn = {}) : UIViewParam(std::move(turn)), from(from) {}
  Source from;
};
const char* SourceWord(Source from) {
  switch (from) {
    case Source::TimeOut:
    case Source::BarFull:
      return "revive";
    case Source::Theme:
      return "decoration";
    case Source::Lives:
      return "team";
    case Source::Shop:
      return "shop";
    default:
      return "bp_page";
  }
}
// Returns the badge of the paid track, or 0 if it has none.
int32_t BadgeOf(const GoldenPassActivityModel& pass) {
  for (auto& item : pass.AllPaid())
    if (auto row = GameConfigManager::Instance()->GetItem(item.id);
        row && CommonUtils::GetItemType(*row) == ItemType::Badge)
      return item.id;
  return 0;
}
// Returns null if the paid track has no theme, or if the player already owns it, because then it comes as coins.
const char* HomeIcon(const GoldenPassActivityModel& pass) {
  const bool has = std::ranges::any_of(pass.Ladder().rows, [](auto* row) { return !row->ThemeIconName.empty(); });
  if (!has || DecoManager::Instance()->OwnsTheme(pass.Theme())) return nullptr;
  for (auto& row : DecorationConfigManager::Instance().ActivityAreaStageConfigList())
    if (row.themeid == pass.Theme()) return row.stageIcon.c_str();
  return nullptr;
}

// Shows the badge of the paid track on the player's avatar.
class GoldenPassBadgePreviewPopup : public PassPopup {
 public:
  static constexpr const char *kRole = "BadgePreviewPopup", *kFile = "UIGoldenPassPreview";
  void OnViewOpen(ViewParam param) override {
    PassPopup::OnViewOpen(std::move(param));
    auto& looks = *AvatarModel::Instance();
    const auto avatar = looks.UsingAvatar();
    const auto frame = looks.UsingFrame();
    CommonUtils::UpdateAvatarShow(head_, avatar ? avatar->Item_id : 0, frame ? frame->Item_id : 0, BadgeOf(Pass()));
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &GoldenPassBadgePreviewPopup::OnClose}; }

 private:
  bool StaysForClaims() override { return false; }
  Bound<Node> head_{this, "Root/Head"};
};

// Sells the paid track of the season. Most seasons also have a higher tier, with a golden name and extra points.
class GoldenPassBuyPopup : public PassPopup {
 public:
  static constexpr const char *kRole = "BuyPopup", *kFile = "UIGoldenPassBuy";

  void OnViewOpen(ViewParam param) override {
    PassPopup::OnViewOpen(param);
    NameSeason(*this);
    if (auto own = std::dynamic_pointer_cast<PassShopParam>(param)) from_ = own->from;
    auto& pass = Pass();
    ShowPrice(price_, pass.Base().ShopId);
    golden_->node()->SetActive(Copy().higherTier);
    goldenWords_->SetActive(Copy().higherTier);
    if (Copy().higherTier) {
      ShowPrice(goldenPrice_, pass.Base().ShopId2);
      const bool full = pass.HasTables() && pass.Record()->collectPoint >= pass.Ladder().Last().Point;
      points_->SetText(full ? Format("+{0}", pass.Base().AddPoint) : Format("+LV{0}", pass.GoldenLevels()));
    }
    tag_->SetActive(from_ == Source::TimeOut || from_ == Source::BarFull);
    if (tag_->ActiveSelf())
      tag_->Find<Image>("Icon")->SetSprite(from_ == Source::TimeOut ? "UIIconAllAtlas/clock" : "UIIconAllAtlas/broom");
    ShowContents();
    const int32_t reached = pass.HasTables() ? pass.Ladder().LevelAt(pass.Record()->collectPoint) : 0;
    const bool all = reached > 0 && reached >= pass.Ladder().Last().Level;
    reached > 0 && !all ? desc_->SetText(FilledText("&key.UI_bp_contents", reached))
                        : desc_->SetKey(all ? "&key.UI_bp_PaidReward2" : "&key.UI_bp_PaidReward1");
    const char* look = HomeIcon(pass);
    home_->node()->SetActive(look != nullptr);
    if (look) home_->node()->Find<Image>("Icon")->SetSprite(Format("UIIconAllAtlas/{0}", look));
    home_->node()->Find("Help")->SetActive(ShowsHome());
    auto badge = GameConfigManager::Instance()->GetItem(BadgeOf(pass));
    badge_->node()->SetActive(bool(badge));
    if (badge) badge_->node()->Find<Image>("Icon")->SetSprite(badge->Atlas + "/" + badge->Icon);
    EventDispatcher::Instance().Listen(this, &GoldenPassBuyPopup::OnSale);
    BiUtil::SendGameEvent(BiUtil::GameEventBpPopGoldpass, Level());
  }
  void OnViewUpdate(float delta) override {
    PassPopup::OnViewUpdate(delta);
    // Prevents the player from paying for what they already have, or for what is over.
    const bool open = Pass().IsOpen();
    buy_->interactable = open && !Pass().IsBought();
    golden_->interactable = open && !Pass().IsGolden();
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &GoldenPassBuyPopup::OnClose}; }

 private:
  bool StaysForClaims() override { return false; }
  int32_t Level() const { return Pass().HasTables() ? Pass().Ladder().Reported(Pass().Record()->collectPoint) : 0; }
  // Shows the sum of all gifts on the paid track, except for badges and items that last for a time.
  void ShowContents() {
    int32_t coins = 0;
    for (auto& item : Pass().AllPaid()) {
      auto row = GameConfigManager::Instance()->GetItem(item.id);
      if (item.id == kCoinItem) coins = item.cnt;
      if (item.id == kCoinItem || !row || row->Infinity || CommonUtils::GetItemType(*row) == ItemType::Badge) continue;
      auto cell = engine::Copy(item_);
      cell->SetActive(true);
      AddChildView<UIItemView>(cell, std::make_shared<ItemViewParam>(item));
    }
    coins_->SetText(Format("x{0:N0}", coins));
  }

  void OnBuy() { Buy(Pass().Base().ShopId, ""); }
  void OnGolden() { Buy(Pass().Base().ShopId2, "2"); }
  void Buy(int32_t shopId, const char* tier) {
    if (earlyTaps_.BlocksUnread()) return;
    BiUtil::SendGameEvent(BiUtil::GameEventBpGoldpassPurchase, Level(), tier);
    IAPController::Instance()->Purchase({.shopId = shopId, .asker = this});
  }
  // The purchase has already been booked.
  void OnSale(const IAPSuccessEvent& sale) {
    // A purchase that no window asked for is shown in a new window, so this one closes.
    const bool came = !sale.asker && sale.road != SaleRoad::Video;
    if (came && (sale.shop->Id == Pass().Base().ShopId || sale.shop->Id == Pass().Base().ShopId2)) return DoViewClose();
    if (sale.asker != this) return;
    if (!sale.gains->unlocked) return DoViewClose();  // it unlocked nothing, for example because the season was over
    BiUtil::SendGameEvent(BiUtil::GameEventBpShopSuceed, IAPController::Instance()->GetPrice(sale.shop->Id),
                          SourceWord(from_));
    if (from_ == Source::LobbyPopup) OpenPassBought(Copy(), std::move(turn_));  // the lobby waits for this window
    DoViewClose();
  }
  // Returns true if OnHome can lead the player to where the theme can be seen.
  bool ShowsHome() const {
    return from_ != Source::Theme && Main::Game() && Main::Game()->IsInDecoration() && CommonUtils::ShowsTown();
  }
  void OnHome() {
    if (!ShowsHome()) return;
    auto views = UIViewSystem::Instance();
    auto param = std::make_shared<DecorationSelectPopupParam>();
    const bool main = CloseMain();
    param->source = main ? DecorationSelectPopupOpenSource::GoldenPass : DecorationSelectPopupOpenSource::GoldenPass2;
    param->defaultThemeId = Pass().Theme();
    param->turn = std::move(turn_);
    DoViewClose();
    views->Close<ShopWholePopup>();
    for (auto& view : views->OpenViews())  // the window that offered the pass
      if (view->Kind().name == "TeamMainPopup" || view->Kind().name == "LivesBankPopup") views->Close(view);
    DecorationSelectPopup::Show(param);
  }
  bool CloseMain() const;
  void OnBadge() { UIViewSystem::Instance()->Open(CopyView<GoldenPassBadgePreviewPopup>(Copy())); }

  Source from_ = Source::LobbyPopup;
  EarlyTapFilter earlyTaps_;
  Bound<Button> buy_{this, "Root/Buttons/BuyButton", &GoldenPassBuyPopup::OnBuy};
  Bound<Label> price_{this, "Root/Buttons/BuyButton/Text"};
  Bound<Button> golden_{this, "Root/Buttons/GoldenButton", &GoldenPassBuyPopup::OnGolden};
  Bound<Label> goldenPrice_{this, "Root/Buttons/GoldenButton/Text"};
  Bound<Node> goldenWords_{this, "Root/Tiers/Golden"};
  Bound<Label> points_{this, "Root/Buttons/GoldenButton/Levels/Text"};
  Bound<Node> tag_{this, "Root/Tag"};
  Bound<Label> desc_{this, "Root/Desc"};
  Bound<Node> item_{this, "Root/Items/Item"};
  Bound<Label> coins_{this, "Root/Shown/Coins/Text"};
  Bound<Button> home_{this, "Root/Shown/Home", &GoldenPassBuyPopup::OnHome};
  Bound<Button> badge_{this, "Root/Shown/Badge", &GoldenPassBuyPopup::OnBadge};
};

// Shows what a purchase has brought besides the paid track.
class GoldenPassBuyRewardPopup : public PassPopup {
 public:
  static constexpr const char *kRole = "BuyRewardPopup", *kFile = "UIGoldenPassBuyReward";
  void OnViewOpen(ViewParam param) override {
    PassPopup::OnViewOpen(std::move(param));
    auto& base = Pass().Base();
    lives_->SetText(std::to_string(base.EnergyMax));
    name_->SetActive(Pass().IsGolden());
    auto& looks = Pass().BoughtLooks();
    look_->SetActive(!looks.empty());
    if (!looks.empty()) AddChildView<UIItemView>(look_, std::make_shared<ItemViewParam>(looks[0]));
  }
  void OnViewDestroy() override {
    PassPopup::OnViewDestroy();
    EventDispatcher::Instance().DispatchEventImmediately(EventName::BuyGoldenPassRewardUIClose);
  }

 protected:
  Callback<void()> EmptyCloseAction() override { return {this, &GoldenPassBuyRewardPopup::OnClose}; }

 private:
  Bound<Button> continue_{this, "Root/ContinueButton", &GoldenPassBuyRewardPopup::OnClose};
  Bound<Label> lives_{this, "Root/Gifts/Lives/Text"};
  Bound<Node> name_{this, "Root/Gifts/GoldName"};
  Bound<Node> look_{this, "Root/Gifts/Look"};
};

struct PassLevelParam : UIViewParam {
  int32_t level = 1;
};
// Asks for confirmation before a level is bought with coins.
class GoldenPassBuyNodeSurePopup : public PassPopup {
 public:
  static constexpr const char *kRole = "BuyNodeSurePopup", *kFile = "UIGoldenPassBuyNodeSure";
  void OnViewOpen(ViewParam param) override {
    PassPopup::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<PassLevelParam>(param)) level_ = own->level;
    auto& rows = Pass().Ladder().rows;
    const std::string price = size_t(level_) < rows.size() ? std::to_string(rows[size_t(level_)]->BuyLevelCoin) : "";
    price_->SetText(price);
    text_->SetText(FilledText(PassText(Copy(), "exp", "&key.UI_bp_exp"), price));
  }

 private:
  bool StaysForClaims() override { return false; }
  void OnBuy() {
    if (earlyTaps_.BlocksUnread()) return;
    Pass().BuyLevel(level_);
    DoViewClose();
  }
  int32_t level_ = 1;
  EarlyTapFilter earlyTaps_;
  Bound<Button> quit_{this, "Root/Buttons/QuitButton", &GoldenPassBuyNodeSurePopup::OnClose};
  Bound<Button> stay_{this, "Root/Buttons/StayButton", &GoldenPassBuyNodeSurePopup::OnBuy};
  Bound<Label> price_{this, "Root/Buttons/StayButton/Price/Text"};
  Bound<Label> text_{this, "Root/Text"};
};

bool GoldenPassBuyPopup::CloseMain() const {
  for (auto& view : UIViewSystem::Instance()->OpenViews())
    if (view->Kind().name == Copy().Named("GoldenPass", "MainPopup"))
      return UIViewSystem::Instance()->Close(view), true;
  return false;
}

const bool registered = RegisterCopyViews<GoldenPassBuyPopup>(kPassCopies) &&
                        RegisterCopyViews<GoldenPassBuyRewardPopup>(kPassCopies) &&
                        RegisterCopyViews<GoldenPassBuyNodeSurePopup>(kPassCopies) &&
                        RegisterCopyViews<GoldenPassBadgePreviewPopup>(kPassCopies);

}  // namespace

bool OpenPassShop(const PassCopy& copy, int32_t from, LobbyTurn turn) {
  return bool(UIViewSystem::Instance()->Open(CopyView<GoldenPassBuyPopup>(copy),
                                             std::make_shared<PassShopParam>(Source(from), std::move(turn))));
}
bool OpenPassBought(const PassCopy& copy, LobbyTurn turn) {
  return bool(UIViewSystem::Instance()->Open(CopyView<GoldenPassBuyRewardPopup>(copy),
                                             std::make_shared<UIViewParam>(std::move(turn))));
}
// Offers coins if the player can't afford the level.
void OpenPassLevelShop(const PassCopy& copy, int32_t level) {
  const int32_t price = PassOf(copy).Ladder().rows.at(size_t(level))->BuyLevelCoin;
  if (const int64_t missing = price - Currency::Get().Amount(ResourceId::Coin); missing > 0) {
    FlySystem::Instance().ShowTip(
        LocalizationManager::Instance().GetLocalizedString(PassText(copy, "lackcoin", "UI_HOME_LACKCOINS_Title")));
    return IAPController::Instance()->OpenPartPopup(int32_t(missing), ShopPartSource::goldpassbuynode);
  }
  auto param = std::make_shared<PassLevelParam>();
  param->level = level;
  UIViewSystem::Instance()->Open(CopyView<GoldenPassBuyNodeSurePopup>(copy), param);
}
