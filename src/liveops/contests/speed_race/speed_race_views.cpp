#include <cmath>

#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/next_level_service.h"
#include "items/underway.h"
#include "liveops/contests/speed_race/speed_race.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "social/ranks/rank_source.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

SpeedRaceController& Cars() { return *SpeedRaceController::Instance(); }
std::string Medal() {
  constexpr const char* kHues[] = {"brown", "steel", "gold", "blue", "purple"};
  return Format("UIIconAllAtlas/place_{0}", kHues[std::clamp(Cars().Race().RaceLevel, 1, 5) - 1]);
}

struct Racer {
  std::string name;
  int32_t avatar = 0, frame = 0, shown = 0, score = 0, badge = 0;
  uint64_t goldenUntil = 0;  // the name; server time in ms
};
// Returns everybody in the race: first the player, then the robots.
std::vector<Racer> Racers() {
  auto record = Cars().Record();
  const RankPlayerInfo own = OwnRankInfo(0, record->myScore);
  std::vector<Racer> racers{
      {own.name, own.avatar, own.avatarFrame, record->myAniScore, record->myScore, own.badge, own.nameEffectEndTime}};
  for (auto robot : record->robotList)
    racers.push_back({robot->name, robot->head, robot->headFrame, robot->aniScore, robot->score});
  return racers;
}
void ShowRacer(Node& place, const Racer& racer) {
  CommonUtils::UpdateAvatarShow(place.Find("Head"), racer.avatar, racer.frame, racer.badge);
  auto name = place.Find<Label>("Name");
  name->SetText(racer.name);
  CommonUtils::TryToAddGoldNameEffect(name, racer.goldenUntil);
}

// Why a window was opened. The statistics also use this.
enum class Source : int32_t { Lobby, FirstToday, Player, AfterRace, Again };
struct SpeedRaceParam : UIViewParam {
  SpeedRaceParam(LobbyTurn turn, Source source) : UIViewParam(std::move(turn)), source(source) {}
  Source source;
};
Source SourceOf(const ViewParam& param) {
  auto* own = dynamic_cast<SpeedRaceParam*>(param.get());
  return own ? own->source : Source::Player;
}
template <class V>
bool OpenFor(Source source, LobbyTurn turn = {}) {
  return bool(UIViewSystem::Instance()->Open<V>(std::make_shared<SpeedRaceParam>(std::move(turn), source)));
}

// The track. The cars drive from where the player last saw them to where they are now. A race that somebody has won
// ends here.
class SpeedRaceMainPopup : public EventPopup {
 public:
  static constexpr Address<SpeedRaceMainPopup> kAddress{"Activities/SpeedRace/UISpeedRaceMain"};
  void OnViewOpen(ViewParam param) override;

 private:
  LiveEvent& Event() override { return Cars(); }
  bool StaysForClaims() override { return result_.over; }  // a race without a winner is void once the event is over
  void Place(size_t lane, int32_t score);
  float WayOf(int32_t score) const;
  Task<> Drive(std::vector<Racer> racers);
  void OnClose();
  void OnPlay() {
    if (result_.over) return OnClose();
    NextLevel::Get().Open(std::move(turn_));
    DoViewClose();
  }
  void OnHelp() { HelpPopup::Show("Activities/SpeedRace/UISpeedRaceHelp"); }
  void OnBox() { prize_->CheckShow(); }

  SpeedRaceController::Result result_;
  Underway gifts_;
  int32_t goal_ = 1;
  Ref<ItemBubbleView> prize_;
  Bound<Button> close_{this, "Root/CloseButton", &SpeedRaceMainPopup::OnClose};
  Bound<Button> help_{this, "Root/HelpButton", &SpeedRaceMainPopup::OnHelp};
  Bound<Button> play_{this, "Root/PlayButton", &SpeedRaceMainPopup::OnPlay};
  Bound<Button> box_{this, "Root/Box", &SpeedRaceMainPopup::OnBox};
  Bound<Image> medal_{this, "Root/Medal"};
  Bound<Label> title_{this, "Root/MedalText"};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Node> lanes_{this, "Root/Track/Lanes"};
  Bound<Node> start_{this, "Root/Track/Way/Start"};
  Bound<Node> finish_{this, "Root/Track/Way/Finish"};
};

