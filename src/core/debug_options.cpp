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
const DebugOption* Find(std::string_view member) {
  for (auto& category : Categories())
    for (auto& option : category.options)
      if (option.member == member) return &option;
  return nullptr;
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
  auto* option = Find(member);
  if (!option) return false;
  if (option->press)
    option->press();
  else if (option->set)
    option->set(value);
  return true;
}
std::string ShowDebugOption(std::string_view member) {
  auto* option = Find(member);
  return option && option->show ? option->show() : "";
}
void QuitApp(float seconds) { QuitLater(seconds).Detach(); }
