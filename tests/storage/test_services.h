/*
 * Fakes the services that the store depends on, so that a test controls both time and answers.
 * Calls that would go to a server become records in requests, and Answer later runs the reply of
 * the oldest one. The store's reports are turned into short texts, which Told hands over in the
 * order they came. Questions such as HasNetwork or CurrentTimeMillis are answered straight from
 * public fields, which a test can change between two calls.
 */
#pragma once
#include <deque>

#include "engine/data/cipher.h"
#include "storage/storage_services.h"

// The rest of the game as the store sees it. Requests wait until the test answers them; what the store tells is noted.
class TestServices : public StorageServices {
 public:
  struct Request {
    std::string name;
    StorageProfile profile;
    uint64_t oldVersion;
    OnReply reply;
  };

  // Must keep the same key, vector and mode as Unseal, or a sealed text can't be read back.
  bool Seal(std::string_view text, std::string& sealed) override {
    return engine::Encipher(text, kKey, kVector, engine::CipherMode::Cbc, sealed);
  }
  bool Unseal(std::string_view sealed, std::string& text) override {
    return engine::Decipher(sealed, kKey, kVector, engine::CipherMode::Cbc, text);
  }
  bool HasNetwork() override { return network; }
  bool HasLogin() override { return login; }
  void GetProfile(uint64_t oldVersion, OnReply reply) override { requests.push_back({"get", {}, oldVersion, reply}); }
  void CreateProfile(const StorageProfile& profile, OnReply reply) override {
    // A create replaces no earlier version, so 0 is noted as the old one.
    requests.push_back({"create", profile, 0, reply});
  }
  void UpdateProfile(const StorageProfile& profile, uint64_t oldVersion, OnReply reply) override {
    requests.push_back({"update", profile, oldVersion, reply});
  }
  uint64_t CurrentTimeMillis() override { return now; }
  int32_t VersionCode() override { return versionCode; }
  int64_t TotalMemory() override { return 4096; }
  AttributionSource* GetAttribution() override { return attribution; }

  void OnProfileConflict(const StorageProfile& server) override { Tell("conflict " + std::to_string(server.version)); }
  void OnProfileReplaced(bool clear) override { Tell(clear ? "replaced, no player" : "replaced"); }
  void OnProfileResolved(bool server) override { Tell(server ? "resolved for the server" : "resolved for the device"); }
  void OnProfileFetched() override { Tell("fetched"); }
  void OnProfileCreated() override { Tell("created"); }
  void OnNativeVersionChanged(const std::string& before, const std::string& after) override {
    Tell("version " + before + " to " + after);
  }

  // The request is moved out and removed before its reply runs, so a reply that makes the store
  // send another request finds the answered one already gone. The queue must not be empty, because
  // front() has no meaning then.
  void Answer(ProfileReply reply) {
    auto request = std::move(requests.front());
    requests.pop_front();
    request.reply(reply);
  }
  // Answer(5) replies with a profile whose version is 5 and whose other fields have their
  // defaults.
  void Answer(uint64_t version) { Answer({.profile = StorageProfile{.version = version}}); }
  void Tell(std::string what) { told.push_back(std::move(what)); }
  // Leaves the list empty, so each call returns just what was told since the one before.
  std::vector<std::string> Told() { return std::exchange(told, {}); }

  bool network = true, login = true;
  uint64_t now = 1000;
  int32_t versionCode = 7;
  AttributionSource* attribution = nullptr;
  std::deque<Request> requests;
  std::vector<std::string> told;

 private:
  static constexpr std::string_view kKey = "a key of 32 letters for the test";
  static constexpr std::string_view kVector = "sixteen letters.";
};
