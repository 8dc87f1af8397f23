#pragma once
#include <string>
#include <vector>
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "ui/lobby_view.h"

// The page on which the player starts the next level. On each side is a column of buttons that features have
// registered.
class LobbyMainPage : public UIView, public IUILobbyMainView {
 public:
  explicit LobbyMainPage(LobbyPages page) : page_(page) {}
  void OnViewOpen(ViewParam param) override;
  void OnViewUpdate(float deltaTime) override;

  engine::Ref<UILobbyMainViewLevelButton> LevelButtonView() const override { return levelButton_; }

 private:
  struct Column {
    engine::Ref<engine::ScrollView> view;
    engine::Ref<engine::Node> content, up, down;
    std::vector<std::string> order;                  // present order of the buttons
    std::vector<engine::Ref<engine::Node>> buttons;  // the visible ones, from the top
  };
  void OpenEntries();
  void Sort();
  engine::Ref<LobbyEntry> EntryOf(const engine::Ref<engine::Node>& button) const;
  void WatchMoves(Column& column);
  bool ClaimsBeyond(const Column& column, bool above) const;  // true if a button out of sight has something to claim
  int32_t ColumnOf(const std::string& button) const;          // 0 left, 1 right, -1 if the button has no row
  void OnShow(const struct LobbyMainShowStateEvent& event);

  const LobbyPages page_;
  Column columns_[2];
  std::vector<engine::Ref<LobbyEntry>> entries_;
  engine::Ref<UILobbyMainViewLevelButton> levelButton_;
  Bound<engine::Node> levelGroup_{this, "LevelGroup"};
};
