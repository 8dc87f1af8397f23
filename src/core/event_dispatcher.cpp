#include "core/event_dispatcher.h"

#include <algorithm>
#include <utility>

#include "engine/data/text.h"
#include "engine/object/log.h"
#include "engine/object/loop.h"

void BaseEvent::LogOtherType(size_t index) const {
  engine::LogFault(engine::Format("{0}: a listener expects another type for value {1}", type, index));
}

void EventDispatcher::InitImmediately() {
  bus_ = this;
  [[maybe_unused]] static const bool hooked = engine::AtStage(engine::Stage::Events, "event bus", [] {
    if (Exists()) Instance().Drain();
  });
}

void EventDispatcher::AddEventListener(std::string_view name, Listener listener) {
  AddEntry(name, {std::move(listener)});
}
void EventDispatcher::RemoveEventListener(std::string_view name, const Listener& listener) {
  RemoveEntry(name, {listener});
}

size_t EventDispatcher::CountListeners() {
  std::lock_guard lock(lock_);
  size_t count = 0;
  for (auto& [name, list] : listeners_)
    count += size_t(std::count_if(list->begin(), list->end(), [](const Entry& entry) { return bool(entry.call); }));
  return count;
}
void EventDispatcher::AddEntry(std::string_view name, Entry entry) {
  std::lock_guard hold(lock_);
  auto& known = listeners_[std::string(name)];
  auto list = known ? std::make_shared<List>(*known) : std::make_shared<List>();
  // Also drop the listeners whose owners are gone.
  std::erase_if(*list, [](auto& e) { return !e.call; });
  list->push_back(std::move(entry));
  known = std::move(list);
}
void EventDispatcher::RemoveEntry(std::string_view name, const Entry& entry) {
  std::lock_guard hold(lock_);
  auto known = listeners_.find(std::string(name));
  if (known == listeners_.end()) return;
  auto last = std::find(known->second->rbegin(), known->second->rend(), entry);
  if (last == known->second->rend()) return;
  auto list = std::make_shared<List>(*known->second);
  list->erase(list->begin() + (known->second->rend() - last - 1));
  if (list->empty())
    listeners_.erase(known);
  else
    known->second = std::move(list);
}
void EventDispatcher::clearEvent() {
  std::lock_guard hold(lock_);
  listeners_.clear();
}

std::shared_ptr<const EventDispatcher::List> EventDispatcher::Find(const std::string& name) {
  std::lock_guard hold(lock_);
  auto known = listeners_.find(name);
  return known == listeners_.end() ? nullptr : known->second;
}

bool EventDispatcher::Queue(std::shared_ptr<BaseEvent> event) {
  std::lock_guard hold(lock_);
  if (!listeners_.contains(event->type)) return false;
  queue_.push_back(std::move(event));
  return true;
}
bool EventDispatcher::Deliver(const BaseEvent& event) {
  auto list = Find(event.type);
  if (!list) return false;
  for (auto& entry : *list) {
    try {
      entry.call(event);
    } catch (...) {
      engine::LogCurrentException(std::string(entry.Where()).append(" on ").append(event.type));
    }
  }
  return true;
}

// Events that listeners raise during the delivery are delivered in the same frame, after those that were already
// waiting. If events keep raising each other, the rest waits for the next frame, so that the game still draws and
// reacts to touches.
void EventDispatcher::Drain() {
  constexpr int kLongestChain = 100;
  for (int link = 0; link < kLongestChain; ++link) {
    {
      std::lock_guard hold(lock_);
      delivered_.swap(queue_);  // both keep their capacity
    }
    if (delivered_.empty()) return;
    for (auto& event : delivered_) Deliver(*std::exchange(event, nullptr));
    delivered_.clear();
  }
  engine::LogFault("events raise each other in an endless loop");
}
