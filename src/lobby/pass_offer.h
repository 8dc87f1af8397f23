#pragma once
#include <string>
#include "core/services/season_pass_service.h"
#include "engine/scene/node.h"

// A part of a screen that sells the season pass while there is one to sell. Ask it again every second.
//   offer_.Refresh(place, SeasonPass::Get().GetLivesBankBuyPrefab(), SeasonPassService::Source::Lives);
class PassOffer {
 public:
  void Refresh(engine::Ref<engine::Node> place, const std::string& address, SeasonPassService::Source source);

 private:
  engine::Ref<engine::Node> shown_;
};
