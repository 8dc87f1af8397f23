#include <algorithm>

#include "core/composition.h"
#include "core/scene/cell_container.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "minigames/common/level_state.h"
#include "minigames/oneline/one_line.h"
#include "minigames/oneline/one_line_game.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace OneLine {
namespace {

constexpr Color kTemplate = Color::Hex(0x5E738C), kDraw = Color::Hex(0xFFBE48), kSuccess = Color::Hex(0x63CC3E),
                kFailed = Color::Hex(0xFF5F60);
constexpr float kGuideSpeed = 40000, kTipSpeed = 22500;  // squared pixels per minute
constexpr float kReset = 0.5f;                           // seconds in which the bar runs back

// Clips of the little figure on the progress bar.
constexpr const char *kNormalIdle = "1", *kGoForward = "2", *kSwitchToCry = "3", *kCryGoBack = "4";

class OneLineGameView : public LevelScreen {
 public:
  static constexpr Address<OneLineGameView> kAddress{"UIOneLine/UILevel"};
  static ViewParam Sample() {
    static const OneLine::Level level{{.Id = 1, .ResourceId = 1, .ShowLevel = "1"}, 5};
    return std::make_shared<LevelScreenParam>(kGame, level);
  }

  void OnViewUpdate(float delta) override {
    LevelScreen::OnViewUpdate(delta);
    if (Won()) return;
    const float way = game_->Progress() - bar_->Value();
    if (game_->IsDrawing()) bar_->SetValue(bar_->Value() + std::clamp(way, -delta, delta));
    if (tipIn_ > 0) CountDown(delta);
    Teach(delta);
  }

 private:
  void Begin() override {
    figure_ = LoadFigure(Level().ResourceId);
    game_.emplace(figure_);
    const Vec2 size = figure_.Size.Vec();
    scale_ = std::min(float(kPicture.x) / size.x, float(kPicture.y) / size.y);
    Board().Rectangle()->SetSize(size);
    Board().SetScale(scale_);
    for (auto& edge : figure_.edges) MakeLine(edge.path, kTemplate);
    for (auto& edge : figure_.edges) over_.push_back(MakeLine(edge.path, kDraw));
    pegs_ = {peg_.get()};
    std::vector<Vec2> places;  // where the player has a choice, and where lines end
    for (auto& point : figure_.m_PointConfigs)
      if (point.Edges.size() != 2) places.push_back(Place(point.Position));
    if (places.empty())  // a ring has no such places, and looks better with pegs on its corners
      for (auto& point : figure_.m_PointConfigs) places.push_back(Place(point.Position));
    pegs_.UpdateWith(places, [this](Vec2 place, Node& peg) {
      peg.SetPosition(Vec3(place));
      peg.SetScale(1 / scale_);
    });
    area_->pressed = {this, &OneLineGameView::OnPress};
    area_->moved = {this, &OneLineGameView::OnMove};
    area_->lifted = {this, [this] { End(game_->Lift()); }};
    tipIn_ = static_cast<const OneLine::Level&>(Level()).TipAfterTime;
    tip_->node()->SetActive(tipIn_ > 0);
    if (tipIn_ > 0) CountDown(0);
    little_->Play(kNormalIdle);
    Show();
    if (Teaches()) guideIn_ = 1;
    // Save now, so that whatever was bought or granted just before is safe. Then nothing is saved until the player has
    // won, so that it can't disturb the drawing.
    StorageManager::Instance().SaveChanges();
    freeze_ = StorageManager::Instance().Freeze();
    // But allow saving when the player leaves the app, because they may never come back.
    Platform::Get().Paused.Add({this, [this](bool) { freeze_ = {}; }});
    Platform::Get().Quitting.Add({this, [this] { freeze_ = {}; }});
  }
  bool AsksToLeave() const override { return false; }
  bool MayRetry() const override { return false; }

