#include "config/filled_text.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "liveops/contests/star_challenge/star_challenge.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

StarChallengeController& Stars() { return *StarChallengeController::Instance(); }

// Shows the ranking of all fifty. Once stars no longer count, it shows what the player has won.
class StarChallengeMainPopup : public EventPopup {
 public:
  static constexpr Address<StarChallengeMainPopup> kAddress{"Activities/StarChallenge/UIStarChallenge"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    auto ranks = std::make_shared<RankViewParams>();
    ranks->ranks = Stars().Ranks();
    list_ = AddChildView<CommonRankView>(ranks_, ranks);
    list_->SetLook(Stars().Look());
  }

 private:
  LiveEvent& Event() override { return Stars(); }
  bool StaysForClaims() override { return Stars().Stars() > 0; }
  bool PayLast() override { return Stars().InReward() && (OnClaim(), true); }
  void Refresh() override {
    const bool over = Stars().InReward();
    if (over && !claim_->node()->ActiveSelf()) list_->SetRanks(Stars().Ranks());
    claim_->node()->SetActive(over);
    if (over) {
      constexpr float kRoomForButton = 250;
      auto& place = *ranks_->Rectangle();
      place.SetOffsets({place.OffsetMin().x, kRoomForButton}, place.OffsetMax());
    }
    over ? tips_->SetText(FilledText("&key.UI_star_5", list_->Ranks().Own().rank)) : tips_->SetKey("&key.UI_star_4");
  }
  void OnClaim() {
    auto prize = Stars().Claim();
    ShowRankReward(std::move(prize.items), {.reason = BiUtil::ItemChangeReason::StarTournament}, prize.box,
                   std::move(turn_));
    DoViewClose();
  }
  Ref<CommonRankView> list_;
  Bound<Node> ranks_{this, "Root/Ranks"};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Button> claim_{this, "Root/ContinueButton", &StarChallengeMainPopup::OnClaim};
};

class StarChallengeLockPopup : public EventIntro {
 public:
  static constexpr Address<StarChallengeLockPopup> kAddress{"Activities/StarChallenge/UIStarChallengeLock"};

 private:
  LiveEvent& Event() override { return Stars(); }
  void OnPlay(LobbyTurn turn) override { NextLevel::Get().Open(std::move(turn)); }
};

class StarChallengeGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::StarChallengeRefresh);
  }

 private:
  LiveEvent& Event() override { return Stars(); }
  std::string Icon() const override { return "star"; }
  bool Shown() override {
    Stars().Begin();  // an unclaimed reward may just have expired
    return Stars().IsOpen();
  }
  LobbyFace Face() override { return WithTime({.claim = Stars().InReward(), .rank = Stars().Rank()}); }
  int32_t TakeGained() override { return Stars().TakeGained(); }
  void OnTap() override {
    BiUtil::SendGameEvent(BiUtil::GameEventStarTournamentClick, Stars().Rank(), Stars().Stars());
    if (Stars().Stars() > 0)
      UIViewSystem::Instance()->Open<StarChallengeMainPopup>();
    else
      UIViewSystem::Instance()->Open<StarChallengeLockPopup>();
  }
};

GAME_VIEW(StarChallengeMainPopup);
GAME_VIEW(StarChallengeLockPopup);

bool ShowPrize(LobbyTurn turn) { return Stars().InReward() && OpenInTurn<StarChallengeMainPopup>(std::move(turn)); }
bool Invite(LobbyTurn turn) { return OpenWhenDue<StarChallengeLockPopup>(Stars(), std::move(turn)); }
const bool joined = RegisterLobbyEntry({"ButtonStarChallenge", &kViewKind<StarChallengeGateView>}) &&
                    JoinLobby({.name = "StarChallenge", .prize = &ShowPrize, .invites = &Invite});

}  // namespace
