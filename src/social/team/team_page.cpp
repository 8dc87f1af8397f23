/*
 * Shows the player's team in the lobby: its members if there is a team, otherwise teams to join.
 * Show asks the server, and ReadMembers or ReadTeams turns the answer into rows_, which the table
 * draws through TeamCell. A tapped cell hands its team's id back to the page, which has
 * TeamManager join it. Joining and leaving don't touch the list themselves; their success events
 * start Show again. The same page serves as a lobby page and as the content of a popup.
 */
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/services/currency_service.h"
#include "engine/ui/graphic.h"
#include "items/player_info.h"
#include "lobby/lobby_entries.h"
#include "lobby/pass_offer.h"
#include "net/api_manager.h"
#include "net/protocol/team_api.pb.h"
#include "progress/clock.h"
#include "social/team/team_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/lists/table_view.h"
#include "ui/notices/notice.h"
#include "ui/popup.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

// A team that can be joined, or a member of the player's own.
struct TeamRow {
  // Members keep this 0, which is how a cell tells the two kinds of row apart.
  int64_t team = 0;  // 0: a member
  // The count is the number of members for a team, but the level text for a member.
  std::string name, count;
  PlayerExtraInfo look = {};
};

class TeamCell : public TableViewCell {
 public:
  Callback<void(int64_t)> onJoin;
  // Switches each part on or off for both kinds of row, so a cell that showed a team can show a
  // member next without leftovers.
  void Fill(const TeamRow& row) {
    team_ = row.team;
    name_->SetText(row.name);
    count_->SetText(row.count);
    emblem_->SetActive(team_ != 0);
    join_->node()->SetActive(team_ != 0);
    head_->SetActive(!team_);
    CommonUtils::TryToAddGoldNameEffect(name_, row.look.nameEffectEndTime, false, true);
    if (!team_) CommonUtils::UpdateAvatarShow(head_, row.look.avatar, row.look.avatarFrame, row.look.badge);
  }

 private:
  void OnJoin() { onJoin(team_); }
  int64_t team_ = 0;
  Bound<Node> emblem_{this, "Emblem"};
  Bound<Node> head_{this, "Head"};
  Bound<Label> name_{this, "Name"};
  Bound<Label> count_{this, "Count"};
  Bound<Button> join_{this, "JoinButton", &TeamCell::OnJoin};
};

