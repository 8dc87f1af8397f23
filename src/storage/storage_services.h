#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/object/callback.h"

// The whole save as the server keeps it.
struct StorageProfile {
  std::string json;
  uint64_t version = 0;
  bool force = false;  // replaces the device's save without asking
};

struct ProfileReply {
  static constexpr int32_t kNotExists = 49;
  static constexpr int32_t kVersionConflict = 50;

  int32_t error = 0;  // 0: fine
  std::string errorName, errorMessage;
  std::optional<StorageProfile> profile;  // also with kVersionConflict
};

// Where the install came from, as far as it is known.
struct Attribution {
  std::string trackerName, network, campaign, adGroup, creative, clickLabel;
};
class AttributionSource {
 public:
  virtual ~AttributionSource() = default;
  virtual std::string TrackerId() = 0;
  virtual std::string InviteCode() = 0;
  virtual std::string Idfa() = 0;
  virtual std::optional<Attribution> Get() = 0;
  virtual void SetSessionParameter(const std::string& key, const std::string& value) = 0;
  virtual void SetPushToken(const std::string& token) = 0;
};

// Numbers of the analytics events that the store sends.
enum class StorageEvent : int32_t {
  NativeVersionChanged = 22,
  ProfileConflict,
  ProfileConflictResolved,
  ProfileCreateStart,
  ProfileCreateSuccess,
  ProfileCreateFailure,
  ProfileGetStart,
  ProfileGetSucess,
  ProfileGetFailure,
  ProfileReplaced
};

// What the store asks of the rest of the game and tells it. Those below stay neutral as long as nobody stands behind
// them: the game then runs on the device's save alone.
class StorageServices : public engine::Object {
 public:
  // The cipher of all that is kept on the device.
  virtual bool Seal(std::string_view text, std::string& sealed) = 0;
  virtual bool Unseal(std::string_view sealed, std::string& text) = 0;

  virtual bool HasNetwork() { return false; }
  virtual bool HasLogin() { return false; }
  // Each request is answered exactly once, on the main thread, and never from inside the call.
  using OnReply = engine::Callback<void(const ProfileReply&)>;
  virtual void GetProfile(uint64_t /*oldVersion*/, OnReply) {}
  virtual void CreateProfile(const StorageProfile&, OnReply) {}
  virtual void UpdateProfile(const StorageProfile&, uint64_t /*oldVersion*/, OnReply) {}

  virtual uint64_t CurrentTimeMillis() = 0;  // the device's clock
  virtual int32_t VersionCode() { return 0; }
  virtual std::string DeviceType() { return ""; }
  virtual std::string DeviceModel() { return ""; }
  virtual int64_t TotalMemory() { return 0; }  // MB
  virtual AttributionSource* GetAttribution() { return nullptr; }

  virtual void SendCommonGameEvent(StorageEvent, std::vector<std::string> /*arguments*/) {}

  virtual void OnProfileConflict(const StorageProfile& /*serverProfile*/) {}  // the player has to choose
  virtual void OnProfileReplaced(bool /*clear*/) {}   // by the server's; clear: that one has no player
  virtual void OnProfileResolved(bool /*server*/) {}  // whose progress was taken
  virtual void OnProfileFetched() {}
  virtual void OnProfileCreated() {}
  virtual void OnNativeVersionChanged(const std::string& /*oldVersion*/, const std::string& /*newVersion*/) {}
  virtual void OnMarketingUpdated() {}
};
