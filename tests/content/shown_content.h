#pragma once
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "tests/built_content.h"
#include "tests/engine/ui/canvas_fixture.h"

// The content as players get it, on a canvas that isn't drawn.
class ShownContent : public CanvasFixture {
 protected:
  static inline std::vector<std::string> faults;

  void SetUp() override {
    UseBuiltContent();
    faults.clear();
    engine::SetLogSink([](std::string_view text, bool fault) {
      if (fault) faults.emplace_back(text);
    });
    CanvasFixture::SetUp();
  }
};
