#include "modes/screw/play/screw_level.h"

#include "config/feature_config_managers.h"
#include "core/event_dispatcher.h"
#include "core/events/told.h"
#include "core/fsm.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/screw/windows/ends.h"
#include "modes/screw/windows/front.h"
#include "modes/screw/windows/intros.h"
#include "progress/home_param.h"
#include "progress/level_moments.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
Ref<ScrewLevel> current;
constexpr int32_t kNewSlots = 2;
constexpr const char* kTries = "PlayCount";  // counted together with the ways to lose
constexpr const char* kReasons[] = {"None",          "Exit",          "CollectableArea", "Timer",      "IceFailed",
                                    "ConnectFailed", "ShutterFailed", "BombFailed",      "LockFailed", "TieFailed"};

BiUtil::ItemChangeReasonArgs Reason(BiUtil::ItemChangeReason reason, int32_t level) {
  return {.reason = reason, .data1 = std::to_string(level)};
}
}  // namespace

Ref<ScrewLevel> ScrewLevel::Current() { return current; }

ScrewLevel::ScrewLevel(int32_t file) {
  current = this;
  played_.index = ScrewMainLevel();
  played_.special = file != 0;
  row_ = FindScrewLevel(played_.index);
  if (played_.special) row_ = {file};
  secondsLeft_ = float(row_.seconds);
  played_.levelId = row_.levelId;
  played_.difficulty = row_.difficulty;
}
ScrewLevel::~ScrewLevel() {
  if (board_) Destroy(board_->node());
}

bool ScrewLevel::Open() {
  auto file = LoadAsset<TextAsset>(Format("ScrewGame/Config/ss_{0}", played_.levelId));
  std::string fault = file ? ReadScrewPlan(file->Text(), *plan_) : "its file is missing";
  if (!fault.empty()) return LogFault(Format("screw level {0}: {1}", played_.levelId, fault)), false;
  for (auto& box : plan_->boxes) played_.screws += int32_t(box.shapes.size());
  board_ = ScrewBoard::Make(plan_);
  // The bench changes its colour every ten levels. Bright colours need pale wood.
  constexpr struct {
    uint32_t color;
    bool pale = false;
  } kWoods[] = {{0xFFFFFF}, {0xCFAE96}, {0xFFD2C4}, {0xA8EBD2, true}, {0xA9DBFF, true}, {0xD9C4FF, true}};
  const auto& wood = kWoods[size_t(std::max(played_.index - 1, 0)) / 10 % std::size(kWoods)];
  auto bench = board_->node()->Find<SpriteRenderer>("Back");
  bench->color = Color::Hex(wood.color);
  if (auto pale = wood.pale ? LoadAsset<Texture>("Textures/WorkshopPale") : nullptr) bench->sprite = MakeSprite(pale);
  Rules().Won.Add({this, &ScrewLevel::Win});
  Rules().Lost.Add({this, &ScrewLevel::OnLost});
  boosters_ = New<ScrewBoosters>(*this);
  board_->Struck.Add({boosters_.get(), &ScrewBoosters::StrikeAt});
  board_->Settled.Add({this, &ScrewLevel::OnSettled});
  board_->Taken.Add({this, [this](int32_t screw) { taps_.emplace_back(Time().realNow, screw); }});
  if (!played_.special) tips_ = FindScrewPanels(LevelMoment::During);
  // The panel on which the lesson tries the hammer.
  constexpr int32_t kHammerLevel = 10, kHammerForm = 11;
  for (size_t i = 0; i < plan_->panels.size(); ++i)
    if (played_.index == kHammerLevel && plan_->panels[i].form == kHammerForm)
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::ScrewLevel10Tar,
                                                 board_->Bodies().Panel(int32_t(i))->Find("Face"));

  const bool free = EnergyModel::Instance()->IsEnergyUnlimited();
  costLife_ =
      Currency::Get().Cost(ResourceId::Energy, 1, Reason(BiUtil::ItemChangeReason::ScrewPlayLevel, played_.levelId)) &&
      !free;
  opened_ = true;
  CountScrewEntry();
  statistics_ = New<ScrewStatistics>(*this);
  statistics_->Begin(Count(kTries));
  LevelMoments::Begin(played_);
  return true;
}
// Shows the notices one after the other, while the clock stands still.
Task<> ScrewLevel::Begin() {
  Guard still = HoldClock();
  const auto* booster = boosters_->GrantUnlocked();
  const auto feature = played_.special ? GameFeatureType::None : ScrewFeatureOf(played_.index);
  if (booster) co_await Shown("new booster", [booster](LobbyTurn turn) { OpenNewBooster(*booster, std::move(turn)); });
  if (row_.Hard()) co_await Shown("hard level", &OpenHardNotice);
  if (feature != GameFeatureType::None)
    co_await Shown("something new", [feature](LobbyTurn turn) { OpenNewFeature(feature, std::move(turn)); });
  if (row_.seconds > 0) co_await Shown("clock", &OpenClockNotice);
  board_->asleep = false;
  EventDispatcher::Instance().DispatchEvent(EventName::ScrewActivityWaveDuelShowFirstTip);
  if (auto front = UIViewSystem::Instance()->Get<ScrewFront>(); front && !tips_.empty()) front->ShowTip(*tips_[0]);
  GuideSubSystem::Instance()->Trigger(GuideTrigger::CloseScrewUnlockBoosterUI, std::to_string(played_.index));
}
bool ScrewLevel::ClockRuns() const {
  if (row_.seconds <= 0 || !board_ || board_->asleep || clock_.Any()) return false;
  const auto state = Rules().State();
  return (state == ScrewGameState::InProgress || state == ScrewGameState::InUseBooster) &&
         (runs_.Any() || !UIViewSystem::Instance()->HasPopup());
}
void ScrewLevel::Update(float delta) {
  if (!board_ || board_->asleep) return;
  secondsPlayed_ += delta;
  if (!ClockRuns()) return;
  secondsLeft_ -= delta;
  // Screws that are still flying may win the level.
  if (secondsLeft_ <= 0 && Rules().Quiet()) Rules().TimeOut();
}

