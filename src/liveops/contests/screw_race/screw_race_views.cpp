#include <algorithm>
#include <map>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "core/services/team_service.h"
#include "core/services/texts_service.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"
#include "items/underway.h"
#include "liveops/contests/screw_race/screw_race.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/screw/play/screw_lists.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/gold_name.h"

using namespace engine;

namespace {

ActivityScrewSealSpeedRaceController& Race() { return *ActivityScrewSealSpeedRaceController::Instance(); }
std::string NameOf(const ActivityScrewSealSpeedRaceController::Runner& runner) {
  return runner.name.empty() ? Team::Get().PlayerName() : runner.name;
}
// The player is the mole, and each robot is a different toy.
std::map<std::string, std::string> ToysOf(const std::vector<ActivityScrewSealSpeedRaceController::Runner>& runners) {
  constexpr const char* kToys[] = {"rabbit", "frog", "penguin", "robot", "duck", "pig", "teddy"};
  std::map<std::string, std::string> toys;
  size_t next = 0;
  for (auto& runner : runners)
    toys[runner.name] = runner.name.empty() ? "RewardAtlas/mole_gold"
                                            : std::string("DecoCommonAtlas/") + kToys[next++ % std::size(kToys)];
  return toys;
}

void OfferNextRace(LobbyTurn turn);

class UIScrewSealSpeedRaceHelpPopUp : public HelpPopup {
 public:
  static constexpr Address<UIScrewSealSpeedRaceHelpPopUp> kAddress{"Activities/UISealSprint/UISealSprintHelp"};
};
GAME_VIEW(UIScrewSealSpeedRaceHelpPopUp);

// Shows everybody's position. A race that has a winner is settled when this window opens, and the prize is shown when
// it closes.
class UIScrewSealSpeedRaceMainPopUp : public EventPopup {
 public:
  static constexpr Address<UIScrewSealSpeedRaceMainPopUp> kAddress{"Activities/UISealSprint/UISealSprintMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    if (!Race().HasTables()) return;
    Race().CatchUpRobots();
    lanes_ = {hill_->Child(0)};
    prizes_ = AddChildView<ItemRow>(place_);
    prizes_->Show(Race().Prize());
    const auto record = Race().Record();
    const int32_t goal = std::max(1, Race().Race().WinLevel);
    stage_->SetText(
        Format("{0}  {1}/{2}", Texts::Get().Get("&key.UI_screwrace_title"), Race().Number(), Race().Races()));
    desc_->SetText(!record->hasWinner  ? FilledText("&key.UI_Dash_Desc6", goal - record->myScore)
                   : record->isSuccess ? Texts::Get().Get("&key.UI_Dash_Won")
                                       : Texts::Get().Get("&key.UI_Dash_Fail"));
    Show(goal);
    Race().MarkShown();
    decided_ = record->hasWinner;
    if (decided_ && !record->isSuccess) place_->GetOrAdd<CanvasGroup>()->SetAlpha(0.5f);  // to be won at the next try
    play_->node()->Find<Label>("Text")->SetKey(decided_ ? "&key.UI_BUTTON_Continue" : "&key.UI_button_play");
    won_ = Race().Settle();
    gifts_ = Underway(won_);
  }
  Task<> OnViewClose() override {
    co_await EventPopup::OnViewClose();
    ShowGranted<UIGetRewardView>(std::move(won_), {.reason = BiUtil::ItemChangeReason::ScrewMoleQuestReward}, turn_, 0,
                                 {&Race(), [turn = turn_, next = decided_] {
                                    if (next) OfferNextRace(turn);
                                  }});
  }

