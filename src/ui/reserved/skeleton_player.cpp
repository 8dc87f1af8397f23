#include "ui/reserved/skeleton_player.h"

#include <algorithm>
#include <utility>

using namespace engine;

GAME_COMPONENT(ZEZoduvOredod);

bool ZEZoduvOredod::InitIfNeed() {
  if (pose_) return true;
  std::shared_ptr<SkeletonData> data;
  std::string first;
  if ((ui_ = node()->Get<SkeletonGraphic>()))
    pose_ = &ui_->pose, data = *ui_->data, first = *ui_->play;
  else if ((scene_ = node()->Get<SkeletonRenderer>()))
    pose_ = &scene_->pose, data = *scene_->data, first = *scene_->play;
  if (!pose_) return false;
  if (!pose_->Data() && data) pose_->SetData(data);
  if (first.empty() && data && !data->animations.empty()) first = data->animations.front().name;
  curAniName_ = first;
  DefaultTimeScale = pose_->speed;
  pose_->Completed.Add({this, &ZEZoduvOredod::OnCompleted});
  pose_->Happened.Add({this, &ZEZoduvOredod::OnHappened});
  return true;
}
const SkeletonData* ZEZoduvOredod::Data() { return InitIfNeed() ? pose_->Data().get() : nullptr; }

// --- which animation

std::vector<std::string> ZEZoduvOredod::AnimationNameList() {
  std::vector<std::string> names;
  if (auto* data = Data())
    for (auto& animation : data->animations) names.push_back(animation.name);
  return names;
}
bool ZEZoduvOredod::ExistsAni(std::string_view aniName) { return Data() && Data()->Find(aniName); }
void ZEZoduvOredod::SetAnimationByStr(std::string_view aniName) {
  if (ExistsAni(aniName)) curAniName_ = aniName;
}
void ZEZoduvOredod::SetAnimationByIndex(int32_t index) {
  if (Data() && index >= 0 && size_t(index) < Data()->animations.size())
    curAniName_ = Data()->animations[size_t(index)].name;
}
float ZEZoduvOredod::GetAnimationDurationByStr(std::string_view aniName) {
  return ExistsAni(aniName) ? pose_->Duration(aniName) : 0;
}
float ZEZoduvOredod::GetAnimationDurationByIndex(int32_t index) {
  bool known = Data() && index >= 0 && size_t(index) < Data()->animations.size();
  return known ? Data()->animations[size_t(index)].length : 0;
}

// --- playing

void ZEZoduvOredod::Play(bool isReset) {
  if (!InitIfNeed() || curAniName_.empty()) return;
  endTime_ = 0;
  if (isReset) pose_->SetUpPose();
  pose_->Play(0, curAniName_, Loop);
  pose_->Advance(0);
}
void ZEZoduvOredod::Play(std::string_view aniName, bool loop, bool isReset) {
  Loop = loop;
  SetAnimationByStr(aniName);
  Play(isReset);
}
void ZEZoduvOredod::Play(int32_t index, bool loop, bool isReset) {
  Loop = loop;
  SetAnimationByIndex(index);
  Play(isReset);
}
void ZEZoduvOredod::Play(std::string_view aniName, Action complete, bool loop) {
  actComplete_ = std::move(complete);
  Play(aniName, loop);
}
void ZEZoduvOredod::SetTimeScale(float timeScale) {
  if (InitIfNeed()) pose_->speed = timeScale;
}
void ZEZoduvOredod::Stop() {
  Play(true);
  Pause();
}
void ZEZoduvOredod::SetToSetupPose() {
  if (InitIfNeed()) pose_->SetUpPose();
}
void ZEZoduvOredod::SetToTime(std::string_view aniName, float startTime, float endTime) {
  Play(aniName, false);
  if (!pose_) return;
  pose_->SetTrackTime(0, startTime);
  pose_->Advance(0);
  endTime_ = endTime;
  Pause();
}
void ZEZoduvOredod::PlayAnimationSegement(std::string_view aniName, float startTime, Action onFinished) {
  if (!ExistsAni(aniName)) return onFinished();
  Play(aniName, std::move(onFinished));
  pose_->SetTrackTime(0, startTime);
}
void ZEZoduvOredod::OnFrame(float) {
  if (endTime_ <= 0 || pose_->TrackTime() < endTime_) return;
  pose_->SetTrackTime(0, std::exchange(endTime_, 0));
  pose_->Advance(0);  // the pose stays when nothing plays
  pose_->Stop(0);
  OnCompleted(0, curAniName_);
}

// --- callbacks

void ZEZoduvOredod::OnCompleted(int, std::string_view) { std::exchange(actComplete_, nullptr)(); }
void ZEZoduvOredod::OnHappened(std::string_view event) {
  if (auto listeners = events_.find(event); listeners != events_.end()) listeners->second();
}
void ZEZoduvOredod::AddEventListener(std::string_view eventName, Action callBack) {
  events_[std::string(eventName)].Add(std::move(callBack));
}
void ZEZoduvOredod::RemoveEventListener(std::string_view eventName, const Action& callBack) {
  if (auto listeners = events_.find(eventName); listeners != events_.end()) listeners->second.Remove(callBack);
}
void ZEZoduvOredod::RemoveEventListener(std::string_view eventName) {
  if (auto listeners = events_.find(eventName); listeners != events_.end()) listeners->second.Clear();
}
void ZEZoduvOredod::RemoveAllEventListener() {
  for (auto& [name, listeners] : events_) listeners.Clear();  // kept, because one of them may be the caller
}

// --- looks

void ZEZoduvOredod::SetColor(Color color) {
  if (InitIfNeed() && ui_) ui_->SetColor(color);
}
void ZEZoduvOredod::SetOrderInLayer(int32_t order) {
  if (InitIfNeed() && scene_) scene_->order = order;
}
bool ZEZoduvOredod::HasSkin(std::string_view name) {
  auto* data = Data();
  return data && std::any_of(data->skins.begin(), data->skins.end(), [&](auto& skin) { return skin.name == name; });
}
void ZEZoduvOredod::AddSkin(std::string_view skinName) {
  if (!HasSkin(skinName)) return;
  skins_.emplace_back(skinName);
  pose_->SetSkins(skins_);
}
void ZEZoduvOredod::SetSkinWithCombines(std::vector<std::string> skinNames) {
  std::erase_if(skinNames, [&](auto& name) { return !HasSkin(name); });
  if (skinNames.empty()) return;
  skins_ = std::move(skinNames);
  pose_->SetSkins(skins_);
  pose_->SetUpPose();
  if (!*Loop) Play(false);
}
