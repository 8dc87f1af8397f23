// Asks the server for the highest support code of mini-games, and stores it. Nothing reads it yet.
#include "core/debug_util.h"
#include "core/launch_steps.h"
#include "engine/data/document.h"
#include "engine/data/text.h"
#include "net/protocol/others.pb.h"
#include "net/server_config.h"
#include "storage/mini_games.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr const char* kRoute = "p_g_s_b";

Task<> AskForNewest() {
  const auto answer = co_await ServerConfig(kRoute);
  if (!answer) co_return DebugUtil::LogWarning("p_g_s_b fetch error. err = {0}", answer.text);
  Document config;
  if (!Document::Parse(answer->config().json(), config) || !config[kRoute])
    co_return DebugUtil::LogError("p_g_s_b json raw data is empty");
  GetStorage<StorageLittleGame>().aOpenMaxCode = int32_t(config[kRoute].Integer());
}
const bool asks = RegisterLaunchStep("MiniGameSupport", [] { AskForNewest().Detach(); });

}  // namespace
