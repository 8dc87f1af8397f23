#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "liveops/framework/debug_record.h"
#include "liveops/offers/slot/slot.h"

namespace {

auto& Slot() { return *SlotGiftPackController::Instance(); }
void Show(std::vector<int32_t> symbols) {
  Slot().SetReels(std::move(symbols));
  EventDispatcher::Instance().DispatchEvent(EventName::SlotGiftPackFakeRoll);
  if (CloseDebugMenu) CloseDebugMenu();
}
[[maybe_unused]] const bool slot = AddDebugOptions(
    "[活动]老虎机礼包",
    {Press("SlotGiftPackReset", "清除存档", 1,
           [] {
             Clear(DebugRecord<SlotGiftPackController>(SlotGiftPackRecords()));
             QuitApp();
           }),
     Press("AddSlotGiftPackToken", "老虎机代币+100", 2, [] { Slot().AddTokens(100, "debug"); }),
     Press("ClearSlotGiftPackToken", "清空老虎机代币", 3, [] { Slot().AddTokens(-Slot().Tokens(), "debug"); }),
     Press("BigAwardSimulation", "模拟大奖", 4, [] { Show({1, 1, 1}); }),
     Press("SmallAwardSimulation", "模拟小奖", 5, [] { Show({5, 7, 1}); })});

}  // namespace
