#pragma once
#include "core/lobby_turn.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "ui/view.h"

// The way into the next level of the triple match, with its difficulty and how many levels were won in a row.
class UILobbyMainViewLevelButton : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  // The wins in a row, if there are any. True: they grow for the player to see, and hold the turn meanwhile.
  bool TryShowGoldenHatter(LobbyTurn turn);

 private:
  void RefreshUI();
  void OnTap();
  Bound<engine::Button> levelButton_{this, "LevelButton", &UILobbyMainViewLevelButton::OnTap};
  Bound<engine::Label> levelText_{this, "LevelText"};
  Bound<engine::Image> tagIcon_{this, "LevelButton/TagIcon"};
  Bound<engine::Label> tagText_{this, "LevelButton/TagIcon/Text"};
  Bound<engine::Node> pullIcon_{this, "PullIcon"};
};
