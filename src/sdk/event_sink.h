#pragma once
#include <map>
#include <string>
#include <utility>
#include <variant>
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/task.h"

// An external service for our statistics. It also takes fault reports, sends messages to players' devices, and provides
// values that can be changed remotely.
class EventSink : public engine::Object {
 public:
  using Value = std::variant<int64_t, double, std::string>;
  using Values = std::vector<std::pair<std::string, Value>>;
  virtual void Log(const std::string& name, const Values& values) = 0;
  virtual void SetUser(const std::string& /*id*/) {}
  virtual void Report(const std::string& /*type*/, const std::string& /*message*/) {}  // reports a fault
  virtual engine::Task<bool> Fetch(double /*maxAgeSeconds*/) { co_return false; }
  virtual std::string RemoteValue(const std::string& /*key*/) const { return {}; }  // empty: not set
  engine::Callback<void(const std::string& token)> pushToken;
  engine::Callback<void(const std::map<std::string, std::string>& data)> message;
  std::map<std::string, std::string> startedBy;             // the message that the player tapped to start the game
  engine::Callback<void(const std::string& address)> link;  // a link in a message that leads to a place in the game
};
