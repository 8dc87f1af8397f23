#include "pvp/duel/duel.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/told.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "engine/data/random.h"
#include "engine/object/loop.h"
#include "items/rewards.h"
#include "modes/match/generator/toys.h"
#include "progress/home_param.h"
#include "pvp/event/duel_event.h"
#include "pvp/robot/robot.h"
#include "pvp/screens/screens.h"
#include "ui/notices/notice.h"
#include "ui/notices/waiting_view.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
Ref<Duel> current;
constexpr double kOtherBuilds = 5000, kRobotWaits = 1500, kResultWaits = 400, kTimeOutWaits = 4000;  // ms
constexpr int64_t kCountdown = 3000, kNoVerdict = 5000, kServerHas = 10000, kNeverBegins = 60000, kNap = 2000;
constexpr int64_t kAlone = 10000;
constexpr float kQuick = 2;  // seconds before the waiting view appears
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }
}  // namespace

Ref<Duel> Duel::Current() { return current; }

Duel::Duel(std::shared_ptr<FsmParamPVP> param) : param_(std::move(param)) {
  current = this;
  node_ = Node::Make("Duel");
  const auto own = BoardPlace::OfTwo(true), other = BoardPlace::OfTwo(false);
  auto stage = Node::Make("Stage", node_)->Add<::Stage>();
  stage->Build(UIRoot::Instance().RootHeight(), {own, other});
  own_ = Own<DuelSide>(MakeSide(own, stage, true));
  other_ = Own<DuelSide>(MakeSide(other, stage, false));
  Fit();
  own_->GetBoard().Touch().take = {this, &Duel::OnPick};
  own_->GetBoard().Touch().asleep = true;
  own_->Used.Add(
      {this, [this](int32_t item) {
         statistics_.AddPropUse(item);
         CommonUtils::AddUp(used_, {{item, 1}});
         auto row = GameConfigManager::Instance()->GetItem(item);
         Currency::Get().Cost(
             row->ResourceId, 1,
             {.reason = BiUtil::ItemChangeReason::PlayLevel, .data1 = std::to_string(param_->level), .data2 = "pvp"});
         EventDispatcher::Instance().DispatchEvent(GameItemChangeEvent{.itemId = item});
       }});
  own_->Stirred.Add({this, [this](std::shared_ptr<Places> places) {
                       if (line_ && !param_->isRobot) line_->SendPlaces(*places, LastFrame());
                     }});
}
Duel::~Duel() {
  if (own_->Status() != PVPGameStatus::Win && !refunded_) {
    const int32_t score = Duels().HasTables() ? *Duels().Record()->score : 0;
    BiUtil::SendItemChangeEvent(BiUtil::Item::ActivityPvp, -1, std::max(0, score - 1),
                                {.reason = BiUtil::ItemChangeReason::BattlePvpScore, .data1 = "lost"});
  }
  for (auto* side : {own_.get(), other_.get()}) Destroy(side->GetBoard().node());
  Destroy(node_);
}
void Duel::Hide() {
  for (auto* side : {own_.get(), other_.get()}) side->GetBoard().node()->SetActive(false);
  node_->SetActive(false);
}
// Called in every frame, because the size of the screen can change, for example when a phone is unfolded.
void Duel::Fit() {
  auto& root = UIRoot::Instance();
  const Vec2 canvas{root.RootWidth(), root.RootHeight()};
  if (std::exchange(canvas_, canvas) == canvas) return;
  std::vector<BoardPlace> places;
  for (auto* side : {own_.get(), other_.get()}) {
    auto& tray = side->GetBoard().GetTray();
    places.push_back(tray.Place());
    tray.ShowAt(places.back(), canvas.y);
  }
  if (backdrop_) Destroy(backdrop_->node());
  backdrop_ = Backdrop::Make(places, node_, "Textures/LevelHard");
}
DuelSide* Duel::MakeSide(const BoardPlace& place, Ref<::Stage> stage, bool own) {
  const auto which = own ? SystemMgrType::P1 : SystemMgrType::P2;
  auto* side = new DuelSide(Board::Make(place, Chance().Next(), stage, own), param_->layoutCfg);
  side->mirrorsOtherDevice = !own && !param_->isRobot;
  side->playsSounds = !own;
  side->Cleared.Add({this, [this, which] { OnCleared(which); }});
  side->Overflown.Add({this, [this, which] { OnOverflown(which); }});
  return side;
}

