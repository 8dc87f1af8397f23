#include "liveops/festival/festival.h"

#include <algorithm>
#include <string>

#include "config/t_match_config_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/events/tasks.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "engine/object/log.h"
#include "liveops/framework/draws.h"
#include "modes/match/level/match.h"
#include "modes/match/level_lists.h"
#include "progress/match_param.h"

using namespace engine;

GAME_SYSTEM(HappyFoodController);

namespace {
constexpr int32_t kCoin = 600;  // item that is gathered in festival levels

Ref<Match> Level() {  // of the festival; none while another one is played
  auto match = Match::Current();
  return match && match->Data()->playType == TMatchPlayType::ActivityHappyFood ? match : nullptr;
}
}  // namespace

void HappyFoodController::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::TMATCH_GAME_ENTER, this, &HappyFoodController::OnMainLevel);
  bus.AddEventListener(EventName::TMATCH_GAME_WIN, this, &HappyFoodController::OnMainLevelWon);
  bus.AddEventListener(EventName::TMATCH_GAME_CREATE_ACTIVITY, this, &HappyFoodController::OnCreate);
  bus.AddEventListener(EventName::TMATCH_GAME_START_ACTIVITY, this, &HappyFoodController::OnStart);
  bus.AddEventListener(EventName::TMATCH_GAME_WIN_ACTIVITY, this, &HappyFoodController::OnWon);
  bus.Listen(this, &HappyFoodController::OnTask);
  bus.Listen(this, &HappyFoodController::OnResult);
}
Ref<StorageActivityHappyFood> HappyFoodController::GetRecord() const {
  return RecordIn(HappyFoodRecords(), [](StorageActivityHappyFood& fresh) { fresh.currentLevelId = 1; });
}

// --- tickets

void HappyFoodController::OnListed() {
  if (!HasTables() || GetRecord()->gotDefaultTicket) return;
  auto record = GetRecord();
  record->ticket = base_.First().DefaultTicket;
  record->gotDefaultTicket = true;
}
int32_t HappyFoodController::Tickets() const { return HasTables() ? *GetRecord()->ticket : 0; }
int32_t HappyFoodController::GetAddNum() const {
  const int32_t difficulty = IsOpen() ? *GetRecord()->gameDifficult : 0;
  const auto& tickets = base_.First().DifficultToTicket;
  return difficulty > 0 && size_t(difficulty) <= tickets.size() ? tickets[size_t(difficulty) - 1] : 0;
}
void HappyFoodController::OnMainLevel() {
  if (IsOpen())
    GetRecord()->gameDifficult = TMatchConfigManager::Instance()->GetDifficulty(Currency::Get().MainLevel());
}
void HappyFoodController::OnMainLevelWon() {
  if (!IsOpen()) return;
  auto record = GetRecord();
  record->ticket += GetAddNum();
  BiUtil::SendItemChangeEvent(BiUtil::Item::FoodTicket, GetAddNum(), record->ticket,
                              {.reason = BiUtil::ItemChangeReason::PassLevelFoodActivity});
}
// What a won main level brings; what a festival level has cost.
static const bool tickets = RegisterLevelGain("HappyFood", [](bool won) -> TMatchRewardItemData {
  auto festival = HappyFoodController::Instance();
  auto level = Level();
  auto row = level ? festival->GetLevelConfig(level->Data()->level) : nullptr;
  return {"UIIconAllAtlas", "ticket-entry", true, !level ? festival->GetAddNum() : row && !won ? row->NeedTicket : 0};
});

// --- its levels

RowRef<HappyFoodLevel> HappyFoodController::GetLevelConfig(int32_t id) const {
  return levels_.Find(&HappyFoodLevel::Id, id);
}
void HappyFoodController::EnterGame(int32_t id) {
  auto row = GetLevelConfig(id);
  auto layout = row ? TMatchActivityConfigManager::Instance()->GetLayout(row->LayoutActivityId) : nullptr;
  if (!layout) return LogFault("the festival has no level " + std::to_string(id));
  auto param = std::make_shared<FsmParamTMatch>();
  param->level = id;
  param->layoutCfg = *layout;
  param->playType = TMatchPlayType::ActivityHappyFood;
  auto combo = combos_.Find(&HappyFoodCombo::Id, row->ComboId);
  if (row->ComboId && combo) param->comboDatas = StagesOf(*combo, false);
  used_.clear();
  Main::Game()->Fsm().ChangeState(FsmStateType::TripleMatch, param);
}
void HappyFoodController::OnCreate() {
  auto level = Level();
  auto row = level ? GetLevelConfig(level->Data()->level) : nullptr;
  if (!row || row->CoinCnt == 0) return;
  TMatchNeedCollectGameItemEvent announced;
  announced.itemId = kCoin;
  EventDispatcher::Instance().DispatchEvent(announced);
}
// Each level begins with some coins already gathered.
void HappyFoodController::OnStart() {
  auto level = Level();
  auto row = level ? GetLevelConfig(level->Data()->level) : nullptr;
  if (!row || row->CoinCnt == 0) return;
  if (auto combo = level->GetCombo()) combo->AddCoins(row->CoinCnt);
  TMatchAddGameItemHandleEvent gathered;
  gathered.id = kCoin;
  gathered.cnt = row->CoinCnt;
  EventDispatcher::Instance().DispatchEvent(gathered);
}
void HappyFoodController::OnTask(const GameTaskEvent& event) {
  if (event.Category != GameTaskCategory::UseBoost || !Level()) return;
  for (auto [item, count] : event.DicData) {
    auto known = std::ranges::find(used_, item, &ItemData::id);
    known == used_.end() ? used_.push_back({item, count}) : void(known->cnt += count);
  }
}
// Only a better result than the player's best waits to be shown.
void HappyFoodController::OnWon() {
  auto level = Level();
  if (!level || !HasTables()) return;
  auto record = GetRecord();
  const int32_t id = level->Data()->level, coins = level->GetCombo() ? level->GetCombo()->CoinCollect() : 0;
  if (auto best = record->levelData.Get(id); best && best->record >= coins) return;
  record->winLevelId = id;
  record->winLevelCollet = coins;
}
void HappyFoodController::OnResult(const TMatchActivityResultEvent& event) {
  auto level = Level();
  if (!level) return;
  auto& data = *level->Data();
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityLevelResult, data.level, event.result, ItemsAsText(used_),
                        float(data.layoutCfg.LevelTimes) - data.LastTimes);
  if (!data.win) return;
  std::vector<ItemData> gathered;
  for (auto [item, count] : level->GetGathered().Items())
    if (count > 0) gathered.push_back({item, count});
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityLevelReward, data.level, ItemsAsText(gathered));
}
