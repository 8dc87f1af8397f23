#pragma once
#include <cstdint>
#include <string>
#include <string_view>

struct StoragePlayerInfo;

// How another player looks, as teams, chats and leaderboards pass it on: one line of JSON with these members. Ids are
// those of items.
struct PlayerExtraInfo {
  int32_t avatar = 0;
  int32_t avatarFrame = 0;
  int32_t badge = 0;               // 0: none
  uint64_t nameEffectEndTime = 0;  // server time in ms; until then the name is golden
};

namespace CommonUtils {

PlayerExtraInfo DeserializePlayerExtraInfo(std::string_view text);  // the first picture and frame for what is damaged
std::string SerializePlayerExtraInfo(const StoragePlayerInfo& info);
void SetStoragePlayerInfoExtra(StoragePlayerInfo& info, std::string_view text);  // nothing for an empty one

}  // namespace CommonUtils
