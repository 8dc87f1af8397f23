#include <algorithm>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/screw.h"
#include "core/services/texts_service.h"
#include "economy/shop/buy_button.h"
#include "economy/shop/price.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/pop.h"
#include "liveops/passes/screw_pass/screw_pass.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/play/screw_lists.h"
#include "ui/fly/fly_system.h"
#include "ui/lists/table_view.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

ActivityScrewGoldenPassController& Pass() { return *ActivityScrewGoldenPassController::Instance(); }
constexpr auto kReason = BiUtil::ItemChangeReason::ScrewBattlepassBp;

class UIScrewGoldenPassHelpPopUp : public HelpPopup {
 public:
  static constexpr Address<UIScrewGoldenPassHelpPopUp> kAddress{"Activities/UISeasonPass/UIPassHelp"};
};
GAME_VIEW(UIScrewGoldenPassHelpPopUp);

class UIScrewGoldenPassPurchaseSuccessPopUp : public UIPopup {
 public:
  static constexpr Address<UIScrewGoldenPassPurchaseSuccessPopUp> kAddress{
      "Activities/UISeasonPass/UISeasonPassPurchase"};

 private:
  void OnContinue() { DoViewClose(); }
  Bound<Button> continue_{this, "Root/ContinueButton", &UIScrewGoldenPassPurchaseSuccessPopUp::OnContinue};
};
GAME_VIEW(UIScrewGoldenPassPurchaseSuccessPopUp);

class UIScrewGoldenPassBuyPopUp : public EventPopup {
 public:
  static constexpr Address<UIScrewGoldenPassBuyPopUp> kAddress{"Activities/UISeasonPass/UISeasonPassBuy"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    items_ = AddChildView<ItemRow>(place_);
    auto all = Pass().AllPaid();
    constexpr size_t kInRow = 5;
    constexpr float kRow = 190;
    for (const char* of : {"Root", "Root/Well", "Root/Items"})  // the template has room for two rows
      if (auto& place = RectOf(SceneObject()->Find(of)); all.size() <= kInRow)
        place.SetSizeDelta(place.SizeDelta() - Vec2{0, kRow});
    items_->Show(std::move(all));
    const size_t reached = size_t(Pass().LevelAt(Pass().Record()->collectPoint)) + 1;
    reached < Pass().Levels().size() ? desc_->SetText(FilledText("&key.UI_screwpass_desc", reached))
                                     : desc_->SetKey("&key.UI_bp_PaidReward2");
    buy_->Sell({.shopId = Pass().Base().ShopId1, .asker = this});
    buy_->node()->Get<Button>()->Clicked.Add(
        {this, [] { BiUtil::SendGameEvent(BiUtil::GameEventScrewBpGoldpassPurchase, Pass().Reported()); }});
    EventDispatcher::Instance().Listen(this, &UIScrewGoldenPassBuyPopUp::OnSale);
    BiUtil::SendGameEvent(BiUtil::GameEventScrewBpPopGoldpass, Pass().Reported());
  }

 private:
  LiveEvent& Event() override { return Pass(); }
  bool StaysForClaims() override { return false; }
  // The purchase has already been booked.
  void OnSale(const IAPSuccessEvent& sale) {
    if (sale.asker == this && sale.gains->unlocked) OpenInTurn<UIScrewGoldenPassPurchaseSuccessPopUp>(std::move(turn_));
    if (sale.asker == this || Pass().IsBought()) DoViewClose();
  }
  Ref<ItemRow> items_;
  Bound<Label> desc_{this, "Root/Desc"};
  Bound<Node> place_{this, "Root/Items"};
  Bound<BuyButton> buy_{this, "Root/BuyButton"};
};
GAME_VIEW(UIScrewGoldenPassBuyPopUp);

class ScrewPassCell : public TableViewCell {
 public:
  Ref<RewardSlot> free, paid;
  Callback<void(ScrewPassCell*, bool)> claim;
  int32_t place = 0;  // the last one is the repeating gift

