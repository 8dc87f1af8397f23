// The windows about teams: details of a team, changing to another team, choosing a badge, and what teams are for.
#include <initializer_list>

#include "config/localization_manager.h"
#include "core/events/lobby.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/team_event_service.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "social/player_look.h"
#include "social/team/team_rows.h"
#include "social/team/team_views.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "ui/bubbles/bubbles.h"
#include "ui/notices/notice.h"
#include "ui/view_system.h"
#include "ui/widgets/disable_briefly.h"

using namespace engine;

namespace {

TeamRecord SampleTeam() {
  TeamRecord team{.id = 1,
                  .leader = 1,
                  .name = "Sunny Side",
                  .desc = "We help each other!",
                  .badge = 7,
                  .weeklyHelps = 12,
                  .memberCount = 3};
  for (int64_t id : {1, 2, 3})
    team.members.push_back({id, "Player" + std::to_string(id), "", int32_t(40 - id * 5), int32_t(6 - id)});
  return team;
}

struct TeamReplaceParam : TeamViewParam {
  TeamReplaceParam(TeamRecord before, TeamRecord next) : TeamViewParam(std::move(next)), before(std::move(before)) {}
  TeamRecord before;
};
// Returns why the player can't join the team; null: they can.
const char* WhyNot(const TeamRecord& team) {
  auto& rules = TheTeam().Rules();
  if (int32_t(team.members.size()) >= rules.memberMax) return "&key.UI_common_notice6";
  return Currency::Get().MainLevel() < team.requireLevel ? "&key.UI_team_40" : nullptr;
}

// Returns the texts of these keys as paragraphs. Null keys are skipped.
std::string Paragraphs(std::initializer_list<const char*> keys) {
  std::string all;
  for (const char* key : keys)
    if (key) all += (all.empty() ? "" : "\n\n") + LocalizationManager::Instance().GetLocalizedString(key);
  return all;
}
// Returns what becomes of the player's team if they leave it; null: nothing changes.
const char* WithoutPlayer(const TeamRecord& team) {
  if (team.members.size() == 1) return "&key.UI_team_leave_last";
  return IsMe(team.leader) ? "&key.UI_team_leave_leader" : nullptr;
}

void GoToTeam() {
  JumpToLobbyNavigationTypeEvent jump;
  jump.type = UILobbyNavigationBarViewUIType::Team;
  EventDispatcher::Instance().DispatchEvent(jump);
}
// Joins a team and opens its page, because the player may have come from a leaderboard.
Task<> Join(int64_t id) {
  if (co_await TheTeam().JoinTeam(id)) GoToTeam();
}

// Asks for confirmation before the player leaves a team whose event is still running.
class UITeamQuitPopup : public NoticeController {
 public:
  static constexpr Address<UITeamQuitPopup> kAddress{"UIGuild/UIGuildQuit"};
};
GAME_VIEW(UITeamQuitPopup);

// A question with texts of its own. No code opens it yet: a derived class would set the texts and handle the answer.
// Only the close button closes the window.
class UITeamDialogController : public UIPopup {
 public:
  static constexpr Address<UITeamDialogController> kAddress{"UIGuild/UIGuildDialog"};

 protected:
  virtual void OnYes() {}
  virtual void OnNo() {}
  Bound<Label> titleText_{this, "TitleText"}, messageText_{this, "TipsText"};

