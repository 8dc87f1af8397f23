#pragma once
#include <algorithm>
#include <map>
#include <memory>
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

// The subscribers to one type of message, which is a plain struct.
template <class M>
class Subject {
 public:
  using Handler = engine::Callback<void(const M&)>;
  void Subscribe(Handler handler) {  // a handler that is already subscribed isn't added again
    std::erase_if(handlers_, [](auto& known) { return !known; });
    if (std::find(handlers_.begin(), handlers_.end(), handler) == handlers_.end())
      handlers_.push_back(std::move(handler));
  }
  void Unsubscribe(const Handler& handler) { std::erase(handlers_, handler); }
  // Calls the handlers that were subscribed before this call. An exception in one doesn't stop the next.
  void Trigger(const M& message) const {
    for (auto& handler : std::vector(handlers_)) engine::Guarded(handler.Where(), [&] { handler(message); });
  }

 private:
  std::vector<Handler> handlers_;
};

// Subscriptions by type of message.
class SubjectAggregation {
 public:
  template <class O, class C, class M>
  void Subscribe(O* owner, void (C::*method)(const M&)) {
    Of<M>().Subscribe({owner, method});
  }
  template <class O, class C, class M>
  void Unsubscribe(O* owner, void (C::*method)(const M&)) {
    Of<M>().Unsubscribe({owner, method});
  }
  template <class M>
  void Trigger(const M& message) {
    Of<M>().Trigger(message);
  }
  template <class M>
  Subject<M>& Of() {
    auto& subject = subjects_[&kKey<M>];
    if (!subject) subject = std::make_shared<Subject<M>>();
    return *static_cast<Subject<M>*>(subject.get());
  }

 private:
  template <class M>
  static inline char kKey = 0;
  std::map<const void*, std::shared_ptr<void>> subjects_;
};

// Low-level services use this to report to the game: EventManager::Instance().Trigger(DiskFullEvent{}). Subscribers are
// called before Trigger returns.
class EventManager : public SubjectAggregation {
 public:
  static EventManager& Instance() {
    static auto* instance = new EventManager;
    return *instance;
  }
  // May be called from any thread. Subscribers are called on the main thread, in the next frame.
  template <class M>
  static void TriggerInMainThread(M message) {
    engine::Post([message = std::move(message)] { Instance().Trigger(message); });
  }
};
