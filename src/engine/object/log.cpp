#include "engine/object/log.h"

#include <atomic>
#include <cstdio>

namespace engine {
namespace {
std::atomic<LogSink> sink{nullptr};
std::atomic<int> faults{0};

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

void LogException(std::exception_ptr error, std::string_view where) {
  std::string text(where);
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& e) {
    text += ": ";
    text += e.what();
  } catch (...) {
    text += ": an exception of unknown kind";
  }
  LogFault(text);
}
void LogCurrentException(std::string_view where) { LogException(std::current_exception(), where); }

}  // namespace engine
