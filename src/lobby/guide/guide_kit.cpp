#include "lobby/guide/guide_kit.h"

#include <algorithm>

#include "assets/resources.h"
#include "ui/view_helpers.h"

using namespace engine;

GAME_COMPONENT(GuideArrow);
GAME_COMPONENT(GuideNpcSay);
GAME_COMPONENT(GuideSkip);
GAME_COMPONENT(GuideTouchAnywhere);

void GuideArrow::OnCreated() {
  image_ = node()->Find("Image");
  circle_ = node()->Find("Circle");
  rest_ = image_->Position();
  SetCircleVisible(false);
}
void GuideArrow::SetCircleVisible(bool visible) { circle_->SetActive(visible); }
void GuideArrow::Show() {
  SetActive(true);
  tweener_.Kill();
  image_->SetPosition(rest_);
  tweener_ =
      MoveTo(image_, {rest_.x + (*way).x, rest_.y + (*way).y, 0}, seconds).SetEase(Ease::Linear).SetLoops(-1, true);
}
void GuideArrow::Hide() {
  tweener_.Kill();
  SetActive(false);
}
void GuideArrow::PointTo(Vec2 pos, float radius, bool arrowPointFromLeft2Right) {
  SetActive(true);
  const float side = arrowPointFromLeft2Right ? -1.f : 1.f;
  const Vec2 ring = RectOf(circle_).Size();
  const float scale = radius / std::max(0.5f * std::min(ring.x, ring.y), 0.001f);
  circle_->SetPosition({pos.x, pos.y, circle_->Position().z});
  circle_->SetScale({scale, scale, circle_->Scale().z});
  image_->SetScale({side, 1, 1});
  rest_ = {pos.x + side * 0.4f * radius, pos.y - 0.4f * radius, rest_.z};
  Show();
}
void GuideArrow::WorldPointTo(Vec3 pos, float radius, bool arrowPointFromLeft2Right) {
  PointTo(node()->ToLocal(pos).xy(), radius, arrowPointFromLeft2Right);
}

Ref<Image> GuideNpcSay::Icon() const { return node()->Find<Image>("UIGuideNPC/BgImage/NPCAvater/AvatarImage"); }
void GuideNpcSay::SetAvatar(std::string_view name) {
  if (auto sprite = GetSpriteVariant("Guide", name)) Icon()->SetSprite(sprite);
}
void GuideNpcSay::Show() {
  SetActive(true);
  SetAvatar("ui_word2_guide_avatar_Ravaviz");
}
void GuideNpcSay::NpcSay(std::string_view key, Vec2 canvasPoint, bool animate) {
  (*m_DialogText)->SetTerm(key);
  node()->SetPosition(Vec3(canvasPoint));
  Show();
  if (animate) CommonUtils::TweenOpen(node());
}
void GuideNpcSay::NpcSayOnPosition(std::string_view key, Vec3 worldPoint, float scale) {
  (*m_DialogText)->SetTerm(key);
  node()->SetWorldPosition(worldPoint);
  node()->SetScale({scale, scale, 1});
  Show();
}
