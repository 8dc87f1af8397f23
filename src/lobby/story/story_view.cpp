#include "lobby/story/story_view.h"

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_rect.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_VIEW(UIStoryController);

namespace {

constexpr float kGoesOn = 3.3f, kFrozen = 0.5f;  // seconds until a line goes on by itself, and until a tap counts
constexpr float kEnds = 0.33f;
constexpr int32_t kLeft = 1;

void Report(BiUtil::GameEventType event) { Analytics::Get().SendGameEvent(event, {}); }

}  // namespace

ViewParam UIStoryController::Sample() { return std::make_shared<StoryViewParam>(101, Completion<bool>()); }

void UIStoryController::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  param_ = std::static_pointer_cast<StoryViewParam>(param);
  auto& times = GetStorage<StorageGlobal>().biSupport.showStoryTimes;
  ++times;
  first_ = times == 1;
  if (first_) Report(BiUtil::GameEventType::GameEventFunnelFirstStoryShow);
  Report(BiUtil::GameEventType::GameEventFunnelStoryShow);
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = false});
  Say(param_->first);
}

void UIStoryController::Say(int32_t id) {
  auto line = GameConfigManager::Instance()->GetStoryCfg(id);
  auto role = line ? GameConfigManager::Instance()->GetStoryRoleCfg(line->Role_id) : RowRef<StoryRole>();
  if (!role) {
    if (line) LogFault(Format("the speaker of story line {0} is unknown: {1}", id, line->Role_id));
    return End();
  }
  since_ = 0;
  next_ = line->Next_id;
  const float grown = RectOf(dialog_).Size().y;
  const bool moves = !role->Spine_file_name.empty(), left = line->Position == kLeft;
  auto bubble = MakeChild(moves  ? left ? "UIStory/UIStoryItem2_2" : "UIStory/UIStoryItem2"
                          : left ? "UIStory/UIStoryItem3"
                                 : "UIStory/UIStoryItem4",
                          dialog_, false);
  if (!bubble) return End();
  bubble->FindDeep("TitleText")->Get<Label>()->SetKey("&key." + role->Role_name);
  bubble->FindDeep("DecText")->Get<Label>()->SetKey("&key." + line->En);
  if (speaker_) speaker_->pose.Play(0, "listen", true);
  speaker_ = nullptr;
  if (moves) {
    speaker_ = bubble->FindDeep("Chief")->Get<SkeletonGraphic>();
    auto& pose = speaker_->pose;
    pose.SetSkins({role->Spine_file_name, "happy", line->Role_param});
    pose.Play(0, "talk_appear", false);
    pose.Queue(0, "talk_idle", true);
  } else if (auto sprite = GetSpriteVariant("StoryAtlas", role->Pic_file_name_prefix + "_" + line->Role_param)) {
    bubble->FindDeep("NpcImage")->Get<Image>()->SetSprite(sprite);
  }
  // The earlier bubbles move up.
  auto& list = RectOf(dialog_);
  list.SetAnchoredPosition({0, grown - list.Size().y});
  Change(&list, &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition, {0, 0}, 0.25f);
  bubble->SetScale(0.7f);
  ScaleTo(bubble, 1, 0.3f).SetEase(Ease::OutBack);
}

void UIStoryController::OnViewUpdate(float deltaTime) {
  UIView::OnViewUpdate(deltaTime);
  if ((since_ += deltaTime) >= kGoesOn) GoOn();
}
void UIStoryController::OnTap() {
  if (since_ >= kFrozen) GoOn();
}
void UIStoryController::GoOn() {
  if (next_ > 0 && GameConfigManager::Instance()->GetStoryCfg(next_)) return Say(next_);
  GetStorage<StorageGlobal>().story.skipInfoDic.Set(param_->first, 0);
  End();
}
void UIStoryController::OnSkip() {
  Report(BiUtil::GameEventType::GameEventFunnelStoryClose);
  End();
}
void UIStoryController::End() {
  told_ = true;
  DoViewClose();
}

Task<> UIStoryController::OnViewClose() {
  if (first_) Report(BiUtil::GameEventType::GameEventFunnelFirstStoryClose);
  for (auto& bubble : dialog_->Children()) ScaleTo(bubble, 0, kEnds).SetEase(Ease::InBack);
  co_await Seconds(kEnds);
  co_await UIView::OnViewClose();
}
void UIStoryController::OnViewDestroy() {
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = true});
  param_->over.Set(told_);  // false if a return to the login has cut it off
  UIView::OnViewDestroy();
}
