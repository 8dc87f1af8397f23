#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "engine/data/random.h"
#include "liveops/contests/win_streak/win_streak.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "modes/screw/play/screw_lists.h"
#include "sdk/ads/ad_logic_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/help_popup.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

// Base class of the event's views in both games.
template <class Window>
class OfClimb : public Window {
 protected:
  const StreakCopy& Copy() const { return CopyOf<StreakCopy>(*this); }
  StreakClimb& Climb() const { return StreakClimb::Of(Copy()); }
  template <class V>
  void OpenNext(LobbyTurn turn) {
    OpenInTurn(CopyView<V>(Copy()), std::move(turn));
  }
};

void Sparkle(const Label& counter) {
  FlySystem::Instance().PlayHintStarsEffect(FlySystem::Instance().PlaceOf(counter.node()));
}

// The crowd on the ladder: the player's avatar, surrounded by those of the robots.
class Crowd {
 public:
  Crowd(StreakClimb& climb, Ref<Node> own, Ref<Node> pattern) : climb_(climb), own_(own), others_(pattern) {
    CommonUtils::ShowOwnHead(own);
  }
  void Show(size_t count) {
    std::vector<size_t> robots;
    for (size_t i = 0; i < count; ++i) robots.push_back(i);
    others_.UpdateWith(robots,
                       [this](size_t i, Node& head) { CommonUtils::UpdateHeadShow(&head, climb_.RobotAvatar(i)); });
    own_->SetLast();
  }
  Node& Own() const { return *own_; }
  Node& Other(size_t i) { return *others_.GetCellAt(int32_t(i)); }
  size_t Count() const { return size_t(others_.Count()); }

 private:
  StreakClimb& climb_;
  Ref<Node> own_;
  CellContainerWrapper<Node> others_;
};

class WinStreakHelpPopup : public OfClimb<HelpPopup> {
 public:
  static constexpr char kRole[] = "HelpPopup", kFile[] = "UIWinStreakHelp";
  void OnViewOpen(ViewParam param) override {
    HelpPopup::OnViewOpen(std::move(param));
    prize_->SetText(FilledText("&key.UI_lava_rules3", Format("{0:N0}", Climb().Pool())));
  }

 private:
  Bound<Label> prize_{this, "Root/Step3/Text"};
};

struct WinStreakMainPopupParam : UIViewParam {
  explicit WinStreakMainPopupParam(LobbyTurn turn = {}, int32_t source = 0)
      : UIViewParam(std::move(turn)), sourceType(source) {}
  int32_t sourceType;  // 1: the player opened it, and may go on to the next level
};
class WinStreakSuccessPopup;
// The ladder. Plays a step that was booked since the player last saw it. The window can be closed at any time.
class WinStreakMainPopup : public OfClimb<EventPopup> {
 public:
  static constexpr char kRole[] = "MainPopup", kFile[] = "UIWinStreakMain";
  void OnViewOpen(ViewParam param) override;

 private:
  LiveEvent& Event() override { return Climb(); }
  void ShowTime() override {
    if (Climb().IsFinished())
      time_->Until(Climb().TurnEnd(), {this, &WinStreakMainPopup::OnClose});  // then the next climb can begin
    else
      time_->Until(Climb().ChallengeEnd(), {this, &WinStreakMainPopup::OnEnd});
  }
  void ShowClimb(int32_t level, int32_t players);
  Vec3 PlaceOn(int32_t platform, size_t head) const;
  Ref<Node> Platform(int32_t i) const { return platforms_->Child(size_t(std::clamp(i, 0, StreakClimb::kTop))); }
  Task<> Play(StreakClimb::Step step);
  void Jump(Node& head, Vec3 to, float delay);
  void Fall(Node& head, float delay);
  void OnPlay();
  void OnHelp() {
    auto param = std::make_shared<HelpParam>();
    param->seconds = 1.4f;
    UIViewSystem::Instance()->Open(CopyView<WinStreakHelpPopup>(Copy()), param);
  }
  void ShowBubble(Ref<Node> above, std::string text);
  void OnPlatform(int32_t platform);
  void OnPrize() { ShowBubble(prizeButton_->node(), Texts::Get().Get("&key.UI_lava_explain1")); }
  void OnClose();
  void ShowSuccess();
  void OnEnd() {  // no level counts any more
    play_->node()->SetActive(false);
    continue_->node()->SetActive(true);
    ShowOver();
    // The last turn may only be beginning now.
    const bool over = Climb().IsLastTurn() && !Climb().CanStart() && !Climb().CanStartInTurn();
    if (!stepped_) tips_->SetKey(over ? "&key.UI_lava_last_desc" : "&key.UI_lava_next_desc");
  }

