#include "sdk/desktop/test_ads.h"
#include "sdk/desktop/test_notices.h"
#include "sdk/desktop/test_services.h"
#include "sdk/desktop/test_store.h"
#include "sdk/sdk.h"

using engine::New;

void AddServices(SDK& sdk) {
  sdk.events = New<TestEvents>();
  sdk.social = New<TestLogin>();
  if (sdk.Word("apple") == "on") sdk.appleId = New<TestAppleId>();
  sdk.tracker = New<TestTracker>();
  sdk.ads = New<TestAds>();
  sdk.adPage = New<TestAdPage>();
  sdk.store = New<TestStore>();
  sdk.consent = New<TestConsent>();
  sdk.review = New<TestReview>();
  sdk.tuner = New<TestTuner>();
  TestNotices::Instance();
}
