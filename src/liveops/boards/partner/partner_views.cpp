#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/join_lobby.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "items/player_info.h"
#include "liveops/boards/partner/invites.h"
#include "liveops/boards/partner/windows.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/framework/ladder_popup.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "social/player_look.h"
#include "social/team/team_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

constexpr int64_t kNobody = -1;  // robots have no id until they are partners

class PartnerGiftPopup : public BoardPackPopup<PartnerActivityController> {
 public:
  static constexpr Address<PartnerGiftPopup> kAddress{"Activities/Partner/UIPartnerGiftPack"};

 private:
  void Refresh() override {
    left_->SetText(
        FilledText("&key.UI_partner_packCount", Format("{0}/{1}", Pair().PacksLeft(), Pair().Base().BuyLimit)));
    Pair().PacksLeft() ? Offer() : View().SoldOut();
  }
  bool SellsAgain() const override { return Pair().PacksLeft() > 0; }
  int32_t ShopId() const override { return Pair().Base().ShopId; }
  Bound<Label> left_{this, "Root/Left"};
};
// Warns the player who leaves after the end that they still have tokens.
class UIPartnerQuitPopup : public EventPopup {
 public:
  static constexpr Address<UIPartnerQuitPopup> kAddress{"Activities/Partner/UIPartnerQuit"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    tokens_->SetText(std::to_string(Pair().Tokens()));
  }

 private:
  LiveEvent& Event() override { return Pair(); }
  void OnExit() {
    Pair().Clear();
    DoViewClose();
    CloseWheel();
  }
  void OnStay() { DoViewClose(); }
  Bound<Label> tokens_{this, "Root/Icon/Text"};
  Bound<Button> exit_{this, "Root/Buttons/QuitButton", &UIPartnerQuitPopup::OnExit};
  Bound<Button> stay_{this, "Root/Buttons/StayButton", &UIPartnerQuitPopup::OnStay};
  Bound<Button> close_{this, "Root/CloseButton", &UIPartnerQuitPopup::OnStay};
};
class PartnerRewardInfoPopup : public LadderPopup {
 public:
  static constexpr Address<PartnerRewardInfoPopup> kAddress{"Activities/Partner/UIPartnerRewList"};
  void OnViewOpen(ViewParam param) override {
    LadderPopup::OnViewOpen(std::move(param));
    ShowSteps(Pair().Ladder(), Pair().Shown(), Pair().FirstLook());
  }

 private:
  LiveEvent& Event() override { return Pair(); }
};
class PartnerEntryPopup : public EventIntro {
 public:
  static constexpr Address<PartnerEntryPopup> kAddress{"Activities/Partner/UIPartnerStart"};

 private:
  LiveEvent& Event() override { return Pair(); }
  void OnPlay(LobbyTurn turn) override { OpenWheel(std::move(turn)); }
};

