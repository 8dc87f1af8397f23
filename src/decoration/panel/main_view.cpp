#include "decoration/panel/main_view.h"

#include <algorithm>
#include <cmath>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/decoration.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/island_packs_service.h"
#include "core/services/island_service.h"
#include "core/services/texts_service.h"
#include "decoration/actors/town_life.h"
#include "decoration/catalogue/select_popup.h"
#include "decoration/map/area_pictures.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/deco_point.h"
#include "decoration/map/pinch_map.h"
#include "decoration/panel/clearance_view.h"
#include "decoration/rules/area_109.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/completion.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/story/story_sub_system.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/transform_fly.h"
#include "ui/notices/star_popups.h"
#include "ui/sound_player.h"
#include "ui/ui_root.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(DecorationMainView);

namespace {

constexpr float kSlide = 0.25f, kTopAway = 300, kPanelAway = -640;

void ShowIslandCoins(int32_t area) {  // 0: hides them
  IslandCoinShowEvent coins;
  coins.isShow = area != 0;
  coins.areaID = area;
  EventDispatcher::Instance().DispatchEvent(coins);
}

}  // namespace

ViewParam DecorationMainView::Sample() {
  auto param = std::make_shared<DecorationMainParam>();
  param->node = 101002;
  return param;
}

void DecorationMainView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = false});
  if (auto map = DecoMap::Instance()) {
    still_ = map->Still();
    map->ShowBubbles(false);
  }
  Slide(true);
  GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::ItemSelectConfirm, confirm_->node(), "Confirm");
  GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::IslandDecorationBuySuccess, buy_->node());
  auto wanted = std::static_pointer_cast<DecorationMainParam>(param);
  SetData(wanted->node, wanted->item, wanted->visit);
  if (wanted->visit == Visit::AtOnce) OnConfirm();
}

void DecorationMainView::Slide(bool in) {
  for (auto [part, away] : {std::pair(&*top_, kTopAway), {&*panel_, kPanelAway}}) {
    if (in) RectOf(part).SetAnchoredPosition({0, away});
    Slide(part, in ? 0 : away);
  }
}
void DecorationMainView::Slide(Ref<Node> part, float to) {
  KillTweens(part);
  Change(&RectOf(part), &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition, Vec2{0, to}, kSlide)
      .SetEase(to == 0 ? Ease::OutBack : Ease::InQuad);
}

void DecorationMainView::SetData(int32_t id, int32_t item, Visit visit) {
  auto& home = *DecoManager::Instance();
  auto node = home.FindNode(id);
  if (!node) return DoViewClose();
  if (auto before = DecoMap::Instance() ? DecoMap::Instance()->Point(node_) : nullptr; before && node_ != id)
    before->EndPreview();
  node_ = id;
  auto& area = node->Area();
  // Looks that are sold separately are offered on islands and, from a certain level on, at built points.
  const bool extras =
      area.IsIsland() || (node->IsOwned() && Currency::Get().MainLevel() >=
                                                 GameConfigManager::Instance()->GlobalConfig().ExtraDecorationUnlock);
  for (auto& cell : cells_) Destroy(cell);
  cells_.clear();
  int32_t first = 0;
  for (auto& look : node->Items()) {
    if (look->Id() == node->Config().defaultItem && !area.IsThemeArea()) continue;
    if (look->NeedsBuying() && !extras) continue;
    auto cell = Instantiate("Prefabs/UI/UIDecoration/UIDecorationItem", looks_->Content());
    if (!cell) continue;
    if (!first) first = look->Id();
    cell->SetName(std::to_string(look->Id()));
    cell->Find<Image>("Icon")->SetSprite(DecoPicture(*look));
    cell->Find("TipsGroup")->SetActive(look->NeedsBuying());
    cell->Find<Label>("TipsGroup/NumText")->SetText(std::to_string(look->Config().price));
    if (auto row = GameConfigManager::Instance()->GetItemByResourceId(look->Config().openResource))
      cell->Find<Image>("TipsGroup/Icon")->SetSprite(ItemSprite(*row));
    cell->Get<Button>()->Clicked.Add({this, [this, id = look->Id()] {
                                        SelectItem(id);
                                        GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::ItemSelectCell);
                                      }});
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::ItemSelectCell, cell, cell->Name());
    if (look->Id() == item && look->Config().price > 0)
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::DecorationItemClick, cell);
    cells_.push_back(cell);
  }
  constexpr size_t kInSight = 4;
  looks_->SetEnabled(cells_.size() > kInSight);  // otherwise a tap that slips a little would scroll them
  // The name is beside the stars and above the progress bar, if these are shown.
  RectOf(areaName_->node()).SetAnchoredPosition({area.IsIsland() ? 0.f : 170.f, -6});
  areaName_->SetKey(Format("&key.{0}", area.Config().areaName));
  ShowIslandCoins(area.IsIsland() ? area.Id() : 0);
  // For lessons, some points have no cancel button as long as the player can afford to build there.
  const bool must = visit != Visit::Look && node->Config().hideCancel && !node->IsOwned() &&
                    Currency::Get().CanAfford(node->Config().costType, node->Config().price);
  cancel_->node()->SetActive(!must);
  for (Node* part : {&*stars_->node()->Parent(), &*progress_->node()}) part->SetActive(!area.IsIsland());
  RefreshStars();
  RefreshProgress(0);
  auto current = node->CurrentItem();
  bool chosen = current && current->Id() != node->Config().defaultItem;
  SelectItem(item ? item : chosen ? current->Id() : first);
  for (auto& cell : cells_)
    if (cell->Name() == std::to_string(item_)) CommonUtils::ScrollToCenter_W(&*looks_, cell);
  TellIsland(BiUtil::GameEventMysteriousIsland);
}
bool DecorationMainView::OnIsland() const {
  auto node = DecoManager::Instance()->FindNode(node_);
  return node && node->Area().IsIsland();
}
void DecorationMainView::TellIsland(BiUtil::GameEventType event) const {
  auto item = DecoManager::Instance()->GetItem(item_);
  if (!item || !OnIsland()) return;
  std::vector<std::string> facts{std::to_string(item->Config().price), std::to_string(item_)};
  for (auto& fact : IslandSeasons::Get().Facts(item->Node().Area().Id())) facts.push_back(fact);
  Analytics::Get().SendGameEvent(event, facts);
}

