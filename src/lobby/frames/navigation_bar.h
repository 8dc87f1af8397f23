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
  float wide = 1;                           // the chosen tab's width, the others' being 1
  engine::Ref<engine::Node> offsetRoot;     // the pages, side by side like the tabs
  engine::Callback<bool(Type)> beforePage;  // makes the page; false: it isn't there
  engine::Callback<void(Type)> afterPage;   // when it has come to a stand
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
  void ShowWorld(bool shown);  // the camera looks past the home world on the other pages

 private:
  engine::Ref<engine::Node> TabOf(Type type) const;
  int32_t IndexOf(Type type) const;  // -1: this lobby has no such tab
  void OnTab(Type type);
  void OnJump(const JumpToLobbyNavigationTypeEvent& jump);
  void RefreshLivesBankRedTag();
  void OnRedPoint(const RedPointEvent& point);
  void Slide(float part);
  bool ChooseChain(Type type);  // true: a list of its own began

  std::shared_ptr<NavigationBarParam> paramData_;
  Type curUIType_ = Type::Main;
  struct Tab {
    engine::Ref<engine::Node> node;
    float from = 0, to = 0, now = 0;  // how much it is the chosen one
  };
  std::vector<Tab> tabs_;
  float pageFrom_ = 0, pageTo_ = 0, page_ = 0;
  engine::Tween tween_;
  Bound<engine::Node> root_{this, "Root"};
  Bound<engine::Node> bgSelect_{this, "BGSelect"};
};
