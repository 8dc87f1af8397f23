#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/events/app.h"
#include "core/events/decoration.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/services/island_packs_service.h"
#include "core/services/next_level_service.h"
#include "core/services/texts_service.h"
#include "decoration/manager.h"
#include "decoration/map/area_pictures.h"
#include "decoration/map/deco_map.h"
#include "engine/data/text.h"
#include "engine/ui/scroll_view.h"
#include "items/rewards.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/last_chance.h"
#include "liveops/framework/streak_panel.h"
#include "liveops/islands/island_decoration/island_decoration.h"
#include "liveops/islands/island_decoration/island_picture.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "social/team/team_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

using Due = IslandEvent::Due;
constexpr char kFirstLesson[] = "GUIDE_2501";  // until it is done, the window opens its help by itself

template <class V>
Ref<UIView> Open(const IslandSeason& season, ViewParam param = nullptr) {
  return UIViewSystem::Instance()->Open(CopyView<V>(season), std::move(param));
}

// Shows what each win in a row brings.
class IslandStreak : public StreakPanel {
 public:
  static constexpr char kRole[] = "WinStreakView", kFile[] = "UIIslandDecorationWinStreak";

 private:
  IslandEvent& Event() const { return IslandEvent::Of(CopyOf<IslandSeason>(*this)); }
  std::vector<int32_t> Pays() const override { return Event().Pays(); }
  int32_t Streak(bool ofLevel) const override { return Event().Streak(ofLevel); }
  bool RestsAtStake() const override { return true; }
};

// Shows the badge for the whole island: as a preview, or when it has been won.
class IslandBadgePopup : public EventPopup {
 public:
  static constexpr char kRole[] = "BadgePreviewPopup", kFile[] = "UIIslandDecorationPreview";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    auto& event = IslandEvent::Of(CopyOf<IslandSeason>(*this));
    IslandPicture(islandPlace_).ShowFinished(event);
    if (auto row = GameConfigManager::Instance()->GetItem(event.Base().FinalRewardBadgeID))
      icon_->SetSprite(row->Atlas + "/" + row->Icon);
    CommonUtils::ShowOwnHead(head_);
    CommonUtils::UpdateBadgeShow(head_, 0);
    auto& team = TheTeam();
    name_->SetText(team.PlayerName() + (team.HasTeam() ? "\n" + team.TeamName() : ""));
  }

 private:
  LiveEvent& Event() override { return IslandEvent::Of(CopyOf<IslandSeason>(*this)); }
  virtual void OnOk() { DoViewClose(); }

 protected:
  Bound<Image> icon_{this, "Root/Icon"};

 private:
  Bound<Node> islandPlace_{this, "Root/Island"};
  Bound<Node> head_{this, "Root/Head"};
  Bound<Label> name_{this, "Root/NameText"};
  Bound<Button> ok_{this, "Root/ClaimButton", &IslandBadgePopup::OnOk};
};
class IslandBadgeRewardPopup : public IslandBadgePopup {
 public:
  static constexpr char kRole[] = "BadgeRewardPopup", kFile[] = "UIIslandDecorationReward";
  void OnViewOpen(ViewParam param) override {
    IslandBadgePopup::OnViewOpen(std::move(param));
    IslandEvent::Of(CopyOf<IslandSeason>(*this)).SetBadgeShown();
  }

 private:
  void OnOk() override {
    const int32_t badge = IslandEvent::Of(CopyOf<IslandSeason>(*this)).Base().FinalRewardBadgeID;
    FlySystem::Instance().FlyItem(badge, 1, icon_->node());
    DoViewClose();
  }
};

// Shown if there are too few tokens: levels bring more.
class IslandTipsPopup : public EventPopup {
 public:
  static constexpr char kRole[] = "TipsPopup", kFile[] = "UIIslandDecorationTips";

 private:
  LiveEvent& Event() override { return IslandEvent::Of(CopyOf<IslandSeason>(*this)); }
  bool StaysForClaims() override { return false; }
  void OnPlay();
  Bound<Button> play_{this, "Root/PlayButton", &IslandTipsPopup::OnPlay};
};