// --- building two equal boards

void Duel::Begin() {
  entered_ = awake_ = Now();
  if (!Duels().FightUrl().empty()) line_ = New<DuelLine>(*this, Duels().FightUrl());
  if (param_->isRobot) BuildBoards().Detach();
}
// Of two players, the one with the larger id builds the board.
void Duel::OnEnterRoom(bool left, bool alone) {
  if (param_->isRobot) return;
  alone_ = alone;
  if (left || Duels().Opponent().playerId < OwnInfo().playerId)
    BuildBoards().Detach();
  else
    BuildIfNobodyElse().Detach();
}
Task<> Duel::BuildIfNobodyElse() {
  co_await Milliseconds(kOtherBuilds);
  if (own_->Status() == PVPGameStatus::Create) co_await BuildBoards();
}
Task<> Duel::BuildBoards() {
  if (std::exchange(builds_, true)) co_return;
  // Both devices draw the same toys, in case each has to build its own board.
  Random chance((Duels().Opponent().playerId ^ OwnInfo().playerId) + uint64_t(param_->level));
  auto toys = DrawToys(param_->layoutCfg, chance);
  toys.targets.insert(toys.targets.end(), toys.others.begin(), toys.others.end());
  co_await own_->Build(std::move(toys.targets));
  const Places places{param_->level, own_->PlacesInPile()};
  other_->CopyPile(places.toys);
  if (laid_)
    TakeLaid();
  else if (line_ && !param_->isRobot)
    line_->SendPlaces(places, 0);
  co_await Prepared();
}
void Duel::OnPlaces(std::shared_ptr<Places> places, int32_t frame) {
  // Once the duel has started, frame 0 is no new board: the opponent's first operation may be a windmill.
  if (frame != 0 || started_) return other_->Add({.frame = frame, .places = places});
  // Ignore a board that lacks toys to find, because the opponent has another version of the level. This device then
  // builds its own.
  auto& level = param_->layoutCfg;
  for (size_t i = 0; i < level.TargetItemId.size() && i < level.TargetItemCnt.size(); ++i)
    if (std::ranges::count(places->toys, level.TargetItemId[i], &LaidToy::id) < level.TargetItemCnt[i]) return;
  if (!std::exchange(builds_, true)) {
    own_->CopyPile(places->toys);
    other_->CopyPile(places->toys);
    Prepared().Detach();
  } else if (Duels().Opponent().playerId > OwnInfo().playerId) {
    laid_ = places;  // both devices have built a board: the toys are the same, but not their positions
    if (own_->Status() == PVPGameStatus::Prepared) TakeLaid();
  }
}
void Duel::TakeLaid() {
  for (auto* side : {own_.get(), other_.get()}) side->Move(*laid_);
}
Task<> Duel::Prepared() {
  own_->Raise(PVPGameStatus::Prepared);
  other_->Raise(PVPGameStatus::Prepared);
  if (!param_->isRobot) {
    if (line_) line_->SendReady();
    co_return;
  }
  co_await Milliseconds(kRobotWaits);
  co_await Start(Now());
}
void Duel::OnReady(int64_t start) {
  if (!param_->isRobot) Start(start).Detach();
}
Task<> Duel::Start(int64_t start) {
  if (std::exchange(started_, true)) co_return;
  OnOpponentThere();
  start_ = start + kCountdown;
  const double latest = Time().realNow + double(kCountdown) / 1000;  // if this device's clock is behind the server's
  end_ = start_ + int64_t(param_->layoutCfg.LevelTimes) * 1000;
  if (own_->Status() == PVPGameStatus::Create) co_await BuildBoards();
  auto views = UIViewSystem::Instance();
  own_->Raise(PVPGameStatus::Countdown);
  other_->Raise(PVPGameStatus::Countdown);
  if (auto loading = views->Get<PVPLoadingView>()) co_await loading->DoHeadFlyAndClose();
  if (shown_) co_return;
  views->Open<UIPVPCountdownView>();
  while (Now() < start_ && Time().realNow < latest) co_await NextFrame();
  views->Close<UIPVPCountdownView>();
  if (shown_) co_return;
  own_->Raise(PVPGameStatus::Play);
  other_->Raise(PVPGameStatus::Play);
  EventDispatcher::Instance().DispatchEvent(EventName::PVP_COUNTDOWN_END);
  if (!param_->isRobot) co_return;
  robot_ = New<Robot>(*other_, *own_, *Duels().RobotOf(Duels().Opponent().robotDifficlty));
  robot_->Play().Detach();
}