  Guard noStrip_ = AdLogicManager::Instance().HideBanner();
  std::unique_ptr<Crowd> crowd_;
  bool stepped_ = false;     // the window shows a step
  bool reachedTop_ = false;  // the player has reached the top, but the success window hasn't opened yet
  Ref<DescBubbleView> bubble_;
  Bound<Button> close_{this, "Root/CloseButton", &WinStreakMainPopup::OnClose};
  Bound<Button> help_{this, "Root/HelpButton", &WinStreakMainPopup::OnHelp};
  Bound<Button> play_{this, "Root/PlayButton", &WinStreakMainPopup::OnPlay};
  Bound<Button> continue_{this, "Root/ContinueButton", &WinStreakMainPopup::OnClose};
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Label> level_{this, "Root/Levels/Text"};
  Bound<Label> players_{this, "Root/Players/Text"};
  Bound<Label> prize_{this, "Root/Prize/Text"};
  Bound<Button> prizeButton_{this, "Root/Prize", &WinStreakMainPopup::OnPrize};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Node> platforms_{this, "Root/Scene/Platforms"};
  Bound<Node> own_{this, "Root/Scene/Heads/Own"};
  Bound<Node> other_{this, "Root/Scene/Heads/Other"};
};

// Shows the player's share of the prize, which has been granted already.
class WinStreakSuccessPopup : public OfClimb<EventPopup> {
 public:
  static constexpr char kRole[] = "SuccessPopup", kFile[] = "UIWinStreakSuccess";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    coins_->SetText(Format("{0:N0}", Climb().MyPrize()));
    pool_->SetText(Format("{0:N0}", Climb().Pool()));
    const int32_t robots = Climb().Record()->robotCount;
    tips_->SetText(FilledText("&key.UI_lava_win1", robots));
    CommonUtils::ShowOwnHead(own_);
    CellContainerWrapper<Node> others{other_};
    for (int32_t i = 0; i < std::min(robots, 5); ++i)
      CommonUtils::UpdateHeadShow(others.GetCellAt(i), Climb().RobotAvatar(size_t(i)));
  }

 private:
  LiveEvent& Event() override { return Climb(); }
  void OnClose() {
    if (std::exchange(left_, true)) return;
    FlySystem::Instance().FlyItem(1, Climb().MyPrize(), coin_.get());
    DoViewClose();
  }
  bool left_ = false;
  Bound<Button> claim_{this, "Root/ContinueButton", &WinStreakSuccessPopup::OnClose};
  Bound<Label> coins_{this, "Root/Coins/Text"};
  Bound<Node> coin_{this, "Root/Coins/Icon"};
  Bound<Label> pool_{this, "Root/Prize/Text"};
  Bound<Label> tips_{this, "Root/TipsText"};
  Bound<Node> own_{this, "Root/Own"};
  Bound<Node> other_{this, "Root/Others/Other"};
};

