#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/motion/skeleton.h"

// Plays a figure on bones, on a screen (SkeletonGraphic) or in a scene (SkeletonRenderer) alike. It stands on the same
// node as the figure.
class ZEZoduvOredod : public engine::Component {
 public:
  using Action = engine::Callback<void()>;
  engine::Setting<bool> Loop{false};  // of the next play
  float DefaultTimeScale = 1;         // to which Resume returns

  // A name that the figure lacks leaves the animation chosen before. Reset: from the setup pose.
  void Play(bool isReset = true);
  void Play(std::string_view aniName, bool loop, bool isReset = true);
  void Play(int32_t index, bool loop, bool isReset = true);
  void Play(std::string_view aniName, Action complete, bool loop = false);  // the action comes once, at the first end
  void SetAnimationByStr(std::string_view aniName);
  void SetAnimationByIndex(int32_t index);
  const std::string& CurAniName() const { return curAniName_; }
  std::vector<std::string> AnimationNameList();
  bool ExistsAni(std::string_view aniName);
  float GetAnimationDurationByStr(std::string_view aniName);  // 0 for one that it lacks
  float GetAnimationDurationByIndex(int32_t index);

  void Pause() { SetTimeScale(0); }
  void Resume() { SetTimeScale(DefaultTimeScale); }
  void SetTimeScale(float timeScale);
  void Stop();  // frozen at the animation's first moment
  void SetToSetupPose();
  // Frozen at the start time until Resume; then it plays up to the end time, or to its end for 0.
  void SetToTime(std::string_view aniName, float startTime, float endTime = 0);
  void PlayAnimationSegement(std::string_view aniName, float startTime, Action onFinished);  // at once when it lacks it

  const engine::SkeletonData* GetCurSkeletonData() { return Data(); }
  engine::SkeletonPose* GetCurSkeleton() { return InitIfNeed() ? pose_ : nullptr; }  // with what plays on it

  void SetComleteAct(Action complete) { act_complete_ = std::move(complete); }
  void ClearCompleteAct() { act_complete_ = nullptr; }
  void AddEventListener(std::string_view eventName, Action callBack);
  void RemoveEventListener(std::string_view eventName, const Action& callBack);
  void RemoveEventListener(std::string_view eventName);
  void RemoveAllEventListener();

  void SetColor(engine::Color color);   // of one on a screen
  void SetOrderInLayer(int32_t order);  // of one in a scene
  void SetSkin(std::string_view skinName) { SetSkinWithCombines({std::string(skinName)}); }
  void AddSkin(std::string_view skinName);  // over those that it wears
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
  engine::SkeletonPose* pose_ = nullptr;  // of the one that is there
  std::string curAniName_;
  std::vector<std::string> skins_;
  Action act_complete_;
  std::map<std::string, engine::Event<>, std::less<>> events_;
  float endTime_ = 0;
};
