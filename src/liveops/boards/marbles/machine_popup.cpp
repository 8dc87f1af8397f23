#include <algorithm>
#include <cmath>

#include "config/table.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/texts_service.h"
#include "engine/data/random.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "items/underway.h"
#include "liveops/boards/marbles/machine.h"
#include "liveops/boards/marbles/windows.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/ladder_bar.h"
#include "liveops/framework/stake_button.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/notices/notice.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/long_press.h"
#include "ui/widgets/tally.h"

using namespace engine;

namespace {

// A recorded shot: the force of the spring, the result and the path.
struct MarbleRoad {
  int32_t Id = 0, Force = 0, Result = 0;
  std::vector<int32_t> Path;  // the numbers of all its machine::Flights
};
const std::vector<machine::Flight>& RoadTo(int32_t force, int32_t result) {
  static Table<MarbleRoad> roads{"Configs/Marbles/road"};
  static std::vector<machine::Flight> flights;
  std::vector<const MarbleRoad*> fitting;
  for (auto& road : roads.Rows())
    if (road.Result == result && road.Force == force) fitting.push_back(&road);
  flights.clear();
  if (fitting.empty()) return flights;
  fitting.resize(std::min(fitting.size(), size_t(std::max(1, Machine().Base().RoadCnt))));
  const auto& path = fitting[size_t(Chance().Range(0, int32_t(fitting.size())))]->Path;
  for (size_t i = 0; i + machine::kNumbers <= path.size(); i += machine::kNumbers)
    flights.push_back({path[i], path[i + 1], path[i + 2], path[i + 3], path[i + 4], path[i + 5]});
  return flights;
}

// Shows how many marbles won levels bring.
class MarblesBubbleView : public BasicBubbleView {
  void InitUI() override {
    if (!streak_) streak_ = AddChildView<MarblesWinStreakView>(place_);
  }
  Ref<MarblesWinStreakView> streak_;
  Bound<Node> place_{this, "Content/Streak"};
};

// The machine. A shot is settled when the player releases the spring: the marble only shows the result.
class MarblesMainPopup : public EventPopup {
 public:
  static constexpr Address<MarblesMainPopup> kAddress{"Activities/Marbles/UIMarblesMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    LayPillars();
    bar_ = AddChildView<LadderBar>(ladder_);
    bar_->Show(Machine().Ladder(), Machine().Score());
    tip_ = AddChildView<MarblesBubbleView>(tipPlace_);
    spring_->ignorePoint = true;
    spring_->interactable = true;
    spring_->onDrag = {this, [this](const Touch&) { OnPull(); }};
    spring_->onEndDrag = {this, [this](const Touch&) { OnLetGo(); }};
    Tally::Of(*marbles_, {this, [] { return Machine().Marbles(); }}, MarblesActivityController::kItem);
    stake_ = Machine().BestStake(stake_);
    ShowCounts();
    Reset();
    ShowRank().Detach();
    EventDispatcher::Instance().Listen(this, &MarblesMainPopup::OnSale);
    EventDispatcher::Instance().Listen(this, &MarblesMainPopup::OnLesson);
    BeginLessons();
  }
  Ref<Node> MarblePlace() const { return marbles_->node(); }
  void Replay() {
    if (!busy_.Any() && !road_.empty()) FlyAgain().Detach();
  }
  // After the end, the ranking opens next if it has a prize.
  void Leave() {
    LobbyTurn turn = std::move(turn_);
    DoViewClose();
    if (Machine().HasRankReward()) OpenMarbleRanks(std::move(turn));
  }

 private:
  LiveEvent& Event() override { return Machine(); }
  void Refresh() override {
    if (!busy_.Any()) ShowCounts();  // otherwise the shot updates them at its end
  }

