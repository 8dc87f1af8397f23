#include "minigames/story/plot_model.h"

#include <algorithm>
#include <limits>

#include "assets/resources.h"
#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/item_types.h"
#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "items/rewards.h"
#include "minigames/hub/little_game_manager.h"
#include "storage/global.h"
#include "ui/view_helpers.h"

using namespace engine;

constexpr MiniGame kPlot{.type = ELittleGameType::Plot,
                         .state = FsmStateType::Plot,
                         .enter = BiUtil::GameEventNewDressUpEnterSubmenu,
                         .result = BiUtil::GameEventNewDressUpExitLevel,
                         .reason = BiUtil::ItemChangeReason::NewDressUp,
                         .key = "Plot",
                         .icon = "Plot",
                         .entry = "UIMain_Button_Plot_Icon",
                         .name = "UI_asmr2_name",
                         .atlas = "PlotListAtlas",
                         .scene = "PlotAtlas",
                         .android = {&Game::Global::PlotInstallAtAndroid},
                         .ios = {&Game::Global::PlotInstallAtIos}};
static const bool joined = RegisterMiniGame<PlotModel>(kPlot);

namespace {

constexpr auto kCoins = ResourceId::MiniGameCoin;
Config::PlotConfigManager& Tables() { return *Config::PlotConfigManager::Instance(); }
StoragePlot& Storage() { return GetStorage<StoragePlot>(); }
Ref<StorageLevel> RecordOf(const Plot::Level& part) {
  auto level = Storage().chapters.GetOrAdd(part.MiniGameId)->levelsDic.GetOrAdd(part.Id);
  level->id = part.Id;
  return level;
}

}  // namespace

std::vector<const MiniGameLevel*> PlotModel::Levels() const {
  if (chapters_.empty()) MakeChapters();
  std::vector<const Level*> levels;
  for (auto& chapter : chapters_) levels.push_back(&chapter);
  return levels;
}
void PlotModel::MakeChapters() const {
  int32_t before = 0;
  const auto add = [&](int32_t id, std::string icon, int32_t unlock) {
    chapters_.push_back({.SortId = id,
                         .Id = id,
                         .ShowLevel = std::to_string(id),
                         .LevelType = 1,
                         .Icon = std::move(icon),
                         .UnlockLevel = unlock,
                         .UnlockLevel2 = unlock,
                         .UnlockPreLevel = std::exchange(before, id)});
  };
  for (auto& row : Tables().ChapterList()) {
    add(row.Id, row.Icon, 1);
    chapters_.back().LevelRewards = {row.ChapterRewardId};
    chapters_.back().LevelRewardsAmount = {row.ChapterRewardCnt};
  }
  add(before + 1, "plot_chapter_soon", 0);
}
// Also loads the background of the player's current chapter.
void PlotModel::PrepareScene() const {
  constexpr const char* kBehind[] = {"CG/Meadow", "Plot/Beach", "Plot/Snow", "Plot/Orchard", "Plot/Space"};
  MiniGameModel::PrepareScene();
  auto& chapters = Tables().ChapterList();
  auto now = std::ranges::find_if(chapters, [&](auto& row) { return CurrentPart(row.Id); });
  if (now != chapters.end() && size_t(now->ResourceId - 1) < std::size(kBehind))
    LoadResourceAsync<Texture>(kBehind[now->ResourceId - 1], {});
}
int32_t PlotModel::GetPassTimes(int32_t chapter) const {
  auto record = Storage().chapters.Get(chapter);
  return record && record->claimed;
}
void PlotModel::CountPass(int32_t chapter) {
  Storage().chapters.GetOrAdd(chapter)->claimed = true;
  finished_ = chapter;
}
bool PlotModel::TakeOpened(const Level& chapter) {
  if (finished_ == 0 || chapter.UnlockPreLevel != finished_ || GetLevelStatus(chapter.Id) != LevelStatus::UnLock)
    return false;
  finished_ = 0;
  auto record = Storage().chapters.Get(chapter.Id);
  return !record || !record->storyPlayed;  // false: the player has already gone on into it
}
std::string PlotModel::GetTitle(const Level& chapter) const { return FilledText("UI_asmr2_level", chapter.ShowLevel); }
MiniGameModel::Progress PlotModel::GetProgress(const Level& chapter) const {
  const auto parts = PartsOf(chapter.Id);
  if (parts.empty()) return {};
  const auto won = std::ranges::count_if(parts, [&](auto* part) { return IsWon(*part); });
  return {float(won) / float(parts.size()), ProgressText(won, parts.size())};
}
int32_t PlotModel::CoinsToUnlock() const {
  int32_t coins = 0, left = 0;
  for (auto& part : Tables().LevelList()) {
    coins += part.UnlockGameCoinDemand;
    if (!IsWon(part) && part.Id != Storage().currentLevel) left += part.UnlockGameCoinDemand;
  }
  // The player may have paid other prices than the parts have now.
  const auto spent = int32_t(GetStorage<StorageGlobal>().totalMinigameCoin - Currency::Get().Amount(kCoins));
  return std::max(coins, spent + left);
}
bool PlotModel::IsOffered() const {
  auto group = PlotConfig::Model::Instance().Group();
  return !group || group->Show;
}
BiUtil::ItemChangeReasonArgs PlotModel::ReasonOf(int32_t chapter) const {
  auto reason = MiniGameModel::ReasonOf(chapter);
  reason.data2 = "chapter";
  return reason;
}
void PlotModel::TellEntry(int32_t chapter, LevelEntry) const {
  constexpr auto kAllWon = std::numeric_limits<int32_t>::max();
  auto* part = CurrentPart(chapter);
  const bool coins = CommonUtils::IsMixGamePlayer();
  const bool locked = part && (coins ? !Currency::Get().CanAfford(kCoins, part->UnlockGameCoinDemand)
                                     : Currency::Get().MainLevel() < part->UnlockLevelID);
  BiUtil::SendGameEvent(game.enter, chapter, part ? part->Id : kAllWon, locked ? "lock" : "unlock");
}
MiniGameRecord PlotModel::Record() const {
  return {.played = &Storage().played, .clickedEnterBtn = &Storage().clickedEnterBtn};
}

