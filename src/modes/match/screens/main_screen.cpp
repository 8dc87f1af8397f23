#include "modes/match/screens/main_screen.h"

#include <algorithm>

#include "assets/resources.h"
#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "config/rows/game.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/screens/level_cells.h"
#include "modes/match/screens/level_popups.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UITMatchMainController);

namespace {
constexpr float kGap = 12;

Ref<UITMatchMainController> Shown() {
  auto views = UIViewSystem::Instance();
  return views ? views->Get<UITMatchMainController>() : nullptr;
}
Ref<Node> Part(std::string_view path) {
  auto shown = Shown();
  return shown ? shown->SceneObject()->Find(path) : nullptr;
}
// Where on the screen an object of the board is seen.
Vec3 OnScreen(const BoardPlace& place, Vec3 world) {
  const Vec2 at = place.OnCanvas(world);
  return UIRoot::Instance().mRoot->ToWorld({at.x, at.y, 0});
}
}  // namespace

Ref<Node> UITMatchMainController::GetLevelTopView() { return Part("Root/TOPGroup/LevelText"); }
Ref<Node> UITMatchMainController::GetTimeTopView() { return Part("Root/TOPGroup/TimeGroup"); }
Ref<Node> UITMatchMainController::GetCollectTopView() { return Part("Root/PropGroup/Top"); }

Ref<Node> UITMatchMainController::GetBoosterView(ItemType type) {
  auto shown = Shown();
  return shown && shown->bar_ ? shown->bar_->ButtonOf(type) : nullptr;
}
static const bool targets[] = {
    RegisterFlyTarget({[] { return UITMatchMainController::GetBoosterView(ItemType::Magnet); }, ItemType::Magnet}),
    RegisterFlyTarget({[] { return UITMatchMainController::GetBoosterView(ItemType::Broom); }, ItemType::Broom}),
    RegisterFlyTarget({[] { return UITMatchMainController::GetBoosterView(ItemType::Windmill); }, ItemType::Windmill}),
    RegisterFlyTarget({[] { return UITMatchMainController::GetBoosterView(ItemType::Frozen); }, ItemType::Frozen}),
    RegisterFlyTarget({[] { return Part("Root/Gathered/Card"); }, ItemType::UnionKey}),
    RegisterFlyTarget({&UITMatchMainController::GetLevelTopView, ItemType::None, kFlyShop, 20}),
};

void UITMatchMainController::OnViewOpen(ViewParam) {
  match_ = Match::Current();
  if (!match_) return;
  const std::string level = std::to_string(match_->Data()->level);
  level_->SetText(FilledText(match_->Kind().title, level));
  match_->Rules().GoalChanged.Add({this, &UITMatchMainController::OnGoalChanged});
  match_->Rules().TimeAdded.Add({this, &UITMatchMainController::OnTimeAdded});
  shownTime_ = match_->Data()->LastTimes;
  ShowGoals();
  bar_ = New<BoosterBar>(match_, row_);
  if (match_->GetCombo()) combo_ = New<ComboBar>(match_->GetCombo(), comboBar_);
  match_->GetGathered().Changed.Add({this, &UITMatchMainController::OnGathered});
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(match_->Kind().start, this, &UITMatchMainController::OnBegun);
  match_->GetBoosters().Applied.Add({this, &UITMatchMainController::ShowTool});
  match_->SlotEarned.Add({this, &UITMatchMainController::OnSlotEarned});
  props_->Rectangle()->SetAnchoredPosition(props_->Rectangle()->AnchoredPosition() + Vec2{0, match_->BannerRoom()});
  auto guide = GuideSubSystem::Instance();
  guide->RegisterTarget(GuideTargetType::MatchTaskList, shownGoals_);
  guide->RegisterTarget(GuideTargetType::MatchTaskList, shownGoals_, "2");
  guide->RegisterTarget(GuideTargetType::MatchCenter, center_);
  guide->RegisterTarget(GuideTargetType::SpecialLevelUnknownElement, center_);
  // Pause when the player leaves the app, except for a video: after that, they want to play on.
  Platform::Get().Paused.Add({this, [this](bool paused) {
                                if (paused && !match_->Watching() && !GuideSubSystem::Instance()->IsShowingGuide())
                                  Pause();
                              }});
}
void UITMatchMainController::OnViewUpdate(float delta) {
  UIView::OnViewUpdate(delta);
  if (!match_) return;
  ShowTime(counting_.Alive() ? shownTime_ : match_->Data()->LastTimes);
  bar_->ShowHints(delta);
  const bool frost = match_->Rules().Frozen() && !match_->Rules().Settled();
  if (frost_->ActiveSelf() != frost) frost_->SetActive(frost);
  if (combo_) combo_->Update();
  if (addSlot_->node()->ActiveSelf()) PlaceAddSlot();
  if (lowSpace_) lowSpace_->Follow();
}

