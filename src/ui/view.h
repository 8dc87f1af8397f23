#pragma once
#include <memory>
#include <string_view>
#include <vector>
#include "core/lobby_turn.h"
#include "core/sub_system.h"
#include "ui/bound.h"

namespace engine {
class Canvas;
}
class UIView;
class UIViewSystem;

// From bottom to top.
enum class UIViewLayer : int32_t {
  None,
  Lobby,
  Normal,
  Guide,
  BindReward,
  Tips,
  Notice,
  UnPaymentsNotice,
  ChooseProgress,
  Waiting,
  NetNotice,
  Loading,
  TopNotice,
  Max,
};

struct ViewKind;
struct UIViewParam;
using ViewParam = std::shared_ptr<UIViewParam>;

// The parameter with which a screen opens. Screens that need one derive a class of their own.
struct UIViewParam {
  UIViewParam(LobbyTurn turn = {}) : turn(std::move(turn)) {}
  virtual ~UIViewParam() = default;
  LobbyTurn turn;  // the lobby's turn, if the lobby shows the screen by itself; held while it is open
  // Called whenever the screen is requested, so maybe several times, and before anything is shown. Book here what the
  // player has earned.
  virtual void OnAsked() {}
  // Called if the screen doesn't open: one is open already, there is no template, or CloseAll() came first. Do whatever
  // must happen in any case here, such as a reward or an answer to the caller.
  virtual void OnNotOpened(const ViewKind&, const ViewParam& /*self*/) {}
};

// The template of a screen, below Prefabs/UI/:
//   static constexpr Address<ShopPopup> kAddress{"UIShop/UIShopPopup"};
// It applies only to this class, not to derived ones.
template <class V>
struct Address {
  const char* path = "";
  const char* pad = "";  // used instead on screens that are nearly square
  bool mixGame = false;  // players with the mix lobby get it from Prefabs/UIScrewGame/
};

// What is needed to open a class of screens.
struct ViewKind {
  std::string_view name;
  const char* address;
  const char* pad;
  bool mixGame;
  engine::Own<UIView> (*make)();
  ViewParam (*sample)();  // an example for tests and the debug window; null: it needs no parameter
};

// A screen or a part of one. It controls a node that was created from a template.
class UIView : public engine::Object, public Binds {
 public:
  virtual UIViewLayer ViewLayer() const { return UIViewLayer::Normal; }
  // Returns true if nothing below this screen can be touched. Then no other screen opens by itself above it, and no
  // lesson points at anything below it.
  virtual bool TakesScreen() const { return false; }
  virtual void OnViewOpen(ViewParam) {}
  virtual void OnViewReady() {}          // after OnViewOpen of the most derived class: for the last steps of its bases
  virtual void OnLeft() {}               // closed, but not by CloseAll(): the player stays where they are
  virtual engine::Task<> OnViewClose();  // the node is destroyed afterwards
  virtual void OnViewDestroy();
  virtual void OnViewUpdate(float deltaTime);

  engine::Ref<engine::Node> SceneObject() const { return sceneObject_; }
  engine::Ref<UIView> ParentView() const { return parentView_; }
  const ViewKind& Kind() const { return *kind_; }
  const std::vector<engine::Own<UIView>>& ChildViews() const { return childViews_; }
  void SetupView(const ViewKind& kind, engine::Ref<UIView> parent, engine::Ref<engine::Node> sceneObject);
  void SetSortingOrder(int32_t siblingIndex, int32_t& maxOrder);

 protected:
  void DoViewClose();  // closes only this view, even if another of its class is open
  // Adds a part to this view, on a node of its template or on a new one from another template. It lives as long as this
  // view.
  template <class T>
  engine::Ref<T> AddChildView(engine::Ref<engine::Node> child, ViewParam param = nullptr);
  template <class T>
  engine::Ref<T> AddChildView(std::string_view templatePath, engine::Ref<engine::Node> parent,
                              ViewParam param = nullptr, bool isMixGameUI = false);
  void RemoveChildView(engine::Ref<UIView> child);
  engine::Ref<UIView> AddChild(const ViewKind& kind, engine::Ref<engine::Node> child, ViewParam param);
  static engine::Ref<engine::Node> MakeChild(std::string_view path, engine::Ref<engine::Node> parent, bool mixGame);
  void RefreshCanvases();  // call this after adding canvases
  void SetSortingOrder();  // applies the last order again

  LobbyTurn turn_;  // ends with this screen, or is passed on to the one that follows it

 private:
  friend class UIViewSystem;
  void OpenWith(ViewParam param);
  const ViewKind* kind_ = nullptr;
  engine::Ref<UIView> parentView_;
  engine::Ref<engine::Node> sceneObject_;
  std::vector<engine::Ref<engine::Canvas>> canvases_;
  std::vector<int32_t> originSortingOrder_;
  std::vector<engine::Own<UIView>> childViews_;
  int32_t siblingIndex_ = 0;
};

namespace detail {
template <class V>
constexpr ViewKind KindOfView() {
  ViewKind kind{engine::detail::TypeName<V>(), "", "", false, [] { return engine::Own<UIView>(new V); }, nullptr};
  if constexpr (requires { V::kAddress; })
    if constexpr (std::is_same_v<std::remove_const_t<decltype(V::kAddress)>, Address<V>>) {
      kind.address = V::kAddress.path;
      kind.pad = V::kAddress.pad;
      kind.mixGame = V::kAddress.mixGame;
    }
  if constexpr (requires { V::Sample(); }) kind.sample = &V::Sample;
  return kind;
}
}  // namespace detail
template <class V>
inline const ViewKind kViewKind = detail::KindOfView<V>();

template <class T>
engine::Ref<T> UIView::AddChildView(engine::Ref<engine::Node> child, ViewParam param) {
  return static_cast<T*>(AddChild(kViewKind<T>, child, std::move(param)).get());
}
template <class T>
engine::Ref<T> UIView::AddChildView(std::string_view path, engine::Ref<engine::Node> parent, ViewParam param,
                                    bool mixGame) {
  auto made = MakeChild(path, parent, mixGame);
  return made ? AddChildView<T>(made, std::move(param)) : nullptr;
}

// Every class of screens is registered by GAME_VIEW(ShopPopup); in its .cpp file, so that one test can open them all. A
// screen that needs a parameter has an example of it for that test and the debug window:
//   static ViewParam Sample();
const std::vector<const ViewKind*>& AllViewKinds();
bool RegisterView(const ViewKind& kind);
#define GAME_VIEW(Type) [[maybe_unused]] static const bool viewOf_##Type = RegisterView(kViewKind<Type>)
