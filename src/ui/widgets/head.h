#pragma once
#include <cstdint>
#include "engine/scene/node.h"

// A player's picture, frame and badge on the part Common/Head, each by its item. Unknown ones show the first of their
// tables.
namespace CommonUtils {
void UpdateAvatarShow(engine::Ref<engine::Node> root, int32_t avatarId, int32_t frameId, int32_t badgeId);
void ShowOwnHead(engine::Ref<engine::Node> root);  // as the player looks now
void UpdateHeadShow(engine::Ref<engine::Node> root, int32_t avatarId);
void UpdateAvatarFrameShow(engine::Ref<engine::Node> root, int32_t frameId);
void UpdateBadgeShow(engine::Ref<engine::Node> root, int32_t badgeId);  // none for 0 and for unknown ones
}  // namespace CommonUtils
