#include "social/ranks/robot_board.h"

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "engine/data/random.h"
#include "storage/event_races.h"

using namespace engine;

std::vector<int32_t> DrawRobotBadges(size_t robots) {
  auto& system = *GameSystemConfigManager::Instance();
  const auto badges = system.GetRobotCanUseBadges();
  int32_t left = badges.empty() ? 0 : Chance().Range(1, system.RobotBadgeMaxCnt);
  std::vector<int32_t> worn(robots);
  for (auto& badge : worn)
    if (left > 0 && Chance().Range(0, 2) == 0) {
      badge = badges[size_t(Chance().Range(0, int32_t(badges.size())))];
      --left;
    }
  return worn;
}

RobotBoard::RobotBoard(std::string name, size_t robots, Callback<RankedRun()> run, Rule seed, Rule advance)
    : name_(std::move(name)),
      robots_(robots),
      run_(std::move(run)),
      seed_(std::move(seed)),
      advance_(std::move(advance)) {}

StorageRobotRankData& RobotBoard::Board() {
  auto& boards = HistoryData().robotRankDatas;
  const std::string run = run_().id;
  if (auto known = boards.Get(name_); known && known->activityId != run) boards.Remove(name_);
  auto& board = *boards.GetOrAdd(name_);
  board.activityId = run;
  if (board.robotInfos.Count() < robots_) {
    MakeRobots(board);
    seed_(board);
  }
  return board;
}
void RobotBoard::MakeRobots(StorageRobotRankData& board) const {
  const auto names = GameSystemConfigManager::Instance()->GetRandomNames(int32_t(robots_));
  const auto avatars = GameConfigManager::Instance()->GetRobotCanUseAvatars();
  const auto frames = GameConfigManager::Instance()->GetRobotCanUseAvatarFrames();
  const auto badges = DrawRobotBadges(robots_);
  auto oneOf = [](auto& list) { return list[size_t(Chance().Range(0, int32_t(list.size())))]; };
  board.robotInfos.Clear();
  for (size_t i = 0; i < names.size(); ++i) {
    auto robot = New<StorageRobot>();
    robot->name = names[i];
    if (!avatars.empty()) robot->head = oneOf(avatars)->Item_id;
    if (!frames.empty()) robot->headFrame = oneOf(frames)->Item_id;
    robot->badge = badges[i];
    board.robotInfos.Add(std::move(robot));
  }
}
void RobotBoard::Reset() { HistoryData().robotRankDatas.Remove(name_); }

Task<std::optional<RankList>> RobotBoard::List() {
  const RankedRun run = run_();
  if (run.id.empty()) co_return std::nullopt;
  auto& board = Board();
  board.playerScore = run.score;
  advance_(board);
  std::vector<RankPlayerInfo> robots;
  for (auto robot : board.robotInfos)
    robots.push_back({{robot->name, robot->head, robot->headFrame, robot->badge}, 0, robot->score});
  co_return Ranked(OwnRankInfo(0, board.playerScore), std::move(robots));
}
