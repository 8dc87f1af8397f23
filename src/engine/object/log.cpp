#include "engine/object/log.h"

#include <cxxabi.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>

#include "engine/object/exception_listener.h"

namespace engine {
namespace {
std::atomic<LogSink> sink{nullptr};
std::atomic<int> faults{0};
std::atomic<ExceptionListener> listener{nullptr};

// Returns the type of the exception that is being handled, as it is written in the code.
std::string TypeOfCurrent() {
  auto* type = abi::__cxa_current_exception_type();
  char* readable = type ? abi::__cxa_demangle(type->name(), nullptr, nullptr, nullptr) : nullptr;
  std::string name = readable ? readable : "unknown";
  std::free(readable);
  return name;
}

void Write(std::string_view text, bool fault) {
  if (auto to = sink.load()) return to(text, fault);
  std::fprintf(stderr, "%s%.*s\n", fault ? "FAULT " : "", int(text.size()), text.data());
}
}  // namespace

LogSink SetLogSink(LogSink to) { return sink.exchange(to); }
void Log(std::string_view text) { Write(text, false); }
void LogFault(std::string_view text) {
  ++faults;
  Write(text, true);
}
int FaultCount() { return faults; }

void SetExceptionListener(ExceptionListener to) { listener = to; }
void LogException(std::exception_ptr error, std::string_view where) {
  std::string type, message;
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& e) {
    type = TypeOfCurrent(), message = e.what();
  } catch (...) {
    type = TypeOfCurrent(), message = "an exception of unknown kind";
  }
  LogFault(std::string(where) + ": " + message);
  if (auto tell = listener.load()) tell(type, message, where);
}
void LogCurrentException(std::string_view where) { LogException(std::current_exception(), where); }

}  // namespace engine