// Offers the next race.
class SpeedRaceStartPopup : public EventIntro {
 public:
  static constexpr Address<SpeedRaceStartPopup> kAddress{"Activities/SpeedRace/UISpeedRaceEntrance"};
  void OnViewOpen(ViewParam param) override {
    source_ = SourceOf(param);
    EventIntro::OnViewOpen(std::move(param));
    medal_->SetSprite(Medal());
    title_->SetKey(Cars().Race().RaceDesc);
    goal_->SetText(FilledText("&key.UI_race_desc_racing", Cars().Race().WinScore));
  }

 private:
  LiveEvent& Event() override { return Cars(); }
  void OnPlay(LobbyTurn turn) override {
    const int32_t race = Cars().Record()->raceLevel;
    if (!Cars().StartChallenge()) return;
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceQuestStart, race, int32_t(source_));
    if (source_ == Source::FirstToday) BiUtil::SendGameEvent(BiUtil::GameEventSpaceFirestPopResult, race, "start");
    OpenFor<SpeedRaceMainPopup>(Source::Player, std::move(turn));
  }
  void OnRefuse() {
    if (source_ == Source::FirstToday)
      BiUtil::SendGameEvent(BiUtil::GameEventSpaceFirestPopResult, Cars().Record()->raceLevel, "close");
    DoViewClose();
  }
  Source source_ = Source::Player;
  Bound<Button> close_{this, "Root/CloseButton", &SpeedRaceStartPopup::OnRefuse};
  Bound<Image> medal_{this, "Root/Showpiece/Picture/Medal"};
  Bound<Label> title_{this, "Root/Showpiece/Picture/MedalText"};
  Bound<Label> goal_{this, "Root/Text"};
};

