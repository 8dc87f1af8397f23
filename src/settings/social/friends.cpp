#include <algorithm>

#include "assets/online_images.h"
#include "core/event_dispatcher.h"
#include "core/events/told.h"
#include "economy/energy_model.h"
#include "net/api_manager.h"
#include "net/protocol/gift.pb.h"
#include "settings/social/fb_model.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr float kRequestCooldown = 10;  // seconds

void Dispatch(auto event) { EventDispatcher::Instance().DispatchEvent(std::move(event)); }
template <class Map>
FBModel::Ids KeysOf(const Map& map) {
  FBModel::Ids keys;
  for (auto& [key, value] : map) keys.push_back(key);
  return keys;
}

}  // namespace

void FBModel::OnFrame(float delta) {
  if (cooldownTick_ > 0) cooldownTick_ -= delta;
}
bool FBModel::IsSentToday(const std::string& friendId) const {
  return std::ranges::count(fbFriendSendedList_, friendId) > 0;
}
void FBModel::AddToSendedList(const std::string& friendId) {
  if (!IsSentToday(friendId)) fbFriendSendedList_.push_back(friendId);
}
bool FBModel::CheckIsHaveFriendGifts() const {
  Dispatch(RefreshMailboxVisible());
  return !fbGifts_.empty();
}

// --- lists

void FBModel::RequestFacebookFriendsList() {
  if (cooldownTick_ > 0) return;
  cooldownTick_ = kRequestCooldown;
  Friends().Detach();
}
Task<> FBModel::Friends() {
  const auto friends = co_await FacebookManager::Instance().GetFBFriendInGame();
  fbFriends_.clear();
  for (auto& person : friends) fbFriends_.try_emplace(person.Id, person, int32_t(fbFriends_.size()));
  co_await List();
}
// Every friend can be asked for a life, except those who were already asked today.
Task<> FBModel::List() {
  const auto answer = co_await APIManager::Instance().Ask(wire::CListGifts());
  if (!answer) co_return;
  fbGifts_.clear();
  fbFriendSendedList_.clear();
  fbFriendsAskingFor_ = fbFriends_;
  const std::string own = GetStorage<StorageCommon>().facebookId;
  for (int32_t order = 0; order < answer->gifts_size(); ++order) {
    auto& gift = answer->gifts(order);
    const auto status = gift.gift_status();
    const bool sent = status == wire::SENT || status == wire::CLAIMED;
    if (gift.sender_facebook_id() == own) {
      if (!gift.is_today()) continue;
      if (sent)
        AddToSendedList(gift.receiver_facebook_id());
      else
        fbFriendsAskingFor_.erase(gift.receiver_facebook_id());
    } else if (gift.receiver_facebook_id() == own && (status == wire::SENT || status == wire::ASKED)) {
      fbGifts_[gift.gift_id()] = {gift.sender_facebook_id(), order};
    }
  }
  Dispatch(RefreshFacebookFriendsEvent());
  CheckIsHaveFriendGifts();
}

// --- to friends

Task<> FBModel::TellFriends(Ids friends) {
  for (auto& id : friends) co_await FacebookManager::Instance().SendRequest(id);
}
Task<> FBModel::Send(Ids friends) {
  if (friends.empty()) co_return;
  TellFriends(friends).Detach();
  wire::CSendGifts ask;
  ask.mutable_target_facebook_ids()->Assign(friends.begin(), friends.end());
  ask.mutable_gift_info();
  if (!co_await APIManager::Instance().Ask(ask)) co_return;
  for (auto& id : friends) AddToSendedList(id);
  Dispatch(SenttoFriendGiftEvent{.FacebookIds = friends});
}
void FBModel::SendAllGifts() {
  Ids friends = KeysOf(fbFriends_);
  std::erase_if(friends, [this](auto& id) { return IsSentToday(id); });
  SendGifts(std::move(friends));
}
Task<> FBModel::Ask(Ids friends) {
  if (friends.empty()) co_return;
  TellFriends(friends).Detach();
  wire::CAskGifts ask;
  ask.mutable_target_facebook_ids()->Assign(friends.begin(), friends.end());
  ask.mutable_gift_info();
  if (!co_await APIManager::Instance().Ask(ask)) co_return;
  for (auto& id : friends) fbFriendsAskingFor_.erase(id);
  Dispatch(AskedforFriendGiftEvent{.FacebookIds = friends});
}
void FBModel::AskAllGifts() { AskGifts(KeysOf(fbFriendsAskingFor_)); }

// --- from friends

Task<> FBModel::Claim(Ids gifts) {
  if (gifts.empty()) co_return;
  wire::CClaimGifts ask;
  ask.mutable_gift_ids()->Assign(gifts.begin(), gifts.end());
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!answer) co_return;
  for (auto& id : answer->gift_ids()) {
    EnergyModel::Instance()->AddEnergy(1, {.reason = BiUtil::ItemChangeReason::Livesbank});
    if (auto gift = fbGifts_.find(id); gift != fbGifts_.end()) {
      AddToSendedList(gift->second.Sender);
      fbGifts_.erase(gift);
    }
    Dispatch(ClaimedFriendGiftEvent{.GiftId = id});
  }
  CheckIsHaveFriendGifts();
}
void FBModel::ClaimAllGifts() { ClaimGifts(KeysOf(fbGifts_)); }
Task<> FBModel::Reply(Ids gifts) {
  if (gifts.empty()) co_return;
  wire::CReplyGifts ask;
  ask.mutable_gift_ids()->Assign(gifts.begin(), gifts.end());
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!answer) co_return;
  for (auto& id : answer->gift_ids()) {
    fbGifts_.erase(id);
    Dispatch(RepliedFriendGiftEvent{.GiftId = id});
  }
  CheckIsHaveFriendGifts();
}
