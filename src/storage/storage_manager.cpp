#include "storage/storage_manager.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/device/device_helper.h"
#include "core/device/sdk_events.h"
#include "core/services/account_service.h"
#include "core/services/analytics_service.h"
#include "core/services/attribution_service.h"
#include "core/utils.h"
#include "engine/data/cipher.h"
#include "engine/data/json.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "storage/common.h"
#include "storage/profile_service.h"
#include "storage/uploaded.h"

using engine::Log;
using engine::LogFault;
using engine::Platform;
using engine::Preferences;

namespace {
// Keys of the preferences.
constexpr std::string_view kStorage = "StorageData";
constexpr std::string_view kDamagedStorage = "StorageDataDamaged";
constexpr std::string_view kLocalVersion = "StorageVersion";
constexpr std::string_view kRemoteVersionAck = "RemoteStorageVersion";
constexpr std::string_view kRemoteVersionLocal = "RemoteVersionLocal";
constexpr std::string_view kUnanswered = "UnansweredSaves";
constexpr std::string_view kDigest = "StorageDigest";
constexpr std::string_view kRunOnce = "RunOnce";

// The keys that make up one save. The save left by the previous run is kept next to the newest one, under the same keys
// followed by kEarlier.
constexpr std::string_view kOneSave[] = {kStorage,   kDigest, kLocalVersion, kRemoteVersionAck, kRemoteVersionLocal,
                                         kUnanswered};
constexpr const char* kEarlier = "Earlier";
void CopySave(const char* from, const char* to) {
  auto& preferences = Preferences::Get();
  for (auto key : kOneSave) {
    const std::string source = std::string(key) + from, goal = std::string(key) + to;
    preferences.Has(source) ? preferences.SetText(goal, preferences.GetText(source)) : preferences.Delete(goal);
  }
}

constexpr float kLongestRefreshInterval = 64;  // seconds
constexpr int kMostTries = 100;                // about a second, if another process keeps writing

bool WriteVersion(std::string_view key, uint64_t version) { return Utils::SaveToLocal(key, std::to_string(version)); }
uint64_t ReadVersion(std::string_view key) {
  uint64_t version = 0;
  engine::ParseNumber(Utils::ReadFromLocal(key), version);
  return version;
}
}  // namespace

StorageManager& StorageManager::Instance() {
  static auto* instance = new StorageManager;
  return *instance;
}
StorageManager::StorageManager() = default;
StorageManager::~StorageManager() = default;

void StorageManager::Init(std::vector<RootRecord> records) {
  if (inited_) return;
  roots_ = std::move(records);
  inited_ = true;
  ReadFromLocal();
}

engine::Object* StorageManager::FindRoot(const void* type) const {
  for (auto& root : roots_)
    if (root.type == type) return root.record.get();
  throw std::logic_error(inited_ ? "the save has no such root record" : "the save was asked for before it was read");
}

std::string StorageManager::ToJson() const {
  engine::JsonWriter out;
  WriteRoots(roots_, out);
  return std::string(out.Text());
}
bool StorageManager::FromJson(std::string json) {
  engine::JsonReader in(std::move(json));
  bool read = ReadRoots(roots_, in);
  if (!in.Error().empty()) LogFault("the save: " + in.Error());
  return read;
}
void StorageManager::Clear() {
  for (auto& root : roots_) ::Clear(root);
}

uint64_t StorageManager::LocalVersion() const { return storageChanges.localVersion; }
uint64_t StorageManager::RemoteVersionACK() const { return ack_; }
uint64_t StorageManager::RemoteVersionSYN() const { return syn_; }
void StorageManager::SetRemoteVersions(uint64_t ack, uint64_t syn, std::vector<std::string> unanswered) {
  if (ack != ack_) Log("[storage] changed remote_verion_ack to " + std::to_string(ack));
  if (syn != syn_) Log("[storage] changed remote_verion_syn to " + std::to_string(syn));
  ack_ = ack;
  syn_ = syn;
  unanswered_ = std::move(unanswered);
  Preferences::Get().InTransaction([&] {
    WriteVersion(kRemoteVersionAck, ack);
    WriteVersion(kRemoteVersionLocal, syn);
    Preferences::Get().SetText(kUnanswered, engine::Join(unanswered_, " "));
  });
  UploadsAwaited::Reach(ack);
}

