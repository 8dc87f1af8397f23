#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "core/events/team.h"
#include "core/services/team_service.h"
#include "core/services/texts_service.h"
#include "engine/motion/tween.h"
#include "engine/object/completion.h"
#include "engine/scene/template.h"
#include "items/player_info.h"
#include "liveops/boards/partner/windows.h"
#include "liveops/framework/event_popup.h"
#include "liveops/framework/ladder_bar.h"
#include "liveops/framework/stake_button.h"
#include "lobby/guide/guide_sub_system.h"
#include "social/player_look.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/bubbles/bubbles.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"
#include "ui/widgets/long_press.h"
#include "ui/widgets/tally.h"

using namespace engine;

namespace {

// Shows how many tokens won levels bring.
class PartnerBubbleView : public BasicBubbleView {
  float showTimeLength() const override { return 1.5f; }
  void InitUI() override {
    if (!streak_) streak_ = AddChildView<PartnerWinStreakView>(place_);
  }
  Ref<PartnerWinStreakView> streak_;
  Bound<Node> place_{this, "Content/Streak"};
};

// The wheel, and the house that it builds. A spin is settled before the wheel turns. Every spin ends with Rest().
class PartnerMainPopup : public EventPopup {
 public:
  static constexpr Address<PartnerMainPopup> kAddress{"Activities/Partner/UIPartnerMain"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    music_ = AudioSysManager::Instance()->OverrideMusic("YX_partner_bgm");
    if (Pair().HasTables()) Pair().Seen(), Pair().Follow();
    boxes_ = Pair().Boxes();
    ShowHouse();
    LaySectors();
    tip_ = AddChildView<PartnerBubbleView>(tipPlace_);
    bar_ = AddChildView<LadderBar>(ladder_);
    bar_->Show(Pair().Ladder(), Pair().Shown());
    spin_->onLongPress.Add({this, &PartnerMainPopup::OnHold});
    auto& bus = EventDispatcher::Instance();
    bus.AddEventListener(EventName::TEAM_SEND_JOINPARTNER_SUCCESS, this, &PartnerMainPopup::Welcome);
    bus.Listen(this, &PartnerMainPopup::OnSale);
    bus.Listen(this, &PartnerMainPopup::OnLesson);
    Tally::Of(*tokens_, {this, [] { return Pair().Tokens(); }}, PartnerActivityController::kToken);
    ShowBuilders();
    ShowButtons();
    Welcome();
    BeginLessons();
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationPageShow, Pair().Boxes(), Pair().Tokens(), Pair().OwnScore(),
                          Pair().Total() - Pair().OwnScore());
  }
  Task<> OnViewClose() override {
    auto_ = false;
    return EventPopup::OnViewClose();
  }
  Ref<Node> TokenPlace() const { return tokenIcon_.get(); }

 private:
  LiveEvent& Event() override { return Pair(); }

  // --- the two players and their house
  void ShowBuilders() {
    ShowPlayer(my_, int64_t(*GetStorage<StorageCommon>().playerId), Team::Get().PlayerName(), "");
    ShowScores(Pair().Total());
    const bool paired = Pair().HasPartner();
    partner_->SetActive(paired);
    invite_->node()->SetActive(!paired);
    if (!paired) return;
    auto& info = Pair().Partner();
    ShowPlayer(partner_, int64_t(*info.playerId), info.name, CommonUtils::SerializePlayerExtraInfo(info));
  }
  void ShowScores(int32_t total) {
    my_->Find<Label>("Score")->SetText(std::to_string(Pair().OwnScore()));
    partner_->Find<Label>("Score")->SetText(std::to_string(std::max(0, total - Pair().OwnScore())));
  }
  void ShowHouse() {
    for (int32_t i = 1; i <= kParts; ++i) house_->Find("Part" + std::to_string(i))->SetActive(i <= boxes_ + 1);
    house_->SetActive(!Pair().IsCompleted());
    wheelGroup_->SetActive(!Pair().IsCompleted());
    done_->SetActive(Pair().IsCompleted());
    if (Pair().IsCompleted()) ShowBoth(finished_);
  }
  static void ShowBoth(Ref<Node> group) {
    const auto own = CommonUtils::DeserializePlayerExtraInfo(Team::Get().PlayerLook());
    auto& info = Pair().Partner();
    CommonUtils::UpdateAvatarShow(group->Find("My/Head"), own.avatar, own.avatarFrame, own.badge);
    CommonUtils::UpdateAvatarShow(group->Find("Player/Head"), info.avatarId, info.frameId, info.badge);
  }
  // Shows a new partner once, then what both have scored since the last visit.
  void Welcome() {
    if (!busy_.Any()) Greet().Detach();
  }
  Task<> Greet() {
    auto busy = busy_.Take();
    if (Pair().IsValid() && Pair().MeetsPartner()) {
      ShowBoth(success_);
      success_->SetActive(true);
      success_->SetScale(0.7f);
      PlayUISound("YX_partner_upgrade");
      ScaleTo(success_, 1.f, 0.3f).SetEase(Ease::OutBack);
      co_await Seconds(1.5f);
      co_await ScaleTo(success_, 0.f, 0.2f).SetEase(Ease::InQuad);
      success_->SetActive(false);
    }
    ShowBuilders();
    ShowButtons();
    if (Pair().HasPartner()) {
      PartnerStages stages = Pair().Claim();
      Underway plain(stages.plain), boxed(stages.boxed);
      co_await ShowStages(std::move(stages), std::move(plain), std::move(boxed));
    }
    busy.Release();
    Rest();
  }

