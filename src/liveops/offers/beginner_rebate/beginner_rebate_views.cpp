/*
 * Shows the coin offer with a lobby button, a main popup and the small popups around it, while the
 * rules and the saved state stay in the controller. Refresh redraws the main popup from that
 * state, with each tick and purchase. OnSave asks MaySave and opens either a way to the shop or a
 * confirmation; the coins are taken only when the confirmation is accepted. A short animation
 * follows, during which Refresh holds still. The lobby enrols the player on the return home and
 * lets TryPop open the popup; that way and a tap on the button both lead through
 * OpenBeginnerRebate.
 */
#include <algorithm>

#include "config/game_system_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "economy/shop/shop_popups.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "liveops/offers/beginner_rebate/beginner_rebate.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "progress/clock.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/notices/notice.h"
#include "ui/popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"
#include "ui/widgets/looks.h"

using namespace engine;

namespace {

auto& Rebate() { return *BeginnerRebateController::Instance(); }
template <class... A>
std::string Say(const char* key, const A&... what) {
  return LocalizationManager::Instance().GetLocalizedStringWithFormats(key, {Format("{0}", what)...});
}
std::string UnlockTime() { return CommonUtils::FormatLongToTimeStr(Rebate().UnlockLeftMs(), true); }
// needed is the number of coins that the player lacks, or 0 if they only have to buy something.
void OpenCoins(int32_t needed, Callback<void(int32_t)> bought = nullptr) {
  auto param = std::make_shared<ShopPartPopupParam>();
  param->needCoins = needed;
  param->source = ShopPartSource::beginnerRebate;
  param->onPurchase = std::move(bought);
  UIViewSystem::Instance()->Open<ShopPartPopup>(param);
}

class BeginnerRebateHelpPopup : public HelpPopup {
 public:
  static constexpr Address<BeginnerRebateHelpPopup> kAddress{"UIBeginnerRebate/UIBeginnerRebateHelp"};
};
// Tells the player that they have enough coins, but need to make a purchase first.
class BeginnerRebateNoChancePopup : public UIPopup {
 public:
  static constexpr Address<BeginnerRebateNoChancePopup> kAddress{"UIBeginnerRebate/UIBeginnerRebatePopup"};

 private:
  void OnShop() {
    if (auto row = Rebate().GetCurCfg()) {
      const int32_t step = row->Id - 1;
      BiUtil::SendGameEvent(BiUtil::GameEventNewUserLoginActivityShop, step);
      // Tied to the controller rather than to this popup, which closes at once, while the purchase
      // may come much later. For the same reason step is copied.
      OpenCoins(0, {&Rebate(), [step](int32_t shopId) {
                      BiUtil::SendGameEvent(BiUtil::GameEventNewUserLoginActivityBuy, step, shopId);
                    }});
    }
    DoViewClose();
  }
  Bound<Button> shop_{this, "Root/ShopButton", &BeginnerRebateNoChancePopup::OnShop};
};
class BeginnerRebateRewardPopup : public UIGetRewardNoLimitView {
 public:
  static constexpr Address<BeginnerRebateRewardPopup> kAddress{"UIBeginnerRebate/UIBeginnerRebateReward"};
  static ViewParam Sample() {
    auto param = std::make_shared<UIGetRewardParam>();
    param->itemDatas = {{1, 400}};
    return param;
  }
  void OnViewOpen(ViewParam param) override {
    PlayUISound("YX_7dayCoin_break");
    UIGetRewardNoLimitView::OnViewOpen(std::move(param));
  }
};

struct BeginnerRebateMainViewParam : UIViewParam {
  using UIViewParam::UIViewParam;
  std::string PopSource;  // for the statistics
};
class BeginnerRebateMainPopup : public UIPopup {
 public:
  static constexpr Address<BeginnerRebateMainPopup> kAddress{"UIBeginnerRebate/UIBeginnerRebateMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<BeginnerRebateMainViewParam>(param)) source_ = own->PopSource;
    time_->Until(Rebate().EndMs(), {this, [this] { time_->SayOver(); }});
    EventDispatcher::Instance().AddEventListener(IAPSuccessEvent::kName, this, &BeginnerRebateMainPopup::Refresh);
    // The tick keeps the time to the unlock current and turns the claim button on once the day has
    // changed.
    TimeTickModel::Instance()->Register({this, &BeginnerRebateMainPopup::Refresh});
    BiUtil::SendGameEvent(BiUtil::GameEventNewUserLoginActivityPop, source_);
  }

