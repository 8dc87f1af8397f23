#include <algorithm>

#include "assets/resources.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "engine/data/text.h"
#include "liveops/framework/pop.h"
#include "liveops/passes/season_pass/pass_view.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_system.h"
#include "ui/lists/table_view.h"
#include "ui/rewards/boxes.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/normal_layer_block.h"

using namespace engine;

namespace {

// Returns the icon of a theme or treasure, in UIIconAllAtlas. The higher tier has a finer treasure.
std::string IconOf(const GoldenPassActivityModel& pass, const PassPrize& prize) {
  if (prize.kind == PassPrize::Kind::Theme) return prize.theme;
  return pass.Copy().higherTier && pass.IsBought() == pass.IsGolden() ? "treasure_purple" : "treasure_blue";
}

}  // namespace

// A row of the list: a level with its gifts or, at the end, the repeating gift.
class GoldenPassItemCell : public TableViewCell {
 public:
  Callback<void(GoldenPassItemCell*, bool)> onGift;
  Callback<void(GoldenPassItemCell*)> onLevel, onBuy;
  int32_t index = 0;

  Ref<RewardSlot> free, paid;

  void Fill(const GoldenPassActivityModel& pass, int32_t place) {
    index = place;
    auto& ladder = pass.Ladder();
    const bool last = place == int32_t(ladder.rows.size());
    const int32_t seen = pass.Record()->lastShowPoint;
    free->SceneObject()->SetActive(!last);
    line_->SetActive(place > 0);
    here_->SetActive(!last && place == ladder.LevelAt(seen));
    star_->SetActive(place == 0);
    level_->node()->SetActive(place > 0);
    buy_->node()->SetActive(false);
    if (last) {
      level_->SetText("∞");
      done_->SetActive(seen >= ladder.Last().Point);
      const auto status = pass.CanClaimRepeating() ? GoldenPassRewardStatus::Available : GoldenPassRewardStatus::Lock;
      return Show(pass, true, {.kind = PassPrize::Kind::Box, .box = 5}, status);
    }
    auto& row = *ladder.rows[size_t(place)];
    level_->SetText(std::to_string(row.Level));
    done_->SetActive(seen >= row.Point);
    Show(pass, false, pass.PrizeOf(row, false), pass.StatusOf(row, false));
    Show(pass, true, pass.PrizeOf(row, true), pass.StatusOf(row, true));
    const bool next = pass.Copy().sellsLevels && pass.IsOpen() && row.Level == ladder.Next(pass.Record()->collectPoint);
    buy_->node()->SetActive(next);
    if (next) price_->SetText(std::to_string(row.BuyLevelCoin));
  }

 private:
  void Show(const GoldenPassActivityModel& pass, bool onPaid, const PassPrize& prize, GoldenPassRewardStatus status) {
    RewardSlotParam gift;
    if (prize.kind == PassPrize::Kind::Items)
      gift.items = {prize.items[0]};
    else
      gift.picture =
          prize.kind == PassPrize::Kind::Box ? BoxPicture(prize.box) : "UIIconAllAtlas/" + IconOf(pass, prize);
    gift.state = status == GoldenPassRewardStatus::Received    ? RewardState::Claimed
                 : status == GoldenPassRewardStatus::Available ? RewardState::Ready
                 : onPaid && !pass.IsBought()                  ? RewardState::Locked
                                                               : RewardState::Coming;
    gift.claim = gift.tapped = {this, [this, onPaid] { onGift(this, onPaid); }};
    (onPaid ? paid : free)->Refresh(gift);
    if (onPaid)  // a theme stands out from the other gifts
      paid->SceneObject()
          ->Find<Image>("Item/Back")
          ->SetSprite(prize.kind == PassPrize::Kind::Theme ? "Common01Atlas/cell_green" : "Common01Atlas/cell_gold");
  }
  void OnLevel() { onLevel(this); }
  void OnBuy() { onBuy(this); }
  Bound<Node> line_{this, "Line"};
  Bound<Node> done_{this, "Done"};
  Bound<Label> level_{this, "Level/Text"};
  Bound<Node> here_{this, "Here"};
  Bound<Node> star_{this, "Level/Star"};
  Bound<Button> levelButton_{this, "Level", &GoldenPassItemCell::OnLevel};
  Bound<Button> buy_{this, "BuyLevel", &GoldenPassItemCell::OnBuy};
  Bound<Label> price_{this, "BuyLevel/Price/Text"};
};

