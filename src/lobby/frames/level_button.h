#pragma once
#include "core/enums/lobby.h"
#include "core/lobby_turn.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// The button that starts the next level. It shows the difficulty and the current winning streak.
class UILobbyMainViewLevelButton : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  // Shows the winning streak. Returns true if it has grown; the animation then holds the turn until it ends.
  bool TryShowGoldenHatter(LobbyTurn turn);

 protected:
  virtual int32_t Level() const;
  virtual int32_t Difficulty() const;  // 1 normal, 2 hard, 3 demon
  virtual bool IsSpecial() const;      // a special level replaces the next main level
  virtual int32_t Streak() const;      // levels won in a row, up to the number of marks
  virtual void Play();
  virtual UILobbyNavigationBarViewUIType Page() const { return UILobbyNavigationBarViewUIType::Main; }

 private:
  void OnPage(const struct LobbyNavigationActiveTypeEvent& page);
  void Teach();
  void RefreshUI();
  void OnSpecialLevel();
  void ShowMarks(int32_t count);
  void OnTap();
  Bound<engine::Button> levelButton_{this, "LevelButton", &UILobbyMainViewLevelButton::OnTap};
  Bound<engine::Label> levelText_{this, "LevelText"};
  Bound<engine::Image> tagIcon_{this, "LevelButton/TagIcon"};
  Bound<engine::Label> tagText_{this, "LevelButton/TagIcon/Text"};
  Bound<engine::Node> pullIcon_{this, "PullIcon"};
};

// The same for the screw puzzle.
class UIScrewLobbyMainLevelButton : public UILobbyMainViewLevelButton {
  int32_t Level() const override;
  int32_t Difficulty() const override { return 1; }
  bool IsSpecial() const override { return false; }
  int32_t Streak() const override { return 0; }
  void Play() override;
  UILobbyNavigationBarViewUIType Page() const override { return UILobbyNavigationBarViewUIType::ScrewGameMain; }
};
