#include "core/composition.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/common/level_state.h"
#include "minigames/linediandian/line_dian_dian.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace LineDianDian {
namespace {

constexpr int kWaySteps = 50;
constexpr float kWaySeconds = 50.f / 60;

class LineDianDianHUD : public LevelScreen {
 public:
  static constexpr Address<LineDianDianHUD> kAddress{"UILineDianDian/UILevel"};
  static ViewParam Sample() {
    static const MiniGameLevel level{.Id = 1, .ResourceId = 1, .ShowLevel = "1"};
    return std::make_shared<LevelScreenParam>(kGame, level);
  }

 private:
  void Begin() override {
    level_ = Instantiate(Format("LineDianDian/Prefab/Level/level{0}", Level().ResourceId), &Board());
    if (!level_) throw std::runtime_error("no such level");
    dots_ = DotsOf(*level_);
    game_.emplace(GameOf(Board(), dots_));
    lines_.resize(dots_.size() / 2);
    for (auto& dot : dots_)
      for (auto* part : {"Ball", "Ring"}) dot->Find<Image>(part)->SetColor(ColorOf(dot->Name()));
    area_->pressed = {this, &LineDianDianHUD::OnPress};
    area_->moved = {this, &LineDianDianHUD::OnMove};
    area_->lifted = {this, &LineDianDianHUD::OnLift};
    auto& guides = *GuideSubSystem::Instance();
    guides.RegisterTarget(GuideTargetType::LineDianDianGame, dots_[0]);
    guides.RegisterTarget(GuideTargetType::LineDianDianGame, dots_[dots_.size() / 2], "7");  // it blocks other lines
    if (Level().Id == 7) guides.Trigger(GuideTrigger::LineDianDianLevel7);
    hints_ = ShowHints(1).Detach();
  }

  void OnPress(Vec2 at) {
    pressed_ = game_->Press(at);
    if (!pressed_) return;
    StopHints();
    const int32_t group = game_->Group();
    Drop(lines_[size_t(group)]);
    drawn_ = MakeLine(group);
    Pulse(group, true);
    ShowFaces();
  }
  void OnMove(Vec2 at) {
    if (!drawn_) return;
    const int32_t group = game_->Group();
    const size_t before = game_->Drawn()->points.size();
    const auto move = game_->DragTo(at);
    if (auto* stroke = game_->Drawn()) {
      drawn_->Follow(stroke->points);
      if (stroke->points.size() > before) Sound(), Shake();
      return;
    }
    drawn_->Follow(game_->LineOf(group)->stroke.points);
    lines_[size_t(group)] = std::exchange(drawn_, nullptr);
    Pulse(group, false);
    ShowFaces();
    AudioSysManager::Instance()->PlaySound("YX_point_connection");
    for (auto& dot : Pair(group)) JumpTo(dot, dot->Position(), 0.5f * kUnit, 1, 0.5f).SetEase(Ease::OutQuart);
    if (move != DotsGame::Move::Won) return;
    Win(0.3f, 1.5f);
    for (size_t i = 0; i < lines_.size(); ++i) Pulse(int32_t(i), true);  // this time without rings
  }
  void OnLift() {
    if (!std::exchange(pressed_, false)) return;
    const int32_t group = game_->Group();
    if (group >= 0) Pulse(group, false);
    Drop(drawn_);
    if (Won()) return;
    if (!game_->Lift()) {
      hints_ = ShowHints(0).Detach();
      return;
    }
    ShowMistake(game_->Crossing());
    Shake();
    CallLater(1, {this, &LineDianDianHUD::TryAgain}, true);
  }
  // While a loss is shown, the retry button does nothing (MayRetry), because TryAgain then decides what follows.
  void Retry() override {
    game_->Reset();
    Drop(drawn_);
    for (auto& line : lines_) Drop(line);
    for (size_t i = 0; i < lines_.size(); ++i) Pulse(int32_t(i), false);
    ShowFaces();
  }
  bool MayRetry() const override { return !game_->Over(); }
  void AskToGoHome() override {
    AskToLeave({this, &LineDianDianHUD::Leave}, "&key.UI_point_leavetitle", "&key.UI_point_leavedesc",
               "&key.UI_point_continue", "&key.UI_point_leave");
  }

