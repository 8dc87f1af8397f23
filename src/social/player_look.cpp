#include "social/player_look.h"

#include "assets/helpers/text_checks.h"
#include "core/services/team_service.h"
#include "items/player_info.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

bool IsMe(int64_t player) { return player == int64_t(*GetStorage<StorageCommon>().playerId); }
void ShowPlayer(Ref<Node> row, int64_t id, const std::string& name, const std::string& look) {
  const auto shown = CommonUtils::DeserializePlayerExtraInfo(IsMe(id) ? Team::Get().PlayerLook() : look);
  CommonUtils::UpdateAvatarShow(row->FindDeep("Head"), shown.avatar, shown.avatarFrame, shown.badge);
  auto label = row->FindDeep("Name")->Get<Label>();
  label->SetText(CommonUtils::ReplaceNewLineSpace(name));
  CommonUtils::TryToAddGoldNameEffect(label, shown.nameEffectEndTime, true, true);
}
