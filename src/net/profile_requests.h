#pragma once
#include "storage/profile_service.h"

// The save's copy on the game server, as the store asks for it. While one lives, the store reaches the server.
class ProfileRequests : public ProfileService {
 public:
  void Get(uint64_t oldVersion, OnReply onReply) override;
  void Create(const StorageProfile& profile, OnReply onReply) override;
  void Update(const StorageProfile& profile, uint64_t oldVersion, OnReply onReply) override;

 private:
  ProfileServer server_{this};
};
