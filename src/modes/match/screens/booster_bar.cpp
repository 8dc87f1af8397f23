#include "modes/match/screens/booster_bar.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/match.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/underway.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level/progress.h"
#include "modes/match/screens/buy_booster.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_system.h"

using namespace engine;

BoosterBar::BoosterBar(Ref<Match> match, Ref<Node> row)
    : match_(match),
      buttons_{{{ItemType::Magnet, "Adsorb", ResourceId::Magnet, "GUIDE_111"},
                {ItemType::Broom, "Broom", ResourceId::Broom, "GUIDE_112"},
                {ItemType::Windmill, "Fan", ResourceId::Windmill, "GUIDE_113"},
                {ItemType::Frozen, "Frozen", ResourceId::Frozen, "GUIDE_114"}}} {
  const auto& global = TMatchConfigManager::Instance()->GlobalConfig();
  const int32_t opens[] = {global.MatchLevelBoosterUnlock1, global.MatchLevelBoosterUnlock2,
                           global.MatchLevelBoosterUnlock3, global.MatchLevelBoosterUnlock4};
  for (size_t i = 0; i < buttons_.size(); ++i) {
    Button& button = buttons_[i];
    button.opens = opens[i];
    button.item = GameConfigManager::Instance()->GetItemByResourceId(button.resource);
    button.node = row->Find(button.name);
    button.node->Get<engine::Button>()->Clicked.Add({this, [this, i] { OnTap(i); }});
    if (button.item)
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::MatchBoost, button.node,
                                                 std::to_string(button.item->ItemId));
  }
  RefreshAll();
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(EventName::REFRESH_BUY_PROP_ADS, this, &BoosterBar::RefreshAll);
  bus.AddEventListener(ResChangeEvent::kName, this, &BoosterBar::RefreshAll);
  bus.AddEventListener(TMatchTripleEvent::kName, this, &BoosterBar::OnPlayed);
  match_->GetBoosters().Applied.Add({this, [this](ItemType) { idle_ = unused_ = 0; }});
}
Ref<Node> BoosterBar::ButtonOf(ItemType type) const {
  for (auto& button : buttons_)
    if (button.type == type) return button.node;
  return nullptr;
}
void BoosterBar::RefreshAll() {
  for (auto& button : buttons_) Refresh(button);
}
void BoosterBar::Refresh(const Button& button) {
  const bool open = button.item && Progress::MainLevel() >= button.opens;
  button.node->Find("Normal")->SetActive(open);
  button.node->Find("Lock")->SetActive(!open);
  button.node->Find<Label>("Lock/Text")->SetText(Format("Lv.{0}", button.opens));
  if (!open) return;
  const int64_t stock = ShownAmount(button.resource);
  const bool free =
      stock > 0 && Progress::MainLevel() == button.opens && !GuideSubSystem::Instance()->IsFinished(button.tutorial);
  button.node->Find("Normal/FreeGroup")->SetActive(free);
  button.node->Find("Normal/Number")->SetActive(stock > 0 && !free);
  button.node->Find<Label>("Normal/Number/Text")->SetText(std::to_string(stock));
  button.node->Find("Normal/BuyIcon")->SetActive(stock == 0);
  button.node->Find("Normal/AdsIcon")->SetActive(stock == 0 && BoostersForVideos());
}
void BoosterBar::OnTap(size_t place) {
  Button& button = buttons_[place];
  if (!match_->Rules().Running() || !button.item || Progress::MainLevel() < button.opens) return;
  auto& boosters = match_->GetBoosters();
  if (Boosters::Stock(*button.item) < 1) {
    if (button.used.BlocksUse(false)) return;
    auto offer = std::make_shared<UITMatchBuyPropsData>(button.item);
    offer->ShowAds = BoostersForVideos();
    offer->source = match_->Kind().boosters;
    UIViewSystem::Instance()->Open<UITMatchBuyProps>(offer);
    return;
  }
  if (!boosters.Ready(button.type)) {
    if (boosters.Running(button.type)) return;
    if (button.type == ItemType::Magnet)
      EventDispatcher::Instance().DispatchEvent(EventName::TMATCH_LOW_SPACE_TIP);
    else if (button.type == ItemType::Broom && match_->GetBoard().GetBar().Toys().empty())
      FlySystem::Instance().ShowTip("&key.UI_pvp_tray_empty");
    return;
  }
  boosters.Use(button.item->ItemId);
  button.used.Restart();
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MatchBoost);
}

// --- a hint at the booster that would help now

ItemType BoosterBar::Hint() const {
  // If the bar is nearly full, hint at the broom, which makes room.
  auto& bar = match_->GetBoard().GetBar();
  if (bar.Toys().size() + 1 >= bar.Slots() && match_->GetBoosters().Ready(ItemType::Broom)) return ItemType::Broom;
  const auto& global = TMatchConfigManager::Instance()->GlobalConfig();
  auto at = [](const std::vector<int32_t>& list, size_t place) { return place < list.size() ? list[place] : 0; };
  if (Progress::MainLevel() < global.LevelBoostTipsUnlock || unused_ < 2) return ItemType::None;
  const int32_t left = match_->Rules().Left();
  const float time = match_->Data()->LastTimes;
  if (time <= float(at(global.MagnetTipArgs, 1)) && left <= at(global.MagnetTipArgs, 0) &&
      match_->GetBoosters().Ready(ItemType::Magnet))
    return ItemType::Magnet;
  if (int32_t(match_->GetBoard().GetBar().Toys().size()) == at(global.BroomTipArgs, 0)) return ItemType::Broom;
  if (time <= float(at(global.FrozenTipArgs, 0))) return ItemType::Frozen;
  if (time <= float(at(global.WindmillTipArgs, 0)) && idle_ > float(at(global.WindmillTipArgs, 1)))
    return ItemType::Windmill;
  return ItemType::None;
}
void BoosterBar::ShowHints(float delta) {
  if (!match_->ClockRuns() || match_->Rules().Frozen()) return;
  idle_ += delta;
  unused_ += delta;
  if ((looked_ += delta) < 1) return;
  looked_ = 0;
  auto node = ButtonOf(Hint());
  if (!node || !node->Find("Normal")->ActiveSelf()) return;
  auto icon = node->Find("Normal/Icon");
  CompleteTweens(icon);
  icon->SetScale(1.22f);
  ScaleTo(icon, 1, 0.7f).SetEase(Ease::OutBounce);
}