// --- the goals: a card each; they leave when they are reached

void UITMatchMainController::ShowGoals() {
  for (size_t i = 0; i < match_->Rules().Goals().size(); ++i) {
    auto& goal = match_->Rules().Goals()[i];
    auto card = Copy(goal_, goals_);
    card->Find<Image>("Icon")->SetSprite(LoadPicture("TMatch/TMatchItemIcon/" + goal.toy->PrefabName));
    card->Find<Label>("Count")->SetText(std::to_string(goal.left));
    card->SetScale(0);
    card->SetActive(true);
    cards_.push_back({card, i});
  }
  ArrangeGoals(0);
  for (size_t i = 0; i < cards_.size(); ++i)
    ScaleTo(cards_[i].node, scale_, 0.25f).SetEase(Ease::OutBack).SetDelay(0.3f + 0.08f * float(i));
}
void UITMatchMainController::ArrangeGoals(float seconds) {
  if (cards_.empty()) return;
  const float width = cards_[0].node->Rectangle()->Size().x + kGap, room = goals_->Rectangle()->Size().x;
  scale_ = std::min(1.f, room / (width * float(cards_.size())));
  shownGoals_->Rectangle()->SetSizeDelta({width * scale_ * float(cards_.size()), goals_->Rectangle()->Size().y});
  for (size_t i = 0; i < cards_.size(); ++i) {
    const Vec2 middle = goals_->Rectangle()->Area().Center();
    Vec3 at{middle.x + width * scale_ * (float(i) - float(cards_.size() - 1) / 2), middle.y, 0};
    if (seconds > 0)
      MoveTo(cards_[i].node, at, seconds);
    else
      cards_[i].node->SetPosition(at);
  }
}
void UITMatchMainController::OnGoalChanged(size_t goal) {
  auto card = std::find_if(cards_.begin(), cards_.end(), [&](auto& card) { return card.goal == goal; });
  if (card == cards_.end()) return;
  const int32_t left = match_->Rules().Goals()[goal].left;
  auto node = card->node;
  node->Find<Label>("Count")->SetText(std::to_string(std::max(left, 0)));
  node->Find("Check")->SetActive(left < 1);
  node->SetLast();
  CompleteTweens(node);
  node->SetScale(scale_ * 1.18f);
  ScaleTo(node, scale_, 0.25f).SetEase(Ease::OutBack);
  if (left < 1) Leave(goal).Detach();
}
// Removes the card of a goal that was reached. It stays if a broom gives a toy back in the meantime.
Task<> UITMatchMainController::Leave(size_t goal) {
  co_await Seconds(0.6);
  auto card = std::find_if(cards_.begin(), cards_.end(), [&](auto& card) { return card.goal == goal; });
  if (card == cards_.end() || match_->Rules().Goals()[goal].left > 0) co_return;
  auto node = card->node;
  cards_.erase(card);
  co_await ScaleTo(node, 0.01f, 0.18f).SetEase(Ease::InBack);
  Destroy(node);
  ArrangeGoals(0.15f);
}

// --- the clock

