#pragma once
#include <string>
#include "core/manager.h"
#include "core/services/plugin_service.h"
#include "engine/object/task.h"
#include "sdk/consent.h"
#include "sdk/tuner.h"

// Handles links that open the game: triggers a DeepLinkEvent, and keeps the link for coupons, which are redeemed later.
class DeepLinkPlugin : public engine::Object {
 public:
  DeepLinkPlugin();

 private:
  engine::Task<> TellFirst();
  void OnLink(std::string address);
};

// Asks for the player's consent where it is required, until they have answered.
class UmpManager : public Manager<UmpManager> {
 public:
  engine::Task<> Init(engine::Ref<Consent> consent);
  bool Obtained = false;
};

// Opens the store's dialog for rating the game. Call Prepare when the window that leads to it opens.
class GooglePlayReviewManager : public Manager<GooglePlayReviewManager> {
 public:
  engine::Task<> Prepare();
  engine::Task<> OpenReview();

 private:
  bool prepared_ = false;
};

// Reports to the platform's tuner how long the start and each change of mode take.
class APTPlugin : public engine::Object, public PluginService {
 public:
  explicit APTPlugin(engine::Ref<Tuner> tuner);
  uint64_t BeginLoading(int32_t state, int32_t world) override;
  void EndLoading(uint64_t recording) override;

 private:
  engine::Ref<Tuner> tuner_;
  Service<PluginService> service_{this};
};