// Lets the player find a partner, by accepting an invitation or by inviting robots or the team. Closes once there is
// one.
class PartnerInvitePopup : public EventPopup {
 public:
  static constexpr Address<PartnerInvitePopup> kAddress{"Activities/Partner/UIPartnerInvite"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    ShowOffer();
    if (TheTeam().HasTeam()) LookForMates().Detach();
    Ref<Node> pattern = rows_->Child(0);
    pattern->SetActive(false);
    for (size_t i = 0; i < offers_.size(); ++i) {
      auto row = Copy(pattern, rows_);
      row->SetActive(true);
      row->SetName("Robot" + std::to_string(i));
      row->Find<Button>("InviteButton")->Clicked.Add({this, [this, i] { Ask(i).Detach(); }});
    }
    ShowRobots();
    ShowTeam();
    EventDispatcher::Instance().AddEventListener(EventName::TEAM_SEND_JOINPARTNER_SUCCESS, this,
                                                 &PartnerInvitePopup::OnClose);
    auto lessons = GuideSubSystem::Instance();
    if (rows_->ChildCount() > 1)
      lessons->RegisterTarget(GuideTargetType::PartnerInviteBtn, rows_->Child(1)->Find("InviteButton"));
    lessons->Trigger(GuideTrigger::PartnerInviteOpen);
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationInvitePageShow, "click", Asked(),
                          PartnerInvites::Instance().Count());
  }

 private:
  LiveEvent& Event() override { return Pair(); }
  bool StaysForClaims() override { return false; }
  int32_t Asked() const { return int32_t(std::ranges::count_if(offers_, &PartnerOffer::asked)); }

  // --- the invitation to the player: from a team mate or, if there is none, from a robot
  void ShowOffer() {
    offer_->SetActive(Pair().HasTables() && !Pair().Record()->teamInviteMe);
    if (!offer_->Active()) return;
    auto* mate = PartnerInvites::Instance().First();
    asks_ = mate ? *mate : DrawPartnerRobot();
    ShowPlayer(offer_, mate ? mate->from : kNobody, asks_.name, asks_.look);
    offerText_->SetKey("&key.UI_partner_offer");
  }
  // Updates the list of invitations, because the chat only has the one that it fetched last.
  Task<> LookForMates() {
    co_await PartnerInvites::Instance().Ask();
    ShowTeam();
    // A team mate whose invitation is shown may have found another partner.
    if ((asks_.id || PartnerInvites::Instance().First()) && yes_->interactable) ShowOffer();
  }
  Task<> CountDown() {
    for (int32_t left = kWait; left > 0 && !yes_->interactable; --left) {
      offerText_->SetText(FilledText("&key.UI_partner_invitingCount", std::to_string(left)));
      co_await Seconds(1);
    }
  }
  void OnAccept() { Accept().Detach(); }
  Task<> Accept() {
    yes_->SetInteractable(false);
    no_->SetInteractable(false);
    const PartnerInvite who = asks_;
    CountDown().Detach();
    if (co_await PartnerInvites::Instance().AcceptOn("invite_page", who)) co_return Paired();
    yes_->SetInteractable(true);
    no_->SetInteractable(true);
    offerText_->SetKey("&key.UI_partner_offer");
    if (who.id) LookForMates().Detach();
  }
  void OnDecline() {
    Pair().Record()->teamInviteMe = true;
    offer_->SetActive(false);
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationRejectInvitation, TheTeam().TeamName(), asks_.from);
  }
  void Paired() {
    Pair().Record()->teamInviteMe = true;
    DoViewClose();
  }

  // --- robots that the player can invite
  void ShowRobots() {
    for (size_t i = 0; i < offers_.size(); ++i) {
      auto row = rows_->Child(i + 1);
      ShowPlayer(row, kNobody, offers_[i].robot.name, offers_[i].robot.look);
      row->Find("InviteButton")->SetActive(!offers_[i].asked);
      row->Find("DescText")->SetActive(offers_[i].asked);
    }
  }
  Task<> Ask(size_t i) {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PartnerInviteBtn);
    if (offers_[i].asked) co_return;
    const PartnerInvite robot = offers_[i].robot;
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationInviteRobot, TheTeam().TeamName(), Asked(),
                          PartnerInvites::Instance().Count());
    offers_[i].asked = true;
    ShowRobots();
    if (co_await PartnerInvites::Instance().Join(robot)) {
      BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationFormTeamSuccess, TheTeam().TeamName(), 0, "invite_robot");
      co_return Paired();
    }
    offers_[i].asked = false;
    ShowRobots();
    FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_partner_inviteFailed"));
  }

  // --- the player's team
  void ShowTeam() {
    const bool asked = Pair().HasTables() && Pair().Record()->sendInviteState;
    team_->SetInteractable(!asked);
    teamText_->SetKey(asked ? "&key.UI_partner_waiting" : "&key.UI_partner_askTeam");
  }
  void OnTeam() { AskTeam().Detach(); }
  Task<> AskTeam() {
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationOneClickInvite, TheTeam().TeamName(), Asked(),
                          PartnerInvites::Instance().Count());
    team_->SetInteractable(false);
    co_await PartnerInvites::Instance().Invite();
    ShowTeam();
  }
  void OnClose() { DoViewClose(); }

  static constexpr int32_t kWait = 15;                   // seconds; as long as the timeout of a request
  std::vector<PartnerOffer>& offers_ = PartnerOffers();  // called once: the next call may draw other robots
  PartnerInvite asks_;
  Bound<Node> offer_{this, "Root/List/Viewport/Content/Receive"};
  Bound<Label> offerText_{this, "Root/List/Viewport/Content/Receive/DescText"};
  Bound<Button> yes_{this, "Root/List/Viewport/Content/Receive/OKButton", &PartnerInvitePopup::OnAccept};
  Bound<Button> no_{this, "Root/List/Viewport/Content/Receive/NOButton", &PartnerInvitePopup::OnDecline};
  Bound<Node> rows_{this, "Root/List/Viewport/Content/Rows"};
  Bound<Button> team_{this, "Root/BtnInvite", &PartnerInvitePopup::OnTeam};
  Bound<Label> teamText_{this, "Root/BtnInvite/Text"};
  Bound<Button> close_{this, "Root/CloseButton", &PartnerInvitePopup::OnClose};
};
GAME_VIEW(PartnerGiftPopup);
GAME_VIEW(UIPartnerQuitPopup);
GAME_VIEW(PartnerRewardInfoPopup);
GAME_VIEW(PartnerEntryPopup);
GAME_VIEW(PartnerInvitePopup);
GAME_VIEW(PartnerWinStreakView);

// --- the lobby

