#include "items/player_info.h"

#include "config/game_config_manager.h"
#include "core/debug_util.h"
#include "engine/data/fields.h"
#include "storage/account.h"

using namespace engine;

namespace CommonUtils {

PlayerExtraInfo DeserializePlayerExtraInfo(std::string_view text) {
  if (!text.empty()) {
    PlayerExtraInfo info;
    JsonReader in{std::string(text)};
    ReadFields(&info, FieldsOf<PlayerExtraInfo>(), in);
    if (in.Error().empty()) return info;
    DebugUtil::LogError("a player's look can't be read: {0}", text);
  }
  auto config = GameConfigManager::Instance();
  PlayerExtraInfo usual;
  if (!config->AvatarList().empty()) usual.avatar = config->AvatarList().front().Item_id;
  if (!config->AvatarFrameList().empty()) usual.avatarFrame = config->AvatarFrameList().front().Item_id;
  return usual;
}
std::string SerializePlayerExtraInfo(const StoragePlayerInfo& info) {
  PlayerExtraInfo look{info.avatarId, info.frameId, info.badge, info.nameEffectEndTime};
  JsonWriter out;
  WriteFields(&look, FieldsOf<PlayerExtraInfo>(), out);
  return std::string(out.Text());
}
void SetStoragePlayerInfoExtra(StoragePlayerInfo& info, std::string_view text) {
  if (text.empty()) return;
  auto look = DeserializePlayerExtraInfo(text);
  info.avatarId = look.avatar;
  info.badge = look.badge;
  info.frameId = look.avatarFrame;
  info.nameEffectEndTime = look.nameEffectEndTime;
}

}  // namespace CommonUtils