 private:
  LiveEvent& Event() override { return Race(); }
  bool StaysForClaims() override { return decided_; }
  // Five paths lead up the hill. They begin side by side and draw together towards the flag.
  static void StandOnWay(Node& runner, int32_t way, float done) {
    constexpr float kApart = 160, kFoot = 64, kFlag = 560, kMeet = 0.64f;
    const float x = float(way - 2) * kApart * (1 - kMeet * done * done * (3 - 2 * done));
    runner.SetPosition({x, kFoot + (kFlag - kFoot) * done, 0});
    runner.SetScale(1 - 0.3f * done);
    // Up there, neighbours' names are at different heights, so that long ones don't cover each other.
    constexpr float kLine = 28;
    if (way % 2 == 0) runner.Find("Below")->SetPosition({0, -kLine * std::min(1.0f, 2 * done), 0});
  }
  void Show(int32_t goal) {
    static constexpr float kRun = 0.8f, kWait = 0.35f;
    const auto runners = Race().Runners();
    const auto toys = ToysOf(runners);
    if (std::ranges::any_of(runners, [](auto& r) { return r.score > r.shown; }))
      CallLater(kWait, {this, [] { PlayUISound("screw_racing_walk"); }}, true);
    const bool begins = Race().TakeNew();
    lanes_.UpdateWith(runners, [goal, begins, &toys](auto& runner, Node& lane, int32_t index) {
      auto toy = lane.Find("Mole");
      if (begins && !runner.name.empty()) {  // the others join one by one
        toy->SetScale(0);
        ScaleTo(toy, 1, 0.25f)
            .SetEase(Ease::OutBack)
            .SetDelay(0.3f + 0.25f * float(index))
            .OnComplete({&lane, [] { PlayUISound("UI_Item_Show"); }});
      }
      const bool own = runner.name.empty();
      lane.Find("Own")->SetActive(own);
      auto name = lane.Find<Label>("Below/Name");
      name->SetText(NameOf(runner));
      if (own) CommonUtils::TryToAddMyGoldNameEffect(name);
      lane.Find<Label>("Text")->SetText(ProgressText(runner.score, goal));
      toy->Get<Image>()->SetSprite(toys.at(runner.name));
      // The player takes the middle path. The first two robots leave the paths beside it free, so that the texts there
      // can be read.
      constexpr int32_t kWays[] = {2, 4, 0, 3, 1};
      const int32_t way = kWays[index % 5];
      const float from = float(runner.shown) / float(goal), to = float(runner.score) / float(goal);
      auto stand = [&lane, way](float now) { StandOnWay(lane, way, now); };
      stand(from);
      if (from == to) return;
      Count(from, to, kRun, {&lane, stand}).SetDelay(kWait);
      JumpTo(toy, toy->Position(), 36, 2 * std::max(1, runner.score - runner.shown), kRun).SetDelay(kWait);
    });
  }
  // If the player has no lives, a window that offers some opens above the track, which then stays open.
  void OnPlay() {
    if (decided_ || NextScrewLevel::Get().Open(turn_)) DoViewClose();
  }
  void OnHelp() { UIViewSystem::Instance()->Open<UIScrewSealSpeedRaceHelpPopUp>(std::make_shared<HelpParam>()); }
  bool decided_ = false;
  std::vector<ItemData> won_;
  Underway gifts_;
  CellContainerWrapper<> lanes_;
  Ref<ItemRow> prizes_;
  Bound<Label> stage_{this, "Root/Stage"};
  Bound<Label> desc_{this, "Root/Desc"};
  Bound<Node> hill_{this, "Root/Hill/Lanes"};
  Bound<Node> place_{this, "Root/Prizes"};
  Bound<Button> play_{this, "Root/PlayButton", &UIScrewSealSpeedRaceMainPopUp::OnPlay};
  Bound<Button> help_{this, "Root/HelpButton", &UIScrewSealSpeedRaceMainPopUp::OnHelp};
};
GAME_VIEW(UIScrewSealSpeedRaceMainPopUp);

struct NextRaceParam : UIViewParam {  // the race is offered right after another one
  using UIViewParam::UIViewParam;
};
class UIScrewSealSpeedRaceEntrancePopUp : public EventIntro {
 public:
  static constexpr Address<UIScrewSealSpeedRaceEntrancePopUp> kAddress{"Activities/UISealSprint/UISealSprintNotice"};
  void OnViewOpen(ViewParam param) override {
    if (dynamic_cast<NextRaceParam*>(param.get())) source_ = "";
    EventIntro::OnViewOpen(std::move(param));
    for (size_t i = 0; i < races_->ChildCount(); ++i) {
      const int32_t number = int32_t(i) + 1, next = Race().HasTables() ? Race().Number() : 1;
      RewardSlotParam gift;
      gift.items = Race().PrizeOf(number);
      gift.state = number < next ? RewardState::Claimed : number == next ? RewardState::Coming : RewardState::Locked;
      auto race = races_->Child(i);
      race->SetActive(!gift.items.empty());
      AddChildView<RewardSlot>(race)->Refresh(gift);
      race->Find("Need")->SetActive(number >= next);
      race->Find<Label>("Need/Text")->SetText(std::to_string(Race().WinsOf(number)));
    }
    const auto free = Race().FreeGift();
    free_->SetActive(!free.empty());
    if (!free.empty()) ShowItem(free_->Find("Item"), free.front());
  }
  Task<> OnViewClose() override {
    co_await EventIntro::OnViewClose();
    Race().AnsweredInvitation("close");  // ignored if the player has started the race
  }

