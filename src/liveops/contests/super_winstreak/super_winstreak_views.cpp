#include <cmath>

#include "config/filled_text.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "engine/ui/scroll_view.h"
#include "liveops/contests/super_winstreak/super_winstreak.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "lobby/lobby_entries.h"
#include "modes/match/level_lists.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/rewards/boxes.h"
#include "ui/rewards/reward_views.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

SuperWinstreakController& Path() { return *SuperWinstreakController::Instance(); }

// The path: a stone for each win, boxes on some of them, and the player's avatar on its way.
class SuperWinstreakMain : public EventPopup {
 public:
  static constexpr Address<SuperWinstreakMain> kAddress{"Activities/SuperWinstreak/UISuperWinStreakMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    contents_ = AddChildView<ItemBubbleView>(bubble_);
    CommonUtils::ShowOwnHead(hero_);
    walk_ = Path().TakeWalk();
    Build();
    hero_->SetPosition(PlaceOf(walk_.from));
    LookAt(walk_.from, 0);
    const bool first = walk_.from == walk_.to && !Path().Record()->mainOpened;
    if (first) Path().Record()->mainOpened = true;
    walk_.from != walk_.to ? Go().Detach() : first ? Tour().Detach() : RunningTask();
  }

 private:
  static constexpr float kStep = 150, kLow = 160, kHigh = 420;  // kHigh: room for the contents of the last box
  LiveEvent& Event() override { return Path(); }
  bool StaysForClaims() override { return walk_.from != walk_.to; }
  int32_t Length() const {
    auto& targets = Path().Stage(walk_.stage).TargetWinCnts;
    return targets.empty() ? 1 : targets.back();
  }
  Vec3 PlaceOf(int32_t wins) const {  // on the winding path, measured from its start
    return {std::sin(float(wins) * 0.95f) * 230, kLow + float(wins) * kStep + 54, 0};
  }
  void Build() {
    auto& stage = Path().Stage(walk_.stage);
    RectOf(path_).SetSizeDelta({0, kLow + kHigh + float(Length()) * kStep});
    stones_ = {stone_};
    std::vector<int32_t> wins;
    for (int32_t i = 0; i <= Length(); ++i) wins.push_back(i);
    stones_.UpdateWith(wins, [&](int32_t win, Node& stone) {
      stone.SetPosition(PlaceOf(win) - Vec3{0, 54, 0});
      const auto target = std::ranges::find(stage.TargetWinCnts, win);
      auto box = stone.Find("Box");
      box->SetActive(target != stage.TargetWinCnts.end());
      stone.Find<Label>("Number")->SetText(win > 0 ? std::to_string(win) : "");
      if (!box->ActiveSelf()) return;
      const int32_t id = stage.RewardIds[size_t(target - stage.TargetWinCnts.begin())];
      // The boxes from here on have been granted, too, but their turn comes later.
      const bool open = Path().IsClaimed(stage.Id, id) && (win < walk_.to || walk_.prize.empty());
      box->Get<Image>()->SetSprite(BoxPicture(GradeOfRankBox(Path().Box(id).BoxType), open));
      box->Get<Button>()->Clicked.Add({this, [this, box, id] { ShowContents(box, id); }});
      top_ = {box, id};
    });
    hero_->SetLast();
  }
  void ShowContents(Ref<Node> box, int32_t id) {
    auto& row = Path().Box(id);
    contents_->ResetItems(ItemsOf(row.RewardIds, row.RewardCnts));
    contents_->ShowAbove(box, 70);
  }
  void LookAt(int32_t wins, float seconds) {
    auto& content = RectOf(path_);
    const float seen = RectOf(scroll_->node()).Size().y, high = content.Size().y;
    const float y = -std::clamp(PlaceOf(wins).y - seen / 2, 0.f, std::max(high - seen, 0.f));
    const Vec2 to{0, y};
    if (seconds <= 0) return content.SetAnchoredPosition(to);
    Change(&content, &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition, to, seconds)
        .SetTarget(path_.get())
        .SetUnscaled();
  }
  Task<> Go() {
    co_await Milliseconds(400);
    const bool falls = walk_.to < walk_.from;
    LookAt(walk_.to, falls ? 0.8f : 0.4f);
    if (falls) {
      AudioSysManager::Instance()->PlaySound("Yx_Failed");
      RotateBy(hero_, {0, 0, 360}, 0.8f).SetUnscaled();
      co_await MoveTo(hero_, PlaceOf(walk_.to), 0.8f).SetEase(Ease::InQuad).SetUnscaled();
    } else {
      for (int32_t win = walk_.from + 1; win <= walk_.to; ++win) {
        AudioSysManager::Instance()->PlaySound("Yx_WinStreak_Move");
        co_await JumpTo(hero_, PlaceOf(win), 70, 1, 0.35f).SetUnscaled();
      }
    }
    if (walk_.prize.empty()) co_return;
    co_await Milliseconds(250);
    ShowPrize();
  }
  void ShowPrize() {
    ShowGranted<UIGetGradeRewardView>(std::exchange(walk_.prize, {}), {.reason = BiUtil::ItemChangeReason::WinStreak},
                                      std::move(turn_), walk_.box);
    if (auto window = UIViewSystem::Instance()->Get<UIGetGradeRewardView>()) {  // the box flies in from its stone
      auto box = window->SceneObject()->Find("BoxGroup");
      const Vec3 there = box->Position();
      box->SetWorldPosition(stones_.GetCellAt(walk_.to)->Find("Box")->WorldPosition());
      MoveTo(box, there, 0.6f).SetEase(Ease::InOutQuad).SetUnscaled();
    }
    walk_.gifts = {};
    DoViewClose();
  }
  // Shows new players what waits at the end of the path.
  Task<> Tour() {
    LookAt(Length(), 0);
    co_await Milliseconds(500);
    if (top_.box) ShowContents(top_.box, top_.id);
    co_await Milliseconds(1000);
    contents_->Hide();
    LookAt(walk_.to, 0.8f);
  }
  void OnClose() { walk_.prize.empty() ? DoViewClose() : ShowPrize(); }

