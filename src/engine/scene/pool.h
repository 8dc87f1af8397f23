#pragma once
#include <deque>
#include <string>
#include <vector>
#include "engine/scene/node.h"

namespace engine {

// Reuses instances of one template: effects, icons, rows of lists. An instance comes out in the state in which it was
// given back, so the caller has to set everything that matters.
class Pool : public Object {
 public:
  // Unused instances are inactive children of the holder.
  Pool(std::string address, Ref<Node> holder) : address_(std::move(address)), holder_(holder) {}
  const std::string& Address() const { return address_; }

  // Creates this many instances in advance. Returns how many it could create.
  int Prepare(int count);
  // Activates the instance that has been unused for the longest time. If there is none, more are created: 1 at first,
  // then 2, 4, 8 and so on. Returns null if there is no such template.
  Ref<Node> Take();
  // Takes an instance back. Returns false if this pool hasn't given it out, so also if it is given back twice.
  bool Return(Ref<Node> node);
  void ReturnAll();
  void Clear();  // destroys all instances, including those in use

  size_t Unused() const { return unused_.size(); }
  const std::vector<Ref<Node>>& InUse() const { return inUse_; }  // in the order in which they were taken

 private:
  std::string address_;
  Ref<Node> holder_;
  std::deque<Ref<Node>> unused_;
  std::vector<Ref<Node>> inUse_;
  int batch_ = 0;         // how many instances Take() last created at a time
  bool missing_ = false;  // there is no such template
};

}  // namespace engine