// Books all that the win brings immediately, before the last screw has landed, so that it is safe even if the game ends
// now.
void ScrewLevel::Win() {
  won_ = true;
  auto& saved = GetStorage<StorageScrew>();
  auto& waiting = saved.playerInfo.unclaimedLevelReward;
  if (!played_.special) standings_ = FindScrewPanels(LevelMoment::Standing);
  // Also after a level that has cost none, because lives were unlimited.
  Currency::Get().Add(ResourceId::Energy, 1, Reason(BiUtil::ItemChangeReason::ScrewEnergyPassLevel, played_.levelId));
  if (!played_.special) {
    saved.mainLevel = played_.index + 1;
    waiting.unClaimedWeeklyCount += ScrewsForWeeklyChallenge();
  }
  waiting.collectOtherReward = !played_.special;
  waiting.watchedRv = false;
  ++saved.playerInfo.currentWinStreak;
  KeepTaps();
  BookTogether([&] { LevelMoments::Win(played_); });
}
int32_t ScrewLevel::Count(const std::string& what) {
  auto& counts = GetStorage<StorageScrew>().playerInfo.records.GetOrAdd(played_.index)->failedInfo;
  counts.Set(what, counts.Get(what) + 1);
  return counts.Get(what);
}
int32_t ScrewLevel::TimesLost() const {
  auto counts = GetStorage<StorageScrew>().playerInfo.records.Get(played_.index);
  int32_t lost = 0;
  if (counts)
    for (auto [what, times] : counts->failedInfo)
      if (what != kTries) lost += times;
  return lost;
}
void ScrewLevel::KeepTaps() {
  if (helped_ || taps_.empty()) return;
  auto& actions = GetStorage<StorageScrew>().records.GetOrAdd(played_.levelId)->actions;
  if (actions.Count()) actions.Clear();
  for (size_t i = 0; i < taps_.size(); ++i) {
    auto action = actions.Add(New<StorageScrewActionRecord>());
    action->screwId = plan_->screws[size_t(taps_[i].second)].id;
    action->recordTime = i ? float(taps_[i].first - taps_[i - 1].first) : 0;
  }
}