  void LayPillars() {
    constexpr const char* kFlowers[] = {"pink", "purple", "orange"};
    Ref<Node> pattern = pillars_->Child(0);
    for (size_t next = 0; auto& place : machine::kPillars) {
      auto pillar = Copy(pattern, pillars_);
      pillar->Get<Image>()->SetSprite(Format("MarblesAtlas/pillar_{0}", kFlowers[next++ % std::size(kFlowers)]));
      pillar->Rectangle()->SetAnchoredPosition({place.x, place.y});
    }
    pattern->SetActive(false);
  }
  void ShowCounts() {
    stakeText_->SetText("x" + std::to_string(stake_));
    const auto row = std::ranges::find(Machine().Stakes(), stake_, &MarblesMultiple::Multiple);
    ColourStake(*stakeButton_, row == Machine().Stakes().end() || stake_ > Machine().Marbles() ? 0 : row->Style);
    pack_->node()->SetActive(Machine().SellsPack());
    const bool offers = Machine().SellsPack() && Machine().PacksLeft();
    if (offers != std::exchange(offers_, offers)) packAnimator_->Play(offers ? "shake" : "idle");
  }
  void ShowPillars(int32_t number) {
    for (size_t i = 1; i < pillars_->ChildCount(); ++i)
      pillars_->Child(i)->Find<Label>("Text")->SetText(number ? std::to_string(number) : "!");
  }
  void FillPillars(float part) {
    for (size_t i = 1; i < pillars_->ChildCount(); ++i) pillars_->Child(i)->Find<Image>("Fill")->SetPart(part);
  }
  void Reset() {
    lamp_->SetActive(false);
    arrow_->SetActive(true);
    ShowPillars(stake_);
    FillPillars(0);
    PutMarble(machine::kStart);
    marble_->SetAngles({});
  }
  // In flight, each part of the trail moves to where the part before it was. At rest, they all lie under the marble.
  void PutMarble(machine::Place at, bool flies = false) {
    Vec2 next{at.x, at.y};
    marble_->Rectangle()->SetAnchoredPosition(next);
    for (auto& part : trail_->Children()) {
      const Vec2 was = part->Rectangle()->AnchoredPosition();
      part->Rectangle()->SetAnchoredPosition(next);
      if (flies) next = was;
    }
  }
  // Shows stars if the player has climbed in the ranking, or lights up the button if others have overtaken them.
  Task<> ShowRank() {
    auto list = co_await Machine().ranks.List();
    if (!list || list->own < 0) co_return;
    const int32_t rank = list->Own().rank, before = std::exchange(lastRank_, rank);
    rank_->SetText(std::to_string(rank));
    if (!before || rank == before) co_return;
    rank_->node()->SetScale(1.5f);
    ScaleTo(rank_->node(), 1.f, 0.3f);
    if (rank < before)
      co_return FlySystem::Instance().PlayHintStarsEffect(FlySystem::Instance().PlaceOf(rank_->node()));
    passed_->SetActive(true);
    co_await Milliseconds(750);
    passed_->SetActive(false);
  }

  // --- the spring
  void OnPull() {
    const int32_t passed = std::clamp(int32_t((1 - spring_->Value()) * 4), 0, 3);
    if (passed != pulled_) PlaySpring(std::exchange(pulled_, passed), passed).Detach();
    if (!busy_.Any()) PutMarble({machine::kStart.x, machine::kStart.y - machine::kSpringWay * (1 - spring_->Value())});
  }
  // One sound for each quarter of the way, also when the spring is eased back.
  Task<> PlaySpring(int32_t from, int32_t to) {
    while (from != to) {
      PlayUISound("activity_pinballmachine_spring" + std::to_string(from < to ? ++from : from--));
      if (from != to) co_await Milliseconds(100);
    }
  }
  void OnLetGo() {
    const float value = spring_->Value();
    Change(static_cast<Slider*>(spring_.get()), &Slider::Value, &Slider::SetValue, 1.f, 0.08f);
    pulled_ = 0;
    if (!busy_.Any()) PutMarble(machine::kStart);
    if (std::abs(value - 1) >= 0.01f) Fire(4 - int32_t(4 * value));
  }
  void OnKnob() {
    if (std::abs(spring_->Value() - 1) < 0.01f) Fire(0);  // a very short pull counts as a tap
  }
  void Fire(int32_t force) {
    if (busy_.Any()) return;
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MarblesFireBtn);
    hand_->SetActive(false);
    if (auto shot = Machine().Shoot(stake_))
      Play(std::move(*shot), std::clamp(force, 0, 4)).Detach();
    else
      OnNoMarble();
  }
  void OnNoMarble() {
    if (Machine().SellsPack() && Machine().PacksLeft()) return OpenMarblePack();
    if (!Machine().IsOpen())
      return FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_pinballmachine_notenough2"));
    OpenNotice({.text = "&key.UI_pinballmachine_notenough1",
                .ok = "&key.UI_button_play",
                .onOk = {this, &MarblesMainPopup::OnLevel}});
  }
  void OnLevel() {
    LobbyTurn turn = std::move(turn_);
    DoViewClose();
    NextLevel::Get().Open(std::move(turn));
  }