// --- what the player does

int32_t Duel::LeftSeconds() const {
  const int64_t now = over_ ? over_ : Now();
  return end_ ? int32_t((std::min(end_ - now, end_ - start_)) / 1000) : param_->layoutCfg.LevelTimes;
}
// Counts from when both were ready, so it includes the countdown.
int32_t Duel::UsedSeconds() const {
  return end_ && Now() < end_ ? int32_t(std::max<int64_t>(0, Now() - start_ + kCountdown) / 1000)
                              : param_->layoutCfg.LevelTimes;
}
void Duel::Do(Operation operation) {
  operation.frame = operations_++;
  own_->Add(operation);
  if (line_ && !param_->isRobot) line_->Do(operation);
}
void Duel::OnPick(Ref<Toy> toy) {
  if (!own_->held && own_->Status() == PVPGameStatus::Play) Do({.uid = own_->UidOf(toy)});
}
bool Duel::Use(ItemType booster) {
  if (own_->held || LeftSeconds() <= 0 || !own_->Ready(booster)) return false;
  for (auto& item : GameConfigManager::Instance()->ItemList())
    if (ItemType(item.ItemType) == booster && item.ResourceId) {
      if (Currency::Get().Amount(item.ResourceId) <= own_->Waits(item.ItemId)) return false;
      Do({.boost = item.ItemId});
      return true;
    }
  return false;
}
void Duel::Hold(bool held) { own_->held = other_->held = held; }
void Duel::OnOtherState(bool offline, bool changed) {
  offline_ = offline;
  if (!changed) return;
  OnOpponentThere();
  EventDispatcher::Instance().DispatchEvent(offline ? EventName::PVP_OTHER_OFFLINE : EventName::PVP_OTHER_ONLINE);
}
void Duel::OnOpponentThere() {
  alone_ = false;
  // Once the player has been told that the duel is over, the refund is final.
  if (!shown_ && std::exchange(refunded_, false)) Duels().TakeEntry();
}
void Duel::Refund() {
  refunded_ = true;
  Duels().Refund();
}
void Duel::Update() {
  Fit();
  own_->GetBoard().Touch().asleep =
      own_->Status() != PVPGameStatus::Play || LeftSeconds() <= 0 || UIViewSystem::Instance()->HasPopup();
  own_->Update();
  other_->Update();
  if (line_) line_->Update();
  // After a pause, first wait for what the server has decided in the meantime.
  const int64_t now = Now();
  if (now - std::exchange(awake_, now) > kNap && !param_->isRobot) hearsUntil_ = now + kNoVerdict;
  if (now < hearsUntil_) return;
  // If the opponent doesn't come, refund the entry, so that the player loses nothing by giving up or closing the game.
  if (alone_ && !refunded_ && !own_->held && now > entered_ + kAlone) Refund();
  if (!started_ && now > entered_ + kNeverBegins) OnRoomDeleted();
  if (!end_ || shown_) return;
  if (LeftSeconds() <= 0 && !decided_) OnTimeOut().Detach();
  // The result comes from the server. Give up if it doesn't come, because the server may have lost the duel.
  if (decided_ && !param_->isRobot && Now() > end_ + kNoVerdict) OnRoomDeleted();
}

// --- the end