  // Repeats the sound once the last one is over.
  void Sound() {
    if (Time().realNow < soundUntil_) return;
    soundUntil_ = Time().realNow + 0.3;
    AudioSysManager::Instance()->PlaySound("YX_oneline_draw");
  }
  std::vector<Ref<Node>> Pair(int32_t group) const {
    std::vector<Ref<Node>> pair;
    for (size_t i = 0; i < dots_.size(); ++i)
      if (game_->Dots()[i].group == group) pair.push_back(dots_[i]);
    return pair;
  }
  // The dots of a pair look happy once a line joins them without hitting anything.
  void ShowFaces() {
    for (size_t i = 0; i < dots_.size(); ++i) {
      auto* line = game_->LineOf(game_->Dots()[i].group);
      dots_[i]->Find("Glad")->SetActive(line && !line->crossed);
      dots_[i]->Find("Face")->SetActive(!line || line->crossed);
    }
  }
  void Pulse(int32_t group, bool on) {
    for (auto& dot : Pair(group)) {
      dot->Find("Ring")->SetActive(on && !Won());
      auto ball = dot->Find("Ball");
      KillTweens(ball);
      ball->SetScale(1);
      if (on) ScaleTo(ball, 1.1f, 0.3f).SetLoops(-1, true);
    }
  }
  Ref<DrawnLine> MakeLine(int32_t group) {
    auto line = Copy(line_);
    line->SetActive(true);
    line->Find<LineRenderer>("Color")->color = ColorOf(Pair(group)[0]->Name());
    return line->GetOrAdd<DrawnLine>();
  }
  static void Drop(Ref<DrawnLine>& line) {
    if (line) Destroy(line->node());
    line = nullptr;
  }

  // --- hints in the first levels: a hand draws the lines, one after the other, for pairs that aren't joined
  std::vector<Vec2> WayOf(int32_t index) const {
    auto* hint = level_->Find("guide")->Child(size_t(index));
    Vec2 p[3];
    for (size_t i = 0; i < 3; ++i) p[i] = Board().ToLocal(hint->Child(i)->WorldPosition()).xy();
    std::vector<Vec2> way;
    for (int i = 0; i <= kWaySteps; ++i) {
      const float t = float(i) / kWaySteps, u = 1 - t;
      way.push_back(p[0] * (u * u) + p[1] * (2 * u * t) + p[2] * (t * t));
    }
    return way;
  }
  int32_t NextHint(int32_t count) const {
    const int32_t from = hint_ > count ? 0 : hint_;
    for (int32_t i = 0; i < count; ++i)
      if (const int32_t index = (from + i) % count; !game_->LineOf(index)) return index;
    return -1;
  }
  Task<> ShowHints(float wait) {
    auto guide = level_->Find("guide");
    if (!guide) co_return;
    const auto count = int32_t(guide->ChildCount());
    for (co_await Milliseconds(1000.0 * wait);;) {
      const int32_t next = NextHint(count);
      if (next < 0) co_return;
      if (next < hint_) {
        co_await Milliseconds(500);
        ClearHints();
        co_await Milliseconds(1500);
      }
      hint_ = next;
      shown_.push_back(MakeLine(next));
      co_await ShowWay(shown_.back(), WayOf(next), kWaySeconds);
      ++hint_;
    }
  }
  void ClearHints() {
    for (auto& line : shown_) Drop(line);
    shown_.clear();
    HideHand();
  }
  void StopHints() {
    hints_.Stop();
    ClearHints();
  }

  Ref<Node> level_;
  std::vector<Ref<Node>> dots_;
  std::optional<DotsGame> game_;
  Ref<DrawnLine> drawn_;
  std::vector<Ref<DrawnLine>> lines_, shown_;
  RunningTask hints_;
  int32_t hint_ = 0;
  bool pressed_ = false;  // the finger came down on a dot
  double soundUntil_ = 0;

  Bound<DrawArea> area_{this, "Board"};
  Bound<Node> line_{this, "Line"};
};
GAME_VIEW(LineDianDianHUD);

using StateLineDianDianGame = LevelState<LineDianDianHUD, kGame>;
GAME_STATE(StateLineDianDianGame);

}  // namespace
}  // namespace LineDianDian
