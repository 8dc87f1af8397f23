#include "config/t_match_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "engine/ui/scroll_view.h"
#include "items/underway.h"
#include "liveops/festival/festival.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/framework/first_day.h"
#include "liveops/framework/rank_popup.h"
#include "liveops/offers/crazy_box/crazy_box.h"
#include "liveops/offers/pack_popup.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_task_system.h"
#include "modes/match/screens/boost_slots.h"
#include "modes/match/screens/sought_toys.h"
#include "progress/home_param.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_helpers.h"
#include "ui/widgets/head.h"
#include "ui/widgets/normal_layer_block.h"
#include "ui/widgets/tally.h"

using namespace engine;

namespace {

constexpr int32_t kVoucher = 600, kTicket = 601;

HappyFoodController& Festival() { return *HappyFoodController::Instance(); }
void Finish(GuideTargetType step) { GuideSubSystem::Instance()->FinishCurrent(step); }

// --- ranks

class HappyFoodRankView : public RankPopup {
 public:
  static constexpr Address<HappyFoodRankView> kAddress{"Activities/HappyFood/UIHappyFoodRank"};
  static ViewParam Sample() {
    auto ranks = std::make_shared<RankViewParams>();
    ranks->ranks = Ranked(OwnRankInfo(0, 240), {{{"Anna"}, 0, 310}, {{"Ben"}, 0, 90}});
    return ranks;
  }
  void OnViewOpen(ViewParam param) override {
    RankPopup::OnViewOpen(std::move(param));
    if (Festival().HasRankReward()) Festival().Record()->popedRank = true;
    BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityRankPage, Rank());
  }

 private:
  LiveEvent& Event() override { return Festival(); }
  RankLook Look() override { return Festival().Look(); }
  std::vector<ItemData> Claim(int32_t rank) override { return Festival().ClaimRank(rank); }
};
void OpenRanks(LobbyTurn turn = {}) { Festival().ranks.Open<HappyFoodRankView>(std::move(turn)).Detach(); }

// Shown after the last level: from now on, the player can replay all levels for a better rank.
class HappyFoodFinishView : public EventPopup {
 public:
  static constexpr Address<HappyFoodFinishView> kAddress{"Activities/HappyFood/UIHappyFoodFinish"};

 private:
  LiveEvent& Event() override { return Festival(); }
  bool StaysForClaims() override { return false; }
  void OnClose() {
    if (std::exchange(left_, true)) return;
    OpenRanks(std::move(turn_));
    DoViewClose();
  }
  bool left_ = false;
  Bound<Button> close_{this, "Root/CloseButton", &HappyFoodFinishView::OnClose};
  Bound<Button> ranks_{this, "Root/RanksButton", &HappyFoodFinishView::OnClose};
};

// --- before a level

struct HappyFoodPrepareViewParam : UIViewParam {
  explicit HappyFoodPrepareViewParam(int32_t level = 1) : levelId(level) {}
  int32_t levelId;
};
class FestivalLevelPopup : public EventPopup {
 public:
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(param);
    if (auto own = std::dynamic_pointer_cast<HappyFoodPrepareViewParam>(param)) level_ = own->levelId;
    title_->SetText(Replace(Texts::Get().Get("&key.UI_foodfes_level_title"), "%s", std::to_string(level_)));
  }

 protected:
  int32_t level_ = 1;

 private:
  LiveEvent& Event() override { return Festival(); }
  bool StaysForClaims() override { return false; }
  Bound<Label> title_{this, "Root/TitleText"};
  Bound<Button> close_{this, "Root/CloseButton", &FestivalLevelPopup::OnClose};
};

// Shown if there are too few tickets: main levels bring more.
class HappyFoodTicketNotEnoughView : public FestivalLevelPopup {
 public:
  static constexpr Address<HappyFoodTicketNotEnoughView> kAddress{"Activities/HappyFood/UIHappyFoodObtain"};