void WinStreakMainPopup::OnViewOpen(ViewParam param) {
  EventPopup::OnViewOpen(param);
  auto* own = dynamic_cast<WinStreakMainPopupParam*>(param.get());
  const auto step = Climb().TakeStep();
  auto record = Climb().Record();
  const int32_t level = step ? step->from : *record->level;
  crowd_ = std::make_unique<Crowd>(Climb(), own_, other_);
  prize_->SetText(Format("{0:N0}", Climb().Pool()));
  const int32_t players = step ? step->players : record->robotCount + 1;
  ShowClimb(level, players);
  constexpr int32_t kHeads = 13;
  crowd_->Show(size_t(std::min(kHeads - std::min(level, StreakClimb::kTop), players - 1)));
  for (size_t i = 0; i < crowd_->Count(); ++i) crowd_->Other(i).SetPosition(PlaceOn(level, i + 1));
  crowd_->Own().SetPosition(PlaceOn(level, 0));
  for (int32_t i = 0; i < level && level < StreakClimb::kTop; ++i) Platform(i)->SetActive(false);
  // Once the time is up, a step is still shown, but no further level counts.
  const bool counts = Climb().IsInChallenge() && Climb().ChallengeEnd() > int64_t(ServerTime::Get().NowMs());
  const bool plays = !step && own && own->sourceType == 1 && counts;
  play_->node()->SetActive(plays);
  continue_->node()->SetActive(!plays);
  const bool waits = !step && Climb().IsFinished() && !Climb().IsLastTurn();  // for the next climb
  time_->node()->SetActive(Climb().IsInChallenge() || waits);
  stepped_ = step.has_value();
  if (step) {
    reachedTop_ = step->won && step->from == StreakClimb::kTop - 1;
    Climb().Report(StreakClimb::Moment::Shown, step->from + 1);
    Play(*step).Detach();
  }
  bubble_ = AddChildView<DescBubbleView>(SceneObject()->Find("Root/Bubble"));
  for (int32_t i = 0; i <= StreakClimb::kTop; ++i)
    Platform(i)->Get<Button>()->Clicked.Add({this, [this, i] { OnPlatform(i); }});
  const int32_t left = StreakClimb::kTop - level;
  if (waits)
    tips_->SetKey("&key.UI_lava_next_desc");
  else if (step ? reachedTop_ : left == 0)
    tips_->SetKey("&key.UI_lava_win_desc");
  else if (step)
    tips_->SetKey(step->won ? "&key.UI_lava_advance_desc" : "&key.UI_lava_fail_desc");
  else
    tips_->SetText(FilledText("&key.UI_lava_normal_desc2", left));
}
void WinStreakMainPopup::ShowBubble(Ref<Node> above, std::string text) {
  bubble_->SetText(text);
  bubble_->ShowAbove(above, 40);
}
void WinStreakMainPopup::OnPlatform(int32_t platform) {
  auto record = Climb().Record();
  if (platform < record->level) return;  // after a completed climb, the lower ones are shown again
  ShowBubble(Platform(platform), platform > record->level ? Texts::Get().Get("&key.UI_lava_explain2")
                                 : platform == StreakClimb::kTop
                                     ? FilledText("&key.UI_lava_win1", record->robotCount)
                                     : FilledText("&key.UI_lava_explain3", record->robotCount + 1));
}
void WinStreakMainPopup::ShowClimb(int32_t level, int32_t players) {
  level_->SetText(ProgressText(level, StreakClimb::kTop));
  players_->SetText(ProgressText(players, StreakClimb::kPlayers));
}
// The player stands in the middle, surrounded by the others.
Vec3 WinStreakMainPopup::PlaceOn(int32_t platform, size_t head) const {
  constexpr Vec2 kAround[] = {{0, 0},    {-74, 6}, {74, 6},   {-42, 34}, {42, 34},  {-100, 30}, {100, 30},
                              {-14, 44}, {14, 42}, {-68, 52}, {68, 50},  {-120, 8}, {120, 8},   {0, 62}};
  const Vec2 away = kAround[std::min(head, std::size(kAround) - 1)];
  return Platform(platform)->Position() + Vec3{away.x, away.y + 52, 0};
}
void WinStreakMainPopup::Jump(Node& head, Vec3 to, float delay) {
  JumpTo(&head, to, 110, 1, 0.33f).SetDelay(delay).SetUnscaled();
}
void WinStreakMainPopup::Fall(Node& head, float delay) {
  const Vec3 from = head.Position();
  MoveTo(&head, from - Vec3{0, 520, 0}, 0.55f).SetEase(Ease::InQuad).SetDelay(delay).SetUnscaled();
  RotateBy(&head, {0, 0, 200}, 0.55f).SetDelay(delay).SetUnscaled();
  ScaleTo(&head, 0.1f, 0.55f).SetEase(Ease::InQuad).SetDelay(delay).SetUnscaled();
}
Task<> WinStreakMainPopup::Play(StreakClimb::Step step) {
  co_await Milliseconds(450);
  auto audio = AudioSysManager::Instance();
  audio->PlaySound("Yx_WinStreak_Move");

  std::vector<size_t> order;
  for (size_t i = 0; i < crowd_->Count(); ++i) order.push_back(i);
  Chance().Shuffle(order);
  const int32_t out = step.players - 1 - Climb().Record()->robotCount;
  const size_t fallers = std::min(order.size(), size_t(std::clamp(out, 0, step.won ? 3 : 2)));
  if (step.won) Jump(crowd_->Own(), PlaceOn(step.from + 1, 0), 0);
  for (size_t i = fallers; i < order.size(); ++i)
    Jump(crowd_->Other(order[i]), PlaceOn(step.from + 1, order[i] + 1), Chance().Range(0.1f, 0.4f));
  co_await Milliseconds(850);
  audio->PlaySound("Yx_WinStreak_Dissolve");
  auto left = Platform(step.from);
  ScaleTo(left, 0.01f, 0.35f).SetEase(Ease::InBack).SetUnscaled();
  if (!step.won) Fall(crowd_->Own(), 0);
  for (size_t i = 0; i < fallers; ++i) Fall(crowd_->Other(order[i]), 0.12f * float(i + 1));
  auto record = Climb().Record();
  Count(float(step.players), float(record->robotCount + (step.won ? 1 : 0)), 0.5f,
        {this,
         [this, level = step.from + int32_t(step.won)](float players) { ShowClimb(level, int32_t(players + 0.5f)); }})
      .SetTarget(SceneObject())
      .SetUnscaled()
      .OnComplete({this, [this] { Sparkle(*players_); }});
  if (step.won) Sparkle(*level_);
  co_await Milliseconds(700);
  if (reachedTop_) ShowSuccess();
}
void WinStreakMainPopup::ShowSuccess() {
  if (!std::exchange(reachedTop_, false)) return;
  OpenNext<WinStreakSuccessPopup>(std::move(turn_));
  DoViewClose();
}
void WinStreakMainPopup::OnClose() { reachedTop_ ? ShowSuccess() : DoViewClose(); }
void WinStreakMainPopup::OnPlay() {
  Copy().play(std::move(turn_));
  DoViewClose();
}
void OpenLadder(const StreakCopy& copy, LobbyTurn turn, int32_t source = 0) {
  UIViewSystem::Instance()->Open(CopyView<WinStreakMainPopup>(copy),
                                 std::make_shared<WinStreakMainPopupParam>(std::move(turn), source));
}

