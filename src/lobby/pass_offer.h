#pragma once
#include <string>
#include "core/services/season_pass_service.h"
#include "engine/scene/node.h"

// Shows an offer for the season pass within a screen, as long as the pass is on sale. Call Refresh every second.
//   offer_.Refresh(place, SeasonPass::Get().GetLivesBankBuyPrefab(), SeasonPassService::Source::Lives);
class PassOffer {
 public:
  void Refresh(engine::Ref<engine::Node> place, const std::string& address, SeasonPassService::Source source);

 private:
  engine::Ref<engine::Node> shown_;
};
