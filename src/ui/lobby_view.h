#pragma once
#include "core/enums/lobby.h"
#include "engine/object/guard.h"
#include "engine/scene/node.h"
#include "ui/view.h"

class UILobbyMainViewLevelButton;

// What the rest of the game sees of the lobby, whichever the player has. CommonUtils::TryGetLobbyView finds it.

class IUILobbyNavBarView {
 public:
  virtual ~IUILobbyNavBarView() = default;
  virtual engine::Ref<engine::Node> GetMainTopView() const = 0;  // rewards fly there
  virtual UILobbyNavigationBarViewUIType GetUIType() const = 0;
};

class IUILobbyMainView {
 public:
  virtual ~IUILobbyMainView() = default;
  virtual engine::Ref<UILobbyMainViewLevelButton> LevelButtonView() const = 0;
};

class IUILobbyView {
 public:
  virtual ~IUILobbyView() = default;
  virtual IUILobbyMainView* MainView() const = 0;
  virtual IUILobbyNavBarView* NavBarView() const = 0;
  virtual void Show() = 0;
  virtual void Hide() = 0;  // out of view, still open
  // While anybody holds it the lobby doesn't come back into view, whoever lets it: something needs its place.
  static inline engine::Holds staysAway;
};
