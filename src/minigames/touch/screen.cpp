#include <algorithm>

#include "config/feature_config_managers.h"
#include "config/filled_text.h"
#include "core/composition.h"
#include "core/debug_values.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "minigames/common/ends.h"
#include "minigames/common/level_state.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/scene/scene_screen.h"
#include "minigames/touch/timeline_scene.h"
#include "minigames/touch/touch.h"
#include "ui/view_system.h"

using namespace engine;

namespace FLG {
namespace {

// Plays a scene to touch, from its first step to its reward.
class UITouchLevel : public SceneScreen {
 public:
  static constexpr Address<UITouchLevel> kAddress{"UIFLG/UILevel"};
  static ViewParam Sample() { return std::make_shared<LevelScreenParam>(kGame, *ModelOf(kGame).Levels().at(0)); }

  // --- for developers
  void Pass() {
    Progress(1);
    ShowEnd();
  }
  void SetSpeed(float speed) {
    for (auto& figure : Figures()) figure->SetSpeed(speed);
  }
  void PlayClip(const std::string& clip, float from) {
    for (auto& figure : Figures())
      if (figure->Has(clip)) {
        figure->SetSpeed(1);
        figure->Play(clip, from / figure->ClipLength(clip));
      }
  }

  Task<> OnViewClose() override {
    BiUtil::SendGameEvent(BiUtil::GameEventAsmrExitLevel, Id(), Complete(), passed_ ? "" : "Foce Exit", kGame.key);
    return SceneScreen::OnViewClose();
  }

 private:
  std::vector<Ref<Animator>> Figures() const {
    std::vector<Ref<Animator>> figures;
    stage_->CollectBelow(figures);
    return figures;
  }

  static FLGConfigManager& Tables() { return *FLGConfigManager::Instance(); }
  static FLG::Model& Game() { return static_cast<FLG::Model&>(ModelOf(kGame)); }
  int32_t Id() const { return LevelScreen::Level().Id; }

  void Begin() override {
    row_ = Tables().GetLevel(Id());
    stage_ = row_ ? Instantiate("FLG/Levels/" + row_->ResName, &Board()) : nullptr;
    if (!stage_) throw std::runtime_error("no such scene");
    Game().Reach(Id(), 0);
    script_ = MakeScript(*row_, row_->GroupIds, Tables().GroupList(), Tables().StepNewList());
    script_.films = Format("FLG/Levels/{0}/Videos/", row_->ResName);
    SetSounds(Format("FLG/Levels/{0}/Audio/", row_->ResName));
    auto parts = PartsOf(script_, kGame.atlas);
    if (!row_->NewLevel)
      for (auto& step : Tables().StepList())
        if (step.LevelId == Id()) parts.push_back({Format("{0}/{1}", kGame.atlas, step.Icon), 1, true});
    ShowParts(std::move(parts));
    Progress(0);
    if (!row_->VideoName.empty()) OnSceneDone();  // it is enough to open a film
    Play().Detach();
  }
  bool MayRetry() const override { return false; }

  Task<> Play() {
    if (row_->NewLevel) {
      co_await PlayScene(stage_, script_);
    } else {
      timelines_ = New<TimelineScene>(stage_, Area(), Id(), *this);
      co_await timelines_->Play();
      ShowFireworks(true);
      co_await Seconds(2);
      ShowFireworks(false);
    }
    ShowEnd();
  }
  void OnSceneDone() override {
    if (std::exchange(passed_, true)) return;
    Game().SendResultBi("pass");
    won_ = Game().Win(Id());
  }
  void ShowEnd() {
    if (!std::exchange(ended_, true)) ShowSuccess(kGame, won_);
  }
  void OnBack() override {
    // Skips the rest of the ending. A film counts as passed from its beginning, but may still go on.
    if (passed_ && (row_->VideoName.empty() || SkipEnding())) return ShowEnd();
    AskToLeave({this, [this] { passed_ ? ShowEnd() : Leave(); }});
  }

