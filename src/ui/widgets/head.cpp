#include "ui/widgets/head.h"
#include "config/game_config_manager.h"
#include "engine/ui/graphic.h"
#include "items/avatar_model.h"
#include "items/rewards.h"
#include "ui/pools/game_object_pool_manager.h"

using namespace engine;

namespace {

bool ShowPicture(Ref<Node> root, const char* path, RowRef<Game::Item> row) {
  auto image = root->Find<Image>(path);
  if (!image || !row) return false;
  image->SetSprite(CommonUtils::GetSprite(row->Atlas, row->Icon));
  return true;
}
// Shows the effect that belongs to the picture `id`, if there is one, in place of the previous effect.
template <class Row>
void ShowEffect(Ref<Node> holder, const std::vector<Row>& rows, int32_t id) {
  if (!holder) return;
  auto& pools = GameObjectPoolManager::Instance();
  for (size_t i = holder->ChildCount(); i-- > 0;) pools.RecycleGameObject(holder->Child(i));
  for (auto& row : rows) {
    if (row.Item_id != id) continue;
    auto effect = row.Fx_path.empty() ? nullptr : pools.SpawnGameObject(row.Fx_path);
    if (!effect) return;
    effect->SetParent(holder);
    effect->SetPosition({});
    effect->SetRotation({});
    effect->SetScale(1);
    return;
  }
}

}  // namespace

namespace CommonUtils {

void UpdateAvatarShow(Ref<Node> root, int32_t avatarId, int32_t frameId, int32_t badgeId) {
  UpdateHeadShow(root, avatarId);
  UpdateAvatarFrameShow(root, frameId);
  UpdateBadgeShow(root, badgeId);
}
void ShowOwnHead(Ref<Node> root) {
  auto& looks = *AvatarModel::Instance();
  const auto avatar = looks.UsingAvatar();
  const auto frame = looks.UsingFrame();
  UpdateAvatarShow(root, avatar ? avatar->Item_id : 0, frame ? frame->Item_id : 0, looks.UsingBadgeItemId());
}
void UpdateHeadShow(Ref<Node> root, int32_t avatarId) {
  if (!root) return;
  auto config = GameConfigManager::Instance();
  auto& rows = config->AvatarList();
  auto row = config->GetItem(avatarId);
  if (!row && !rows.empty()) row = config->GetItem(rows.front().Item_id);
  ShowPicture(root, "Icon", row);
  ShowEffect(root->Find("VFX_Icon"), rows, avatarId);
}
void UpdateAvatarFrameShow(Ref<Node> root, int32_t frameId) {
  if (!root) return;
  auto config = GameConfigManager::Instance();
  auto& rows = config->AvatarFrameList();
  auto row = config->GetItem(frameId);
  if (!row && !rows.empty()) row = config->GetItem(frameId = rows.front().Item_id);
  ShowPicture(root, "Frame", row);
  ShowEffect(root->Find("Frame/EffectPoint"), rows, frameId);
}
void UpdateBadgeShow(Ref<Node> root, int32_t badgeId) {
  auto badge = root ? root->Find("Badge") : nullptr;
  if (!badge) return;
  auto row = badgeId != 0 ? GameConfigManager::Instance()->GetItem(badgeId) : nullptr;
  badge->SetActive(row && ShowPicture(badge, "BadgeIcon", row));
}

}  // namespace CommonUtils
