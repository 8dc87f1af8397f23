/*
 * Runs queued callbacks one at a time and reports what they throw instead of passing it on. Pushes
 * are parsed on arrival, but their handlers wait in the same kind of queue.
 */
#include "net/deliveries.h"

#include <cxxabi.h>
#include <google/protobuf/message.h>

#include <cstdlib>

#include "core/services/analytics_service.h"
#include "engine/object/log.h"

// Call it inside a catch block: the bare `throw` below ends the program if no exception is being
// handled.
void ReportCurrentException(const std::string& protocol) {
  engine::LogCurrentException(protocol);
  std::string message;
  try {
    throw;
  } catch (const std::exception& e) {
    message = e.what();
  } catch (...) {
  }
  std::string type = "unknown";
  if (auto* info = abi::__cxa_current_exception_type()) {
    char* readable = abi::__cxa_demangle(info->name(), nullptr, nullptr, nullptr);
    if (readable) type = readable;
    std::free(readable);
  }
  Analytics::Get().SendException(type, message, protocol);
}

void Deliveries::DeliverOne() {
  if (waiting_.empty()) return;
  // Leaves the queue before it runs, so a callback may add further calls.
  Delivery first = std::move(waiting_.front());
  waiting_.pop_front();
  try {
    first.call();
  } catch (...) {
    ReportCurrentException(first.protocol);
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
  // Copies the handler: a push that is already queued still reaches it after a replacement or
  // Unregister.
  pushes_.Add(known->first, [onPush = known->second.onPush, push] { onPush(*push); });
}
