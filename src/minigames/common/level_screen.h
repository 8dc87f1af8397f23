#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "minigames/common/draw_area.h"
#include "minigames/common/drawn_line.h"
#include "minigames/common/ends.h"
#include "minigames/hub/mini_game_model.h"
#include "ui/view.h"

struct LevelScreenParam : UIViewParam {
  LevelScreenParam(const MiniGame& game, const MiniGameLevel& level) : game(game), level(level) {}
  const MiniGame& game;
  const MiniGameLevel& level;
};

// The screen of a mini-game's level: what all of them do alike around their boards. It stands on the part
// UILittleGame/Board.
class LevelScreen : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  bool Begun() const { return begun_; }  // false: its level can't be played

 protected:
  virtual void Begin() = 0;  // builds the level; throws when that can't be
  virtual void Retry() {}
  virtual bool MayRetry() const { return true; }
  virtual bool AsksToLeave() const { return true; }
  virtual void OnBack();  // the button; home unless it was won
  virtual WaysOn WaysFromWin() { return {}; }
  static void AskToLeave(engine::Callback<void()> leave, std::string title = "&key.UI_findfriend_leavetitle",
                         std::string text = "&key.UI_findfriend_leavedesc");
  void Leave();
  void GoHomeThen(std::function<void()> then);
  // Something here waits for levels that are won elsewhere. Home, and there to the next one.
  void OfferToPlayOn(std::string text, bool opensLevel = true);

  void SetTitle(std::string_view title) { title_->SetText(title); }  // in place of the level's number
  MiniGameModel& Model() const;
  const MiniGameLevel& Level() const { return param_->level; }
  engine::Node& Board() const { return *board_; }

  // The last move was made. The win is booked in this call; the rest only shows it, and a tap skips that.
  void Win(float fireworks, float popup);
  bool Won() const { return won_; }
  void ShowFireworks(bool on) { fireworks_->SetActive(on); }
  void OfferVibrate(bool on) { vibrate_->node()->SetActive(on); }  // its switch
  // On the board, with its sound; counts as lost.
  void ShowMistake(engine::Vec2 at, const char* sound = "YX_oneline_fail");
  static void Shake();  // one short buzz, unless he wants none
  void ShowHand(engine::Vec2 at);
  void HideHand() { hand_->SetActive(false); }
  // A line draws itself with the hand at its tip, while it lives.
  engine::Task<> ShowWay(engine::Ref<DrawnLine> line, std::vector<engine::Vec2> way, float seconds);
  // After a failure that costs a replay: once more, or the question whether to watch a video for it.
  void TryAgain();

 private:
  engine::Task<> Celebrate(float fireworks, float popup);
  engine::Task<> WaitOrTap(float seconds);
  void OnClose() { OnBack(); }
  void OnRetry();
  void OnVibrate();
  void ShowVibrate();
  std::shared_ptr<LevelScreenParam> param_;
  std::vector<ItemData> rewards_;
  bool begun_ = false, won_ = false, left_ = false;
  double wonAt_ = 0;

  Bound<engine::Node> board_{this, "Board"};
  Bound<engine::Label> title_{this, "LevelText"};
  Bound<engine::Button> close_{this, "CloseButton", &LevelScreen::OnClose};
  Bound<engine::Button> retry_{this, "RetryButton", &LevelScreen::OnRetry, kMayMiss};
  Bound<engine::Button> vibrate_{this, "VibrateButton", &LevelScreen::OnVibrate};
  Bound<engine::Node> vibrateOff_{this, "VibrateOff"};
  Bound<engine::Node> mistake_{this, "X"};
  Bound<engine::Node> right_{this, "Right"};
  Bound<engine::Node> fireworks_{this, "vfx_fireworks"};
  Bound<engine::Node> hand_{this, "GuideHand"};
};
