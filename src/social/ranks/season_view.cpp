// The leaderboards of the season: a page of the lobby, or a window of its own.
#include <span>

#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/team.h"
#include "core/services/texts_service.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"
#include "lobby/lobby_entries.h"
#include "social/player_look.h"
#include "social/ranks/season.h"
#include "social/team/team_manager.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "ui/fly/fly_system.h"
#include "ui/lists/table_view.h"
#include "ui/popup.h"
#include "ui/widgets/countdown.h"
#include "ui/widgets/gold_name.h"

using namespace engine;

namespace {

using List = LeaderBoardManager::List;
LeaderBoardManager& Seasons() { return *LeaderBoardManager::Instance(); }

constexpr size_t kPodium = 3;
constexpr float kRow = 130, kPodiumRow = 400, kFameRow = 520, kSeasonBar = 94;
constexpr int32_t kMostShown = 200;

// Shows a row with either a player's head or a team's badge.
void ShowRow(Ref<Node> place, const SeasonRow& row, bool teams) {
  auto emblem = place->FindDeep("Emblem");
  place->FindDeep("Head")->SetActive(!teams);
  emblem->SetActive(teams);
  auto team = place->FindDeep("TeamName")->Get<Label>();
  if (teams) {
    emblem->Get<Image>()->SetSprite(TeamBadge(row.badge));
    auto name = place->FindDeep("Name")->Get<Label>();
    name->SetText(row.name.empty() ? row.teamName : row.name);
    CommonUtils::TryToAddGoldNameEffect(name, 0, true, true);  // removes the effect of a player shown here before
  } else {
    ShowPlayer(place, row.id, row.name, row.look);
  }
  team->SetText(row.teamName);
  team->node()->SetActive(!teams && row.team > 0);
  place->FindDeep("Score")->Get<Label>()->SetText(std::to_string(row.score));
  auto button = place->Get<Button>();
  button->Clicked.Clear();
  if (row.team > 0) button->Clicked.Add({place.get(), [id = row.team] { TheTeam().ShowTeam(id); }});
}

// Shows the first three places of a list or of a past season.
class PodiumCell : public TableViewCell {
 public:
  void Fill(std::span<const SeasonRow> best, bool teams, const std::string& title) {
    title_->SetActive(!title.empty());
    titleText_->SetText(title);
    for (size_t i = 0; i < kPodium; ++i) {
      auto place = places_->Child(i);
      const bool taken = i < best.size();
      place->Find("Taken")->SetActive(taken);
      place->Find("Free")->SetActive(!taken);
      if (taken) ShowRow(place->Find("Taken"), best[i], teams);
      auto badge = place->FindDeep("TeamBadge");  // only shown for past seasons
      badge->SetActive(taken && !title.empty() && best[i].team > 0);
      if (taken) badge->Get<Image>()->SetSprite(TeamBadge(best[i].badge));
    }
  }