void UITMatchMainController::ShowTime(float seconds) {
  const int32_t whole = int32_t(seconds);
  if (whole == shownSeconds_) return;
  shownSeconds_ = whole;
  time_->SetText(Format("{0:00}:{1:00}", whole / 60, whole % 60));
  const bool late = whole < TMatchConfigManager::Instance()->GlobalConfig().MatchLevelWarningTime;
  if (late && match_->ClockRuns()) {
    CompleteTweens(clock_.get());
    clock_->SetScale(1.16f);
    ScaleTo(clock_, 1, 0.5f);
  }
  time_->SetTextColor(late ? Color::Hex(0xFF8F7C) : Color::Hex(0xFFFFFF));
}
void UITMatchMainController::OnTimeAdded(float seconds) {
  counting_.Complete();
  const float now = match_->Data()->LastTimes;
  counting_ = Count(now - seconds, now, 0.6f, {this, [this](float value) { shownTime_ = value; }});
  CompleteTweens(clock_.get());
  clock_->SetScale(1.25f);
  ScaleTo(clock_, 1, 0.5f).SetEase(Ease::OutBack);
}

// --- the hat for wins in a row

void UITMatchMainController::ShowHat(const GlodenHatter& gifts) {
  hat_->SetActive(true);
  hat_->SetScale(0);
  Sequence show;
  show.Append(ScaleTo(hat_.get(), 1, 0.3f).SetEase(Ease::OutBack)).Interval(0.7f);
  show.Append(ScaleTo(hat_.get(), 0.01f, 0.2f).SetEase(Ease::InBack));
  show.Call({this, [this] { hat_->SetActive(false); }});
  ShowLevelCells(hat_->Find("Props"), CellsOf(gifts));
}

// --- what the player collects besides the goals: a card for each kind, which appears with the first one

void UITMatchMainController::OnGathered(const Gathered::Gain& gain) {
  auto row = GameConfigManager::Instance()->GetItem(gain.item);
  if (!row) return;
  auto& card = gatheredCards_[gain.item];
  const bool first = !card.node;
  if (first) {
    card.node = Copy(gatheredCard_, gathered_);
    card.node->Find<Image>("Icon")->SetSprite(ItemSprite(*row));
    card.node->SetActive(true);
    if (match_->Data()->playType == TMatchPlayType::ActivityHappyFood) {
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::HappyFoodCoin, card.node);
      GuideSubSystem::Instance()->Trigger(GuideTrigger::HappyFoodTMatch);
    }
  }
  auto* node = dynamic_cast<Node*>(gain.from.get());
  const bool toy = node && node->Get<Toy>();
  if (!toy && (!node || first)) return CountUp(card, gain.more, first ? 0 : 1.3f);
  CountUp(card, 0, first ? 0 : card.node->Scale().x);  // only shows the card, because nothing has arrived yet
  const Vec3 at = toy ? OnScreen(match_->GetBoard().GetTray().Place(), node->WorldPosition()) : node->WorldPosition();
  FlySystem::Instance().FlyItem(gain.item, gain.more, at.xy(), card.node->WorldPosition().xy(),
                                {this, [this, &card, more = gain.more] { CountUp(card, more, 1.3f); }});
}
void UITMatchMainController::CountUp(GatheredCard& card, int32_t more, float scale) {
  card.node->Find<Label>("NumberText")->SetText(std::to_string(card.count += more));
  CompleteTweens(card.node);
  card.node->SetScale(scale);
  ScaleTo(card.node, 1, 0.3f).SetEase(Ease::OutBack);
  constexpr float kShown = 2.5f;  // seconds until it uncovers the toys again
  if (match_ && match_->Kind().main) ScaleTo(card.node, 0, 0.2f).SetEase(Ease::InBack).SetDelay(kShown);
}

// --- the level begins

void UITMatchMainController::OnBegun() {
  lowSpace_ = New<LowSpaceTag>(tag_, Ref<Board>(&match_->GetBoard()));
  EventDispatcher::Instance().AddEventListener(EventName::TMATCH_LOW_SPACE_TIP, lowSpace_.get(), &LowSpaceTag::Insist);
  match_->GetBoard().Opened.Add({this, &UITMatchMainController::OnOpened});
  if (match_->OffersSlot()) ShowAddSlot();
  auto tip = match_->Kind().main ? FindLevelPanel(LevelMoment::During) : nullptr;
  if (!tip) return;
  auto param = std::make_shared<LevelPanelParam>();
  param->moment = LevelMoment::During;
  if (auto made = MakeChild(tip->view.address, tips_, tip->view.mixGame)) AddChild(tip->view, made, param);
}