void DecorationMainView::SelectItem(int32_t item) {
  if (done_) return;
  item_ = item;
  auto node = DecoManager::Instance()->FindNode(node_);
  for (auto& cell : cells_) {
    bool on = cell->Name() == std::to_string(item);
    cell->Find("SelectedBase")->SetActive(on);
    cell->Find("NormalBase")->SetActive(!on);
  }
  RefreshButtons();
  SelectItemEvent chosen;
  chosen.nodeId = node_;
  chosen.itemId = item;
  EventDispatcher::Instance().DispatchEvent(chosen);
  if (auto look = node ? node->Item(item) : nullptr) title_->SetKey("&key." + look->Config().name);
  auto point = DecoMap::Instance() ? DecoMap::Instance()->Point(node_) : nullptr;
  if (!point || !node) return;
  // Doesn't show the result of a chore in advance.
  bool chore = node->Config().type == int32_t(DecoNodeType::ChangeDirect) && !node->IsOwned();
  point->Preview(chore ? node->Config().defaultItem : item);
}

void DecorationMainView::RefreshButtons() {
  auto node = DecoManager::Instance()->FindNode(node_);
  auto item = node ? node->Item(item_) : nullptr;
  const bool locked = !node || node->Locked() || !item, byVideo = node && node->CanPassTest() && !node->IsOwned();
  const bool priced = item && item->NeedsBuying();
  confirm_->node()->SetActive(!locked && !priced && !byVideo);
  watch_->node()->SetActive(!locked && !priced && byVideo);
  watch_->SetInteractable(true);  // a tap says so if there is no video
  buy_->node()->SetActive(!locked && priced);
  if (locked) return;
  auto price = [](Button& button, int32_t resource, int32_t count, bool free) {
    auto icon = button.node()->Find<Image>("Price/Icon");
    icon->node()->SetActive(!free);
    if (auto row = GameConfigManager::Instance()->GetItemByResourceId(resource)) icon->SetSprite(ItemSprite(*row));
    button.node()->Find<Label>("Price/Text")->SetKey(free ? "&key.UI_common_ok" : std::to_string(count));
  };
  price(*confirm_, node->Config().costType, node->Config().price, node->IsOwned() || node->IsFree());
  price(*buy_, item->Config().openResource, item->Config().price, false);
}
void DecorationMainView::RefreshStars() {
  starsShown_ = int32_t(Currency::Get().Amount(ResourceId::Key));
  stars_->SetText(Format("{0:N0}", starsShown_));
}
void DecorationMainView::CountStars(float seconds) {
  Count(float(starsShown_), float(Currency::Get().Amount(ResourceId::Key)), seconds,
        {this, [this](float now) { stars_->SetText(Format("{0:N0}", starsShown_ = int32_t(std::lround(now)))); }});
}
void DecorationMainView::RefreshProgress(float seconds) {
  auto& area = DecoManager::Instance()->FindNode(node_)->Area();
  const float rate = DecoManager::Instance()->GetAreaDecorationRate(area.Id());
  box_->node()->SetActive(!area.Rewards().empty() && !area.IsIsland());
  box_->node()->Get<Image>()->SetSprite(area.IsFinish() ? "UIIconAllAtlas/chest-open" : "UIIconAllAtlas/gift");
  Count(progress_->Value(), rate, seconds, {this, [this](float now) {
                                              progress_->SetValue(now);
                                              progressText_->SetText(Percent(int32_t(now * 100 + 0.0001f)));
                                            }});
}

