#include "net/segmentation_requests.h"

#include "config/hub/config_hub_util.h"
#include "core/services/analytics_service.h"
#include "engine/object/log.h"
#include "net/api_manager.h"
#include "net/protocol/remote_config.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

namespace {
std::vector<SegmentationGroup> GroupsOf(const wire::SGetSegmentationConfig& answer) {
  std::vector<SegmentationGroup> groups;
  for (auto& [id, number] : answer.group_id_data()) {
    auto& group = groups.emplace_back(SegmentationGroup{.id = id, .group = int32_t(number)});
    auto& versions = answer.version_code();
    if (auto version = versions.find(id); version != versions.end()) {
      group.hasVersion = true;
      group.versionIOS = int32_t(version->second.ios_version());
      group.versionAndroid = int32_t(version->second.android_version());
    }
    auto& data = answer.config_data();
    if (auto json = data.find(id); json != data.end()) group.json = json->second;
  }
  return groups;
}
}  // namespace

void UserGroupConfigManager::Request(const std::vector<std::string>& ids, OnAnswer onAnswer, bool onlyGroupConfig) {
  wire::CGetSegmentationConfig request;
  request.mutable_config_key()->Add(ids.begin(), ids.end());
  Send(request, std::move(onAnswer), onlyGroupConfig);
}
void UserGroupConfigManager::Request(const std::vector<std::pair<std::string, int32_t>>& groups, OnAnswer onAnswer,
                                     bool onlyGroupConfig) {
  if (groups.empty()) return;
  wire::CGetSegmentationConfig request;
  for (auto& group : groups) request.add_config_key(group.first);
  ConfigHubUtil::AddAllKVPFrom(*request.mutable_config_group_id(), groups);
  Send(request, std::move(onAnswer), onlyGroupConfig);
}

void UserGroupConfigManager::Send(wire::CGetSegmentationConfig& request, OnAnswer onAnswer, bool onlyGroupConfig) {
  request.set_only_group_config(onlyGroupConfig);
  bool whateverGroup = request.config_group_id().empty();
  api_.Send<wire::CGetSegmentationConfig, wire::SGetSegmentationConfig>(
      request,
      {&api_,
       [onAnswer, whateverGroup](const wire::SGetSegmentationConfig& answer) {
         onAnswer(true, GroupsOf(answer));
         auto& save = GetStorage<StorageCommon>();
         if (whateverGroup) save.campaignTypeCode = answer.campaign_type_code();
         for (auto& [id, group] : answer.group_id_data()) {
           save.remoteGroupIdDatas.Set(id, group);
           BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::UserGroupConfigSuccess, id, group);
         }
       }},
      {&api_, [onAnswer](wire::ErrorCode, const std::string& text, const wire::SGetSegmentationConfig*) {
         BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::UserGroupConfigFailure, text);
         engine::Log("### SGetSegmentationConfig response Error ###" + text);
         onAnswer(false, {});
       }});
}