 private:
  void OnMore();
  Bound<Button> more_{this, "Root/MoreButton", &HappyFoodTicketNotEnoughView::OnMore};
};
class HappyFoodPrepareView : public FestivalLevelPopup {
 public:
  static constexpr Address<HappyFoodPrepareView> kAddress{"Activities/HappyFood/UIHappyFoodPreparation"};
  void OnViewOpen(ViewParam param) override {
    FestivalLevelPopup::OnViewOpen(std::move(param));
    auto row = Festival().GetLevelConfig(level_);
    tickets_->SetText(Format("{0}/{1}", Festival().Tickets(), row ? row->NeedTicket : 0));
    auto layout = row ? TMatchActivityConfigManager::Instance()->GetLayout(row->LayoutActivityId) : nullptr;
    known_ = bool(layout);
    ShowSought(toys_, layout ? layout->TargetItemId : std::vector<int32_t>{});
    boosts_ = New<BoostSlots>(slots_, ShopPartSource::happyfoodbuyprop);
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::HappyFoodStartClick, play_->node());
  }

 private:
  void OnPlay() {
    if (std::exchange(left_, true)) return;
    Finish(GuideTargetType::HappyFoodStartClick);
    if (Festival().EnterGame(level_)) {
      boosts_->MarkUsed();
      return LobbyTaskSystem::Instance()->BreakTaskList();
    }
    if (known_)
      UIViewSystem::Instance()->Open<HappyFoodTicketNotEnoughView>(std::make_shared<HappyFoodPrepareViewParam>(level_));
    else
      FlySystem::Instance().ShowTip("&key.UI_NEEDUPDATE_Msg");
    DoViewClose();
  }
  Own<BoostSlots> boosts_;
  bool left_ = false;
  bool known_ = false;  // false: the server's level is newer than this version of the game
  Bound<Node> toys_{this, "Root/Toys"};
  Bound<Label> tickets_{this, "Root/Tickets/Text"};
  Bound<Node> slots_{this, "Root/Boosts"};
  Bound<Button> play_{this, "Root/PlayButton", &HappyFoodPrepareView::OnPlay};
};

// --- tickets for money

class HappyFoodGiftPackView : public EventPackPopup<HappyFoodController> {
 public:
  static constexpr Address<HappyFoodGiftPackView> kAddress{"Activities/HappyFood/UIHappyFoodGiftPack"};
  void OnViewOpen(ViewParam param) override {
    if (auto pack = Festival().Pack()) shop_ = pack->ShopId, tickets_->SetText("x" + std::to_string(pack->TicketCount));
    EventPackPopup::OnViewOpen(std::move(param));
  }

 private:
  int32_t ShopId() const override { return shop_; }
  std::vector<ItemData> Goods() const override {
    auto pack = Festival().Pack();
    return pack ? std::vector<ItemData>{{kTicket, pack->TicketCount}} : std::vector<ItemData>();
  }
  bool IsInPicture(const Game::Item& item) const override { return item.ItemId == kTicket; }
  int64_t EndMs() const override { return int64_t(Festival().Run().end); }  // after that, tickets are of no use
  int32_t shop_ = 0;
  Bound<Label> tickets_{this, "Root/Tickets"};
};
void OpenPack() { UIViewSystem::Instance()->Open<HappyFoodGiftPackView>(); }

// Shows the vouchers from the road, and the coins that they have turned into. Only the coins fly to their counter.
class HappyFoodRewardView : public UIGetGradeRewardView {
 public:
  static constexpr Address<HappyFoodRewardView> kAddress{"UICommon/UICommonGradeReward"};
  void ClaimOnClick() override {
    UIGetGradeRewardView::ClaimOnClick();
    std::erase_if(itemViews_, [](auto& cell) { return cell->Data().id == kVoucher; });
  }

 protected:
  const char* rewardOpenSound() const override { return "Yx_box_open"; }
};

// --- the road

// The road: each level is a treat on a plate. Everything that was won has been booked already. The window only shows
// it, and can be closed at any time.
class HappyFoodMainView : public EventPopup {
 public:
  static constexpr Address<HappyFoodMainView> kAddress{"Activities/HappyFood/UIHappyFoodMain"};
  void OnViewOpen(ViewParam param) override;
  Ref<Node> TicketPlace() const { return tickets_->node(); }

