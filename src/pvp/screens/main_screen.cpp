#include <algorithm>

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "items/underway.h"
#include "modes/match/screens/buy_booster.h"
#include "pvp/screens/screens.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/view_system.h"
#include "ui/widgets/gold_name.h"
#include "ui/widgets/head.h"

using namespace engine;

GAME_VIEW(UIPVPMainController);

namespace {

constexpr float kGap = 122, kCard = 0.78f;
struct Booster {
  ItemType type;
  const char *name, *tool;
};
constexpr Booster kBoosters[] = {{ItemType::Magnet, "Adsorb", "VFX_Adsorb"},
                                 {ItemType::Broom, "Broom", "VFX_Broom"},
                                 {ItemType::Windmill, "Fan", "VFX_Fan"}};
RowRef<Game::Item> RowOf(ItemType type) {
  for (auto& item : GameConfigManager::Instance()->ItemList())
    if (ItemType(item.ItemType) == type && item.ResourceId) return &item;
  return nullptr;
}
template <ItemType type>
Ref<Node> Target() {
  auto screen = UIViewSystem::Instance()->Get<UIPVPMainController>();
  return screen ? screen->ButtonOf(type) : nullptr;
}
// Other purchases, such as freezers, fly to the player's head, because they have no button here.
Ref<Node> OwnHead() {
  auto screen = UIViewSystem::Instance()->Get<UIPVPMainController>();
  return screen ? screen->HeadOf(SystemMgrType::P1) : nullptr;
}
const bool targets = RegisterFlyTarget({&Target<ItemType::Magnet>, ItemType::Magnet}) &&
                     RegisterFlyTarget({&Target<ItemType::Broom>, ItemType::Broom}) &&
                     RegisterFlyTarget({&Target<ItemType::Windmill>, ItemType::Windmill}) &&
                     RegisterFlyTarget({&OwnHead, ItemType::None, kFlyShop, 20});

}  // namespace

void ShowDuelist(Ref<Node> place, const MatchInfo& info) {
  CommonUtils::UpdateAvatarShow(place->Find("Head"), info.avatar, info.avatarFrame, info.badge);
  auto name = place->Find<Label>("Name");
  if (!name) return;
  name->SetText(info.playerName);
  CommonUtils::TryToAddGoldNameEffect(name, info.nameEffectEndTime, true, true);
}

void UIPVPMainController::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  duel_ = Duel::Current();
  for (size_t i = 0; i < std::size(kBoosters); ++i)
    boosters_->Find(kBoosters[i].name)->Get<Button>()->Clicked.Add({this, [this, i] { OnBooster(i); }});
  EventDispatcher::Instance().AddEventListener(ResChangeEvent::kName, this, &UIPVPMainController::ShowStock);
  ShowStock();
  if (!duel_) return;
  ShowDuelist(field_->Find("MyHead"), OwnInfo());
  ShowDuelist(field_->Find("OtherHead"), PVPActivityController::Instance()->Opponent());
  Follow(SystemMgrType::P1, duel_->Player(), field_->Find("OneGroup"));
  Follow(SystemMgrType::P2, duel_->Rival(), field_->Find("OtherGroup"));
  lowSpace_ = New<LowSpaceTag>(tag_, Ref<Board>(&duel_->Player().GetBoard()));
  ShowTime();
}
void UIPVPMainController::OnViewUpdate(float delta) {
  UIView::OnViewUpdate(delta);
  if (!duel_) return;
  ShowTime();
  lowSpace_->Follow();
  if (offline_->ActiveSelf() != duel_->RivalOffline()) offline_->SetActive(duel_->RivalOffline());
}
Ref<Node> UIPVPMainController::HeadOf(SystemMgrType side) const {
  return field_->Find(side == SystemMgrType::P1 ? "MyHead/Head" : "OtherHead/Head");
}
Ref<Node> UIPVPMainController::ButtonOf(ItemType type) const {
  for (auto& booster : kBoosters)
    if (booster.type == type) return boosters_->Find(booster.name);
  return nullptr;
}

// --- the toys to find