// --- its end

// Opens the window of a won or lost level, in place of a pause. Does nothing if the player has left already.
void ScrewLevel::ShowEnd(bool won) {
  if (leaves_) return;
  auto views = UIViewSystem::Instance();
  views->Close<UILevelPausePopUp_ScrewGame>();
  views->Close<UIConfirmLeaveLevelPopup_ScrewGame>();
  for (auto& view : views->OpenViews())
    if (view->Kind().name == "UIScrewSettingPopup" || view->Kind().name == "UIScrewChooseLanguagePopup")
      views->Close(view);
  if (won)
    views->Open<UIScrewWinPopup_ScrewGame>();
  else
    views->Open<UIKeepPlayingPopup_ScrewGame>();
}
Task<> ScrewLevel::OnSettled() {
  if (!won_ || std::exchange(told_, true)) co_return;
  if (!played_.special) co_await RunScrewSteps(LevelEnd::Winning);
  ShowEnd(true);
}
Task<> ScrewLevel::OnLost(LevelFailReason reason) {
  constexpr double kLook = 0.5;  // seconds to see what went wrong
  NoteHelp();
  // If the player has paid for a continue and then couldn't take a single screw, the level goes on for free. Not after
  // a time-out, because the player had that time.
  if (continues_ > 0 && taps_.size() == tapsBefore_ && reason != LevelFailReason::Timer) {
    co_await Seconds(kLook);
    co_return GoOn();
  }
  if (!leaves_) Count(kReasons[size_t(reason)]);
  co_await Seconds(kLook);
  if (Rules().State() == ScrewGameState::Fail) ShowEnd(false);
}
void ScrewLevel::Leave() {
  if (std::exchange(leaves_, true)) return;
  const bool lost = Rules().State() == ScrewGameState::Fail && Rules().Quiet();  // OnLost has counted it
  if (!won_ && !lost) Count(kReasons[size_t(LevelFailReason::Exit)]);
  RunLastSteps(true).Detach();
}
void ScrewLevel::GiveUp() {
  if (!leaves_ && !givenUp_) RunLastSteps(played_.special).Detach();
}
Task<> ScrewLevel::RunLastSteps(bool home) {
  board_->asleep = true;
  statistics_->Finish(won_ ? "pass" : Rules().State() == ScrewGameState::Fail ? "fail" : "quit");
  if (!std::exchange(givenUp_, true) && !played_.special) co_await RunScrewSteps(won_ ? LevelEnd::Won : LevelEnd::Lost);
  if (home)
    GoHome(FsmStateType::ScrewGame);
  else
    UIViewSystem::Instance()->Open<UITryAgainPopup_ScrewGame>();
}
void ScrewLevel::TryAgain() {
  if (std::exchange(leaves_, true)) return;
  if (EnergyModel::Instance()->IsEnergyEmpty()) {
    auto home = std::make_shared<FsmParamDecoration>(FsmStateType::ScrewGame);
    home->OnEnterFinish = [] { UIViewSystem::Instance()->Open("UIScrewOutLivesPopup"); };  // no life is left
    return GoHome(std::move(home));
  }
  Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, std::make_shared<FsmParamScrewGame>(), true);
}
void ScrewLevel::Close() {
  if (!opened_) return;
  if (!won_) GetStorage<StorageScrew>().playerInfo.currentWinStreak = 0;
  LevelMoments::Leave(played_, won_);
}

// --- continuing a lost level