void SpeedRaceMainPopup::OnViewOpen(ViewParam param) {
  EventPopup::OnViewOpen(param);
  Cars().CheckRobots();
  goal_ = std::max(Cars().Race().WinScore, 1);
  medal_->SetSprite(Medal());
  title_->SetKey(Cars().Race().RaceDesc);
  auto prize = std::make_shared<ItemBubbleViewParam>();
  prize->ItemDatas = Cars().Prize();
  prize_ = AddChildView<ItemBubbleView>(SceneObject()->Find("Root/Bubble"), prize);
  const bool champion = Cars().IsLast();
  auto racers = Racers();
  for (size_t i = 0; i < lanes_->ChildCount(); ++i) {
    auto lane = lanes_->Child(i);
    lane->SetActive(i < racers.size());
    if (i >= racers.size()) continue;
    ShowRacer(*lane->Find("Car"), racers[i]);
    Place(i, racers[i].shown);
  }
  // Settles the race immediately, so that it doesn't depend on the window. All that follows only shows the result.
  result_ = Cars().Settle();
  gifts_ = Underway(result_.prize);
  const bool button = result_.over || (Cars().IsInChallenge() && SourceOf(param) == Source::Player);
  play_->node()->SetActive(button);
  constexpr float kHigh = 1640, kButton = 160;
  SetHeight(kHigh - (button ? 0 : kButton));
  if (result_.over) play_->node()->Find<Label>("Text")->SetKey("&key.UI_button_continue");
  if (!result_.over)
    tips_->SetText(FilledText("&key.UI_race_desc_racing", goal_));
  else
    tips_->SetKey(!result_.won      ? "&key.UI_race_desc_fail"
                  : champion        ? "&key.UI_race_desc_finish"
                  : Cars().IsOpen() ? "&key.UI_race_desc_win"
                                    : "&key.UI_race_desc_over");
  Drive(std::move(racers)).Detach();
}
// Returns a car's place on the track: beyond the finishing line if it has won, otherwise before it.
float SpeedRaceMainPopup::WayOf(int32_t score) const {
  constexpr float kLine = 0.85f;
  const float from = start_->Position().x, to = finish_->Position().x;
  return from + (to - from) * (score >= goal_ ? 1 : kLine * float(score) / float(goal_));
}
void SpeedRaceMainPopup::Place(size_t lane, int32_t score) {
  auto car = lanes_->Child(lane)->Find("Car");
  const Vec3 at = car->Position();
  car->SetPosition({WayOf(score), at.y, at.z});
  car->Find<Label>("Score/Text")->SetText(std::to_string(score));
}
Task<> SpeedRaceMainPopup::Drive(std::vector<Racer> racers) {
  co_await Milliseconds(300);
  bool any = false;
  for (size_t i = 0; i < racers.size() && i < lanes_->ChildCount(); ++i) {
    if (racers[i].shown == racers[i].score) continue;
    any = true;
    auto car = lanes_->Child(i)->Find("Car");
    const Vec3 at = car->Position();
    const bool back = racers[i].score < racers[i].shown;
    auto points = car->Find<Label>("Score/Text");
    Count(float(racers[i].shown), float(racers[i].score), 1,
          {points.get(), [points](float now) { points->SetText(std::to_string(std::lround(now))); }})
        .SetEase(Ease::Linear)
        .SetUnscaled();
    MoveTo(car, {WayOf(racers[i].score), at.y, at.z}, 1)
        .SetEase(back ? Ease::OutQuad : Ease::InOutQuad)
        .SetUnscaled()
        .OnComplete({this, [this, i, score = racers[i].score] {
                       Place(i, score);
                       if (score < goal_) return;
                       lanes_->Child(i)->Find("Car/Score")->SetActive(false);
                       auto crown = lanes_->Child(i)->Find("Car/Crown");
                       crown->SetActive(true);
                       CommonUtils::TweenOpen(crown);
                       if (i == 0) box_->node()->SetActive(false);  // it would cover the player's crown
                     }});
  }
  if (any) AudioSysManager::Instance()->PlaySound("Yx_Car_start");
  if (!result_.over) co_return;
  if (any) co_await Milliseconds(1100);
  AudioSysManager::Instance()->PlaySound(result_.won ? "Yx_SpeedRace_Success" : "Yx_Failed");
  if (!result_.won) co_return;
  co_await Milliseconds(500);
  ShowGranted<UIGetGradeRewardView>(std::exchange(result_.prize, {}), {.reason = BiUtil::ItemChangeReason::SpaceQuest},
                                    turn_);
  gifts_ = {};
}
// After a race, the next one is offered within the same turn, but first the prize is shown if the player hasn't seen
// it.
void SpeedRaceMainPopup::OnClose() {
  ShowGranted<UIGetGradeRewardView>(std::exchange(result_.prize, {}), {.reason = BiUtil::ItemChangeReason::SpaceQuest},
                                    turn_, 0, {&Cars(), [turn = turn_, more = std::exchange(result_.more, false)] {
                                                 if (more && Cars().IsOpen())
                                                   OpenFor<SpeedRaceStartPopup>(Source::AfterRace, turn);
                                               }});
  gifts_ = {};
  DoViewClose();
}

// Shown before a level: offers to begin a race, or shows how the present one stands.
class SpeedRacePlanView : public UIView {
 public:
  static constexpr Address<SpeedRacePlanView> kAddress{"Activities/SpeedRace/UISpeedRacePlan"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    Refresh();
  }

 private:
  void Refresh() {
    const bool races = Cars().IsInChallenge();
    idle_->SetActive(!races);
    rows_->SetActive(races);
    if (!races) return;
    Cars().CheckRobots();
    const auto racers = Racers();
    const auto places = Cars().Places();
    for (size_t i = 0; i < rows_->ChildCount(); ++i) {
      auto row = rows_->Child(i);
      row->SetActive(i < racers.size());
      if (i >= racers.size()) continue;
      ShowRacer(*row, racers[i]);
      row->Find<Label>("Score")->SetText(ProgressText(racers[i].score, Cars().Race().WinScore));
      row->Find("First")->SetActive(places[i] == 1);
      row->Find("Place")->SetActive(places[i] > 1);
      row->Find<Label>("Place/Text")->SetText(std::to_string(places[i]));
    }
  }
  void OnStart() {
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceQuestStart, Cars().Record()->raceLevel, "4");
    if (!Cars().StartChallenge()) return SceneObject()->SetActive(false);
    Refresh();
    OpenFor<SpeedRaceMainPopup>(Source::Player);
  }
  Bound<Node> idle_{this, "Status1"};
  Bound<Node> rows_{this, "Status2"};
  Bound<Button> start_{this, "Status1/PlayButton", &SpeedRacePlanView::OnStart};
};
// Shows the progress that is lost with the level.
class SpeedRaceStakeView : public UIView {
 public:
  static constexpr Address<SpeedRaceStakeView> kAddress{"Activities/SpeedRace/UISpeedRaceStake"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    score_->SetText(ProgressText(Cars().ScoreInLevel() + 1, Cars().Race().WinScore));
    // A car at the start has nothing to lose.
    if (Cars().ScoreInLevel() < 1) text_->SetText(FilledText("&key.UI_race_desc_racing", Cars().Race().WinScore));
  }

