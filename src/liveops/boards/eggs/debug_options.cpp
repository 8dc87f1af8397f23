#include "core/event_dispatcher.h"
#include "liveops/boards/eggs/eggs.h"
#include "liveops/framework/debug_record.h"

namespace {

template <class Eggs>
bool Add(const char* category, const std::string& name) {
  return AddDebugOptions(category,
                         {Press("Reset" + name + "Data", "重置活动数据", 1, [] { Clear(*Eggs::Instance()->Record()); }),
                          Live(name + "FinishedLevel", "已完成关卡数", 2,
                               []() -> auto& { return Eggs::Instance()->Record()->finishedLevel; }),
                          Press(name + "Add10Hammer", "增加十个槌子", 3,
                                [] { Eggs::Instance()->SetHammers(Eggs::Instance()->Hammers() + 10); }),
                          Press(name + "CleanHammer", "清空槌子", 4, [] { Eggs::Instance()->SetHammers(0); }),
                          Press(name + "AddTaskProgress", "完成1次关卡任务", 5, [] { Eggs::Instance()->CountWin(); })});
}
[[maybe_unused]] const bool eggs =
    Add<SmashEggController>("[活动]砸蛋", "SmashEgg") && Add<SmashEgg2Controller>("[活动]砸蛋2", "SmashEgg2");

}  // namespace
