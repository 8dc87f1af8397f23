#pragma once
#include "config/hub/modules.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "launch/launching.h"
#include "tests/built_content.h"
#include "ui/ui_root.h"

// The whole game for benchmarks. It draws nothing, unless the renderer was opened before.
class BenchGame : public Framework::Game {
  void OnInit() override {
    UIRoot::Instance();
    AddSubSystems(SubSystems());
    JoinHub();
    AddStates(Fsm());
    LocalizationManager::Instance();
    ReadStartTables();
  }
};
class BenchMain : public Main {
  engine::Own<Framework::Game> createGame() override { return engine::New<BenchGame>(); }
};
constexpr double kBenchFrame = 1.0 / 60;
inline void StartBenchGame() {
  [[maybe_unused]] static const bool started = [] {
    UseBuiltContent();
    if (!engine::Renderer::IsOpen()) engine::Renderer::ExpectNone();
    engine::Node::Make("Main")->Add<BenchMain>();
    engine::Step(kBenchFrame);
    return true;
  }();
}
