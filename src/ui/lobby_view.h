#pragma once
#include "core/enums/lobby.h"
#include "engine/object/guard.h"
#include "engine/scene/node.h"
#include "ui/view.h"

class UILobbyMainViewLevelButton;

// The lobby as the rest of the game sees it, whichever lobby the player has. CommonUtils::TryGetLobbyView finds it.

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
  virtual void Hide() = 0;  // out of view, but still open
  // While this is held, the lobby stays hidden even if other code lets it come back, because something else needs its
  // place.
  static inline engine::Holds staysAway;
};
