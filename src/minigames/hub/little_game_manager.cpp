#include "minigames/hub/little_game_manager.h"

#include <algorithm>

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "config/mini_game_config_managers.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/place_list.h"
#include "core/services/currency_service.h"
#include "core/text/enum_name.h"
#include "engine/data/random.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "items/avatar_model.h"
#include "minigames/hub/screens.h"
#include "progress/clock.h"
#include "progress/home_param.h"

using namespace engine;

GAME_SYSTEM(LittleGameManager);

namespace {

constexpr double kMoment = 60;  // seconds; a shorter absence is brief

struct Joined {
  const MiniGame* game;
  MakeMiniGame make;
};
constexpr std::string_view kGames[] = {"Asmr",         "OneLine", "FindFriend",  "Pipe",
                                       "LineDianDian", "MakeUp",  "MiniCooking", "Plot"};
constinit PlaceList<Joined> allJoined{"mini-games", kGames};
StorageLittleGame& Record() { return GetStorage<StorageLittleGame>(); }

// The counters that the chance of an avatar depends on. The touch game has its own, because a player who has it has no
// other mini-games.
struct HeadCounts {
  Stored<uint32_t>& today;
  Stored<int32_t>&all, &misses;
};
HeadCounts CountedHeads() {
  const auto of = [](auto& save) -> HeadCounts {
    return {save.todayRewardCount, save.rewardAvatarTimes, save.dropWeigthIndex};
  };
  return TouchGame::Get().ExcludesOtherGames() ? of(GetStorage<StorageASMR>()) : of(Record());
}

const bool daily = RegisterDayReset("MiniGames", [] {
  Record().todayRewardCount = 0;
  GetStorage<StorageASMR>().todayRewardCount = 0;
  auto& games = *LittleGameManager::Instance();
  for (auto* joined : allJoined) games.GetModelByType(joined->value.game->type)->NewDay();
});

}  // namespace

bool RegisterMiniGame(const MiniGame& game, MakeMiniGame make) {
  return allJoined.Fill(EnumName(game.type), {&game, make});
}

void LittleGameManager::Init() {
  for (auto* joined : allJoined) models_.push_back(joined->value.make(*joined->value.game));
  EventDispatcher::Instance().AddEventListener(EventName::LOGIN_SUCCESS, this, &LittleGameManager::OnLogin);
}
void LittleGameManager::OnLogin() {
  ready_ = true;
  headsKnown_ = false;
  asked_ = false;
  heads_.clear();
  files_.Cancel();
  LastUIGameType = {};
  LastUIGameTabType = {};
}

Ref<MiniGameModel> LittleGameManager::GetModelByType(ELittleGameType type) const {
  for (auto& model : models_)
    if (model->game.type == type) return model;
  return nullptr;
}
std::vector<Ref<MiniGameModel>> LittleGameManager::GetOpenedGameModels(bool sort) const {
  std::vector<Ref<MiniGameModel>> open;
  for (auto& model : models_)
    if (model->game.type != ELittleGameType::Asmr && model->IsOpen()) open.push_back(model);
  if (sort) StableSort(open, [](auto& a, auto& b) { return a->GetGameOrder() > b->GetGameOrder(); });
  return open;
}

void LittleGameManager::Begin(LevelEntry how) {
  if (how != LevelEntry::Continue) away_ = Time().realNow;
  enterType_ = how;
  rewarded_ = 0;
}
std::shared_ptr<FsmParamDecoration> LittleGameManager::WayHome(const MiniGame& from) const {
  auto home = std::make_shared<FsmParamDecoration>(from.state);
  home->brief = Time().realNow - away_ < kMoment;
  return home;
}

bool LittleGameManager::IsShowed() const {
  return std::ranges::any_of(
      models_, [](auto& model) { return model->game.type != ELittleGameType::Asmr && model->IsShowed(); });
}

