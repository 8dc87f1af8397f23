#pragma once
#include <memory>
#include <string>
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// A row in a list of friends. Its button sends a life to the friend, or claims the one that the friend has sent.
class InviteCell : public UIView {
 public:
  static constexpr Address<InviteCell> kAddress{"Facebook/FriendCell"};
  void SetFacebookId(const std::string& friendId);
  void SetGiftId(const std::string& giftId);

 private:
  void Show(const std::string& friendId);
  void OnHead(bool good, std::shared_ptr<const engine::Sprite> picture);
  void OnButtonClick();
  std::string facebookId_, giftId_;
  Bound<engine::Image> head_{this, "Image"};
  Bound<engine::Label> nameText_{this, "Desc"};
  Bound<engine::Button> button_{this, "Button", &InviteCell::OnButtonClick};
};
