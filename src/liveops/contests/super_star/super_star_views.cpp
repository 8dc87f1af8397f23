#include "config/filled_text.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "liveops/contests/super_star/super_star.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/framework/streak_panel.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

SuperStarController& Cups() { return *SuperStarController::Instance(); }

class SuperStarWinStreakView : public StreakPanel {
 public:
  static constexpr Address<SuperStarWinStreakView> kAddress{"Activities/SuperStar/UISuperStarWinStreak"};

 protected:
  std::vector<int32_t> Pays() const override { return Cups().Multiples(); }
  int32_t Streak(bool ofLevel) const override { return ofLevel ? Cups().StreakBefore() : Cups().Streak(); }
  bool RestsAtStake() const override { return true; }
};

// Base class of the two windows with the ranking: the one while stars count, and the one that later grants the player's
// reward.
class SuperStarRanks : public EventPopup {
 public:
  static ViewParam Sample() {
    auto ranks = std::make_shared<RankViewParams>();
    ranks->ranks = Ranked(OwnRankInfo(0, 60), {{{"Anna"}, 0, 80}, {{"Ben"}, 0, 30}});
    return ranks;
  }
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(param);
    list_ = AddChildView<CommonRankView>(ranks_, param);
    list_->SetLook(Cups().Look());
    const auto& own = list_->Ranks().Own();
    Cups().SetRank(own.rank);
    BiUtil::SendGameEvent(BiUtil::GameEventCupTournamentShow, turn_ ? "pop" : "click", own.rank, own.score);
  }

 protected:
  LiveEvent& Event() override { return Cups(); }
  Ref<CommonRankView> list_;

 private:
  Bound<Node> ranks_{this, "Root/Ranks"};
};
class SuperStarClaimRewardPopup : public SuperStarRanks {
 public:
  static constexpr Address<SuperStarClaimRewardPopup> kAddress{"Activities/SuperStar/UISuperStarAcquire"};
  void OnViewOpen(ViewParam param) override {
    SuperStarRanks::OnViewOpen(std::move(param));
    tips_->SetText(FilledText("&key.UI_star_5", list_->Ranks().Own().rank));
    if (Cups().HasTables()) Cups().OnPoppedReward();
  }

 private:
  bool PayLast() override { return Cups().InReward() && (OnClaim(), true); }
  void OnClaim() {
    auto prize = Cups().Claim(list_->Ranks().Own().rank);
    ShowRankReward(std::move(prize.items), {.reason = BiUtil::ItemChangeReason::CupTournament}, prize.box,
                   std::move(turn_));
    DoViewClose();
  }
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Button> claim_{this, "Root/ContinueButton", &SuperStarClaimRewardPopup::OnClaim};
};
class SuperStarMainPopup : public SuperStarRanks {
 public:
  static constexpr Address<SuperStarMainPopup> kAddress{"Activities/SuperStar/UISuperStarMain"};
  void OnViewOpen(ViewParam param) override {
    SuperStarRanks::OnViewOpen(std::move(param));
    AddChildView<SuperStarWinStreakView>(streak_);
  }

 private:
  bool StaysForClaims() override { return false; }
  void OnOver() override {
    if (!Cups().InReward()) return SuperStarRanks::OnOver();
    Cups().ranks.Open<SuperStarClaimRewardPopup>(std::move(turn_)).Detach();
    DoViewClose();
  }
  Bound<Node> streak_{this, "Root/Streak"};
};

class SuperStarLockView : public EventIntro {
 public:
  static constexpr Address<SuperStarLockView> kAddress{"Activities/SuperStar/UISuperStarLock"};

 private:
  LiveEvent& Event() override { return Cups(); }
  void OnPlay(LobbyTurn turn) override { NextLevel::Get().Open(std::move(turn)); }
};

class SuperStarGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::SuperStarRefresh);
  }

 private:
  LiveEvent& Event() override { return Cups(); }
  std::string Icon() const override { return "trophy"; }
  bool Shown() override { return Cups().IsOpen() || Cups().InReward(); }
  LobbyFace Face() override {
    return WithTime({.claim = Cups().InReward(),
                     .rank = Cups().Record()->myRank,
                     .tag = Cups().InReward() ? "" : "x" + std::to_string(Cups().Multiple())});
  }
  int32_t TakeGained() override {
    Cups().UpdateRank();
    return Cups().TakeGained();
  }
  void OnTap() override {
    if (Cups().InReward())
      Cups().ranks.Open<SuperStarClaimRewardPopup>().Detach();
    else if (Cups().Score() > 0)
      Cups().ranks.Open<SuperStarMainPopup>().Detach();
    else
      UIViewSystem::Instance()->Open<SuperStarLockView>();
  }
};

GAME_VIEW(SuperStarWinStreakView);
GAME_VIEW(SuperStarClaimRewardPopup);
GAME_VIEW(SuperStarMainPopup);
GAME_VIEW(SuperStarLockView);

bool ShowPrize(LobbyTurn turn) {
  return Cups().PopsReward() && (Cups().ranks.Open<SuperStarClaimRewardPopup>(std::move(turn)).Detach(), true);
}
bool Invite(LobbyTurn turn) { return OpenWhenDue<SuperStarLockView>(Cups(), std::move(turn)); }
const bool joined =
    RegisterLobbyEntry({"ButtonSuperStar", &kViewKind<SuperStarGateView>}) &&
    JoinLobby({.name = "SuperStar", .prize = &ShowPrize, .invites = &Invite}) &&
    RegisterLevelPanel(
        {"SuperStar", LevelMoment::Won, [] { return Cups().Counts(); }, kViewKind<SuperStarWinStreakView>}) &&
    RegisterLevelPanel({"SuperStar", LevelMoment::AtStake, [] { return Cups().IsOpen() && Cups().Streak() > 0; },
                        kViewKind<SuperStarWinStreakView>});

}  // namespace
