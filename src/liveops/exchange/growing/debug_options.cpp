#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "liveops/exchange/growing/growing.h"
#include "liveops/framework/debug_record.h"

namespace {

template <class Event>
void SetHeld(int32_t count) {
  Event::Instance()->Record().held = count;
  EventDispatcher::Instance().DispatchEvent(Event::Instance()->copy.changed);
}
template <class Event>
void SetSpent(int32_t count) {
  Event::Instance()->Record().spent = count;
  Event::Instance()->ranks.Upload();
}
template <class Event>
bool Add(const char* category, const std::string& name, const std::string& thing, void (*reset)()) {
  return AddDebugOptions(category,
                         {Press(name + "Reset", "重置存档", 1, reset),
                          Value(
                              name + thing, "设置拥有的铃铛", 2, [] { return Event::Instance()->Held(); },
                              [](int32_t count) { SetHeld<Event>(count); }),
                          Value(
                              name + "Cost" + thing, "设置消耗的铃铛", 3, [] { return Event::Instance()->Spent(); },
                              [](int32_t count) { SetSpent<Event>(count); })});
}

[[maybe_unused]] const bool twins =
    Add<HCEActivityController>("[活动]欢乐圣诞夜", "HCE", "BellCnt",
                               [] { HappyChristmasEveRecords().Clear(), QuitApp(); }) &&
    Add<CatteryActivityController>("[活动]猫舍", "Cattery", "CollectCnt",
                                   [] { CatteryRecords().Clear(), QuitApp(); }) &&
    Add<CASDActivityController>("[活动]疯狂万圣节", "CASD", "CollectCnt", [] { CASDRecords().Clear(), QuitApp(); });

}  // namespace
