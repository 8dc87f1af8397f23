#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include "ui/view.h"

// Opens, finds, orders and closes the game's screens: at most one of each class.
class UIViewSystem : public GlobalSystem<UIViewSystem>, public IInitable, public IUpdatable {
 public:
  void Release() override { CloseAll({}); }

  template <class T>
  engine::Ref<T> Open(ViewParam param = nullptr, std::string_view address = "") {
    return static_cast<T*>(Open(kViewKind<T>, std::move(param), address).get());
  }
  // Opens a screen at the end of this frame. Until then, touches are ignored.
  template <class T>
  void OpenLastFrame(ViewParam param = nullptr) {
    OpenLater(kViewKind<T>, std::move(param)).Detach();
  }
  template <class T>
  engine::Ref<T> Get() const {  // exactly of this class; null once it is closing
    return static_cast<T*>(Get(kViewKind<T>).get());
  }
  template <class T>
  void Close() {
    Close(kViewKind<T>);
  }

  engine::Ref<UIView> Open(const ViewKind& kind, ViewParam param = nullptr, std::string_view address = "");
  // For screens of higher folders, by the name of their class: "SettingsPopup". Returns null if there is no such class.
  engine::Ref<UIView> Open(std::string_view className, ViewParam param = nullptr);
  // Opens a screen as soon as the open one of its class has closed. If CloseAll() comes first, calls the parameter's
  // OnNotOpened() instead.
  void OpenAfter(const ViewKind& kind, ViewParam param) { waiting_.emplace_back(&kind, std::move(param)); }
  engine::Ref<UIView> Get(const ViewKind& kind) const;
  void Close(const ViewKind& kind);
  void Close(engine::Ref<UIView> view);  // does nothing if it is already closing
  void CloseAll(const std::vector<UIViewLayer>& excludeLayer);
  engine::Task<> OnClose(engine::Own<UIView> view);
  void SortLayer();
  bool IsTaken() const;  // TakesScreen() is true for an open screen
  bool HasPopup() const;
  void Update(float deltaTime) override;
  std::vector<engine::Ref<UIView>> OpenViews() const;  // from bottom to top

  // Creates the node of a screen from its template, which may depend on the player's lobby. The launch sets
  // isMixGamePlayer.
  static engine::Ref<engine::Node> Instantiate(const ViewKind& kind, std::string_view address,
                                               engine::Ref<engine::Node> parent);
  static inline bool (*isMixGamePlayer)() = nullptr;

 private:
  engine::Task<> OpenLater(std::reference_wrapper<const ViewKind> kind, ViewParam param);
  void OpenNext(const ViewKind& kind);
  std::vector<engine::Own<UIView>> windows_[size_t(UIViewLayer::Max)];
  std::vector<std::pair<const ViewKind*, ViewParam>> waiting_;
};

// Opens a window that needs only the lobby's turn. Returns false if it didn't open; then the turn is over.
inline bool OpenInTurn(const ViewKind& window, LobbyTurn turn) {
  return bool(UIViewSystem::Instance()->Open(window, std::make_shared<UIViewParam>(std::move(turn))));
}
template <class V>
bool OpenInTurn(LobbyTurn turn) {
  return OpenInTurn(kViewKind<V>, std::move(turn));
}

// Opens a window that a feature shows by itself, if PopsUp() says that it is due. OnPopped() is called only after it
// has opened, so a window that couldn't open comes again later.
template <class Feature, std::invocable<LobbyTurn> Open>
bool OpenWhenDue(Feature&& feature, LobbyTurn turn, Open open) {
  if (!feature.PopsUp() || !open(std::move(turn))) return false;
  feature.OnPopped();
  return true;
}
template <class Feature>
bool OpenWhenDue(Feature&& feature, LobbyTurn turn, const ViewKind& window) {
  return OpenWhenDue(feature, std::move(turn), [&](LobbyTurn its) { return OpenInTurn(window, std::move(its)); });
}
template <class V, class Feature>
bool OpenWhenDue(Feature&& feature, LobbyTurn turn) {
  return OpenWhenDue(feature, std::move(turn), kViewKind<V>);
}