bool Duel::BothLost() const { return own_->Status() == PVPGameStatus::Lose && other_->Status() == PVPGameStatus::Lose; }
void Duel::OnCleared(SystemMgrType side) {
  if (std::exchange(decided_, true)) return;
  const bool won = side == SystemMgrType::P1;
  statistics_.SetWinType(side, own_->Status(), other_->Status());
  if (param_->isRobot) {
    (won ? own_ : other_)->Raise(PVPGameStatus::Win);
    (won ? other_ : own_)->Raise(PVPGameStatus::Lose);
    Decide(won, !won).Detach();
  } else if (won) {
    own_->Raise(PVPGameStatus::WaitServer);
    if (line_) line_->SendResult(DuelEnd::Clear, LastFrame());
  } else {
    other_->Raise(PVPGameStatus::Win);
    own_->Raise(PVPGameStatus::Lose);
  }
}
void Duel::OnOverflown(SystemMgrType side) {
  auto views = UIViewSystem::Instance();
  if (auto screen = views->Get<UIPVPMainController>()) screen->ShowFailed(side);
  if (side == SystemMgrType::P1) {
    statistics_.SetLoseType(other_->Status());
    statistics_.SetUseTime(UsedSeconds());
    if (!param_->isRobot && line_) line_->SendResult(DuelEnd::Full, LastFrame());
    if (param_->isRobot) ReportToServer(false).Detach();
  }
  if (BothLost()) {
    decided_ = true;
    Decide(false, false).Detach();
  } else if (side == SystemMgrType::P1) {
    views->Open<UIPVPLoseNotify>();
  }
}
Task<> Duel::OnTimeOut() {
  decided_ = true;
  const int64_t late = std::max<int64_t>(0, Now() - std::exchange(end_, Now()));  // 0 unless the game was paused
  statistics_.SetLoseTimeOut();
  own_->Raise(PVPGameStatus::Lose);
  other_->Raise(PVPGameStatus::Lose);
  if (!param_->isRobot) {
    if (line_) line_->SendResult(DuelEnd::TimeOut, LastFrame());
    co_await Milliseconds(std::max(0., kTimeOutWaits - double(late)));  // for the server's decision
  }
  co_await Decide(false, false);
}
Task<> Duel::ReportToServer(bool won) {
  if (!std::exchange(told_, true)) report_ = Duels().Report(won);
  for (int64_t since = Now(); !report_.IsSet() && Now() - since < kServerHas;) co_await NextFrame();
}
Task<> Duel::Decide(bool won, bool otherWon) {
  Duels().Book(won);
  if (param_->isRobot) {
    Guard waits = WaittingView::Hold(float(kServerHas) / 1000, kQuick);
    co_await ReportToServer(won);
  }
  co_await ShowResult(won, otherWon);
}
void Duel::OnVerdict(bool won, bool otherWon) {
  if (param_->isRobot || shown_) return;
  decided_ = true;
  OnOpponentThere();
  Duels().Book(won);
  ShowResult(won, otherWon).Detach();
}
Task<> Duel::ShowResult(bool won, bool otherWon) {
  if (std::exchange(shown_, true)) co_return;
  over_ = Now();
  decided_ = true;
  const bool otherLeft = won && own_->Status() < PVPGameStatus::WaitServer;  // the player has not cleared the board
  own_->Raise(won ? PVPGameStatus::Win : PVPGameStatus::Lose);
  auto views = UIViewSystem::Instance();
  views->Close<UIPVPLoseNotify>();
  views->Close<UIPVPLeavePopup>();
  statistics_.SetUseTime(UsedSeconds());
  statistics_.SendGameResult(won, otherWon);
  co_await Milliseconds(kResultWaits);
  views->Close<PVPLoadingView>();
  views->Close<UIPVPCountdownView>();
  other_->Raise(otherWon ? PVPGameStatus::Win : PVPGameStatus::Lose);
  line_ = nullptr;
  views->Open<UIPVPResultPopup>(std::make_shared<UIPVPResultViewParam>(won, otherWon, otherLeft));
}
void Duel::OnRoomDeleted() {
  if (param_->isRobot || std::exchange(shown_, true)) return;  // a duel against a robot needs no room
  over_ = Now();
  Refund();
  CommonUtils::AddRewards(used_, {.reason = BiUtil::ItemChangeReason::BattlePvp, .data1 = "ticket"});
  OpenNotice({.text = "&key.UI_pvp_gameover", .onOk = {this, [] { GoHome(FsmStateType::PVP); }}, .cross = false});
}
void Duel::Leave() {
  if (param_->isRobot) ReportToServer(false).Detach();
  statistics_.SetUseTime(UsedSeconds());
  statistics_.SetLoseType(other_->Status());
  statistics_.SendGameResult(false, other_->Status() == PVPGameStatus::Win);
  GoHome(FsmStateType::PVP);
}
