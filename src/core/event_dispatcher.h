#pragma once
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>
#include "core/events.h"
#include "core/manager.h"
#include "engine/object/callback.h"

// The bus on which features talk to each other. A queued event is delivered in the next frame's events part, in order;
// it is dropped when nobody listens to its name at the moment it is raised. Each listener is guarded by itself.
class EventDispatcher : public Manager<EventDispatcher> {
 public:
  using Listener = engine::Callback<void(const BaseEvent&)>;

  // Called in the order of registration; a listener registered twice is called twice. Removal takes out the last equal
  // one: a callback on the same method of the same owner.
  void AddEventListener(std::string_view name, Listener listener);
  void RemoveEventListener(std::string_view name, const Listener& listener);
  // The same for an event's own class:  Listen(this, &Counter::OnEnergy)
  template <class O, class C, class E>
  void Listen(O* owner, void (C::*method)(const E&)) {
    AddEntry(E::kName, Typed(owner, method));
  }
  template <class O, class C, class E>
  void Unlisten(O* owner, void (C::*method)(const E&)) {
    RemoveEntry(E::kName, Typed(owner, method));
  }

  // May be called from any thread. False: nobody listens.
  template <class E>
    requires std::derived_from<E, BaseEvent>
  bool DispatchEvent(E event) {
    return Queue(std::make_shared<E>(std::move(event)));
  }
  template <class... A>
  bool DispatchEvent(std::string_view name, A... datas) {
    return Queue(std::make_shared<BaseEvent>(std::string(name), std::vector<std::any>{std::any(std::move(datas))...}));
  }
  bool Queue(std::shared_ptr<BaseEvent> event);
  // Inside this call, overtaking what waits. Main thread only.
  bool DispatchEventImmediately(const BaseEvent& event);
  template <class... A>
  bool DispatchEventImmediately(std::string_view name, A... datas) {
    return DispatchEventImmediately(BaseEvent(std::string(name), {std::any(std::move(datas))...}));
  }
  void clearEvent();
  void InitImmediately() override;

 private:
  struct Entry {
    Listener call;
    const void* owner = nullptr;  // of a typed one, with its method's bytes
    uintptr_t method[2] = {};
    bool operator==(const Entry& o) const {
      return owner || o.owner ? owner == o.owner && method[0] == o.method[0] && method[1] == o.method[1]
                              : call == o.call;
    }
  };
  using List = std::vector<Entry>;
  template <class O, class C, class E>
  static Entry Typed(O* owner, void (C::*method)(const E&)) {
    Entry entry{
        {owner, [owner, method](const BaseEvent& e) { (owner->*method)(dynamic_cast<const E&>(e)); }}, owner, {}};
    static_assert(sizeof method == sizeof entry.method);
    __builtin_memcpy(entry.method, &method, sizeof method);
    return entry;
  }
  void AddEntry(std::string_view name, Entry entry);
  void RemoveEntry(std::string_view name, const Entry& entry);
  void Drain();
  bool Deliver(const BaseEvent& event);
  std::shared_ptr<const List> Find(const std::string& name);

  // Lists are replaced, never changed: a delivery calls the one that stood when it began.
  std::mutex lock_;
  std::unordered_map<std::string, std::shared_ptr<const List>> listeners_;
  std::vector<std::shared_ptr<BaseEvent>> queue_;
};
