#pragma once
#include <string>

#include "sdk/desktop/test_services.h"
#include "sdk/sdk.h"

// A social network that records what it is told about advertisements: "2seen 2clicked ".
struct HearsOfAds : TestLogin {
  static engine::Ref<HearsOfAds> Begin() {
    auto made = engine::New<HearsOfAds>();
    engine::Ref<HearsOfAds> social = made;
    SDK::GetInstance().social = std::move(made);
    return social;
  }
  void LogAd(AD_Type kind, AD_Event_Type event) override {
    ads += std::to_string(int(kind)) + (event == AD_Event_Type::Click ? "clicked " : "seen ");
  }
  std::string ads;
};
