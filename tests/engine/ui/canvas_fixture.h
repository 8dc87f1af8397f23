#pragma once
#include <gtest/gtest.h>

#include "engine/object/log.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/ui/canvas.h"

// A canvas that isn't drawn, with its camera.
class CanvasFixture : public testing::Test {
 protected:
  engine::Ref<engine::Node> camera, canvas;

  void SetUp() override {
    using namespace engine;
    camera = Node::Make("UI Camera");
    camera->SetPosition({0, 0, -500});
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