  void Fill(int32_t index, int32_t seen) {  // seen: points that the bar has reached
    place = index;
    auto& levels = Pass().Levels();
    const bool last = index == int32_t(levels.size());
    free->SceneObject()->SetActive(!last);
    line_->SetActive(index > 0);
    here_->SetActive(!last && levels[size_t(index)]->Level == Pass().LevelAt(seen));
    level_->SetText(last ? "∞" : std::to_string(levels[size_t(index)]->Level));
    done_->SetActive(index > 0 && seen >= levels[std::min(size_t(index), levels.size() - 1)]->Point);
    if (last) {
      RewardSlotParam gift;
      gift.picture = "RewardAtlas/box_gold";
      gift.state = !Pass().IsBought()          ? RewardState::Locked
                   : Pass().RepeatingDue() > 0 ? RewardState::Ready
                                               : RewardState::Coming;
      gift.claim = {this, [this] { claim(this, true); }};
      gift.tapped = {this, [] {
                       const auto [done, whole] = Pass().ProgressAt(Pass().Record()->collectPoint);
                       SayMissing(true, done >= whole);
                     }};
      return paid->Refresh(gift);
    }
    Show(index, false);
    Show(index, true);
  }

 private:
  static int32_t Reached() { return Pass().LevelAt(Pass().Record()->collectPoint); }
  static void SayMissing(bool paid, bool reached) {
    FlySystem::Instance().ShowTip(Texts::Get().Get(MissingForGift(Pass().IsOpen(), paid, Pass().IsBought(), reached)));
  }
  void Show(int32_t index, bool onPaid) {
    using Status = GoldenPassRewardStatus;
    auto& row = *Pass().Levels()[size_t(index)];
    auto& slot = onPaid ? *paid : *free;
    RewardSlotParam gift;
    gift.items = Pass().Gift(row, onPaid);
    gift.box = onPaid ? row.PayIsBox : row.FreeIsBox;
    slot.SceneObject()->SetActive(!gift.items.empty());
    if (gift.items.empty()) return;
    const Status status = Pass().StatusOf(row, onPaid);
    gift.state = status == Status::Received     ? RewardState::Claimed
                 : status == Status::Available  ? RewardState::Ready
                 : onPaid && !Pass().IsBought() ? RewardState::Locked
                                                : RewardState::Coming;
    gift.claim = {this, [this, onPaid] { claim(this, onPaid); }};
    if (gift.items.size() == 1 && status == Status::Lock)  // a box shows its contents instead
      gift.tapped = {this, [onPaid, level = row.Level] { SayMissing(onPaid, Reached() >= level); }};
    slot.Refresh(gift);
  }
  Bound<Node> line_{this, "Line"};
  Bound<Node> done_{this, "Done"};
  Bound<Node> here_{this, "Here"};
  Bound<Label> level_{this, "Level/Text"};
};

class UIScrewGoldenPassMainPopUp : public EventPopup {
 public:
  static constexpr Address<UIScrewGoldenPassMainPopUp> kAddress{"Activities/UISeasonPass/UISeasonPassMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    if (!Pass().HasTables()) return;
    auto record = Pass().Record();
    const int32_t seen = record->lastShowPoint, have = record->collectPoint;
    record->lastShowPoint = have;  // gifts can be claimed at once, while the bar is still climbing
    table_->Init({.numberOfCells = {this, [] { return int32_t(Pass().Levels().size()) + 1; }},
                  .sizeOfIndex = {this, [](int32_t) { return 226.f; }},
                  .transformOfIndex = {this, &UIScrewGoldenPassMainPopUp::MakeCell},
                  .onInitCell = {this, [this](Ref<TableViewCell> cell, int32_t index) {
                                   static_cast<ScrewPassCell&>(*cell).Fill(index, int32_t(shown_));
                                 }}});
    Climb(float(seen));
    table_->ReloadData(TableView::ReloadType::ScrollToCorrection, FirstToSee());
    Count(float(seen), float(have), std::min(2.f, 0.5f * float(have - seen)),
          {this, &UIScrewGoldenPassMainPopUp::Climb});
    if (have > seen) PlayUISound("screw_bp_add");
    auto& bus = EventDispatcher::Instance();
    bus.AddEventListener(EventBuyScrewGoldenPassSuccess::kName, this, &UIScrewGoldenPassMainPopUp::Refresh);
    bus.AddEventListener(EventClaimedScrewGoldenPassReward::kName, this, &UIScrewGoldenPassMainPopUp::OnClaimed);
    Refresh();
    const bool all = have >= Pass().Levels().back()->Point;  // then the next level is reported
    BiUtil::SendGameEvent(BiUtil::GameEventScrewBpEntermain, Pass().LevelAt(have) + all, record->isBuy ? "1" : "0");
  }

