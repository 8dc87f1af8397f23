#include "modes/match/level/match.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/events/match.h"
#include "core/events/told.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/ui/touch.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/board/backdrop.h"
#include "modes/match/difficulty/dynamic_model.h"
#include "modes/match/difficulty/layer_drop_model.h"
#include "modes/match/game_bi_manager.h"
#include "modes/match/generator/layers.h"
#include "modes/match/generator/toys.h"
#include "modes/match/level/lessons.h"
#include "modes/match/level/progress.h"
#include "modes/match/screens/level_popups.h"
#include "progress/home_param.h"
#include "progress/level_moments.h"
#include "progress/level_result.h"
#include "progress/special_level_model.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/watch_video.h"
#include "storage/common.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/shake_manager.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
Ref<Match> current;
constexpr float kAbove = 210, kCombo = 76, kBelow = 220;  // heights that the screen in front needs for itself
constexpr float kMeetSeconds = 0.7f, kCheerSeconds = 1;

const char* PictureOf(int32_t difficulty) {
  return difficulty == 3 ? "Textures/LevelSuperHard" : difficulty == 2 ? "Textures/LevelHard" : "Textures/Level";
}
Vec2 CanvasSize() { return {UIRoot::Instance().RootWidth(), UIRoot::Instance().RootHeight()}; }
constexpr float kBannerRoom = 110;  // while the banner's height isn't known

// An eighth slot is offered to players who installed the app after a certain day, while there are videos left for it.
bool OffersExtraSlot() {
  int64_t since = 0;
  ParseNumber(GameConfigManager::Instance()->GlobalConfig().TmGridAddInstallAt, since);
  if (int64_t(*GetStorage<StorageCommon>().installedAt) < since)
    return Log("[第8个格子] 未开启，原因：注册时间不满足条件"), false;
  auto& ads = AdLogicManager::Instance();
  return ads.IsRewardUnlock(eAdReward::AddGrid) && !ads.IsRewardCountdMeetCap(eAdReward::AddGrid);
}
}  // namespace

Ref<Match> Match::Current() { return current; }

Match::Match(std::shared_ptr<FsmParamTMatch> param)
    : param_(std::move(param)), kind_(&KindOf(param_->playType)), data_(std::make_shared<TMatchLevelData>()) {
  current = this;
  data_->level = param_->level;
  data_->playType = param_->playType;
  data_->layoutCfg = param_->layoutCfg;
  data_->LastTimes = float(param_->layoutCfg.LevelTimes);
  rules_ = New<MatchRules>(data_);
  if (kind_->main) banner_ = AdLogicManager::Instance().TryShowBanner(eAdBanner::TMatch);
  offersSlot_ = OffersExtraSlot();
  boosters_ = New<Boosters>(*this);
  gathered_ = New<Gathered>(*this);
  if (param_->comboDatas && !param_->comboDatas->empty()) {
    combo_ = New<ComboRun>(*this, *param_->comboDatas);
    boosters_->Struck.Add({combo_.get(), [combo = combo_.get()](Ref<Toy>) { combo->CollectOne(); }});
  }
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &Match::OnTimeHeld);
  bus.Listen(this, &Match::OnLesson);
  bus.AddEventListener(EventName::TMATCH_GAME_TIMEOUT, this, &Match::OnTimeout);
  bus.AddEventListener(EventName::TMATCH_GAME_TARGET_FINISH, this, &Match::Win);
}
Match::~Match() {
  if (board_) Destroy(board_->node());
}

PlayedLevel Match::Played() const {
  const TMatch::Layout& layout = param_->layoutCfg;
  return {.index = data_->level,
          .levelId = layout.Id,
          .difficulty = layout.DifficultyMark,
          .special = !kind_->main,
          .match = data_};
}

// --- the start

