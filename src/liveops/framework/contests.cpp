#include "liveops/framework/contests.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "core/services/team_service.h"
#include "engine/data/random.h"
#include "items/avatar_model.h"

using namespace engine;

namespace {

// Returns the avatars or frames that robots may use, except the player's own one and `never`.
template <class Row>
std::vector<int32_t> Looks(const std::vector<RowRef<Row>>& rows, RowRef<Row> own, int32_t never = 0) {
  std::vector<int32_t> ids;
  for (auto& row : rows)
    if (row->Item_id != never && (!own || row->Item_id != own->Item_id)) ids.push_back(row->Item_id);
  return ids;
}
int32_t DrawOne(const std::vector<int32_t>& ids) {
  return ids.empty() ? 0 : ids[size_t(Chance().Range(0, int32_t(ids.size())))];
}

}  // namespace

std::vector<RobotLook> DrawRobots(size_t count, std::vector<std::string> names) {
  constexpr int32_t kPlainFrame = 1107;
  if (names.empty()) {
    auto& library = *GameSystemConfigManager::Instance();
    names = library.GetRandomNames(int32_t(count) + 1);  // one of them may be the player's
  }
  std::ranges::sort(names);
  names.erase(std::ranges::unique(names).begin(), names.end());
  std::erase(names, Team::Get().PlayerName());
  Chance().Shuffle(names);
  names.resize(std::min(names.size(), count));

  auto& tables = *GameConfigManager::Instance();
  auto& own = *AvatarModel::Instance();
  const auto avatars = Looks(tables.GetRobotCanUseAvatars(), own.UsingAvatar());
  const auto frames = Looks(tables.GetRobotCanUseAvatarFrames(), own.UsingFrame(), kPlainFrame);
  std::vector<RobotLook> robots;
  for (auto& name : names) robots.push_back({std::move(name), DrawOne(avatars), DrawOne(frames)});
  return robots;
}