 private:
  LiveEvent& Event() override { return Pass(); }
  bool PayLast() override {
    auto gifts = Pass().HasClaim() ? Pass().ClaimAll() : std::vector<ItemData>();
    if (gifts.empty()) return false;
    ShowGranted(std::move(gifts), {.reason = kReason}, turn_);
    return true;
  }
  // Returns the index of the level before the player's, or of an earlier one with a gift that can be claimed.
  static int32_t FirstToSee() {
    auto waits = [](auto* row) {
      return Pass().StatusOf(*row, false) == GoldenPassRewardStatus::Available ||
             Pass().StatusOf(*row, true) == GoldenPassRewardStatus::Available;
    };
    const auto& levels = Pass().Levels();
    const auto first = int32_t(std::ranges::find_if(levels, waits) - levels.begin());
    return std::clamp(Pass().LevelAt(Pass().Record()->lastShowPoint) - 1, 0, first);
  }
  Ref<TableViewCell> MakeCell(int32_t index) {
    auto made = table_->CellFrom<ScrewPassCell>("Prefabs/UI/Activities/UISeasonPass/Level", index);
    if (auto* cell = static_cast<ScrewPassCell*>(made.get()); cell && !cell->free) {
      cell->free = AddChildView<RewardSlot>(cell->node()->Find("Free"));
      cell->paid = AddChildView<RewardSlot>(cell->node()->Find("Gold"));
      cell->claim = {this, &UIScrewGoldenPassMainPopUp::Claim};
    }
    return made;
  }
  void Climb(float points) {
    shown_ = points;
    const auto [done, whole] = Pass().ProgressAt(int32_t(points));
    const int32_t next = Pass().LevelAt(int32_t(points)) + 1;
    bar_->SetValue(float(done) / float(std::max(1, whole)));
    count_->SetText(Format("{0}/{1}", done, whole));  // may exceed the whole for the repeating gift
    next_->SetText(next < int32_t(Pass().Levels().size()) ? std::to_string(next) : "∞");
    const int32_t steps = next + (done >= whole), before = std::exchange(steps_, steps);
    if (before && steps > before) Celebrate(next - 1);
  }
  // The bar is full: lights up the reached level, or announces the repeating gift.
  void Celebrate(int32_t level) {
    PlayUISound("GoldPass_KeyLevel");
    Pop(next_->node()->Parent());
    table_->ReloadData();
    auto cell = table_->GetCell(level);
    if (!cell || !cell->node()->Find("Here")->ActiveSelf()) return;
    Pop(cell->node()->Find("Here"));
    line_.Kill();  // if levels quickly follow each other, only the last one sounds
    line_ = CallLater(0.3f, {this, [] { PlayUISound("GoldPass_DrawLine"); }});
  }
  void Refresh() override {
    buy_->node()->SetActive(Pass().IsOpen() && !Pass().IsBought());
    Climb(shown_);  // a claimed repeating gift has used up its points
    table_->ReloadData();
  }
  void OnClaimed() {
    Refresh();
    table_->ScrollToTargetIndexCorrection(table_->FirstShown(), FirstToSee());
  }
  // A single item just flies to its counter, while the contents of a box are shown in a window.
  void Claim(ScrewPassCell* cell, bool paid) {
    auto& levels = Pass().Levels();
    const auto index = size_t(cell->place);
    const bool repeating = index == levels.size();
    const Ref<Node> from = (paid ? cell->paid : cell->free)->SceneObject();
    auto items = repeating ? Pass().ClaimRepeating() : Pass().Claim(*levels[index], paid);
    const int32_t box = repeating ? 5 : paid ? levels[index]->PayIsBox : levels[index]->FreeIsBox;
    if (!items.empty()) PlayUISound(paid ? "GoldPass_Collect02" : "GoldPass_Collect01");
    if (box == 0 && items.size() == 1) return FlySystem::Instance().FlyItem(items[0].id, items[0].cnt, from);
    ShowGranted<UIGetGradeRewardView>(std::move(items), {.reason = kReason}, {}, box);
  }
  void OnBuy() { UIViewSystem::Instance()->Open<UIScrewGoldenPassBuyPopUp>(); }
  void OnHelp() { UIViewSystem::Instance()->Open<UIScrewGoldenPassHelpPopUp>(std::make_shared<HelpParam>()); }
  Tween line_;
  int32_t steps_ = 0;  // how often the bar has been full; 0: not shown yet
  float shown_ = 0;    // points
  Bound<Button> help_{this, "Root/HelpButton", &UIScrewGoldenPassMainPopUp::OnHelp};
  Bound<Button> buy_{this, "Root/Header/BuyButton", &UIScrewGoldenPassMainPopUp::OnBuy};
  Bound<Slider> bar_{this, "Root/Header/Way/Bar"};
  Bound<Button> barButton_{this, "Root/Header/Way/Bar", &UIScrewGoldenPassMainPopUp::OnHelp};
  Bound<Label> count_{this, "Root/Header/Way/Bar/Text"};
  Bound<Label> next_{this, "Root/Header/Way/Next/Text"};
  Bound<TableView> table_{this, "Root/List"};
};
GAME_VIEW(UIScrewGoldenPassMainPopUp);

