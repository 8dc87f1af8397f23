#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include "core/services/service.h"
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

  int32_t error = 0;  // 0: success
  std::string errorName, errorMessage;
  std::optional<StorageProfile> profile;  // also set with kVersionConflict
};

// Requests that exchange the save with the server. Each is answered exactly once, on the main thread.
class ProfileService {
 public:
  using OnReply = engine::Callback<void(const ProfileReply&)>;
  virtual ~ProfileService() = default;
  virtual void Get(uint64_t /*oldVersion*/, OnReply onReply) { onReply(NoServer()); }
  virtual void Create(const StorageProfile&, OnReply onReply) { onReply(NoServer()); }
  virtual void Update(const StorageProfile&, uint64_t /*oldVersion*/, OnReply onReply) { onReply(NoServer()); }

 private:
  static ProfileReply NoServer() { return {.error = -1, .errorName = "NoServer"}; }
};
using ProfileServer = Service<ProfileService>;
