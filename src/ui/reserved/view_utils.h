#pragma once
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "ui/view.h"

// Finds parts of a screen by paths that are only known at runtime. Use Bound members for all others. Returns null if a
// part is missing; GetItem and BindEvent also log that. Without a parent, the path starts at the screen.
namespace UIViewUtils {

engine::Ref<engine::Node> FindObj(const UIView& view, std::string_view path,
                                  engine::Ref<engine::Node> parent = nullptr);
engine::Ref<engine::Node> GetItem(const UIView& view, std::string_view path,
                                  engine::Ref<engine::Node> parent = nullptr);
template <class T>
engine::Ref<T> GetItem(const UIView& view, std::string_view path, engine::Ref<engine::Node> parent = nullptr) {
  auto node = GetItem(view, path, parent);
  auto item = node ? node->Get<T>() : nullptr;
  if (node && !item)
    engine::Log(
        engine::Format("GetItem failed, window controller name : {0},  game object name = {1}, Component type:{2}",
                       view.Kind().name, node->Name(), engine::detail::TypeName<T>()));
  return item;
}
// Adds the action to the button at `path`. Returns the node there, even if it isn't a button; null if there is none.
engine::Ref<engine::Node> BindEvent(const UIView& view, std::string_view path, engine::Callback<void()> action,
                                    engine::Ref<engine::Node> parent = nullptr);

}  // namespace UIViewUtils