std::vector<const Plot::Level*> PlotModel::PartsOf(int32_t chapter) const {
  std::vector<const Part*> parts;
  for (auto& row : Tables().LevelList())
    if (row.MiniGameId == chapter) parts.push_back(&row);
  return parts;
}
bool PlotModel::IsWon(const Part& part) const {
  auto chapter = Storage().chapters.Get(part.MiniGameId);
  auto level = chapter ? chapter->levelsDic.Get(part.Id) : nullptr;
  return level && level->claimed;
}
const Plot::Level* PlotModel::CurrentPart(int32_t chapter) const {
  for (auto* part : PartsOf(chapter))
    if (!IsWon(*part)) return part;
  return nullptr;
}
ItemData PlotModel::Claim(const Part& part) {
  ItemData item{part.RewardId, part.RewardCount};
  auto record = RecordOf(part);
  if (record->claimed) return item;
  record->claimed = true;
  const auto type = Plot::LevelType(part.LevelType);
  item = CommonUtils::AddReward(item, {.reason = game.reason,
                                       .data1 = std::to_string(part.Id),
                                       .data2 = "level",
                                       .data3 = type == Plot::LevelType::ASRM    ? "asmr"
                                                : type == Plot::LevelType::STORY ? "1of3"
                                                                                 : "warm"});
  StorageManager::Instance().SaveToLocal();
  return item;
}

int32_t PlotModel::PriceOf(const Part& part) const {
  return CommonUtils::IsMixGamePlayer() && Storage().currentLevel != part.Id ? part.UnlockGameCoinDemand : 0;
}
bool PlotModel::IsReached(const Part& part) const {
  return CommonUtils::IsMixGamePlayer() ? Currency::Get().CanAfford(kCoins, PriceOf(part))
                                        : Currency::Get().MainLevel() >= part.UnlockLevelID;
}
bool PlotModel::Enter(const Part& part) {
  if (!IsReached(part)) return false;
  const int32_t price = PriceOf(part);
  Storage().currentLevel = part.Id;  // before the payment, so that its listeners see the part as paid
  if (price > 0) Currency::Get().Cost(kCoins, price, {.reason = game.reason, .data1 = std::to_string(part.Id)});
  BiUtil::SendGameEvent(BiUtil::GameEventNewDressUpEnterLevel, part.Id);
  return true;
}
void PlotModel::MarkSeen(const Part& part) const {
  if (!IsReached(part)) return;
  Storage().lastEnterUnlockLevelId = part.Id;
  if (auto* last = PartsOf(part.MiniGameId).back(); IsReached(*last)) Storage().lastEnterUnlockLevelId = last->Id;
}
const Plot::Level* PlotModel::NewLevel() const {
  const int32_t last = Storage().lastEnterUnlockLevelId;
  for (auto& part : Tables().LevelList()) {
    if (part.Id != last + 1) continue;
    // The previous chapter must be won first.
    auto* chapter = Find(part.MiniGameId);
    const bool open = chapter && (chapter->UnlockPreLevel == 0 || GetPassTimes(chapter->UnlockPreLevel) > 0);
    return open && IsReached(part) ? &part : nullptr;
  }
  return nullptr;
}
bool PlotModel::IsNew(const Level& chapter) const {
  auto* part = NewLevel();
  return part && part->MiniGameId == chapter.Id;
}
bool PlotModel::IsTold(int32_t chapter) const {
  const auto record = Storage().chapters.Get(chapter);
  return record && record->storyPlayed;
}
void PlotModel::SetTold(int32_t chapter) {
  auto record = Storage().chapters.GetOrAdd(chapter);
  record->id = chapter;
  record->storyPlayed = true;
}