ELittleGameType LittleGameManager::GetFirstGameType() {
  // Before the login, another save may still replace this one, and not all games are known yet.
  if (ChosenFirst() != ELittleGameType::None || !ready_) return ChosenFirst();
  auto oneLine = GetModelByType(ELittleGameType::OneLine);
  if (oneLine && oneLine->IsShowed())
    SetFirstGameType(ELittleGameType::OneLine);
  else if (auto open = GetOpenedGameModels(); open.size() == 1)
    SetFirstGameType(open[0]->game.type);
  return ChosenFirst();
}
void LittleGameManager::SetFirstGameType(ELittleGameType type) {
  if (ChosenFirst() != ELittleGameType::None) return LogFault("the first mini-game was chosen already");
  Record().firstSelectGame = int32_t(type);
}
ELittleGameType LittleGameManager::ChosenFirst() const { return ELittleGameType(*Record().firstSelectGame); }

std::vector<AvatarInfo>& LittleGameManager::GetAvatarInfos() {
  if (std::exchange(headsKnown_, true)) return heads_;
  auto games = GetOpenedGameModels();
  if (TouchGame::Get().ExcludesOtherGames()) games = {GetModelByType(ELittleGameType::Asmr)};
  for (auto& model : games)
    for (auto* level : model->Levels())
      for (int32_t id : level->UnlockAvatar) {
        const bool passed = model->GetPassTimes(level->Id) > 0;
        heads_.push_back({id,
                          !passed                                   ? AvatarInfo::Locked
                          : AvatarModel::Instance()->IsUnlocked(id) ? AvatarInfo::Owned
                                                                    : AvatarInfo::Unlocked,
                          model});
      }
  return heads_;
}
void LittleGameManager::UnLockAvatar(const std::vector<int32_t>& ids) {
  for (auto& head : GetAvatarInfos())
    if (std::ranges::find(ids, head.id) != ids.end())
      head.status = AvatarModel::Instance()->IsUnlocked(head.id) ? AvatarInfo::Owned : AvatarInfo::Unlocked;
}
void LittleGameManager::RewardAvatar(int32_t level, BiUtil::GameEventType event) {
  if (!AvatarModel::Instance()->IsActivity()) return DebugUtil::Log("littleGame => 头像功能未解锁");
  std::vector<AvatarInfo*> pool;
  for (auto& head : GetAvatarInfos())
    if (head.status == AvatarInfo::Unlocked) pool.push_back(&head);
  if (pool.empty()) return DebugUtil::Log("littleGame => 随机池里没有头像");
  const auto counts = CountedHeads();
  auto rule = LittleGameCommonConfigManager::Instance()->GetRuleCfg(counts.all);
  if (!rule || rule->DropWeigth.empty()) return DebugUtil::Log("littleGame => 没有拿到分组数据");
  if (int64_t(*counts.today) >= rule->DayLimit)
    return DebugUtil::Log("littleGame => 达到每日掉落上限:{0}", rule->DayLimit);
  const int32_t tries = counts.misses + 1;
  if (counts.misses < 0 || size_t(*counts.misses) >= rule->DropWeigth.size()) counts.misses = 0;
  const int32_t weight = rule->DropWeigth[size_t(*counts.misses)], drawn = Chance().Range(0, 100);
  DebugUtil::Log("littleGame => 随机结果:{0} 权重值：{1}", drawn, weight);
  if (drawn >= weight) {
    ++counts.misses;
    return;
  }
  auto& head = *pool[size_t(Chance().Range(0, int32_t(pool.size())))];
  DoRewardAvatar(head);
  const char* how = enterType_ == LevelEntry::Play ? "normal" : enterType_ == LevelEntry::Video ? "rv" : "continue";
  if (TouchGame::Get().ExcludesOtherGames())
    BiUtil::SendGameEvent(event, level, head.id, tries, how);
  else
    BiUtil::SendGameEvent(event, level, head.id, how);
  counts.misses = 0;
}
bool LittleGameManager::MayRewardAvatar() {
  const auto counts = CountedHeads();
  auto rule = LittleGameCommonConfigManager::Instance()->GetRuleCfg(counts.all);
  return AvatarModel::Instance()->IsActivity() && rule && int64_t(*counts.today) < rule->DayLimit &&
         std::ranges::count(GetAvatarInfos(), AvatarInfo::Unlocked, &AvatarInfo::status) > 0;
}
void LittleGameManager::DoRewardAvatar(AvatarInfo& head) {
  rewarded_ = head.id;
  const auto counts = CountedHeads();
  ++counts.all;
  ++counts.today;
  AvatarModel::Instance()->OnMiniGameReward(head.id);
  head.status = AvatarInfo::Owned;
}

