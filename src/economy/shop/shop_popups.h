#pragma once
#include <optional>
#include <vector>
#include "core/enums/shop.h"
#include "core/events/economy.h"
#include "economy/purchase/iap_controller.h"
#include "economy/shop/shop_book.h"
#include "engine/object/guard.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/popup.h"

struct ShopBaseViewParam : UIViewParam {
  bool onlyPopUp = false;                // the small shop: fewer offers
  int32_t needCoins = 0;                 // number of coins that the player lacks
  std::optional<ShopPartSource> source;  // what the player lacked coins for; nullopt: just browsing
  bool atPacks = false;                  // scrolls the whole shop to its packs, for a player who came for lives
  PurchasePlacement placement;
};
struct ShopPartPopupParam : UIViewParam {
  int32_t needCoins = 0;
  ShopPartSource source{};
  engine::Callback<void(int32_t shopId)> onPurchase;  // called for each purchase while the popup is open
  PurchasePlacement placement;
};

// Shows on a shop row what buying it adds to a live event. `address` is a template below Prefabs/UI/ with a NumberText.
// `extraOf` returns the item that a row brings; if its count is 0, the row has no tag. It is called every second,
// because events begin and end while the shop is open.
struct ShopTag {
  const char* address;
  ItemData (*extraOf)(int32_t shopId);
};
bool RegisterShopTag(ShopTag tag);

// Offers of features, shown above all rows in this order: GoldenPass, NewIceBreaking; in the screw shop
// ScrewGoldenPass, ScrewIceBreaking.
struct ShopEntry {
  const char* name;
  const ViewKind* view;  // ShopItemView's, to sell a shop row
  ViewParam (*param)();  // returns null while there is no offer
  bool inSmallShop = false;
  bool forScrews = false;
};
bool RegisterShopEntry(ShopEntry entry);

struct ShopItemViewParam : UIViewParam {
  ShopItemViewParam(RowRef<Shop> row = {}, bool video = false) : row(row), video(video) {}
  RowRef<Shop> row;
  bool video;  // offers the first item for watching a video
};
// Shows and sells a row of any shop. It works on all row templates, and fills what the template has nodes for.
class ShopItemView : public UIView {
 public:
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  void Refresh(const ShopItemViewParam& param);
  const Shop& Row() const { return *row_; }
  bool IsVideo() const { return video_; }

 private:
  void ShowItems();
  void ShowTags();
  void OnBuy();
  engine::Task<> OnVideo();
  void OnSale(const IAPSuccessEvent& sale);
  void Fly();
  RowRef<Shop> row_;
  bool video_ = false;
  float fullHeight_ = 0;  // height with two lines of items
  std::vector<engine::Ref<engine::Node>> tags_;
  std::vector<int32_t> tagCounts_;
  std::vector<engine::Ref<class UIItemView>> items_;
  Bound<engine::Node> icon_{this, "Icon"};
  Bound<engine::Label> title_{this, "TitleText", kOptional};
  Bound<engine::Label> tips_{this, "TipsText", kOptional};
  Bound<engine::Node> coins_{this, "CoinGroup", kOptional};
  Bound<engine::Node> itemsGroup_{this, "Items", kOptional};
  Bound<engine::Node> tag_{this, "Tag"};
  Bound<engine::Label> tagText_{this, "TagText"};
  Bound<engine::Label> discount_{this, "Discount/Text", kOptional};
  Bound<engine::Node> tagsGroup_{this, "Tags", kOptional};
  Bound<engine::Label> left_{this, "Left/Text", kOptional};
  Bound<engine::Label> price_{this, "BuyButton/Text"};
  Bound<engine::Button> buy_{this, "BuyButton", &ShopItemView::OnBuy};
};

// What differs between the shops of the two games.
struct ShopSide {
  IAPShopType coins, pack, noAds;
  ShopBook& (*book)();
  bool (*hasNoAds)();                                            // true: the removal of ads was bought already
  std::vector<int32_t> (*rows)(const ShopBaseViewParam& param);  // shop rows, in their order
  bool forScrews = false;
};

