#include "core/debug_options.h"

#include <algorithm>
#include <iterator>

#include "engine/object/task.h"
#include "engine/platform/platform.h"

namespace {
auto& Categories() {
  static auto* categories = new std::vector<DebugCategory>;
  return *categories;
}
engine::Task<> QuitLater(float seconds) {
  if (seconds > 0) co_await engine::Milliseconds(seconds * 1000);
  engine::Platform::Get().Quit();
}
}  // namespace

const std::vector<DebugCategory>& DebugCategories() { return Categories(); }

bool AddDebugOptions(const char* category, std::vector<DebugOption> options) {
  auto at = std::ranges::find(Categories(), category, &DebugCategory::name);
  if (at == Categories().end()) at = Categories().insert(at, {category, {}});
  std::ranges::move(options, std::back_inserter(at->options));
  return true;
}
bool PressDebugOption(std::string_view member, std::string_view value) {
  for (auto& category : Categories())
    for (auto& option : category.options)
      if (option.member == member) return option.press ? option.press() : option.set ? option.set(value) : void(), true;
  return false;
}
void QuitApp(float seconds) { QuitLater(seconds).Forget(); }
