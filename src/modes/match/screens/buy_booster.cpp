#include "modes/match/screens/buy_booster.h"

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/told.h"
#include "core/game.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "modes/match/level/match.h"
#include "modes/match/level/progress.h"
#include "modes/match/screens/difficulty_look.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/watch_video.h"
#include "ui/fly/fly_system.h"

using namespace engine;

GAME_VIEW(UITMatchBuyProps);

namespace {
// For the statistics: the number of the level, "pvp" in a duel, otherwise empty.
std::string PlaceOfSale() {
  auto game = Main::Game();
  if (!game) return "";
  return game->IsInMatch() ? std::to_string(Progress::MainLevel()) : game->IsInPVP() ? "pvp" : "";
}
}  // namespace

bool BoostersForVideos() {
  auto& ads = AdLogicManager::Instance();
  return ads.IsRewardUnlock(eAdReward::BuyProp) && !ads.IsRewardCountdMeetCap(eAdReward::BuyProp);
}

ViewParam UITMatchBuyProps::Sample() {
  return std::make_shared<UITMatchBuyPropsData>(GameConfigManager::Instance()->GetItemByResourceId(ResourceId::Magnet));
}
void UITMatchBuyProps::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  auto data = std::dynamic_pointer_cast<UITMatchBuyPropsData>(param);
  // Before a festival level, the difficulty of the next main level doesn't matter.
  if (!data || data->source != ShopPartSource::happyfoodbuyprop || Match::Current()) DressForNextLevel(SceneObject());
  // The lobby shows the player's coins itself.
  auto game = Main::Game();
  for (auto [name, shown] :
       {std::pair("Purse", game && game->IsInMatch()), std::pair("DuelPurse", game && game->IsInPVP())})
    if (auto purse = SceneObject()->Find(name)) purse->SetActive(shown);
  if (!data || !data->inItem) return;
  item_ = data->inItem;
  closed_ = data->closeAction;
  source_ = data->source;
  count_ = data->count > 0 ? data->count : TMatchConfigManager::Instance()->GlobalConfig().BoosterBuyLimit;
  title_->SetKey("&key." + item_->Name);
  tips_->SetKey("&key." + item_->Desc);
  icon_->Get<Image>()->SetSprite(ItemSprite(*item_));
  number_->SetText("x" + std::to_string(count_));
  cost_ = data->price > 0 ? data->price : count_ * item_->Price;
  price_->SetText(Format("{0:N0}", cost_));
  video_->node()->SetActive(data->ShowAds);
  name_ = data->name;
  const char* video = data->ShowAds ? "True" : "False";
  if (name_.empty())
    BiUtil::SendGameEvent(BiUtil::GameEventBuyItemPop, item_->ItemId, video);
  else
    BiUtil::SendGameEvent(BiUtil::GameEventScrewTmBuyItemPop, name_, video);
}
void UITMatchBuyProps::OnBuy() {
  if (!item_ || busy_ || over_ || earlyTaps_.BlocksUnread()) return;
  auto& purse = Currency::Get();
  if (purse.Cost(ResourceId::Coin, cost_,
                 {.reason = BiUtil::ItemChangeReason::BuyItem,
                  .data1 = std::to_string(item_->ItemId),
                  .data2 = std::to_string(count_),
                  .data3 = PlaceOfSale()}))
    return Give(count_, cost_);
  OpenShopPartPopup(int32_t(cost_ - purse.Amount(ResourceId::Coin)));
}
void UITMatchBuyProps::OpenShopPartPopup(int32_t needCoins) {
  IAPController::Instance()->OpenPartPopup(needCoins, source_, std::to_string(item_->ItemId));
}
void UITMatchBuyProps::Give(int32_t count, int32_t price) {
  over_ = true;
  Currency::Get().Add(item_->ResourceId, count,
                      {.reason = BiUtil::ItemChangeReason::BuyItem, .data1 = std::to_string(price)});
  EventDispatcher::Instance().DispatchEvent(GameItemChangeEvent{.itemId = item_->ItemId});
  DoViewClose();
}
void UITMatchBuyProps::OnVideo() {
  if (!earlyTaps_.BlocksUnread(0.5)) ShowVideo().Detach();
}
Task<> UITMatchBuyProps::ShowVideo() {
  if (!item_ || busy_ || over_) co_return;
  busy_ = true;
  const bool earned = co_await WatchVideo(eAdReward::BuyProp);
  busy_ = false;
  if (!earned) co_return;
  BiUtil::SendGameEvent(BiUtil::GameEventScrewTmBuyItemPop, name_.empty() ? std::to_string(item_->ItemId) : name_,
                        "BuyProp");
  Give(1, 0);
  EventDispatcher::Instance().DispatchEvent(EventName::REFRESH_BUY_PROP_ADS);
}
void UITMatchBuyProps::OnClose() {
  if (!busy_) DoViewClose();
}
Task<> UITMatchBuyProps::OnViewClose() {
  over_ = true;
  auto closed = closed_;
  co_await UIPopup::OnViewClose();
  closed();
}
