/*
 * Runs a real StorageManager while this class itself plays the profile, account and attribution
 * services. The constructor sets the cipher's key, subscribes to the store's events and only then
 * starts the store on new roots. Profile calls go into requests, and Reply answers the one at the
 * front. Events and yes-or-no answers are turned into texts that collect in told until Told takes
 * them, so a test can compare whole sequences.
 */
#pragma once
#include <deque>

#include "core/device/sdk_events.h"
#include "core/services/account_service.h"
#include "core/services/attribution_service.h"
#include "core/text/rijndael_manager.h"
#include "engine/platform/platform.h"
#include "storage/profile_service.h"
#include "storage/storage_manager.h"

// One run of the game, as far as the store can see it. Requests wait until the test answers them. Records what the
// store reports to others.
class TestWorld : public engine::Object, ProfileService, AccountService, AttributionService {
 public:
  TestWorld() {
    RijndaelManager::Instance().RijndaelKey = "a key of 32 letters for the test";
    RijndaelManager::Instance().RijndaelIV = "sixteen letters.";
    // Not a field of this class, so what an earlier run left in it is cleared before the store
    // starts.
    storageChanges = {};
    using namespace SDKEvents;
    Hear<ProfileConflictEvent>([](auto& e) { return "conflict " + std::to_string(e.ServerProfile.version); });
    Hear<ProfileReplacedEvent>([](auto& e) { return e.clear ? "replaced, no player" : "replaced"; });
    Hear<ProfileResolvedEvent>([](auto& e) { return e.server ? "the server's" : "the device's"; });
    Hear<ProfileFetchedEvent>([](auto&) { return "fetched"; });
    Hear<ProfileCreatedEvent>([](auto&) { return "created"; });
    Hear<DiskFullEvent>([](auto&) { return "the disk is full"; });
    Hear<NativeVersionChanged>([](auto& e) { return e.OldVersion + " to " + e.NewVersion; });
    // Comes last, so that events raised while the store starts are noted too. By now all members
    // are constructed, including the Service members declared after the store.
    store.Init(NewRoots());
  }

  // E is named by the caller and F is deduced. The describer is copied into the subscription, and
  // its result becomes a std::string in Tell, so it may return a literal or a string.
  template <class E, class F>
  void Hear(F describe) {
    EventManager::Instance().Of<E>().Subscribe({this, [this, describe](const E& event) { Tell(describe(event)); }});
  }
  void Tell(std::string what) { told.push_back(std::move(what)); }
  std::vector<std::string> Told() { return std::exchange(told, {}); }
  void OnAnswer(bool answer) { Tell(answer ? "yes" : "no"); }
  StorageManager::Answer Asker() { return {this, &TestWorld::OnAnswer}; }

  struct Request {
    StorageProfile profile;
    uint64_t oldVersion;
    OnReply reply;
    // Tells a create apart from the other two calls, which leave it false.
    bool creates = false;
  };
  // Takes the request off the queue before running its reply, since the reply may lead to further
  // requests. Needs at least one waiting request.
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
  void Create(const StorageProfile& profile, OnReply reply) override { requests.push_back({profile, 0, reply, true}); }
  void Update(const StorageProfile& profile, uint64_t oldVersion, OnReply reply) override {
    requests.push_back({profile, oldVersion, reply});
  }
  LoginStatus Status() const override { return login ? LoginStatus::Login : LoginStatus::Logout; }
  std::optional<AttributionInfo> Info() const override { return attribution; }
  std::string TrackerId() const override {
    // The interface makes this method const, yet the calls have to be counted. The count rises
    // before the text is built, so the first call gives "id 1" and the second "id 2".
    ++const_cast<int&>(attributionAsked);
    return "id " + std::to_string(attributionAsked);
  }

  Service<ProfileService> profiles_{this};
  Service<AccountService> account_{this};
  Service<AttributionService> attributions_{this};
};
