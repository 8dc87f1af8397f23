#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace engine {

// The game's own log. The app shows it only with --log or --view.
void Log(std::string_view text);

// Logs something that went wrong and was caught, such as an exception or damaged content. Faults are always shown, and
// automatic runs look for them.
void LogFault(std::string_view text);
int FaultCount();

void LogException(std::exception_ptr error, std::string_view where);
void LogCurrentException(std::string_view where);  // logs the exception being handled, so only inside a catch block

// Receives everything that is logged. Null: it goes to the standard error stream.
using LogSink = void (*)(std::string_view text, bool fault);
LogSink SetLogSink(LogSink sink);  // returns the previous one

// Wraps the engine's calls into other code: an exception is logged as a fault and ends only that call.
template <class F>
void Guarded(std::string_view where, F&& call) {
  try {
    call();
  } catch (...) {
    LogCurrentException(where);
  }
}

}  // namespace engine
