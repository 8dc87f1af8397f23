#pragma once
#include <optional>
#include "sdk/consent.h"
#include "sdk/event_sink.h"
#include "sdk/social_login.h"
#include "sdk/tracker.h"

// Two test players to sign in as. "social=fail": the network can't be reached.
class TestLogin : public SocialLogin {
 public:
  engine::Task<End> Login(std::vector<Permission> permissions, bool fresh) override;
  void Logout() override { user_.reset(); }
  const std::optional<SocialUser>& User() const override { return user_; }
  engine::Task<Answer> Ask(std::string path, std::string form) override;  // the other one is a friend

 private:
  std::optional<SocialUser> user_;
};

// Tells where the player came from: "--link brimwell1://10001" is an invitation of player 10001.
class TestTracker : public Tracker {
 public:
  void Start(const std::string& appToken) override;
  void Track(const std::string& eventToken, const Values& values, const Revenue& revenue) override;
  std::string Id() const override { return "test-tracker"; }

 private:
  engine::Task<> Tell(std::string code);
};

// Only logs what it is told. "push=ADDRESS": a message comes that opens it.
class TestEvents : public EventSink {
 public:
  TestEvents();
  void Log(const std::string& name, const Values& values) override;
  std::string RemoteValue(const std::string& key) const override;  // from "KEY=VALUE"

 private:
  engine::Task<> Push(std::string address);
};

// "consent=required" wants it.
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
