#pragma once
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "ui/view.h"

// Parts of a screen by path, for what is only known while the game runs. All else is a Bound member. A missing part is
// a line in the log and none. Without a parent the path starts at the screen.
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
// Adds the action to the button there. Answers the part, also when it is no button.
engine::Ref<engine::Node> BindEvent(const UIView& view, std::string_view path, engine::Callback<void()> action,
                                    engine::Ref<engine::Node> parent = nullptr);

}  // namespace UIViewUtils