  // In the statistics, the group that the player is in counts as done, unless it is the only one.
  int32_t Complete() const {
    const size_t all = script_.groups.size();
    return passed_ || all < 2 ? percent_ : int32_t((SceneGroup() + 1) * 100 / all);
  }
  // The percentage only counts complete groups or, in scenes without groups, complete steps.
  void Progress(float part) override {
    const int32_t all = row_->NewLevel ? int32_t(script_.groups.size()) : StepsAt(1);
    const int32_t done = part >= 1 ? all : row_->NewLevel ? int32_t(SceneGroup()) : StepsAt(part);
    percent_ = done * 100 / std::max(1, all);
    Game().Reach(Id(), percent_);
    percentText_->SetText(Percent(percent_));
    SceneScreen::Progress(part);
  }

  RowRef<FLG::Level> row_;
  SceneScript script_;
  Ref<Node> stage_;
  Own<TimelineScene> timelines_;
  std::vector<ItemData> won_;
  int32_t percent_ = 0;
  bool passed_ = false, ended_ = false;
  Bound<Label> percentText_{this, "Text", "SceneBar"};
};
GAME_VIEW(UITouchLevel);

using StateFLGGame = LevelState<UITouchLevel, kGame>;
GAME_STATE(StateFLGGame);

#ifdef GAME_DEVTOOLS
std::string clip = "1";
// In ms: how much of the clip has played, where to start it, and the device's time when it last started.
uint64_t played = 0, from = 0, since = 0;

template <class Do>
void InLevel(Do what) {
  if (auto level = UIViewSystem::Instance()->Get<UITouchLevel>()) what(*level);
}
void PlayFrom(uint64_t ms) {
  InLevel([ms](UITouchLevel& level) { level.PlayClip(clip, float(ms) / 1000); });
  since = uint64_t(Platform::Get().NowMs());
}
void Pause() {
  InLevel([](UITouchLevel& level) { level.SetSpeed(0); });
  played += uint64_t(Platform::Get().NowMs()) - since;
}
Task<> PlayForASecond() {
  PlayFrom(from);
  played = from;
  co_await Seconds(1);
  Pause();
}
[[maybe_unused]] const bool debug = AddDebugOptions(
    "[小游戏]FLG", {Press("FLG_PassCurrent", "通当前关", 0,
                          [] {
                            InLevel([](UITouchLevel& level) { level.Pass(); });
                            if (CloseDebugMenu) CloseDebugMenu();
                          }),
                    Live("AniName", "指定动画名", 0, []() -> auto& { return clip; }),
                    Live("FLG_AniPlayedTime", "动画播放时间", 0, []() -> auto& { return played; }),
                    Live("FLG_StartTime", "设置动画开始播放时间", 0, []() -> auto& { return from; }),
                    Press("FLG_AniStart", "动画-播放", 0, [] { PlayFrom(0); }),
                    Press("FLG_AniStartByTime", "动画-播放(指定开始时间)", 0,
                          [] {
                            PlayFrom(from);
                            played = 0;
                          }),
                    Press("FLG_AniPauseByTime", "动画-停止在指定时间(延后1s)", 0, [] { PlayForASecond().Detach(); }),
                    Press("FLG_AniPause", "动画-暂停", 0, &Pause),
                    Press("FLG_AniResume", "动画-恢复", 0,
                          [] {
                            InLevel([](UITouchLevel& level) { level.SetSpeed(1); });
                            since = uint64_t(Platform::Get().NowMs());
                          }),
                    Press("FLG_ResetPlayedTime", "动画-播放时间清零", 0, [] { played = 0; }),
                    Press("FLG_AniSpeed", "动画-加速", 0, [] { SetTimeScale(Time().scale * 2); }),
                    Press("FLG_AniNormalSpeed", "动画-恢复正常速度", 0, [] { SetTimeScale(1); })});
#endif

}  // namespace
}  // namespace FLG
