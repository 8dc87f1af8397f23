#include <algorithm>

#include "config/filled_text.h"
#include "core/composition.h"
#include "core/debug_values.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/graphic.h"
#include "items/underway.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/common/level_state.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "minigames/scene/scene_screen.h"
#include "minigames/story/plot_model.h"
#include "progress/home_param.h"
#include "progress/pending_reward.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/shake_manager.h"
#include "ui/view_helpers.h"

using namespace engine;

namespace {

using Plot::LevelType;
using Part = PlotModel::Part;

class UIPlotFail : public UIPopup {
 public:
  static constexpr Address<UIPlotFail> kAddress{"UIPlot/UIFail"};

 private:
  Callback<void()> EmptyCloseAction() override { return {this, &UIPlotFail::DoViewClose}; }
  Bound<Button> retry_{this, "RetryButton", &UIPlotFail::DoViewClose};
};
GAME_VIEW(UIPlotFail);

// A chapter of a story, with one trouble after the other. The player solves some by choosing the right thing out of
// three and some by playing a scene; others solve themselves.
class UIChapter : public SceneScreen {
 public:
  static constexpr Address<UIChapter> kAddress{"UIPlot/UIMiniGameLevelMain"};
  static ViewParam Sample() { return std::make_shared<LevelScreenParam>(kPlot, *ModelOf(kPlot).Levels().at(0)); }
  void PassScene() {
    if (!InScene()) return;
    OnSceneDone();
    Visit(int32_t(IndexOf(playing_)));
  }

 private:
  static Config::PlotConfigManager& Tables() { return *Config::PlotConfigManager::Instance(); }
  static PlotModel& Story() { return static_cast<PlotModel&>(ModelOf(kPlot)); }
  int32_t Id() const { return LevelScreen::Level().Id; }

