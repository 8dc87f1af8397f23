#include "analytics/bi_manager.h"

#include <algorithm>

#include "analytics/changeable_config.h"
#include "config/hub/config_hub_manager.h"
#include "config/hub/group_model.h"
#include "config/hub/modules/ad.h"
#include "core/debug_util.h"
#include "core/device/device_helper.h"
#include "core/services/account_service.h"
#include "core/services/attribution_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/text/enum_name.h"
#include "core/time/units.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/cipher.h"
#include "engine/data/document.h"
#include "engine/data/fields.h"
#include "engine/data/preferences.h"
#include "engine/object/completion.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "net/api_manager.h"
#include "net/protocol/bi.pb.h"
#include "net/protocol/brimwell_bi.pb.h"
#include "sdk/plugins/firebase_plugin.h"
#include "sdk/plugins/plugins_config.h"
#include "sdk/sdk.h"
#include "storage/common.h"
#include "storage/currency.h"
#include "storage/device_id.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;
using Bi = brimwell_bi::BiEventBrimwell;
using Common = wire::BiEventCommon;

namespace {

constexpr size_t BATCH_SIZE = 128, MAX_QUEUE_SIZE = 4096;
constexpr const char *LOCAL_BI_LOG_KEY = "local_bi", *SESSION_STATE_KEY = "session_state";
constexpr double LOCAL_BACKUP_INTERVAL = 2, EVENT_SENT_INTERVAL = 16, SESSION_CHECK_INTERVAL = 30;  // seconds
constexpr uint64_t SESSION_INTERVAL = 1800000, MAX_SESSION_LENGTH = 21600000;                       // ms
constexpr int32_t SEND_MAX_RETRY = 5, ERROR_EVENT_MAX_COUNT_IN_WINDOW = 11;
constexpr int64_t ERROR_EVENT_SLIDE_WINDOW_SIZE = 10000;  // ms

// The first steps of a new player. Each is sent once per save.
constexpr BiUtil::GameEventType kOnce[] = {BiUtil::GameEventFteLaunchApp,
                                           BiUtil::GameEventFtePrivacyPop,
                                           BiUtil::GameEventFtePrivacyAccept,
                                           BiUtil::GameEventFteEnterLoginScreen,
                                           BiUtil::GameEventFteLoginTapPlay,
                                           BiUtil::GameEventFteLoginTapFacebook,
                                           BiUtil::GameEventFteEnterGameLoadingStart,
                                           BiUtil::GameEventFteConnectSeverSuccess,
                                           BiUtil::GameEventFteCreateProfileSuccess};

// At the end of the game, events may still be added after APIManager is gone.
bool HasNetwork() { return APIManager::Exists() && APIManager::Instance().HasNetwork(); }

// The UTC offset of the device's time zone without summer time, in any season. Summer time only adds to the offset.
int32_t WinterOffsetMinutes() {
  constexpr int64_t kHalfYear = 182 * kDayMs;
  const auto& device = Platform::Get();
  const int64_t now = device.NowMs();
  return std::min(device.ZoneOffsetMinutes(now), device.ZoneOffsetMinutes(now - kHalfYear));
}

void FillGame(Bi::Common& common) {
  auto& save = GetStorage<StorageCommon>();
  common.set_current_coin(uint64_t(Currency::Get().Amount(ResourceId::Coin)));
  common.set_current_energy(uint64_t(Currency::Get().Amount(ResourceId::Energy)));
  common.set_max_area_id(101);
  common.set_max_level_id(uint64_t(Currency::Get().MainLevel()));
  common.set_setting_language(save.locale);
  common.set_offline(!HasNetwork());
  common.set_infinity_energy(GetStorage<StorageCurrency>().unlimitEnergyEndUTCTimeInSeconds * 1000 >
                             Platform::Get().NowMs());
  common.set_adcommonid(std::to_string(HubGroup<AdConfigManager, Ad::Mapping, &Ad::Mapping::AdReward>()));
  if (auto shop = IAPController::Instance(); shop && shop->model) common.set_iap(shop->model->GetNotPayDays() < 1);
  if (BIManager::playerTypeGroup) common.set_player_type_group(std::string(BIManager::playerTypeGroup()));
}

// Copies the payload into the envelope, which has one field for each type of payload. Returns false if it has none for
// this one.
bool Wrap(const Message& payload, Message& envelope) {
  auto* form = envelope.GetDescriptor();
  for (int i = 0; i < form->field_count(); ++i)
    if (form->field(i)->message_type() == payload.GetDescriptor()) {
      envelope.GetReflection()->MutableMessage(&envelope, form->field(i))->CopyFrom(payload);
      return true;
    }
  LogFault("analytics events have no field for a " + std::string(payload.GetDescriptor()->name()));
  return false;
}

void FillCommon(wire::BiEvent::Common& common) {
  auto& save = GetStorage<StorageCommon>();
  auto& store = StorageManager::Instance();
  common.set_player_id(save.playerId);
  common.set_player_type(!std::string(save.facebookId).empty() ? wire::PLAYER_TYPE_FACEBOOK
                         : !std::string(save.email).empty()    ? wire::PLAYER_TYPE_EMAIL
                                                               : wire::PLAYER_TYPE_GUEST);
  common.set_player_name(save.name);
  common.set_player_email(save.email);
  common.set_facebook_id(save.facebookId);
  common.set_facebook_email(save.facebookEmail);
  common.set_facebook_name(save.facebookName);
  common.set_platform(wire::Platform(DeviceHelper::GetPlatform()));
  common.set_revenue_usd_cents(save.revenueUSDCents);
  common.set_environment("prod");
  common.set_client_version(std::to_string(Platform::Get().versionCode));
  common.set_client_version_name(Platform::Get().version);
  common.set_resource_version(save.resVersion);
  common.set_installed_at(save.installedAt);
  common.set_created_at(ServerTime::Get().NowMs());
  common.set_adjust_id(save.adjustId);
  common.set_adid(save.adid);
  common.set_idfa(save.idfa);
  common.set_device_id(DeviceHelper::GetDeviceId());
  common.set_device_os_name(DeviceHelper::GetOSName());
  common.set_device_os_version(DeviceHelper::GetOSVersion());
  common.set_device_screen_resolution(DeviceHelper::GetResolution());
  common.set_device_language(DeviceHelper::GetLanguage());
  common.set_device_country(save.country);
  common.set_device_memory(std::to_string(DeviceHelper::GetTotalMemory()));
  common.set_device_model(DeviceHelper::GetDeviceModel());
  common.set_device_timezone(Format("{0}", WinterOffsetMinutes() / 60.0));
  common.set_device_type(DeviceHelper::GetDeviceType());
  common.set_network_type(std::string(EnumName(DeviceHelper::GetNetworkStatus())));
  common.set_ip(DeviceHelper::GetLocalIp());
  common.set_local_version(store.LocalVersion());
  common.set_remote_version_ack(store.RemoteVersionACK());
  common.set_remote_version_local(store.RemoteVersionSYN());
  common.set_has_login(Account::Get().HasLogin());
  common.set_has_network(HasNetwork());
  common.set_user_group_ad(uint64_t(int32_t(save.adsPredictUserGroup)));
  common.set_campaign_type_code(save.campaignTypeCode);
  for (auto& [module, group] : ConfigHubManager::Instance().GetStatusInfo())
    (*common.mutable_user_groups())[module] = group;
  if (auto& groups = ChangeableConfig::Instance(); groups.IsTargetPlayer()) common.set_abtests(groups.GetGroups());
  for (auto [test, group] : save.abtests) (*common.mutable_abtest_map())[test] = group;
}

}  // namespace

