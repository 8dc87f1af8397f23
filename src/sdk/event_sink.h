#pragma once
#include <map>
#include <string>
#include <utility>
#include <variant>
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/task.h"

// The makers' statistics at another service, with its faults, messages and values that can be changed from there.
class EventSink : public engine::Object {
 public:
  using Value = std::variant<int64_t, double, std::string>;
  using Values = std::vector<std::pair<std::string, Value>>;
  virtual void Log(const std::string& name, const Values& values) = 0;
  virtual void SetUser(const std::string& /*id*/) {}
  virtual void Report(const std::string& /*type*/, const std::string& /*message*/) {}  // a fault
  virtual engine::Task<bool> Fetch(double /*maxAgeSeconds*/) { co_return false; }
  virtual std::string RemoteValue(const std::string& /*key*/) const { return {}; }  // empty: there is none
  engine::Callback<void(const std::string& token)> pushToken;
  engine::Callback<void(const std::map<std::string, std::string>& data)> message;
  std::map<std::string, std::string> startedBy;             // the message that the player touched to start the game
  engine::Callback<void(const std::string& address)> link;  // from a message, to somewhere in the game
};
