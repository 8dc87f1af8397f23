#include <algorithm>

#include "core/composition.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "minigames/common/drawn_line.h"
#include "minigames/common/level_state.h"
#include "minigames/pipe/pipe.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace Pipe {
namespace {

constexpr int kGuideSteps = 60;
constexpr float kGuideSeconds = 1, kGuideRest = 2;

// A line that a lesson draws: the opening where it begins, two handles of the curve, and the opening where it ends.
struct Lesson {
  int32_t level;
  const char* way[4];
};
constexpr Lesson kLessons[] = {
    {1, {"Pipe_start_1/Connector_1", "Pipe_start_1/Connector_1", "Pipe_end_1/Connector_1", "Pipe_end_1/Connector_1"}},
    {2, {"Pipe_start_1/Connector_1", "Pipe_start_1/handle", "Pipe_3/Handle1", "Pipe_3/Connector_3"}},
    {2, {"Pipe_3/Connector_1", "Pipe_3/Handle2", "Item1/handle", "Item1/Pipe_end_1/Connector_1"}},
    {2, {"Pipe_3/Connector_2", "Pipe_3/Handle3", "Item2/handle", "Item2/Pipe_end_1/Connector_1"}},
};

Vec2 BezierPoint3Rd(const Vec2 (&p)[4], float t) {
  const float u = 1 - t;
  return p[0] * (u * u * u) + p[1] * (3 * u * u * t) + p[2] * (3 * u * t * t) + p[3] * (t * t * t);
}

class UILevel : public LevelScreen {
 public:
  static constexpr Address<UILevel> kAddress{"UIPipe/UILevel"};
  static ViewParam Sample() {
    static const MiniGameLevel level{.Id = 1, .ResourceId = 1, .ShowLevel = "1"};
    return std::make_shared<LevelScreenParam>(kGame, level);
  }

 private:
  void Begin() override {
    level_ = Instantiate(Format("Pipe/Level/Level_{0}", Level().ResourceId), &Board());
    if (!level_) throw std::runtime_error("no such level");
    level_->SetFirst();
    openings_ = ConnectorsOf(*level_);
    game_.emplace(GameOf(Board(), openings_, level_->Find("DrawArea")));
    if (auto own = level_->Find("Line"); own && own->ChildCount() > 0) {  // instead of the usual kind of line
      pattern_ = own->Child(0);
      pattern_->SetActive(false);
    }
    area_->pressed = {this, &UILevel::OnPress};
    area_->moved = {this, &UILevel::OnMove};
    area_->lifted = {this, &UILevel::OnLift};
    ShowFree(false);
    Teach().Detach();
  }

  void OnPress(Vec2 at) {
    touched_ = true;
    HideGuide();
    if (game_->Over() || !game_->Press(at)) return;
    drawn_ = MakeLine();
    if (game_->Drawn()->from >= 0) ShowFree(true);
  }
  void OnMove(Vec2 at) {
    if (drawn_) Follow(game_->DragTo(at));
  }
  void OnLift() {
    touched_ = false;
    if (drawn_) Follow(game_->Lift());
  }
  void Follow(PipeGame::Move move) {
    if (auto* line = game_->Drawn()) return drawn_->Follow(line->stroke.points);
    ShowFree(false);
    if (move == PipeGame::Move::None || move == PipeGame::Move::Refused) return Drop();
    drawn_->Follow(game_->Lines().back().stroke.points);
    lines_.push_back(std::exchange(drawn_, nullptr));
    if (move == PipeGame::Move::Won) return ShowWater(), Win(4.5f, 5.5f);
    if (move == PipeGame::Move::Joined) return void(AudioSysManager::Instance()->PlaySound("YX_point_connection"));
    ShowMistake(game_->FailPos());
    late_ = CallLater(0.5f, {this, &UILevel::Retry}, true);
  }
  void Drop() {
    if (drawn_) Destroy(drawn_->node());
    drawn_ = nullptr;
  }
  void Retry() override {
    late_.Kill();
    game_->Reset();
    Drop();
    for (auto& line : lines_) Destroy(line->node());
    lines_.clear();
    HideGuide();
    rest_ = 0;
  }

  Ref<DrawnLine> MakeLine() {
    auto line = Copy(pattern_ ? pattern_ : Ref<Node>(line_), line_->Parent());
    line->SetActive(true);
    return line->GetOrAdd<DrawnLine>();
  }
  // Marks the openings to which the line may lead with rings.
  void ShowFree(bool show) {
    for (size_t i = 0; i < openings_.size(); ++i)
      openings_[i]->node()->Find("Ring")->SetActive(show && game_->IsFree(int32_t(i)));
  }

