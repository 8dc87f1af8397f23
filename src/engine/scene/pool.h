#pragma once
#include <deque>
#include <string>
#include <vector>
#include "engine/scene/node.h"

namespace engine {

// Instances of one template that are used again and again: effects, icons, rows of lists. They come out as they were
// given back; whoever takes one sets what matters to him.
class Pool : public Object {
 public:
  // Those at rest lie below the holder, asleep.
  Pool(std::string address, Ref<Node> holder) : address_(std::move(address)), holder_(holder) {}
  const std::string& Address() const { return address_; }

  // Makes so many in advance. Answers how many there are more.
  int Prepare(int count);
  // The one that has rested longest, awake. Where none is left more are made: 1, 2, 4, 8 at a time. None when there is
  // no such template.
  Ref<Node> Take();
  // Back to rest. False: it isn't out of this pool, so also when it is given back twice.
  bool Give(Ref<Node> node);
  void GiveAll();
  void Clear();  // destroys them all, also those that are out

  size_t Resting() const { return resting_.size(); }
  const std::vector<Ref<Node>>& Out() const { return out_; }  // in the order in which they were taken

 private:
  std::string address_;
  Ref<Node> holder_;
  std::deque<Ref<Node>> resting_;
  std::vector<Ref<Node>> out_;
  int batch_ = 0;         // how many the last one asked for
  bool missing_ = false;  // there is no such template
};

}  // namespace engine
