#include "modes/match/screens/boost_slots.h"

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/time/time_text.h"
#include "economy/unlimit_item_model.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level/boosters.h"
#include "modes/match/level/progress.h"
#include "modes/match/screens/buy_booster.h"
#include "progress/clock.h"
#include "progress/match_model.h"
#include "progress/super_light_model.h"
#include "storage/match.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

namespace {
constexpr float kClosedScale = 0.68f;
auto& Choice(ItemType type) {
  auto& boost = GetStorage<StorageTMatch>().levelBoost;
  return type == ItemType::Clock ? boost.useClock : boost.useLighting;
}
auto& Used(ItemType type) {
  auto& boost = GetStorage<StorageTMatch>().levelBoost;
  return type == ItemType::Clock ? boost.usedFreeClock : boost.usedFreeLighting;
}
}  // namespace

BoostSlots::BoostSlots(Ref<Node> row, ShopPartSource shop)
    : slots_{{{ItemType::Lighting, ItemType::LightingInfinity}, {ItemType::Clock, ItemType::ClockInfinity}}},
      shop_(shop) {
  const auto& global = TMatchConfigManager::Instance()->GlobalConfig();
  auto items = GameConfigManager::Instance();
  slots_[0].opens = global.MatchLevelBoosterLightningUnlock;
  slots_[0].item = items->GetItemByResourceId(ResourceId::Lighting);
  slots_[0].node = row->Find("Lighting");
  slots_[1].opens = global.MatchLevelBoosterClockUnlock;
  slots_[1].item = items->GetItemByResourceId(ResourceId::Clock);
  slots_[1].node = row->Find("Clock");
  if (auto& light = *SuperLightModel::Instance(); light.IsActived() && light.IsFull())
    slots_[0].node->Find<Image>("Icon")->SetSprite("UIIconAllAtlas/superlight");
  for (size_t i = 0; i < slots_.size(); ++i) {
    slots_[i].node->Get<Button>()->Clicked.Add({this, [this, i] { OnTap(i); }});
    if (slots_[i].item)
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::LevelPrepareBoost, slots_[i].node,
                                                 std::to_string(slots_[i].item->ItemId));
  }
  Refresh();
  TimeTickModel::Instance()->Register({this, &BoostSlots::Tick});
}
// A booster that is free for a limited time can also be used before the level that unlocks it.
bool BoostSlots::Slot::IsOpen() const { return item && (Progress::MainLevel() >= opens || Boosters::Unlimited(type)); }
void BoostSlots::Refresh() {
  for (auto& slot : slots_) {
    const bool open = slot.IsOpen(), endless = Boosters::Unlimited(slot.type);
    if (!open) Choice(slot.type) = false;  // an update may have locked it again, and the player couldn't deselect it
    const int64_t stock = slot.item ? Boosters::Stock(*slot.item) : 0;
    const bool chosen = Choice(slot.type) && stock > 0;
    auto show = [&](const char* part, bool shown) { slot.node->Find(part)->SetActive(shown); };
    show("Lock", !open);
    slot.node->SetScale(open ? 1 : kClosedScale);
    show("Chosen", open && (endless || chosen));
    show("CheckTag", open && (endless || chosen));
    show("BuyTag", open && !endless && stock == 0);
    show("NumberTag", open && !endless && stock > 0 && Used(slot.type));
    show("FreeGroup", open && !endless && !Used(slot.type) && !Choice(slot.type));
    show("Countless", open && endless);
    slot.node->Find<Label>("NumberTag/Text")->SetText(std::to_string(stock));
    slot.node->Find<Label>("Lock/LockText")->SetText(Format("Lv.{0}", slot.opens));
  }
}
float BoostSlots::FreeHeight() const {
  if (std::ranges::any_of(slots_, &Slot::IsOpen)) return 0;
  return slots_[0].node->Rectangle()->Size().y * (1 - kClosedScale);
}
void BoostSlots::Tick() {
  Refresh();
  for (auto& slot : slots_)
    slot.node->Find<Label>("Countless/Text")
        ->SetText(CommonUtils::FormatPropItemTime(UnlimitItemModel::Instance()->UnlimitedItemLeftTime(slot.window)));
}
void BoostSlots::OnTap(size_t place) {
  auto& slot = slots_[place];
  if (!slot.IsOpen()) return;
  // Also for a slot that needs no choice now. Otherwise the lesson would hold the player here.
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::LevelPrepareBoost);
  if (Boosters::Unlimited(slot.type)) return;
  if (Boosters::Stock(*slot.item) > 0) {
    Choice(slot.type) = !Choice(slot.type);
    Refresh();
  } else {
    auto offer = std::make_shared<UITMatchBuyPropsData>(slot.item, Callback<void()>(this, &BoostSlots::Refresh));
    offer->source = shop_;
    UIViewSystem::Instance()->Open<UITMatchBuyProps>(offer);
  }
}
void BoostSlots::HintAtClock(Ref<Node> hint) {
  TMatchModel::Instance()->CheckEnterTimesData();
  auto& saved = GetStorage<StorageTMatch>();
  const auto& clock = slots_[1];
  const bool taken =
      Boosters::Unlimited(clock.type) || (Choice(clock.type) && clock.item && Boosters::Stock(*clock.item) > 0);
  const bool stuck = saved.mainLevelFailCnt > 2 || (saved.yestodayEnterTimes > 0 && saved.yestodayPassTimes <= 3);
  hint->SetActive(Progress::MainLevel() >= clock.opens && !taken && stuck);
  clock.node->Get<Button>()->Clicked.Add({this, [hint] { hint->SetActive(false); }});
}
void BoostSlots::MarkUsed() {
  for (auto& slot : slots_)
    if (Choice(slot.type) && !Boosters::Unlimited(slot.type)) Used(slot.type) = true;
}
