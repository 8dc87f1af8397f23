#pragma once
#include <set>
#include <string>
#include <vector>
#include "engine/object/callback.h"

// Downloads the bundles with an event's own pictures and screens. A bundle is complete if an empty marker file lies
// beside it. The name of the marker contains the bundle's tag (see BundleName).
class EventFiles : public engine::Object {
 public:
  engine::Callback<void()> came;  // called when a missing bundle has arrived
  static bool AreHere(const std::vector<std::string>& bundles);
  void Fetch(const std::string& eventId, const std::vector<std::string>& bundles);  // those that are missing

 private:
  std::set<std::string> underway_;
};
