#include <algorithm>
#include <numeric>

#include "core/services/texts_service.h"
#include "engine/data/random.h"
#include "engine/motion/tween.h"
#include "engine/object/completion.h"
#include "engine/scene/template.h"
#include "engine/ui/label.h"
#include "liveops/boards/dice/windows.h"
#include "liveops/framework/event_popup.h"
#include "ui/fly/transform_fly.h"
#include "ui/notices/notice.h"
#include "ui/rewards/item_view.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int32_t kPairs = 8;
constexpr const char* kFaces[kPairs] = {"coin", "heart", "star", "snowflake", "magnet", "broom", "windmill", "clock"};

// Sixteen cards are shown for a moment, then the player turns up two at a time. The reward depends on the pairs found,
// however the game ends.
class FlopPopup : public EventPopup {
 public:
  static constexpr Address<FlopPopup> kAddress{"Activities/Monopoly/UIMonopolyGame"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(param);
    param_ = std::dynamic_pointer_cast<BoardWindowParam>(param);
    Deal();
    ShowSteps();
    Run().Detach();
  }
  Task<> OnViewClose() override {
    if (asks_) UIViewSystem::Instance()->Close<NoticeController>();
    End();
    param_ = nullptr;
    return EventPopup::OnViewClose();
  }

 private:
  LiveEvent& Event() override { return Board(); }
  struct Card {
    Ref<Node> node;
    int32_t face = 0;
    bool up = false, gone = false;
  };
  void Deal() {
    std::vector<int32_t> faces(kPairs * 2);
    for (int32_t i = 0; i < kPairs * 2; ++i) faces[size_t(i)] = i / 2;
    Chance().Shuffle(faces);
    Ref<Node> pattern = grid_->Child(0);
    for (int32_t face : faces) {
      auto node = Copy(pattern, grid_);
      node->SetName("Card" + std::to_string(cards_.size() + 1));
      node->Find<Image>("Face/Icon")->SetSprite(std::string("UIIconAllAtlas/") + kFaces[face]);
      node->Get<Button>()->Clicked.Add({this, [this, i = cards_.size()] { OnCard(i).Detach(); }});
      cards_.push_back({node, face});
    }
    pattern->SetActive(false);
  }
  // Halfway through the turn, the other side appears.
  Task<> Turn(size_t i, bool up) {
    Card& card = cards_[i];
    card.up = up;
    Ref<Node> node = card.node;
    co_await ScaleTo(node, Vec3{0, 1, 1}, 0.12f).SetEase(Ease::InQuad);
    node->Find("Face")->SetActive(up);
    co_await ScaleTo(node, 1.f, 0.12f).SetEase(Ease::OutQuad);
  }
  void TurnAll(bool up) {
    for (size_t i = 0; i < cards_.size(); ++i) Turn(i, up).Detach();
  }
  void ShowSteps() {
    const auto& game = Board().Game();
    int32_t reached = -1;
    for (size_t i = 0; i < game.Targets.size(); ++i)
      if (found_ >= game.Targets[i]) reached = int32_t(i);
    const bool rises = std::exchange(reached_, reached) < reached;
    if (rises) PlayUISound("Yx_Activity_TD_10");
    for (size_t i = 0; i < steps_->ChildCount(); ++i) {
      auto step = steps_->Child(i);
      step->SetActive(i < game.Targets.size());
      if (i >= game.Targets.size()) continue;
      ShowItem(step->Find("Item"), {game.RewardId[i], game.RewardCnt[i] * times_});
      step->Find<Label>("Target")->SetText(std::to_string(game.Targets[i]));
      step->Find("Selected")->SetActive(int32_t(i) == reached);
      step->Find("Times")->SetActive(times_ > 1);
      step->Find<Label>("Times/Text")->SetText("x" + std::to_string(times_));
      if (!rises || int32_t(i) != reached) continue;
      step->SetScale(1.25f);
      ScaleTo(step, 1.f, 0.35f).SetEase(Ease::OutBack);
    }
  }
  // The multiple of the roll flies to the prizes, which count up accordingly.
  Task<> Multiply(int32_t times) {
    if (times < 2) co_return;
    PlayUISound("Yx_Activity_TD_8");
    Ref<Node> flying = multiple_->node();
    multiple_->SetText("x" + std::to_string(times));
    flying->SetActive(true);
    flying->SetScale(0);
    co_await ScaleTo(flying, 1.f, 0.3f).SetEase(Ease::OutBack);
    co_await Seconds(0.3f);
    TransformFly::FlyData flight{.objCount = 1, .duration = 0.3f, .scaleAnimate = true, .scaleTo = 0.2f};
    Completion<bool> landed;
    TransformFly::FlyToTargetTransform(flying, steps_.get(), flying, nullptr, flying->Parent(), flight,
                                       {this, [landed](int32_t) { landed.Set(true); }});
    flying->SetActive(false);
    co_await landed;
    while (times_ < times) {
      ++times_;
      ShowSteps();
      co_await Seconds(0.4f / float(times));
    }
  }

