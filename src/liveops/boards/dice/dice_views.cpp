#include "core/join_lobby.h"
#include "core/services/texts_service.h"
#include "engine/scene/template.h"
#include "items/rewards.h"
#include "liveops/boards/dice/streak.h"
#include "liveops/boards/dice/windows.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/framework/first_day.h"
#include "liveops/framework/last_chance.h"
#include "liveops/framework/rank_popup.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/item_view.h"
#include "ui/view_system.h"
#include "ui/widgets/early_tap_filter.h"

using namespace engine;

namespace {

// --- what is sold

class MonopolyDiceGiftPackPopup : public BoardPackPopup<MonopolyController> {
 public:
  static constexpr Address<MonopolyDiceGiftPackPopup> kAddress{"Activities/Monopoly/UIMonopolyGiftPack"};

 private:
  int32_t ShopId() const override { return Board().Base().DiceGiftPackId; }
};
// The pack that a tile offers.
class MonopolyGiftPackPopup : public BoardPackPopup<MonopolyController> {
 public:
  static constexpr Address<MonopolyGiftPackPopup> kAddress{"Activities/Monopoly/UIMonopolyGiftPack2"};
  void OnViewOpen(ViewParam param) override {
    param_ = std::dynamic_pointer_cast<BoardWindowParam>(param);
    BoardPackPopup::OnViewOpen(std::move(param));
  }
  Task<> OnViewClose() override {
    param_ = nullptr;
    return BoardPackPopup::OnViewClose();
  }

 private:
  int32_t ShopId() const override { return param_ ? param_->shopId : Board().Base().DiceGiftPackId; }
  std::shared_ptr<BoardWindowParam> param_;
};

// The shop in which tokens are spent.
class MonoployExchangePopup : public EventPopup {
 public:
  static constexpr Address<MonoployExchangePopup> kAddress{"Activities/Monopoly/UIMonopolyShop"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    Ref<Node> pattern = items_->Child(0);
    for (auto& row : Board().Shop()) {
      auto slot = Copy(pattern, items_);
      slot->SetName("Slot" + std::to_string(row.Index));
      ShowItem(slot->Find("Item"), {row.ItemId, row.ItemCnt});
      slot->Get<Button>()->Clicked.Add({this, [this, row, slot] { OnSlot(row, slot); }});
    }
    pattern->SetActive(false);
    Show();
  }

 private:
  LiveEvent& Event() override { return Board(); }
  void ShowTime() override { claim_->Until(int64_t(Board().Run().rewardEnd)); }  // tokens can be spent until then
  void Show() {
    tokens_->SetText(std::to_string(Board().Tokens()));
    for (size_t i = 0; i < Board().Shop().size(); ++i) {
      auto& row = Board().Shop()[i];
      auto slot = items_->Child(i + 1);
      const int32_t left = Board().HasTables() ? Board().Left(row) : 1;
      auto price = slot->Find<Label>("Price/Text");
      price->SetText(std::to_string(row.NeedToken));
      price->SetTextColor(Board().Tokens() >= row.NeedToken ? Color(1, 1, 1, 1) : Color(1, .56f, .49f, 1));
      slot->Find<Label>("Left")->SetText(
          row.LimitTimes > 0 ? std::to_string(left) + "/" + std::to_string(row.LimitTimes) : "");
      slot->Find("Received")->SetActive(left < 1);
      slot->Find("Price")->SetActive(left > 0);
    }
  }
  void OnSlot(const MonopolyExchage& row, Ref<Node> slot) {
    if (slot == dealtFor_ && dealt_.BlocksUse(true)) return;
    dealt_.Restart();
    dealtFor_ = slot;
    const ItemData item = CommonUtils::AsGranted({row.ItemId, row.ItemCnt});
    const auto deal = Board().Exchange(row);
    auto& fly = FlySystem::Instance();
    if (deal == MonopolyController::Deal::Done)
      fly.FlyItem_Flutter(item.id, item.cnt, fly.PlaceOf(slot));
    else
      FlySystem::Instance().ShowTip(Texts::Get().Get(deal == MonopolyController::Deal::SoldOut
                                                         ? "&key.UI_monopoly_exchange_soldout"
                                                         : "&key.UI_monopoly_exchange_tips"));
    Show();
  }
  EarlyTapFilter dealt_;
  Ref<Node> dealtFor_;  // the slot tapped last: only a quick second tap on the same one is ignored
  Bound<Countdown> claim_{this, "Root/Countdown"};
  Bound<Node> items_{this, "Root/Items/Viewport/Content"};
  Bound<Label> tokens_{this, "Root/Tokens/Text"};
};

class MonopolyRankPopup : public RankPopup {
 public:
  static constexpr Address<MonopolyRankPopup> kAddress{"Activities/Monopoly/UIMonopolyRank"};
  void OnViewOpen(ViewParam param) override {
    RankPopup::OnViewOpen(std::move(param));
    const bool pops = turn_ || Board().HasRankReward();  // with a prize, it opens by itself over the board
    if (Rank())
      BiUtil::SendGameEvent(BiUtil::GameEventMonopolyRankPage, pops ? "pop" : "click", Rank(), Board().Score());
  }

