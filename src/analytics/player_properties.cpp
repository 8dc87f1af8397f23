#include "analytics/player_properties.h"

#include "analytics/changeable_config.h"
#include "core/device/device_helper.h"
#include "core/launch_steps.h"
#include "core/text/enum_name.h"
#include "engine/data/cipher.h"
#include "engine/data/document.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "net/api_manager.h"
#include "net/protocol/others.pb.h"
#include "net/protocol/personas_api.pb.h"
#include "net/server_config.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr const char* kRecord = "PlayerPropertiesPb";
constexpr double kAskEvery = 120'000, kTellEvery = 300'000;  // ms

const bool starts = RegisterLaunchStep("PlayerProperties", [] { PlayerPropertiesManager::Instance().Init(); });

// Prepares a text for comparisons that ignore case and white space.
std::string Bare(std::string_view text) {
  std::string bare = LowerAscii(text);
  std::erase_if(bare, [](unsigned char c) { return c <= ' '; });
  return bare;
}

wire::Personas Describe() {
  auto& save = GetStorage<StorageCommon>();
  wire::Personas player;
  player.set_player_id(save.playerId);
  player.set_player_type(save.facebookId->empty() ? 0 : 1);
  player.set_country(save.country);
  player.set_platform("android");
  player.set_installed_at(save.installedAt);
  player.set_client_version(save.naviveVersion);
  player.set_res_version(save.resVersion);
  player.set_device_id(save.deviceId);
  player.set_device_memory(std::to_string(DeviceHelper::GetTotalMemory()));
  player.set_device_model(DeviceHelper::GetDeviceModel());
  player.set_device_type(DeviceHelper::GetDeviceType());
  player.set_device_os_version(DeviceHelper::GetOSVersion());
  player.set_device_language(DeviceHelper::GetLanguage());
  player.set_network_type(std::string(EnumName(DeviceHelper::GetNetworkStatus())));
  player.set_email(save.email);
  player.set_facebook_email(save.facebookEmail);
  player.set_facebook_name(save.facebookName);
  player.set_facebook_id(save.facebookId);
  return player;
}

}  // namespace

void PlayerPropertiesManager::Init() {
  PredictPurchases();
  if (std::exchange(started_, true)) return;
  Keep().Detach();
  Upload().Detach();
}
std::string PlayerPropertiesManager::Kept() {
  std::string bytes;
  return FromBase64(Preferences::Get().GetText(kRecord), bytes) ? bytes : "";
}
Task<> PlayerPropertiesManager::Sync() {
  if (!APIManager::Exists()) co_return;
  auto answer = co_await APIManager::Instance().Ask(wire::CGetPersonas());
  if (answer) Preferences::Get().SetText(kRecord, ToBase64(answer->personas().SerializeAsString()));
}
Task<> PlayerPropertiesManager::Keep() {
  for (;;) {
    co_await Sync();
    co_await Milliseconds(kAskEvery);
    co_await ChangeableConfig::Instance().FetchDataAsync(false);
    PredictPurchases();
    if (type_ != PlayerPurchaseType::PAID) co_await AskForCampaign();
  }
}
Task<> PlayerPropertiesManager::Upload() {
  for (;; co_await Milliseconds(kTellEvery)) {
    if (!APIManager::Exists()) continue;
    wire::CUpdatePersonas told;
    *told.mutable_personas() = Describe();
    co_await APIManager::Instance().Ask(told);
  }
}

// Players who have paid need no forecast. A campaign's forecast is preferred to those of the external service.
void PlayerPropertiesManager::PredictPurchases() {
  auto& save = GetStorage<StorageCommon>();
  if (type_ == PlayerPurchaseType::UNKNOWN) type_ = PlayerPurchaseType(*save.adsPredictUserGroup);
  if (save.revenueUSDCents != 0) {
    type_ = PlayerPurchaseType::PAID;
    return;
  }
  if (save.adsUserGroupMarketingOverride && save.adsPredictUserGroup > 0) {
    type_ = PlayerPurchaseType(*save.adsPredictUserGroup);
    return;
  }
  constexpr std::pair<const char*, PlayerPurchaseType> kForecasts[] = {
      {"purchase_probability_most_likely", PlayerPurchaseType::HIGH_POSSIBILITY_TO_PAY},
      {"purchase_probability_middle", PlayerPurchaseType::LOW_POSSIBILITY_TO_PAY},
      {"purchase_probability_least_likely", PlayerPurchaseType::NO_POSSIBILITY_TO_PAY}};
  for (auto [name, type] : kForecasts)
    if (ChangeableConfig::Instance().Value(name, "") == "true") {
      type_ = type;
      return;
    }
}

Task<> PlayerPropertiesManager::AskForCampaign() {
  const std::string campaign = Bare(*GetStorage<StorageCommon>().marketing.campaign);
  if (campaign.empty() || !APIManager::Exists()) co_return;
  auto answer = co_await ServerConfig("campaigns_group");
  Document groups;
  if (!answer || type_ == PlayerPurchaseType::PAID || !Document::Parse(answer->config().json(), groups)) co_return;
  for (auto& [name, value] : groups.Members()) {
    int32_t group = int32_t(value.Integer());
    if (value.GetKind() == Document::Kind::Text && !ParseNumber(value.Text(), group)) continue;
    if (group < 1 || campaign.find(Bare(name)) == campaign.npos) continue;
    type_ = PlayerPurchaseType(group);
    auto& save = GetStorage<StorageCommon>();
    save.adsPredictUserGroup = group;
    save.adsUserGroupMarketingOverride = true;
    co_return;
  }
}