Task<bool> Match::Build() {
  const TMatch::Layout& layout = param_->layoutCfg;
  if (rules_->Goals().empty()) {
    LogFault(Format("level {0}: layout {1} has no toys to find", param_->level, layout.Id));
    co_return false;
  }
  if (kind_->main) {
    LayerDropModel::Instance()->TryToUseNewLayerDrop(*param_);
    CountAttempt();
  }
  gifts_ = New<Gifts>(*this);

  const BoardPlace place = Room();
  board_ = Board::Make(place, Chance().Next());
  canvas_ = CanvasSize();
  backdrop_ = Backdrop::Make({place}, board_->node(), PictureOf(layout.DifficultyMark));
  board_->Touch().asleep = true;
  board_->Touch().find = {this, [this](Vec2 at) { return Lessons::Find(*board_, at); }};
  board_->Touch().take = {this, [this](Ref<Toy> toy) {
                            boosters_->Pull();  // which may win the level
                            if (!rules_->Settled()) board_->Take({toy});
                          }};
  board_->Taken.Add({this, [this](Ref<Toy> toy) { OnTaken(toy, 1); }});
  board_->Returned.Add({this, [this](Ref<Toy> toy) { OnTaken(toy, -1); }});
  board_->Matched.Add({this, [this](int32_t toy) { Lessons::OnMatched(this, toy).Detach(); }});
  board_->Full.Add({this, &Match::OnFull});
  board_->Opened.Add({this, &Match::OnOpened});
  board_->Changed.Add({this, [](int32_t count) {
                         EventDispatcher::Instance().DispatchEvent(TMatchCollectorItemChange{.cnt = count});
                       }});
  board_->SuspendGravity();  // until the loading picture has gone
  Log(Format("[PlayInfo] LevelID : {0}, LayoutID : {1}", param_->level, layout.Id));
  DropToys();
  const bool laid = Lessons::Arrange(*this);
  LevelMoments::Begin(Played());
  co_await NextFrame();
  board_->FitFarWall(bool(banner_));
  if (!laid && !param_->randomizerData) co_await board_->Settle();
  co_return true;
}
BoardPlace Match::Room() const {
  const Vec2 canvas = CanvasSize();
  const Rect safe = Platform::Get().safeArea;
  return {canvas, kAbove + (1 - safe.Top()) * canvas.y + (combo_ ? kCombo : 0),
          kBelow + safe.y * canvas.y + BannerRoom(), offersSlot_ ? 8 : 7};
}
// The window may change its size in the middle of a level, for example when a phone is unfolded.
void Match::Fit() {
  if (std::exchange(canvas_, CanvasSize()) == CanvasSize()) return;
  const BoardPlace place = board_->GetTray().Place().Within(Room());
  board_->GetTray().ShowAt(place, canvas_.y);
  Destroy(backdrop_->node());
  backdrop_ = Backdrop::Make({place}, board_->node(), PictureOf(param_->layoutCfg.DifficultyMark));
}
// Each try counts as a failure until it is won.
void Match::CountAttempt() {
  auto& saved = GetStorage<StorageTMatch>();
  ++saved.mainLevelFailCnt;
  data_->attempt = saved.mainLevelFailCnt;
  DynamicModel::Instance()->HalfDifficultyFactor();
  // A level that was made much harder also has less time, but this never takes it below MatchTime.
  const float least = float(GameSystemConfigManager::Instance()->GlobalConfig().MatchTime);
  if (data_->LastTimes >= least && saved.cutTime > 0) {
    const float before = std::exchange(data_->LastTimes, std::max(data_->LastTimes - float(saved.cutTime), least));
    Log(Format("当前关配置时间：{0}s,上难度减{1}s,关卡时间设为：{2}s", before, *saved.cutTime, data_->LastTimes));
  }
  costLife_ = Progress::TakeLife(data_->level);
}
void Match::DropToys() {
  const TMatch::Layout& layout = param_->layoutCfg;
  auto& chance = board_->GetChance();
  const bool higher = kind_->main && DynamicModel::Instance()->NeedAddLayer;
  auto add = [&](int32_t id) {
    auto row = TMatchConfigManager::Instance()->GetItem(id);
    auto toy = board_->Add(id, higher && rules_->IsGoal(id) && row && row->Layer == 1 ? 2 : 0);
    if (toy) toy->target = rules_->IsGoal(id);
    return toy;
  };
  if (auto& layers = param_->randomizerData) {
    Random drawn(layers->RandomSeed ? uint64_t(*layers->RandomSeed) : chance.Next());
    auto stack = StackToys(DrawToys(layout, drawn), layers->shuffle, drawn);
    for (auto& [id, at] : PlaceToys(stack, CutLayers(board_->GetTray().Space(), layers->GridSize, chance)))
      if (auto toy = add(id)) {
        toy->node()->SetPosition(at);
        if (!layers->RandomRotation) toy->node()->SetAngles({});
      }
    return;
  }
  std::vector<ItemData> hidden;
  if (param_->unknownElementCfg) hidden = HideToys(layout, *param_->unknownElementCfg, chance);
  for (auto& item : hidden)
    Log(Format("未知元素: {0} x {1}, {2}", item.id, item.cnt, rules_->IsGoal(item.id) ? "目标物" : "普通元素"));
  auto toys = DrawToys(layout, chance);
  for (auto* ids : {&toys.targets, &toys.others})
    for (int32_t id : *ids) {
      auto mystery = std::ranges::find_if(hidden, [&](auto& item) { return item.id == id && item.cnt > 0; });
      if (mystery == hidden.end()) {
        add(id);
      } else if (auto toy = add(param_->unknownElementCfg->ItemId)) {
        --mystery->cnt;
        toy->hides = id;
      }
    }
}
Task<> Match::Begin() {
  board_->Release();
  Lessons::FillBar(this).Detach();
  co_await gifts_->ShowHat();
  rules_->Begin();
  EventDispatcher::Instance().DispatchEvent(kind_->start);
  auto guide = GuideSubSystem::Instance();
  if (kind_->main)
    guide->Trigger(GuideTrigger::MatchGameStart, std::to_string(data_->level));
  else if (param_->unknownElementCfg)
    guide->Trigger(GuideTrigger::SpecialLevelUnknownElement);
  else if (combo_ && data_->playType == TMatchPlayType::SpecialLevel)
    guide->Trigger(GuideTrigger::SpecialLevelCombo);
  gifts_->Bring().Detach();
}