// Shows the levels with their gifts. The bar climbs from the points that the player saw last to the present ones. Gifts
// that it has passed can be claimed.
class GoldenPassMainPopup : public PassPopup {
 public:
  static constexpr const char *kRole = "MainPopup", *kFile = "UIGoldenPassMain";

  void OnViewOpen(ViewParam param) override {
    PassPopup::OnViewOpen(std::move(param));
    NameSeason(*this);
    if (!Pass().HasTables()) return;
    auto record = Pass().Record();
    const bool guided = GuideSubSystem::Instance()->IsShowingGuide();
    if (guided) record->lastShowPoint = *record->collectPoint;
    tip_ = AddBubble<DescBubbleView>("Root/Tip", std::make_shared<DescBubbleViewParam>());
    contents_ = AddBubble<ItemBubbleView>("Root/Contents", std::make_shared<ItemBubbleViewParam>());
    table_->Init({.numberOfCells = {this, [this] { return int32_t(Pass().Ladder().rows.size()) + 1; }},
                  .sizeOfIndex = {this, [](int32_t) { return 226.f; }},
                  .transformOfIndex = {this, &GoldenPassMainPopup::MakeCell},
                  .onInitCell = {this, &GoldenPassMainPopup::FillCell}});
    table_->ReloadData(TableView::ReloadType::ScrollToCorrection, guided ? 0 : FirstToShow());
    auto& bus = EventDispatcher::Instance();
    // After a purchase, the bar only climbs when the window that thanks for it has closed.
    bus.AddEventListener(EventName::BuyGoldenPassSuccess, this, &GoldenPassMainPopup::ShowProgress);
    for (auto* event : {EventName::GoldenPassBuyNodeSuccess, EventName::BuyGoldenPassRewardUIClose})
      bus.AddEventListener(event, this, &GoldenPassMainPopup::OnChange);
    bus.AddEventListener(EventName::ClaimedGoldenPassReward, this, &GoldenPassMainPopup::OnClaimed);
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::GoldenPassProgress, bar_->node(), "3");
    BiUtil::SendGameEvent(BiUtil::GameEventBpEntermain, Pass().Ladder().Reported(record->collectPoint),
                          Pass().IsGolden() ? "2"
                          : record->isBuy   ? "1"
                                            : "0");
    OnChange();
  }

 private:
  template <class B>
  Ref<B> AddBubble(const char* path, ViewParam param) {
    return AddChildView<B>(SceneObject()->Find(path), std::move(param));
  }
  // --- the list
  Ref<TableViewCell> MakeCell(int32_t index) {
    auto made =
        table_->CellFrom<GoldenPassItemCell>(Format("Prefabs/UI/{0}", Copy().Folder() + "/UIGoldenPassItem"), index);
    if (auto* cell = static_cast<GoldenPassItemCell*>(made.get()); cell && !cell->free) {
      cell->free = AddChildView<RewardSlot>(cell->node()->Find("Free"));
      cell->paid = AddChildView<RewardSlot>(cell->node()->Find("Gold"));
    }
    return made;
  }
  void FillCell(Ref<TableViewCell> made, int32_t index) {
    auto& cell = static_cast<GoldenPassItemCell&>(*made);
    cell.onGift = {this, &GoldenPassMainPopup::OnGift};
    cell.onLevel = {this, &GoldenPassMainPopup::OnLevel};
    cell.onBuy = {this, [this](GoldenPassItemCell* c) { OpenPassLevelShop(Copy(), c->index); }};
    cell.Fill(Pass(), index);
    if (index != 0) return;
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::GoldenPassFreeIcon, cell.free->SceneObject(), "2");
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::GoldenPassPayReward, cell.paid->SceneObject(), "4");
  }
  // Returns the index of the first level with a gift that is not claimed yet.
  int32_t FirstToShow() const {
    auto& pass = Pass();
    auto& rows = pass.Ladder().rows;
    const auto first = std::ranges::find_if(rows, [&](auto* row) {
      return pass.StatusOf(*row, false) != GoldenPassRewardStatus::Received ||
             (pass.IsBought() && pass.StatusOf(*row, true) != GoldenPassRewardStatus::Received);
    });
    return int32_t(first - rows.begin());
  }

  // --- the bar
  void OnChange() {
    if (!climbing_) RunBar().Detach();
  }
  // Returns the points at the start and at the end of the bar, if the player has this many.
  std::pair<int32_t, int32_t> SpanAt(int32_t points) const {
    auto& ladder = Pass().Ladder();
    if (points >= ladder.Last().Point) return {Pass().RepeatingFrom(), Pass().RepeatingFrom() + ladder.step};
    const auto level = size_t(ladder.LevelAt(points));
    return {ladder.rows[level]->Point, ladder.rows[level + 1]->Point};
  }
  void OnClaimed() {
    ShowProgress();
    if (!climbing_ && !GuideSubSystem::Instance()->IsShowingGuide())
      table_->ScrollToTargetIndexCorrection(table_->FirstShown(), FirstToShow());
  }
  void ShowProgress() {
    buy_->node()->SetActive(Pass().IsOpen() && !Pass().IsBought());
    const int32_t points = Pass().Record()->lastShowPoint;
    const auto [from, to] = SpanAt(points);
    span_ = to - from;
    const bool last = points >= Pass().Ladder().Last().Point;
    next_->SetText(last ? "∞" : std::to_string(Pass().Ladder().LevelAt(points) + 1));
    ShowCount(float(points - from));
    table_->ReloadData();
  }
  void ShowCount(float points) {
    bar_->SetValue(std::min(1.f, points / float(span_)));
    count_->SetText(Format("{0}/{1}", std::lround(points), span_));  // may exceed the span for the repeating gift
  }
  // Returns how long the bar takes for each level, in seconds. More than five levels take five seconds together. While
  // the player hasn't reached level 1, the bar is as quick as if it had to reach the end.
  float SecondsALevel(int32_t seen, int32_t have) const {
    auto& ladder = Pass().Ladder();
    if (seen >= ladder.Last().Point) return 1;
    const int32_t level = have < ladder.Last().Point ? ladder.LevelAt(have) : 0;
    const int32_t levels = (level > 0 ? level : ladder.Last().Level + 1) - ladder.LevelAt(seen);
    return levels > 5 ? 5.f / float(levels) : 1;
  }
  Task<> RunBar() {
    const int32_t seen = Pass().Record()->lastShowPoint, have = Pass().Record()->collectPoint;
    const float seconds = SecondsALevel(seen, have);
    ShowProgress();
    if (seen >= have) co_return;
    Guard still = NormalLayerBlock::Hold();
    climbing_ = true;
    for (int32_t shown = seen; shown < Pass().Record()->collectPoint; shown = Pass().Record()->lastShowPoint) {
      const auto [from, to] = SpanAt(shown);
      const bool repeating = shown >= Pass().Ladder().Last().Point;
      const int32_t reach = repeating ? *Pass().Record()->collectPoint : std::min(*Pass().Record()->collectPoint, to);
      const float way = std::min(kMostSpans, float(reach - shown) / float(to - from));
      co_await Count(float(shown - from), float(reach - from), seconds * way, {this, &GoldenPassMainPopup::ShowCount});
      Pass().Record()->lastShowPoint = reach;
      if (reach >= to) Celebrate(!repeating);
      ShowProgress();
    }
    climbing_ = false;
    const int32_t level = Pass().Ladder().LevelAt(Pass().Record()->lastShowPoint);
    Callback<void()> mark;
    if (level > Pass().Ladder().LevelAt(seen))
      mark = {this, [this, level] {
                if (auto cell = table_->GetCell(level)) Pop(cell->node()->Find("Here"));
              }};
    table_->ScrollToTargetIndexCorrection(table_->FirstShown(), FirstToShow(), std::move(mark));
  }
  void Celebrate(bool newLevel) {
    AudioSysManager::Instance()->PlaySound("Yx_GoldenPass_Experience");
    if (newLevel) CallLater(0.1f, {this, [] { AudioSysManager::Instance()->PlaySound("Yx_GoldenPass_Upgrade"); }});
    Pop(next_->node()->Parent());
  }

  // --- gifts
  void Say(Ref<Node> beside, std::string_view text) {
    tip_->SetText(text);
    contents_->Hide();
    tip_->ShowAbove(beside, 90);
  }
  std::string Missing(bool paid, int32_t points) const {
    const std::string common =
        MissingForGift(Pass().IsOpen(), paid, Pass().IsBought(), Pass().Record()->collectPoint >= points);
    return Pass().IsOpen() ? PassText(Copy(), common.substr(common.rfind('_') + 1), common) : common;
  }
  void OnLevel(GoldenPassItemCell* cell) {
    auto& rows = Pass().Ladder().rows;
    if (size_t(cell->index) < rows.size() && Pass().Record()->collectPoint < rows[size_t(cell->index)]->Point)
      Say(cell->node()->Find("Level"), Missing(false, rows[size_t(cell->index)]->Point));
  }
  void OnGift(GoldenPassItemCell* cell, bool paid) {
    GuideSubSystem::Instance()->FinishCurrent(paid ? GuideTargetType::GoldenPassPayReward
                                                   : GuideTargetType::GoldenPassFreeIcon);
    auto& pass = Pass();
    const Ref<Node> gift = (paid ? cell->paid : cell->free)->SceneObject();
    if (cell->index == int32_t(pass.Ladder().rows.size())) return OnRepeating(gift);
    auto& row = *pass.Ladder().rows[size_t(cell->index)];
    const PassPrize prize = pass.PrizeOf(row, paid);
    switch (pass.StatusOf(row, paid)) {
      case GoldenPassRewardStatus::Received:
        return;
      case GoldenPassRewardStatus::Available:
        pass.Claim(row, paid);
        if (prize.kind == PassPrize::Kind::Box)
          return ShowBox(prize.items, prize.box, BiUtil::ItemChangeReason::BattlepassBp);
        if (prize.kind != PassPrize::Kind::Treasure) AudioSysManager::Instance()->PlaySound("Yx_Reward_coin");
        if (prize.kind == PassPrize::Kind::Items)
          FlySystem::Instance().FlyItem(prize.items[0].id, prize.items[0].cnt, gift);
        else
          FlySystem::Instance().FlyItem_Flutter(1, 1, FlySystem::Instance().PlaceOf(gift), nullptr,
                                                GetSpriteVariant("UIIconAllAtlas", IconOf(pass, prize)));
        return;
      case GoldenPassRewardStatus::Lock:
        if (prize.kind == PassPrize::Kind::Treasure && pass.IsOpen()) return OnBuy();
        if (prize.kind == PassPrize::Kind::Box) {
          tip_->Hide();
          contents_->ResetItems(prize.items);
          return contents_->ShowAbove(gift, 90);
        }
        Say(gift, Missing(paid, row.Point));
    }
  }
  void OnRepeating(Ref<Node> node) {
    const auto [item, box] = Pass().ClaimRepeating();
    if (item.cnt > 0) return ShowBox({item}, box, BiUtil::ItemChangeReason::BattlepassBpLoop);
    Say(node, Missing(true, Pass().Ladder().Last().Point + Pass().Ladder().step));
  }
  static void ShowBox(std::vector<ItemData> items, int32_t box, BiUtil::ItemChangeReason reason) {
    ShowGranted<UIGetGradeRewardView>(std::move(items), {.reason = reason}, {}, box);
  }

  bool PayLast() override {
    auto gifts = Pass().IsHaveRewardClaim() ? Pass().ClaimAll() : std::vector<ItemData>();
    if (gifts.empty()) return false;
    ShowGranted(std::move(gifts), {.reason = BiUtil::ItemChangeReason::BattlepassBp}, turn_);
    return true;
  }
  // Once the season is over, neither the paid track nor a level is for sale.
  void Refresh() override {
    buy_->node()->SetActive(Pass().IsOpen() && !Pass().IsBought());
    if (Pass().HasTables()) table_->ReloadData();
  }
  void OnBuy() {
    if (Pass().IsOpen() && !Pass().IsBought() && !GuideSubSystem::Instance()->IsShowingGuide()) OpenPassShop(Copy(), 0);
  }
  void OnHelp() { OpenPassHelp(Copy()); }

  static constexpr float kMostSpans = 2;  // a longer way beyond the last level takes no more time
  int32_t span_ = 1;
  bool climbing_ = false;
  Ref<DescBubbleView> tip_;
  Ref<ItemBubbleView> contents_;
  Bound<Button> help_{this, "Root/HelpButton", &GoldenPassMainPopup::OnHelp};
  Bound<Button> buy_{this, "Root/Header/BuyButton", &GoldenPassMainPopup::OnBuy};
  Bound<Slider> bar_{this, "Root/Header/Way/Bar"};
  Bound<Label> count_{this, "Root/Header/Way/Bar/Text"};
  Bound<Label> next_{this, "Root/Header/Way/Next/Text"};
  Bound<TableView> table_{this, "Root/List"};
};
static const bool registered = RegisterCopyViews<GoldenPassMainPopup>(kPassCopies);

bool OpenPassMain(const PassCopy& copy, LobbyTurn turn) {
  auto param = std::make_shared<UIViewParam>(std::move(turn));
  return bool(UIViewSystem::Instance()->Open(CopyView<GoldenPassMainPopup>(copy), param));
}
