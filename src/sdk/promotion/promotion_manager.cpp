#include "sdk/promotion/promotion_manager.h"

#include <algorithm>

#include "core/debug_util.h"
#include "core/device/native_bridge.h"
#include "core/join_lobby.h"
#include "core/launch_steps.h"
#include "core/services/currency_service.h"
#include "core/time/units.h"
#include "engine/data/document.h"
#include "engine/data/fields.h"
#include "engine/data/sort.h"
#include "engine/draw/picture.h"
#include "engine/draw/texture.h"
#include "engine/net/http_client.h"
#include "engine/platform/platform.h"
#include "net/protocol/others.pb.h"
#include "net/server_config.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr int32_t kThisPlatform = 3, TRY_MAX_COUNT = 15;
constexpr double kBetweenTries = 5000;  // ms

StoragePromotion& Record() { return GetStorage<StorageGlobal>().promotion; }
const bool asks = RegisterLaunchStep("Promotions", [] { PromotionManager::Instance().RequestPromotionConfig(); });
const bool promotes = JoinLobby({.name = "Promotions", .sells = [](LobbyTurn turn) {
                                   return PromotionManager::Instance().TryPopPromotion(std::move(turn));
                                 }});

}  // namespace

void PromotionManager::RequestPromotionConfig() { AskForApps().Detach(); }

// If any part of the configuration can't be read, all of it is ignored.
Task<> PromotionManager::AskForApps() {
  const auto answer = co_await ServerConfig("crossPromo");
  if (!answer) co_return DebugUtil::Log("no promotions: {0}", answer.text);
  Document config;
  if (!Document::Parse(answer->config().json(), config) || !config["version"])
    co_return DebugUtil::LogError("PromotionConfig error, not found version");
  JsonReader in(config["apps"].ToJson());
  auto apps = ReadRows<PromotionApp>(in);
  if (!in.Error().empty()) co_return DebugUtil::LogError("PromotionConfig error, its apps can't be read");
  isOpen_ = Platform::Get().versionCode >= config["version"]["google"].Integer();
  coolDownMs_ = config["cooldownMinutes"].Integer() * kMinuteMs;
  maxPopTimes_ = int32_t(config["maxPopTimes"].Integer());
  apps_ = std::move(apps);
  StableSort(apps_, [](auto& a, auto& b) { return a.priority < b.priority; });
  CheckDownloadImage();
}

// --- pictures: an app without one isn't shown

std::shared_ptr<const Sprite> PromotionManager::PictureOf(const std::string& appName) const {
  auto known = pictures_.find(appName);
  return known == pictures_.end() ? nullptr : known->second;
}
void PromotionManager::CheckDownloadImage() {
  for (auto& app : apps_)
    if (std::ranges::count(app.platforms, kThisPlatform) && !PictureOf(app.appName) &&
        !std::ranges::count(loading_, app.appName))
      LoadUrlImage(app);
}
void PromotionManager::LoadUrlImage(const PromotionApp& app) {
  loading_.push_back(app.appName);
  SendHttp({.address = app.iconURL, .onEnd = {this, [this, name = app.appName](const HttpResponse& answer) {
                                                std::erase(loading_, name);
                                                Picture picture;
                                                if (answer.Good() && ReadPicture(answer.body, picture))
                                                  pictures_[name] = MakeSprite(
                                                      Texture::Make(picture.width, picture.height, picture.pixels));
                                                else if (++failures_[name] < TRY_MAX_COUNT)
                                                  TryAgain(name).Detach();
                                                else
                                                  DebugUtil::LogError("Try Download promotion image error : {0}", name);
                                              }}});
}
Task<> PromotionManager::TryAgain(std::string appName) {
  co_await Milliseconds(kBetweenTries);
  auto app = std::ranges::find(apps_, appName, &PromotionApp::appName);
  if (app != apps_.end() && !PictureOf(appName) && !std::ranges::count(loading_, appName)) LoadUrlImage(*app);
}

// --- choosing an app

bool PromotionManager::IsPromotionEnabled(const PromotionApp& app, bool ignoreCD) const {
  const int32_t level = Currency::Get().MainLevel();
  if (!std::ranges::count(app.platforms, kThisPlatform) || TavikNativeBridge::IsAppInstalled(app.appId)) return false;
  if (level < app.minLevel || level > app.maxLevel) return false;
  const int64_t since = Platform::Get().NowMs() - int64_t(*Record().lastPromotionPopTime);
  const bool rests = since >= 0 && since < coolDownMs_;  // below 0: the clock was ahead at that time
  if (!ignoreCD && (rests || Record().promotionDataNew.Get(app.appName, 0) >= maxPopTimes_)) return false;
  return bool(PictureOf(app.appName));
}
bool PromotionManager::TryPopPromotion(LobbyTurn turn, bool ignoreCD) {
  if (!isOpen_) return false;
  std::vector<const PromotionApp*> may;
  for (auto& app : apps_)
    if (IsPromotionEnabled(app, ignoreCD)) may.push_back(&app);
  if (may.empty()) return false;
  auto& record = Record();
  auto other = std::ranges::find_if(may, [&](auto* app) { return app->appName != *record.lastPromotionPopAppName; });
  const PromotionApp& chosen = other == may.end() ? *may.front() : **other;
  auto param = std::make_shared<PromoControllerViewParam>(std::move(turn));
  param->appConfig = chosen;
  if (!UIViewSystem::Instance()->Open("PromoController", param)) return false;
  record.lastPromotionPopAppName = chosen.appName;
  if (ignoreCD) return true;
  record.promotionDataNew.Set(chosen.appName, record.promotionDataNew.Get(chosen.appName, 0) + 1);
  record.lastPromotionPopTime = uint64_t(Platform::Get().NowMs());
  return true;
}
bool PromotionManager::TryPlayPormotionApp(const PromotionApp& app) {
  return !TavikNativeBridge::IsAppInstalled(app.appId) && Platform::Get().OpenAddress(app.url);
}