void BIManager::InitImmediately() {
  Restore();
  CheckSession();
  sendDue_ = Time().realNow + EVENT_SENT_INTERVAL;
}

// --- sending events

void BIManager::SendGameEvent(BiUtil::GameEventType type, const std::vector<std::string>& data) {
  if (std::ranges::count(kOnce, type)) {
    auto& sent = GetStorage<StorageGlobal>().biEvents;
    if (sent.ContainsKey(int32_t(type))) return;
    sent.Set(int32_t(type), int32_t(type));
  }
  Bi::GameEvent event;
  event.set_game_event_type(Bi::GameEventType(type));
  auto at = [&](size_t i) { return i < data.size() ? data[i] : std::string(); };
  event.set_data1(at(0));
  event.set_data2(at(1));
  event.set_data3(at(2));
  event.set_data4(at(3));
  event.set_status(at(4));
  SendEvent(event);
  ThirdPartyTrack(Bi::GameEventType_Name(Bi::GameEventType(type)), {});
}
void BIManager::SendItemChangeEvent(BiUtil::Item item, int64_t change, int64_t now,
                                    const BiUtil::ItemChangeReasonArgs& reason) {
  Bi::ItemChange event;
  event.set_item(Bi::Item(item));
  event.set_boost_id(reason.boostId);
  event.set_card_id(reason.cardId);
  event.set_amount(change);
  event.set_current(uint64_t(now));
  event.set_reason(Bi::ItemChangeReason(reason.reason));
  event.set_data1(reason.data1);
  event.set_data2(reason.data2);
  event.set_data3(reason.data3);
  SendEvent(event);
}
void BIManager::SendCommonGameEvent(BiUtil::CommonGameEventType type, const std::vector<std::string>& data) {
  Common::CommonGameEvent event;
  event.set_common_game_event_type(Common::CommonGameEventType(type));
  event.mutable_params()->Add(data.begin(), data.end());
  SendEvent(event);
}
bool BIManager::MayTellError() {
  int64_t window = Platform::Get().NowMs() / ERROR_EVENT_SLIDE_WINDOW_SIZE;
  if (std::exchange(errorWindow_, window) != window) errorsInWindow_ = 0;
  return ++errorsInWindow_ <= ERROR_EVENT_MAX_COUNT_IN_WINDOW;
}
void BIManager::SendErrorEvent(std::string_view name, std::string_view message) {
  if (!MayTellError()) return;
  Common::ErrorEvent event;
  event.set_err_no(std::string(name));
  event.set_errmsg(std::string(message));
  SendEvent(event);
}
void BIManager::SendException(std::string_view type, std::string_view message, std::string_view protocol) {
  // Don't report a failed upload of events, because the report would have to be uploaded, too.
  if (protocol == "CSendEvents") return;
  FirebasePlugin::Instance().Report(type, message);
  if (!MayTellError()) return;
  Common::ErrorEvent event;
  event.set_err_no(std::string(type));
  event.set_log_type("Exception");
  event.set_errmsg(std::string(message));
  event.set_protocol(std::string(protocol));
  SendEvent(event);
}
void BIManager::OnFocus(bool focus) {
  Common::CommonGameEvent event;
  event.set_common_game_event_type(Common::COMMON_GAME_EVENT_TYPE_APPLICATION_FOCUS);
  (*event.mutable_extras())["focus"] = focus ? "True" : "False";
  SendEvent(event);
}
void BIManager::OnPause(bool paused) {
  Common::CommonGameEvent event;
  event.set_common_game_event_type(Common::COMMON_GAME_EVENT_TYPE_APPLICATION_PAUSE);
  (*event.mutable_extras())["pause"] = paused ? "True" : "False";
  SendEvent(event);
  if (paused) LocalBackupImmediately();
}
void BIManager::OnThirdPartyTracking(std::string_view event) { ThirdPartyTrack(event, {}); }
void BIManager::TrackIAPLTV(std::string_view event, uint64_t revenue, uint64_t threshold, uint32_t days) {
  auto& save = GetStorage<StorageCommon>();
  const uint64_t spent = save.revenueUSDCents;
  const auto age = int64_t(save.updatedAt - save.installedAt);
  if (age >= days * kDayMs || spent < threshold || spent < revenue) return;
  const uint64_t told = spent - revenue >= threshold ? revenue : spent;  // at first, all spent so far
  ThirdPartyTrack(event, {{"value", double(told) / 100}, {"currency", std::string("USD")}});
}

