#pragma once
#include <cstdint>
#include <string>
#include <string_view>

struct StoragePlayerInfo;

// A player's appearance, as teams, chats and leaderboards transmit it: one line of JSON with these members. The ids are
// item ids.
struct PlayerExtraInfo {
  int32_t avatar = 0;
  int32_t avatarFrame = 0;
  int32_t badge = 0;               // 0: none
  uint64_t nameEffectEndTime = 0;  // server time in ms; until then the name is golden
};

namespace CommonUtils {

PlayerExtraInfo DeserializePlayerExtraInfo(std::string_view text);  // empty or damaged: the first portrait and frame
std::string SerializePlayerExtraInfo(const StoragePlayerInfo& info);
void SetStoragePlayerInfoExtra(StoragePlayerInfo& info, std::string_view text);  // does nothing if text is empty

}  // namespace CommonUtils
