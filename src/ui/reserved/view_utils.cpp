/*
 * Looks up nodes by path below the given parent, or else below the screen's own node. GetItem and
 * BindEvent build on FindObj and log a missing part, so FindObj is the one for parts that may
 * rightly be absent.
 */
#include "ui/reserved/view_utils.h"

#include "engine/ui/button.h"

using namespace engine;

namespace UIViewUtils {

Ref<Node> FindObj(const UIView& view, std::string_view path, Ref<Node> parent) {
  return (parent ? parent : view.SceneObject())->Find(path);
}
Ref<Node> GetItem(const UIView& view, std::string_view path, Ref<Node> parent) {
  auto node = FindObj(view, path, parent);
  if (!node) Log(Format("GetItem failed, window controller name : {0},  key = {1}", view.Kind().name, path));
  return node;
}
Ref<Node> BindEvent(const UIView& view, std::string_view path, Callback<void()> action, Ref<Node> parent) {
  auto node = FindObj(view, path, parent);
  if (!node) return Log("未找到" + view.SceneObject()->Name() + "/" + std::string(path)), nullptr;
  // If the node has no Button, the action is dropped without a log.
  if (auto button = node->Get<Button>()) button->Clicked.Add(std::move(action));
  return node;
}

}  // namespace UIViewUtils