 private:
  LiveEvent& Event() override { return Festival(); }
  bool StaysForClaims() override { return Festival().HasRankReward(); }
  void MakeRoad();
  static Vec2 PlaceOf(int32_t level);
  Ref<Node> Plate(int32_t level) const;
  void Refresh() override;
  void ShowRoad(int32_t next);
  void ShowPlate(const HappyFoodLevel& level, int32_t next);
  void OpenPlates(int32_t next);
  void ScrollTo(int32_t level, float seconds);
  void ShowSums(int32_t passed, int32_t total);
  Task<> Show(HappyFoodController::Won won);
  Task<> OnAllWon() {
    const Guard still = NormalLayerBlock::Hold();
    co_await Until{[] { return !ItemsFly(); }};  // otherwise the box's coins would fly over the title
    OpenInTurn<HappyFoodFinishView>(std::move(turn_));
  }
  void OnLevel(int32_t level);
  void OnNext() {
    if (HasNext()) return OnLevel(Festival().Next());
    if (Festival().IsOpen()) return OnRanks();
    OpenRanks(std::move(turn_));  // only the ranking is left of the event
    DoViewClose();
  }
  static bool HasNext() { return Festival().IsOpen() && !Festival().IsPassAll(); }
  void OnHelp() { HelpPopup::Show("Activities/HappyFood/UIHappyFoodHelp"); }
  void OnBox() {
    if (!Festival().IsPassAll()) ShowBubble(box_->node(), "&key.UI_foodfes_box_desc");
  }
  void OnRanks() { Festival().Total() > 0 ? OpenRanks() : ShowBubble(ranks_->node(), "&key.UI_foodfes_rank_desc"); }
  void OnPack() { OpenPack(); }
  void OnClose() {  // after a level, the lobby shows nothing else, so the crazy box's capsule is offered here
    OfferCapsule(std::move(turn_));
    DoViewClose();
  }
  void ShowBubble(Ref<Node> above, std::string_view text);

  std::vector<Ref<Node>> plates_;
  Tween scroll_;
  Ref<DescBubbleView> bubble_;
  Bound<ScrollView> list_{this, "Root/Levels"};
  Bound<Node> content_{this, "Root/Levels/Viewport/Content"};
  Bound<Node> own_{this, "Root/Levels/Viewport/Content/Own"};
  Bound<Label> tickets_{this, "Root/Tickets/Text"};
  Bound<Label> total_{this, "Root/Vouchers/Text"};
  Bound<Node> totalIcon_{this, "Root/Vouchers/Icon"};
  Bound<Slider> bar_{this, "Root/Bar"};
  Bound<Label> passed_{this, "Root/Bar/Text"};
  Bound<Button> box_{this, "Root/BoxButton", &HappyFoodMainView::OnBox};
  Bound<Node> taken_{this, "Root/BoxButton/Check"};
  Bound<Button> ranks_{this, "Root/RanksButton", &HappyFoodMainView::OnRanks};
  Bound<Button> pack_{this, "Root/PackButton", &HappyFoodMainView::OnPack};
  Bound<Button> play_{this, "Root/PlayButton", &HappyFoodMainView::OnNext};
  Bound<Button> help_{this, "Root/HelpButton", &HappyFoodMainView::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &HappyFoodMainView::OnClose};
};
Ref<Node> TicketsOnRoad() {
  auto road = UIViewSystem::Instance()->Get<HappyFoodMainView>();
  return road ? road->TicketPlace() : nullptr;
}
const bool target = RegisterFlyTarget({&TicketsOnRoad, ItemType::InfinityActivityCollect});
void OpenRoad(const char* from, LobbyTurn turn = {}) {
  BiUtil::SendGameEvent(BiUtil::GameEventFoodActivityPage, from, Festival().Next());
  OpenInTurn<HappyFoodMainView>(std::move(turn));
}
void HappyFoodTicketNotEnoughView::OnMore() {
  UIViewSystem::Instance()->Close<HappyFoodMainView>();
  DoViewClose();
  NextLevel::Get().Open();
}

