#include "liveops/boards/partner/partner.h"

#include "config/rows/game.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/enums/match.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/events/team.h"
#include "core/services/server_time_service.h"
#include "core/text/enum_name.h"
#include "core/time/units.h"
#include "engine/data/random.h"
#include "engine/data/text.h"
#include "items/player_info.h"
#include "items/rewards.h"
#include "liveops/framework/draws.h"
#include "liveops/framework/ladder.h"
#include "net/api_manager.h"
#include "net/protocol/team_api.pb.h"
#include "social/player_look.h"
#include "social/team/chat.h"

using namespace engine;

GAME_SYSTEM(PartnerActivityController);

namespace {

constexpr uint64_t kAskEvery = kMinuteMs;

bool CanSpin() { return Pair().HasPartner() && !Pair().IsCompleted() && (Pair().IsOpen() || Pair().InReward()); }
const bool owned = RegisterEventReward(ItemType::PartnerTocken, &CanSpin, [](auto&, auto& item, auto&) {
  Pair().AddToken(item.cnt);
  BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationCandyGet, item.cnt, "rewardoriap");
});

uint64_t Now() { return ServerTime::Get().NowMs(); }

}  // namespace

void PartnerActivityController::Init() {
  EventDispatcher::Instance().Listen(this, &PartnerActivityController::OnLesson);
}
bool PartnerActivityController::AreTablesValid() const {
  int32_t weights = 0;
  for (auto& sector : Wheel()) weights += sector.Weight;
  return Base().SpinCost > 0 && weights > 0 && std::ranges::all_of(rewards_.Rows(), [](auto& row) {
           return row.NeedScore > 0 && !row.RewardIds.empty() && row.RewardIds.size() <= row.RewardCnts.size();
         });
}
void PartnerActivityController::OnListed() {
  ladder_ = rewards_.Rows();
  for (size_t i = 1; i < ladder_.size(); ++i) ladder_[i].NeedScore += ladder_[i - 1].NeedScore;
  TeamChat::Instance()->AskSoon();  // for invitations
}
Ref<StorageActivityPartner> PartnerActivityController::Record() const {
  return RecordIn(PartnerRecords(), [](StorageActivityPartner&) {});
}

// --- times

bool PartnerActivityController::CanShow() const {
  if (!HasStarted() || IsCompleted()) return false;
  return IsOpen() || (InReward() && (HasStage() || CanSpin(1)));
}
void PartnerActivityController::Start() {
  Record()->started = true;
  BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationFirstPageShow);
}
bool PartnerActivityController::PopsUp() const {
  return IsOnGoing() && (!Record()->todayPoped || (!HasPartner() && !poppedAlone_));
}
void PartnerActivityController::OnNewDay() {
  auto record = Record();
  record->todayPoped = false;
  record->todayBuyTimes = 0;
}

// --- the partner

