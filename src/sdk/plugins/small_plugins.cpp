#include "sdk/plugins/small_plugins.h"

#include "core/debug_util.h"
#include "core/device/sdk_events.h"
#include "core/services/analytics_service.h"
#include "core/subjects.h"
#include "core/utils.h"
#include "engine/data/preferences.h"
#include "engine/platform/platform.h"
#include "sdk/sdk.h"

using namespace engine;

DeepLinkPlugin::DeepLinkPlugin() {
  Platform::Get().LinkOpened.Add({this, &DeepLinkPlugin::OnLink});
  if (!Platform::Get().launchLink.empty()) TellFirst().Detach();
}
// Waits a frame, because the listeners start after the services.
Task<> DeepLinkPlugin::TellFirst() {
  co_await NextFrame();
  OnLink(Platform::Get().launchLink);
}
// Don't log the link, because it may contain codes and players' data.
void DeepLinkPlugin::OnLink(std::string address) {
  size_t at = address.find('?');
  std::string raw = at == address.npos ? "" : address.substr(at + 1);
  if (raw.empty()) return;
  auto query = Utils::ParseQueryString(raw);
  auto value = [&](const char* name) { return Utils::GetQueryValue(query, name); };
  EventManager::Instance().Trigger(SDKEvents::DeepLinkEvent{value("route"), value("title"), value("content"), query});
  Preferences::Get().SetText("DeepLinkRawQueryString", raw);
  BiUtil::SendCommonGameEvent(BiUtil::CommonGameEventType::DeepLink, address, raw);
}

Task<> UmpManager::Init(Ref<Consent> consent) {
  if (!consent) co_return;
  auto status = co_await consent->Ask();
  while (status == Consent::Status::Required) status = co_await consent->ShowForm();
  Obtained = status == Consent::Status::Obtained;
}

Task<> GooglePlayReviewManager::Prepare() {
  auto& review = SDK::GetInstance().review;
  if (review) prepared_ = co_await review->Prepare();
}
Task<> GooglePlayReviewManager::OpenReview() {
  if (!std::exchange(prepared_, false)) co_return DebugUtil::LogError("the rating dialog isn't prepared");
  co_await SDK::GetInstance().review->Open();
}

APTPlugin::APTPlugin(Ref<Tuner> tuner) : tuner_(std::move(tuner)) {
  if (tuner_) tuner_->Start();
}
uint64_t APTPlugin::BeginLoading(int32_t state, int32_t world) {
  return tuner_ ? tuner_->Begin(TuningState(state), TuningWorld(world)) : 0;
}
void APTPlugin::EndLoading(uint64_t recording) {
  if (tuner_ && recording) tuner_->End(recording);
}