 private:
  LiveEvent& Event() override { return Board(); }
  RankLook Look() override { return Board().Look(); }
  std::vector<ItemData> Claim(int32_t rank) override { return Board().ClaimRank(rank); }
};

// --- invitation and lobby

class MonopolyEntrancePopup : public EventIntro {
 public:
  static constexpr Address<MonopolyEntrancePopup> kAddress{"Activities/Monopoly/UIMonopolyEntrance"};
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    if (!Board().HasTables()) return;
    Board().MarkIntroduced();
    BiUtil::SendGameEvent(BiUtil::GameEventMonopolyFirstPop);
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::MonopolyEntranceOpenClick,
                                               SceneObject()->Find("Root/PlayButton"));
    GuideSubSystem::Instance()->Trigger(GuideTrigger::MonopolyOpenGuide);
  }

 private:
  LiveEvent& Event() override { return Board(); }
  void OnPlay(LobbyTurn turn) override {
    BiUtil::SendGameEvent(BiUtil::GameEventMonopolyStart);
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MonopolyEntranceOpenClick);
    OpenBoard("start", std::move(turn));
  }
};
class MonopolyGateView : public EventEntry {
  LiveEvent& Event() override { return Board(); }
  std::string Icon() const override { return "dice"; }
  LobbyFace Face() override {
    return WithTime({.text = Board().InReward() ? Texts::Get().Get("&key.UI_exchange_end") : "",
                     .claim = Board().HasRankReward(),
                     .stock = Board().Dice()});
  }
  int32_t TakeGained() override { return Board().TakeGained(); }
  // A finished event doesn't introduce itself, but the player can still use their dice.
  void OnTap() override {
    Board().IsIntroduced() || !Board().IsOpen() ? OpenBoard("click") : OpenInTurn<MonopolyEntrancePopup>({});
  }
};

GAME_VIEW(MonopolyDiceGiftPackPopup);
GAME_VIEW(MonopolyGiftPackPopup);
GAME_VIEW(MonoployExchangePopup);
GAME_VIEW(MonopolyRankPopup);
GAME_VIEW(MonopolyEntrancePopup);
GAME_VIEW(MonopolyWinstreakView);

bool PopBoard(LobbyTurn turn) { return OpenBoard("pop", std::move(turn)); }
// After the end: opens the board, with the ranking on top if there is a prize, or only the ranking.
bool ShowLeft(LobbyTurn turn) {
  if (Board().HasSomethingLeft() && OpenWhenDue(LastChance(Board()), turn, &PopBoard)) return true;
  return Board().HasRankReward() && (OpenBoardRanks(std::move(turn)), true);
}
bool Invite(LobbyTurn turn) {
  if (Board().IsOpen() && !Board().IsIntroduced()) return OpenInTurn<MonopolyEntrancePopup>(std::move(turn));
  return OpenWhenDue(Board(), std::move(turn), &PopBoard);
}
template <bool won>
bool ShowsStreak() {
  return Board().IsOpen() && Board().IsIntroduced() && !Board().Pays().empty() && (won || Board().Streak(true) > 0);
}
TMatchRewardItemData Gain(bool) {
  const int32_t dice = Board().IsIntroduced() ? Board().Pay(true) : 0;
  return {"UIIconAllAtlas", "dice", true, dice};
}
const bool joined =
    RegisterLobbyEntry(
        {"ButtonMonopoly", &kViewKind<MonopolyGateView>, kClassicPage | kTMatchPage, nullptr, "dice", "green"}) &&
    JoinLobby({.name = "Monopoly", .prize = &ShowLeft, .invites = &Invite}) &&
    KeepTurn("Monopoly", [] { return IsFirstDay(Board()) && !Board().IsIntroduced() && Board().Dice() > 0; }) &&
    RegisterLevelPanel({"Monopoly", LevelMoment::Won, &ShowsStreak<true>, kViewKind<MonopolyWinstreakView>}) &&
    RegisterLevelPanel({"Monopoly", LevelMoment::AtStake, &ShowsStreak<false>, kViewKind<MonopolyWinstreakView>}) &&
    RegisterLevelGain("Monopoly", &Gain);

}  // namespace

void OpenTilePack(std::shared_ptr<BoardWindowParam> param) {
  Board().TellTilePack(param->shopId);
  UIViewSystem::Instance()->Open<MonopolyGiftPackPopup>(std::move(param));
}
void OpenDicePack(bool tapped) {
  Board().TellDicePack(tapped);
  UIViewSystem::Instance()->Open<MonopolyDiceGiftPackPopup>();
}
void OpenBoardShop() { UIViewSystem::Instance()->Open<MonoployExchangePopup>(); }
void OpenBoardRanks(LobbyTurn turn) { Board().ranks.Open<MonopolyRankPopup>(std::move(turn)).Detach(); }
