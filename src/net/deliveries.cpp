#include "net/deliveries.h"

#include <google/protobuf/message.h>

#include "engine/object/log.h"

void Deliveries::DeliverOne() {
  if (waiting_.empty()) return;
  Delivery first = std::move(waiting_.front());
  waiting_.pop_front();
  try {
    first.call();
  } catch (...) {
    engine::LogCurrentException(first.protocol);
  }
}

void PushInbox::File(const Message& form, OnPush onPush) {
  auto& name = MessageName(form);
  if (Wants(name)) engine::Log("push callback duplicated, replacing...");
  handlers_[name] = {&form, std::move(onPush)};
}

void PushInbox::Take(std::string_view name, const std::string& data) {
  auto known = handlers_.find(name);
  if (known == handlers_.end()) return;
  std::shared_ptr<Message> push(known->second.form->New());
  if (!push->ParseFromString(data)) return engine::LogFault("an unreadable push: " + known->first);
  pushes_.Add(known->first, [onPush = known->second.onPush, push] { onPush(*push); });
}
