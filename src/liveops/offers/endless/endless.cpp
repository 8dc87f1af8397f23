#include "liveops/offers/endless/endless.h"

#include <algorithm>

#include "config/hub/modules/endless_gift_pack.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/game.h"
#include "items/rewards.h"
#include "progress/clock.h"

using namespace engine;

template <class Controller, int number>
class EndlessPack : public GlobalSystem<Controller, EndlessOffer> {
 public:
  EndlessPack() : GlobalSystem<Controller, EndlessOffer>(kEndlessCopies[number - 1]) {}
};
class EndlessGiftPackController : public EndlessPack<EndlessGiftPackController, 1> {};
class EndlessGiftPack2Controller : public EndlessPack<EndlessGiftPack2Controller, 2> {};
class EndlessGiftPack3Controller : public EndlessPack<EndlessGiftPack3Controller, 3> {};
class EndlessGiftPack4Controller : public EndlessPack<EndlessGiftPack4Controller, 4> {};
GAME_SYSTEM(EndlessGiftPackController);
GAME_SYSTEM(EndlessGiftPack2Controller);
GAME_SYSTEM(EndlessGiftPack3Controller);
GAME_SYSTEM(EndlessGiftPack4Controller);

EndlessOffer::EndlessOffer(const EndlessCopy& copy, LevelsOf levels) : EventOffer(copy.kind, levels), OfCopy(copy) {}

bool EndlessOffer::AreTablesValid() const {
  return std::ranges::all_of(steps_.Rows(), [](auto& step) { return !ItemsOfStep(step).empty(); });
}
EndlessOffer::RecordFields EndlessOffer::Record() const {
  auto record = RecordIn(EndlessGiftPackRecords(), [](auto&) {});
  return {record->claimIndex, record->lastPopupTime, record->isFinish};
}
int32_t EndlessOffer::Group() const {
  auto group = EndlessGiftPackConfig::Model::Instance().Group();
  return group ? group->GroupId : 0;
}

std::vector<const EndlessOffer::Step*> EndlessOffer::Steps() const {
  std::vector<const Step*> steps;
  for (auto& step : steps_.Rows())
    if (step.GroupId == Group()) steps.push_back(&step);
  return steps;
}
const EndlessOffer::Step* EndlessOffer::Next() const {
  const auto steps = Steps();
  const auto taken = size_t(std::max(0, Taken()));
  return taken < steps.size() ? steps[taken] : nullptr;
}
bool EndlessOffer::IsOpen() const { return LiveEvent::IsOpen() && !Record().isFinish && Next(); }
bool EndlessOffer::HasFree() const {
  if (!HasTables() || !Next() || Next()->ShopId) return false;
  return IsOpen() || (Taken() > 0 && Steps()[size_t(Taken()) - 1]->ShopId);
}

void EndlessOffer::SetTaken(int32_t steps) {
  auto record = Record();
  record.claimIndex = steps;
  record.isFinish = !Next();
  EventDispatcher::Instance().DispatchEvent(EventName::RefreshEndlessGiftPack);
}
std::vector<ItemData> EndlessOffer::Claim(int32_t index) {
  if (!HasFree() || index != Taken()) return {};
  auto& step = *Next();
  auto items = ItemsOfStep(step);
  SetTaken(index + 1);
  items = CommonUtils::AddRewards(items, Reason(step));
  return items;
}
bool EndlessOffer::Sells(const Shop& row) const {
  return row.ShopType == int32_t(ShopKind()) && Next() && Next()->ShopId == row.Id;
}
void EndlessOffer::Book(const IAPSuccessEvent&) { SetTaken(Taken() + 1); }

bool EndlessOffer::TryPop(LobbyTurn turn) {
  auto game = Main::Game();
  auto before = game ? game->Fsm().PreviousState() : nullptr;
  return before && before->Type() == Levels() && IsOpen() &&
         HasCooledDown(Record().lastPopupTime, base_.First().PopCD) && Open(std::move(turn)) &&
         NoteNow(Record().lastPopupTime);
}
