#include "sdk/desktop/test_ads.h"
#include "sdk/desktop/test_social.h"
#include "sdk/sdk.h"

void AddServices(SDK& sdk) {
  sdk.ads = engine::New<TestAds>();
  sdk.facebook = engine::New<TestSocial>("facebook");
  sdk.apple = engine::New<TestSocial>("apple");
}
