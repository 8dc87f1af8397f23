#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "liveops/offers/endless/endless.h"

namespace {

int32_t progress = 1;
template <int number>
EndlessOffer& Offer() {
  return EndlessOffer::Of(kEndlessCopies[number - 1]);
}

template <int number>
bool Add(const char* category) {
  const std::string name = std::to_string(number);
  return AddDebugOptions(
      category, {Press("ActivityEndless" + name + "Reset", "重置存档", 0,
                       [] {
                         EndlessGiftPackRecords().Remove(EventKey(Offer<number>().Run().id));
                         Offer<number>().SetTaken(0);
                       }),
                 Value(
                     "EndlessGiftPack" + name + "Progress", "设置无尽礼包进度", 1,
                     [] { return Offer<number>().Taken(); }, [](int32_t steps) { Offer<number>().SetTaken(steps); })});
}
[[maybe_unused]] const bool endless =
    AddDebugOptions("[活动]无尽礼包",
                    {Press("ActivityEndlessReset", "重置存档", 0,
                           [] {
                             EndlessGiftPackRecords().Clear();
                             EventDispatcher::Instance().DispatchEvent(EventName::RefreshEndlessGiftPack);
                           }),
                     Press("ActivityEndlessSetProgress", "设置进度", 0, [] { Offer<1>().SetTaken(progress); }),
                     Value(
                         "EndlessGiftPackProgress", "无尽礼包进度", 1, [] { return progress; },
                         [](int32_t steps) { progress = steps; })}) &&
    Add<2>("[活动]无尽礼包2") && Add<3>("[活动]无尽礼包3") && Add<4>("[活动]无尽礼包4");

}  // namespace
