#pragma once
#include "engine/ui/touch.h"

// A tap on <a href=...> in the label of the same node opens that address.
class RichTextLink : public engine::Component, public engine::TouchHandler {
 public:
  uint32_t Wants() const override { return kClick; }
  void OnClick(const engine::Touch& touch) override;
};
