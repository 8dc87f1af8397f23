#pragma once
#include <deque>

#include "core/rijndael_manager.h"
#include "core/services/account_service.h"
#include "core/services/attribution_service.h"
#include "engine/platform/platform.h"
#include "storage/profile_service.h"
#include "storage/storage_manager.h"

// One run of the game as far as the store can see it. Requests wait until the test answers them, and what the store
// tells others is noted.
class TestWorld : public engine::Object, ProfileService, AccountService, AttributionService {
 public:
  TestWorld() {
    RijndaelManager::Instance().RijndaelKey = "a key of 32 letters for the test";
    RijndaelManager::Instance().RijndaelIV = "sixteen letters.";
    storageChanges = {};
    store.ProfileConflict.Add(
        {this, [this](const StorageProfile& p) { Tell("conflict " + std::to_string(p.version)); }});
    store.ProfileReplaced.Add({this, [this](bool clear) { Tell(clear ? "replaced, no player" : "replaced"); }});
    store.ProfileResolved.Add({this, [this](bool server) { Tell(server ? "the server's" : "the device's"); }});
    store.ProfileFetched.Add({this, [this] { Tell("fetched"); }});
    store.ProfileCreated.Add({this, [this] { Tell("created"); }});
    store.NativeVersionChanged.Add(
        {this, [this](const std::string& a, const std::string& b) { Tell(a + " to " + b); }});
    store.Init(NewRoots());
  }

  void Tell(std::string what) { told.push_back(std::move(what)); }
  std::vector<std::string> Told() { return std::exchange(told, {}); }
  void OnAnswer(bool answer) { Tell(answer ? "yes" : "no"); }
  StorageManager::Answer Asker() { return {this, &TestWorld::OnAnswer}; }

  struct Request {
    StorageProfile profile;
    uint64_t oldVersion;
    OnReply reply;
  };
  void Reply(const ProfileReply& reply) {
    auto request = std::move(requests.front());
    requests.pop_front();
    request.reply(reply);
  }
  void Reply(uint64_t version) { Reply({.profile = StorageProfile{.version = version}}); }

  StorageManager store;
  bool login = true;
  std::optional<AttributionInfo> attribution;
  int attributionAsked = 0;
  std::deque<Request> requests;
  std::vector<std::string> told;

 private:
  void Get(uint64_t oldVersion, OnReply reply) override { requests.push_back({{}, oldVersion, reply}); }
  void Create(const StorageProfile& profile, OnReply reply) override { requests.push_back({profile, 0, reply}); }
  void Update(const StorageProfile& profile, uint64_t oldVersion, OnReply reply) override {
    requests.push_back({profile, oldVersion, reply});
  }
  LoginStatus Status() const override { return login ? LoginStatus::Login : LoginStatus::Logout; }
  std::optional<AttributionInfo> Info() const override { return attribution; }
  std::string TrackerId() const override {
    ++const_cast<int&>(attributionAsked);
    return "id " + std::to_string(attributionAsked);
  }

  Service<ProfileService> profiles_{this};
  Service<AccountService> account_{this};
  Service<AttributionService> attributions_{this};
};
