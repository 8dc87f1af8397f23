#include "liveops/offers/event_offer.h"

#include "core/event_dispatcher.h"

void EventOffer::Init() { EventDispatcher::Instance().Listen(this, &EventOffer::OnSale); }
void EventOffer::OnSale(const IAPSuccessEvent& sale) {
  if (sale.road != SaleRoad::Video && HasTables() && IsOfRun(sale.run) && Sells(*sale.shop)) Book(sale);
}
