/*
 * Fills in a notice and closes it after a delay. OnViewOpen() hands the message to PopNoticeTip(),
 * which also starts the timer, while LoadAvatar() can replace the default picture later, when the
 * requested one arrives.
 */
#include "ui/reserved/common_notice.h"

#include "assets/online_images.h"

using namespace engine;

GAME_VIEW(CommonNoticeController);

ViewParam CommonNoticeController::Sample() {
  auto word = std::make_shared<Word>();
  word->message = "&key.UI_NEEDUPDATE_Msg";
  return word;
}
void CommonNoticeController::OnViewOpen(ViewParam param) {
  SceneObject()->SetPosition({});
  // Without a Word the cast gives null; then nothing is filled in and no timer starts here.
  if (auto word = std::dynamic_pointer_cast<Word>(param)) PopNoticeTip(word->message);
}
void CommonNoticeController::PopNoticeTip(const std::string& message) {
  avatar_->SetSprite("AvatarAtlas/head_bear");
  if (!message.empty()) {
    // The message is used as a text key. An empty one leaves the labels as they are.
    description_->SetKey(message);
    reward_->SetText("");
    name_->SetText("");
  }
  // Each call starts its own timer, so a second call doesn't prolong the first.
  CloseLater().Detach();
}
Task<> CommonNoticeController::CloseLater() {
  co_await Milliseconds(3000);
  DoViewClose();
}
void CommonNoticeController::LoadAvatar(const std::string& id) {
  if (!id.empty()) FacebookPicMgr::Instance().GetFacebookPic(id, {this, &CommonNoticeController::ShowAvatar});
}
void CommonNoticeController::ShowAvatar(const std::string&, std::shared_ptr<Texture> picture) {
  if (avatar_ && picture) avatar_->SetSprite(MakeSprite(std::move(picture)));
}
