#include "sdk/desktop/test_ads.h"
#include "sdk/sdk.h"

void AddServices(SDK& sdk) { sdk.ads = engine::New<TestAds>(); }
