#pragma once
#include <string>
#include <vector>
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "ui/lobby_view.h"

// Where the player starts his next level, between two columns of buttons that the features have registered.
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
    std::vector<std::string> order;  // as it stands now
  };
  void OpenEntries();
  void Sort();
  bool ClaimsBeyond(const Column& column, bool above) const;  // on buttons out of sight
  int32_t ColumnOf(const std::string& button) const;          // -1: it has no row
  void OnShow(const struct LobbyMainShowStateEvent& event);

  const LobbyPages page_;
  Column columns_[2];
  std::vector<engine::Ref<LobbyEntry>> entries_;
  engine::Ref<UILobbyMainViewLevelButton> levelButton_;
  Bound<engine::Node> levelGroup_{this, "LevelGroup"};
};
