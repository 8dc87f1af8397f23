#include "sdk/desktop/test_services.h"

#include "core/debug_util.h"
#include "engine/platform/platform.h"
#include "sdk/desktop/cover.h"
#include "sdk/sdk.h"

using namespace engine;

Task<SocialLogin::End> TestLogin::Login(std::vector<Permission> /*permissions*/, bool fresh) {
  if (user_ && !fresh) co_return End::Done;
  if (SDK::GetInstance().Word("social") == "fail") co_return End::Failed;
  constexpr const char* kNames[] = {"Penelope", "Tim"};
  auto end = co_await ShowCover(
      {.title = "Test sign-in", .text = "Who are you?", .buttons = {kNames[0], kNames[1], "Cancel"}, .icon = "avatar"});
  if (end.button < 0 || end.button > 1) co_return End::Cancelled;
  std::string name = kNames[end.button];
  user_ = SocialUser{"test-" + name, "token-of-" + name, name, name + "@toybox.example"};
  co_return End::Done;
}

Task<SocialLogin::Answer> TestLogin::Ask(std::string path, std::string form) {
  if (!user_ || SDK::GetInstance().Word("social") == "fail") co_return Answer{};
  if (!form.empty()) co_return Answer{true, R"({"id":"1"})"};
  const bool plays = path.starts_with("me/friends");
  co_return Answer{true, Format(R"({{"data":[{{"id":"{0}","name":"{1}"}}]}})", plays ? 1001 : 1002,
                                plays ? (user_->name == "Tim" ? "Penelope" : "Tim") : "Jo")};
}

void TestTracker::Start(const std::string&) {
  constexpr std::string_view kInvitation = "brimwell1://";
  auto& link = Platform::Get().launch_link;
  if (link.starts_with(kInvitation)) Tell(link.substr(kInvitation.size())).Forget();
}
Task<> TestTracker::Tell(std::string code) {
  co_await Milliseconds(1000);
  changed({.tracker = "test", .network = "Invite", .clickLabel = code});
}
void TestTracker::Track(const std::string& eventToken, const Values& values, const Revenue& revenue) {
  DebugUtil::Log("tracked: {0}, {1} values, {2} {3}", eventToken, values.size(), revenue.amount, revenue.currency);
}

TestEvents::TestEvents() {
  if (auto address = SDK::GetInstance().Word("push"); !address.empty()) Push(std::string(address)).Forget();
}
Task<> TestEvents::Push(std::string address) {
  co_await Milliseconds(5000);
  message({{"MarketingURL", address}});
}
void TestEvents::Log(const std::string& name, const Values& values) {
  DebugUtil::Log("told the makers: {0}, {1} values", name, values.size());
}
std::string TestEvents::RemoteValue(const std::string& key) const { return std::string(SDK::GetInstance().Word(key)); }

Task<Consent::Status> TestConsent::Ask() {
  co_await NextFrame();
  co_return SDK::GetInstance().Word("consent") == "required" ? Status::Required : Status::NotRequired;
}
Task<Consent::Status> TestConsent::ShowForm() {
  co_await ShowCover({.title = "Test consent",
                      .text = "What the law would ask you here.",
                      .buttons = {"I agree", "Only what is needed"},
                      .icon = "shield"});
  co_return Status::Obtained;
}
Task<> TestReview::Open() {
  co_await ShowCover({.title = "Test review",
                      .text = "The store would ask for your stars now.",
                      .buttons = {"Close"},
                      .icon = "star"});
}
