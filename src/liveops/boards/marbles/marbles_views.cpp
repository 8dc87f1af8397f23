#include "config/filled_text.h"
#include "core/join_lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/texts_service.h"
#include "engine/scene/template.h"
#include "liveops/boards/marbles/windows.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/framework/first_day.h"
#include "liveops/framework/ladder_popup.h"
#include "liveops/framework/rank_popup.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

class MarblesGiftPopup : public BoardPackPopup<MarblesActivityController> {
 public:
  static constexpr Address<MarblesGiftPopup> kAddress{"Activities/Marbles/UIMarblesGift"};

 private:
  void Refresh() override {
    left_->SetText(
        FilledText("&key.UI_partner_packCount", Format("{0}/{1}", Machine().PacksLeft(), Machine().Base().LimitBuy)));
    Machine().PacksLeft() ? Offer() : View().SoldOut();
  }
  bool SellsAgain() const override { return Machine().PacksLeft() > 0; }
  int32_t ShopId() const override { return Machine().Base().ShopId; }
  int64_t EndMs() const override {  // once the ladder is full, marbles are useless after the end of the event
    return Machine().SellsPack() ? BoardPackPopup::EndMs() : int64_t(Machine().Run().end);
  }
  Bound<Label> left_{this, "Root/Left"};
};
// Warns the player who leaves after the end that they still have marbles.
class MarblesExitPopup : public EventPopup {
 public:
  static constexpr Address<MarblesExitPopup> kAddress{"Activities/Marbles/UIMarblesExit"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    marbles_->SetText(std::to_string(Machine().Marbles()));
  }

 private:
  LiveEvent& Event() override { return Machine(); }
  void OnExit() {
    Machine().Clear();
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripEnd, Machine().Marbles(), "quit");
    DoViewClose();
    LeaveMachine();
  }
  void OnStay() {
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripEnd, Machine().Marbles(), "stay");
    DoViewClose();
  }
  Bound<Label> marbles_{this, "Root/Icon/Text"};
  Bound<Button> exit_{this, "Root/Buttons/ExitButton", &MarblesExitPopup::OnExit};
  Bound<Button> stay_{this, "Root/Buttons/StayButton", &MarblesExitPopup::OnStay};
  Bound<Button> close_{this, "Root/CloseButton", &MarblesExitPopup::OnStay};
};
class MarblesRewardInfoPopup : public LadderPopup {
 public:
  static constexpr Address<MarblesRewardInfoPopup> kAddress{"Activities/Marbles/UIMarblesRewardInfo"};
  void OnViewOpen(ViewParam param) override {
    LadderPopup::OnViewOpen(std::move(param));
    ShowSteps(Machine().Ladder(), Machine().Score(), Machine().FirstLook());
  }

 private:
  LiveEvent& Event() override { return Machine(); }
};
class MarblesRankPopup : public RankPopup {
 public:
  static constexpr Address<MarblesRankPopup> kAddress{"Activities/Marbles/UIMarblesRank"};

 private:
  LiveEvent& Event() override { return Machine(); }
  RankLook Look() override { return Machine().Look(); }
  std::vector<ItemData> Claim(int32_t rank) override { return Machine().ClaimRank(rank); }
};
// The player takes part as soon as they have seen this window.
class MarblesEntryPopup : public EventIntro {
 public:
  static constexpr Address<MarblesEntryPopup> kAddress{"Activities/Marbles/UIMarblesEntry"};
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripFirstPageShow);
    if (Machine().HasTables()) Machine().Start();
  }

 private:
  LiveEvent& Event() override { return Machine(); }
  void OnPlay(LobbyTurn turn) override { OpenMachine("click", std::move(turn)); }
};

class MarblesGateView : public EventEntry {
  LiveEvent& Event() override { return Machine(); }
  std::string Icon() const override { return "marble"; }
  bool Shown() override { return Machine().IsOpen() || Machine().CanShow(); }
  LobbyFace Face() override {
    return WithTime({.text = Machine().InReward() ? Texts::Get().Get("&key.UI_exchange_end") : "",
                     .claim = Machine().HasRankReward() || !Machine().HasStarted(),
                     .part = Part(),
                     .stock = Machine().Marbles(),
                     .tag = Machine().ShowsStreak() ? "x" + std::to_string(Machine().Pay(false)) : ""});
  }
  static float Part() {
    auto& ladder = Machine().Ladder();
    const size_t place = CompletedRows(ladder, Machine().Score());
    if (place >= ladder.size()) return 1;
    const int32_t from = place ? ladder[place - 1].NeedScore : 0;
    return float(Machine().Score() - from) / float(ladder[place].NeedScore - from);
  }
  int32_t TakeGained() override { return Machine().TakeGained(); }
  void OnTap() override {
    if (Machine().HasStarted()) return void(OpenMachine("click"));
    if (UIViewSystem::Instance()->Open<MarblesEntryPopup>()) Machine().OnPopped();
  }
};

GAME_VIEW(MarblesGiftPopup);
GAME_VIEW(MarblesExitPopup);
GAME_VIEW(MarblesRewardInfoPopup);
GAME_VIEW(MarblesRankPopup);
GAME_VIEW(MarblesEntryPopup);
GAME_VIEW(MarblesWinStreakView);

bool PopMachine(LobbyTurn turn) { return OpenMachine("pop", std::move(turn)); }
// After the end: first shows the machine if marbles are left, then the ranking.
bool ShowLeft(LobbyTurn turn) {
  if (Machine().HasSomethingLeft()) return PopMachine(std::move(turn));
  return Machine().HasRankReward() && (OpenMarbleRanks(std::move(turn)), true);
}
bool Invite(LobbyTurn turn) {
  return OpenWhenDue(Machine(), std::move(turn), Machine().HasStarted() ? &PopMachine : &OpenInTurn<MarblesEntryPopup>);
}
template <bool won>
bool ShowsStreak() {
  return Machine().ShowsStreak() && (won || Machine().Streak(true) > 0);
}
const bool joined =
    RegisterLobbyEntry(
        {"ButtonMarbles", &kViewKind<MarblesGateView>, kClassicPage | kTMatchPage, nullptr, "marble", "blue"}) &&
    JoinLobby({.name = "Marbles", .prize = &ShowLeft, .invites = &Invite}) &&
    KeepTurn("Marbles", [] { return IsFirstDay(Machine()) && !Machine().HasStarted() && Machine().Marbles() > 0; }) &&
    RegisterLevelPanel({"Marbles", LevelMoment::Won, &ShowsStreak<true>, kViewKind<MarblesWinStreakView>}) &&
    RegisterLevelPanel({"Marbles", LevelMoment::AtStake, &ShowsStreak<false>, kViewKind<MarblesWinStreakView>}) &&
    RegisterLevelGain("Marbles",
                      [](bool) { return TMatchRewardItemData{"UIIconAllAtlas", "marble", true, Machine().Pay(true)}; });

}  // namespace

void OpenMarblePack() { UIViewSystem::Instance()->Open<MarblesGiftPopup>(); }
void OpenMarbleExit() { UIViewSystem::Instance()->Open<MarblesExitPopup>(); }
void OpenMarbleLadder(Callback<void()> then) {
  UIViewSystem::Instance()->Open<MarblesRewardInfoPopup>(std::make_shared<LadderPopup::Param>(std::move(then)));
}
void OpenMarbleRanks(LobbyTurn turn) { Machine().ranks.Open<MarblesRankPopup>(std::move(turn)).Detach(); }