  // Lets the water run from the starts through everything that is connected, and fill the pools at the ends.
  void ShowWater() {
    const auto away = game_->Flow();
    int32_t farthest = 1;
    for (int32_t steps : away) farthest = std::max(farthest, steps);
    const float each = std::min(0.5f, 2.2f / float(farthest));
    AudioSysManager::Instance()->PlaySound("YX_waterpipes_waterflow");
    for (size_t i = 0; i < lines_.size(); ++i) {
      auto& line = game_->Lines()[i];
      const int32_t from = away[size_t(line.from)], to = away[size_t(line.to)];
      if (from < 0) continue;
      auto points = line.stroke.points;
      if (to < from) std::ranges::reverse(points);
      Ref<DrawnLine> shown = lines_[i];
      Count(0, 1, each,
            {shown.get(),
             [shown, points](float part) {
               const size_t seen = std::max<size_t>(2, size_t(part * float(points.size())));
               shown->FollowWith(shown->node()->Find("Water"), std::span(points).first(std::min(seen, points.size())));
             }})
          .SetEase(Ease::Linear)
          .SetDelay(each * float(std::min(from, to)))
          .OnStart({shown.get(), [shown] { shown->node()->Find("Water")->SetActive(true); }});
    }
    for (size_t i = 0; i < openings_.size(); ++i)
      if (game_->Connectors()[i].type == ConnectorType::End)
        Fill(openings_[i]->node()->GetAbove<PipeWrap>()->node(), each * float(away[i])).Detach();
  }
  Task<> Fill(Ref<Node> end, float wait) {
    co_await Milliseconds(1000.0 * wait);
    auto pool = end->Find<Animator>("Pool"), animal = end->Find<Animator>("Animal");
    if (!pool || !animal) co_return;
    pool->Play("Full");
    co_await Milliseconds(1000.0 * pool->ClipLength("Full"));
    pool->Play("Full_Idle");
    animal->Play("F_idle_water");
    co_await Milliseconds(1000.0 * animal->ClipLength("F_idle_water"));
    animal->Play("F_water");
  }

  // --- the lesson of the first two levels: a line that draws itself while nobody touches the board
  Task<> Teach() {
    if (Level().Id > 2) co_return;
    for (;; co_await NextFrame()) {
      if (touched_) rest_ = kGuideRest;
      rest_ -= Time().realDelta;
      if (touched_ || rest_ > 0 || game_->Over()) continue;
      for (auto& lesson : kLessons)
        if (lesson.level == Level().Id) co_await Show(lesson);
      HideGuide();
      rest_ = kGuideRest;
    }
  }
  Task<> Show(Lesson lesson) {
    Vec2 way[4];
    for (size_t i = 0; i < 4; ++i) {
      auto place = level_->Find(std::string("CanvasPipe/") + lesson.way[i]);
      if (!place) co_return;
      way[i] = Board().ToLocal(place->WorldPosition()).xy();
    }
    if (touched_ || !game_->IsFree(game_->ConnectorAt(way[0]))) co_return;
    std::vector<Vec2> points{way[0]};
    for (int i = 1; i <= kGuideSteps; ++i) points.push_back(BezierPoint3Rd(way, float(i) / kGuideSteps));
    guides_.push_back(MakeLine());
    co_await ShowWay(guides_.back(), points, kGuideSeconds);
  }
  void HideGuide() {
    for (auto& line : guides_)
      if (line) Destroy(line->node());
    guides_.clear();
    HideHand();
  }

  Ref<Node> level_, pattern_;
  std::vector<Ref<Connector>> openings_;
  std::optional<PipeGame> game_;
  Ref<DrawnLine> drawn_;
  std::vector<Ref<DrawnLine>> lines_, guides_;
  bool touched_ = false;
  Tween late_;         // restarts the level after a mistake
  float rest_ = 0.5f;  // seconds until the lesson shows (again)

  Bound<DrawArea> area_{this, "Board"};
  Bound<Node> line_{this, "Line"};
};
GAME_VIEW(UILevel);

using StatePipeGame = LevelState<UILevel, kGame>;
GAME_STATE(StatePipeGame);

}  // namespace
}  // namespace Pipe