  // --- the coordinates of the board are pixels from its middle
  Vec2 Place(Pixel at) const { return at.Vec() - figure_.Size.Vec() / 2; }
  Pixel PixelAt(Vec2 place) const {
    const Vec2 at = place + figure_.Size.Vec() / 2;
    return {int32_t(at.x), int32_t(at.y)};
  }
  // Every sixth of the first `count` pixels of a line, and the last of them.
  std::vector<Vec2> Places(const std::vector<Pixel>& path, size_t count, bool backwards) const {
    std::vector<Vec2> places;
    const auto add = [&](size_t i) { places.push_back(Place(path[backwards ? path.size() - 1 - i : i])); };
    for (size_t i = 0; i + 1 < count; i += 6) add(i);
    add(count - 1);
    return places;
  }
  Ref<DrawnLine> MakeLine(const std::vector<Pixel>& path, Color color) {
    auto line = Copy(line_)->GetOrAdd<DrawnLine>();
    line->node()->SetActive(true);
    auto renderer = line->node()->Find<LineRenderer>("Color");
    renderer->color = color;
    renderer->width = float(figure_.m_BrushSize * 2 + 1) * scale_;
    line->Follow(Places(path, path.size(), false));
    return line;
  }
  // Colours a line from its end `start` to the pixel `last`. If that is 0, shows no colour at all.
  void Paint(int32_t edge, Color color, int32_t start, int32_t last) {
    auto& line = over_[size_t(edge)];
    auto& path = figure_.edges[size_t(edge)].path;
    line->node()->SetActive(last > 0);
    if (last <= 0) return;
    line->node()->Find<LineRenderer>("Color")->color = color;
    line->Follow(Places(path, size_t(last) + 1, start != figure_.edges[size_t(edge)].a));
  }
  void Show(Color color = kDraw) {
    for (size_t i = 0; i < over_.size(); ++i) {
      const auto edge = int32_t(i);
      const auto& line = figure_.edges[i];
      if (game_->IsDrawn(edge))
        Paint(edge, color, line.a, int32_t(line.path.size()) - 1);
      else if (edge == game_->GetDrawingEdge())
        Paint(edge, color, game_->GetDrawingStartPoint(),
              line.GetPixelIndex(game_->GetDrawingStartPoint(), game_->Pen()));
      else
        Paint(edge, color, line.a, 0);
    }
    pen_->SetActive(game_->IsDrawing());
    if (game_->IsDrawing()) pen_->SetWorldPosition(Board().ToWorld(Vec3(Place(game_->Pen()))));
  }

  // --- the finger
  void OnPress(Vec2 at) {
    if (busy_ || Won()) return;
    if (guides_) StopWalk();  // a hint that the player asked for goes on
    if (!walker_) HideHand();
    guideIn_ = -1;
    finger_ = PixelAt(at);
    game_->BeginDraw(finger_);
    little_->Play(kGoForward);
    Sound();
    Show();
  }
  void OnMove(Vec2 at) {
    const Pixel now = PixelAt(at), moved = now - finger_;
    if (!game_->IsDrawing() || moved == Pixel{}) return;
    finger_ = now;
    const auto step = game_->Draw(moved);
    if (step == OneLineGame::Step::None) return;
    if (drawnAt_ > 0 && Time().realNow - drawnAt_ > 0.3) Sound();
    drawnAt_ = Time().realNow;
    Show();
    End(step);
  }
  void Sound() {
    auto& audio = *AudioSysManager::Instance();
    audio.StopSoundById(sound_);
    sound_ = audio.PlaySound("YX_oneline_draw");
  }
  void End(OneLineGame::Step step) {
    if (step == OneLineGame::Step::Won) {
      freeze_ = {};
      for (size_t i = 0; i < over_.size(); ++i)
        Paint(int32_t(i), kSuccess, figure_.edges[i].a, int32_t(figure_.edges[i].path.size()) - 1);
      pen_->SetActive(false);
      bar_->SetValue(1);
      little_->Play(kNormalIdle);
      StopWalk();
      ShowToy();
      Win(0, 1.6f);
    } else if (step == OneLineGame::Step::Lost) {
      StopWalk();
      ShowMistake(Place(game_->Pen()));
      Shake();
      Show(kFailed);
      RunBack().Detach();
    }
  }
  // Shows the toy that the player has drawn.
  void ShowToy() {
    if (figure_.Toy.empty()) return;
    toy_->SetSprite("OneLine/" + figure_.Toy);
    toy_->node()->SetActive(true);
    toy_->node()->SetScale(0.2f);
    ScaleTo(toy_->node(), 1, 0.5f).SetEase(Ease::OutBack);
  }
  Task<> RunBack() {
    busy_ = true;
    little_->Play(kSwitchToCry);
    co_await Milliseconds(1000.0 * little_->ClipLength(kSwitchToCry));
    little_->Play(kCryGoBack);
    co_await Change(bar_.get(), &Slider::Value, &Slider::SetValue, 0, kReset).SetEase(Ease::Linear);
    little_->Play(kNormalIdle);
    busy_ = false;
    TryAgain();
  }
  void Retry() override {
    game_->Reset();
    Show();
    if (guideIn_ < 0 && Teaches()) guideIn_ = 1;
  }