bool Introduce(LobbyTurn turn) {
  if (!Pair().Introduces() || !OpenInTurn<PartnerEntryPopup>(std::move(turn))) return false;
  Pair().Start();
  return true;
}
std::string TimeText() { return Pair().IsOpen() ? "" : Texts::Get().Get("&key.UI_exchange_end"); }
class PartnerGateView : public EventEntry {
  LiveEvent& Event() override { return Pair(); }
  std::string Icon() const override { return "wheel"; }
  bool Shown() override {
    Pair().Follow();
    if (Pair().HasPartner() || Pair().IsOnGoing()) ShowPartner();
    return Pair().IsOpen() || Pair().CanShow();
  }
  // Shows the partner's picture on the button. An empty one means that the player has no partner yet.
  void ShowPartner() {
    const bool known = Pair().HasPartner(), had = bool(head_);
    if (!head_) {
      head_ = MakeChild("Common/Head", SceneObject(), false);
      head_->Rectangle()->SetAnchoredPosition({-48, -8});  // below the tag
      head_->SetScale(0.4f);
    }
    if (const bool sways = Pair().CallsPlayer(); sways != std::exchange(sways_, sways)) {
      KillTweens(head_);
      head_->SetAngles({0, 0, sways ? -9.f : 0.f});
      if (sways) RotateTo(head_, {0, 0, 9}, 0.5f).SetEase(Ease::InOutSine).SetLoops(-1, true);
    }
    if (had && known == known_) return;
    known_ = known;
    if (!known) return head_->Find<Image>("Icon")->SetSprite("UIIconAllAtlas/nobody");
    auto& partner = Pair().Partner();
    CommonUtils::UpdateAvatarShow(head_, partner.avatarId, partner.frameId, partner.badge);
  }
  LobbyFace Face() override {
    return WithTime({.text = TimeText(),
                     .claim = Pair().IsNews() || Pair().HasStage(),
                     .stock = Pair().HasPartner() ? Pair().Tokens() : 0,
                     .tag = Pair().IsValid() ? "x" + std::to_string(Pair().Pay(false)) : ""});
  }
  int32_t TakeGained() override { return Pair().TakeGained(); }
  void OnTap() override {
    if (!Introduce({})) OpenWheel();
  }
  Ref<Node> head_;
  bool known_ = false, sways_ = false;  // known_: the partner's picture is shown
};
class PartnerGiftGateView : public EventEntry {
  LiveEvent& Event() override { return Pair(); }
  std::string Icon() const override { return "gift"; }
  bool Shown() override { return Pair().SellsPack() && Pair().PacksLeft(); }
  LobbyFace Face() override { return WithTime({.text = TimeText()}); }
  void OnTap() override { OpenPartnerPack(); }
};

bool ShowStage(LobbyTurn turn) {
  Pair().Follow();  // a robot may have scored since the last visit
  // The wheel can still be used in the claim time after the end.
  return Pair().CanShow() && (Pair().HasStage() || Pair().InReward()) && OpenWheel(std::move(turn));
}
bool Invite(LobbyTurn turn) { return Introduce(turn) || OpenWhenDue(Pair(), std::move(turn), &OpenWheel); }
template <bool won>
bool ShowsStreak() {
  return Pair().IsValid() && (won || Pair().Streak(true) > 0);
}
const bool joined =
    RegisterLobbyEntry(
        {"ButtonPartner", &kViewKind<PartnerGateView>, kClassicPage | kTMatchPage, nullptr, "wheel", "green"}) &&
    RegisterLobbyEntry({"ButtonPartnerGiftPack", &kViewKind<PartnerGiftGateView>, kClassicPage | kTMatchPage, nullptr,
                        "gift", "green"}) &&
    JoinLobby({.name = "Partner", .prize = &ShowStage, .invites = &Invite}) &&
    RegisterLevelPanel({"Partner", LevelMoment::Won, &ShowsStreak<true>, kViewKind<PartnerWinStreakView>}) &&
    RegisterLevelPanel({"Partner", LevelMoment::AtStake, &ShowsStreak<false>, kViewKind<PartnerWinStreakView>}) &&
    RegisterLevelGain("Partner",
                      [](bool) { return TMatchRewardItemData{"UIIconAllAtlas", "wheel", true, Pair().Pay(true)}; });

}  // namespace

void OpenPartnerPack() { UIViewSystem::Instance()->Open<PartnerGiftPopup>(); }
void OpenPartnerExit() { UIViewSystem::Instance()->Open<UIPartnerQuitPopup>(); }
void OpenPartnerInvites() { UIViewSystem::Instance()->Open<PartnerInvitePopup>(); }
void OpenPartnerLadder(Callback<void()> then) {
  UIViewSystem::Instance()->Open<PartnerRewardInfoPopup>(std::make_shared<LadderPopup::Param>(std::move(then)));
}
