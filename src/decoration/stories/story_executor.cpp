#include "decoration/stories/story_executor.h"

#include <algorithm>

#include "core/text/enum_name.h"
#include "decoration/manager.h"
#include "decoration/stories/story_center.h"
#include "engine/object/loop.h"
#include "ui/scene_root.h"
#include "ui/ui_root.h"

using namespace engine;

GAME_COMPONENT(DecorationStoryAction);
GAME_COMPONENT(DecorationStoryCameraAction);
GAME_COMPONENT(DecorationStoryActionPath);
GAME_COMPONENT(DecorationStoryExecutorComponent);

bool ParseSetting(std::string_view text, DecorationStoryActionType& type) { return ParseEnum(text, type); }
bool ParseSetting(std::string_view text, DecorationStoryCameraActionType& type) { return ParseEnum(text, type); }
bool ParseSetting(std::string_view text, DecorationWalkDirection& direction) { return ParseEnum(text, direction); }

namespace {

constexpr float kGlide = 1;  // seconds in which the camera gets to a new place

template <class T>
std::vector<Ref<T>> Steps(Node& root, const char* list) {
  std::vector<Ref<T>> steps;
  if (auto path = root.Find(list))
    for (auto& child : path->Children()) steps.push_back(child->GetOrAdd<T>());
  return steps;
}
Vec2 PlaceOf(const Component& step) { return step.node()->WorldPosition().xy(); }

}  // namespace

DecorationStoryData DecorationStoryExecutorComponent::ParsePath(Node& root) {
  return {root.GetOrAdd<DecorationStoryActionPath>(), Steps<DecorationStoryAction>(root, "NpcPath"),
          Steps<DecorationStoryCameraAction>(root, "CameraPath")};
}
void DecorationStoryExecutorComponent::OnStarted() {
  if (*PathRoot && data_.actionList.empty()) SetData(ParsePath(**PathRoot));
}
void DecorationStoryExecutorComponent::SetData(DecorationStoryData data, Callback<void()> over) {
  who_ = node()->GetOrAdd<DecorationNpcComponent>();
  data_ = std::move(data);
  over_ = std::move(over);
  if (data_.path) who_->ChangeAreaId(data_.path->AreaId);
  Reset();
}
void DecorationStoryExecutorComponent::Reset() {
  for (auto* task : {&playing_, &acting_, &filming_}) task->Stop();
  waits_ = glides_ = false;
  playing_ = Play().Detach();
}
void DecorationStoryExecutorComponent::TellOver() { std::exchange(over_, nullptr)(); }

Task<> DecorationStoryExecutorComponent::Play() {
  do {
    action_ = 0;
    if (!data_.actionList.empty()) who_->Fly(PlaceOf(*data_.actionList.front()));
    auto& camera = data_.cameraActionList;
    if (!camera.empty() && camera.front()->Type == DecorationStoryCameraActionType::Init)
      co_await MoveCamera(PlaceOf(*camera.front()), camera.front()->Size, kGlide);
    acting_ = Act().Detach();
    filming_ = Film().Detach();
    do co_await NextFrame();
    while (acting_ || filming_);
    TellOver();
  } while (data_.path && data_.path->IsLoop);
}

