#include "analytics/bi_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/services/analytics_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/draw/renderer.h"
#include "engine/object/loop.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/sdk.h"
#include "storage/storage_manager.h"
#include "tests/bench.h"
#include "tests/built_content.h"

using namespace engine;

namespace {

constexpr double kFrame = 1.0 / 60;

class BenchGame : public Framework::Game {
  void OnInit() override { AddSubSystems(SubSystems()); }
};
class BenchMain : public Main {
  Own<Framework::Game> createGame() override { return New<BenchGame>(); }
};
void Begin() {
  [[maybe_unused]] static const bool game = [] {
    UseBuiltContent();
    Renderer::ExpectNone();
    SDK::GetInstance().Initialize();
    Node::Make("Main")->Add<BenchMain>();
    BIManager::Instance();
    for (int i = 0; i < 60; ++i) Step(kFrame);
    return true;
  }();
}

// Buttons ask these several times a second.
BENCH(
    PriceOfARow,
    .ours =
        [](int times) {
          Begin();
          for (int i = 0; i < times; ++i) UseResult(IAPController::Instance()->GetPrice(1 + i % 8));
        },
    .mostMs = 0.002);
BENCH(
    IsThereAVideo,
    .ours =
        [](int times) {
          Begin();
          for (int i = 0; i < times; ++i) UseResult(AdLogicManager::Instance().ShouldShowRV(eAdReward::Shop, false));
        },
    .mostMs = 0.01);
BENCH(
    ToldToTheMakers,
    .ours =
        [](int times) {
          Begin();
          for (int i = 0; i < times; ++i) BiUtil::SendGameEvent(BiUtil::GameEventDownloadStart, "file", i);
        },
    .mostMs = 0.02);
// What a purchase writes in one step.
BENCH(
    SaveOfAPurchase,
    .ours =
        [](int times) {
          Begin();
          for (int i = 0; i < times; ++i) {
            IAPController::Instance()->model->AddPurchasedTimes(1);
            StorageManager::Instance().SaveToLocal();
          }
        },
    .mostMs = 3, .times = 20);

}  // namespace