  SuperWinstreakController::Walk walk_;
  struct {
    Ref<Node> box;
    int32_t id = 0;
  } top_;  // the last box of the path
  CellContainerWrapper<Node> stones_;
  Ref<ItemBubbleView> contents_;
  Bound<Button> close_{this, "Root/CloseButton", &SuperWinstreakMain::OnClose};
  Bound<ScrollView> scroll_{this, "Root/Scroll"};
  Bound<Node> path_{this, "Root/Scroll/Content"};
  Bound<Node> stone_{this, "Root/Scroll/Content/Stone"};
  Bound<Node> hero_{this, "Root/Scroll/Content/Hero"};
  Bound<Node> bubble_{this, "Root/Bubble"};
};

class SuperWinstreakEntrance : public EventIntro {
 public:
  static constexpr Address<SuperWinstreakEntrance> kAddress{"Activities/SuperWinstreak/UISuperWinStreakEntrance"};

 private:
  LiveEvent& Event() override { return Path(); }
  void OnPlay(LobbyTurn turn) override {
    if (!turn) UIViewSystem::Instance()->Open<SuperWinstreakMain>();  // opened from its lobby button
  }
};

// Shows how close the next box is, since that is lost with the level.
class SuperWinstreakStakeView : public UIView {
 public:
  static constexpr Address<SuperWinstreakStakeView> kAddress{"Activities/SuperWinstreak/UISuperWinStreakStake"};
  void OnViewOpen(ViewParam param) override {
    UIView::OnViewOpen(std::move(param));
    wins_->SetText(ProgressText(Path().WinsInLevel() + 1, Path().NextTarget()));
    // A player who stands at a box has nothing to lose.
    text_->SetKey(Path().WinsInLevel() <= Path().Wins() ? "&key.UI_trail_tip"
                  : Path().Wins() > 0                   ? "&key.UI_trail_stake"
                                                        : "&key.UI_trail_stake_start");
    box_->SetSprite(BoxPicture(GradeOfRankBox(Path().NextBox().BoxType)));
  }

 private:
  Bound<Label> text_{this, "Text"};
  Bound<Label> wins_{this, "Wins/Text"};
  Bound<Image> box_{this, "Box"};
};

bool Invite(LobbyTurn turn) { return OpenWhenDue<SuperWinstreakEntrance>(Path(), std::move(turn)); }
class SuperWinstreakGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    for (auto* event : {EventName::SuperWinstreakPopup, EventName::SuperWinstreakClaimReward}) RefreshOn(event);
  }

 private:
  LiveEvent& Event() override { return Path(); }
  std::string Icon() const override { return "flag"; }
  bool Shown() override { return Path().IsOpen() || Path().HasPrize(); }  // its last boxes may not have been shown yet
  LobbyFace Face() override {
    return WithTime({.claim = !Path().Joined() || Path().HasPrize(), .stock = Path().WinsInLevel()});
  }
  int32_t TakeGained() override { return Path().TakeGained(); }
  void OnTap() override {
    if (Path().PopsUp()) return void(Invite({}));
    BiUtil::SendGameEvent(BiUtil::GameEventWinStreakIcon, Path().Wins());
    UIViewSystem::Instance()->Open<SuperWinstreakMain>();
  }
};

GAME_VIEW(SuperWinstreakMain);
GAME_VIEW(SuperWinstreakEntrance);
GAME_VIEW(SuperWinstreakStakeView);

bool Show(LobbyTurn turn, int32_t wins, const char* why) {
  BiUtil::SendGameEvent(BiUtil::GameEventWinStreakPop, wins, why);
  return OpenInTurn<SuperWinstreakMain>(std::move(turn));
}
bool ShowPrize(LobbyTurn turn) {
  if (Path().HasPrize()) return Show(std::move(turn), Path().PrizeWins(), "pass");
  auto boxes = Path().TakeBoxes();
  if (boxes.empty()) return false;
  ShowGranted<UIGetGradeRewardView>(std::move(boxes), {.reason = BiUtil::ItemChangeReason::WinStreak}, std::move(turn),
                                    1);
  return true;
}
bool ShowFall(LobbyTurn turn) {
  return Path().HasFallen() && Show(std::move(turn), Path().Record()->lastWinCntForGame, "fail");
}
const bool joined =
    RegisterLobbyEntry({"ButtonSuperWinStreak", &kViewKind<SuperWinstreakGateView>}) &&
    JoinLobby({.name = "SuperWinstreak", .prize = &ShowPrize, .news = &ShowFall, .invites = &Invite}) &&
    RegisterLevelPanel({"SuperWinstreak", LevelMoment::AtStake,
                        [] { return Path().Joined() && Path().NextTarget() > 0; }, kViewKind<SuperWinstreakStakeView>});

}  // namespace
