#pragma once
#include <map>
#include <string>
#include <string_view>
#include "core/manager.h"
#include "sdk/ads/ad_network.h"
#include "sdk/store.h"

// The services of others that this build has. Each may be missing.
class SDK : public Singleton<SDK> {
 public:
  static SDK& GetInstance() { return Instance(); }
  void Initialize();  // with the game; one that fails to start is only missing

  engine::Own<Store> store;
  engine::Own<AdNetwork> ads;

  // How stand-ins behave, from "./play --services ads=fail". Tests set them, too.
  std::map<std::string, std::string, std::less<>> words;
  std::string_view Word(std::string_view service) const {
    auto word = words.find(service);
    return word == words.end() ? std::string_view() : word->second;
  }
};

void AddServices(SDK& sdk);  // of this platform: sdk/desktop/services.cpp