// --- the player's turn

void Match::OnTaken(Ref<Toy> toy, int32_t change) {
  const int32_t id = toy->Id();
  data_->tripleItems[id] += change;
  TMatchTripleEvent event;
  event.id = id;
  event.deltaCnt = -change;
  EventDispatcher::Instance().DispatchEvent(event);
  if (change > 0) {
    if (!boosters_->Pulls() && toy->Row().BoosterId != kClockThing)
      GameBIManager::Instance()->AddPlayFrame(GameBIManager::Command::Toy, id);
    Lessons::OnTaken(*toy);
    if (combo_) combo_->CollectOne();
  }
  if (change > 0)
    rules_->Take(id);
  else
    rules_->GiveBack(id, board_->CountInPile(id));
  if (rules_->Settled() || rules_->Left() > 0) return;
  Win();
  EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_GAME_TARGET_FINISH);
}

void Match::OnOpened(Ref<Toy> toy) {
  gathered_->Add(*toy);
  EventDispatcher::Instance().DispatchEvent(
      TMatchTripleBoostEvent{.id = toy->Id(), .collectorPosIndex = board_->IndexOf(toy)});
  boosters_->Use(toy->Row().BoosterId);
}

bool Match::ClockRuns() const { return rules_->Running() && !clock_.Any() && !UIViewSystem::Instance()->HasPopup(); }
void Match::Update(float delta) {
  if (!board_) return;
  Fit();
  board_->Touch().asleep = !rules_->Running() || UIViewSystem::Instance()->HasPopup();
  if (combo_ && !board_->Touch().asleep) combo_->Update(delta);
  if (ClockRuns() && rules_->Pass(delta)) EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_GAME_TIMEOUT);
}
void Match::OnTimeHeld(const TMatchGameTimePauseEvent& event) {
  auto& held = held_[event.name];
  if (event.pause)
    held.push_back(HoldClock());
  else if (!held.empty())
    held.pop_back();
}

void Match::OnLesson(const GuideStartEvent&) {
  if (board_) Lessons::Uncover(*board_);
}

// --- advertising