bool StorageManager::SaveToLocal() {
  // Setting the time of the save must not count as a change that has to be saved.
  uint64_t version = storageChanges.localVersion;
  GetStorage<StorageCommon>().updatedAt = uint64_t(Platform::Get().NowMs());
  storageChanges.localVersion = version;

  unsaved_ = true;
  engine::JsonWriter json;
  WriteRoots(roots_, json);
  bool sealed = false;
  // Write the save and its versions together or not at all. With the versions of another save, it would be taken for
  // newer or older than the server's.
  auto& preferences = Preferences::Get();
  bool saved = preferences.InTransaction([&] {
    if (std::exchange(keepEarlier_, false)) CopySave("", kEarlier);
    sealed = Utils::SaveToLocal(kStorage, json.Text()) && WriteVersion(kLocalVersion, version) &&
             WriteVersion(kRemoteVersionAck, ack_) && WriteVersion(kRemoteVersionLocal, syn_);
    preferences.SetText(kDigest, engine::Md5(json.Text()));
  });
  // Report only the first refusal after a successful save. The player can then free some space before anything is lost.
  bool refused = !saved && !preferences.Busy(), news = refused && !refused_;
  refused_ = refused;
  if (news) EventManager::Instance().Trigger(SDKEvents::DiskFullEvent{});
  unsaved_ = !saved || !sealed;
  if (!unsaved_) lastSavedLocalVersion_ = version;
  return !unsaved_;
}

bool BookTogether(const std::function<void()>& book) {
  bool saved = false;
  const bool together = Preferences::Get().InTransaction([&] {
    book();
    saved = StorageManager::Instance().SaveToLocal();
  });
  return together && saved;
}

bool StorageManager::HasChanges() const { return unsaved_ || storageChanges.localVersion > lastSavedLocalVersion_; }
void StorageManager::SaveChanges() {
  if (!inited_ || frozen_.Any() || !HasChanges()) return;
  for (int tries = 0; tries < kMostTries && !SaveToLocal() && Preferences::Get().Busy(); ++tries) {
  }
}

// Checks the digest, because a flipped bit can leave a readable save with wrong contents, which would then replace the
// server's good one.
bool StorageManager::ReadSave() {
  auto json = Utils::ReadFromLocal(kStorage);
  auto digest = Preferences::Get().GetText(kDigest);
  return !json.empty() && (digest.empty() || digest == engine::Md5(json)) && FromJson(std::move(json));
}

void StorageManager::ReadFromLocal() {
  auto& preferences = Preferences::Get();
  bool present = preferences.Has(kStorage);
  bool read = ReadSave();
  if (present && !read) {
    LogFault("the local save is unreadable and put aside");
    preferences.SetText(kDamagedStorage, preferences.GetText(kStorage));
    if (preferences.Has(std::string(kStorage) + kEarlier)) {
      CopySave(kEarlier, "");
      read = ReadSave();
      if (read) Log("the save of the run before takes its place");
    }
  } else if (!present) {
    Log("No local storage data can read! ");
  }
  keepEarlier_ = read;
  // Drop the versions if the save couldn't be read. Otherwise an empty save would count as up to date and replace the
  // server's good one.
  uint64_t ack = read ? ReadVersion(kRemoteVersionAck) : 0;
  uint64_t syn = read ? ReadVersion(kRemoteVersionLocal) : 0;
  // With a version below the server's, nothing would ever be uploaded.
  storageChanges.localVersion = read ? std::max(ReadVersion(kLocalVersion), ack) : 0;
  lastSavedLocalVersion_ = storageChanges.localVersion;
  if (read)
    Log(engine::Format("[storage] read the save with local version {0}, remote_verion_ack {1}, remote_verion_syn {2}",
                       storageChanges.localVersion, ack, syn));
  const std::string sent = read ? preferences.GetText(kUnanswered) : "";
  auto unanswered = engine::Split(sent, ' ', false);
  SetRemoteVersions(ack, syn, {unanswered.begin(), unanswered.end()});
  versionsOf_ = GetStorage<StorageCommon>().playerId;
}