// Teams to join, or the members of the one that the player has.
class TeamPage : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    // The table gets the number of rows and their contents through these callbacks, so a change to
    // rows_ has to be followed by ReloadData.
    table_->Init({.numberOfCells = {this, [this] { return int32_t(rows_.size()); }},
                  .sizeOfIndex = {this, [](int32_t) { return 150.f; }},
                  .transformOfIndex = {this,
                                       [this](int32_t index) {
                                         return table_->CellFrom<TeamCell>("Prefabs/UI/UIGuild/TeamRow", index);
                                       }},
                  .onInitCell = {this, &TeamPage::Fill}});
    for (auto event : {TeamJoinTeamSuccessEvent::kName, TeamLeaveSuccessEvent::kName})
      EventDispatcher::Instance().AddEventListener(event, this, &TeamPage::OnTeam);
    TimeTickModel::Instance()->Register({this, &TeamPage::RefreshOffer});
    // The events only report later changes, so the first fill is started by hand.
    OnTeam();
  }

 private:
  // Runs on each tick as well as from Show, so the layout follows an offer that starts or ends
  // while the page is open.
  void RefreshOffer() {
    const bool offered = Team().HasTeam() && SeasonPass::Get().IsShopShow();
    // The list's lower edge makes room for what is below it: 320 with an offer, 134 with a team
    // but no offer, 0 without a team.
    RectOf(table_->node()).SetOffsets({0, offered ? 320.f : Team().HasTeam() ? 134.f : 0.f}, {0, -110});
    passPlace_->SetActive(offered);
    offer_.Refresh(passPlace_, SeasonPass::Get().GetTeamPassBuyPrefab(), SeasonPassService::Source::Lives);
  }
  TeamManager& Team() const { return *TeamManager::Instance(); }
  void Fill(Ref<TableViewCell> made, int32_t index) {
    auto& cell = static_cast<TeamCell&>(*made);
    cell.onJoin = {this, [this](int64_t id) { Join(id).Forget(); }};
    cell.Fill(rows_[size_t(index)]);
  }
  void OnTeam() { Show().Forget(); }
  void Say(std::string text) {
    text_->SetText(text);
    // Emptying the rows before the reload leaves the text alone on the page, with no old list
    // under it.
    rows_.clear();
    table_->ReloadData();
  }
  // Several runs can overlap, as each event starts one without waiting for the last. The readers
  // therefore check the team again after their wait, before they write to rows_.
  Task<> Show() {
    auto& texts = LocalizationManager::Instance();
    leave_->node()->SetActive(Team().HasTeam());
    RefreshOffer();
    if (!TeamManager::IsUnlocked())
      co_return Say(texts.GetLocalizedStringWithFormat("&key.UI_common_function_locked_tip",
                                                       std::to_string(TeamManager::kUnlockLevel)));
    const bool came = Team().HasTeam() ? co_await ReadMembers() : co_await ReadTeams();
    if (!came) co_return Say(texts.GetLocalizedString("UI_store_common_offlineerr_text"));
    table_->ReloadData(TableView::ReloadType::ScrollTo, 0);
  }
  Task<bool> ReadMembers() {
    wire::CGetTeamDetail question;
    question.set_team_id(Team().TeamId());
    const auto answer = co_await APIManager::Instance().Ask(question);
    // If the player has left team 7 while its answer was under way, TeamId() is no longer 7 and
    // the rows stay as they are. This still returns true, because false would make Show report
    // that the player is offline.
    if (!answer || answer->team_info().team_id() != Team().TeamId()) co_return bool(answer);
    text_->SetText(answer->team_info().name());
    rows_.clear();
    for (auto& member : answer->team_info().members())
      rows_.push_back({.name = member.name(),
                       .count = LocalizationManager::Instance().GetLocalizedStringWithFormat(
                           "&key.UI_ASMR_level_id", std::to_string(member.level())),
                       .look = CommonUtils::DeserializePlayerExtraInfo(member.player_extra())});
    co_return true;
  }
  Task<bool> ReadTeams() {
    wire::CGetRecommendTeams question;
    question.set_limit(50);
    question.set_player_level(Currency::Get().MainLevel());
    const auto answer = co_await APIManager::Instance().Ask(question);
    // The same check the other way round: a list of teams that arrives after the player has joined
    // one must not replace the members.
    if (!answer || Team().HasTeam()) co_return bool(answer);
    text_->SetKey("&key.UI_team_choose");
    rows_.clear();
    for (auto& team : answer->teams())
      rows_.push_back({team.team_id(), team.name(), std::to_string(team.member_count())});
    co_return true;
  }

  Task<> Join(int64_t id) {
    // A local of the coroutine, so it is held across the wait and released when the coroutine
    // ends, after any tip. Success needs no code here, since the join event reloads the page.
    TouchLock still;
    if (!co_await Team().JoinTeam(id))
      FlySystem::Instance().ShowTip(LocalizationManager::Instance().GetLocalizedString("UI_team_refused"));
  }
  Task<> Leave() {
    TouchLock still;
    co_await Team().LeaveTeam();
  }
  void OnLeave() {
    auto question = std::make_shared<NoticeUIData>();
    question->DescString = "&key.UI_team_leave_sure";
    question->HasCancelButton = true;
    // Leave is started only from here, so cancelling the question changes nothing.
    question->OKCallback = {this, [this] { Leave().Forget(); }};
    CommonUtils::OpenCommonConfirmWindow(question);
  }

  std::vector<TeamRow> rows_;
  PassOffer offer_;
  Bound<Label> text_{this, "TeamText"};
  Bound<TableView> table_{this, "TeamList"};
  Bound<Button> leave_{this, "LeaveButton", &TeamPage::OnLeave};
  Bound<Node> passPlace_{this, "GuildGoldPass"};
};

class TeamMainPopup : public UIPopup {
 public:
  static constexpr Address<TeamMainPopup> kAddress{"UIGuild/UIGuildMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    AddChildView<TeamPage>(SceneObject());
  }

 private:
  void OnClose() { DoViewClose(); }
  Bound<Button> close_{this, "Root/CloseButton", &TeamMainPopup::OnClose};
};
GAME_VIEW(TeamMainPopup);

// The constant exists for its initializer, which registers the page and its popup during static
// initialization, without a call from elsewhere.
const bool joined =
    RegisterLobbyPage({UILobbyNavigationBarViewUIType::Team, &kViewKind<TeamPage>, &kViewKind<TeamMainPopup>});

}  // namespace
