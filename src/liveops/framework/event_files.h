#pragma once
#include <set>
#include <string>
#include <vector>
#include "engine/object/callback.h"

// Pictures and screens that an event brings along. A bundle is here when it lies in its place together with an empty
// marker file, whose name tells its version.
class EventFiles : public engine::Object {
 public:
  engine::Callback<void()> came;  // one that was missing
  static bool AreHere(const std::vector<std::string>& bundles);
  void Fetch(const std::string& eventId, const std::vector<std::string>& bundles);  // what is missing

 private:
  std::set<std::string> underway_;
};