std::vector<std::string> LittleGameManager::Icons() const {
  auto games = GetOpenedGameModels(true);
  // Once the player has chosen a first game, it comes first and locked games are left out. But if all are locked they
  // stay, so that the lobby's button does, too.
  const auto locked = [](auto& model) { return !model->GameIsUnlocked(); };
  if (const auto first = ChosenFirst(); first != ELittleGameType::None && !std::ranges::all_of(games, locked)) {
    std::erase_if(games, locked);
    StableSort(games, [first](auto& a, auto& b) { return a->game.type == first && b->game.type != first; });
  }
  std::vector<std::string> icons;
  for (auto& model : games) icons.push_back(std::string("Common02Atlas/") + model->game.entry);
  return icons;
}
std::vector<std::string> LittleGameManager::Groups() const {
  std::vector<std::string> groups;
  for (auto& model : GetOpenedGameModels()) groups.push_back(model->game.key);
  return groups;
}
bool LittleGameManager::IsReminder() const {
  auto first = GetModelByType(Instance()->GetFirstGameType());
  return first && first->IsReminder();
}
void LittleGameManager::Prepare() const {
  if (AssetState() != CommonRes::AssetState::Downloaded) return;
  const auto last = GetModelByType(LastUIGameType != ELittleGameType::None ? LastUIGameType : ChosenFirst());
  if (last && last->IsOpen()) PrepareAtlas(last->game.atlas);
}
// The choice is offered only after the player has reached the level that unlocks mini-games, and once per login. After
// that, the player can still tap the button.
bool LittleGameManager::MayChoose() const {
  return ready_ && !asked_ && ChosenFirst() == ELittleGameType::None &&
         Currency::Get().MainLevel() >= GameConfigManager::Instance()->GlobalConfig().LittlegameUnlock &&
         !Instance()->FirstGameChoosed() && GetOpenedGameModels().size() > 1;
}
bool LittleGameManager::Open(LobbyTurn turn, bool guided) {
  if (GetOpenedGameModels().empty()) return false;
  asked_ = true;
  if (!FirstGameChoosed()) return OpenChoice(std::move(turn));
  for (auto& model : GetOpenedGameModels()) model->SetClickedEnterBtn();
  auto param = std::make_shared<LittleGameMainViewParam>();
  param->turn = std::move(turn);
  param->hasGuide = guided;
  return OpenHub(std::move(param));
}
bool LittleGameManager::GrantsAvatar(int32_t item) const {
  const bool any = TouchGame::Get().ExcludesOtherGames();  // its first level already wins a portrait
  return std::ranges::any_of(Instance()->GetAvatarInfos(), [&](const AvatarInfo& head) {
    return head.id == item && (any || head.status == AvatarInfo::Unlocked);
  });
}
bool LittleGameManager::HasStoryGame() const {
  auto story = GetModelByType(ELittleGameType::Plot);
  return story && story->IsOpen();
}
int32_t LittleGameManager::CoinsToUnlockAll() const {
  int32_t coins = 0;
  for (auto& model : GetOpenedGameModels()) coins += model->CoinsToUnlock();
  return coins;
}