 private:
  Bound<Button> yes_{this, "YesButton", &UITeamDialogController::OnYes};
  Bound<Button> no_{this, "NoButton", &UITeamDialogController::OnNo};
};
GAME_VIEW(UITeamDialogController);

class UiTeamDetailController : public TeamWindow {
 public:
  static constexpr Address<UiTeamDetailController> kAddress{"UIGuild/UIGuildLookUp"};
  static ViewParam Sample() { return std::make_shared<TeamViewParam>(SampleTeam()); }
  void OnViewOpen(ViewParam param) override {
    TeamWindow::OnViewOpen(param);
    team_ = std::static_pointer_cast<TeamViewParam>(param)->team;
    ownTeam_ = TheTeam().TeamId();
    TheTeam().Changed.Add({this, &UiTeamDetailController::OnTeam});
    members_ = New<MemberRows>(list_);
    bubble_ = AddChildView<DescBubbleView>(bubbleNode_);
    badge_->SetSprite(TeamBadge(team_.badge));
    name_->SetText(team_.name);
    desc_->SetText(team_.desc);
    const bool own = IsOwn();
    edit_->node()->SetActive(own && IsMe(team_.leader));
    leave_->node()->SetActive(own);
    join_->node()->SetActive(!own && TheTeam().IsUnlocked());
    if (!own) TheTeam().AskOwn().Detach();  // the question before changing teams depends on its members
    Refresh();
  }

 private:
  bool IsOwn() const { return team_.id == TheTeam().TeamId(); }
  void Refresh() {
    count_->SetText(Format("{0}/{1}", team_.members.size(), TheTeam().Rules().memberMax));
    score_->SetText(std::to_string(team_.Score()));
    helps_->SetText(std::to_string(team_.weeklyHelps));
    level_->SetText(std::to_string(team_.requireLevel));
    members_->Show(team_);
  }
  void OnTeam() {
    if (ownTeam_ != TheTeam().TeamId()) return DoViewClose();
    if (!IsOwn() || !TheTeam().Own()) return;
    team_ = *TheTeam().Own();
    Refresh();
  }
  // Opens the team's page, too, because the player may have come from a leaderboard.
  void OnEdit() {
    OpenTeamForm();
    GoToTeam();
    DoViewClose();
  }
  void OnJoin() {
    DisableBriefly(join_);
    if (TheTeam().HasTeam()) {
      const TeamRecord before =
          TheTeam().Own() ? *TheTeam().Own() : TeamRecord{.name = TheTeam().TeamName(), .badge = TheTeam().Badge()};
      UIViewSystem::Instance()->Open("UiTeamReplaceController", std::make_shared<TeamReplaceParam>(before, team_));
      return DoViewClose();
    }
    BiUtil::SendGameEvent(BiUtil::GameEventJoinTeamClick, team_.name, "2");
    if (const char* why = WhyNot(team_)) {
      bubble_->SetText(why);
      if (!bubble_->SceneObject()->Active()) bubble_->CheckShow();
    } else {
      Join(team_.id).Detach();
    }
  }
  void OnLeave() {
    auto question = std::make_shared<NoticeUIData>();
    question->TitleString = "&key.UI_ck_exit_text1";
    const bool collects = TeamEvent::Get().IsCollecting();
    question->DescString = Paragraphs({team_.members.size() > 1 ? "&key.UI_team_32" : nullptr, WithoutPlayer(team_),
                                       collects ? "&key.UI_team_leave_treasure" : nullptr});
    question->HasCancelButton = true;
    question->OKButtonText = "&key.UI_button_yes";
    question->OKCallback = {&TheTeam(), [] {
                              BiUtil::SendGameEvent(BiUtil::GameEventLevelTeamClick, TheTeam().TeamName(),
                                                    TheTeam().MemberCount());
                              TheTeam().LeaveTeam().Detach();
                            }};
    if (collects)
      UIViewSystem::Instance()->Open<UITeamQuitPopup>(question);
    else
      CommonUtils::OpenCommonConfirmWindow(question);
  }

