#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace engine {

// The game's own log. Silent in a shipped build.
void Log(std::string_view text);

// What went wrong and was caught: exceptions and damaged content. Nothing switches it off; automatic runs read it.
void LogFault(std::string_view text);
int FaultCount();

void LogException(std::exception_ptr error, std::string_view where);
void LogCurrent(std::string_view where);  // inside a catch block

// Where the texts go. None: the standard error stream.
using LogSink = void (*)(std::string_view text, bool fault);
LogSink SetLogSink(LogSink sink);  // answers the one before

// Every entry from the engine into other code goes through here: what throws ends only this call.
template <class F>
void Guarded(std::string_view where, F&& call) {
  try {
    call();
  } catch (...) {
    LogCurrent(where);
  }
}

}  // namespace engine