  Task<> Count(int32_t seconds, int32_t loudFrom, const char* sound) {
    for (; seconds > 0 && !over_; --seconds) {
      time_->SetText(std::to_string(seconds));
      if (seconds <= loudFrom) {
        PlayUISound(sound);
        time_->node()->SetScale(1.5f);
        ScaleTo(time_->node(), 1.f, 0.3f);
      }
      co_await Seconds(1);
    }
  }
  Task<> Run() {
    co_await Seconds(0.4f);
    co_await Multiply(param_ ? param_->multiple : 1);
    TurnAll(true);
    text_->SetKey("&key.UI_monopoly_game_look");
    co_await Count(Board().Game().ShowTime, 99, "Yx_Activity_TD_13");
    TurnAll(false);
    text_->SetKey("&key.UI_monopoly_game_play");
    playing_ = true;
    co_await Count(Board().Game().PlayTime, 10, "Yx_Activity_TD_12");
    if (over_ || found_ == kPairs) co_return;
    how_ = "timeover";
    DoViewClose();
  }
  Task<> OnCard(size_t i) {
    if (!playing_ || over_ || cards_[i].up || cards_[i].gone || second_) co_return;
    PlayUISound("Yx_Activity_TD_9");
    if (first_ < 0) {
      first_ = int32_t(i);
      co_return co_await Turn(i, true);
    }
    second_ = true;
    const auto other = size_t(std::exchange(first_, -1));
    co_await Turn(i, true);
    if (cards_[i].face != cards_[other].face) {
      co_await Seconds(0.25f);
      Turn(other, false).Detach();
      co_await Turn(i, false);
      second_ = false;
      co_return;
    }
    second_ = false;
    ++found_;
    PlayUISound("Yx_Activity_TD_11");
    for (size_t card : {i, other}) {
      cards_[card].gone = true;
      ScaleTo(cards_[card].node, 0.f, 0.25f).SetEase(Ease::InBack);
    }
    ShowSteps();
    if (found_ < kPairs) co_return;
    how_ = "pass";
    co_await Seconds(0.5f);
    DoViewClose();
  }
  // Asks first, because leaving ends the game. The time runs on.
  Task<> OnCross() {
    asks_ = true;
    const bool leaves = co_await Confirm({.title = "&key.UI_POPUP_EXIT_Title",
                                          .text = "&key.UI_monopoly_game_leave",
                                          .ok = "&key.UI_POPUP_EXIT_BUTTON_Exit"});
    asks_ = false;
    if (leaves) DoViewClose();
  }
  void End() {
    if (std::exchange(over_, true)) return;
    auto won = Board().EndGame(found_, how_);
    if (param_ && param_->won) *param_->won = std::move(won);
  }

  std::shared_ptr<BoardWindowParam> param_;
  std::vector<Card> cards_;
  int32_t first_ = -1, found_ = 0, reached_ = -1, times_ = 1;
  bool second_ = false, playing_ = false, over_ = false, asks_ = false;
  const char* how_ = "quit";
  Bound<Node> grid_{this, "Root/Cards"};
  Bound<Node> steps_{this, "Root/Steps"};
  Bound<Label> time_{this, "Root/Time/Text"};
  Bound<Label> text_{this, "Root/TipsText"};
  Bound<Label> multiple_{this, "Root/Times"};
  Bound<Button> close_{this, "Root/CloseButton", &FlopPopup::OnCross};
};
GAME_VIEW(FlopPopup);

}  // namespace

void OpenPairs(std::shared_ptr<BoardWindowParam> param) { UIViewSystem::Instance()->Open<FlopPopup>(std::move(param)); }
