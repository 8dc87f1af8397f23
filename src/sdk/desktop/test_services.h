#pragma once
#include <map>
#include <optional>
#include "sdk/apple_id.h"
#include "sdk/consent.h"
#include "sdk/event_sink.h"
#include "sdk/social_login.h"
#include "sdk/tracker.h"
#include "sdk/tuner.h"

// Lets testers sign in as one of two players. "social=fail": the network can't be reached.
class TestLogin : public SocialLogin {
 public:
  engine::Task<End> Login(std::vector<Permission> permissions, bool fresh) override;
  void Logout() override { user_.reset(); }
  const std::optional<SocialUser>& User() const override { return user_; }
  engine::Task<Answer> Ask(std::string path, std::string form) override;  // the other test player is a friend
  engine::Task<bool> Invite(std::string message) override;
  engine::Task<bool> Share(Page page) override;
  void LogEvent(const std::string& name, double value, const EventSink::Values& values) override;
  void LogPurchase(double price, const std::string& currency, const std::string& product,
                   const std::string& transaction) override;

 private:
  std::optional<SocialUser> user_;
};

// The same two players for Apple's sign-in, which "apple=on" makes available on this device.
class TestAppleId : public AppleId {
 public:
  engine::Task<Credential> SignIn() override;
  engine::Task<State> StateOf(std::string id) override;
};

// Reports how the player found the game. "--link brimwell1://10001" simulates an invitation by player 10001.
class TestTracker : public Tracker {
 public:
  void Start(const std::string& appToken) override;
  void Track(const std::string& eventToken, const Values& values, const Values& own, const Revenue& revenue) override;
  std::string Id() const override { return "test-tracker"; }

 private:
  engine::Task<> ReportInvitation(std::string code);
};

// Only logs the events. "push=ADDRESS" simulates a message that opens this address, "pushed=ADDRESS" one that has
// started the game.
class TestEvents : public EventSink {
 public:
  TestEvents();
  void Log(const std::string& name, const Values& values) override;
  engine::Task<bool> Fetch(double /*maxAgeSeconds*/) override { co_return true; }
  std::string RemoteValue(const std::string& key) const override;  // set with "KEY=VALUE"

 private:
  engine::Task<> Push(std::string address);
};

// "consent=required": the player's consent is required.
class TestConsent : public Consent {
 public:
  engine::Task<Status> Ask() override;
  engine::Task<Status> ShowForm() override;
};
class TestReview : public Review {
 public:
  engine::Task<bool> Prepare() override { co_return true; }
  engine::Task<> Open() override;
};

// Logs how long the game's modes take to load.
class TestTuner : public Tuner {
 public:
  void Start() override {}
  uint64_t Begin(TuningState state, TuningWorld world) override;
  void End(uint64_t recording) override;

 private:
  struct Recording {
    TuningState state;
    double since;
  };
  std::map<uint64_t, Recording> running_;
  uint64_t last_ = 0;
};