// Ignores events that the settings don't list. There, `to` names the services that hear of an event; without it, all
// except the social network do.
void BIManager::ThirdPartyTrack(std::string_view event, const EventSink::Values& values) {
  auto& settings = PluginsInfoManager::Instance();
  auto& rule = settings.Find(settings.Events(), event);
  if (!rule) return;
  const std::string to = rule["to"] ? rule["to"].Text() : "tracker analytics";
  auto hears = [&](std::string_view service) { return to.find(service) != to.npos; };
  if (hears("analytics")) FirebasePlugin::Instance().TrackEvent(event, values);
  if (auto& social = SDK::Instance().social; social && hears("social")) social->LogEvent(std::string(event), 0, values);
  if (!hears("tracker") || rule["value"].Text().empty()) return;
  auto info = Document::NewObject();
  for (auto& [name, value] : values) std::visit([&, &key = name](auto& plain) { info.Set(key, plain); }, value);
  Attribution::Get().TrackEvent(event, 0, info.ToJson());
}

void BIManager::SendEvent(const Message& payload) {
  Guarded("an event of the statistics", [&] {
    if (payload.GetDescriptor()->containing_type() == Common::descriptor()) {
      Common event;
      if (Wrap(payload, event)) Add({"BiEventCommon", event.SerializeAsString()});
      return;
    }
    Bi event;
    if (StorageManager::Instance().Inited()) FillGame(*event.mutable_common());
    if (Wrap(payload, event)) Add({"BiEventBrimwell", event.SerializeAsString()});
  });
}