void PartnerActivityController::SetPair(const wire::PartnerPairInfo& pair) {
  if (pair.pair_id() <= 0 || pair.activity_id() != Run().id || !HasTables()) return;
  auto record = Record();
  const bool first = !HasPartner();
  bool robot = false;
  record->pairId = pair.pair_id();
  for (auto& player : pair.players()) {
    if (IsMe(player.player_id())) continue;
    auto& info = record->partnerPlayerInfo;
    if (!first && info.isRobot) break;  // a robot's score is counted on this device
    SetPartnerScore(player.score());
    info.playerId = uint64_t(player.player_id());
    info.name = player.player_name();
    robot = player.player_extra().find(kRobotMark) != std::string::npos;
    CommonUtils::SetStoragePlayerInfoExtra(info, player.player_extra());
    break;
  }
  if (!first) return;
  if (robot) {
    record->partnerPlayerInfo.isRobot = true;
    record->robotId = 1;
    record->robotTime = Now();
  }
  if (!record->initTocken) {
    record->initTocken = true;
    AddToken(Base().InitTockenCnt);
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationCandyGet, Base().InitTockenCnt, "start_activity");
  }
  EventDispatcher::Instance().DispatchEvent(EventName::TEAM_SEND_JOINPARTNER_SUCCESS);
  // The chat still shows the invitations.
  TeamChat::Instance()->AskSoon();
  ChatSource::Changed(false);
}
bool PartnerActivityController::MeetsPartner() {
  if (!HasPartner() || Record()->playedInviteSuc) return false;
  Record()->playedInviteSuc = true;
  return true;
}
// Asks the server for the score of a human partner, or whether somebody has accepted an invitation. Points that the
// partner scored before the end count even if they arrive later. Sends the player's own score until the server has it,
// because the partner's rewards depend on it.
void PartnerActivityController::Follow() {
  if (!HasStarted() || !(LiveEvent::IsOpen() || InReward())) return;
  if (HasPartner() && Record()->partnerPlayerInfo.isRobot) {
    if (!IsCompleted()) FollowRobot();
    return;
  }
  if (Now() - asked_ < kAskEvery) return;
  asked_ = Now();
  if (HasPartner() && told_ != OwnScore())
    Synchronize().Detach();
  else if (!IsCompleted() && (HasPartner() || (IsOpen() && Record()->sendInviteState > 0)))
    AskPair().Detach();
}
Task<> PartnerActivityController::AskPair() {
  wire::CGetMyPartnerPairInfo ask;
  ask.set_activity_id(Run().id);
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (answer && answer->has_pair_info()) SetPair(answer->pair_info());
}
// Sends one request at a time, and always the latest score. Asks for the total only after that, so that it includes the
// player's own score. A robot's score is counted on this device, so then there is nothing to ask for.
Task<> PartnerActivityController::Synchronize() {
  if (!HasPartner()) co_return;
  again_ = true;
  if (std::exchange(telling_, true)) co_return;
  while (std::exchange(again_, false)) {
    const std::string run = Run().id;
    wire::CUpdatePartnerScore news;
    news.set_pair_id(Record()->pairId);
    news.set_score(Record()->myScore);
    if (!co_await APIManager::Instance().Ask(news)) break;
    told_ = news.score();
    if (Record()->partnerPlayerInfo.isRobot) continue;
    wire::CGetPartnerTotalScore ask;
    ask.set_pair_id(Record()->pairId);
    const auto answer = co_await APIManager::Instance().Ask(ask);
    if (answer && run == Run().id && answer->score() > OwnScore()) SetPartnerScore(answer->score() - OwnScore());
  }
  telling_ = false;
}

// --- a robot as partner: each day, a row of the table decides how it plays

int32_t PartnerActivityController::StageOf(int32_t score) const {
  return int32_t(std::min(CompletedRows(ladder_, score) + 1, ladder_.size()));
}
// Picks the robot's row for each new day before the robot plays. Playing may move robotTime past midnight (UTC), and
// then the new day would never get its row. Days before the event's end also count if the player only returns after it.
void PartnerActivityController::FollowRobot() {
  const uint64_t today = Now() / kDayMs * kDayMs;
  for (uint64_t begins = Record()->robotTime / kDayMs * kDayMs + kDayMs; begins <= today; begins += kDayMs)
    ChangeRobot(begins);
  PlayRobot();
}
void PartnerActivityController::PlayRobot() {
  auto record = Record();
  auto row = robots_.Find(&PartnerRobot::Id, record->robotId);
  if (!row || row->PerTime < 1) return;
  const int32_t most = row->PassTimes > 0 ? std::min(row->Times, *record->lastPassTimes) : row->Times;
  const uint64_t step = uint64_t(row->PerTime) * 1000, now = std::min(Now(), Run().end);
  std::vector<int32_t> weights;
  for (auto& sector : Wheel()) weights.push_back(sector.Weight);
  while (record->robotTimes < most && StageOf(Total()) < row->LvHigh && record->robotTime + step <= now) {
    record->robotTime += step;
    ++record->robotTimes;
    SetPartnerScore(record->partnerScore + Wheel()[size_t(DrawWeighted(weights))].Score * row->Multi);
  }
}
void PartnerActivityController::ChangeRobot(uint64_t begins) {
  if (begins >= Run().end) return;
  PlayRobot();
  auto record = Record();
  record->lastPassTimes = *record->passTimes;
  record->passTimes = 0;
  record->robotTimes = 0;
  record->robotId = 0;
  record->robotTime = begins;
  const int32_t stage = StageOf(Total());
  const bool last = Run().end <= begins + kDayMs + 1;
  for (auto& row : robots_.Rows()) {
    if (stage < row.LvLow || stage >= row.LvHigh || row.Pack != record->buyGift || row.LastDay != last) continue;
    record->robotId = row.Id;
    record->robotTime = begins + uint64_t(Chance().Range(0, int32_t(kDayMs - kHourMs)));
    break;
  }
  if (!record->robotId) DebugUtil::Log("[Partner] no robot row fits stage {0}: the robot rests for a day", stage);
}

// --- tokens