 private:
  Bound<Node> title_{this, "Title"};
  Bound<Label> titleText_{this, "Title/Text"};
  Bound<Node> places_{this, "Places"};
};

void ShowPlaced(Ref<Node> cell, const SeasonRow& row, bool teams, bool own) {
  ShowRow(cell, row, teams);
  cell->Find("Own")->SetActive(own);
  cell->FindDeep("Rank")->Get<Label>()->SetText(row.rank > kMostShown ? "200+" : std::to_string(row.rank));
}

struct Page {
  List list;
  bool fame = false;     // the best of all seasons
  bool seasons = false;  // can also show the last season
  bool pins = false;     // the player's row stays in view
};
constexpr Page kPages[] = {{List::Global, false, true, true},
                           {List::Local, false, false, true},
                           {List::Global, true},
                           {List::Teams, false, true}};

class UiLeaderBoardMainView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    table_->Init(
        {.numberOfCells = {this, &UiLeaderBoardMainView::Count},
         .sizeOfIndex = {this, [this](int32_t index) { return Shown().fame ? kFameRow
                                                              : index      ? kRow
                                                                           : kPodiumRow; }},
         .transformOfIndex = {this, &UiLeaderBoardMainView::MakeCell},
         .onInitCell = {this, &UiLeaderBoardMainView::Fill},
         .identifierOfIndex = {
             this, [this](int32_t index) { return std::string(Shown().fame || !index ? "podium" : "row"); }}});
    table_->OnPullDelegate = {this, [this](bool) { Ask(); }};
    for (size_t i = 0; i < std::size(kPages); ++i)
      tabs_->Child(i)->Get<Toggle>()->Changed.Add({this, [this, i](bool on) {
                                                     if (on) Show(i);
                                                   }});
    Seasons().Changed.Add({this, [this] {
                             // A season may have ended.
                             if (boards_->Active() && !Shown().fame && !HasFailed()) Ask();
                             Refresh();
                           }});
    auto& bus = EventDispatcher::Instance();
    bus.AddEventListener(TeamNetworkConnectedEvent::kName, this, &UiLeaderBoardMainView::OnNetwork);
    bus.AddEventListener(TeamNetworkDisconnectEvent::kName, this, &UiLeaderBoardMainView::OnNetwork);
    bus.Listen(this, &UiLeaderBoardMainView::OnPause);
    OnNetwork();
    // The first time, the page explains by itself what the badges are for.
    auto& record = GetStorage<StorageTeam>();
    if (TheTeam().IsConnected() && !record.showedLeaderBoardHelp) record.showedLeaderBoardHelp = Seasons().ShowHelp();
  }
  void OnViewUpdate(float deltaTime) override {
    UIView::OnViewUpdate(deltaTime);
    PlacePin();
  }

 private:
  const Page& Shown() const { return kPages[page_]; }
  const SeasonBoard& Board() const { return Seasons().Board(Shown().list, last_); }
  void OnNetwork() {
    const bool connected = TheTeam().IsConnected();
    offline_->SetActive(!connected);
    boards_->SetActive(connected);
    Show(page_);
  }
  void OnPause(const OnApplicationPauseEvent& event) {
    if (!event.pause && boards_->Active()) Ask();  // the player may have been away for long
  }
  void Show(size_t page) {
    page_ = page;
    last_ = false;
    for (size_t i = 0; i < std::size(kPages); ++i) tabs_->Child(i)->Get<Toggle>()->SetOn(i == page, false);
    fresh_ = true;
    if (!boards_->Active()) return;  // OnNetwork shows them once there is a connection
    Ask();
    Refresh();
  }
  void Ask() { Shown().fame ? Seasons().AskFame() : Seasons().Ask(Shown().list, last_); }
  bool HasFailed() const { return Seasons().HasFailed(Shown().list, last_); }
  void OnRetry() {
    Ask();
    Refresh();
  }
  void Refresh() {
    if (!boards_->Active()) return;
    season_->SetActive(Shown().seasons);
    RectOf(ranks_).SetOffsets({}, {0, Shown().seasons ? -kSeasonBar : 0});
    time_->SetActive(!last_ && Seasons().SeasonEnd());
    if (Seasons().SeasonEnd()) time_->Get<Countdown>()->Until(Seasons().SeasonEnd());
    lastSeason_->node()->SetActive(Seasons().HasLastSeason());
    lastSeason_->node()->Find<Label>("Text")->SetKey(last_ ? "&key.UI_rank_season_now" : "&key.UI_rank_season_last");
    help_->node()->SetActive(Shown().list == List::Teams || Seasons().Badges());
    const int32_t count = Count();
    table_->ReloadData(fresh_ ? TableView::ReloadType::ScrollTo : TableView::ReloadType::Keep);
    fresh_ = fresh_ && !count;
    failed_->SetActive(!count && HasFailed());
    empty_->SetActive(!count && !HasFailed() && Seasons().HasAnswer(Shown().list, last_));
  }
  void OnLastSeason() {
    last_ = !last_;
    fresh_ = true;
    Ask();
    Refresh();
  }
  void OnHelp() {
    if (Shown().list == List::Teams)
      FlySystem::Instance().ShowTip(Texts::Get().Get("&key.LeaderBoardTeamScoreTips"));
    else
      Seasons().ShowHelp();
  }

  // Returns the number of cells. The first three places share one.
  int32_t Count() {
    if (Shown().fame) return std::max(1, int32_t(Seasons().Fame().size()));  // no season has ended yet: free places
    const size_t rows = Board().rows.size();
    return int32_t(rows > kPodium ? rows - kPodium + 1 : std::min<size_t>(rows, 1));
  }
  Ref<TableViewCell> MakeCell(int32_t index) {
    if (Shown().fame || index == 0) return table_->CellFrom<PodiumCell>("Prefabs/UI/UIRankingList/Podium", index);
    return table_->CellFrom("Prefabs/UI/UIRankingList/SeasonRow", index);
  }
  void Fill(Ref<TableViewCell> cell, int32_t index) {
    const bool teams = Shown().list == List::Teams;
    if (Shown().fame) {
      if (Seasons().Fame().empty()) return static_cast<PodiumCell&>(*cell).Fill({}, false, "");
      auto& season = Seasons().Fame()[size_t(index)];
      return static_cast<PodiumCell&>(*cell).Fill(season.best, false, season.Name());
    }
    auto& rows = Board().rows;
    if (index == 0)
      return static_cast<PodiumCell&>(*cell).Fill(std::span(rows).first(std::min(rows.size(), kPodium)), teams, "");
    const size_t at = size_t(index) + kPodium - 1;
    ShowPlaced(cell->node(), rows[at], teams, int32_t(at) == Board().own);
  }

  // Shows a copy of the player's row at the edge of the list beyond which the row lies.
  void PlacePin() {
    const auto* own = Shown().pins && !last_ && boards_->Active() ? Board().Own() : nullptr;
    const int32_t at = own ? std::max(0, Board().own - int32_t(kPodium) + 1) : 0;
    bool above = own && at < table_->FirstShown(), below = own && at > table_->LastShown();
    if (auto cell = own ? table_->GetCell(at) : nullptr) {  // cells can also lie beyond the edges
      const float y = table_->node()->ToLocal(cell->node()->WorldPosition()).y;
      const Rect seen = RectOf(table_->node()).Area();
      above = y > seen.y + seen.height;
      below = y < seen.y;
    }
    pin_->SetActive(above || below);
    if (!above && !below) return;
    const float side = above ? 1 : 0;
    RectOf(pin_).Set({0.5f, side}, {0.5f, side}, {0.5f, side}, {}, RectOf(pin_).SizeDelta());
    if (pinned_ == own) return;
    pinned_ = own;
    ShowPlaced(pin_, *own, false, true);
  }

  size_t page_ = 0;
  bool last_ = false;
  bool fresh_ = true;  // another list was chosen: scroll to its start
  const SeasonRow* pinned_ = nullptr;
  Bound<Node> tabs_{this, "MenuBarGroup"};
  Bound<Node> boards_{this, "Boards"};
  Bound<Node> offline_{this, "NONetworkGroup"};
  Bound<Node> season_{this, "SeasonGroup"};
  Bound<Node> time_{this, "SeasonTime"};
  Bound<Button> lastSeason_{this, "LastSeasonButton", &UiLeaderBoardMainView::OnLastSeason};
  Bound<Button> help_{this, "TipsButton", &UiLeaderBoardMainView::OnHelp};
  Bound<TableView> table_{this, "RankList"};
  Bound<Node> ranks_{this, "Ranks"};
  Bound<Node> empty_{this, "EmptyText"};
  Bound<Node> failed_{this, "Failed"};
  Bound<Button> retry_{this, "RetryButton", &UiLeaderBoardMainView::OnRetry};
  Bound<Node> pin_{this, "OwnPin"};
};

class LeaderBoardMainPopup : public UIPopup {
 public:
  static constexpr Address<LeaderBoardMainPopup> kAddress{"UIRankingList/UIRankingList"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    AddChildView<UiLeaderBoardMainView>(SceneObject());
  }
};
GAME_VIEW(LeaderBoardMainPopup);

const bool joined = RegisterLobbyPage(
    {UILobbyNavigationBarViewUIType::Rank, &kViewKind<UiLeaderBoardMainView>, &kViewKind<LeaderBoardMainPopup>});

}  // namespace
