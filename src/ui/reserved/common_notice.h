#pragma once
#include <memory>
#include <string>
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// A short message with a player's picture. It closes by itself after three seconds.
class CommonNoticeController : public UIView {
 public:
  static constexpr Address<CommonNoticeController> kAddress{"UINotice/CommonNotice"};
  struct Word : UIViewParam {
    std::string message;
  };
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override;
  void PopNoticeTip(const std::string& message);
  void LoadAvatar(const std::string& id);  // from a social network; without one there, the default picture stays

 private:
  engine::Task<> CloseLater();
  void ShowAvatar(const std::string& id, std::shared_ptr<engine::Texture> picture);
  Bound<engine::Image> avatar_{this, "BGGroup/DescriptionGroup/PlayerAvatarGroup/Background/PlayerAvatarImage"};
  Bound<engine::Image> type_{this, "BGGroup/DescriptionGroup/PlayerAvatarGroup/TypeImage"};
  Bound<engine::Label> name_{this, "BGGroup/DescriptionGroup/PlayerNameText"};
  Bound<engine::Label> description_{this, "BGGroup/DescriptionGroup/DescriptionText"};
  Bound<engine::Label> reward_{this, "BGGroup/RewardText"};
};
