#pragma once
#include <string_view>

namespace engine {

// Hears of every exception that LogException logs, on the thread that calls it. `where`: what the exception has ended.
using ExceptionListener = void (*)(std::string_view type, std::string_view message, std::string_view where);
void SetExceptionListener(ExceptionListener listener);  // null: nobody listens

}  // namespace engine
