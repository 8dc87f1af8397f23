#pragma once
#include <algorithm>
#include <map>
#include <memory>
#include <vector>
#include "engine/object/callback.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

// Who hears one kind of message, a plain struct.
template <class M>
class Subject {
 public:
  using Handler = engine::Callback<void(const M&)>;
  void Subscribe(Handler handler) {  // once, however often it asks
    std::erase_if(handlers_, [](auto& known) { return !known; });
    if (std::find(handlers_.begin(), handlers_.end(), handler) == handlers_.end())
      handlers_.push_back(std::move(handler));
  }
  void Unsubscribe(const Handler& handler) { std::erase(handlers_, handler); }
  // Reaches exactly those who subscribed before; one that throws doesn't silence the next.
  void Trigger(const M& message) const {
    for (auto& handler : std::vector(handlers_)) engine::Guarded(handler.Where(), [&] { handler(message); });
  }

 private:
  std::vector<Handler> handlers_;
};

// Notifications by the class of their message.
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

// How the services below the game tell it what happened: EventManager::Instance().Trigger(DiskFullEvent{}). Heard
// inside this call.
class EventManager : public SubjectAggregation {
 public:
  static EventManager& Instance() {
    static auto* instance = new EventManager;
    return *instance;
  }
  // From any thread: heard in the next frame.
  template <class M>
  static void TriggerInMainThread(M message) {
    engine::Post([message = std::move(message)] { Instance().Trigger(message); });
  }
};
