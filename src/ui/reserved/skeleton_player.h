#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/motion/skeleton.h"

// Plays a skeletal figure on a screen (SkeletonGraphic) or in a scene (SkeletonRenderer). Belongs on the same node as
// the figure.
class ZEZoduvOredod : public engine::Component {
 public:
  using Action = engine::Callback<void()>;
  engine::Setting<bool> Loop{false};  // for the next Play()
  float DefaultTimeScale = 1;         // Resume() returns to it

  // If the figure has no such animation, plays the one that was chosen before. isReset: starts from the setup pose.
  void Play(bool isReset = true);
  void Play(std::string_view aniName, bool loop, bool isReset = true);
  void Play(int32_t index, bool loop, bool isReset = true);
  void Play(std::string_view aniName, Action complete, bool loop = false);  // called once, at the first end
  void SetAnimationByStr(std::string_view aniName);
  void SetAnimationByIndex(int32_t index);
  const std::string& CurAniName() const { return curAniName_; }
  std::vector<std::string> AnimationNameList();
  bool ExistsAni(std::string_view aniName);
  float GetAnimationDurationByStr(std::string_view aniName);  // 0 if there is none
  float GetAnimationDurationByIndex(int32_t index);

  void Pause() { SetTimeScale(0); }
  void Resume() { SetTimeScale(DefaultTimeScale); }
  void SetTimeScale(float timeScale);
  void Stop();  // freezes the animation at its start
  void SetToSetupPose();
  // Freezes the animation at startTime until Resume(). Then it plays up to endTime, or to its end if that is 0.
  void SetToTime(std::string_view aniName, float startTime, float endTime = 0);
  // Plays from startTime to the end. Calls onFinished then, or immediately if there is no such animation.
  void PlayAnimationSegement(std::string_view aniName, float startTime, Action onFinished);

  const engine::SkeletonData* GetCurSkeletonData() { return Data(); }
  engine::SkeletonPose* GetCurSkeleton() { return InitIfNeed() ? pose_ : nullptr; }  // with its current animations

  void SetComleteAct(Action complete) { actComplete_ = std::move(complete); }
  void ClearCompleteAct() { actComplete_ = nullptr; }
  void AddEventListener(std::string_view eventName, Action callBack);
  void RemoveEventListener(std::string_view eventName, const Action& callBack);
  void RemoveEventListener(std::string_view eventName);
  void RemoveAllEventListener();

  void SetColor(engine::Color color);   // only on screens
  void SetOrderInLayer(int32_t order);  // only in scenes
  void SetSkin(std::string_view skinName) { SetSkinWithCombines({std::string(skinName)}); }
  void AddSkin(std::string_view skinName);  // on top of the current ones
  void SetSkinWithCombines(std::vector<std::string> skinNames);

  void OnCreated() override { InitIfNeed(); }
  void OnFrame(float) override;
  void OnDisabled() override { ClearCompleteAct(); }

 private:
  bool InitIfNeed();  // false: there is no figure here
  void OnCompleted(int track, std::string_view name);
  void OnHappened(std::string_view event);
  const engine::SkeletonData* Data();
  bool HasSkin(std::string_view name);
  engine::Ref<engine::SkeletonGraphic> ui_;
  engine::Ref<engine::SkeletonRenderer> scene_;
  engine::SkeletonPose* pose_ = nullptr;  // that of ui_ or scene_
  std::string curAniName_;
  std::vector<std::string> skins_;
  Action actComplete_;
  std::map<std::string, engine::Event<>, std::less<>> events_;
  float endTime_ = 0;
};
