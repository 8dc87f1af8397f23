#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/scene/asset.h"
#include "engine/scene/template.h"
#include "engine/ui/touch.h"
#include "tests/engine/ui/canvas_fixture.h"

// A screen of 1080 x 1920 with templates given as text, and a finger.
class ScreenFixture : public CanvasFixture, public engine::Object {
 protected:
  static inline std::map<std::string, std::string> templates;  // by address, in lower case
  static inline std::vector<std::string> log;

  void SetUp() override {
    using namespace engine;
    log.clear();
    templates.clear();
    ForgetTemplates();
    SetLogSink([](std::string_view text, bool) { log.emplace_back(text); });
    SetAssetReader([](std::string_view kind, std::string_view address, std::string& bytes) {
      auto at = templates.find(std::string(address));
      if (kind != "template" || at == templates.end()) return false;
      bytes = at->second;
      return true;
    });
    SetScreenSize({1080, 1920});
    CanvasFixture::SetUp();
    engine::Step(0.5);  // so that no tap counts as the second one of a double tap
  }
  void TearDown() override {
    CanvasFixture::TearDown();
    engine::SetAssetReader(nullptr);
  }

  engine::Ref<engine::Node> Show(std::string xml) {
    templates["test"] = std::move(xml);
    engine::ForgetTemplates();
    return engine::Instantiate("Test", canvas);
  }
  static engine::Vec2 Middle(engine::Ref<engine::Node> node) {
    engine::Vec3 c[4];
    node->Rectangle()->WorldCorners(c);
    return ((c[0] + c[2]) / 2).xy() + engine::Vec2{540, 960};  // the camera looks at the canvas's middle
  }
  static void Finger(engine::TouchPhase phase, engine::Vec2 at, int finger = 0) {
    engine::Touches::Feed({finger, phase, at});
    engine::Step(0.02);
  }
  static void Tap(engine::Vec2 at) {
    Finger(engine::TouchPhase::Began, at);
    Finger(engine::TouchPhase::Ended, at);
  }
  static void Tap(engine::Ref<engine::Node> node) { Tap(Middle(node)); }
};
