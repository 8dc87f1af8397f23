#pragma once
#include <atomic>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <vector>
#include "core/events.h"
#include "core/manager.h"
#include "engine/data/type_name.h"
#include "engine/object/callback.h"

// The event bus, over which features talk to each other. A queued event is delivered in the next Events stage of the
// main loop, in order. It is dropped if nothing listens to its name when it is raised. An exception in one listener
// doesn't affect the others.
class EventDispatcher : public Manager<EventDispatcher> {
 public:
  using Listener = engine::Callback<void(const BaseEvent&)>;

  // Other threads may call this too, once the dispatcher exists. The game creates it when it starts.
  static EventDispatcher& Instance() {
    auto* bus = bus_.load(std::memory_order_acquire);
    return bus ? *bus : Manager::Instance();
  }

  // Listeners are called in the order of registration; one that is registered twice is called twice. Removing takes out
  // the last equal one: the same method of the same owner. A listener whose owner is gone need not be removed.
  void AddEventListener(std::string_view name, Listener listener);
  void RemoveEventListener(std::string_view name, const Listener& listener);
  // The same for a method without parameters:  AddEventListener("LobbyRefreshShow", this, &Gate::Refresh)
  template <class O, class C, class R>
  void AddEventListener(std::string_view name, O* owner, R (C::*method)()) {
    AddEntry(name, Entry::Of(owner, method, [owner, method](const BaseEvent&) { (void)(owner->*method)(); }));
  }
  template <class O, class C, class R>
  void RemoveEventListener(std::string_view name, O* owner, R (C::*method)()) {
    RemoveEntry(name, Entry::Of(owner, method, nullptr));
  }
  // The same for an event with its own class:  Listen(this, &Counter::OnEnergy)
  template <class O, class C, class E>
  void Listen(O* owner, void (C::*method)(const E&)) {
    AddEntry(E::kName, Entry::Of(owner, method, [owner, method](const BaseEvent& event) {
               auto* own = event.As<E>();
               if (!own) throw std::logic_error("raised as another class than its listeners expect");
               (owner->*method)(*own);
             }));
  }
  template <class O, class C, class E>
  void Unlisten(O* owner, void (C::*method)(const E&)) {
    RemoveEntry(E::kName, Entry::Of(owner, method, nullptr));
  }

  // Queues the event. May be called from any thread. Returns false if nothing listens to it.
  template <class E>
    requires std::derived_from<E, BaseEvent>
  bool DispatchEvent(E event) {
    event.kind = &BaseEvent::kKind<E>;
    return Queue(std::make_shared<E>(std::move(event)));
  }
  template <class... A>
  bool DispatchEvent(std::string_view name, A... datas) {
    return Queue(std::make_shared<BaseEvent>(std::string(name), std::move(datas)...));
  }
  // Delivers the event before this call returns, ahead of queued ones. Main thread only.
  template <class E>
    requires std::derived_from<E, BaseEvent>
  bool DispatchEventImmediately(E event) {
    event.kind = &BaseEvent::kKind<E>;
    return Deliver(event);
  }
  template <class... A>
  bool DispatchEventImmediately(std::string_view name, A... datas) {
    return Deliver(BaseEvent(std::string(name), std::move(datas)...));
  }
  void clearEvent();
  size_t CountListeners();  // only those whose owners still exist
  void InitImmediately() override;
  void OnDestroyed() override { bus_ = nullptr; }

 private:
  struct Entry {
    Listener call;
    const void* owner = nullptr;  // identifies listeners that are methods, together with `method`, the method's bytes
    uintptr_t method[2] = {};
    std::string_view name;  // class name of the owner
    std::string_view Where() const { return owner ? name : call.Where(); }
    bool operator==(const Entry& o) const {
      return owner || o.owner ? owner == o.owner && method[0] == o.method[0] && method[1] == o.method[1]
                              : call == o.call;
    }
    template <class O, class M, class F>
    static Entry Of(O* owner, M method, F call) {
      Entry entry{{}, owner, {}, engine::detail::TypeName<O>()};
      static_assert(sizeof method == sizeof entry.method);
      __builtin_memcpy(entry.method, &method, sizeof method);
      if constexpr (!std::is_null_pointer_v<F>) entry.call = Listener(owner, std::move(call));
      return entry;
    }
  };
  using List = std::vector<Entry>;
  bool Queue(std::shared_ptr<BaseEvent> event);
  void AddEntry(std::string_view name, Entry entry);
  void RemoveEntry(std::string_view name, const Entry& entry);
  void Drain();
  bool Deliver(const BaseEvent& event);
  std::shared_ptr<const List> Find(const std::string& name);

  static inline std::atomic<EventDispatcher*> bus_;
  // A list is replaced instead of changed, so that a delivery keeps calling the list with which it began.
  std::mutex lock_;
  std::unordered_map<std::string, std::shared_ptr<const List>> listeners_;
  std::vector<std::shared_ptr<BaseEvent>> queue_, delivered_;
};

// An event of any name with typed values:  CommonEvent<int>::DispatchEvent("STARS", 3). Listeners read the values from
// event.As<CommonEvent<int>>()->values.
template <class... T>
struct CommonEvent : BaseEvent {
  explicit CommonEvent(std::string name, T... values) : BaseEvent(std::move(name)), values(std::move(values)...) {}
  std::tuple<T...> values;

  static bool DispatchEvent(std::string name, T... values) {
    return EventDispatcher::Instance().DispatchEvent(CommonEvent(std::move(name), std::move(values)...));
  }
};
