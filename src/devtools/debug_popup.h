#pragma once
#include <string>
#include <vector>
#include "core/debug_options.h"
#include "engine/ui/button.h"
#include "ui/popup.h"

// The options of all features, by groups and menus: "[活动]收集活动" is the menu 收集 in the group 活动.
struct DebugMenu {
  std::string category, caption;
  std::vector<DebugOption> options;
};
struct DebugGroup {
  std::string name;
  std::vector<DebugMenu> menus;
};
std::vector<DebugGroup> SortDebugOptions(const std::vector<DebugCategory>& categories);

// Shows three columns: groups, their menus, and the options of one menu. Values are read when their menu is selected.
class UIDebugPopup : public UIPopup {
 public:
  static constexpr Address<UIDebugPopup> kAddress{"UIDebug/UIDebug"};
  void OnViewOpen(ViewParam param) override;

 private:
  using Rows = std::vector<engine::Ref<engine::Node>>;
  void OnCloseButtonClicked() { DoViewClose(); }
  void AddMenuGroupBtn();
  void AddMenuButton(const DebugGroup& group);
  void RefreshDebugButtonShow(const DebugMenu& menu);
  void AddOption(const DebugOption& option);
  engine::Ref<engine::Node> AddRow(engine::Ref<engine::Node> pattern, std::string_view text, Rows& rows);
  static void Clear(Rows& rows);
  static void Select(const Rows& rows, size_t chosen);

  std::vector<DebugGroup> options_;
  Rows groups_, menus_, rows_;
  Bound<engine::Button> closeButton_{this, "CloseButton", &UIDebugPopup::OnCloseButtonClicked};
  Bound<engine::Node> menuGroupItem_{this, "Root/MenuPlusGroup/MenuScrollView/Viewport/Content/MenuPlusButton"};
  Bound<engine::Node> menuItem_{this, "Root/MenuGroup/MenuScrollView/Viewport/Content/MenuButton"};
  Bound<engine::Node> debugItem_{this, "Root/InsideGroup/ScrollView/Viewport/Content/DebugButton"};
  Bound<engine::Node> debugInput_{this, "Root/InsideGroup/ScrollView/Viewport/Content/DebugInput"};
  Bound<engine::Node> debugText_{this, "Root/InsideGroup/ScrollView/Viewport/Content/DebugText"};
};