Task<> DecorationStoryExecutorComponent::Act() {
  for (; action_ < data_.actionList.size(); ++action_) {
    auto action = data_.actionList[action_];
    Start(*action, false);
    if (action->Type == DecorationStoryActionType::Walk) {
      co_await Walk(PlaceOf(*action));
      continue;
    }
    for (float left = action->Duration; left > 0; left -= Waits() ? 0 : Time().delta) co_await NextFrame();
  }
}
Task<> DecorationStoryExecutorComponent::Walk(Vec2 to) {
  constexpr float kNear = 0.001f;
  while (true) {
    const Vec2 at = who_->WalkPosition();
    const float left = (to - at).Length();
    if (left <= kNear) co_return;
    if (!Waits()) who_->SetWalkPosition(Lerp(at, to, std::min(Speed * Time().delta / left, 1.f)));
    co_await NextFrame();
  }
}
void DecorationStoryExecutorComponent::Start(const DecorationStoryAction& action, bool quick) {
  using enum DecorationStoryActionType;
  switch (action.Type) {
    case Walk:
      if (quick) who_->SetWalkPosition(PlaceOf(action));
      break;
    case Idle:
      who_->PlayAnimationWithCheck("Idle", true, action.Direction);
      break;
    case PlayAnimation:
      who_->PlayAnimationWithCheck(action.AnimationName, action.IsLoop, DecorationWalkDirection::None);
      break;
    case PlayDirectionAnimation:
      who_->PlayAnimationWithCheck(action.AnimationName, action.IsLoop, action.Direction);
      break;
    case PlayBuildingAnimation:
      DecoManager::Instance()->BuildingPlayAnimation(action.BuildingPointId, action.BuildingId, *action.AnimationName);
      DecorationStoryControlCenter::PlayBuildingAnimation(action);
      break;
    case PlayBuildingPointAnimation:
      DecorationStoryControlCenter::PlayBuildingPointAnimation(action);
      break;
    case PlayUnlockNewRestaurantEffect:
      DecorationStoryControlCenter::PlayEffect(action);
      break;
    case ShowMaskLoading:
      if (!quick) UIRoot::Instance().ShowMaskLoading(action.Duration);
      break;
    case Fly:
      who_->Fly(PlaceOf(action));
      break;
    default:  // the others only wait
      break;
  }
}
void DecorationStoryExecutorComponent::QuickEnd() {
  acting_.Stop();
  for (; action_ < data_.actionList.size(); ++action_) Start(*data_.actionList[action_], true);
}

Task<> DecorationStoryExecutorComponent::Film() {
  using enum DecorationStoryCameraActionType;
  Camera& eye = *SceneRoot::Instance().mSceneCamera;
  for (auto& action : data_.cameraActionList) {
    const bool moves = action->Type != Size, zooms = action->Type != Move;
    const bool first = action == data_.cameraActionList.front();  // the camera has already glided there
    const float seconds = action->Type != Init ? *action->Duration : first ? 0 : kGlide;
    glides_ = action->Type == Init;
    co_await MoveCamera(moves ? PlaceOf(*action) : eye.node()->Position().xy(),
                        zooms ? *action->Size : *eye.half_height, seconds);
    glides_ = false;
  }
}
Task<> DecorationStoryExecutorComponent::MoveCamera(Vec2 to, float size, float seconds) {
  Camera& eye = *SceneRoot::Instance().mSceneCamera;
  const Vec2 from = eye.node()->Position().xy();
  const float fromSize = eye.half_height;
  float gone = 0;
  do {
    if (seconds > 0) co_await NextFrame();
    if (!waits_) gone += Time().delta;
    const float t = seconds > 0 ? std::min(gone / seconds, 1.f) : 1, part = t * t * (3 - 2 * t);
    ::MoveCamera(Lerp(from, to, part), fromSize + (size - fromSize) * part);
  } while (gone < seconds);
}

void DecorationStoryExecutorComponent::InsertHappyAnimation(std::string animation, float seconds) {
  who_->CacheNpcAnimation();
  who_->PlayAnimationWithCheck(std::move(animation), true, DecorationWalkDirection::Auto);
  waits_ = true;
  ++inserted_;
  if (seconds >= 0) EndInserted(seconds, inserted_).Detach();
}
Task<> DecorationStoryExecutorComponent::EndInserted(float seconds, int32_t number) {
  co_await Milliseconds(seconds * 1000.);
  if (number == inserted_) ExitInsertAnimation();
}
void DecorationStoryExecutorComponent::ExitInsertAnimation() {
  if (!std::exchange(waits_, false)) return;
  if (action_ < data_.actionList.size())
    Start(*data_.actionList[action_], false);
  else
    who_->ApplyCacheNpcAnimation();
}
