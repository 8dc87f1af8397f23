#include "sdk/desktop/test_ads.h"
#include "sdk/desktop/test_store.h"
#include "sdk/sdk.h"

void AddServices(SDK& sdk) {
  sdk.store = engine::New<TestStore>();
  sdk.ads = engine::New<TestAds>();
}