 private:
  // Chooses between three looks. With a prize saved, only the claim button shows; with nothing
  // saved, it is the save button while the offer is open, and otherwise the play button, as in the
  // preview or after the end.
  void Refresh() {
    // Save has already stored the prize when the animation starts, so a tick would show the full
    // pig and the claim button too soon.
    if (saving_) return;
    const int32_t saved = Rebate().GetRewardCnt();
    auto row = Rebate().GetCurCfg();
    const bool open = Rebate().IsOpen();
    // minmax needs at least one element, hence the pair of zeros for a missing row or an empty
    // list. Prizes of 300, 500 and 400 give 300 and 500.
    const auto [least, most] = row && !row->RewardCoin.empty() ? std::ranges::minmax(row->RewardCoin)
                                                               : std::ranges::minmax_result<int32_t>{0, 0};
    noChance_->SetActive(saved == 0 && open && !Rebate().HaveSaveChance());
    if (saved == 0)
      info_->SetText(open && row ? Say("&key.UI_beginnerRebate_saveCoin", row->CostCoin, least, most)
                                 : Say("&key.UI_beginnerRebate_overTips"));
    else
      info_->SetText(Rebate().HaveReward() ? Say("&key.UI_beginnerRebate_claimTips", saved)
                                           : Say("&key.UI_beginnerRebate_countdownTips", UnlockTime(), least, most));
    play_->node()->SetActive(saved == 0 && !open);
    save_->node()->SetActive(saved == 0 && open);
    claim_->node()->SetActive(saved > 0);
    // Grey, but not hidden: a tap before the unlock gets the remaining time from OnClaim.
    GreyOutUnless(*claim_->node(), Rebate().HaveReward());
    bar_->node()->SetActive(saved == 0 && row);
    if (row) ShowSaved(0, row->CostCoin);
    empty_->SetActive(saved == 0);
    full_->SetActive(saved > 0);
  }
  // A part of 0.25 and a cost of 1000 read as 250/1000; fractions of a coin are cut off.
  void ShowSaved(float part, int32_t cost) {
    bar_->SetValue(part);
    barText_->SetText(Format("{0}/{1}", int32_t(part * float(cost)), cost));
  }
  void OnSave() {
    auto row = Rebate().GetCurCfg();
    switch (Rebate().MaySave()) {
      case BeginnerRebateController::Refusal::Waits:
        return;
      case BeginnerRebateController::Refusal::NoChance:
        return void(UIViewSystem::Instance()->Open<BeginnerRebateNoChancePopup>());
      // The gap is worked out when the notice is accepted, so coins that came in while it was open
      // count: a cost of 1000 and 350 coins ask for 650.
      case BeginnerRebateController::Refusal::NoCoins:
        return OpenNotice(
            {.title = "&key.UI_beginnerRebate_noCoin1",
             .text = "&key.UI_beginnerRebate_noCoin2",
             .ok = "&key.UI_beginnerRebate_noCoin3",
             .onOk = {this, [row] { OpenCoins(row->CostCoin - int32_t(Currency::Get().Amount(ResourceId::Coin))); }}});
      case BeginnerRebateController::Refusal::None: {
        const auto& coins = row->RewardCoin;
        OpenNotice({.title = "&key.UI_beginnerRebate_confirm1",
                    .text = coins.empty() ? ""
                                          : Say("&key.UI_beginnerRebate_confirm2", row->CostCoin,
                                                std::ranges::min(coins), std::ranges::max(coins)),
                    .ok = "&key.UI_beginnerRebate_confirm3",
                    .onOk = {this, [this, cost = row->CostCoin] {
                               // Save checks everything again, because the state may have changed
                               // while the notice was open. The animation runs only if the coins
                               // were really taken, and gets its own copy of the cost.
                               if (Rebate().Save(source_)) ShowSaving(cost).Detach();
                             }}});
      }
    }
  }
  // Fills the bar in four hops of 0.35 s, each by a quarter: with a cost of 1000, the second
  // counts from 250 to 500. The pig is squashed within the first half of a hop.
  Task<> ShowSaving(int32_t cost) {
    saving_ = true;
    Guard over([this] { saving_ = false; });
    PlayUISound("YX_7dayCoin_save");
    constexpr float kSeconds = 1.4f;
    constexpr int32_t kHops = 4;
    for (int32_t hop = 1; hop <= kHops; ++hop) {
      PlayUISound("YX_7dayCoin_shock");
      ScaleTo(empty_, {1.06f, 0.94f, 1}, kSeconds / kHops / 2);
      co_await Count(float(hop - 1) / kHops, float(hop) / kHops, kSeconds / kHops,
                     {this, [this, cost](float part) { ShowSaved(part, cost); }});
      // Undoes the squash, or the next hop would start from the flattened shape and show no
      // movement.
      empty_->SetScale(1);
    }
    over.Release();
    Refresh();
  }
  void OnClaim() {
    if (!Rebate().HaveReward())
      return FlySystem::Instance().ShowTip(Say("&key.UI_beginnerRebate_countdownTips1", UnlockTime()));
    // Claim grants the coins and moves on to the next step, so Refresh already shows that step
    // behind the reward popup, which has only the display left to do.
    const int32_t coins = Rebate().Claim(source_);
    Refresh();
    ShowGranted<BeginnerRebateRewardPopup>({{kCoinItem, coins}},
                                           {.reason = BiUtil::ItemChangeReason::NewUserLoginActivityReceive});
  }
  void OnPlay() {
    // Taken out before the close, so that the turn goes on to the next level instead of staying
    // with a closed popup.
    LobbyTurn turn = std::move(turn_);
    DoViewClose();
    NextLevel::Get().Open(std::move(turn));
  }
  void OnHelp() { UIViewSystem::Instance()->Open<BeginnerRebateHelpPopup>(); }
  std::string source_;
  bool saving_ = false;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Label> info_{this, "Root/InfoText"};
  Bound<Node> noChance_{this, "Root/NoChance"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> barText_{this, "Root/Bar/Text"};
  Bound<Node> empty_{this, "Root/EmptyPig"};
  Bound<Node> full_{this, "Root/FullPig"};
  Bound<Button> play_{this, "Root/PlayButton", &BeginnerRebateMainPopup::OnPlay};
  Bound<Button> save_{this, "Root/SaveButton", &BeginnerRebateMainPopup::OnSave};
  Bound<Button> claim_{this, "Root/ClaimButton", &BeginnerRebateMainPopup::OnClaim};
  Bound<Button> help_{this, "Root/HelpButton", &BeginnerRebateMainPopup::OnHelp};
};

class BeginnerRebateGateView : public LobbyEntry {
 private:
  bool Shown() override { return Rebate().CanShowEntry(); }
  LobbyFace Face() override {
    // Counts down to the unlock while a prize waits, otherwise to the end of the offer.
    return {.leftMs = Rebate().GetRewardCnt() > 0 ? Rebate().UnlockLeftMs()
                                                  : Rebate().EndMs() - int64_t(ServerTime::Get().NowMs()),
            .claim = Rebate().HaveReward(),
            .next = Rebate().GetRewardCnt() > 0 ? "UIIconAllAtlas/coins" : "",
            .opensAt = Rebate().IsInPreview()
                           ? GameSystemConfigManager::Instance()->GlobalConfig().BeginnerRebateOpenLevel
                           : 0};
  }
  void OnTap() override { OpenBeginnerRebate("click"); }
};

GAME_VIEW(BeginnerRebateHelpPopup);
GAME_VIEW(BeginnerRebateNoChancePopup);
GAME_VIEW(BeginnerRebateRewardPopup);
GAME_VIEW(BeginnerRebateMainPopup);
// The same TryPop serves both places in the lobby, split by HaveReward: a claimable prize comes up
// among the prizes, the rest among the offers, and never both at one moment.
const bool joined =
    RegisterLobbyEntry({"ButtonBeginnerRebate", &kViewKind<BeginnerRebateGateView>, kClassicPage | kTMatchPage, nullptr,
                        "piggy", "orange"}) &&
    JoinLobby({.name = "BeginnerRebate",
               .onReturnHome =
                   [](const FsmParamDecoration&) {
                     Rebate().Enrol();
                     return false;
                   },
               .prize = [](LobbyTurn turn) { return Rebate().HaveReward() && Rebate().TryPop(std::move(turn)); },
               .sells = [](LobbyTurn turn) { return !Rebate().HaveReward() && Rebate().TryPop(std::move(turn)); }});

}  // namespace

bool OpenBeginnerRebate(const std::string& source, LobbyTurn turn) {
  auto param = std::make_shared<BeginnerRebateMainViewParam>(std::move(turn));
  param->PopSource = source;
  // If the popup can't open, false goes back to TryPop, which then leaves its flags for another
  // try.
  if (!UIViewSystem::Instance()->Open<BeginnerRebateMainPopup>(param)) return false;
  if (source == "first") UIViewSystem::Instance()->Open<BeginnerRebateHelpPopup>();
  return true;
}