// --- what boosters do, over the toys

void UITMatchMainController::ShowTool(ItemType type) {
  const auto& place = match_->GetBoard().GetTray().Place();
  auto tool = type == ItemType::Magnet     ? magnet_.get()
              : type == ItemType::Broom    ? broom_.get()
              : type == ItemType::Windmill ? fan_.get()
                                           : nullptr;
  if (!tool) return;
  KillTweens(tool);
  tool->SetActive(true);
  tool->SetAngles({});
  tool->SetScale(0);
  const Vec2 middle = type == ItemType::Windmill ? place.tray.Center() : place.bar.Center() + Vec2{0, 110};
  const float reach = type == ItemType::Broom ? place.bar.width * 0.42f : 0;
  tool->SetWorldPosition(UIRoot::Instance().mRoot->ToWorld({middle.x - reach, middle.y, 0}));
  ScaleTo(tool, 1, 0.16f).SetEase(Ease::OutBack);
  float seconds = 0.55f;
  if (type == ItemType::Broom) {
    MoveWorldTo(tool, UIRoot::Instance().mRoot->ToWorld({middle.x + reach, middle.y, 0}), seconds).SetDelay(0.12f);
    RotateBy(tool, {0, 0, -22}, 0.14f).SetLoops(4, true);
  } else if (type == ItemType::Windmill) {
    RotateBy(tool, {0, 0, -1080}, seconds = 0.9f).SetEase(Ease::OutQuad);
  } else {
    RotateBy(tool, {0, 0, 12}, 0.09f).SetLoops(6, true);
  }
  ScaleTo(tool, 0.01f, 0.16f).SetEase(Ease::InBack).SetDelay(seconds).OnComplete({this, [tool] {
                                                                                    tool->SetActive(false);
                                                                                  }});
}
// Lets the time that was in a clock fly to the timer.
void UITMatchMainController::OnOpened(Ref<Toy> toy) {
  auto item = GameConfigManager::Instance()->GetItem(toy->Row().BoosterId);
  if (!item || ItemType(item->ItemType) != ItemType::Clock) return;
  FlySystem::Instance().ShowClockFlyEffect(
      OnScreen(match_->GetBoard().GetTray().Place(), toy->node()->WorldPosition()).xy(), clock_->WorldPosition().xy());
}

// --- one more slot in the bar, for a video

void UITMatchMainController::PlaceAddSlot() {
  const auto& place = match_->GetBoard().GetTray().Place();
  addSlot_->node()->SetWorldPosition(OnScreen(place, place.Slot(place.slots - 1)));
}
void UITMatchMainController::ShowAddSlot() {
  PlaceAddSlot();
  auto button = addSlot_->node();
  button->SetActive(true);
  button->SetScale(0);
  ScaleTo(button, 1, 0.3f).SetEase(Ease::OutBack);
}
void UITMatchMainController::OnAddSlot() { match_->EarnSlot().Detach(); }
void UITMatchMainController::OnSlotEarned() {
  ScaleTo(addSlot_->node(), 0.01f, 0.2f).SetEase(Ease::InBack).OnComplete({this, [this] {
                                                                             addSlot_->node()->SetActive(false);
                                                                           }});
  const auto& place = match_->GetBoard().GetTray().Place();
  match_->GetBoard().ShowEffect("Particle/Prefabs/VFX_SpecialClear", place.Slot(place.slots - 1));
  AudioSysManager::Instance()->PlaySound("Yx_Matche");
  lowSpace_->Look();
}

// --- a pause

void UITMatchMainController::Pause() {
  if (match_ && !match_->Rules().Settled() && !UIViewSystem::Instance()->HasPopup())
    UIViewSystem::Instance()->Open<UITMatchLevelPauseController>();
}
