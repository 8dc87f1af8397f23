#pragma once
#include "storage/profile_service.h"

class APIManager;

// Reads and writes the save's copy on the game server, for the storage.
class ProfileRequests : public ProfileService {
 public:
  explicit ProfileRequests(APIManager& api) : api_(api) {}
  void Get(uint64_t oldVersion, OnReply onReply) override;
  void Create(const StorageProfile& profile, OnReply onReply) override;
  void Update(const StorageProfile& profile, uint64_t oldVersion, OnReply onReply) override;

 private:
  template <class Req, class Resp>
  void Send(const Req& request, const OnReply& onReply);
  APIManager& api_;
  ProfileServer service_{this};
};