 private:
  Bound<Label> text_{this, "Text"};
  Bound<Label> score_{this, "Score/Text"};
};

class SpeedRaceGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::RefreshSpeedRace);
  }

 private:
  LiveEvent& Event() override { return Cars(); }
  std::string Icon() const override { return "racing-car"; }
  bool Shown() override { return Cars().IsOpen() || Cars().HasResult(); }
  LobbyFace Face() override {
    Cars().CheckRobots();
    return WithTime({.claim = Cars().HasResult(), .rank = Cars().IsInChallenge() ? Cars().Places().front() : 0});
  }
  int32_t TakeGained() override { return Cars().TakeGained(); }
  void OnTap() override {
    auto record = Cars().Record();
    if (!Cars().IsInChallenge() && !Cars().HasResult()) {
      BiUtil::SendGameEvent(BiUtil::GameEventSpaceQuestIcon, record->raceLevel);
      OpenFor<SpeedRaceStartPopup>(Source::Player);
      return;
    }
    Cars().CheckRobots();
    BiUtil::SendGameEvent(BiUtil::GameEventSpaceQuestIcon, record->raceLevel, record->myScore, Cars().Places().front());
    OpenFor<SpeedRaceMainPopup>(Source::Player);
  }
};

GAME_VIEW(SpeedRaceMainPopup);
GAME_VIEW(SpeedRaceStartPopup);
GAME_VIEW(SpeedRacePlanView);
GAME_VIEW(SpeedRaceStakeView);

bool ShowResult(LobbyTurn turn) {
  if (!Cars().HasResult()) {  // prizes of a past event may still wait; the track can't show those
    auto left = Cars().Unshown().Take();
    if (left.empty()) return false;
    ShowGranted<UIGetGradeRewardView>(std::move(left), {.reason = BiUtil::ItemChangeReason::SpaceQuest},
                                      std::move(turn));
    return true;
  }
  auto record = Cars().Record();
  BiUtil::SendGameEvent(BiUtil::GameEventSpaceIconPop, record->raceLevel,
                        record->myScore >= Cars().Race().WinScore ? "win" : "fail", Cars().Places().front(),
                        *record->myScore);
  return OpenFor<SpeedRaceMainPopup>(Source::Lobby, std::move(turn));
}
bool Invite(LobbyTurn turn) {
  using Popup = SpeedRaceController::Popup;
  const Popup due = Cars().PopsUp();
  if (due == Popup::None ||
      !OpenFor<SpeedRaceStartPopup>(due == Popup::First ? Source::FirstToday : Source::Again, std::move(turn)))
    return false;
  Cars().OnPopped(due);
  return true;
}
const bool joined = RegisterLobbyEntry({"ButtonSpeedRace", &kViewKind<SpeedRaceGateView>}) &&
                    JoinLobby({.name = "SpeedRace", .prize = &ShowResult, .invites = &Invite}) &&
                    RegisterLevelPanel({"SpeedRace", LevelMoment::Before, [] { return Cars().IsOpen(); },
                                        kViewKind<SpeedRacePlanView>}) &&
                    RegisterLevelPanel({"SpeedRace", LevelMoment::AtStake, [] { return Cars().WinCounts(); },
                                        kViewKind<SpeedRaceStakeView>}) &&
                    RegisterLevelGain("SpeedRace", [](bool won) -> TMatchRewardItemData {
                      return {"UIIconAllAtlas", "racing-car", true, won && Cars().WinCounts() ? 1 : 0};
                    });

}  // namespace