int32_t PartnerActivityController::Pay(bool ofLevel) const {
  if (!IsValid()) return 0;
  if (!ofLevel) return LevelPay(Base().WinStreakMultiple, Streak(false));  // without the difficulty
  return LevelPay(Base().WinStreakMultiple, Streak(true), Base().DifficultyMultiple, Record()->difficulty);
}
void PartnerActivityController::OnLevelWon(const PlayedLevel&) {
  ++Record()->passTimes;
  if (!IsValid()) return;
  const int32_t count = Pay(true);
  AddToken(count);
  BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationCandyGet, count, "level",
                        EnumName(TMatchDifficulty(*Record()->difficulty)), Streak(true));
  streak_.AddWin();
  gained_ += count;
}
void PartnerActivityController::OnSold(const IAPSuccessEvent& sale) {
  if (sale.shop->Id != Base().ShopId) return;
  ++Record()->todayBuyTimes;
  Record()->buyGift = true;
}
void PartnerActivityController::OnLesson(const GuideFinishEvent& lesson) {
  int32_t id = 0;
  if (lesson.Config && lesson.Config->GuideId.starts_with("GUIDE_240") &&
      ParseNumber(std::string_view(lesson.Config->GuideId).substr(9), id))
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationGuide, id);
}

// --- the wheel

int32_t PartnerActivityController::NextMultiple(int32_t multiple) const {
  const auto& all = Base().SpinMultiple;
  const auto at = std::ranges::find(all, multiple);
  if (all.empty()) return 1;
  return at == all.end() || at + 1 == all.end() ? all.front() : *(at + 1);
}
int32_t PartnerActivityController::StyleOf(int32_t multiple) const {
  const auto place = size_t(std::ranges::find(Base().SpinMultiple, multiple) - Base().SpinMultiple.begin());
  return place < Base().MultiBtnStyle.size() ? Base().MultiBtnStyle[place] : 0;
}
int32_t PartnerActivityController::BestMultiple(int32_t multiple) const {
  if (IsFree()) return std::max(1, *Record()->freeMulti);
  int32_t best = 1;
  for (int32_t known : Base().SpinMultiple)
    if (known <= multiple && known * Base().SpinCost <= Tokens()) best = std::max(best, known);
  return best;
}
std::optional<PartnerSpin> PartnerActivityController::Spin(int32_t multiple) {
  if (!CanSpin(multiple) || !(IsOpen() || InReward())) return {};
  auto record = Record();
  if (IsFree()) multiple = BestMultiple(multiple);
  const int32_t cost = Cost(multiple);
  std::vector<int32_t> weights;
  for (auto& sector : Wheel()) weights.push_back(sector.Weight);
  PartnerSpin spin{.place = DrawWeighted(weights)};
  const PartnerTurntable& sector = Wheel()[size_t(spin.place)];
  AddToken(-cost);
  spin.score = multiple * sector.Score;
  spin.free = sector.Free;
  record->free = spin.free;
  if (spin.free) record->freeMulti = multiple;
  record->myScore += spin.score;
  BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationPlay, cost,
                        record->partnerPlayerInfo.isRobot ? 0 : *record->partnerPlayerInfo.playerId, spin.score,
                        *record->partnerScore);
  spin.stages = Claim();
  Synchronize().Detach();
  return spin;
}

// --- the ladder

bool PartnerActivityController::HasStage() const {
  return CompletedRows(ladder_, Total()) > CompletedRows(ladder_, Shown());
}
// The total that the player has seen never goes down, even if the partner's score does.
PartnerStages PartnerActivityController::Claim() {
  if (!HasTables()) return {};
  auto record = Record();
  PartnerStages stages{.from = Shown(), .to = std::max(Shown(), Total())};
  record->lastShowTotalScore = stages.to;
  for (auto* row : FilledBetween(ladder_, stages.from, stages.to)) {
    const auto items = CommonUtils::AddRewards(
        ItemsOfStep(*row),
        {.reason = BiUtil::ItemChangeReason::TwoCooperationReward, .data1 = std::to_string(row->Id)});
    auto& all = row->BoxType ? stages.boxed : stages.plain;
    all.insert(all.end(), items.begin(), items.end());
    if (row->BoxType) stages.box = row->BoxType, ++record->level;
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationReward, row->Id, ItemsAsText(items), record->myScore,
                          *record->partnerScore);
  }
  return stages;
}
bool PartnerActivityController::FirstLook() {
  if (!HasTables() || Record()->rewardInfoShowed) return false;
  Record()->rewardInfoShowed = true;
  return true;
}
