#pragma once
#include <string>
#include "core/manager.h"
#include "core/services/plugin_service.h"
#include "engine/object/task.h"
#include "sdk/consent.h"
#include "sdk/tuner.h"

// Links that open the game: announced as DeepLinkEvent, and kept for coupons, which are redeemed later.
class DeepLinkPlugin : public engine::Object {
 public:
  DeepLinkPlugin();

 private:
  engine::Task<> TellFirst();
  void OnLink(std::string address);
};

// Asks for the player's consent where that is required, until he has answered.
class UmpManager : public Manager<UmpManager> {
 public:
  engine::Task<> Init(engine::Ref<Consent> consent);
  bool Obtained = false;
};

// The store's question for a rating. Prepared when the window opens that leads to it.
class GooglePlayReviewManager : public Manager<GooglePlayReviewManager> {
 public:
  engine::Task<> Prepare();
  engine::Task<> OpenReview();

 private:
  bool prepared_ = false;
};

// How long the start and each change of the game's modes take, told to the platform's tuner.
class APTPlugin : public engine::Object, public PluginService {
 public:
  explicit APTPlugin(engine::Ref<Tuner> tuner);
  uint64_t BeginLoading(int32_t state, int32_t world) override;
  void EndLoading(uint64_t recording) override;

 private:
  engine::Ref<Tuner> tuner_;
  Service<PluginService> service_{this};
};