void HappyFoodMainView::OnViewOpen(ViewParam param) {
  EventPopup::OnViewOpen(std::move(param));
  Tally::Of(*tickets_, {this, [] { return Festival().Tickets(); }}, kTicket);
  bubble_ = AddChildView<DescBubbleView>(SceneObject()->Find("Root/Tip"));
  auto won = Festival().TakeWon();
  const int32_t next = won && won->first ? won->level : Festival().Next();
  MakeRoad();
  ShowRoad(next);
  if (!plates_.empty()) CommonUtils::ScrollToCenter(list_, Plate(won ? won->level : next));
  ShowSums(next - 1, Festival().Total() - (won ? won->gained : 0));
  list_->DragBegun.Add({this, [this](const Touch&) { scroll_.Kill(); }});
  EventDispatcher::Instance().AddEventListener(EventName::HappyFoodBuy, this, &HappyFoodMainView::Refresh);
  auto guide = GuideSubSystem::Instance();
  guide->Skip(GuideTrigger::HappyFoodGate);  // the lobby needn't point out the way any more
  if (won) return void(Show(std::move(*won)).Detach());
  guide->RegisterTarget(GuideTargetType::HappyFoodTicket, tickets_->node()->Parent());
  if (!plates_.empty()) guide->RegisterTarget(GuideTargetType::HappyFoodLevelClick, plates_[0]);
  if (Festival().IsOpen()) guide->Trigger(GuideTrigger::HappyFood);
}
// The road winds upwards, with three levels in each bend.
Vec2 HappyFoodMainView::PlaceOf(int32_t level) {
  const int32_t row = (level - 1) / 3, step = (level - 1) % 3;
  return {float(row % 2 ? 1 - step : step - 1) * 285, 250 + float(row) * 530 + float(step) * 50};
}
void HappyFoodMainView::MakeRoad() {
  constexpr const char* kTreats[] = {"popcorn", "donut", "strawberry", "icecream", "candy",
                                     "apple",   "cake",  "cherry",     "honey",    "cup"};
  Ref<Node> pattern = content_->Find("Level"), crumb = content_->Find("Crumb");
  for (auto& level : Festival().Levels()) {
    const Vec2 place = PlaceOf(level.Id), next = PlaceOf(level.Id + 1);
    for (float part : {0.36f, 0.5f, 0.64f})
      if (size_t(level.Id) < Festival().Levels().size())
        engine::Copy(crumb, content_)->Rectangle()->SetAnchoredPosition(place + (next - place) * part);
    auto plate = engine::Copy(pattern, content_);
    plate->Rectangle()->SetAnchoredPosition(place);
    plate->Find<Image>("Icon")->SetSprite(std::string("UIIconAllAtlas/") + kTreats[(level.Id - 1) % 10]);
    plate->Find<Label>("Number/Text")->SetText(std::to_string(level.Id));
    ShowItem(plate->Find("Reward"), {level.ItemId, level.ItemCnt});
    plate->Get<Button>()->Clicked.Add({this, [this, id = level.Id] { OnLevel(id); }});
    plates_.push_back(plate);
  }
  content_->Rectangle()->SetSizeDelta({0, PlaceOf(int32_t(plates_.size())).y + 230});
  pattern->SetActive(false);
  crumb->SetActive(false);
  CommonUtils::ShowOwnHead(own_);
  own_->SetLast();
}
Ref<Node> HappyFoodMainView::Plate(int32_t level) const {
  return plates_[size_t(std::clamp(level, 1, int32_t(plates_.size())) - 1)];
}
void HappyFoodMainView::ShowRoad(int32_t next) {
  if (plates_.empty()) return;
  for (auto& level : Festival().Levels()) ShowPlate(level, next);
  own_->SetActive(next <= int32_t(plates_.size()));
  own_->Rectangle()->SetAnchoredPosition(PlaceOf(next) + Vec2{0, 140});
}
void HappyFoodMainView::ShowPlate(const HappyFoodLevel& level, int32_t next) {
  if (size_t(level.Id) > plates_.size()) return;  // a new level, which the window shows when it is next opened
  auto plate = plates_[size_t(level.Id - 1)];
  const bool passed = level.Id < next, clouded = level.CloudUnlock >= next;
  plate->Find("Glow")->SetActive(level.Id == next);
  plate->Find("Lock")->SetActive(level.Id > next);
  plate->Find("Reward")->SetActive(!passed && level.ItemCnt > 0 && !clouded);
  plate->Find("Best")->SetActive(passed);
  plate->Find<Label>("Best/Text")->SetText(std::to_string(Festival().Best(level.Id)));
  plate->Find("Cloud")->SetActive(clouded);
}
// Opens the next plate's lock, and lets clouds that no longer hide their plates drift away.
void HappyFoodMainView::OpenPlates(int32_t next) {
  constexpr float kSeconds = 0.7f;
  for (auto& level : Festival().Levels()) {
    if (size_t(level.Id) > plates_.size()) return;
    Ref<Node> lock = Plate(level.Id)->Find("Lock"), cloud = Plate(level.Id)->Find("Cloud");
    const bool locked = lock->ActiveSelf(), clouded = cloud->ActiveSelf();
    ShowPlate(level, next);
    if (locked && !lock->ActiveSelf() && !clouded) {
      lock->SetActive(true);
      ScaleTo(lock, 0, 0.35f).SetEase(Ease::InBack).SetUnscaled().OnComplete({lock.get(), [lock] {
                                                                                lock->SetActive(false);
                                                                              }});
    }
    if (clouded && !cloud->ActiveSelf()) {
      cloud->SetActive(true);
      const float aside = PlaceOf(level.Id).x > 0 ? 260.f : -260.f;
      MoveTo(cloud, cloud->Position() + Vec3{aside, 40, 0}, kSeconds).SetUnscaled();
      Change(cloud->Get<Image>(), &Graphic::Alpha, &Graphic::SetAlpha, 0, kSeconds)
          .SetUnscaled()
          .OnComplete({cloud.get(), [cloud] { cloud->SetActive(false); }});
    }
  }
}
void HappyFoodMainView::ScrollTo(int32_t level, float seconds) {
  UIRect& content = RectOf(content_);
  const Vec2 from = content.AnchoredPosition();
  CommonUtils::ScrollToCenter(list_, Plate(level));
  const Vec2 to = content.AnchoredPosition();
  content.SetAnchoredPosition(from);
  scroll_ = Change(&content, &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition, to, seconds).SetUnscaled();
}
void HappyFoodMainView::ShowSums(int32_t passed, int32_t total) {
  const auto all = int32_t(plates_.size());
  bar_->SetValue(float(passed) / float(std::max(1, all)));
  passed_->SetText(Format("{0}/{1}", passed, all));
  total_->SetText(std::to_string(total));
  taken_->SetActive(all && passed >= all);
}
void HappyFoodMainView::Refresh() {
  pack_->node()->SetActive(Festival().OffersPack());
  ranks_->node()->SetActive(HasNext());
  play_->node()->Find<Label>("Text")->SetKey(HasNext() ? "&key.UI_button_play" : "&key.UI_ranks_title");
}
// Lets the gathered vouchers fly to the total, and the player's avatar jump to the next plate.
Task<> HappyFoodMainView::Show(HappyFoodController::Won won) {
  const Underway gifts(won.box);
  std::optional<TouchLock> still;  // until the box after the last level opens
  if (!won.box.empty()) still.emplace();
  co_await Milliseconds(500);
  auto plate = Plate(won.level);
  auto& fly = FlySystem::Instance();
  fly.FlyItem(kVoucher, won.gained, fly.PlaceOf(plate), fly.PlaceOf(totalIcon_));
  if (won.prize.cnt > 0) fly.FlyItem(won.prize.id, won.prize.cnt, plate->Find("Reward"));
  ShowPlate(*Festival().GetLevelConfig(won.level), Festival().Next());
  if (won.first) {
    AudioSysManager::Instance()->PlaySound("sxf_ui_common_open");
    CommonUtils::TweenOpen(plate->Find("Best"));
  }
  if (won.first && won.level < int32_t(plates_.size())) {
    AudioSysManager::Instance()->PlaySound("Yx_head_move");
    const Vec2 way = PlaceOf(won.level + 1) - PlaceOf(won.level);
    JumpTo(own_, own_->Position() + Vec3{way.x, way.y, 0}, 60, 3, 1.1f).SetUnscaled();
    ScrollTo(won.level + 1, 1.1f);
  }
  co_await Milliseconds(1100);
  if (won.first) OpenPlates(won.level + 1);
  ShowSums(Festival().Passed(), Festival().Total());
  if (won.box.empty()) co_return;
  co_await Until{[] { return !ItemsFly(); }};  // otherwise the level's coins would fly over the box
  own_->SetActive(false);
  won.box.insert(won.box.begin(), {kVoucher, won.box[0].cnt});
  ShowGranted<HappyFoodRewardView>(won.box, {.reason = BiUtil::ItemChangeReason::FoodActivityPassReward}, {}, 5,
                                   {this, &HappyFoodMainView::OnAllWon});
}
void HappyFoodMainView::OnLevel(int32_t level) {
  Finish(GuideTargetType::HappyFoodLevelClick);
  if (!Festival().IsOpen()) return FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_foodfes_end_desc"));
  if (!Festival().CanPlay(level))
    return ShowBubble(Plate(level),
                      level < Festival().Next() ? "&key.UI_foodfes_again_desc" : "&key.UI_foodfes_lock_desc");
  UIViewSystem::Instance()->Open<HappyFoodPrepareView>(std::make_shared<HappyFoodPrepareViewParam>(level));
}
void HappyFoodMainView::ShowBubble(Ref<Node> above, std::string_view text) {
  bubble_->SetText(text);
  bubble_->ShowAbove(above, 150);
}

