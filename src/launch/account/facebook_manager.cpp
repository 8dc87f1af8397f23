#include "launch/account/facebook_manager.h"

#include <algorithm>

#include "analytics/bi_manager.h"
#include "core/device/sdk_events.h"
#include "core/services/analytics_service.h"
#include "core/subjects.h"
#include "engine/data/document.h"
#include "engine/data/text.h"
#include "launch/account/account_manager.h"
#include "sdk/sdk.h"

using namespace engine;
using Common = BiUtil::CommonGameEventType;

namespace {

// The network's error codes for a changed password.
constexpr int64_t kTokenCode = 190, kPasswordCode = 460;

void AskToSignIn() {
  EventManager::Instance().Trigger(SDKEvents::ReauthFacebookAccessTokenComfirmEvent{});
  BiUtil::SendCommonGameEvent(Common::ReauthFacebookAccessTokenComfirm);
}
FacebookFriendInfoModel ReadFriend(const Document& row) {
  auto& picture = row["picture"]["data"];
  return {.Id = row["id"].Text(),
          .Name = row["name"].Text(),
          .AvatarUrl = picture["url"].Text(),
          .AvatarHeight = int32_t(picture["height"].Integer()),
          .AvatarWidth = int32_t(picture["width"].Integer()),
          .Is_sihouette = picture["is_silhouette"].Bool()};
}

}  // namespace

bool FacebookManager::MayRead() const {
  auto* social = SDK::Instance().social.get();
  if (!social || !AccountManager::Instance().IsBound(Provider::Facebook)) return false;
  auto& user = social->User();
  if (!user || user->token.empty()) return AskToSignIn(), false;
  if (!user->readingEnded) return true;
  EventManager::Instance().Trigger(SDKEvents::ReauthFacebookDataAccessPopEvent{});
  BiUtil::SendCommonGameEvent(Common::ReauthFacebookDataAccessPop);
  return false;
}
Task<FacebookManager::Friends> FacebookManager::Ask(std::string path) {
  Friends friends;
  if (!MayRead()) co_return friends;
  const auto answer = co_await SDK::Instance().social->Ask(std::move(path));
  Document read;
  if (!answer.good || !Document::Parse(answer.json, read)) {
    CheckGraphAPIError(answer.json);
    co_return friends;
  }
  for (auto& row : read["data"].Items()) friends.push_back(ReadFriend(row));
  co_return friends;
}
Task<FacebookManager::Friends> FacebookManager::GetFBFriendInGame() { return Ask("me/friends?fields=id,name,picture"); }
Task<FacebookManager::Friends> FacebookManager::GetFBFriendInvitable() {
  return Ask("me/invitable_friends?fields=id,name,picture");
}
// Only accepts an id of digits, because it comes from outside and becomes part of an address.
Task<bool> FacebookManager::SendRequest(std::string friendId) {
  const bool digits = !friendId.empty() && std::ranges::all_of(friendId, [](char c) { return c >= '0' && c <= '9'; });
  if (!digits || !MayRead()) co_return false;
  const auto answer =
      co_await SDK::Instance().social->Ask(friendId + "/apprequests", "action_type=SEND&message=Come%20play");
  if (!answer.good) CheckGraphAPIError(answer.json);
  co_return answer.good;
}

Task<bool> FacebookManager::AppRequest(std::string message) {
  auto* social = SDK::Instance().social.get();
  co_return social&& co_await social->Invite(std::move(message));
}
Task<bool> FacebookManager::FeedShare(SocialLogin::Page page) {
  auto* social = SDK::Instance().social.get();
  co_return social&& co_await social->Share(std::move(page));
}

void FacebookManager::CheckGraphAPIError(const std::string& json) const {
  Document answer;
  const bool read = Document::Parse(json, answer);
  auto& error = answer["error"];
  BIManager::Instance().SendErrorEvent("FacebookGraphAPIError",
                                       Format("error : {0} result : {1}", error["message"].Text(), json));
  if (!read) return;
  if (LowerAscii(error["type"].Text()) == "oauthexception" && error["code"].Integer() == kTokenCode &&
      error["error_subcode"].Integer() == kPasswordCode)
    EventManager::Instance().Trigger(SDKEvents::ReauthFacebookAccessTokenComfirmEvent{});
}
