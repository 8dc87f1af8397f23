#include "engine/scene/pool.h"

#include <algorithm>

#include "engine/scene/template.h"

namespace engine {

int Pool::Prepare(int count) {
  int made = 0;
  for (; made < count; ++made) {
    auto node = Instantiate(address_, holder_);
    if (!node) break;
    node->SetActive(false);
    unused_.push_back(node);
  }
  return made;
}

Ref<Node> Pool::Take() {
  std::erase_if(unused_, [](auto& node) { return !node; });
  if (unused_.empty()) {
    if (missing_) return nullptr;
    // Instances that were destroyed with their screen aren't in use, so they mustn't make the batch larger.
    std::erase_if(in_use_, [](auto& node) { return !node; });
    batch_ = std::clamp(int(in_use_.size()) + 1, 1, std::max(1, 2 * batch_));
    if ((missing_ = !Prepare(batch_))) return nullptr;
  }
  auto node = unused_.front();
  unused_.pop_front();
  in_use_.push_back(node);
  node->SetActive(true);
  return node;
}

bool Pool::Return(Ref<Node> node) {
  auto at = node ? std::find(in_use_.begin(), in_use_.end(), node) : in_use_.end();
  if (at == in_use_.end()) return false;
  in_use_.erase(at);
  node->SetActive(false);
  node->SetParent(holder_);
  unused_.push_back(node);
  return true;
}
void Pool::ReturnAll() {
  for (auto& node : std::vector(in_use_)) Return(node);
  in_use_.clear();  // only nodes that were destroyed are left
}
void Pool::Clear() {
  for (auto& node : unused_) Destroy(node);
  for (auto& node : in_use_) Destroy(node);
  unused_.clear();
  in_use_.clear();
  batch_ = 0;
  missing_ = false;
}

}  // namespace engine
