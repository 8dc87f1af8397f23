#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "storage/event_offers.h"

[[maybe_unused]] static const bool packs = AddDebugOptions(
    "[活动]礼包活动", {Press("ActivityRechargeGiftPackReset", "累充礼包-清空存档", 0,
                             [] {
                               RechargeGiftPackRecords().Clear();
                               EventDispatcher::Instance().DispatchEvent(EventName::BuyRechargeGiftPackSuccess);
                             }),
                       Press("TripleGiftPackReset", "三合一礼包-重置存档", 1, [] {
                         TripleGiftPackRecords().Clear();
                         EventDispatcher::Instance().DispatchEvent(EventName::BuyTripleGiftPackSuccess);
                       })});