struct ScrewLevel::Revival {
  LevelFailReason reason;
  std::vector<int32_t> ScrewGame::Global::* prices;
  BiUtil::ItemChangeReason paid;
  const char *why, *done;  // names in the statistics
};
const ScrewLevel::Revival* ScrewLevel::HowToRevive() const {
  using enum BiUtil::ItemChangeReason;
  using Global = ScrewGame::Global;
  static constexpr Revival kAll[] = {
      {LevelFailReason::CollectableArea, &Global::CoinPlayOn, ScrewSpaceRelive, "no_grid", "no_grid"},
      {LevelFailReason::ConnectFailed, &Global::CoinPlayOn, ScrewSpaceRelive, "no_grid", "no_grid"},
      {LevelFailReason::Timer, &Global::CoinLimitTimeLevel, ScrewTimeRelive, "time,", "time"},
      {LevelFailReason::BombFailed, &Global::CoinBomb, ScrewBoomRelive, "bomb", "bomb"},
      {LevelFailReason::IceFailed, &Global::CoinIce, ScrewSpecialItemRelive, "no_noil", "no_noil"},
      {LevelFailReason::ShutterFailed, &Global::CoinShutter, ScrewSpecialItemRelive, "no_noil", "no_noil"},
      {LevelFailReason::LockFailed, &Global::CoinPlayOn, ScrewSpecialItemRelive, "no_noil", "no_noil"},
      {LevelFailReason::TieFailed, &Global::CoinPlayOn, ScrewSpecialItemRelive, "no_noil", "no_noil"},
  };
  if (Rules().State() != ScrewGameState::Fail) return nullptr;
  for (auto& one : kAll)
    if (one.reason == Rules().Reason()) return &one;
  return nullptr;
}
int32_t ScrewLevel::ContinuePrice() const {
  constexpr int32_t kMostSlots = 16;
  auto* how = HowToRevive();
  const bool room = how && how->paid == BiUtil::ItemChangeReason::ScrewSpaceRelive && !Rules().FreeInArea();
  if (!how || (room && boosters_->Slots() >= kMostSlots)) return 0;
  const auto& prices = ScrewGameConfigManager::Instance()->GlobalConfig().*how->prices;
  return prices.empty() ? 0 : prices[std::min(size_t(continues_), prices.size() - 1)];
}
int32_t ScrewLevel::ContinueBrings() const {
  if (Rules().Reason() == LevelFailReason::Timer)
    return ScrewGameConfigManager::Instance()->GlobalConfig().TimeLimitTimeLevel;
  return Rules().FreeInArea() ? 0 : kNewSlots;
}
bool ScrewLevel::Continue(bool free) {
  using namespace BiUtil;
  const int32_t price = ContinuePrice();
  auto* how = HowToRevive();
  if (price <= 0) return false;
  // For a time-out, the two events are sent in the opposite order.
  const bool time = how->reason == LevelFailReason::Timer;
  auto tell = [&](bool asked, const char* why) {
    SendGameEvent(asked != time ? GameEventScrewRelive : GameEventScrewReliveSuccess, free ? 0 : price,
                  statistics_->Revives(how->reason), why, "main");
  };
  if (!free) {
    tell(true, how->why);
    if (!Currency::Get().Cost(ResourceId::Coin, price, {.reason = how->paid})) return false;
  }
  ++continues_;
  statistics_->CountRevive(how->reason);
  GoOn();
  tell(false, how->done);
  return true;
}
// Whatever the reason for the loss, makes sure that there is a free slot and at least some time.
void ScrewLevel::GoOn() {
  constexpr float kLeastSeconds = 20;
  if (Rules().State() != ScrewGameState::Fail || leaves_) return;
  if (Rules().Reason() == LevelFailReason::Timer) secondsLeft_ = float(ContinueBrings());
  if (row_.seconds > 0) secondsLeft_ = std::max(secondsLeft_, kLeastSeconds);
  if (!Rules().FreeInArea()) boosters_->AddSlots(kNewSlots);
  tapsBefore_ = taps_.size();
  board_->Continue();
  boosters_->Changed();
}