// Base class of all shops: the list of what is sold. Derived classes call Init to fill it.
class ShopBaseView : public UIPopup {
 public:
  void OnViewOpen(ViewParam param) override;
  // Returns what the player lacked coins for when they opened the shop that made this sale; nullopt if they were just
  // browsing, or if it was made elsewhere.
  static std::optional<ShopPartSource> SourceOf(const IAPSuccessEvent& sale);
  const PurchasePlacement& Placement() const { return param_->placement; }

 protected:
  virtual const ShopSide& Side() const;  // by default that of the triple match
  void Init();                           // fills the list; does nothing when called again
  void FitHeight();
  engine::Task<> ShowPacks();  // jumps to the first pack, however far down it is
  std::shared_ptr<ShopBaseViewParam> param_;

 private:
  std::vector<ShopItemViewParam> Rows();
  bool OffersNextStep() const;
  void Add(const ShopItemViewParam& row);
  void AddEntries();
  void OnSale(const IAPSuccessEvent& sale);
  void OnRestored();
  engine::Ref<engine::Node> coins_, noAds_;
  std::vector<const char*> entries_;  // names of the entries that are shown
  std::vector<engine::Ref<ShopItemView>> rows_;
  bool init_ = false;
  Bound<engine::Node> content_{this, "Content"};
};

// The small shop, which opens when the player lacks coins.
class ShopPartPopup : public ShopBaseView {
 public:
  static constexpr Address<ShopPartPopup> kAddress{"UIShop/UIShopPopup"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &ShopPartPopup::CloseOnClick}; }
  void CloseOnClick() { DoViewClose(); }
  virtual void MoreOnClick();  // opens the whole shop
  int32_t NeedCoins = 0;
  ShopPartSource Source{};

 private:
  void OnSale(const IAPSuccessEvent& sale);
  void OnMore() { MoreOnClick(); }
  engine::Callback<void(int32_t)> onPurchase_;
  Bound<engine::Button> closeButton_{this, "CloseButton", &ShopPartPopup::CloseOnClick};
  Bound<engine::Button> moreButton_{this, "MoreButton", &ShopPartPopup::OnMore};
};

// The whole shop, with all offers.
class ShopWholePopup : public ShopBaseView {
 public:
  static constexpr Address<ShopWholePopup> kAddress{"UIShop/UIShopWhole"};
  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &ShopWholePopup::CloseOnClick}; }
  void CloseOnClick() { DoViewClose(); }

 private:
  Bound<engine::Button> closeButton_{this, "CloseButton", &ShopWholePopup::CloseOnClick};
};

// The same two shops for the screw game, with offers of their own.
class ScrewShopPartPopup : public ShopPartPopup {
 public:
  static constexpr Address<ScrewShopPartPopup> kAddress{"UIShop/UIShopPopup"};
  void OnViewOpen(ViewParam param) override;

 protected:
  const ShopSide& Side() const override;
  void MoreOnClick() override;
};
class ScrewShopMainPopup : public ShopWholePopup {
 public:
  static constexpr Address<ScrewShopMainPopup> kAddress{"UIShop/UIShopWhole"};
  void OnViewOpen(ViewParam param) override;

 protected:
  const ShopSide& Side() const override;

 private:
  engine::Guard noBanner_;
};

// Thanks the player for the removal of ads. When they have read it, `fly` lets the items that came with it fly to their
// counters, which wait for that.
void ThankForNoAds(const IAPSuccessEvent& sale, engine::Callback<void()> fly);

// Opens the small shop of the game that the player is in. If the player lacks coins, use IAPController::OpenPartPopup,
// which also tells the statistics.
void OpenSmallShop(ShopPartSource from, int32_t needCoins = 0, std::string data1 = "");

// The lobby's shop page. Its list is filled when the page is first shown.
class LobbyShopView : public ShopBaseView {
 public:
  void OnViewOpen(ViewParam param) override;
  engine::Ref<engine::Animator> Animator() const override { return nullptr; }
  const char* OpenAnimStateName() const override { return ""; }
  const char* CloseAnimStateName() const override { return ""; }
  const char* OpenAudio() const override { return ""; }
  const char* CloseAudio() const override { return ""; }

 private:
  void OnPage(const struct LobbyNavigationActiveTypeEvent& page);
};