// Shown when a climb begins: a crowd gathers while the counter runs up to a hundred. The player can go on at any time
// with a tap.
class WinStreakMatchPopup : public OfClimb<EventPopup> {
 public:
  static constexpr char kRole[] = "MatchPopup", kFile[] = "UIWinStreakMatch";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    prize_->SetText(Format("{0:N0}", Climb().Pool()));
    crowd_ = std::make_unique<Crowd>(Climb(), own_, other_);
    Gather().Detach();
  }

 private:
  LiveEvent& Event() override { return Climb(); }
  Task<> Gather() {
    constexpr size_t kRows[] = {2, 3, 4, 5, 5, 4, 3, 2};
    crowd_->Show(28);
    size_t k = 0;
    for (size_t row = std::size(kRows); row-- > 0;)
      for (size_t i = 0; i < kRows[row]; ++i, ++k) {
        const float x = (float(i) - float(kRows[row] - 1) / 2) * 110 + Chance().Range(-27.f, 27.f);
        crowd_->Other(k).SetPosition(own_->Position() + Vec3{x, float(row + 1) * 44 + Chance().Range(-8.f, 8.f), 0});
        Appear(crowd_->Other(k), 0.3f + 0.06f * float(k));
      }
    Appear(crowd_->Own(), 0.1f);
    AudioSysManager::Instance()->PlaySound("Yx_WinStreak_Match");
    co_await Count(
        0, StreakClimb::kPlayers, 2,
        {this, [this](float players) { players_->SetText(ProgressText(int32_t(players), StreakClimb::kPlayers)); }})
        .SetTarget(SceneObject())
        .SetEase(Ease::OutQuart)
        .SetUnscaled();
    if (players_) Sparkle(*players_);
  }
  static void Appear(Node& head, float delay) {
    const Vec3 size = head.Scale();
    head.SetScale(0);
    ScaleTo(&head, size, 0.25f).SetEase(Ease::OutBack).SetDelay(delay).SetUnscaled();
  }
  void OnClose() {
    if (std::exchange(left_, true)) return;
    OpenLadder(Copy(), std::move(turn_), 1);
    DoViewClose();
  }
  bool left_ = false;
  std::unique_ptr<Crowd> crowd_;
  Bound<Button> go_{this, "Root/ContinueButton", &WinStreakMatchPopup::OnClose};
  Bound<Label> players_{this, "Root/Players/Text"};
  Bound<Label> prize_{this, "Root/Prize/Text"};
  Bound<Node> own_{this, "Root/Heads/Own"};
  Bound<Node> other_{this, "Root/Heads/Other"};
};
void Begin(const StreakCopy& copy, LobbyTurn turn, StreakClimb::Moment moment = StreakClimb::Moment::Begun) {
  auto& climb = StreakClimb::Of(copy);
  if (!climb.StartChallenge()) return;
  climb.Report(moment, climb.Record()->level);
  OpenInTurn(CopyView<WinStreakMatchPopup>(copy), std::move(turn));
}

