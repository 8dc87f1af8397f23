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

// What a screen is told when it opens. Each that needs something has its own class.
struct UIViewParam {
  UIViewParam(LobbyTurn turn = {}) : turn(std::move(turn)) {}
  virtual ~UIViewParam() = default;
  LobbyTurn turn;  // of what the lobby shows of itself; the screen holds it while it is open
  // Asked for, before anything is shown, and again each time that it is. What the player earned is booked here.
  virtual void OnAsked() {}
  // The screen could not open: one is open already, or there is no template. Whatever must happen in any case (a
  // reward, an answer to the caller) happens here.
  virtual void OnNotOpened(const ViewKind&, const ViewParam& /*self*/) {}
};

// A screen's template, below Prefabs/UI/:   static constexpr Address<ShopPopup> kAddress{"UIShop/UIShopPopup"};
// It counts for that class alone, never for those derived from it.
template <class V>
struct Address {
  const char* path = "";
  const char* pad = "";  // used instead on screens that are nearly square
  bool mixGame = false;  // players with the mix lobby get it from Prefabs/UIScrewGame/
};

// What opening a class of screens needs to know.
struct ViewKind {
  std::string_view name;
  const char* address;
  const char* pad;
  bool mixGame;
  engine::Own<UIView> (*make)();
  ViewParam (*sample)();  // something to show when it is opened by hand; none: it does without a parameter
};

// A screen, or a part of one, around a node that was made from a template.
class UIView : public engine::Object, public Binds {
 public:
  virtual UIViewLayer ViewLayer() const { return UIViewLayer::Normal; }
  // What lies below can't be touched: nothing else opens by itself over it, and no lesson points below it.
  virtual bool TakesScreen() const { return false; }
  virtual void OnViewOpen(ViewParam) {}
  virtual void OnViewReady() {}          // when OnViewOpen of the very class is done: for what its bases do last
  virtual void OnLeft() {}               // it closes alone, not with all others: the player goes on where he is
  virtual engine::Task<> OnViewClose();  // the node is destroyed when it is done
  virtual void OnViewDestroy();
  virtual void OnViewUpdate(float deltaTime);

  engine::Ref<engine::Node> SceneObject() const { return sceneObject_; }
  engine::Ref<UIView> ParentView() const { return parentView_; }
  const ViewKind& Kind() const { return *kind_; }
  const std::vector<engine::Own<UIView>>& ChildViews() const { return childViews_; }
  void SetupView(const ViewKind& kind, engine::Ref<UIView> parent, engine::Ref<engine::Node> sceneObject);
  void SetSortingOrder(int32_t siblingIndex, int32_t& maxOrder);

 protected:
  void DoViewClose();  // this very view
  // A part of this view on a node of its own template, or made from another one. It lives as long as this view.
  template <class T>
  engine::Ref<T> AddChildView(engine::Ref<engine::Node> child, ViewParam param = nullptr);
  template <class T>
  engine::Ref<T> AddChildView(std::string_view templatePath, engine::Ref<engine::Node> parent,
                              ViewParam param = nullptr, bool isMixGameUI = false);
  void RemoveChildView(engine::Ref<UIView> child);
  engine::Ref<UIView> AddChild(const ViewKind& kind, engine::Ref<engine::Node> child, ViewParam param);
  static engine::Ref<engine::Node> MakeChild(std::string_view path, engine::Ref<engine::Node> parent, bool mixGame);
  void RefreshCanvases();  // after canvases were added
  void SetSortingOrder();  // as it was given last

  LobbyTurn turn_;  // goes with this screen, or on to the one that follows it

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

// Every class of screens registers itself, so that one test can open them all: GAME_VIEW(ShopPopup); in its .cpp. One
// that needs a parameter brings an example for that test and the debug window:   static ViewParam Sample();
const std::vector<const ViewKind*>& AllViewKinds();
bool RegisterView(const ViewKind& kind);
#define GAME_VIEW(Type) [[maybe_unused]] static const bool view_of_##Type = RegisterView(kViewKind<Type>)
