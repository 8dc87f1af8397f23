#pragma once
#include <string>

#include "sdk/desktop/test_services.h"
#include "sdk/sdk.h"

// A social network that records what it is told about advertisements: "AdImpression Rewarded AdClick Rewarded ".
struct HearsOfAds : TestLogin {
  static engine::Ref<HearsOfAds> Begin() {
    auto made = engine::New<HearsOfAds>();
    engine::Ref<HearsOfAds> social = made;
    SDK::GetInstance().social = std::move(made);
    return social;
  }
  void LogEvent(const std::string& name, double, const EventSink::Values& values) override {
    for (auto& [key, value] : values)
      if (key == "ad_type") ads += name + " " + std::get<std::string>(value) + " ";
  }
  std::string ads;
};