 private:
  LiveEvent& Event() override { return Race(); }
  void OnPlay(LobbyTurn turn) override {
    Race().AnsweredInvitation("start");
    auto gift = Race().ClaimFree();
    if (!Race().BeginRace(source_)) return;
    const bool given = !gift.empty();
    ShowGranted<UIGetRewardView>(std::move(gift), {.reason = BiUtil::ItemChangeReason::ScrewMoleQuestReward}, turn, 0,
                                 {&Race(), [turn, given] {
                                    if (given) PlayUISound("UI_Item_Collect");
                                    OpenInTurn<UIScrewSealSpeedRaceMainPopUp>(turn);
                                  }});
  }
  const char* source_ = "2";  // for the statistics
  Bound<Node> races_{this, "Root/Showpiece/Picture/Races"};
  Bound<Node> free_{this, "Root/Free"};  // gift for starting the race
};
GAME_VIEW(UIScrewSealSpeedRaceEntrancePopUp);
void OfferNextRace(LobbyTurn turn) {
  if (Race().IsOpen() && !Race().InRace())
    UIViewSystem::Instance()->Open<UIScrewSealSpeedRaceEntrancePopUp>(std::make_shared<NextRaceParam>(std::move(turn)));
}

class UIScrewSealSpeedRaceEntranceView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    if (Race().InRace()) Race().CatchUpRobots();  // the robots went on while the game was closed
    EventEntry::OnViewOpen(std::move(param));
  }

 private:
  std::string_view RefreshEvent() override { return EventUpdateSealSpeedRaceRank::kName; }
  LiveEvent& Event() override { return Race(); }
  std::string Icon() const override { return "flag"; }
  // A race that had no winner when the event ended is void.
  bool Shown() override {
    return Race().IsOpen() || Race().IsPreview() || (Race().InRace() && Race().Record()->hasWinner);
  }
  LobbyFace Face() override {
    const bool runs = Race().InRace();
    if (runs) Race().CatchUpRobots();
    return WithTime({.claim = runs && Race().Record()->hasWinner, .rank = runs ? Race().Rank() : 0});
  }
  int32_t TakeGained() override { return Race().TakeGained(); }
  void OnTap() override {
    if (!Race().InRace()) return void(UIViewSystem::Instance()->Open<UIScrewSealSpeedRaceEntrancePopUp>());
    Race().CatchUpRobots();
    BiUtil::SendGameEvent(BiUtil::GameEventScrewMoleQuestClick, Race().Race().RaceId, Race().Record()->myScore,
                          Race().Rank());
    UIViewSystem::Instance()->Open<UIScrewSealSpeedRaceMainPopUp>();
  }
};

// Lists everybody in a fixed order, so that all keep their places from level to level.
class UIScrewSealSpeedRacePlanView : public UIView {
 public:
  static constexpr Address<UIScrewSealSpeedRacePlanView> kAddress{"Activities/UISealSprint/UISealSprintInPopUp"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    if (!Race().InRace()) return SceneObject()->SetActive(false);
    Race().CatchUpRobots();
    const auto runners = Race().Runners();
    constexpr float kRow = 52, kEdges = 33;
    auto& panel = *SceneObject()->Rectangle();
    panel.SetSize({panel.Size().x, kRow * float(runners.size()) + kEdges});
    rows_ = {column_->Child(0)};
    rows_.UpdateWith(runners, [toys = ToysOf(runners)](auto& runner, Node& row) {
      const bool own = runner.name.empty();
      row.Find("BGMe")->SetActive(own);
      row.Find<Image>("Toy")->SetSprite(toys.at(runner.name));
      auto name = row.Find<Label>("NameText");
      name->SetText(NameOf(runner));
      if (own) CommonUtils::TryToAddMyGoldNameEffect(name);
      row.Find<Label>("LevelText")->SetText(ProgressText(runner.score, Race().Race().WinLevel));
    });
  }

 private:
  CellContainerWrapper<> rows_;
  Bound<Node> column_{this, "RankGroup"};
};
GAME_VIEW(UIScrewSealSpeedRacePlanView);

bool ShowTrack(LobbyTurn turn) {
  if (!Race().CheckForNews()) return false;
  if (auto record = Race().Record(); record->hasWinner)
    BiUtil::SendGameEvent(BiUtil::GameEventScrewMoleIconPop, record->raceLevel, record->isSuccess ? "win" : "fail",
                          Race().Rank(), record->myScore);
  return OpenInTurn<UIScrewSealSpeedRaceMainPopUp>(std::move(turn));
}
// A race that has a winner is shown as a prize, because news has to wait if the lobby has just shown some.
bool ShowResult(LobbyTurn turn) {
  return Race().CheckForNews() && Race().Record()->hasWinner && ShowTrack(std::move(turn));
}
bool Invite(LobbyTurn turn) { return OpenWhenDue<UIScrewSealSpeedRaceEntrancePopUp>(Race(), std::move(turn)); }
const bool joined =
    RegisterLobbyEntry(
        {"ButtonSealSprint", &kViewKind<UIScrewSealSpeedRaceEntranceView>, kScrewPage, nullptr, "flag", "green"}) &&
    JoinLobby({.name = "ScrewSealSpeedRace",
               .pages = kScrewPage,
               .prize = &ShowResult,
               .news = &ShowTrack,
               .invites = &Invite}) &&
    RegisterScrewPanel({"SealSpeedRace", LevelMoment::Standing, [] { return Race().IsOpen() && Race().InRace(); },
                        kViewKind<UIScrewSealSpeedRacePlanView>});

}  // namespace
