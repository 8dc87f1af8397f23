#include <algorithm>

#include "config/filled_text.h"
#include "core/events/activity.h"
#include "economy/shop/price.h"
#include "engine/data/text.h"
#include "liveops/framework/event_entry.h"
#include "liveops/offers/pack_popup.h"
#include "liveops/offers/piggy_bank/piggy_bank.h"
#include "lobby/lobby_entries.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"

using namespace engine;

namespace {

auto& Pig() { return *PiggyBankController::Instance(); }

class PiggyBankHelpPopup : public HelpPopup {
 public:
  static constexpr Address<PiggyBankHelpPopup> kAddress{"Activities/PiggyBank/PiggyBankHelp"};
  void OnViewOpen(ViewParam param) override {
    HelpPopup::OnViewOpen(std::move(param));
    time_->Until(Pig().EndMs());
  }

 private:
  Bound<Countdown> time_{this, "Root/Content/Countdown"};
};
// Shows the opened piggy bank, whose coins fly to the player's counter.
class PiggyBankRewardPopup : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<PiggyBankRewardPopup> kAddress{"Activities/PiggyBank/PiggyBankReward"};
  static ViewParam Sample() {
    auto param = std::make_shared<UIGetRewardParam>();
    param->itemDatas = {{1, 1800}};
    return param;
  }
};

class PiggyBankMainPopup : public EventPackPopup<PiggyBankController> {
 public:
  static constexpr Address<PiggyBankMainPopup> kAddress{"Activities/PiggyBank/PiggyBankMainUI"};
  void OnViewOpen(ViewParam param) override {
    EventPackPopup::OnViewOpen(std::move(param));
    auto stage = Pig().Stage();
    if (!stage) return;
    // The first mark on the bar is the amount from which the piggy bank can be bought.
    constexpr float kMark = 0.65f;
    const float saved = float(Pig().Saved()), lower = float(stage->LowerLimit), upper = float(stage->UpLimit);
    bar_->SetValue(kMark * std::min(1.f, saved / lower) +
                   (1 - kMark) * std::max(0.f, (saved - lower) / (upper - lower)));
    lower_->SetText(Format("{0:N0}", stage->LowerLimit));
    upper_->SetText(Format("{0:N0}", stage->UpLimit));
    buy_->SetActive(Pig().CanBuy());
    notYet_->SetActive(!Pig().CanBuy());
    ShowPrice(notYetPrice_, stage->ShopId);
  }

 protected:
  void Refresh() override {
    auto stage = Pig().Stage();
    if (!stage) return;
    if (!Pig().CanBuy())
      return desc_->SetText(FilledText("&key.UI_piggybank_full", Format("{0:N0}", stage->LowerLimit)));
    const bool grows = Pig().LeftMs() > 0 && Pig().Saved() < stage->UpLimit;
    desc_->SetKey(grows ? "&key.UI_piggybank_ready" : "&key.UI_piggybank_last");
  }
  // After the end no more coins come in, so a piggy bank that doesn't hold enough can't be bought any more.
  bool IsUsefulAt(uint64_t now) override {
    return EventPackPopup::IsUsefulAt(now) && (Pig().LeftMs() > 0 || Pig().CanBuy());
  }
  int32_t ShopId() const override { return Pig().Stage() ? Pig().Stage()->ShopId : 0; }
  std::vector<ItemData> Goods() const override { return {{1, Pig().Saved()}}; }
  PurchasePlacement Placement() const override {
    return {BiUtil::MonetizationIAPEventPlacement::PlacementBuyPiggyBank};
  }
  const ViewKind& RewardWindow() const override { return kViewKind<PiggyBankRewardPopup>; }
  Callback<void()> EmptyCloseAction() override { return {this, &PiggyBankMainPopup::DoViewClose}; }

 private:
  void OnHelp() { UIViewSystem::Instance()->Open<PiggyBankHelpPopup>(); }
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> lower_{this, "Root/Bar/Lower/Text"};
  Bound<Label> upper_{this, "Root/Bar/Upper/Text"};
  Bound<Label> desc_{this, "Root/DescText"};
  Bound<Node> buy_{this, "Root/BuyButton"};
  Bound<Node> notYet_{this, "Root/NotYetButton"};
  Bound<Label> notYetPrice_{this, "Root/NotYetButton/Text"};
  Bound<Button> help_{this, "Root/HelpButton", &PiggyBankMainPopup::OnHelp};
};

class PiggyBankGateView : public EventEntry {
 private:
  std::string_view RefreshEvent() override { return EventName::PiggyBankRefresh; }
  LiveEvent& Event() override { return Pig(); }
  std::string Icon() const override { return "piggy"; }
  bool Shown() override { return Pig().Shown(); }
  LobbyFace Face() override { return WithTime({.part = Pig().Part()}); }
  int32_t TakeGained() override { return Pig().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventPiggyBankClick, Pig().Saved(), Pig().Stage()->Id);
    Pig().Open({});
  }
};

GAME_VIEW(PiggyBankHelpPopup);
GAME_VIEW(PiggyBankRewardPopup);
GAME_VIEW(PiggyBankMainPopup);
const bool joined = RegisterLobbyEntry({"ButtonPiggyBank", &kViewKind<PiggyBankGateView>});

}  // namespace

bool PiggyBankController::Open(LobbyTurn turn) { return OpenInTurn<PiggyBankMainPopup>(std::move(turn)); }
