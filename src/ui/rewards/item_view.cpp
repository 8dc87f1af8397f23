/*
 * Fills a cell with an item's picture or head, its amount and its tags, as the item's config row
 * demands. Refresh stores the item and goes on to Show or, for a weekly challenge buff, to
 * ShowBuff, which calls Show with the row of another item and then changes the result. The flights
 * rely on what Refresh stored, so it has to run first. The classes and functions at the end add up
 * items in one cell, repeat cells for a list, and fill cells outside a screen.
 */
#include "ui/rewards/item_view.h"

#include <map>

#include "config/game_config_manager.h"
#include "engine/object/log.h"
#include "engine/scene/template.h"
#include "engine/ui/graphic.h"
#include "items/rewards.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/item_kinds.h"
#include "ui/widgets/head.h"

using namespace engine;

GAME_VIEW(UIItemView);

namespace {

constexpr int32_t kChallengeItem = 200;  // while no challenge runs
enum class InfinityIcon : int32_t { None, NoTag, TagAndInfinity, TagAndX2 };

void SetVisible(Ref<Node> node, bool visible) {
  if (node) node->SetActive(visible);
}

}  // namespace

ItemKind& ItemKindOf(ItemType type) {
  // Being local, the map is created by the first call, so static variables in other files can
  // register their functions in whatever order they are initialised. References into a std::map
  // stay valid as it grows.
  static std::map<ItemType, ItemKind> kinds;
  return kinds[type];
}

ViewParam UIItemView::Sample() { return std::make_shared<ItemViewParam>(ItemData{1, 250}); }
void UIItemView::OnViewOpen(ViewParam param) {
  if (auto* item = dynamic_cast<ItemViewParam*>(param.get())) Refresh(*item);
}

void UIItemView::Refresh(const ItemViewParam& param) {
  itemData_ = param.data;
  auto row = GameConfigManager::Instance()->GetItem(itemData_.id);
  if (!row) return LogFault("a cell shows the unknown item " + std::to_string(itemData_.id));
  isWeeklyChallengeBuff_ = ItemType(row->ItemType) == ItemType::WeeklyChallengeBuff;
  if (isWeeklyChallengeBuff_)
    ShowBuff(*row);
  else
    Show(*row, param.ignoreIcon);
}
void UIItemView::ShowCount(std::string_view text) {
  if (text_) text_->SetText(text);
  if (infiniteText_) infiniteText_->SetText(text);
}
void UIItemView::Show(const Game::Item& row, bool ignoreIcon) {
  ItemType type = ItemType(row.ItemType);
  bool head = type == ItemType::Avatar || type == ItemType::AvatarFrame;
  // A cell that has once shown a head needs the call for other items too, as ShowHead then hides
  // it.
  if (head || head_) ShowHead(row);
  SetVisible(icon_ ? icon_->node() : nullptr, !head);
  // With ignoreIcon, the cell keeps the sprite it has; the icon's visibility is still set above.
  if (icon_ && !head && !ignoreIcon) icon_->SetSprite(ItemSprite(row));

  auto infinity = InfinityIcon(row.InfinityIcon);
  bool tagged = infinity == InfinityIcon::TagAndInfinity;
  SetVisible(infiniteTag_, type == ItemType::EnergyInfinity);
  // The plain amount is visible for None and NoTag. TagAndInfinity shows the tag in its place, and
  // TagAndX2 leaves both off.
  SetVisible(text_ ? text_->node() : nullptr, infinity == InfinityIcon::None || infinity == InfinityIcon::NoTag);
  SetVisible(tagImage_, tagged);
  SetVisible(countLess_, tagged);
  // The cell may have shown a buff before. ShowBuff turns the mark on again after its call of
  // Show.
  SetVisible(doubleGroup_, false);
  ShowCount(CommonUtils::AmountText(row, itemData_));
}
RowRef<Game::Item> UIItemView::GetWeeklyChallengeShowItemConfig() const {
  auto shown = ItemKindOf(ItemType::WeeklyChallengeBuff).shownItem;
  auto config = GameConfigManager::Instance();
  // Item 200 is used if no function is registered, and again below if the function returns an id
  // without a row.
  auto row = config->GetItem(shown ? shown() : kChallengeItem);
  return row ? row : config->GetItem(kChallengeItem);
}
// Shows the item that the challenge collects. The tag says how long it counts double.
void UIItemView::ShowBuff(const Game::Item& buff) {
  auto row = GetWeeklyChallengeShowItemConfig();
  // Must come first: it fills the labels and hides the tag and the double mark, all of which the
  // lines below set anew for the buff.
  if (row) Show(*row, false);
  // The buff's amount in the format of the shown item; the tag's text below uses the buff's own
  // row.
  if (coinNumberText_ && row) coinNumberText_->SetText(CommonUtils::AmountText(*row, itemData_));
  SetVisible(text_ ? text_->node() : nullptr, false);
  SetVisible(coin_, false);
  // The mark gets this name when it is created, so another view on the same node finds it and
  // doesn't add a second.
  if (!doubleGroup_) doubleGroup_ = SceneObject()->Find("Double");
  if (!doubleGroup_ && (doubleGroup_ = Instantiate("Prefabs/UI/Common/DoubleMark", SceneObject())))
    doubleGroup_->SetName("Double");
  SetVisible(doubleGroup_, true);
  SetVisible(tagImage_, true);
  if (infiniteText_) infiniteText_->SetText(CommonUtils::AmountText(buff, itemData_));
}
void UIItemView::ShowHead(const Game::Item& row) {
  ItemType type = ItemType(row.ItemType);
  if (!head_) {
    head_ = Instantiate("Prefabs/UI/Common/Head", SceneObject());
    if (!head_) return;
    head_->SetName("HeadGroup");
    if (icon_) {
      // Takes the icon's place among its siblings too, so that whatever covered the icon also
      // covers the head.
      head_->SetIndex(icon_->node()->Index());
      head_->SetPosition(icon_->node()->Position());
    }
  }
  bool avatar = type == ItemType::Avatar, frame = type == ItemType::AvatarFrame;
  // For other types, this hides the head, and neither update below runs.
  head_->SetActive(avatar || frame);
  for (auto* part : {"Back", "Icon", "VFX_Icon"}) SetVisible(head_->Find(part), avatar);
  SetVisible(head_->Find("Frame"), frame);
  if (avatar) CommonUtils::UpdateHeadShow(head_, row.ItemId);
  if (frame) CommonUtils::UpdateAvatarFrameShow(head_, row.ItemId);
}
void UIItemView::HideNumberText() { SetVisible(text_ ? text_->node() : nullptr, false); }

