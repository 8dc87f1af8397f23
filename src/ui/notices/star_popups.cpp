#include "ui/notices/star_popups.h"

#include "engine/ui/ui_rect.h"

using namespace engine;

GAME_VIEW(LackStarsView);
GAME_VIEW(StarHelp);

void LackStarsView::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  drivedParam_ = std::dynamic_pointer_cast<LackStarsViewParam>(param);
}
void LackStarsView::OKOnClick() {
  if (drivedParam_) drivedParam_->OkAction();
  CloseOnClick();
}

void StarHelp::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  suggestion_ = Suggest ? Suggest() : Suggestion::Nothing;
  constexpr const char* kTexts[] = {"&key.UI_starpop_rules4", "&key.UI_starpop_rules4", "&key.UI_starpop_play",
                                    "&key.UI_starpop_build"};
  okButtonText_->SetKey(kTexts[int(suggestion_)]);
  if (suggestion_ == Suggestion::Nothing) moreDescText_->SetKey("&key.UI_world_soon_desc");
  if (suggestion_ <= Suggestion::Looks) return;
  moreDescText_->node()->SetActive(false);
  constexpr Vec2 kShort{960, 1110};
  RectOf(SceneObject()->Find("Root")).SetSizeDelta(kShort);
}
void StarHelp::OnOkButtonClicked() {
  DoViewClose();
  auto next = suggestion_ == Suggestion::CanBuild ? Build : Play;
  if (next) next();
}
