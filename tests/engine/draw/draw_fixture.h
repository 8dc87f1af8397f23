#pragma once
#include <gtest/gtest.h>

#include "engine/draw/renderer.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "tests/built_content.h"

namespace engine {

// A small picture of a world ten units high.
struct DrawFixture : testing::Test {
  static constexpr int kSize = 100;
  Ref<Node> world = Node::Make("World");
  Ref<Camera> camera;
  DrawFixture() {
    UseBuiltContent();
    if (!Renderer::Open({.width = kSize, .height = kSize, .window = false, .samples = 0})) return;
    auto node = Node::Make("Main Camera", world);
    node->SetPosition({0, 0, -10});
    camera = node->Add<Camera>();
    camera->half_height = 5;
    camera->background = Color{0, 0, 0};
  }
  ~DrawFixture() override {
    DestroyNow(world);
    Step(0);
  }
  void SetUp() override {
    if (!Renderer::IsOpen()) GTEST_SKIP() << "no graphics here";
  }
  // Returns the colour at a point of the world.
  Color At(float x, float y) {
    Step(0.01);
    auto picture = Renderer::ReadPixels();
    uint32_t p = picture.pixels[size_t((y + 5) * 10) * kSize + size_t((x + 5) * 10)];
    return {float(p & 255) / 255, float(p >> 8 & 255) / 255, float(p >> 16 & 255) / 255};
  }
  std::shared_ptr<const Sprite> Square(uint32_t color, int size = 4) {
    std::vector<uint32_t> pixels(size_t(size * size), color);
    auto texture = Texture::Make(size, size, pixels);
    texture->Smooth(false);
    return MakeSprite(texture, 100.f / float(size));  // one unit of the world
  }
  Ref<SpriteRenderer> Put(Vec3 at, uint32_t color, float scale = 1) {
    auto node = Node::Make("Sprite", world);
    node->SetPosition(at);
    node->SetScale(scale);
    auto sprite = node->Add<SpriteRenderer>();
    sprite->sprite = Square(color);
    return sprite;
  }
};

}  // namespace engine
