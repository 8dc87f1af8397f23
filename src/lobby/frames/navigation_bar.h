#pragma once
#include <vector>
#include "core/events/lobby.h"
#include "engine/motion/tween.h"
#include "ui/lobby_view.h"

struct RedPointEvent;

struct NavigationBarParam : UIViewParam {
  using Type = UILobbyNavigationBarViewUIType;
  std::vector<Type> tabs;                   // from left to right
  Type first = Type::Main;                  // shown when it opens
  float wide = 1;                           // width of the selected tab, relative to the others
  engine::Ref<engine::Node> offsetRoot;     // parent of the pages, which lie side by side in the order of the tabs
  engine::Callback<bool(Type)> beforePage;  // creates the page; returns false if it isn't available
  engine::Callback<void(Type)> afterPage;   // called when the page has stopped sliding
};

// The lobby's tabs. A tap slides the pages, and the home world with them.
class UILobbyNavigationBarView : public UIView, public IUILobbyNavBarView {
 public:
  using Type = UILobbyNavigationBarViewUIType;
  void OnViewOpen(ViewParam param) override;
  void OnViewDestroy() override;

  engine::Ref<engine::Node> GetMainTopView() const override { return TabOf(Type::Main); }
  Type GetUIType() const override { return curUIType_; }
  void NavigationBarOnClick(Type type, bool isClicked, bool immediately = false);
  void SlideWorldWithPages(bool slides);  // false: the home world fills the screen

 private:
  engine::Ref<engine::Node> TabOf(Type type) const;
  int32_t IndexOf(Type type) const;  // -1: this lobby has no such tab
  void OnTab(Type type);
  void OnJump(const JumpToLobbyNavigationTypeEvent& jump);
  void RefreshLivesBankRedTag();
  void OnRedPoint(const RedPointEvent& point);
  void Slide(float part);
  float WorldAside() const;       // as a part of the screen's width; below 0: to the left
  bool StartPageList(Type type);  // true: the page's list of windows has started

  std::shared_ptr<NavigationBarParam> paramData_;
  Type curUIType_ = Type::Main;
  struct Tab {
    engine::Ref<engine::Node> node;
    float from = 0, to = 0, now = 0;  // how far it is selected, 0 to 1: before, after and during a slide
  };
  std::vector<Tab> tabs_;
  float pageFrom_ = 0, pageTo_ = 0, page_ = 0;
  engine::Tween tween_;
  Bound<engine::Node> root_{this, "Root"};
  Bound<engine::Node> bgSelect_{this, "BGSelect"};
};
