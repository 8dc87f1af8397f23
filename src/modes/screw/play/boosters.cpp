#include "modes/screw/play/boosters.h"

#include "config/feature_config_managers.h"
#include "core/event_dispatcher.h"
#include "core/events/screw.h"
#include "core/services/currency_service.h"
#include "engine/ui/touch.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/screw/play/screw_level.h"
#include "sdk/ads/ad_logic_manager.h"
#include "sdk/ads/watch_video.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {
constexpr int32_t kMostByButton = 2;
}

std::span<const ScrewBoosters::Kind> ScrewBoosters::Kinds() {
  static constexpr Kind kKinds[] = {
      {BoosterType::ExtraSlot, "ExtraSlot", 2001, 5, &ScrewGame::Global::ScrewHoleCoin,
       &StorageScrew::isExtraSlotPopGuide,
       [](const ScrewBoosters& boosters) { return boosters.slots_ < kMostByButton; }},
      {BoosterType::BreakBody, "BreakBody", 2002, 10, &ScrewGame::Global::HammerCoin,
       &StorageScrew::isBreakBodyPopGuide, [](const ScrewBoosters&) { return true; }},
      {BoosterType::TwoTask, "TwoTask", 2003, 15, &ScrewGame::Global::ExtraBoxCoin, &StorageScrew::isTwoTaskPopGuide,
       [](const ScrewBoosters& boosters) { return boosters.level_.Rules().CanOpenSecondBox(); }},
  };
  return kKinds;
}
ScrewBoosters::ScrewBoosters(ScrewLevel& level) : level_(level) {
  // Asked first, so that the statistics learn in each level why no video may be shown.
  const bool video = AdLogicManager::Instance().ShouldShowRV(eAdReward::AdScrewSlot);
  offersSlot_ = video && !level.Special() &&
                level.TimesLost() >= ScrewGameConfigManager::Instance()->GlobalConfig().AdHoleAddPlayTimes;
}
bool ScrewBoosters::Opened(const Kind& kind) const { return level_.Special() || level_.Played().index >= kind.opens; }
int64_t ScrewBoosters::Stock(const Kind& kind) const { return Currency::Get().Amount(kind.resource); }
bool ScrewBoosters::Helps(const Kind& kind) const {
  return level_.Rules().State() == ScrewGameState::InProgress && Opened(kind) && kind.ready(*this);
}
bool ScrewBoosters::Ready(const Kind& kind) const {
  // While the next box comes, a slot can still save a level whose area is full. But there is no time to buy one.
  const bool slot = kind.type == BoosterType::ExtraSlot && level_.Rules().RowMoves() && Stock(kind) > 0;
  return (level_.Rules().Quiet() || slot) && Helps(kind);
}
const char* ScrewBoosters::WhyNot(const Kind& kind) const {
  if (!Opened(kind)) return nullptr;
  if (kind.type == BoosterType::ExtraSlot) return kind.ready(*this) ? nullptr : "&key.UI_screw_all_slots";
  if (kind.type != BoosterType::TwoTask) return nullptr;
  if (level_.Rules().TwoBoxes()) return "&key.UI_screw_two_boxes";
  return level_.Rules().Box() + 1 < int32_t(level_.Plan().boxes.size()) ? nullptr : "&key.UI_screw_last_box";
}
bool ScrewBoosters::Take(const Kind& kind) {
  if (!Currency::Get().Cost(
          kind.resource, 1,
          {.reason = BiUtil::ItemChangeReason::ScrewPlayLevel, .data1 = std::to_string(ScrewMainLevel())}))
    return false;
  level_.NoteHelp();
  EventDispatcher::Instance().DispatchEvent(EventScrewGameUseBoost());
  return true;
}
bool ScrewBoosters::Use(const Kind& kind) {
  if (!Ready(kind) || Stock(kind) < 1) return false;
  if (kind.type == BoosterType::BreakBody) {
    level_.Rules().Hold(true);
    Changed();
    return true;
  }
  if (!Take(kind)) return false;
  if (kind.type == BoosterType::ExtraSlot) {
    AudioSysManager::Instance()->PlaySound("sfx_useItem_hole");
    AddSlots(1);
  } else {
    AudioSysManager::Instance()->PlaySound("sfx_useItem_box");
    level_.Statistics().Count(kind.type);
    level_.GetBoard().OpenSecondBox();
  }
  Changed();
  return true;
}
void ScrewBoosters::AddSlots(int32_t count) {
  slots_ += count;
  OpenSlots(count);
}
void ScrewBoosters::OpenSlots(int32_t count) {
  offersSlot_ = false;
  for (int32_t i = 0; i < count; ++i) {
    level_.Statistics().Count(BoosterType::ExtraSlot);
    level_.GetBoard().AddSlot(true);
  }
  Changed();
}
Task<> ScrewBoosters::EarnSlot() {
  // Not while something is on its way that could end the level during the video.
  if (!offersSlot_ || level_.Rules().State() != ScrewGameState::InProgress || !level_.Rules().Quiet()) co_return;
  offersSlot_ = false;  // so that a second tap doesn't start another video
  {
    Guard still = level_.HoldClock();
    offersSlot_ = !co_await WatchVideo(eAdReward::AdScrewSlot);
  }
  if (offersSlot_) co_return;
  level_.NoteHelp();
  AudioSysManager::Instance()->PlaySound("sfx_useItem_hole");
  OpenSlots(1);
}
const ScrewBoosters::Kind* ScrewBoosters::GrantUnlocked() {
  auto& saved = GetStorage<StorageScrew>();
  for (auto& kind : Kinds()) {
    if (level_.Played().index != kind.opens || level_.Special() || *(saved.*kind.shown)) continue;
    saved.*kind.shown = true;
    Currency::Get().Add(kind.resource, kGift, {.reason = BiUtil::ItemChangeReason::Fte});
    Changed();
    return &kind;
  }
  return nullptr;
}

// --- the hammer

void ScrewBoosters::PutHammerAway() {
  if (strikes_) return;
  level_.Rules().Hold(false);
  level_.Rules().PanelsRest();
  Changed();
}
void ScrewBoosters::StrikeAt(Vec2 screen) {
  const int32_t panel = level_.GetBoard().PanelAt(screen);
  if (panel < 0 || strikes_ || !Take(Kinds()[1])) return;
  level_.Statistics().Count(BoosterType::BreakBody);
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::ScrewLevel10Tar);
  Strike(panel, screen).Detach();
}
Task<> ScrewBoosters::Strike(int32_t panel, Vec2 screen) {
  strikes_ = true;
  AudioSysManager::Instance()->PlaySound("sfx_useItem_glass");
  co_await level_.GetBoard().Shatter(panel, screen);
  strikes_ = false;
  PutHammerAway();
}
