#pragma once
#include <deque>
#include <functional>
#include <map>
#include <string>
#include "engine/object/callback.h"
#include "net/messages.h"

// Reports the exception that is being handled to the statistics. `protocol`: the request or push that caused it.
void ReportCurrentException(const std::string& protocol);

// A queue of calls. At most one of them is delivered per frame.
class Deliveries {
 public:
  void Add(std::string protocol, std::function<void()> call) {
    waiting_.push_back({std::move(protocol), std::move(call)});
  }
  void DeliverOne();

 private:
  struct Delivery {
    std::string protocol;
    std::function<void()> call;
  };
  std::deque<Delivery> waiting_;
};

// The handlers for pushes, and a queue of the received pushes.
class PushInbox {
 public:
  // There is one handler per class of pushes: the last one registered counts.
  template <class Push>
  void Register(engine::Callback<void(const Push&)> onPush) {
    File(Push::default_instance(), [onPush](const Message& push) { onPush(static_cast<const Push&>(push)); });
  }
  template <class Push>
  void Unregister() {
    handlers_.erase(MessageName(Push::default_instance()));
  }
  bool Wants(std::string_view name) const { return handlers_.find(name) != handlers_.end(); }
  void Take(std::string_view name, const std::string& data);  // ignores pushes without a handler
  void DeliverOne() { pushes_.DeliverOne(); }

 private:
  using OnPush = std::function<void(const Message&)>;
  struct Handler {
    const Message* form;
    OnPush onPush;
  };
  void File(const Message& form, OnPush onPush);
  std::map<std::string, Handler, std::less<>> handlers_;
  Deliveries pushes_;
};