  TeamRecord team_;
  int64_t ownTeam_ = 0;
  Own<MemberRows> members_;
  Ref<DescBubbleView> bubble_;
  Bound<Image> badge_{this, "Badge"};
  Bound<Label> name_{this, "NameText"};
  Bound<Label> desc_{this, "DescText"};
  Bound<Label> count_{this, "CountText"};
  Bound<Label> score_{this, "Text", "Score"};
  Bound<Label> helps_{this, "Text", "Helps"};
  Bound<Label> level_{this, "Text", "Level"};
  Bound<TableView> list_{this, "Members"};
  Bound<Node> bubbleNode_{this, "Bubble"};
  Bound<Button> edit_{this, "EditButton", &UiTeamDetailController::OnEdit};
  Bound<Button> leave_{this, "LeaveButton", &UiTeamDetailController::OnLeave};
  Bound<Button> join_{this, "JoinButton", &UiTeamDetailController::OnJoin};
};
GAME_VIEW(UiTeamDetailController);

class UiTeamReplaceController : public TeamWindow {
 public:
  static constexpr Address<UiTeamReplaceController> kAddress{"UIGuild/UIGuildReplace"};
  static ViewParam Sample() { return std::make_shared<TeamReplaceParam>(SampleTeam(), SampleTeam()); }
  void OnViewOpen(ViewParam param) override {
    TeamWindow::OnViewOpen(param);
    auto& teams = *std::static_pointer_cast<TeamReplaceParam>(param);
    next_ = teams.team;
    nowName_->SetText(teams.before.name);
    nowBadge_->SetSprite(TeamBadge(teams.before.badge));
    nextName_->SetText(next_.name);
    nextBadge_->SetSprite(TeamBadge(next_.badge));
    desc_->SetText(Paragraphs({"&key.UI_team_replace", WithoutPlayer(teams.before)}));
    FitFrame(*desc_, 120);
  }

 private:
  void OnYes() {
    if (const char* why = WhyNot(next_)) return TheTeam().Notify(why);
    Join(next_.id).Detach();
    DoViewClose();
  }
  TeamRecord next_;
  Bound<Label> desc_{this, "DescText"};
  Bound<Label> nowName_{this, "NameText", "NowGuild"};
  Bound<Image> nowBadge_{this, "Badge", "NowGuild"};
  Bound<Label> nextName_{this, "NameText", "NewGuild"};
  Bound<Image> nextBadge_{this, "Badge", "NewGuild"};
  Bound<Button> yes_{this, "YesButton", &UiTeamReplaceController::OnYes};
  Bound<Button> no_{this, "NoButton", &UiTeamReplaceController::DoViewClose};
};
GAME_VIEW(UiTeamReplaceController);

class UiTeamBadgeController : public TeamWindow {
 public:
  static constexpr Address<UiTeamBadgeController> kAddress{"UIGuild/UIGuildIcon"};
  void OnViewOpen(ViewParam param) override {
    TeamWindow::OnViewOpen(std::move(param));
    for (int32_t badge = 1; badge <= kTeamBadges; ++badge) {
      auto cell = Instantiate("Prefabs/UI/UIGuild/GuildIcon", content_);
      cell->Find<Image>("Icon")->SetSprite(TeamBadge(badge));
      cell->Get<Button>()->Clicked.Add({this, [this, badge] { Choose(badge); }});
    }
  }

 private:
  void Choose(int32_t badge) {
    TeamCreateOnSetBadgeEvent chosen;
    chosen.badge = badge;
    EventDispatcher::Instance().DispatchEvent(chosen);
    DoViewClose();
  }
  Bound<Node> content_{this, "Content"};
};
GAME_VIEW(UiTeamBadgeController);

class UiTeamGuideController : public UIPopup {
 public:
  static constexpr Address<UiTeamGuideController> kAddress{"UIGuild/UIGuildForetell"};

 private:
  void OnJoin() {
    GoToTeam();
    DoViewClose();
  }
  Bound<Button> join_{this, "JoinButton", &UiTeamGuideController::OnJoin};
};
GAME_VIEW(UiTeamGuideController);

const bool told = JoinLobby({.name = "TeamGuide", .news = [](LobbyTurn turn) {
                               auto& record = GetStorage<StorageTeam>();
                               if (record.hasShowGuide || !TheTeam().GuideIsDue() ||
                                   !OpenInTurn<UiTeamGuideController>(std::move(turn)))
                                 return false;
                               record.hasShowGuide = true;
                               return true;
                             }});

}  // namespace
