#pragma once
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "tests/built_content.h"

// The content as players get it, on a canvas that nobody draws.
class ShownContent : public testing::Test {
 protected:
  static inline std::vector<std::string> faults;
  engine::Ref<engine::Node> camera, canvas;

  void SetUp() override {
    using namespace engine;
    UseBuiltContent();
    faults.clear();
    SetLogSink([](std::string_view text, bool fault) {
      if (fault) faults.emplace_back(text);
    });
    camera = Node::Make("UI Camera");
    camera->Add<Camera>();
    canvas = Node::Make("Canvas");
    canvas->Add<Canvas>();
  }
  void TearDown() override {
    engine::DestroyNow(canvas);
    engine::DestroyNow(camera);
    engine::Step(0);
    engine::SetLogSink(nullptr);
  }
};
