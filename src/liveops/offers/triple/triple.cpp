#include "liveops/offers/triple/triple.h"

#include "config/hub/modules/triple_gift_pack.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "progress/clock.h"

using namespace engine;

class TripleGiftPackController : public GlobalSystem<TripleGiftPackController, TripleOffer> {
 public:
  TripleGiftPackController() : GlobalSystem(kTripleCopy) {}
};
GAME_SYSTEM(TripleGiftPackController);

TripleOffer::TripleOffer(const TripleCopy& copy, LevelsOf levels) : EventOffer(copy.kind, levels), OfCopy(copy) {}

TripleOffer::RecordFields TripleOffer::Record() const {
  auto record = RecordIn(TripleGiftPackRecords(), [](auto&) {});
  return {record->buyId, record->lastPopupTime};
}
std::vector<int32_t> TripleOffer::Gifts() const {
  auto group = TripleGiftPackConfig::Model::Instance().Group();
  return group ? group->Gifts : std::vector<int32_t>();
}
int32_t TripleOffer::UnlockLevel() const {
  auto group = TripleGiftPackConfig::Model::Instance().Group();
  return group ? group->OpenLevel : 0;
}
const TripleGiftPackBase* TripleOffer::Gift(size_t place) const {
  const auto gifts = Gifts();
  return place < gifts.size() ? packs_.Find(&TripleGiftPackBase::Id, gifts[place]).get() : nullptr;
}
bool TripleOffer::IsOpen() const { return LiveEvent::IsOpen() && Record().buyId == 0 && Gift(kPacks - 1); }

void TripleOffer::Book(const IAPSuccessEvent& sale) {
  Record().buyId = sale.shop->Id;
  EventDispatcher::Instance().DispatchEvent(EventName::BuyTripleGiftPackSuccess);
}
bool TripleOffer::TryPop(LobbyTurn turn) {
  return IsOpen() && NotToday(Record().lastPopupTime) && Open(std::move(turn)) && NoteNow(Record().lastPopupTime);
}