// Shows the rewards for what has been finished. They have been granted already.
void ShowFinished(IslandEvent& event, Callback<void()> then = nullptr) {
  const auto finished = event.TakeFinished();
  const int32_t box = finished.island ? 5 : finished.stages.empty() ? 0 : std::min(3, finished.stages.back());
  const BiUtil::ItemChangeReasonArgs reason{.reason = BiUtil::ItemChangeReason::MysteriousIslandStageReward};
  if (finished.items.size() == 1) return ShowGranted(finished.items, reason, {}, 0, then);
  ShowGranted<UIGetGradeRewardView>(finished.items, reason, {}, box, then);
}

// The island with its stages. The window hides while the player builds in the world. When they come back, it shows what
// that has finished.
class IslandMainPopup : public EventPopup {
 public:
  static constexpr char kRole[] = "MainPopup", kFile[] = "UIIslandDecorationMain";
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    if (auto row = GameConfigManager::Instance()->GetItem(Island().Base().TokenId))
      tokenIcon_->SetSprite(row->Atlas + "/" + row->Icon);
    auto badge = GameConfigManager::Instance()->GetItem(Island().Base().FinalRewardBadgeID);
    badge_->node()->SetActive(bool(badge));
    if (badge) badge_->node()->Get<Image>()->SetSprite(badge->Atlas + "/" + badge->Icon);
    island_ = IslandPicture(islandPlace_);
    stages_ = {stage_, [this](Ref<Node> node) { return MakeStage(node); }};
    box_ = AddChildView<RewardSlot>(boxPlace_);
    AddChild(CopyView<IslandStreak>(Season()), streak_, nullptr);
    auto& bus = EventDispatcher::Instance();
    bus.Listen(this, &IslandMainPopup::OnLobbyShows);
    for (auto* event : {ActivityUpdateEvent::kName, EventName::IslandDecorationForceRefresh,
                        EventName::IslandDecorationGiftBuySuccess})
      bus.AddEventListener(event, this, &IslandMainPopup::Refresh);
    bus.AddEventListener(EventName::IslandDecorationGiftPopupClose, this, &IslandMainPopup::OnPackClosed);
    auto& guide = *GuideSubSystem::Instance();
    guide.RegisterTarget(GuideTargetType::IslandDecorationTokenIcon, tokens_->node()->Parent());
    guide.RegisterTarget(GuideTargetType::IslandDecorationFinalRewardClick, boxPlace_);
    Island().GrantFinished();
    open_ = Island().Current();
    Refresh();
    ScrollToOpen();
  }
  Task<> OnViewClose() override {  // also moves the camera back to the town
    if (auto map = DecoMap::Instance()) map->LookAtSuggestNode(1).Detach();
    co_await EventPopup::OnViewClose();
  }
  // Hides the streak, and gives its space to the list of stages.
  void LeaveOutStreak() {
    constexpr float kRoom = 240;
    streak_->SetActive(false);
    auto& list = RectOf(list_->node());
    list.SetSizeDelta(list.SizeDelta() + Vec2{0, kRoom});
    list.SetAnchoredPosition(list.AnchoredPosition() - Vec2{0, kRoom / 2});
  }
  void ShowAgain() {
    if (!away_) return;
    away_.Release();
    SceneObject()->SetActive(true);
    auto& bus = EventDispatcher::Instance();
    bus.DispatchEvent(IslandCoinShowEvent{});
    bus.DispatchEvent(LobbyMainShowStateEvent{.enable = true});
    Refresh();
    ShowFinished();
  }
  static Ref<Node> TokenTarget() {
    for (auto& season : kIslandSeasons)
      if (auto* open =
              static_cast<IslandMainPopup*>(UIViewSystem::Instance()->Get(CopyView<IslandMainPopup>(season)).get());
          open && !open->away_)
        return open->tokenIcon_->node();
    return nullptr;
  }
  LobbyTurn Leave() {  // closes the window, and returns its turn for what follows
    LobbyTurn turn = turn_;
    DoViewClose();
    return turn;
  }

 protected:
  Callback<void()> OpenAnimComplete() override { return {this, &IslandMainPopup::OnOpened}; }

 private:
  // A line of the list: the stage's title, its reward, and what has to be built.
  struct Stage : Object {
    Ref<Node> node;
    Ref<RewardSlot> reward;
    CellContainerWrapper<> items;
  };
  const IslandSeason& Season() const { return CopyOf<IslandSeason>(*this); }
  IslandEvent& Island() const { return IslandEvent::Of(Season()); }
  LiveEvent& Event() override { return Island(); }
  // While `away_` is set, the player is still building.
  bool IsUsefulAt(uint64_t now) override { return away_ || EventPopup::IsUsefulAt(now); }

  // After the end of the event, the help doesn't open: it says to win levels, but these bring no more tokens.
  void OnOpened() {
    Island().InReward() || GuideSubSystem::Instance()->IsFinished(kFirstLesson) ? ShowFinished() : OnHelp();
  }
  Ref<Stage> MakeStage(Ref<Node> node) {
    made_.push_back(New<Stage>());
    made_.back()->node = node;
    made_.back()->reward = AddChildView<RewardSlot>(node->Find("Reward"));
    made_.back()->items = CellContainerWrapper<>(node->Find("Items/Item"));
    return made_.back();
  }
  void Refresh() override {
    if (Island().InReward() && streak_->Active()) LeaveOutStreak();
    const int32_t owned = Island().Owned(), all = Island().Nodes();
    tokens_->SetText(std::to_string(Island().Tokens()));
    bar_->SetValue(float(owned) / float(std::max(1, all)));
    count_->SetText(ProgressText(owned, all));
    RewardSlotParam box;
    box.items = Island().FinalRewards();
    box.items.insert(box.items.begin(), {Island().Base().FinalRewardBadgeID, 1});
    const bool paid = Island().HasFinalRewards();
    box.state = paid ? RewardState::Claimed : RewardState::Coming;
    box.picture = paid ? "RewardAtlas/box-open_gold" : "RewardAtlas/box_gold";
    box_->Refresh(box);
    if (Season().daily) {
      const int32_t most = Island().Base().DailyTokenLimit;
      today_->SetText(Island().WonToday() < most
                          ? FilledText("&key.UI_Seasondecoration2_today", Island().WonToday()) + Format("/{0}", most)
                          : LocalizationManager::Instance().GetLocalizedString("&key.UI_Seasondecoration2_limit"));
    }
    today_->node()->SetActive(Season().daily && Island().IsOpen() &&
                              (Island().CountsLevels() || Island().RunsTomorrow()));
    pack_->node()->SetActive(owned < all && !IslandPacks::Get().IsSoldOut(Pack()));
    island_.Show(Island(), open_, {this, &IslandMainPopup::OnItem});
    stages_.UpdateWith(Island().Stages(), [&](const IslandDecorationStage& stage, Stage& view, int32_t place) {
      Show(stage, view, size_t(place) > open_);
    });
  }
  Stage* ScrollToOpen() {
    if (open_ >= Island().Stages().size()) return nullptr;
    auto* stage = stages_.GetCellAt(int32_t(open_));
    CommonUtils::ScrollToCenter(list_, stage->node);
    return stage;
  }
  // Opens the next stage, once the player has seen the reward of the last one.
  Task<> OpenNext() {
    const size_t before = std::exchange(open_, Island().Current());
    if (open_ != before)
      if (auto* stage = ScrollToOpen()) {
        PlayUISound("Yx_Reward_open");
        stage->items.ForEach([](Node& item) { ScaleTo(item.Find("Lock"), 0.01f, 0.35f).SetEase(Ease::InBack); });
        co_await Seconds(0.35f);
      }
    Refresh();
  }
  void Show(const IslandDecorationStage& stage, Stage& view, bool locked) {
    const bool done = IslandEvent::IsOwned(stage.ItemIds.back()) && Island().IsDone(stage);
    view.node->Find<Label>("TitleText")->SetKey(Format("&key.UI_Seasondecoration1_stage{0}", stage.Id));
    RewardSlotParam reward;
    reward.items = ItemsOf(stage.RewardIds, stage.RewardCnts);
    reward.state = done ? RewardState::Claimed : locked ? RewardState::Locked : RewardState::Coming;
    view.reward->Refresh(reward);
    view.reward->SceneObject()->SetActive(!reward.items.empty());
    // The lessons point at the open stage, because players may have built on the island before the event.
    auto& guide = *GuideSubSystem::Instance();
    if (!done && !locked)
      guide.RegisterTarget(GuideTargetType::IslandDecorationStageRewardClick, view.reward->SceneObject());
    view.items.UpdateWith(stage.ItemIds, [&](int32_t node, Node& cell) {
      auto item = DecoManager::Instance()->GetItem(IslandEvent::ItemOf(node));
      if (!item) return cell.SetActive(false);
      const bool owned = item->IsOwned();
      const int32_t price = IslandEvent::PriceOf(node);
      cell.Find<Label>("NameText")->SetKey("&key." + item->Config().name);
      cell.Find<Image>("Icon")->SetSprite(DecoPicture(*item));
      cell.Find("Check")->SetActive(owned);
      cell.Find("Lock")->SetActive(locked);
      for (auto* button : {"BuyButton", "GrayButton"}) {
        cell.Find(button)->SetActive(!owned && !locked && (price <= Island().Tokens()) == (button[0] == 'B'));
        cell.Find(button)->Find<Label>("Text")->SetText(std::to_string(price));
        cell.Find(button)->Find<Image>("Icon")->SetSprite(tokenIcon_->sprite);
      }
      auto& tapped = cell.Get<Button>()->Clicked;
      tapped.Clear();
      tapped.Add({this, [this, node, locked, lock = cell.Find("Lock")] {
                    if (locked) ShakeLock(lock);
                    OnItem(node, locked);
                  }});
      if (node == Island().Affordable()) guide.RegisterTarget(GuideTargetType::IslandDecorationFirstItem, &cell);
    });
  }

  void OnItem(int32_t node, bool locked) {
    if (locked) return FlySystem::Instance().ShowTip("&key.UI_Seasondecoration1_unlockstage");
    if (IslandEvent::IsOwned(node) || IslandEvent::PriceOf(node) <= Island().Tokens()) return Visit(node);
    wanted_ = node;
    if (!IslandPacks::Get().Open(Pack())) OnPackClosed();
  }
  // If there are enough tokens now, goes on to what the player wanted to build.
  void OnPackClosed() {
    const int32_t node = std::exchange(wanted_, 0);
    if (!node) return;
    if (IslandEvent::PriceOf(node) <= Island().Tokens()) return Visit(node);
    if (Island().CountsLevels())
      Open<IslandTipsPopup>(Season());
    else
      FlySystem::Instance().ShowTip(!Island().IsOpen()        ? "&key.UI_Christmas_notice_end"
                                    : Island().RunsTomorrow() ? Season().lackText
                                                              : "&key.UI_HOME_LACKCOINS_Title");
  }
  void Visit(int32_t node) {
    builds_ = IslandEvent::IsOwned(node) ? 0 : node;
    if (!DecoManager::Instance()->Select(node, IslandEvent::ItemOf(node))) return;
    away_ = IUILobbyView::staysAway.Take();
    SceneObject()->SetActive(false);
    EventDispatcher::Instance().DispatchEvent(IslandCoinShowEvent{.isShow = true, .areaID = Island().Base().AreaId});
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::IslandDecorationFirstItem);
  }
  void OnLobbyShows(const LobbyMainShowStateEvent& event) {
    if (event.enable && away_) ComeBack().Detach();
  }
  // Lets the player look at a new building for a moment.
  Task<> ComeBack() {
    if (const int32_t node = std::exchange(builds_, 0); node && IslandEvent::IsOwned(node)) {
      const TouchLock lock;
      co_await Seconds(1);
    }
    ShowAgain();
  }

  void ShowFinished() { ::ShowFinished(Island(), {this, &IslandMainPopup::OnShown}); }
  void OnShown() { GoOn().Detach(); }
  Task<> GoOn() {
    co_await OpenNext();
    if (Island().BadgeWaits()) {
      const IslandSeason& season = Season();
      LobbyTurn turn = Leave();
      Open<IslandBadgeRewardPopup>(season, std::make_shared<UIViewParam>(std::move(turn)));
      co_return;
    }
    GuideSubSystem::Instance()->Trigger(GuideTrigger::IslandDecorationFinishBack);
  }

  void OnHelp() {
    HelpPopup::Show(Season().Folder() + "/UIIslandDecorationHelp", {this, &IslandMainPopup::OnExplained});
  }
  void OnExplained() {
    if (Island().IsOpen()) GuideSubSystem::Instance()->Trigger(GuideTrigger::IslandDecorationOpen);
  }
  void OnPack() { IslandPacks::Get().Open(Pack()); }
  int32_t Pack() const { return Season().daily ? 2 : 1; }
  void OnBadge() { Open<IslandBadgePopup>(Season()); }

  std::vector<Own<Stage>> made_;
  CellContainerWrapper<Stage> stages_;
  IslandPicture island_;
  Ref<RewardSlot> box_;
  Guard away_;
  size_t open_ = 0;     // the last stage that is shown as open
  int32_t wanted_ = 0;  // the node that the player can't afford yet; 0: none
  int32_t builds_ = 0;  // the node that the player has gone to build; 0: none
  Bound<Button> help_{this, "Root/HelpButton", &IslandMainPopup::OnHelp};
  Bound<Image> tokenIcon_{this, "Root/Tokens/Icon"};
  Bound<Label> tokens_{this, "Root/Tokens/Text"};
  Bound<Button> pack_{this, "Root/Tokens/PlusButton", &IslandMainPopup::OnPack};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> count_{this, "Root/Bar/Text"};
  Bound<Node> boxPlace_{this, "Root/Bar/Box"};
  Bound<Button> badge_{this, "Root/BadgeButton", &IslandMainPopup::OnBadge};
  Bound<Label> today_{this, "Root/TodayText"};
  Bound<ScrollView> list_{this, "Root/List"};
  Bound<Node> stage_{this, "Root/List/Viewport/Content/Stage"};
  Bound<Node> streak_{this, "Root/WinStreak"};
  Bound<Node> islandPlace_{this, "Root/Island"};
};