  void Begin() override {
    for (auto& row : Tables().ChapterList())
      if (row.Id == Id()) chapter_ = &row;
    place_ = chapter_ ? Instantiate(Format("Plot/Chapters/Chapter{0}/Level", chapter_->ResourceId), &Board()) : nullptr;
    if (!place_) throw std::runtime_error("no such chapter");
    back_->texture = *place_->GetBelow<RawImage>()->texture;  // a wide window shows more of the same place beside it
    parts_ = Story().PartsOf(Id());
    steps_ = {step_.get()};
    choices_ = {choice_.get(), [this, next = size_t(0)](Ref<Node> cell) mutable {
                  cell->Get<Button>()->Clicked.Add({this, [this, index = next++] { chosen_ = int32_t(index); }});
                  return cell;
                }};
    auto reward = std::make_shared<RewardSlotParam>();
    reward->items = {{chapter_->ChapterRewardId, chapter_->ChapterRewardCnt}};
    reward->state = Story().GetPassTimes(Id()) > 0 ? RewardState::Claimed : RewardState::Coming;
    AddChildView<RewardSlot>(reward_, reward);
    gameCoins_->SetActive(CommonUtils::IsMixGamePlayer());
    for (size_t i = 0; i < parts_.size(); ++i)
      if (auto bubble = Trouble(i)->Find("Bubble"))
        bubble->Get<Button>()->Clicked.Add({this, [this, i] { OnBubble(i); }});
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::PlotBackBtn, SceneObject()->FindDeep("CloseButton"));
    Visit();
  }
  bool MayRetry() const override { return false; }
  void OnBack() override {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PlotBackBtn);
    if (!InScene()) return GoHomeThen(&ShowChapters);
    if (SkipEnding()) return;
    AskToLeave({this, [this] {
                  if (!InScene() || SkipEnding()) return;  // it has ended since the question was asked
                  BiUtil::SendGameEvent(BiUtil::GameEventNewDressUpExitLevel, playing_->Id, "quit", "asmr",
                                        SceneGroup());
                  Visit();
                }});
  }

  // Leads back to the chapters, where the player sees the next one open.
  WaysOn WaysFromWin() override {
    return {.back = {LittleGameManager::Instance().get(), [] {
                       auto home = LittleGameManager::Instance()->WayHome(kPlot);
                       home->OnEnterFinish = [] {
                         auto& flights = FlySystem::Instance();
                         flights.FlyItems(PendingReward::Pay(), flights.Root());
                         ShowChapters();
                       };
                       GoHome(home);
                     }}};
  }
  static void ShowChapters() {
    auto param = std::make_shared<LittleGameMainViewParam>();
    param->LittleGameType = ELittleGameType::Plot;
    param->fromPlot = true;
    OpenHub(param);
  }

  // --- a visit
  void Visit(int32_t passed = -1) {  // passed: index of a part whose reward is still to be shown
    visit_.Stop();
    visit_ = Play(passed).Detach();
  }
  Task<> Play(int32_t passed) {
    co_await NextFrame();  // figures start their first clip when the screen wakes; set their poses after that
    Rest();
    if (passed >= 0) co_await Finish(size_t(passed));
    if (!Story().IsTold(Id())) {
      co_await TellStory();
      Story().SetTold(Id());
    }
    while (auto* part = Story().CurrentPart(Id())) {
      const size_t index = IndexOf(part);
      co_await Invite(index);
      switch (LevelType(part->LevelType)) {
        case LevelType::STORY:
          co_await Choose(index);
          break;
        case LevelType::ASRM:
          if (!co_await PlayTouch(index)) continue;
          break;
        case LevelType::Direct:
          break;
      }
      co_await Finish(index);
    }
    if (Story().GetPassTimes(Id()) > 0) co_return GoHomeThen(&ShowChapters);  // won before an update added parts
    const float ending = ShowEnding();
    Win(ending + 0.2f, ending + 1.6f);
  }
  size_t IndexOf(const Part* part) const { return size_t(std::ranges::find(parts_, part) - parts_.begin()); }
  Task<> Finish(size_t index) {
    auto& part = *parts_[index];
    if (!Story().IsWon(part)) Claim(part);  // a scene claims its reward on its last step
    BiUtil::SendGameEvent(BiUtil::GameEventNewDressUpExitLevel, part.Id, "win",
                          LevelType(part.LevelType) == LevelType::ASRM ? "asmr" : "1of3");
    co_await Solve(index);
    ShowSteps();
    co_await ShowReward(won_);
  }
  // Starts the ending of chapters that have one. Returns how long it takes, in seconds.
  float ShowEnding() {
    auto ending = place_->Find<Animator>("Ending");
    if (!ending) return 0;
    AudioSysManager::Instance()->PlaySound("YX_point_connection");
    plan_->SetActive(false);
    ending->node()->SetActive(true);
    return ending->ClipLength("ending");
  }
  void Rest() {
    choices_.Clear();
    for (size_t i = 0; i < parts_.size(); ++i) {
      Trouble(i)->Find("Bubble")->SetActive(false);
      Trouble(i)->SetActive(false);  // later troubles haven't happened yet
    }
    ShowPlace();
    ShowSteps();
  }
  // Shows the place in its current state, instead of a scene.
  void ShowPlace() {
    LeaveScene();
    tune_ = {};
    if (!chapter_->BgmName.empty()) tune_ = AudioSysManager::Instance()->OverrideMusic(chapter_->BgmName);
    place_->SetActive(true);
    plan_->SetActive(true);
    for (size_t i = 0; i < parts_.size(); ++i) {
      if (!Story().IsWon(*parts_[i])) continue;
      Trouble(i)->SetActive(true);
      Pose(i, "solved");
    }
  }
  void ShowSteps() {
    steps_.UpdateWith(parts_, [](const Part* part, Node& cell, int32_t index) {
      cell.Find<Label>("Text")->SetText(std::to_string(index + 1));
      cell.Find("Check")->SetActive(Story().IsWon(*part));
    });
  }
  static std::string PictureOf(const std::string& name) {
    return name.find('/') == name.npos ? "PlotAtlas/" + name : name;
  }
  Ref<Node> Trouble(size_t index) const { return place_->Find(std::to_string(index + 1)); }
  void Pose(size_t index, const char* clip) { Trouble(index)->Get<Animator>()->Play(clip); }

  Task<> TellStory() {
    auto talks = place_->Find("Talks");
    if (!talks) co_return;
    auto& guides = *GuideSubSystem::Instance();
    for (size_t i = 0; i < talks->ChildCount(); ++i) {
      auto talk = talks->Child(i);
      talk->SetActive(true);
      guides.RegisterTarget(GuideTargetType::PlotHelpBtn, talk);
      guides.Trigger(GuideTrigger::PlotHelpBtnShow);
      Area().pressed = {this, [this](Vec2) { tapped_ = true; }};
      for (tapped_ = false; !tapped_;) co_await NextFrame();
      guides.FinishCurrent(GuideTargetType::PlotHelpBtn);
      talk->SetActive(false);
    }
  }

  // --- the bubble of the current trouble
  Task<> Invite(size_t index) {
    auto trouble = Trouble(index);
    trouble->SetActive(true);
    Pose(index, "trouble");
    ShowBubble(index);
    Story().MarkSeen(*parts_[index]);
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::PlotLevelBubble, trouble->Find("Bubble"),
                                               std::to_string(index + 1));
    GuideSubSystem::Instance()->Trigger(GuideTrigger::PlotLevelBubbleShow, std::to_string(index + 1));
    for (entered_ = false; !entered_;) co_await NextFrame();
    trouble->Find("Bubble")->SetActive(false);
  }
  void ShowBubble(size_t index) {
    auto bubble = Trouble(index)->Find("Bubble");
    auto& part = *parts_[index];
    const int32_t price = Story().PriceOf(part);
    const bool reached = Story().IsReached(part);
    if (!part.Icon.empty()) Trouble(index)->Find<Image>("Mood/Icon")->SetSprite(PictureOf(part.Icon));
    bubble->SetActive(true);
    bubble->SetScale(0.3f);
    ScaleTo(bubble, 1, 0.3f).SetEase(Ease::OutBack);
    bubble->Find("Play")->SetActive(reached && price == 0);
    bubble->Find("Lock")->SetActive(!reached && price == 0);
    bubble->Find("Gift")->SetActive(reached || price > 0);
    bubble->Find("Price")->SetActive(price > 0 || !reached);
    bubble->Find("Price/Icon")->SetActive(price > 0);
    bubble->Find<Label>("Price/Text")
        ->SetText(price > 0 ? std::to_string(price) : FilledText("UI_SAVELADY_5", part.UnlockLevelID));
  }
  void OnBubble(size_t index) {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::PlotLevelBubble);
    if (Story().Enter(*parts_[index])) {
      entered_ = true;
      return;
    }
    const int32_t price = Story().PriceOf(*parts_[index]);
    // Levels of both games bring these coins. So a player who comes from the screws is only led home, and chooses the
    // next level there.
    if (price > 0)
      OfferToPlayOn(Texts::Get().Get("&key.UI_asmr2_nocoins"), CommonUtils::PresentGame() == MixGamePlayType::TMatch);
    else
      OfferToPlayOn(FilledText("UI_ASMR_level_locked", parts_[index]->UnlockLevelID));
  }

  // --- one out of three
  Task<> Choose(size_t index) {
    RowRef<Plot::Selection> row;
    for (auto& selection : Tables().SelectionList())
      if (selection.Id == parts_[index]->SubLevelId) row = &selection;
    if (!row) co_return;
    for (;;) {
      choices_.UpdateWith(row->SelectIcons, [&](const std::string& icon, Node& cell, int32_t i) {
        cell.Find<Image>("Icon")->SetSprite(PictureOf(icon));
        cell.SetScale(0.4f);
        ScaleTo(&cell, 1, 0.25f).SetEase(Ease::OutBack).SetDelay(0.08f * float(i));
        if (i < int32_t(row->SelectResult.size()) && row->SelectResult[size_t(i)] > 0)
          GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::Plot1of3Btn, &cell);
      });
      GuideSubSystem::Instance()->Trigger(GuideTrigger::Plot1of3Show);
      for (chosen_ = -1; chosen_ < 0;) co_await NextFrame();
      GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::Plot1of3Btn);
      choices_.Clear();
      const auto chosen = size_t(chosen_);
      Trouble(index)->Find<Image>("Thing")->SetSprite(PictureOf(row->SelectIcons.at(chosen)));
      if (chosen < row->SelectResult.size() && row->SelectResult[chosen] > 0) co_return;
      const auto own = Format("wrong_{0}", chosen + 1);  // a choice may have a clip of its own
      co_await Move(index, Trouble(index)->Get<Animator>()->Has(own) ? own : "wrong");
      BiUtil::SendGameEvent(BiUtil::GameEventNewDressUpLevelFailed, parts_[index]->Id);
      for (auto fail = UIViewSystem::Instance()->Open<UIPlotFail>(); fail;) co_await NextFrame();
      Pose(index, "trouble");
    }
  }
  Task<> Move(size_t index, std::string clip) {
    auto motion = Trouble(index)->Get<Animator>();
    AudioSysManager::Instance()->PlaySound(clip.starts_with("wrong") ? "YX_oneline_fail" : "YX_point_connection");
    Shake();
    motion->Play(clip);
    co_await Seconds(motion->ClipLength(clip));
  }
  Task<> Solve(size_t index) {
    co_await Move(index, "right");
    Pose(index, "solved");
  }
  void Claim(const Part& part) {
    won_ = Story().Claim(part);
    gift_ = Underway({won_});
  }
  Task<> ShowReward(ItemData won) {
    seen_ = false;
    ShowGranted({won}, {.reason = BiUtil::ItemChangeReason::NewDressUp}, {}, 0, {this, [this] { seen_ = true; }});
    gift_ = {};  // from now on, the window keeps it from the counters
    while (!seen_) co_await NextFrame();
  }

  // --- scenes to touch
  Task<bool> PlayTouch(size_t index) {
    playing_ = parts_[index];
    RowRef<Plot::AsmrLevelConfig> row;
    for (auto& scene : Tables().AsmrLevelConfigList())
      if (scene.Id == playing_->SubLevelId) row = &scene;
    auto root = row ? Instantiate(Format("Plot/ASMR/{0}/Level", row->Id), &Board()) : nullptr;
    if (!root) co_return false;
    place_->SetActive(false);
    plan_->SetActive(false);
    tune_ = {};
    SetSounds(row->ResId > 0 ? Format("Plot/ASMR/{0}/Audio/", row->ResId) : "");
    if (!row->BgMusic.empty()) tune_ = AudioSysManager::Instance()->OverrideMusic(AddressOf(row->BgMusic));
    auto script = MakeScript(*row, row->GroupIds, Tables().AsmrGroupConfigList(), Tables().AsmrStepConfigList());
    script.films = "Plot/ASMR/Videos/";
    ShowParts(PartsOf(script, "PlotAtlas"));
    co_await PlayScene(root, script);
    ShowPlace();
    co_return true;
  }
  void OnSceneDone() override { Claim(*playing_); }
  void Tremble() override { ShakeManager::Instance().Shake(5); }
  const char* RevealSound() const override { return "ASMR_change"; }

  RowRef<Plot::Chapter> chapter_;
  std::vector<const Part*> parts_;
  const Part* playing_ = nullptr;  // the one whose scene is played
  Ref<Node> place_;
  CellContainerWrapper<> steps_, choices_;
  RunningTask visit_;
  Guard tune_;
  ItemData won_;   // the current reward, as it was granted
  Underway gift_;  // keeps it from the counters until it is shown
  int32_t chosen_ = -1;
  bool entered_ = false, tapped_ = false, seen_ = false;

  Bound<RawImage> back_{this, "Back"};
  Bound<Node> plan_{this, "Plan"};
  Bound<Node> step_{this, "StepItem"};
  Bound<Node> choice_{this, "ChoiceItem"};
  Bound<Node> gameCoins_{this, "GameCoins"};
  Bound<Node> reward_{this, "Reward"};  // of the whole chapter
};
GAME_VIEW(UIChapter);

using StatePlot = LevelState<UIChapter, kPlot>;
GAME_STATE(StatePlot);

#ifdef GAME_DEVTOOLS
void PassScene() {
  if (auto chapter = UIViewSystem::Instance()->Get<UIChapter>()) chapter->PassScene();
}
[[maybe_unused]] const bool debug =
    AddDebugOptions("[小游戏]asmr3.0", {Press("PassAsmr", "通过当前asmr关卡", 0, &PassScene)});
#endif

}  // namespace