void UIPVPMainController::Follow(SystemMgrType which, DuelSide& side, Ref<Node> place) {
  sides_[size_t(which)] = {&side, place, {}};
  side.TargetsChanged.Add({this, [this, which] { ShowGoals(which); }});
  side.Works.Add({this, [this, which](ItemType booster, bool works) { ShowWork(which, booster, works); }});
}
void UIPVPMainController::ShowGoals(SystemMgrType which) {
  auto& side = sides_[size_t(which)];
  auto& targets = side.side->Targets();
  if (side.goals.empty()) {
    for (auto& [toy, left] : targets) {
      auto card = Copy(goal_, side.place);
      auto row = TMatchConfigManager::Instance()->GetItem(toy);
      card->Find<Image>("Icon")->SetSprite(LoadPicture("TMatch/TMatchItemIcon/" + row->PrefabName));
      card->SetActive(true);
      side.goals.push_back({toy, 0, card});
    }
    ArrangeGoals(side, 0);
  }
  for (auto& goal : side.goals) {
    const auto target = targets.find(goal.toy);
    const int32_t left = target == targets.end() ? 0 : target->second;
    if (left == goal.left) continue;
    if (left < goal.left && left % 3 == 0)
      FlySystem::Instance().PlayHintStarsEffect(goal.card->Find("Icon")->WorldPosition().xy());  // a triple
    goal.left = left;
    goal.card->Find<Label>("Count")->SetText(std::to_string(left));
    CompleteTweens(goal.card);
    goal.card->SetScale(kCard * 1.16f);
    if (left > 0)
      ScaleTo(goal.card, kCard, 0.2f).SetEase(Ease::OutBack);
    else
      ScaleTo(goal.card, 0.01f, 0.3f).SetEase(Ease::InBack).OnComplete({this, [node = goal.card] { Destroy(node); }});
  }
  if (std::erase_if(side.goals, [](auto& goal) { return goal.left == 0; })) ArrangeGoals(side, 0.1f);
}
void UIPVPMainController::ArrangeGoals(Side& side, float seconds) {
  for (size_t i = 0; i < side.goals.size(); ++i) {
    const Vec3 at{kGap * (float(i) - float(side.goals.size() - 1) / 2), 0, 0};
    if (seconds > 0)
      MoveTo(side.goals[i].card, at, seconds);
    else
      side.goals[i].card->SetPosition(at);
  }
}
void UIPVPMainController::ShowFailed(SystemMgrType side) {
  auto& mark = failed_[size_t(side)];
  mark->SetActive(true);
  mark->SetScale(1.6f);
  ScaleTo(mark.get(), 1, 0.3f).SetEase(Ease::OutBack);
}

// --- the clock

void UIPVPMainController::ShowTime() {
  const int32_t left = std::max(duel_->LeftSeconds(), 0);
  if (left == shownSeconds_) return;
  const bool late = left < TMatchConfigManager::Instance()->GlobalConfig().MatchLevelWarningTime;
  shownSeconds_ = left;
  time_->SetText(Format("{0:00}:{1:00}", left / 60, left % 60));
  time_->SetTextColor(late ? Color::Hex(0xFF8F7C) : Color::Hex(0xFFFFFF));
  if (!late) return;
  CompleteTweens(clock_.get());
  clock_->SetScale(1.16f);
  ScaleTo(clock_.get(), 1, 0.5f);
}

// --- boosters

void UIPVPMainController::ShowStock() {
  for (auto& booster : kBoosters) {
    auto row = RowOf(booster.type);
    const int64_t stock = row ? ShownAmount(ResourceId(row->ResourceId)) : 0;
    auto button = boosters_->Find(booster.name);
    button->Find("Normal/Number")->SetActive(stock > 0);
    button->Find<Label>("Normal/Number/Text")->SetText(std::to_string(stock));
    button->Find("Normal/BuyIcon")->SetActive(stock == 0);
    button->Find("Normal/AdsIcon")->SetActive(false);
  }
}
void UIPVPMainController::OnBooster(size_t place) {
  auto row = RowOf(kBoosters[place].type);
  if (!duel_ || !row || duel_->Player().Status() != PVPGameStatus::Play) return;
  const bool any = Currency::Get().Amount(row->ResourceId) > 0;
  if (used_[place].BlocksUse(any)) return;
  if (!any)
    UIViewSystem::Instance()->Open<UITMatchBuyProps>(std::make_shared<UITMatchBuyPropsData>(row));
  else if (duel_->Use(kBoosters[place].type))
    used_[place].Restart();
  else if (kBoosters[place].type == ItemType::Magnet)
    lowSpace_->Insist().Detach();
  else if (kBoosters[place].type == ItemType::Broom && duel_->Player().GetBoard().GetBar().Toys().empty())
    FlySystem::Instance().ShowTip("&key.UI_pvp_tray_empty");
}
void UIPVPMainController::ShowWork(SystemMgrType which, ItemType type, bool works) {
  for (auto& booster : kBoosters) {
    if (booster.type != type) continue;
    auto tool = field_->Find(Format("{0}_{1}", booster.tool, which == SystemMgrType::P1 ? "My" : "Other"));
    CompleteTweens(tool);
    if (works) {
      tool->SetActive(true);
      tool->SetScale(0);
      tool->SetAngles({});
      ScaleTo(tool, 1, 0.25f).SetEase(Ease::OutBack);
      RotateBy(tool, {0, 0, type == ItemType::Windmill ? -1440.f : 24.f}, type == ItemType::Windmill ? 3 : 0.4f);
    } else {
      ScaleTo(tool, 0.01f, 0.2f).OnComplete({this, [tool] { tool->SetActive(false); }});
    }
  }
}

void UIPVPMainController::SetWatching() {
  watches_ = true;
  boosters_->SetActive(false);
}
void UIPVPMainController::OnQuitClicked() {
  if (duel_ && watches_) return duel_->Leave();
  UIViewSystem::Instance()->Open<UIPVPLeavePopup>();
}