// --- the lobby

class HappyFoodOpenView : public EventIntro {
 public:
  static constexpr Address<HappyFoodOpenView> kAddress{"Activities/HappyFood/UIHappyFoodLock"};

 private:
  LiveEvent& Event() override { return Festival(); }
  void OnPlay(LobbyTurn turn) override { OpenRoad("click", std::move(turn)); }
};
class HappyFoodGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::HappyFoodClaimRank);
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::HappyFoodGateView, SceneObject());
  }

 private:
  LiveEvent& Event() override { return Festival(); }
  std::string Icon() const override { return "popcorn"; }
  bool Shown() override { return Festival().IsOpen() || Festival().HasRankReward(); }
  LobbyFace Face() override {
    return WithTime({.claim = Festival().HasRankReward(),
                     .stock = Festival().IsOpen() && Festival().HasTickets() ? Festival().Tickets() : 0});
  }
  int32_t TakeGained() override { return Festival().TakeGained(); }
  void OnTap() override {
    Finish(GuideTargetType::HappyFoodGateView);
    Festival().IsOpen() ? OpenRoad("click") : OpenRanks();
  }
};
class HappyFoodGiftPackGateView : public EventEntry {
  LiveEvent& Event() override { return Festival(); }
  std::string Icon() const override { return "ticket-entry"; }
  bool Shown() override { return Festival().OffersPack(); }
  void OnTap() override { OpenPack(); }
};

