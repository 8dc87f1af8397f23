#include "modes/screw/play/screw_level.h"

#include "config/feature_config_managers.h"
#include "core/event_dispatcher.h"
#include "core/fsm.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "economy/energy_model.h"
#include "economy/home_param.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "modes/screw/levels/screw_lists.h"
#include "modes/screw/windows/windows.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
Ref<ScrewLevel> current;
constexpr int32_t kEnergy = 301;
constexpr const char* kTries = "PlayCount";  // beside the ways to lose

BiUtil::ItemChangeReasonArgs Reason(BiUtil::ItemChangeReason reason, int32_t level) {
  return {.reason = reason, .data1 = std::to_string(level)};
}
}  // namespace

Ref<ScrewLevel> ScrewLevel::Current() { return current; }

ScrewLevel::ScrewLevel(int32_t file) : special_(file != 0) {
  current = this;
  played_.index = ScrewMainLevel();
  row_ = FindScrewLevel(played_.index);
  if (special_) row_ = {file};
  seconds_left_ = float(row_.seconds);
  played_.levelId = row_.levelId;
  played_.difficulty = row_.difficulty;
}
ScrewLevel::~ScrewLevel() {
  if (board_) Destroy(board_->node());
}

bool ScrewLevel::Open() {
  auto file = LoadAsset<TextAsset>(Format("ScrewGame/Config/ss_{0}", played_.levelId));
  std::string fault = file ? ReadScrewPlan(file->Text(), *plan_) : "there is no file";
  if (!fault.empty()) return LogFault(Format("screw level {0}: {1}", played_.levelId, fault)), false;
  for (auto& box : plan_->boxes) played_.screws += int32_t(box.shapes.size());
  board_ = ScrewBoard::Make(plan_);
  Rules().Won.Add({this, &ScrewLevel::Win});
  Rules().Lost.Add({this, &ScrewLevel::OnLost});
  boosters_ = New<ScrewBoosters>(*this);
  board_->Struck.Add({boosters_.get(), &ScrewBoosters::StrikeAt});
  board_->Settled.Add({this, &ScrewLevel::OnSettled});

  Currency::Get().Cost(kEnergy, 1, Reason(BiUtil::ItemChangeReason::ScrewPlayLevel, played_.levelId));
  opened_ = true;
  Count(kTries);
  board_->Taken.Add({this, [this](int32_t screw) { taps_.emplace_back(Time().realNow, screw); }});
  EventEnterScrewGame event;
  event.level = played_;
  EventDispatcher::Instance().DispatchEventImmediately(event);
  return true;
}
void ScrewLevel::Update(float delta) {
  if (!board_ || board_->asleep || row_.seconds <= 0 || clock_.Any() || UIViewSystem::Instance()->HasPopup()) return;
  const auto state = Rules().State();
  if (state != ScrewGameState::InProgress && state != ScrewGameState::InUseBooster) return;
  seconds_left_ -= delta;
  // What flies may still win.
  if (seconds_left_ <= 0 && Rules().Quiet()) Rules().TimeOut();
}
void ScrewLevel::Begin() {
  board_->asleep = false;
  boosters_->Bring();
  if (!special_) OpenScrewNews(played_.index);
}

// All that it brings is the player's with the last tap, whatever becomes of the game now.
void ScrewLevel::Win() {
  won_ = true;
  auto& saved = GetStorage<StorageScrew>();
  Currency::Get().Add(kEnergy, 1, Reason(BiUtil::ItemChangeReason::ScrewEnergyPassLevel, played_.levelId));
  if (!special_) saved.mainLevel = played_.index + 1;
  saved.playerInfo.unclaimedLevelReward.collectOtherReward = !special_;
  saved.playerInfo.unclaimedLevelReward.watchedRv = false;
  saved.playerInfo.currentWinStreak = saved.playerInfo.currentWinStreak + 1;
  KeepTaps();
  EventScrewGameWin event;
  event.level = played_;
  EventDispatcher::Instance().DispatchEventImmediately(event);
}
void ScrewLevel::Count(const std::string& what) {
  auto& counts = GetStorage<StorageScrew>().playerInfo.records.GetOrAdd(played_.index)->failedInfo;
  counts.Set(what, counts.Get(what) + 1);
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
Task<> ScrewLevel::OnSettled() {
  if (!won_ || std::exchange(told_, true)) co_return;
  co_await RunScrewSteps(LevelEnd::Winning);
  AudioSysManager::Instance()->PlaySound("screw_level_win");
  OpenScrewEnd(ScrewEnd::Won);
}
Task<> ScrewLevel::OnLost(LevelFailReason reason) {
  NoteHelp();
  constexpr const char* kReasons[] = {"None",          "Exit",          "CollectableArea", "Timer",      "IceFailed",
                                      "ConnectFailed", "ShutterFailed", "BombFailed",      "LockFailed", "TieFailed"};
  Count(kReasons[size_t(reason)]);
  AudioSysManager::Instance()->PlaySound("screw_level_fail");
  co_await Seconds(0.5);  // one sees what went wrong
  if (Rules().State() == ScrewGameState::Fail) OpenScrewEnd(ScrewEnd::Lost);
}

// --- going on

int32_t ScrewLevel::ContinuePrice() const {
  constexpr int32_t kMostSlots = 16;
  const auto& global = ScrewGameConfigManager::Instance()->GlobalConfig();
  if (Rules().State() != ScrewGameState::Fail) return 0;
  const auto reason = Rules().Reason();
  const auto& prices = reason == LevelFailReason::Timer           ? global.CoinLimitTimeLevel
                       : reason == LevelFailReason::BombFailed    ? global.CoinBomb
                       : reason == LevelFailReason::IceFailed     ? global.CoinIce
                       : reason == LevelFailReason::ShutterFailed ? global.CoinShutter
                                                                  : global.CoinPlayOn;
  if (prices.empty() || boosters_->Slots() >= kMostSlots) return 0;
  return prices[std::min(size_t(continues_), prices.size() - 1)];
}
bool ScrewLevel::Continue() {
  constexpr int32_t kCoins = 201, kSlots = 2;
  const int32_t price = ContinuePrice();
  if (price <= 0 || !Currency::Get().Cost(kCoins, price, Reason(BiUtil::ItemChangeReason::SpaceRelive, played_.index)))
    return false;
  ++continues_;
  const auto reason = Rules().Reason();
  if (reason == LevelFailReason::CollectableArea || reason == LevelFailReason::ConnectFailed)
    boosters_->AddSlots(kSlots);
  if (reason == LevelFailReason::Timer)
    seconds_left_ = float(ScrewGameConfigManager::Instance()->GlobalConfig().TimeLimitTimeLevel);
  board_->Continue();
  boosters_->Changed();
  return true;
}

void ScrewLevel::Leave() {
  if (!std::exchange(leaves_, true)) GoHomeSoon().Forget();
}
Task<> ScrewLevel::GoHomeSoon() {
  board_->asleep = true;
  co_await RunScrewSteps(won_ ? LevelEnd::Won : LevelEnd::Lost);
  GoHome(FsmStateType::ScrewGame);
}
void ScrewLevel::TryAgain() {
  if (leaves_) return;
  if (EnergyModel::Instance()->IsEnergyEmpty()) return Leave();
  Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, std::make_shared<FsmParamScrewGame>(), true);
}
void ScrewLevel::Close() {
  if (!opened_) return;
  if (!won_) GetStorage<StorageScrew>().playerInfo.currentWinStreak = 0;
  EventExitScrewGame event;
  event.level = played_;
  event.won = won_;
  EventDispatcher::Instance().DispatchEventImmediately(event);
}