class UIScrewGoldenPassEntranceView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    for (auto event : {EventBuyScrewGoldenPassSuccess::kName, EventClaimedScrewGoldenPassReward::kName})
      RefreshOn(event);
    EventEntry::OnViewOpen(std::move(param));
  }

 private:
  LiveEvent& Event() override { return Pass(); }
  std::string Icon() const override { return "pass-screw"; }
  bool Shown() override { return Pass().IsShown(); }
  LobbyFace Face() override {
    LobbyFace face{.text = Pass().IsOpen() ? "" : LocalizationManager::Instance().GetLocalizedString("UI_bp_end"),
                   .claim = Pass().HasClaim(),
                   .part = 0};
    if (Pass().HasTables()) {
      const auto [done, whole] = Pass().ProgressAt(Pass().Record()->collectPoint);
      face.part = face.claim ? 1 : float(done % whole) / float(whole);
    }
    return WithTime(std::move(face));
  }
  int32_t TakeGained() override { return Pass().TakeGained(); }
  void OnTap() override { UIViewSystem::Instance()->Open<UIScrewGoldenPassMainPopUp>(); }
};

// Offers the pass when a level could be continued: buying it continues the level for free.
class UIScrewGoldenPassSalePack : public UIView {
 public:
  static constexpr Address<UIScrewGoldenPassSalePack> kAddress{"Activities/UISeasonPass/SalePack"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    auto gifts = Pass().AllPaid(true);
    if (gifts.size() > 3) gifts.resize(3);
    AddChildView<ItemRow>(items_)->Show(gifts);
    IAPController::Instance()->DeliverIn(
        *this, [](const Shop& sold) { return sold.ShopType == int32_t(IAPShopType::ScrewGoldPass); });
  }

 private:
  void OnBuy() {
    if (!Pass().IsBought()) UIViewSystem::Instance()->Open<UIScrewGoldenPassBuyPopUp>();
  }
  Bound<Node> items_{this, "Items"};
  Bound<Button> buy_{this, "BuyButton", &UIScrewGoldenPassSalePack::OnBuy};
};
GAME_VIEW(UIScrewGoldenPassSalePack);

class UIScrewGoldenPassShopItemView : public UIView {
 public:
  static constexpr Address<UIScrewGoldenPassShopItemView> kAddress{"Activities/UISeasonPass/UIShopPassItem"};
  static ViewParam Param() { return Pass().IsOpen() && !Pass().IsBought() ? std::make_shared<UIViewParam>() : nullptr; }
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    ShowPrice(price_, Pass().Base().ShopId1);
  }
  void OnViewUpdate(float delta) override {
    UIView::OnViewUpdate(delta);
    if (!Param()) SceneObject()->SetActive(false);  // bought, or over
  }

 private:
  void OnBuy() { UIViewSystem::Instance()->Open<UIScrewGoldenPassBuyPopUp>(); }
  Bound<Button> buy_{this, "BuyButton", &UIScrewGoldenPassShopItemView::OnBuy};
  Bound<Label> price_{this, "BuyButton/Text"};
};
GAME_VIEW(UIScrewGoldenPassShopItemView);

const bool joined =
    RegisterLobbyEntry(
        {"ButtonSeasonPass", &kViewKind<UIScrewGoldenPassEntranceView>, kScrewPage, nullptr, "pass-screw", "blue"}) &&
    JoinLobby({.name = "ScrewGoldenPass",
               .pages = kScrewPage,
               .prize =
                   [](LobbyTurn turn) {  // gifts that expire soon
                     return Pass().InReward() && Pass().IsShown() &&
                            OpenInTurn<UIScrewGoldenPassMainPopUp>(std::move(turn));
                   }}) &&
    RegisterScrewPanel({"GoldenPass", LevelMoment::Revive, [] { return Pass().IsOpen() && !Pass().IsBought(); },
                        kViewKind<UIScrewGoldenPassSalePack>}) &&
    RegisterShopEntry({"ScrewGoldenPass", &kViewKind<UIScrewGoldenPassShopItemView>,
                       &UIScrewGoldenPassShopItemView::Param, false, true}) &&
    RegisterScrewGain("GoldenPass",
                      [](bool) { return TMatchRewardItemData{"UIIconAllAtlas", "pass-screw", true, Pass().Brings()}; });

}  // namespace