  // --- the hand that shows the way: by itself in the first two levels, later when the player asks for it
  bool Teaches() const { return Level().Id <= 2 && Model().GetPassTimes(Level().Id) == 0; }
  void CountDown(float delta) {
    tipIn_ -= delta;
    const bool on = tipIn_ <= 0;
    tip_->node()->Find("On")->SetActive(on);
    tip_->node()->Find("Off")->SetActive(!on);
    tip_->node()->Find("Time")->SetActive(!on);
    tipText_->SetText(Format("{0}s", std::lround(std::max(0.f, tipIn_))));
  }
  void OnTip() {
    if (tipIn_ > 0 || Won() || (walker_ && !guides_)) return;
    StopWalk();
    guideIn_ = -1;
    guides_ = false;
    walker_.emplace(figure_, kTipSpeed, false);
  }
  void Teach(float delta) {
    if (walker_) Walk(delta);
    if (guideIn_ <= 0 || walker_ || busy_) return;
    ShowHand(Place(figure_.Point(0).Position));  // waits where the line begins
    if ((guideIn_ -= delta) > 0) return;
    guideIn_ = 0;
    guides_ = true;
    walker_.emplace(figure_, kGuideSpeed, true);
  }
  void Walk(float delta) {
    const bool on = walker_->Step(delta);
    ShowHand(Place(walker_->At()));
    if (guides_) {
      for (int32_t edge : walker_->Done())
        Paint(edge, kDraw, figure_.edges[size_t(edge)].a, int32_t(figure_.edges[size_t(edge)].path.size()) - 1);
      Paint(walker_->Edge(), kDraw, walker_->Point(),
            figure_.edges[size_t(walker_->Edge())].GetPixelIndex(walker_->Point(), walker_->At()));
    }
    if (on) return;
    StopWalk();
    if (Teaches() && !game_->IsDrawing()) guideIn_ = 1;
  }
  void StopWalk() {
    if (!walker_) return;
    walker_.reset();
    HideHand();
    if (guides_) Show();
  }

  Figure figure_;
  std::optional<OneLineGame> game_;
  CellContainerWrapper<> pegs_;
  std::vector<Ref<DrawnLine>> over_;  // the part of each line that is drawn
  std::optional<Walker> walker_;
  bool guides_ = false, busy_ = false;
  float guideIn_ = -1, tipIn_ = 0;  // seconds
  float scale_ = 1;                 // of the board, so that figures of any size fill the sheet
  Pixel finger_;
  double drawnAt_ = 0;
  int32_t sound_ = 0;
  Guard freeze_;

  Bound<DrawArea> area_{this, "Board"};
  Bound<Node> line_{this, "Line"};
  Bound<Node> pen_{this, "Pen"};
  Bound<Node> peg_{this, "Peg"};
  Bound<Image> toy_{this, "Toy"};
  Bound<Slider> bar_{this, "Slider"};
  Bound<Animator> little_{this, "Little"};
  Bound<Button> tip_{this, "TipsButton", &OneLineGameView::OnTip};
  Bound<Label> tipText_{this, "TimeText"};
};
GAME_VIEW(OneLineGameView);

using StateOneLineGame = LevelState<OneLineGameView, kGame>;
GAME_STATE(StateOneLineGame);

}  // namespace
}  // namespace OneLine