// --- the queue

void BIManager::Add(Event event) {
  if (events_.size() == MAX_QUEUE_SIZE) {
    DebugUtil::LogWarning("local bi queue full, removing old events");
    events_.pop_front();
  }
  events_.push_back(std::move(event));
  changed_ = true;
}
void BIManager::OnFrame(float) {
  double now = Time().realNow;
  if (now >= sessionDue_) CheckSession();
  if (changed_ && now >= backupDue_) LocalBackupImmediately();
  if (!events_.empty() && now >= sendDue_ && HasNetwork() && StorageManager::Instance().Inited()) SendBatch();
}
void BIManager::LocalBackupImmediately() {
  backupDue_ = Time().realNow + LOCAL_BACKUP_INTERVAL;
  changed_ = false;
  auto& preferences = Preferences::Get();
  if (events_.empty()) {
    if (preferences.Has(LOCAL_BI_LOG_KEY)) preferences.Delete(LOCAL_BI_LOG_KEY);
    return;
  }
  wire::CSendEvents backup;
  for (auto& event : events_) {
    auto* kept = backup.add_bi_events();
    kept->set_payload_type(event.type);
    kept->set_payload(event.payload);
  }
  preferences.SetText(LOCAL_BI_LOG_KEY, ToBase64(backup.SerializeAsString()));
}
void BIManager::Restore() {
  std::string bytes;
  wire::CSendEvents backup;
  auto& preferences = Preferences::Get();
  if (!preferences.Has(LOCAL_BI_LOG_KEY)) return;
  if (FromBase64(preferences.GetText(LOCAL_BI_LOG_KEY), bytes) && backup.ParseFromString(bytes))
    for (auto& event : backup.bi_events()) events_.push_back({event.payload_type(), event.payload()});
  changed_ = true;
}

void BIManager::SendBatch() {
  sendDue_ = Time().realNow + EVENT_SENT_INTERVAL;
  wire::BiEvent::Common common;
  Guarded("the facts of an event", [&] { FillCommon(common); });
  auto batch = std::make_shared<wire::CSendEvents>();
  for (size_t i = 0; i < BATCH_SIZE && !events_.empty(); ++i) {
    auto* event = batch->add_bi_events();
    *event->mutable_common() = common;
    event->mutable_common()->set_sequence(sequence_++);
    event->set_payload_type(std::move(events_.front().type));
    event->set_payload(std::move(events_.front().payload));
    events_.pop_front();
  }
  changed_ = true;
  Upload(batch).Detach();
}
Task<> BIManager::Upload(std::shared_ptr<Message> message) {
  auto& batch = static_cast<wire::CSendEvents&>(*message);
  for (int32_t tries = 0; tries <= SEND_MAX_RETRY; ++tries) {
    if (tries) co_await Milliseconds(1000 << tries);
    while (!HasNetwork()) co_await Milliseconds(1000 << std::max(tries, 1));
    batch.set_sent_at(uint64_t(Platform::Get().NowMs()));
    Completion<bool> arrived;
    APIManager::Instance().Send<wire::CSendEvents, wire::SSendEvents>(
        batch, {this, [arrived](auto&) { arrived.Set(true); }},
        {this, [arrived](auto, auto&, auto*) { arrived.Set(false); }});
    if (co_await arrived) co_return LocalBackupImmediately();
  }
}

// --- sessions: a session ends when the game hasn't run for half an hour, or when it has lasted six hours

void BIManager::CheckSession() {
  struct SessionState {
    uint64_t sessionStartTime = 0, lastTickTime = 0;
  } state;
  sessionDue_ = Time().realNow + SESSION_CHECK_INTERVAL;
  JsonReader in(Preferences::Get().GetText(SESSION_STATE_KEY, "{}"));
  ReadFields(&state, FieldsOf<SessionState>(), in);
  auto now = uint64_t(Platform::Get().NowMs());
  // The difference is unsigned, so a clock that was set back ends the session, too.
  if (now - state.lastTickTime > SESSION_INTERVAL || state.lastTickTime - state.sessionStartTime > MAX_SESSION_LENGTH) {
    Common::SessionEvent event;
    event.set_session_start_time(state.sessionStartTime);
    event.set_session_end_time(state.lastTickTime);
    if (state.lastTickTime) SendEvent(event);
    state.sessionStartTime = now;
  }
  state.lastTickTime = now;
  JsonWriter out;
  WriteFields(&state, FieldsOf<SessionState>(), out);
  Preferences::Get().SetText(SESSION_STATE_KEY, out.Text());
}