Ref<Node> UIItemView::CopyForFlight() const {
  auto copy = Copy(SceneObject(), FlySystem::Instance().Root());
  RectOf(copy).SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  // Set last, so that it overrides what the new parent and the new anchors did to the position.
  copy->SetWorldPosition(SceneObject()->WorldPosition());
  return copy;
}
void UIItemView::Fly(Callback<void()> onFlyFinish) {
  auto& fly = FlySystem::Instance();
  // FlyItem only gets an id and a count. A buff's cell shows the picture of another item, so a
  // copy of the cell itself flies instead.
  if (!isWeeklyChallengeBuff_) return fly.FlyItem(itemData_.id, itemData_.cnt, SceneObject(), onFlyFinish);
  fly.FlyObject(CopyForFlight(),
                {.from = fly.PlaceOf(SceneObject()), .to = fly.PlaceOf(fly.GetTargetTransform(itemData_.id))},
                onFlyFinish);
}
void UIItemView::Fly_Flutter() {
  auto row = GameConfigManager::Instance()->GetItem(itemData_.id);
  if (!row || !SceneObject()) return;
  auto& fly = FlySystem::Instance();
  Vec2 from = (icon_ ? icon_->node() : SceneObject().get())->WorldPosition().xy();
  if (!isWeeklyChallengeBuff_) return fly.FlyItem_Flutter(itemData_.id, itemData_.cnt, from);
  // Here a buff goes to a point 200 units above its cell, not to the target that Fly looks up.
  Vec2 to = SceneObject()->WorldPosition().xy() + Vec2{0, 200};
  fly.FlyObject_Flutter(CopyForFlight(), {.from = from, .to = to, .scale = 0.7f});
}
bool UIItemView::FlyCardAndOpen(const BiUtil::ItemChangeReasonArgs& reason, LobbyTurn turn) {
  auto row = GameConfigManager::Instance()->GetItem(itemData_.id);
  auto collect = row ? ItemKindOf(ItemType(row->ItemType)).collect : nullptr;
  // Returns before the copy is made, so a caller that gets false has no stray node to remove.
  if (!collect) return false;
  collect(itemData_, CopyForFlight(), reason, std::move(turn));
  return true;
}

// Returns how long one such item lasts; 0 if it has no time limit.
static int64_t UnitMs(int32_t id) {
  auto row = GameConfigManager::Instance()->GetItem(id);
  // Asks for the time of exactly one item, so that AddItem can convert between units.
  return row && row->Infinity ? CommonUtils::RewardTimeMs(*row, {id, 1}) : 0;
}
// Counts items that last for different times in units of the shorter one.
void SlotGiftStackUIItemView::AddItem(const ItemViewParam& param) {
  ItemData sum = Data(), more = param.data;
  // If the cell holds 2 items of 60 minutes and gets 3 of 30, the two are swapped: the sum starts
  // at 3 of 30 minutes, and the 2 hours add 4, which makes 7.
  if (const int64_t other = UnitMs(more.id); other > 0 && other < UnitMs(sum.id)) std::swap(sum, more);
  const int64_t unit = UnitMs(sum.id);
  // Multiplying first, in 64 bits, loses only the remainder of the whole: two items of 90 minutes
  // count as 3 of 60, not 2. If the sum's item has no time limit, the counts are simply added.
  sum.cnt += unit > 0 ? int32_t(more.cnt * UnitMs(more.id) / unit) : more.cnt;
  UIItemView::Refresh({sum, true});
}

void ItemRow::Show(const std::vector<ItemData>& items) {
  // Set up once, in the first call, when the node must already have a child to build the cells
  // from.
  if (!std::exchange(ready_, true))
    cells_ = {SceneObject()->Children().front(), [this](Ref<Node> node) { return AddChildView<UIItemView>(node); }};
  cells_.UpdateWith(items, [](const ItemData& item, UIItemView& cell) { cell.Refresh({item}); });
}
void ItemRow::Fly() {
  cells_.ForEach([](UIItemView& cell) { cell.Fly(); });
}

namespace {
// Owns the view of a cell that belongs to no screen.
class LooseItem : public Component {
 public:
  Own<UIItemView> view;
  void OnDestroyed() override {
    // No screen closes this view, so the end of its node has to do it.
    if (view) view->OnViewDestroy();
  }
};
GAME_COMPONENT(LooseItem);
}  // namespace

void ShowItem(Ref<Node> cell, const ItemData& item) {
  auto loose = cell->GetOrAdd<LooseItem>();
  // A later call for the same cell finds the view and only changes its item.
  if (!loose->view) {
    loose->view = Own<UIItemView>(new UIItemView);
    loose->view->SetupView(kViewKind<UIItemView>, nullptr, cell);
  }
  loose->view->Refresh({item});
}