// Invites the player to a climb, or says when the next one can start.
class WinStreakWaitPopup : public OfClimb<EventIntro> {
 public:
  static constexpr char kRole[] = "WaitPopup", kFile[] = "UIWinStreak";
  void OnViewOpen(ViewParam param) override {
    EventIntro::OnViewOpen(std::move(param));
    prize_->SetText(Format("{0:N0}", Climb().Pool()));
    Climb().Report(StreakClimb::Moment::Offered, 0);
  }

 private:
  LiveEvent& Event() override { return Climb(); }
  bool StaysForClaims() override { return true; }  // the event can be played until its rewards expire
  void OnPlay(LobbyTurn turn) override { Begin(Copy(), std::move(turn)); }
  void Refresh() override {
    const int64_t turn = Climb().TurnEnd();
    const bool can = Climb().CanStart(), later = Climb().CanStartInTurn() && !Climb().IsFinished();
    play_->SetActive(can);
    constexpr float kHigh = 624, kButton = 150;
    SetHeight(can ? kHigh : kHigh - kButton);
    text_->node()->Rectangle()->SetAnchoredPosition({0, can ? 246 : 246 - kButton});
    const bool over = !can && !later && Climb().IsLastTurn();
    text_->SetKey(can     ? "&key.UI_lava_start_desc"
                  : later ? "&key.UI_lava_retry_desc"
                  : over  ? "&key.UI_lava_last_desc"
                          : "&key.UI_lava_next_desc");
    if (over) return ShowOver();
    time_->Until(can || !later ? turn : Climb().WaitEnd() + 1, {this, &WinStreakWaitPopup::Refresh});
  }
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Label> text_{this, "Root/Text"};
  Bound<Label> prize_{this, "Root/Showpiece/Picture/Prize/Text"};
  Bound<Node> play_{this, "Root/PlayButton"};
};

// Shown before a level: a button that begins a climb.
class WinStreakPlanView : public OfClimb<UIView> {
 public:
  static constexpr char kRole[] = "PlanView", kFile[] = "UIWinStreakPlan";
  static bool CanShow() {
    auto& climb = StreakClimb::Of(kStreak);
    return climb.IsOpen() && !climb.IsInChallenge() && !climb.IsFinished() && climb.CanStart();
  }

 private:
  void OnStart() {
    SceneObject()->SetActive(false);
    Begin(Copy(), {}, StreakClimb::Moment::BegunBeforeLevel);
  }
  Bound<Button> start_{this, "StartButton", &WinStreakPlanView::OnStart};
};
// Shows the platform at stake: the next one, or in the screw game the player on the one that they have reached.
class WinStreakStakeView : public OfClimb<UIView> {
 public:
  static constexpr char kRole[] = "StakeView", kFile[] = "UIWinStreakStake";
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    const bool next = &Copy() == &kStreak;
    level_->SetText(ProgressText(Climb().Record()->level + int32_t(next), StreakClimb::kTop));
    own_->SetActive(!next);
    if (!next) CommonUtils::ShowOwnHead(own_);
  }

 private:
  Bound<Label> level_{this, "Level/Text"};
  Bound<Node> own_{this, "Cloud/Own"};
};

class WinStreakGateView : public OfClimb<EventEntry> {
 public:
  static constexpr char kRole[] = "GateView", kFile[] = "";
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::RefreshWinStreak);
  }

 private:
  LiveEvent& Event() override { return Climb(); }
  std::string Icon() const override { return "cloud-flag"; }
  bool Shown() override { return Climb().IsShown(); }
  LobbyFace Face() override {
    const int64_t turn = Climb().TurnEnd(), end = Climb().IsInChallenge() ? Climb().ChallengeEnd() : turn;
    const int64_t left = end - int64_t(ServerTime::Get().NowMs());
    const bool over = left <= 0 || Climb().IsFinished() ||
                      !(Climb().IsInChallenge() || Climb().CanStart() || Climb().CanStartInTurn());
    return WithTime(
        {.text = over ? Texts::Get().Get(Climb().IsLastTurn() ? "&key.UI_bp_end" : "&key.UI_lava_finished") : "",
         .leftMs = left,
         .claim = Climb().HasStep(),  // a step that the player hasn't seen yet
         .part = Climb().Record()->enterLevelResult ? float(Climb().Record()->level) / StreakClimb::kTop : 0});
  }
  void OnTap() override {
    Climb().Report(StreakClimb::Moment::Tapped, Climb().Record()->level);
    if (Climb().IsInChallenge() || Climb().IsFinished() || Climb().HasStep())
      OpenLadder(Copy(), {}, 1);
    else
      OpenNext<WinStreakWaitPopup>({});
  }
};