GAME_VIEW(HappyFoodRankView);
GAME_VIEW(HappyFoodFinishView);
GAME_VIEW(HappyFoodTicketNotEnoughView);
GAME_VIEW(HappyFoodPrepareView);
GAME_VIEW(HappyFoodGiftPackView);
GAME_VIEW(HappyFoodRewardView);
GAME_VIEW(HappyFoodMainView);
GAME_VIEW(HappyFoodOpenView);

bool ComesFromRoad(const FsmParamDecoration& from) {
  if (from.PlayType != TMatchPlayType::ActivityHappyFood || !Festival().HasTables()) return false;
  OpenRoad("pop");
  return true;
}
bool ShowRanks(LobbyTurn turn) {
  if (!Festival().HasRankReward() || Festival().Record()->popedRank) return false;
  OpenRanks(std::move(turn));
  return true;
}
bool Invite(LobbyTurn turn) { return OpenWhenDue<HappyFoodOpenView>(Festival(), std::move(turn)); }
bool Teach(LobbyTurn turn) {
  return Festival().IsOpen() && GuideSubSystem::Instance()->Trigger(GuideTrigger::HappyFoodGate, "", std::move(turn));
}
const bool joined =
    RegisterLobbyEntry({"ButtonHappyFood", &kViewKind<HappyFoodGateView>}) &&
    RegisterLobbyEntry({"ButtonHappyFoodGiftPack", &kViewKind<HappyFoodGiftPackGateView>, kClassicPage | kTMatchPage,
                        nullptr, "ticket-entry", "orange"}) &&
    JoinLobby({.name = "HappyFood",
               .onReturnHome = &ComesFromRoad,
               .prize = &ShowRanks,
               .invites = &Invite,
               .teaches = &Teach}) &&
    KeepTurn("HappyFood", [] { return IsFirstDay(Festival()) && Festival().PopsUp() && Festival().HasTickets(); });

}  // namespace
