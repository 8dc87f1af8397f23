#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>
#include "core/manager.h"
#include "ui/view.h"

namespace engine {
struct Sprite;
}

// Sometimes shows players another one of our games, as the server's configuration says.
class PromotionManager : public Manager<PromotionManager> {
 public:
  struct PromotionApp {
    int32_t priority = 0;  // the lowest is shown first
    std::string iconURL, appName, appId, url;
    std::vector<int32_t> platforms;
    int32_t minLevel = 0, maxLevel = 0;  // main levels
  };

  void RequestPromotionConfig();
  bool TryPopPromotion(LobbyTurn turn, bool ignoreCD = false);
  bool TryPlayPormotionApp(const PromotionApp& app);  // true: its page in the store opens
  std::shared_ptr<const engine::Sprite> PictureOf(const std::string& appName) const;  // null: not downloaded yet

 private:
  engine::Task<> AskForApps();
  void CheckDownloadImage();
  void LoadUrlImage(const PromotionApp& app);
  engine::Task<> TryAgain(std::string appName);
  bool IsPromotionEnabled(const PromotionApp& app, bool ignoreCD) const;

  std::vector<PromotionApp> apps_;
  bool isOpen_ = false;
  int64_t coolDownMs_ = 0;
  int32_t maxPopTimes_ = 0;
  std::map<std::string, std::shared_ptr<const engine::Sprite>> pictures_;
  std::map<std::string, int32_t> failures_;
  std::vector<std::string> loading_;
};

struct PromoControllerViewParam : UIViewParam {
  using UIViewParam::UIViewParam;
  PromotionManager::PromotionApp appConfig;
};
