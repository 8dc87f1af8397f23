#pragma once
#include "core/enums/lobby.h"
#include "core/lobby_turn.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// The way into the next level, with its difficulty and how many levels were won in a row.
class UILobbyMainViewLevelButton : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  // The wins in a row, if there are any. True: they grow for the player to see, and hold the turn meanwhile.
  bool TryShowGoldenHatter(LobbyTurn turn);

 protected:
  virtual int32_t Level() const;
  virtual int32_t Difficulty() const;  // 1 normal, 2 hard, 3 demon
  virtual bool IsSpecial() const;      // an event's level takes the place of the next one
  virtual int32_t Streak() const;      // won in a row, as far as marks show it
  virtual void Play();
  virtual UILobbyNavigationBarViewUIType Page() const { return UILobbyNavigationBarViewUIType::Main; }

 private:
  void OnPage(const struct LobbyNavigationActiveTypeEvent& page);
  void Teach();
  void RefreshUI();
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