float Match::BannerRoom() const {
  if (!banner_) return 0;
  const float told = AdLogicManager::Instance().BannerHeight();
  return told > 0 ? told : kBannerRoom;
}
Task<> Match::EarnSlot() {
  // Not while a toy is on its way that could end the level during the video.
  if (!offersSlot_ || rules_->Settled() || !board_->HasLanded()) co_return;
  offersSlot_ = false;  // so that a second tap doesn't start another video
  {
    Guard still = HoldClock();
    watching_ = true;
    offersSlot_ = !co_await WatchVideo(eAdReward::AddGrid);
    watching_ = false;
  }
  if (offersSlot_) co_return;
  board_->SetSlots(board_->GetTray().Place().slots);
  SlotEarned();
  BiUtil::SendGameEvent(BiUtil::GameEventScrewTmBuyItemPop, "", "BuyProp");
}

// --- the end

void Match::OnTimeout() {
  if (!rules_->Settled()) data_->LastTimes = 0;  // developers can end it early
  OfferContinue(LevelStop::Time);
}
void Match::OnFull() {
  if (boosters_->Sweeps()) return;
  EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_GAME_SPACEOUT);
  OfferContinue(LevelStop::Room);
}
void Match::OfferContinue(LevelStop reason) {
  if (rules_->StoppedBy(board_->GetBar()) == LevelStop::None) return;
  auto views = UIViewSystem::Instance();
  if (!views->Get<UITMatchContinueController>() &&
      !views->Open<UITMatchContinueController>(std::make_shared<UITMatchContinueController::Param>(reason)))
    Lose(reason);
}
void Match::GoOn(const std::vector<ItemData>& help) {
  for (auto& item : help)
    if (auto booster = GameConfigManager::Instance()->GetItem(item.id)) boosters_->Apply(*booster, item.cnt);
  if (board_->GetBar().Full()) boosters_->EmptyBar();  // whatever help was bought, and before a magnet pulls
  rules_->GoOn();
}
void Match::Win() {
  if (!rules_->Settle()) return;
  // A magnet may take the last toys just after the time has run out, when the offer to continue is already open.
  UIViewSystem::Instance()->Close<UITMatchContinueController>();
  data_->win = true;
  BookTogether([&] {
    if (kind_->main) {
      LevelResult::Settle();
      Progress::Win(*data_, costLife_);
      gifts_->KeepStreak();
    }
    if (data_->playType == TMatchPlayType::SpecialLevel) TMatchSpecialLevelModel::Instance()->ChallengeSuccess();
    LevelMoments::Win(Played());
  });
  GameBIManager::Instance()->Finish("pass", LevelStop::None);
  Celebrate().Detach();
}
// Shows the last match, then the remaining toys leave the tray. A tap skips the rest.
Task<> Match::Celebrate() {
  co_await Seconds(kMeetSeconds);
  EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_GAME_FINISH);
  AudioSysManager::Instance()->PlaySound("Yx_Level_item");
  ShakeManager::Instance().ShakeMedium();
  board_->PopAll();
  Touches::BeganAnywhere.Add({this, [this] { hurried_ = true; }});
  for (float shown = 0; shown < kCheerSeconds && !hurried_; shown += float(Time().delta)) co_await NextFrame();
  if (!UIViewSystem::Instance()->Open<UITMatchWinController>()) LeaveLevel();
}
void Match::Lose(LevelStop reason) {
  if (!rules_->Settle()) return;
  const bool left = reason == LevelStop::Left;
  if (!left) EventDispatcher::Instance().DispatchEvent(kind_->fail);  // leaving isn't a failure
  GameBIManager::Instance()->Finish(left ? "quit" : "fail", reason);
  EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_GAME_FINISH);
  ShowFailure(left).Detach();
}
Task<> Match::ShowFailure(bool left) {
  if (!kind_->main) co_return LeaveLevel();
  if (!left) AdLogicManager::Instance().TryShowInterstitial(eAdInterstitial::GameFail);
  co_await RunLevelSteps(LevelEnd::Lost);
  if (!UIViewSystem::Instance()->Open<UITMatchFailController>()) LeaveLevel();
}
Task<> Match::GoHomeAfter(LevelEnd end) {
  if (kind_->main) co_await RunLevelSteps(end);
  LeaveLevel();
}
void Match::LeaveLevel() {
  auto home = std::make_shared<FsmParamDecoration>(FsmStateType::TripleMatch);
  home->PlayType = data_->playType;
  home->lastMatchLevelData = data_;
  GoHome(std::move(home));
}
