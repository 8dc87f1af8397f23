#include "settings/social/friend_cell.h"

#include "assets/online_images.h"
#include "settings/social/fb_model.h"

GAME_VIEW(InviteCell);

void InviteCell::SetFacebookId(const std::string& friendId) {
  facebookId_ = friendId;
  giftId_.clear();
  Show(friendId);
  if (FBModel::Instance().IsSentToday(friendId)) button_->node()->SetActive(false);
}
void InviteCell::SetGiftId(const std::string& giftId) {
  giftId_ = giftId;
  auto& gifts = FBModel::Instance().FBGifts();
  if (auto gift = gifts.find(giftId); gift != gifts.end()) {
    nameText_->SetText("No Name");
    Show(gift->second.Sender);
  }
}
void InviteCell::Show(const std::string& friendId) {
  auto& friends = FBModel::Instance().FBFriends();
  auto person = friends.find(friendId);
  if (person == friends.end()) return;
  nameText_->SetText(person->second.Info.Name);
  OnlineImgManager::Instance().LoadImage(person->second.Info.AvatarUrl,
                                         OnlineImgManager::SpriteResponse{this, &InviteCell::OnHead});
}
void InviteCell::OnHead(bool good, std::shared_ptr<const engine::Sprite> picture) {
  if (good) head_->SetSprite(std::move(picture));
}
void InviteCell::OnButtonClick() {
  auto& model = FBModel::Instance();
  if (!giftId_.empty()) return model.ClaimGifts({giftId_});
  button_->node()->SetActive(false);
  model.SendGifts({facebookId_});
}
