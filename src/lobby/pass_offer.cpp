#include "lobby/pass_offer.h"

#include "engine/scene/template.h"
#include "engine/ui/button.h"

using namespace engine;

void PassOffer::Refresh(Ref<Node> place, const std::string& address, SeasonPassService::Source source) {
  const bool offered = SeasonPass::Get().IsShopShow();
  if (offered == bool(shown_)) return;
  if (!offered) return Destroy(shown_);
  shown_ = Instantiate("Prefabs/UI/" + address, place);
  auto button = shown_ ? shown_->FindDeep("BuyButton") : nullptr;
  if (button) button->Get<Button>()->Clicked.Add({button.get(), [source] { SeasonPass::Get().ShowBuyPopup(source); }});
}
