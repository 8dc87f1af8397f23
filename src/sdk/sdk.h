#pragma once
#include <map>
#include <string>
#include <string_view>
#include "core/manager.h"
#include "sdk/ad_page.h"
#include "sdk/ads/ad_network.h"
#include "sdk/apple_id.h"
#include "sdk/consent.h"
#include "sdk/event_sink.h"
#include "sdk/social_login.h"
#include "sdk/store.h"
#include "sdk/tracker.h"
#include "sdk/tuner.h"

class APTPlugin;
class AdjustPlugin;
class DeepLinkPlugin;

// The external services of this build. Any of them may be null.
class SDK : public Singleton<SDK> {
 public:
  SDK();
  static SDK& GetInstance() { return Instance(); }
  void Initialize();  // called when the game starts; a service that fails to start is left out

  engine::Own<EventSink> events;
  engine::Own<SocialLogin> social;
  engine::Own<AppleId> appleId;
  engine::Own<SocialLogin> apple;  // uses appleId
  engine::Own<Tracker> tracker;
  engine::Own<AdNetwork> ads;
  engine::Own<AdBidder> adBidder;
  engine::Own<AdPage> adPage;
  engine::Own<Store> store;
  engine::Own<Consent> consent;
  engine::Own<Review> review;
  engine::Own<Tuner> tuner;
  engine::Own<AdjustPlugin> adjustPlugin;

  // How the test services should behave, from "./play --services ads=fail". Tests set this, too.
  std::map<std::string, std::string, std::less<>> words;
  std::string_view Word(std::string_view service) const {
    auto word = words.find(service);
    return word == words.end() ? std::string_view() : word->second;
  }

 private:
  engine::Own<DeepLinkPlugin> links_;
  engine::Own<APTPlugin> tuning_;
};

void AddServices(SDK& sdk);  // each platform has its own, such as sdk/desktop/services.cpp