template <const StreakCopy& copy>
bool ShowStep(LobbyTurn turn) {
  auto& climb = StreakClimb::Of(copy);
  climb.Settle();  // books a lost level now, so that it can be shown
  if (!climb.HasStep()) return false;
  OpenLadder(copy, std::move(turn));
  return true;
}
// After a won level, shows only a rise. There may still be a fall that the player hasn't seen, because the game was
// killed during an earlier level.
template <const StreakCopy& copy>
bool ShowRise(LobbyTurn turn) {
  return StreakClimb::Of(copy).HasRisen() && ShowStep<copy>(std::move(turn));
}
// Shows a fall that the player hasn't seen yet when they next return home.
template <const StreakCopy& copy>
bool ShowFall(LobbyTurn turn) {
  auto& climb = StreakClimb::Of(copy);
  climb.Settle();
  return !climb.HasRisen() && ShowStep<copy>(std::move(turn));
}
// Shows the step to the top as a prize, because it pays. As news, it might have to wait.
template <const StreakCopy& copy>
bool ShowTop(LobbyTurn turn) {
  return StreakClimb::Of(copy).IsFinished() && ShowStep<copy>(std::move(turn));
}
template <const StreakCopy& copy>
bool Invite(LobbyTurn turn) {
  return OpenWhenDue(StreakClimb::Of(copy), std::move(turn), CopyView<WinStreakWaitPopup>(copy));
}
template <const StreakCopy& copy>
bool IsAtStake() {
  return StreakClimb::Of(copy).IsInChallenge();
}
const bool joined = [] {
  for (auto* copy : {&kStreak, &kScrewStreak}) {
    RegisterView(CopyView<WinStreakMainPopup>(*copy));
    RegisterView(CopyView<WinStreakSuccessPopup>(*copy));
    RegisterView(CopyView<WinStreakHelpPopup>(*copy));
    RegisterView(CopyView<WinStreakMatchPopup>(*copy));
    RegisterView(CopyView<WinStreakWaitPopup>(*copy));
    RegisterView(CopyView<WinStreakStakeView>(*copy));
    RegisterLobbyEntry({"ButtonWinStreak", &CopyView<WinStreakGateView>(*copy),
                        uint8_t(copy == &kStreak ? kClassicPage | kTMatchPage : kScrewPage)});
  }
  RegisterView(CopyView<WinStreakPlanView>(kStreak));
  JoinLobby({.name = "WinStreak",
             .result = &ShowFall<kStreak>,
             .prize = &ShowTop<kStreak>,
             .news = &ShowStep<kStreak>,
             .invites = &Invite<kStreak>});
  JoinLobby({.name = "ScrewWinStreak",
             .pages = kScrewPage,
             .result = &ShowFall<kScrewStreak>,
             .prize = &ShowTop<kScrewStreak>,
             .news = &ShowStep<kScrewStreak>,
             .invites = &Invite<kScrewStreak>});
  RegisterLevelPanel(
      {"WinStreak", LevelMoment::Before, &WinStreakPlanView::CanShow, CopyView<WinStreakPlanView>(kStreak)});
  RegisterLevelPanel({"WinStreak", LevelMoment::AtStake, &IsAtStake<kStreak>, CopyView<WinStreakStakeView>(kStreak)});
  RegisterScrewPanel(
      {"WinStreak", LevelMoment::AtStake, &IsAtStake<kScrewStreak>, CopyView<WinStreakStakeView>(kScrewStreak)});
  RegisterLevelStep("WinStreak", LevelEnd::Won, &ShowRise<kStreak>);
  RegisterScrewStep("WinStreak", LevelEnd::Won, &ShowRise<kScrewStreak>);
  RegisterLevelStep("WinStreak", LevelEnd::Lost, &ShowStep<kStreak>);
  RegisterScrewStep("WinStreak", LevelEnd::Lost, &ShowStep<kScrewStreak>);
  return true;
}();

}  // namespace
