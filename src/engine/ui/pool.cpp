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
    resting_.push_back(node);
  }
  return made;
}

Ref<Node> Pool::Take() {
  std::erase_if(resting_, [](auto& node) { return !node; });
  if (resting_.empty()) {
    if (missing_) return nullptr;
    // Instances that were destroyed with their screen aren't in use, so they mustn't make the batch larger.
    std::erase_if(out_, [](auto& node) { return !node; });
    batch_ = std::clamp(int(out_.size()) + 1, 1, std::max(1, 2 * batch_));
    if ((missing_ = !Prepare(batch_))) return nullptr;
  }
  auto node = resting_.front();
  resting_.pop_front();
  out_.push_back(node);
  node->SetActive(true);
  return node;
}

bool Pool::Give(Ref<Node> node) {
  auto at = node ? std::find(out_.begin(), out_.end(), node) : out_.end();
  if (at == out_.end()) return false;
  out_.erase(at);
  node->SetActive(false);
  node->SetParent(holder_);
  resting_.push_back(node);
  return true;
}
void Pool::GiveAll() {
  for (auto& node : std::vector(out_)) Give(node);
  out_.clear();  // only nodes that were destroyed are left
}
void Pool::Clear() {
  for (auto& node : resting_) Destroy(node);
  for (auto& node : out_) Destroy(node);
  resting_.clear();
  out_.clear();
  batch_ = 0;
  missing_ = false;
}

}  // namespace engine
