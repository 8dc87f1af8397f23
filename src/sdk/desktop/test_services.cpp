#include "sdk/desktop/test_services.h"

#include "core/debug_util.h"
#include "core/text/enum_name.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "sdk/desktop/cover.h"
#include "sdk/sdk.h"

using namespace engine;

namespace {
constexpr const char* kNames[] = {"Penelope", "Tim"};
Task<std::string> WhoAreYou(std::string title) {  // empty: cancelled
  auto end = co_await ShowCover({.title = std::move(title),
                                 .text = "Who are you?",
                                 .buttons = {kNames[0], kNames[1], "Cancel"},
                                 .icon = "avatar"});
  co_return end.button == 0 || end.button == 1 ? kNames[end.button] : "";
}
}  // namespace

Task<SocialLogin::End> TestLogin::Login(std::vector<Permission> /*permissions*/, bool fresh) {
  if (user_ && !fresh) co_return End::Done;
  if (SDK::GetInstance().Word("social") == "fail") co_return End::Failed;
  const std::string name = co_await WhoAreYou("Test sign-in");
  if (name.empty()) co_return End::Cancelled;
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

Task<bool> TestLogin::Invite(std::string message) {
  auto end = co_await ShowCover(
      {.title = "Test invitation", .text = std::move(message), .buttons = {"Send", "Cancel"}, .icon = "avatar"});
  co_return end.button == 0;
}
Task<bool> TestLogin::Share(Page page) {
  auto end = co_await ShowCover({.title = page.title, .text = page.text, .buttons = {"Share", "Cancel"}});
  co_return end.button == 0;
}
void TestLogin::LogEvent(const std::string& name, double, const EventSink::Values& values) {
  DebugUtil::Log("event sent to the social network: {0}, {1} values", name, values.size());
}
void TestLogin::LogPurchase(double price, const std::string& currency, const std::string& product,
                            const std::string& transaction) {
  DebugUtil::Log("purchase sent to the social network: {0} for {1} {2}, {3}", product, price, currency, transaction);
}

Task<AppleId::Credential> TestAppleId::SignIn() {
  const std::string name = co_await WhoAreYou("Test Apple ID");
  if (name.empty()) co_return Credential{.end = SocialLogin::End::Cancelled};
  co_return Credential{.end = SocialLogin::End::Done,
                       .id = "apple-" + name,
                       .name = name,
                       .identityToken = "apple-token-of-" + name,
                       .authorizationCode = "code"};
}
Task<AppleId::State> TestAppleId::StateOf(std::string) { co_return State::Authorized; }

void TestTracker::Start(const std::string&) {
  constexpr std::string_view kInvitation = "brimwell1://";
  auto& link = Platform::Get().launchLink;
  if (link.starts_with(kInvitation)) ReportInvitation(link.substr(kInvitation.size())).Detach();
}
Task<> TestTracker::ReportInvitation(std::string code) {
  co_await Milliseconds(1000);
  changed({.tracker = "test", .network = "Invite", .clickLabel = code});
}
void TestTracker::Track(const std::string& eventToken, const Values& values, const Values&, const Revenue& revenue) {
  DebugUtil::Log("tracked: {0}, {1} values, {2} {3}", eventToken, values.size(), revenue.amount, revenue.currency);
}

TestEvents::TestEvents() {
  if (auto address = SDK::GetInstance().Word("push"); !address.empty()) Push(std::string(address)).Detach();
  if (auto address = SDK::GetInstance().Word("pushed"); !address.empty())
    startedBy = {{"MarketingURL", std::string(address)}};
}
Task<> TestEvents::Push(std::string address) {
  co_await Milliseconds(5000);
  message({{"MarketingURL", address}});
}
void TestEvents::Log(const std::string& name, const Values& values) {
  DebugUtil::Log("event sent to analytics: {0}, {1} values", name, values.size());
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

uint64_t TestTuner::Begin(TuningState state, TuningWorld) {
  running_[++last_] = {state, Time().realNow};
  return last_;
}
void TestTuner::End(uint64_t recording) {
  auto known = running_.find(recording);
  if (known == running_.end()) return;
  DebugUtil::Log("{0} took {1} ms to load", EnumName(known->second.state),
                 int32_t((Time().realNow - known->second.since) * 1000));
  running_.erase(known);
}