void DecorationMainView::Lack(int32_t currency) {
  // Coins for islands are sold in packs of their own.
  const bool second = currency == int32_t(ResourceId::Decoration2);
  if (second || currency == int32_t(ResourceId::Decoration)) {
    if (!IslandPacks::Get().Open(second ? 2 : 1))
      FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_Seasondecoration1_tips1"));
    return;
  }
  auto param = std::make_shared<LackStarsViewParam>();
  param->OkAction = {this, [this] {
                       OnCancel();
                       if (StarHelp::Play) StarHelp::Play();
                     }};
  UIViewSystem::Instance()->Open<LackStarsView>(param);
}
// Shows the rewards for finishing the area.
void DecorationMainView::OnBox() {
  auto node = DecoManager::Instance()->FindNode(node_);
  if (done_ || !node || node->Area().IsFinish()) return;  // the rewards were already granted
  if (!inBox_) {
    auto param = std::make_shared<ItemBubbleViewParam>();
    param->ItemDatas = node->Area().Rewards();
    inBox_ = AddChildView<ItemBubbleView>(SceneObject()->Find("Safe/TopGroup/Rewards"), param);
  }
  inBox_->ResetItems(node->Area().Rewards());
  inBox_->CheckShow();
}

void DecorationMainView::OnConfirm() {
  if (done_) return;
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::ItemSelectConfirm);
  auto& home = *DecoManager::Instance();
  auto node = home.FindNode(node_);
  if (!node) return;
  if (node->UnLocked()) {
    if (auto built = home.Build(node_, item_))
      return void(Celebrate(std::move(*built), node->Config().price, true).Detach());
    if (!Currency::Get().CanAfford(node->Config().costType, node->Config().price)) Lack(node->Config().costType);
    return;
  }
  home.ChangeItem(node_, item_);
  if (auto point = DecoMap::Instance() ? DecoMap::Instance()->Point(node_) : nullptr) point->Appear().Detach();
  PlayUISound("sfx_room_item_confirm");
  DoViewClose();
}
void DecorationMainView::OnBuy() {
  if (done_) return;
  auto item = DecoManager::Instance()->GetItem(item_);
  if (!item) return;
  GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::IslandDecorationBuySuccess);
  if (!DecoManager::Instance()->BuyItem(item_)) {
    if (!Currency::Get().CanAfford(item->Config().openResource, item->Config().price))
      Lack(item->Config().openResource);
    return;
  }
  TellIsland(BiUtil::GameEventMysteriousIslandClick);
  Celebrate({.node = node_, .item = item_}, item->Config().price, false).Detach();
}
Task<> DecorationMainView::OnWatch() {
  if (done_) co_return;
  watch_->SetInteractable(false);
  const int32_t node = node_, item = item_;
  if (auto built = co_await DecoManager::Instance()->BuildForVideo(node, item))
    co_await Celebrate(std::move(*built), 0, true);
  else
    RefreshButtons();
}
void DecorationMainView::OnCancel() {
  if (done_) return;
  auto node = DecoManager::Instance()->FindNode(node_);
  next_ = node && !node->CanPassTest() && !node->IsFinish() && !OnIsland();
  TellIsland(BiUtil::GameEventMysteriousIslandCancel);
  DoViewClose();
}

