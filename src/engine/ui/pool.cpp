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
    std::erase_if(inUse_, [](auto& node) { return !node; });
    batch_ = std::clamp(int(inUse_.size()) + 1, 1, std::max(1, 2 * batch_));
    if ((missing_ = !Prepare(batch_))) return nullptr;
  }
  auto node = unused_.front();
  unused_.pop_front();
  inUse_.push_back(node);
  node->SetActive(true);
  return node;
}

bool Pool::Return(Ref<Node> node) {
  auto at = node ? std::find(inUse_.begin(), inUse_.end(), node) : inUse_.end();
  if (at == inUse_.end()) return false;
  inUse_.erase(at);
  node->SetActive(false);
  node->SetParent(holder_);
  unused_.push_back(node);
  return true;
}
void Pool::ReturnAll() {
  for (auto& node : std::vector(inUse_)) Return(node);
  inUse_.clear();  // only nodes that were destroyed are left
}
void Pool::Clear() {
  for (auto& node : unused_) Destroy(node);
  for (auto& node : inUse_) Destroy(node);
  unused_.clear();
  inUse_.clear();
  batch_ = 0;
  missing_ = false;
}

}  // namespace engine