void StorageManager::Reload() {
  if (inited_) return;
  inited_ = true;
  Clear();
  ReadFromLocal();
}
void StorageManager::Release() {
  if (!inited_) return;
  SaveToLocal();
  inited_ = false;
}
bool StorageManager::RunOnce(const std::function<void()>& callback) {
  auto& preferences = Preferences::Get();
  if (preferences.Has(kRunOnce)) return false;
  callback();
  preferences.SetText(kRunOnce, "True");
  return true;
}

void StorageManager::Update(float delta) {
  if (!inited_ || frozen_.Any()) return;

  localTickTime_ += delta;
  if (storageChanges.syncForce || (localTickTime_ > localInterval_ && HasChanges())) {
    storageChanges.syncForce = false;
    localTickTime_ = 0;
    SaveToLocal();
  }

  remoteTickTime_ += delta;
  if ((remoteTickTime_ > remoteInterval_ || storageChanges.syncForceRemote) && !SyncLock() && !InConflict() &&
      storageChanges.localVersion > ack_ && Platform::Get().reach != engine::Reach::None && Account::Get().HasLogin()) {
    remoteTickTime_ = 0;
    storageChanges.syncForceRemote = false;
    UploadProfile();
  }

  refreshTick_ += delta;
  if (refreshTick_ > refreshInterval_) {
    refreshTick_ = 0;
    if (refreshInterval_ < kLongestRefreshInterval) refreshInterval_ *= 2;
    UpdateStorageCommon();
  }
}

namespace {
template <class Field>
void FillIfEmpty(Field& field, const std::string& value) {
  if (field->empty() && !value.empty()) field = value;
}
}  // namespace

void StorageManager::UpdateStorageCommon() {
  auto& common = GetStorage<StorageCommon>();
  common.platform = DeviceHelper::GetPlatform();

  auto& source = Attribution::Get();
  FillIfEmpty(common.adjustId, source.TrackerId());
  FillIfEmpty(common.inviteCode, source.InviteCode());
  FillIfEmpty(common.idfa, source.AdvertisingId());
  if (common.playerId != 0) source.SetSessionParameter("playerId", std::to_string(common.playerId));
  if (!common.firebaseInstanceId->empty()) source.SetPushToken(*common.firebaseInstanceId);
  if (auto info = source.Info()) {
    FillIfEmpty(common.marketing.tracker, info->tracker);
    FillIfEmpty(common.marketing.network, info->network);
    FillIfEmpty(common.marketing.campaign, info->campaign);
    FillIfEmpty(common.marketing.adGroup, info->adGroup);
    FillIfEmpty(common.marketing.creative, info->creative);
    FillIfEmpty(common.marketing.clickLabel, info->clickLabel);
    EventManager::Instance().Trigger(SDKEvents::StorageCommonMarketingUpdatedEvent{});
  }

  FillIfEmpty(common.deviceType, DeviceHelper::GetDeviceType());
  FillIfEmpty(common.deviceModel, DeviceHelper::GetDeviceModel());
  FillIfEmpty(common.deviceMemory, std::to_string(DeviceHelper::GetTotalMemory()));

  std::string before = common.naviveVersion, now = std::to_string(Platform::Get().versionCode);
  if (!before.empty() && before != now) {
    EventManager::Instance().Trigger(SDKEvents::NativeVersionChanged{before, now});
    BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::NativeVersionChanged, before, now);
  }
  common.naviveVersion = now;
}
