#pragma once
#include <string>
#include "core/manager.h"
#include "engine/object/task.h"
#include "sdk/consent.h"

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
