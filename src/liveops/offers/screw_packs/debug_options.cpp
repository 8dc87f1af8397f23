#include "core/debug_values.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "storage/screw.h"
#include "storage/screw_activity.h"
#include "storage/storage_manager.h"

namespace {
auto& Records() { return GetStorage<StorageScrewActivity>(); }
[[maybe_unused]] const bool packs = AddDebugOptions(
    "[礼包]打钉子礼包",
    {Press("ScrewCoinGiftPackReset", "金币礼包-重置存档", 0, [] { Records().screwCoinGiftPack.Clear(); }),
     Press("ScrewLiveGiftPackReset", "体力礼包-重置存档", 0, [] { Records().screwLiveGiftPack.Clear(); }),
     Press("ScrewTripleGiftPackReset", "三合一礼包-重置存档", 0, [] { Records().screwTripleGiftPack.Clear(); }),
     Press("ScrewEndlessGiftPackReset", "无尽礼包-重置存档", 0, [] { Records().screwEndlessGiftPack.Clear(); }),
     Press("ScrewOnePlusOneReset", "1+1礼包-重置存档", 0,
           [] {
             Records().screwOnePlusOne.Clear();
             EventDispatcher::Instance().DispatchEventImmediately(EventName::RefreshScrewOnePlusOneGiftPack);
           }),
     Press("ScrewFirstPurchaseReset", "首充礼包-重置存档", 0,
           [] { Clear(GetStorage<StorageScrew>().firstPurchase); })});
}  // namespace