  // --- the wheel: sectors clockwise from the pointer, in the order of the table
  void LaySectors() {
    Ref<Node> pattern = sectors_->Child(0);
    const auto& wheel = Pair().Wheel();
    for (size_t i = 0; i < wheel.size(); ++i) {
      auto sector = Copy(pattern, sectors_);
      sector->SetAngles({0, 0, -Angle(int32_t(i))});
      sector->Find("Free")->SetActive(wheel[i].Free);
    }
    pattern->SetActive(false);
  }
  void LightSector(int32_t place, bool on) {
    if (size_t(place) + 1 >= sectors_->ChildCount()) return;  // the tables have changed since the window was opened
    auto sector = sectors_->Child(size_t(place) + 1);
    sector->Find("Win")->SetActive(on);
    if (!on) return;
    sector->Find("NumText")->SetScale(1.6f);
    ScaleTo(sector->Find("NumText"), 1.f, 0.4f).SetEase(Ease::OutBack);
  }
  static float Angle(int32_t place) { return float(place * (360 / std::max(1, int32_t(Pair().Wheel().size())))); }
  void ShowButtons() {
    multiple_ = Pair().BestMultiple(wanted_);
    const auto& wheel = Pair().Wheel();
    for (size_t i = 0; i < wheel.size() && i + 1 < sectors_->ChildCount(); ++i)
      sectors_->Child(i + 1)->Find<Label>("NumText")->SetText(std::to_string(wheel[i].Score * multiple_));
    multipleText_->SetText("x" + std::to_string(multiple_));
    ColourStake(*multiplier_, Pair().CanSpin(multiple_) ? Pair().StyleOf(multiple_) : 0);
    spinText_->SetText(Pair().IsFree()
                           ? Texts::Get().Get("&key.UI_partner_free")
                           : Texts::Get().Get("&key.UI_partner_spin") + " " + std::to_string(Pair().Cost(multiple_)));
    ColourStake(*spin_, !Pair().HasPartner() || Pair().CanSpin(multiple_) ? 1 : 0);
    const bool idle = !busy_.Any();
    spin_->node()->SetActive(!auto_);
    stop_->node()->SetActive(auto_);
    spin_->SetInteractable(Pair().HasPartner() && idle);
    multiplier_->SetInteractable(Pair().HasPartner() && idle && !Pair().IsFree());
    pack_->node()->SetActive(Pair().SellsPack());
  }
  void OnMultiple() {
    if (busy_.Any()) return;
    wanted_ = Pair().NextMultiple(multiple_);
    if (Pair().BestMultiple(wanted_) != wanted_) wanted_ = Pair().NextMultiple(0);  // the first one
    ShowButtons();
  }
  void OnHold() {
    if (GuideSubSystem::Instance()->IsShowingGuide() || busy_.Any()) return;
    auto_ = true;
    ShowButtons();  // the button changes under the finger, so that releasing it isn't a click
    Spin();
  }
  void OnStop() {
    auto_ = false;
    ShowButtons();
  }
  void OnSpin() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PartnerSpinBtn);
    Spin();
  }
  void Spin() {
    if (busy_.Any()) return;
    if (auto spin = Pair().Spin(multiple_)) return void(Play(std::move(*spin)).Detach());
    const bool itself = std::exchange(auto_, false);
    ShowButtons();
    if (itself) return;
    if (Pair().SellsPack() && Pair().PacksLeft()) return OpenPartnerPack();
    FlySystem::Instance().ShowTip(
        Texts::Get().Get(Pair().SellsPack() ? "&key.UI_partner_nopack_tips" : "&key.UI_partner_noSpin"));
  }
  Task<> Play(PartnerSpin spin) {
    auto busy = busy_.Take();
    Underway plain(spin.stages.plain), boxed(spin.stages.boxed);
    spin_->SetInteractable(false);
    multiplier_->SetInteractable(false);
    PlayUISound("YX_partner_spin");
    LightSector(std::exchange(lit_, spin.place), false);
    const float from = std::fmod(sectors_->Angles().z, 360.f), way = Angle(spin.place) - from;
    co_await RotateBy(sectors_, {0, 0, way + (way > 0 ? 720.f : 1080.f)}, 1.7f).SetEase(Ease::OutCubic);
    sectors_->SetAngles({0, 0, Angle(spin.place)});
    PlayUISound("YX_partner_lighting");
    LightSector(spin.place, true);
    if (spin.free) co_await ShowFree();
    gain_->SetText("+" + std::to_string(spin.score));
    gain_->node()->SetActive(true);
    gain_->node()->SetScale(0.4f);
    gain_->node()->SetPosition({0, 0, 0});
    co_await ScaleTo(gain_->node(), 1.f, 0.3f).SetEase(Ease::OutBack);
    co_await MoveWorldTo(gain_->node(), ladder_->WorldPosition(), 0.35f).SetEase(Ease::InQuad);
    gain_->node()->SetActive(false);
    ShowScores(spin.stages.to);  // as the bar: the partner may have played, too
    co_await ShowStages(std::move(spin.stages), std::move(plain), std::move(boxed));
    busy.Release();
    Rest();
  }
  Task<> ShowFree() {
    PlayUISound("YX_partner_free");
    free_->SetActive(true);
    free_->SetScale(0.4f);
    co_await ScaleTo(free_, 1.f, 0.4f).SetEase(Ease::OutBack);
    co_await Seconds(0.5f);
    free_->SetActive(false);
  }
  // Moves the bar, then shows the plain rewards, the boxes and the house, one after the other.
  Task<> ShowStages(PartnerStages stages, Underway plain, Underway boxed) {
    if (stages.to > stages.from && !Pair().IsFree()) PlayUISound("YX_partner_pen");
    co_await bar_->Run(Pair().Ladder(), stages.from, stages.to);
    if (stages.to > stages.from) PlayUISound("YX_partner_bling");
    co_await Shown(std::move(stages.plain), 0, std::move(plain));
    co_await Shown(std::move(stages.boxed), stages.box, std::move(boxed));
    if (boxes_ == Pair().Boxes()) co_return ShowHouse();
    boxes_ = Pair().Boxes();
    PlayUISound("YX_partner_upgrade");
    ShowHouse();
    Ref<Node> house = Pair().IsCompleted() ? finished_.get() : house_.get();
    house->SetScale(0.9f);
    co_await ScaleTo(house, 1.f, 0.4f).SetEase(Ease::OutBack);
  }
  Task<> Shown(std::vector<ItemData> items, int32_t box, Underway held) {
    if (items.empty()) co_return;
    Completion<bool> seen;
    const BiUtil::ItemChangeReasonArgs reason{.reason = BiUtil::ItemChangeReason::TwoCooperationReward};
    if (box)
      ShowGranted<UIGetGradeRewardView>(std::move(items), reason, {}, box, {this, [seen] { seen.Set(true); }});
    else
      ShowGranted(std::move(items), reason, {}, 0, {this, [seen] { seen.Set(true); }});
    held = {};  // from now on, the window holds them back from the counters
    co_await seen;
  }
  void Rest() {
    ShowButtons();
    if (!Pair().HasPartner()) return;
    if (auto_) return Spin();
    auto lessons = GuideSubSystem::Instance();
    if (Pair().Tokens() > 0 && !lessons->IsFinished("GUIDE_2403"))
      lessons->Trigger(GuideTrigger::PartnerMainSucAniEnd);
    else if (Pair().OwnScore() > 0)
      lessons->Trigger(GuideTrigger::PartnerAddScoreComplete);
  }

  // --- the other buttons
  void OnInvite() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PartnerAddBtn);
    OpenPartnerInvites();
  }
  void OnLadder() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PartnerRewardInfoBtn);
    if (!busy_.Any()) OpenPartnerLadder({this, &PartnerMainPopup::OnLadderSeen});
  }
  void OnLadderSeen() {
    // Shows the bubble about winning streaks along with its lesson, but only while levels bring tokens.
    if (Pair().HasPartner() && Pair().IsOpen() &&
        GuideSubSystem::Instance()->Trigger(GuideTrigger::PartnerRewardInfoClose))
      tip_->CheckShow(false);
  }
  void OnLesson(const GuideFinishEvent& lesson) {
    if (lesson.Config && lesson.Config->GuideId == "GUIDE_2405") tip_->Hide();
  }
  void OnTokens() {  // levels bring tokens only to players with a partner, and only while the event runs
    if (Pair().IsValid()) return tip_->CheckShow();
    FlySystem::Instance().ShowTip(Pair().IsOpen() ? "&key.UI_partner_help2" : "&key.UI_Christmas_notice_end");
  }
  void OnSale(const IAPSuccessEvent&) { ShowButtons(); }
  void OnPack() { OpenPartnerPack(); }
  void OnHelp() {
    HelpPopup::Show("Activities/Partner/UIPartnerHelp",
                    {this, [] { GuideSubSystem::Instance()->Trigger(GuideTrigger::PartnerHelpClose); }});
  }
  void OnLeave() {
    if (Pair().HasTables()) Pair().Seen();
    if (!Pair().IsOpen() && !Pair().IsCompleted() && Pair().Tokens() >= Pair().Base().SpinCost && Pair().HasTables())
      return OpenPartnerExit();
    CloseWheel();
  }
  void BeginLessons() {
    auto lessons = GuideSubSystem::Instance();
    lessons->RegisterTarget(GuideTargetType::PartnerAddBtn, invite_->node());
    lessons->RegisterTarget(GuideTargetType::PartnerSpinBtn, spin_->node());
    lessons->RegisterTarget(GuideTargetType::PartnerRewardInfoBtn, ladder_);
    lessons->RegisterTarget(GuideTargetType::PartnerBubble, tipPlace_);
    lessons->RegisterTarget(GuideTargetType::PartnerMultiBtn, multiplier_->node());
    if (!lessons->IsFinished("GUIDE_2401") && !Pair().HasPartner()) OnHelp();
  }

  static constexpr int32_t kParts = 6;
  Guard music_;
  Holds busy_;
  bool auto_ = false;
  int32_t wanted_ = 1, multiple_ = 1, boxes_ = 0;
  int32_t lit_ = 0;  // the sector of the last spin
  Ref<LadderBar> bar_;
  Ref<PartnerBubbleView> tip_;
  Bound<Node> my_{this, "Root/My"};
  Bound<Node> partner_{this, "Root/Player"};
  Bound<Button> invite_{this, "Root/Invite", &PartnerMainPopup::OnInvite};
  Bound<Node> ladder_{this, "Root/Ladder"};
  Bound<Button> ladderButton_{this, "Root/Ladder", &PartnerMainPopup::OnLadder};
  Bound<Node> house_{this, "Root/Scene"};
  Bound<Node> done_{this, "Root/DoneGroup"};  // replaces the wheel when the house is complete
  Bound<Node> finished_{this, "Root/DoneGroup/Scene"};
  Bound<Button> goOn_{this, "Root/DoneGroup/DoneButton", &PartnerMainPopup::OnLeave};
  Bound<Node> wheelGroup_{this, "Root/EndGroup"};
  Bound<Node> sectors_{this, "Root/EndGroup/Wheel/ItemGroup"};
  Bound<Label> gain_{this, "Root/EndGroup/Wheel/Gain"};
  Bound<Node> free_{this, "Root/EndGroup/Wheel/FreeWon"};
  Bound<Label> tokens_{this, "Root/EndGroup/Collection/Text"};
  Bound<Node> tokenIcon_{this, "Root/EndGroup/Collection/Icon"};
  Bound<Button> tokenButton_{this, "Root/EndGroup/Collection", &PartnerMainPopup::OnTokens};
  Bound<Button> pack_{this, "Root/EndGroup/GiftButton", &PartnerMainPopup::OnPack};
  Bound<Label> multipleText_{this, "Root/EndGroup/BtnMultiple/Text"};
  Bound<Button> multiplier_{this, "Root/EndGroup/BtnMultiple", &PartnerMainPopup::OnMultiple};
  Bound<TMButton> spin_{this, "Root/EndGroup/BtnSpin", &PartnerMainPopup::OnSpin};
  Bound<Label> spinText_{this, "Root/EndGroup/BtnSpin/Text"};
  Bound<Button> stop_{this, "Root/EndGroup/BtnStop", &PartnerMainPopup::OnStop};
  Bound<Node> tipPlace_{this, "Root/Bubble"};
  Bound<Node> success_{this, "Root/Success"};
  Bound<Button> help_{this, "Root/HelpButton", &PartnerMainPopup::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &PartnerMainPopup::OnLeave};
};
GAME_VIEW(PartnerMainPopup);

const bool target = RegisterFlyTarget({[]() -> Ref<Node> {
                                         auto open = UIViewSystem::Instance()->Get<PartnerMainPopup>();
                                         return open ? open->TokenPlace() : nullptr;
                                       },
                                       ItemType::PartnerTocken});

}  // namespace

bool OpenWheel(LobbyTurn turn) { return OpenInTurn<PartnerMainPopup>(std::move(turn)); }
void CloseWheel() { UIViewSystem::Instance()->Close<PartnerMainPopup>(); }
