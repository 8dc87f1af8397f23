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

// Base class of the screens of mini-game levels: everything that they have in common around the board. Their templates
// use the part UILittleGame/Board.
class LevelScreen : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  bool Begun() const { return begun_; }  // false: the level couldn't be built

 protected:
  virtual void Begin() = 0;  // builds the level; throws if that is impossible
  virtual void Retry() {}
  virtual bool MayRetry() const { return true; }
  virtual bool AsksToLeave() const { return true; }
  virtual void OnBack();  // called by the close button; leads home unless the level is won
  virtual void AskToGoHome() { AskToLeave({this, &LevelScreen::Leave}); }
  virtual WaysOn WaysFromWin() { return {}; }
  static void AskToLeave(engine::Callback<void()> leave, std::string title = "&key.UI_findfriend_leavetitle",
                         std::string text = "&key.UI_findfriend_leavedesc",
                         std::string stay = "&key.UI_findfriend_continue", std::string go = "&key.UI_findfriend_leave");
  void Leave();
  void GoHomeThen(std::function<void()> then);
  // Tells the player that something here needs more won main levels. Offers to go home and, with opensLevel, on to the
  // next level.
  void OfferToPlayOn(std::string text, bool opensLevel = true);

  void SetTitle(std::string_view title) { title_->SetText(title); }  // shows this instead of the level's number
  MiniGameModel& Model() const;
  const MiniGameLevel& Level() const { return param_->level; }
  engine::Node& Board() const { return *board_; }

  // Call this on the last move. It books the win immediately; what follows only shows it, and a tap skips that.
  // `fireworks` and `popup` are the seconds until these appear.
  void Win(float fireworks, float popup);
  bool Won() const { return won_; }
  void ShowFireworks(bool on) { fireworks_->SetActive(on); }
  void OfferVibrate(bool on) { vibrate_->node()->SetActive(on); }  // shows or hides the switch for vibration
  // Marks a mistake on the board, with its sound. The statistics count it as a failure.
  void ShowMistake(engine::Vec2 at, const char* sound = "YX_oneline_fail");
  static void Shake();  // one short vibration, unless the player has switched it off
  void ShowHand(engine::Vec2 at, float scale = 1);
  void HideHand() { hand_->SetActive(false); }
  // Lets a line draw itself, with the hand at its tip. Ends early if the line is destroyed.
  engine::Task<> ShowWay(engine::Ref<DrawnLine> line, std::vector<engine::Vec2> way, float seconds);
  // Call this after a failure. Starts the level again. If it was won before and today's free replays are used up, asks
  // whether to watch a video for it.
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
  Bound<engine::Button> retry_{this, "RetryButton", &LevelScreen::OnRetry, kOptional};
  Bound<engine::Button> vibrate_{this, "VibrateButton", &LevelScreen::OnVibrate};
  Bound<engine::Node> vibrateOff_{this, "VibrateOff"};
  Bound<engine::Node> mistake_{this, "X"};
  Bound<engine::Node> right_{this, "Right"};
  Bound<engine::Node> fireworks_{this, "vfx_fireworks"};
  Bound<engine::Node> hand_{this, "GuideHand"};
};
