#pragma once
#include <cstdint>
#include "engine/scene/node.h"

// Show a player's picture, frame and badge on the part Common/Head. They are given by their item IDs. For an
// unknown picture or frame, the first one of the table is shown.
namespace CommonUtils {
void UpdateAvatarShow(engine::Ref<engine::Node> root, int32_t avatarId, int32_t frameId, int32_t badgeId);
void ShowOwnHead(engine::Ref<engine::Node> root);
void UpdateHeadShow(engine::Ref<engine::Node> root, int32_t avatarId);
void UpdateAvatarFrameShow(engine::Ref<engine::Node> root, int32_t frameId);
void UpdateBadgeShow(engine::Ref<engine::Node> root, int32_t badgeId);  // hidden for 0 and unknown IDs
}  // namespace CommonUtils
