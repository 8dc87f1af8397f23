#include "core/debug_options.h"

#include "core/services/next_level_service.h"
#include "engine/data/text.h"
#include "modes/screw/play/screw_level.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"

namespace {
[[maybe_unused]] const bool screws =
    AddDebugOptions("[常用]Screw", {{.member = "PlayScrewLevel",
                                     .label = "Play the screw level",
                                     .press =
                                         [] {
                                           if (CloseDebugMenu) CloseDebugMenu();
                                           NextScrewLevel::Get().Open();
                                         }},
                                    {.member = "WinScrewLevel",
                                     .label = "Win the screw level",
                                     .press =
                                         [] {
                                           auto level = ScrewLevel::Current();
                                           if (!level || level->Won()) return;
                                           if (CloseDebugMenu) CloseDebugMenu();
                                           level->Rules().Won();
                                           level->GetBoard().Settled();
                                         }},
                                    {.member = "ScrewMainLevel",
                                     .label = "Screw level",
                                     .show = [] { return std::to_string(ScrewMainLevel()); },
                                     .set =
                                         [](std::string_view text) {
                                           if (int32_t level = 0; engine::ParseNumber(text, level) && level > 0)
                                             GetStorage<StorageScrew>().mainLevel = level;
                                         }}});
}  // namespace