  // --- a shot
  // Returns the number of pillars that the marble has hit.
  Task<int32_t> Fly(int32_t stake) {
    score_->SetText("0");  // until now it showed the last shot
    arrow_->SetActive(false);
    PlayUISound("activity_pinballmachine_shoot");
    int32_t hits = 0;
    for (auto& flight : road_) {
      const float seconds = float(flight.ms) / 1000;
      co_await Count(0, seconds, seconds,
                     {marble_.get(),
                      [this, flight](float at) {
                        PutMarble(machine::At(flight, at), true);
                        marble_->SetAngles({0, 0, -at * float(flight.vx)});
                      }})
          .SetEase(Ease::Linear);
      if (flight.pillar)
        Hit(flight.pillar, ++hits, stake);
      else if (&flight != &road_.back())
        PlayUISound("activity_pinballmachine_Impact");  // a wall
    }
    const Vec2 end = marble_->Rectangle()->AnchoredPosition();
    PutMarble({end.x, end.y});
    PlayUISound("activity_pinballmachine_drop");
    LightSlot(end.x);
    co_return hits;
  }
  Task<> FlyAgain() {
    {
      auto busy = busy_.Take();
      co_await Fly(stake_);
    }
    Reset();
  }
  Task<> Play(MarbleShot shot, int32_t force) {
    auto busy = busy_.Take();
    const Underway gifts(shot.rewards);
    road_ = RoadTo(force, shot.result);
    const int32_t hits = co_await Fly(shot.stake);
    const int32_t part = std::max(1, machine::PillarPart(hits, Machine().Base().HitCnt)), slot = shot.result / part;
    if (slot > 1) {
      slotText_->SetText("x" + std::to_string(slot));
      slotText_->node()->SetActive(true);
      slotText_->node()->SetWorldPosition(marble_->WorldPosition());
      slotText_->node()->SetScale(0.4f);
      ScaleTo(slotText_->node(), 1.6f, 0.25f).SetEase(Ease::OutBack);
      co_await Seconds(0.35f);
      co_await MoveWorldTo(slotText_->node(), score_->node()->WorldPosition(), 0.35f).SetEase(Ease::InQuad);
      slotText_->node()->SetActive(false);
      PlayUISound("activity_pinballmachine_double");
      if (slot >= kRareSlot) FlySystem::Instance().PlayHintStarsEffect(FlySystem::Instance().PlaceOf(score_->node()));
    }
    score_->SetText(std::to_string(shot.stake * shot.result));
    score_->node()->SetScale(1.5f);
    co_await ScaleTo(score_->node(), 1.f, 0.3f);
    PlayUISound("activity_pinballmachine_fly");
    co_await bar_->Run(Machine().Ladder(), shot.from, shot.to);
    busy.Release();
    stake_ = Machine().BestStake(stake_);  // with fewer marbles, it may have to be lower
    ShowCounts();
    Reset();
    ShowGranted(std::move(shot.rewards), {.reason = BiUtil::ItemChangeReason::TripReward}, {}, 0,
                {this, [this] {
                   ShowCounts();
                   ShowRank().Detach();
                   Teach();
                 }});
  }
  void LightSlot(float x) {
    constexpr float kSlot = machine::kLane / float(machine::kSlots.size());
    const auto slot = size_t(std::clamp(x / kSlot, 0.f, float(machine::kSlots.size()) - 1));
    const int32_t multiple = machine::kSlots[slot];
    glow_->node()->Rectangle()->SetAnchoredPosition({(float(slot) + 0.5f) * kSlot, machine::kFloor});
    glow_->node()->SetScale(multiple >= kRareSlot ? 2.2f : multiple > 1 ? 1.5f : 1);
    glow_->SetColor(multiple >= kRareSlot ? Color(1, .55f, .1f, 1)
                    : multiple > 1        ? Color(.45f, 1, .5f, 1)
                                          : Color(1, .95f, .63f, 1));
    Change(glow_.get(), &Graphic::Alpha, &Graphic::SetAlpha, 0.f, 1).SetEase(Ease::InQuad);
  }
  // The last hit that counts doubles the score. Later ones have no effect.
  void Hit(int32_t pillar, int32_t hits, int32_t stake) {
    const int32_t most = Machine().Base().HitCnt;
    if (hits > most) return;
    PlayUISound("activity_pinballmachine_addpoints" + std::to_string(hits));
    auto node = pillars_->Child(size_t(pillar));
    node->SetScale(1.3f);
    ScaleTo(node, 1.f, 0.25f);
    FillPillars(float(hits) / float(std::max(1, most - 1)));  // full pillars: the next hit doubles the score
    const int32_t score = stake * machine::PillarPart(hits, most);
    score_->SetText(std::to_string(score));
    Rise(node, hits < most ? stake : score / 2).Detach();
    if (hits + 1 == most) ShowPillars(stake * hits);
    if (hits < most) return;
    ShowPillars(0);
    lamp_->SetActive(true);
  }
  Task<> Rise(Ref<Node> pillar, int32_t points) {
    auto text = Copy(points_, marble_->Parent());
    text->SetActive(true);
    text->Get<Label>()->SetText("+" + std::to_string(points));
    text->SetWorldPosition(pillar->WorldPosition());
    co_await MoveTo(text, text->Position() + Vec3{0, 90, 0}, 0.5f).SetEase(Ease::OutQuad);
    Destroy(text);
  }