Task<> DecorationMainView::FlyStars(int32_t count) {
  auto map = DecoMap::Instance();
  auto point = map ? map->Point(node_) : nullptr;
  if (!point) co_return;
  PlayUISound("sfx_ui_minus_stars");
  Vec3 pixels{map->PinchMap().ToPixels(point->Foot() + Vec2{0, 0.6f})};
  Vec2 from = starIcon_->WorldPosition().xy(), to = UIRoot::Instance().mUICamera->ScreenToWorld(pixels).xy();
  auto root = FlySystem::Instance().Root();
  auto trail = Instantiate("Particle/Prefabs/VFX_Trail_0", root);
  Completion<bool> landed;  // the first star; the others land while the building appears
  TransformFly::FlyToTargetPos(from, to, starIcon_.get(), trail, root,
                               {.objCount = std::clamp(count, 1, 10),
                                .duration = 0.42f,
                                .scaleAnimate = true,
                                .scaleTo = 0.8f,
                                .controlType = TransformFly::ControlType::Right},
                               {this, [landed, to](int32_t) {
                                  FlySystem::Instance().PlayHintStarsEffect(to);
                                  landed.Set(true);
                                }});
  if (trail) DestroyNow(trail);
  co_await landed;
}

Task<> DecorationMainView::Celebrate(Built built, int32_t price, bool first) {
  done_ = true;
  next_ = first;
  // The stars fly from here to the building, and the area's progress bar fills while the player looks at it.
  Slide(&*panel_, kPanelAway);
  CountStars(0.5f);
  RefreshProgress(1);
  co_await ShowNode(built.node, price);
  // Touches are no longer blocked from here on, because the player has to tap through stories and windows.
  auto& stories = *StorySubSystem::Instance();
  co_await stories.Play(StoryTrigger::FinshedNodeDecoration, std::to_string(built.node));
  if (built.stage) co_await stories.Play(StoryTrigger::FinishStage, std::to_string(built.stage));
  if (built.area) co_await ShowArea(std::move(built));
  DoViewClose();
}
Task<> DecorationMainView::ShowNode(int32_t id, int32_t price) {
  TouchLock still;  // released however this ends
  auto node = DecoManager::Instance()->FindNode(id);
  if (OnIsland())
    PlayUISound("sfx_ui_minus_stars");
  else if (price > 0 || !node->CanPassTest())
    co_await FlyStars(price);
  if (auto point = DecoMap::Instance() ? DecoMap::Instance()->Point(id) : nullptr) {
    PlayUISound(node->Config().type == int32_t(DecoNodeType::ChangeDirect) ? "yx_common_sweep"
                                                                           : "sfx_room_item_confirm");
    DecoMap::Instance()->Town().Cheer(point->Foot());
    co_await point->Appear();
  }
  co_await Seconds(0.25);
  Slide(&*top_, kTopAway);
}

Task<> DecorationMainView::ShowArea(Built built) {
  auto map = DecoMap::Instance();
  auto area = DecoManager::Instance()->FindArea(built.area);
  if (!map || !area) co_return;
  constexpr Vec2 kAboveThePopup{0, -3.8f};
  co_await map->PinchMap().FocusPosition(map->PlaceOf(*area) + kAboveThePopup, 1.3f, 0.6f);
  auto shown = std::make_shared<ClearanceParam>();
  shown->area = built.area;
  shown->rewards = built.rewards;
  shown->gifts = std::exchange(built.gifts, {});
  Completion<bool> over;
  shown->over = [over] { over.Set(true); };
  if (UIViewSystem::Instance()->Open<UiClearanceController>(shown)) {
    shown.reset();
    co_await over;
  }
  if (!built.nextArea) {
    CheckUnlock109AreaStory();
    co_return;
  }
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = false});  // it was shown for the rewards
  co_await map->PlayAreaUnlockCameraAnimation(built.nextArea);
}

Task<> DecorationMainView::OnViewClose() {
  const bool catalogue = bool(DecorationSelectPopup::Shown());
  if (auto map = DecoMap::Instance()) {
    if (auto point = map->Point(node_)) point->EndPreview();
    if (!catalogue) map->GatherPictures();
    still_.Release();
    map->ShowBubbles(!catalogue);
    if (next_) map->LookAtSuggestNode(0.6f).Detach();
  }
  if (!catalogue) ShowIslandCoins(0);
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = true});
  if (!done_) {
    Slide(false);
    co_await Seconds(kSlide);
  }
  co_await UIView::OnViewClose();
}