void IslandTipsPopup::OnPlay() {
  LobbyTurn turn = turn_;
  if (auto main = UIViewSystem::Instance()->Get(CopyView<IslandMainPopup>(CopyOf<IslandSeason>(*this))))
    turn = static_cast<IslandMainPopup&>(*main).Leave();
  DoViewClose();
  NextLevel::Get().Open(std::move(turn));
}

// Moves the camera to the island, then opens its window. If that is only hidden, it is shown again.
Task<> Show(int32_t place, Due why, LobbyTurn turn) {
  const IslandSeason& season = kIslandSeasons[place];
  co_await DecoManager::Instance()->FocusIslandArea(IslandEvent::Of(season).Base().AreaId);
  auto event = IslandEvent::Find(season);  // the game may have ended on the way there
  if (!event || !event->HasTables()) co_return;
  if (auto open = UIViewSystem::Instance()->Get(CopyView<IslandMainPopup>(season)))
    co_return static_cast<IslandMainPopup&>(*open).ShowAgain();
  event->GiveFirstTokens();
  if (!Open<IslandMainPopup>(season, std::make_shared<UIViewParam>(std::move(turn)))) co_return;
  event->OnShown(why);
  if (event->InReward()) LastChance(*event).OnPopped();
}

template <int32_t season>
class IslandGateView : public EventEntry {
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    EventDispatcher::Instance().Listen(this, &IslandGateView::OnLobbyShows);
  }
  // Players can also finish a stage without the event's window, on the map or from the catalogue.
  void OnLobbyShows(const LobbyMainShowStateEvent& lobby) {
    if (lobby.enable && !UIViewSystem::Instance()->Get(CopyView<IslandMainPopup>(kIslandSeasons[season])))
      ShowFinished(Island());
  }
  IslandEvent& Island() const { return IslandEvent::Of(kIslandSeasons[season]); }
  LiveEvent& Event() override { return Island(); }
  std::string Icon() const override { return season ? "snow-island" : "island"; }
  bool Shown() override { return Island().IsOpen() || Island().InReward(); }
  LobbyFace Face() override {
    return WithTime({.text = Island().IsOpen() ? "" : Texts::Get().Get("&key.UI_exchange_end"),
                     .claim = Island().BadgeWaits(),
                     .tag = Island().CountsLevels() ? Format("x{0}", Island().NextPay()) : ""});
  }
  int32_t TakeGained() override { return Island().TakeGained(); }
  void OnTap() override { Show(season, Due::Nothing, {}).Detach(); }
};
template <int32_t season, Due due>
bool ShowWhen(LobbyTurn turn) {
  if (IslandEvent::Of(kIslandSeasons[season]).DueAtHome() != due) return false;
  Show(season, due, std::move(turn)).Detach();
  return true;
}
// Shows the player's badge, or a last chance to use tokens that are left after the end.
template <int32_t season>
bool ShowPrize(LobbyTurn turn) {
  if (ShowWhen<season, Due::Reward>(turn)) return true;
  auto& event = IslandEvent::Of(kIslandSeasons[season]);
  if (!event.Affordable() || !LastChance(event).PopsUp()) return false;
  Show(season, Due::Today, std::move(turn)).Detach();
  return true;
}
template <int32_t season>
bool Counts() {
  auto& event = IslandEvent::Of(kIslandSeasons[season]);
  return event.CountsLevels() && event.PlayerLevel() != event.UnlockLevel();
}
template <int32_t season>
bool AtStake() {
  return Counts<season>() && IslandEvent::Of(kIslandSeasons[season]).Streak(true) > 0;
}
template <int32_t season>
bool Join() {
  const std::string name = kIslandSeasons[season].name;
  return RegisterLobbyEntry({"Button" + name, &kViewKind<IslandGateView<season>>, kClassicPage | kTMatchPage, nullptr,
                             season ? "snow-island" : "island", season ? "blue" : "green"}) &&
         JoinLobby({.name = kIslandSeasons[season].name,
                    .prize = &ShowPrize<season>,
                    .news = &ShowWhen<season, Due::First>,
                    .invites = &ShowWhen<season, Due::Today>}) &&
         RegisterLevelPanel({kIslandSeasons[season].name, LevelMoment::Won, &Counts<season>,
                             CopyView<IslandStreak>(kIslandSeasons[season])}) &&
         RegisterLevelPanel({kIslandSeasons[season].name, LevelMoment::AtStake, &AtStake<season>,
                             CopyView<IslandStreak>(kIslandSeasons[season])});
}

[[maybe_unused]] const bool views =
    RegisterCopyViews<IslandMainPopup>(kIslandSeasons) && RegisterCopyViews<IslandBadgePopup>(kIslandSeasons) &&
    RegisterCopyViews<IslandBadgeRewardPopup>(kIslandSeasons) && RegisterCopyViews<IslandTipsPopup>(kIslandSeasons);
[[maybe_unused]] const bool joined =
    Join<0>() && Join<1>() && RegisterFlyTarget({&IslandMainPopup::TokenTarget, ItemType::IslandDecToken}) &&
    RegisterLevelGain("IslandDecoration2", [](bool won) {
      auto& event = *IslandDecoration2Controller::Instance();
      return TMatchRewardItemData{"UIIconAllAtlas", "frost-coin", true, won ? event.LastGain() : 0};
    });

}  // namespace