  // --- the other buttons
  void OnStake() {
    if (busy_.Any()) return;
    stake_ = Machine().NextStake(stake_);
    ShowCounts();
    Reset();
    for (size_t i = 1; i < pillars_->ChildCount(); ++i) {
      pillars_->Child(i)->SetScale(1.2f);
      ScaleTo(pillars_->Child(i), 1.f, 0.25f);
    }
  }
  void OnSale(const IAPSuccessEvent&) { ShowCounts(); }
  void OnMarbles() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MarblesCntText);
    if (Machine().IsOpen()) return tip_->CheckShow();
    FlySystem::Instance().ShowTip("&key.UI_Christmas_notice_end");  // levels bring marbles only while the event runs
  }
  void OnPack() { OpenMarblePack(); }
  void OnRank() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MarblesRankBtn);
    if (!busy_.Any()) OpenMarbleRanks();
  }
  void OnLadder() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MarblesReward);
    if (!busy_.Any()) OpenMarbleLadder({this, &MarblesMainPopup::OnLadderSeen});
  }
  void OnHelp() { HelpPopup::Show("Activities/Marbles/UIMarblesHelp", {this, &MarblesMainPopup::ShowHand}); }
  void OnLeave() {
    if (Machine().HasSomethingLeft()) return OpenMarbleExit();
    Leave();
  }

  // --- lessons
  void BeginLessons() {
    auto lessons = GuideSubSystem::Instance();
    lessons->RegisterTarget(GuideTargetType::MarblesFireBtn, spring_->node());
    lessons->RegisterTarget(GuideTargetType::MarblesScore, score_->node()->Parent());
    lessons->RegisterTarget(GuideTargetType::MarblesReward, ladder_);
    lessons->RegisterTarget(GuideTargetType::MarblesCntText, tipPlace_);
    lessons->RegisterTarget(GuideTargetType::MarblesCntText, marblesButton_->node(), "button");
    lessons->RegisterTarget(GuideTargetType::MarblesMultiBtn, stakeButton_->node());
    lessons->RegisterTarget(GuideTargetType::MarblesRankBtn, rankButton_->node());
    if (!lessons->IsFinished("GUIDE_2001")) OnHelp();
  }
  void ShowHand() {
    auto lessons = GuideSubSystem::Instance();
    lessons->Trigger(GuideTrigger::MarblesHelpClose);
    hand_->SetActive(lessons->GetCurGuideId() == "GUIDE_2001" && Machine().Marbles() > 0);
  }
  // Shows the bubble about winning streaks along with its lesson, but only while levels bring marbles.
  void OnLadderSeen() {
    if (Machine().IsOpen() && GuideSubSystem::Instance()->Trigger(GuideTrigger::MarblesRewardInfoClose))
      tip_->CheckShow(false);
  }
  void OnLesson(const GuideFinishEvent& lesson) {
    if (lesson.Config && lesson.Config->GuideId == "GUIDE_2004") tip_->Hide();
  }
  void Teach() { GuideSubSystem::Instance()->Trigger(GuideTrigger::MarblesAddScoreComplete); }

  static constexpr int32_t kRareSlot = 10;
  Holds busy_;
  bool offers_ = false;                // the pack's button moves
  std::vector<machine::Flight> road_;  // of the last shot
  int32_t stake_ = 1, pulled_ = 0;     // pulled_: how many quarters of its way the spring is pulled down, at most 3
  int32_t lastRank_ = 0;               // the rank that was shown last
  Ref<LadderBar> bar_;
  Ref<MarblesBubbleView> tip_;
  Bound<Node> ladder_{this, "Root/Ladder"};
  Bound<Button> ladderButton_{this, "Root/Ladder", &MarblesMainPopup::OnLadder};
  Bound<Node> pillars_{this, "Root/Machine/Pillars"};
  Bound<Node> marble_{this, "Root/Machine/Marble"};
  Bound<Node> trail_{this, "Root/Machine/Trail"};
  Bound<Node> lamp_{this, "Root/Machine/Lamp"};
  Bound<Image> glow_{this, "Root/Machine/SlotGlow"};  // in the slot where the marble has landed
  Bound<Label> score_{this, "Root/Machine/ScoreGroup/Text"};
  Bound<Node> points_{this, "Root/Machine/Points"};
  Bound<Label> slotText_{this, "Root/Machine/SlotText"};
  Bound<TMSlider> spring_{this, "Root/Machine/ScrollSlider"};
  Bound<Button> knob_{this, "Root/Machine/ScrollSlider/Room/Handle/Knob", &MarblesMainPopup::OnKnob};
  Bound<Button> coil_{this, "Root/Machine/ScrollSlider/Room/Handle/Coil", &MarblesMainPopup::OnKnob};
  Bound<Node> arrow_{this, "Root/Machine/ScrollSlider/Room/Handle/Knob/Arrow"};
  Bound<Node> hand_{this, "Root/Machine/hand"};
  Bound<Node> tipPlace_{this, "Root/Bubble"};
  Bound<Label> marbles_{this, "Root/Marbles/Text"};
  Bound<Button> marblesButton_{this, "Root/Marbles", &MarblesMainPopup::OnMarbles};
  Bound<Label> stakeText_{this, "Root/NumButton/Text"};
  Bound<Button> stakeButton_{this, "Root/NumButton", &MarblesMainPopup::OnStake};
  Bound<Label> rank_{this, "Root/RankButton/NumText"};
  Bound<Node> passed_{this, "Root/RankButton/Passed"};
  Bound<Button> rankButton_{this, "Root/RankButton", &MarblesMainPopup::OnRank};
  Bound<Button> pack_{this, "Root/GiftPackButton", &MarblesMainPopup::OnPack};
  Bound<engine::Animator> packAnimator_{this, "Root/GiftPackButton"};
  Bound<Button> help_{this, "Root/HelpButton", &MarblesMainPopup::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &MarblesMainPopup::OnLeave};
};
GAME_VIEW(MarblesMainPopup);

const bool target = RegisterFlyTarget({[]() -> Ref<Node> {
                                         auto open = UIViewSystem::Instance()->Get<MarblesMainPopup>();
                                         return open ? open->MarblePlace() : nullptr;
                                       },
                                       ItemType::Marbles});

}  // namespace

bool OpenMachine(const char* from, LobbyTurn turn) {
  if (!OpenInTurn<MarblesMainPopup>(std::move(turn))) return false;
  BiUtil::SendGameEvent(BiUtil::GameEventSpaceTripPageShow, from, Machine().Streak(false), Machine().Marbles(),
                        Format("{0}/{1}", Machine().Score(), Machine().Step()));
  return true;
}
void ReplayMarble() {
  if (auto machine = UIViewSystem::Instance()->Get<MarblesMainPopup>()) machine->Replay();
}
void LeaveMachine() {
  if (auto machine = UIViewSystem::Instance()->Get<MarblesMainPopup>()) machine->Leave();
}
