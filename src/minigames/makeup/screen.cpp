#include <algorithm>

#include "config/feature_config_managers.h"
#include "config/filled_text.h"
#include "core/composition.h"
#include "core/debug_values.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/camera.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/common/ends.h"
#include "minigames/common/level_state.h"
#include "minigames/common/stage.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "minigames/makeup/makeup.h"
#include "minigames/scene/scene_screen.h"
#include "progress/pending_reward.h"
#include "storage/mini_games.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/view_system.h"

using namespace engine;

namespace MakeUp {
namespace {

constexpr float kMove = 0.5f;  // seconds that the camera moves
constexpr float kTalk = 2.2f;  // seconds that a speech bubble stays
constexpr double kDoubleTap = 0.5;
constexpr float kRub = 54;                    // ScreenUnits that a finger must move to rub
constexpr float kBefore = 0.8f, kChange = 1;  // seconds: of the old look, and of the change to the new one

// A level in which the player makes a doll beautiful: its story, the choice of a group, and the steps of that group.
class LevelUI : public SceneScreen {
 public:
  static constexpr Address<LevelUI> kAddress{"UIMakeup/UIMakeupLevel"};
  static ViewParam Sample() {
    return std::make_shared<LevelScreenParam>(kGame, Config::MakeUpConfigManager::Instance()->LevelList().at(0));
  }
  // For developers: wins the group that is played.
  void PassGroup() {
    if (!playing_) return;
    Dolls().WinGroup(Level().Id, Dolls().GroupId);
    Visit(false);
  }

 private:
  static Config::MakeUpConfigManager& Tables() { return *Config::MakeUpConfigManager::Instance(); }
  static MakeUp::Model& Dolls() { return static_cast<MakeUp::Model&>(ModelOf(kGame)); }

  void Begin() override {
    game_ = Tables().GetGameCfg(Level().Id);
    stage_ = game_ ? Instantiate("MakeUp/Levels/" + game_->Resource, &Board()) : nullptr;
    if (!stage_) throw std::runtime_error("no such stage");
    role_ = stage_->Find<Animator>("Role");
    for (int32_t id : game_->GroupIds)
      if (auto row = Tables().GetGroup(id)) {
        groups_.push_back(row);
        if (auto button = Bubble(row))
          button->Get<Button>()->Clicked.Add({this, [this, row] { OnGroup(row).Detach(); }});
      }
    for (auto& tool : stage_->Find("TargetRoot")->Children())
      tool->Get<Button>()->Clicked.Add({this, [this, tool = Ref<Node>(tool)] { touched_ = tool; }});
    auto& guides = *GuideSubSystem::Instance();
    guides.RegisterTarget(GuideTargetType::MakeUpHelpBtn, help_->node());
    if (auto first = FirstGroup()) guides.RegisterTarget(GuideTargetType::MakeUpFirstGroup, Bubble(first));
    guides.RegisterTarget(GuideTargetType::MakeUpBackBtn, SceneObject()->FindDeep("CloseButton"));
    // A player who has watched a video to wash the doll again wants to begin immediately.
    const bool atOnce = !game_->IsMakeUp && LittleGameManager::Instance()->GetEnterType() == LevelEntry::Video;
    Visit(!atOnce && HasStory(), atOnce ? FirstGroup() : nullptr);
  }
  bool MayRetry() const override { return false; }
  void OnBack() override {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MakeUpBackBtn);
    if (SkipRest()) return;
    if (!playing_) return GoHomeThen(nullptr);
    AskToLeave({this,
                [this] {
                  if (!playing_ || SkipRest()) return;  // it has ended since the question was asked
                  Dolls().SendResultBi("quit");
                  Visit(false);
                }},
               "&key.UI_POPUP_EXIT_Title", "&key.UI_makeover_quit_desc");
  }
  // Once everything is done and booked, skips what only shows it. Returns false if it is too early for that.
  bool SkipRest() { return SkipEnding() || (hurried_ = booked_); }

  // --- a visit: one thing after the other, until the player leaves
  void Visit(bool story, GroupRow first = nullptr) {
    visit_.Stop();
    visit_ = Play(story, first).Detach();
  }
  engine::Task<> Play(bool story, GroupRow next) {
    Rest();
    if (story) co_await TellStory();
    for (;;) {
      if (!next) next = co_await Choose();
      next = co_await ShowWin(next, co_await Do(next));
    }
  }
  // A player who is in the middle of a level knows the story.
  bool HasStory() const {
    if (game_->StartStoryResource.empty()) return false;
    return IsNew(*game_) || Dolls().GetPassTimes(Level().Id) > 0;
  }
  static bool IsNew(const Config::MakeUp::Game& game) {  // none of its main groups is done
    return std::ranges::none_of(game.MainGroupIds, [](int32_t id) { return Dolls().GroupIsComplete(id); });
  }
  GroupRow FirstGroup() const {  // null: the game has no main groups
    return game_->MainGroupIds.empty() ? nullptr : Tables().GetGroup(game_->MainGroupIds[0]);
  }
  void Rest() {
    playing_ = booked_ = hurried_ = false;
    touched_ = nullptr;
    Area().pressed = nullptr;
    LeaveScene();
    StopStepSound();
    stage_->SetActive(true);
    skip_->node()->SetActive(false);
    help_->node()->SetActive(false);
    LookAt(stage_, 0, 0, kWholeStage, 0);
    for (auto* name : {"TargetRoot", "FxRoot", "GroupRoot", "TalkRoot"})
      if (auto root = stage_->Find(name))  // a stage may lack effects
        for (auto& child : root->Children()) child->SetActive(false);
    ShowScene({});
    ShowLook(nullptr);
    Pose(IsBeautiful() ? game_->CompleteAni : game_->DefaultAni);
  }
  bool IsBeautiful() const {
    return std::ranges::all_of(groups_, [](GroupRow row) { return Dolls().GroupIsComplete(row->Id); });
  }
  void Pose(const std::string& clip) {
    if (role_) role_->Play(clip);
  }
  float LengthOf(const std::string& clip) const { return role_ ? role_->ClipLength(clip, 0) : 0; }

  // --- the doll: layers for what is still to be done cover its final look
  static std::vector<RowRef<MakeUp::Step>> StepsOf(GroupRow group) {
    std::vector<RowRef<MakeUp::Step>> steps;
    for (int32_t id : group->StepIds)
      if (auto step = Tables().GetStep(id)) steps.push_back(step);
    return steps;
  }
  Ref<Image> Layer(const std::string& name) const { return stage_->Find<Image>("Role/Look/" + name); }
  Ref<Node> Effect(const std::string& name) const { return name.empty() ? nullptr : stage_->Find("FxRoot/" + name); }
  void ShowLook(GroupRow again) {  // again: a group that is to be repeated
    Dress([&](GroupRow group) { return group == again || !Dolls().GroupIsComplete(group->Id); });
    // Games in the same room share its dirt.
    ShowDirt(*stage_, IsNew(*Tables().GetAllGameCfgByRes(game_->Resource).at(0)));
  }
  template <class Undone>
  void Dress(Undone undone) {
    for (auto& layer : stage_->Find("Role/Look")->Children())
      if (layer->Name().starts_with("before"))  // also layers that only other dolls use
        layer->SetActive(false);
      else if (layer->Name().starts_with("base"))
        layer->SetActive(layer->Name() == game_->BaseSkin);
    for (auto& group : groups_)
      for (auto& step : StepsOf(group)) {
        if (auto lasting = Effect(step->FxName)) lasting->SetActive(undone(group));
        for (auto& name : step->DeleteSkin)
          if (auto layer = Layer(name)) {
            KillTweens(layer);
            layer->SetAlpha(1);
            layer->node()->SetActive(undone(group));
          }
      }
  }
  // Shows the dirt in the room, if it has any. It stays until the first group is done.
  static void ShowDirt(Node& scene, bool on) {
    auto dirt = scene.Find<CanvasGroup>("Dirt");
    if (!dirt) return;
    KillTweens(dirt);
    dirt->SetAlpha(1);
    dirt->node()->SetActive(on);
  }
  // Shows how the doll looked at first, and how beautiful she is now.
  engine::Task<> ShowChange() {
    Rest();
    booked_ = true;  // keeps the close button from leaving before the player has seen it
    Dress([](GroupRow) { return true; });
    ShowDirt(*stage_, true);
    Pose(game_->DefaultAni);
    co_await Seconds(kBefore);
    AudioSysManager::Instance()->PlaySound("YX_storyLevel_common3");
    ShowFireworks(true);
    for (auto& group : groups_)
      for (auto& step : StepsOf(group)) {
        if (auto lasting = Effect(step->FxName)) lasting->SetActive(false);
        for (auto& name : step->DeleteSkin)
          if (auto layer = Layer(name)) Change(layer, &Graphic::Alpha, &Graphic::SetAlpha, 0, kChange);
      }
    if (auto dirt = stage_->Find<CanvasGroup>("Dirt"))
      Change(dirt, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, kChange);
    Pose(game_->CompleteAni);
    co_await Seconds(kChange + 1);
    ShowFireworks(false);
  }

  // --- stories
  engine::Task<> TellStory() {
    Pose(game_->DefaultAni);
    ShowScene(game_->StartStoryResource);
    if (auto helper = stage_->Find("Helper")) helper->SetActive(true);
    co_await Seconds(0.1);  // decoding the voice takes some ms, which the opening of the screen needs itself
    co_await Talk(game_->TalkIds, game_->StartStoryAudio);
    help_->node()->SetActive(true);
    ScaleTo(help_->node(), 1.05f, 0.5f).SetLoops(-1, true);
    GuideSubSystem::Instance()->Trigger(GuideTrigger::MakeUpStoryHelp);
    helped_ = false;
    std::vector<int32_t> talks = game_->TalkIds;  // these bubbles stay until the player helps
    for (float waited = 0; !helped_; waited += Time().delta) {
      std::erase_if(talks, [&](int32_t id) {
        auto row = Tables().GetTalk(id);
        const bool due = row && row->IdleTime >= 0 && waited >= row->IdleTime;
        if (due) Say(*row);
        return due;
      });
      co_await NextFrame();
    }
    help_->node()->SetActive(false);
  }
  // Covers the stage with the scene of a story, if its template has one of this name. An empty name hides it again.
  void ShowScene(const std::string& story) {
    if (told_) told_->SetActive(false);
    told_ = story.empty() ? nullptr : stage_->Find("Stories/" + story);
    if (told_) told_->SetActive(true);
  }
  Ref<Node> Say(const MakeUp::Talk& row) {  // null: there is no place for this bubble
    auto place = (told_ ? told_ : stage_)->Find("TalkRoot/" + row.NodeName);
    if (!place) return nullptr;
    place->SetActive(true);
    place->FindDeep("Text")->Get<Label>()->SetKey("&key." + row.Desc);
    return place;
  }
  // Shows the speech bubbles one after the other, none before its time, and the clip of the story's own scene to its
  // end. The skip button ends this, and so does a double tap anywhere.
  engine::Task<> Talk(std::vector<int32_t> talks, std::string sound) {
    auto audio = AudioSysManager::Instance();
    const Guard heard([audio, id = sound.empty() ? -1 : audio->PlaySound(sound)] { audio->StopSoundById(id); });
    const double began = Time().now;
    skipped_ = false;
    skip_->node()->SetActive(true);
    Area().pressed = {this, [this, last = -kDoubleTap](Vec2) mutable {
                        if (Time().realNow - std::exchange(last, Time().realNow) < kDoubleTap) skipped_ = true;
                      }};
    for (int32_t id : talks) {
      auto row = Tables().GetTalk(id);
      if (!row || skipped_ || row->Time < 0) continue;
      co_await Wait(row->Time - float(Time().now - began));
      auto place = Say(*row);
      if (!place) continue;
      co_await Wait(kTalk);
      place->SetActive(false);
    }
    if (auto motion = told_ ? told_->GetBelow<Animator>() : nullptr; motion && motion->CurrentClip())
      co_await Wait(motion->CurrentClip()->length - float(Time().now - began));
    Area().pressed = nullptr;
    skip_->node()->SetActive(false);
  }
  engine::Task<> Wait(float seconds) {
    for (; seconds > 0 && !skipped_; seconds -= Time().delta) co_await NextFrame();
  }
  void OnSkip() {
    skipped_ = true;
    Dolls().TellSkip();
  }
  void OnHelp() {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MakeUpHelpBtn);
    helped_ = true;
  }

  // --- the choice of the next group
  Ref<Node> Bubble(GroupRow row) const { return stage_->Find("GroupRoot/" + row->NodeName); }
  engine::Task<GroupRow> Choose() {
    Rest();
    Collect();
    for (auto& row : groups_) ShowBubble(row);
    GuideSubSystem::Instance()->Trigger(played_ ? GuideTrigger::MakeUpBackGroup : GuideTrigger::MakeUpGroup);
    chosen_ = nullptr;
    while (!chosen_) co_await NextFrame();
    for (auto& row : groups_) Bubble(row)->SetActive(false);
    co_return chosen_;
  }
  void Collect() { FlySystem::Instance().FlyItems(PendingReward::Pay(), role_->node()); }
  void ShowBubble(GroupRow row) {
    auto bubble = Bubble(row);
    const bool open = Dolls().GroupIsOpen(row), done = Dolls().GroupIsComplete(row->Id);
    const int32_t unlock = Dolls().GetGroupUnlockLevel(row);
    bubble->Find<Image>("Icon")->SetSprite("MakeUpAtlas/" + row->IconName);
    bubble->Find("Play")->SetActive(open && !done);
    const bool free = paid_ || Dolls().CanEnterFree(Level().Id);
    bubble->Find("Done")->SetActive(open && done && free);
    bubble->Find("Video")->SetActive(open && done && !free);
    bubble->Find("Lock")->SetActive(!open);
    bubble->Find("Tip")->SetActive(Currency::Get().MainLevel() < unlock);
    bubble->Find<Label>("Tip/Text")->SetText(FilledText("UI_SAVELADY_5", unlock));
    bubble->SetActive(true);
    bubble->SetScale(0.3f);
    ScaleTo(bubble, 1, 0.3f).SetEase(Ease::OutBack);
  }
  engine::Task<> OnGroup(GroupRow row) {
    if (!Dolls().GroupIsOpen(row)) {
      const int32_t unlock = Dolls().GetGroupUnlockLevel(row);
      if (Currency::Get().MainLevel() < unlock)
        OfferToPlayOn(FilledText("UI_ASMR_level_locked", unlock));
      else
        FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_Makeup_unlock2"));
      co_return;
    }
    auto how = LevelEntry::Play;
    if (Dolls().GroupIsComplete(row->Id) && !paid_) {
      if (!Dolls().Replay(Level().Id)) {
        if (!co_await Dolls().WatchVideo()) co_return;
        how = LevelEntry::Continue;
      }
      paid_ = true;
    }
    if (played_) Dolls().TellEntry(Level().Id, how);
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MakeUpFirstGroup);
    chosen_ = row;
  }

  // --- the steps of a group
  engine::Task<Model::Passed> Do(GroupRow group) {
    playing_ = played_ = true;
    booked_ = hurried_ = false;
    StopStepSound();
    Dolls().GroupId = group->Id;
    ShowLook(group);
    Pose("wait");
    passed_ = {};
    if (game_->IsMakeUp)
      co_await DoSteps(group);
    else
      co_await DoByTouch(group);
    playing_ = false;
    if (passed_.counts) paid_ = false;
    if (auto steps = StepsOf(group); !steps.empty() && !steps.back()->StoryName.empty()) {
      Pose(game_->CompleteAni);
      ShowScene(steps.back()->StoryName);
      co_await Talk(steps.back()->TalkIds, steps.back()->StoryAudio);
      ShowScene({});
      ShowFireworks(false);
    }
    co_return passed_;
  }
  engine::Task<> DoSteps(GroupRow group) {
    const auto steps = StepsOf(group);
    for (size_t i = 0; i < steps.size(); ++i) {
      auto tool = stage_->Find("TargetRoot/" + steps[i]->Target);
      if (!tool) continue;
      Pose(steps[i]->StartAni);
      co_await Offer(tool, Level().Id == 1 && group == FirstGroup() && i == 0 ? 0 : 2.f);
      if (i + 1 == steps.size()) {
        passed_ = Dolls().WinGroup(Level().Id, group->Id);
        booked_ = true;
      }
      co_await Use(tool, steps[i]);
    }
  }
  // The player rubs, combs and dresses the doll with a finger.
  engine::Task<> DoByTouch(GroupRow group) {
    auto& touch = *FLGConfigManager::Instance();
    const size_t index = size_t(std::ranges::find(groups_, group) - groups_.begin());
    auto row = index < game_->AsmrIds.size() ? touch.GetLevel(game_->AsmrIds[index]) : nullptr;
    auto scene = row ? Instantiate("MakeUp/Touch/" + game_->Resource, &Board()) : nullptr;
    if (!scene) co_return;
    for (auto& layer : scene->Find("Doll")->Children())
      if (auto own = Layer(layer->Name())) layer->SetActive(own->node()->ActiveSelf());
    if (auto dirt = stage_->Find("Dirt")) ShowDirt(*scene, dirt->ActiveSelf());
    stage_->SetActive(false);
    GetStorage<StorageASMR>().played = true;
    const Guard exit([id = row->Id, screen = Ref<LevelUI>(this)] {
      const bool won = screen && screen->booked_;
      BiUtil::SendGameEvent(BiUtil::GameEventAsmrExitLevel, id, won ? 100 : 0, won ? "" : "Foce Exit", "FLG");
    });
    co_await PlayScene(scene, MakeScript(*row, row->GroupIds, touch.GroupList(), touch.StepNewList()));
    LeaveScene();
    stage_->SetActive(true);
    ShowLook(nullptr);
  }
  void OnSceneDone() override {
    passed_ = Dolls().WinGroup(Level().Id, Dolls().GroupId);
    booked_ = true;
  }
  // Shows a tool until the player touches it. The hand points at it after `patience` seconds.
  engine::Task<> Offer(Ref<Node> tool, float patience) {
    tool->SetActive(true);
    tool->Get<Animator>()->Play("wait");
    touched_ = nullptr;
    const double offered = Time().realNow;
    for (float waited = 0; touched_ != tool && !Rubs(tool, offered); waited += Time().delta) {
      // playing_ is false in the frame in which the player leaves.
      if (playing_ && waited >= patience) ShowHand(Board().ToLocal(tool->Find("Tool")->WorldPosition()).xy());
      co_await NextFrame();
    }
    HideHand();
  }
  // Dragging the tool to the doll, or rubbing the doll itself, counts as touching the tool.
  bool Rubs(const Ref<Node>& tool, double since) const {
    return std::ranges::any_of(Touches::Down(), [&](auto& touch) {
      return touch.since >= since && (touch.pressed == tool || touch.pressed.get() == &Board()) &&
             touch.DistanceFromPress() > kRub;
    });
  }
  engine::Task<> Use(Ref<Node> tool, RowRef<MakeUp::Step> row) {
    auto& step = *row;
    Shake();
    if (step.CameraPos.size() >= 2) {
      LookAt(stage_, step.CameraPos[0], step.CameraPos[1], step.CameraSize, kMove);
      co_await Watch(kMove);
    }
    PlayStepSound(step.PlayAudio);
    auto motion = tool->Get<Animator>();
    motion->Play(step.PlayAni);
    Pose(step.PlayAni);
    const float work = step.PlayAniLength > 0 ? step.PlayAniLength
                                              : std::max(motion->ClipLength(step.PlayAni, 0), LengthOf(step.PlayAni));
    const auto effect = Effect(step.PlayfxName), lasting = Effect(step.FxName);
    if (effect) {
      effect->SetPosition(tool->Position());
      effect->SetActive(true);
    }
    if (auto leaves = lasting ? lasting->Get<Animator>() : nullptr) leaves->Play("Appear");
    for (auto& name : step.DeleteSkin)
      if (auto layer = Layer(name)) Change(layer, &Graphic::Alpha, &Graphic::SetAlpha, 0, work);
    co_await Watch(work);
    tool->SetActive(false);
    PlayStepSound(step.EndAudio);
    if (!step.StoryName.empty()) {  // the doll is pleased, and tells so next
      AudioSysManager::Instance()->PlaySound("YX_storyLevel_common3");
      ShowFireworks(true);
    }
    Pose(step.EndAni);
    LookAt(stage_, 0, 0, kWholeStage, kMove);
    co_await Watch(std::max(kMove, LengthOf(step.EndAni)));
    for (auto& shown : {effect, lasting})
      if (shown) shown->SetActive(false);
  }
  engine::Task<> Watch(float seconds) {
    for (; seconds > 0 && !hurried_; seconds -= Time().delta) co_await NextFrame();
  }
  // Plays the sound of a step, which ends at the latest with its group.
  void PlayStepSound(const std::string& sound) {
    if (!sound.empty()) sound_ = AudioSysManager::Instance()->PlaySound(sound);
  }
  void StopStepSound() { AudioSysManager::Instance()->StopSoundById(std::exchange(sound_, -1)); }

  // --- the end of a group, and the way on from there
  GroupRow Next(GroupRow group) const {
    auto next = Dolls().GetNextGroup(Level().Id, group->Id);
    return next && Dolls().GroupIsOpen(next) && (paid_ || !Dolls().GroupIsComplete(next->Id)) ? next : GroupRow();
  }
  engine::Task<GroupRow> ShowWin(GroupRow group, Model::Passed passed) {
    AudioSysManager::Instance()->PlaySound("YX_storyLevel_common2");
    ShowFireworks(true);
    co_await Seconds(1.4f);
    ShowFireworks(false);
    const GroupRow next = Next(group);
    if (!passed.counts) {
      if (!game_->IsMakeUp) {  // in the statistics, each group that is played by touch is a level of its own
        Dolls().SendResultBi("pass");
        if (next) Dolls().TellEntry(Level().Id, LevelEntry::Play);
      } else if (!next) {
        Dolls().SendResultBi("passGroupExit");
      }
      co_return next;
    }
    Dolls().SendResultBi("pass");
    way_ = Way::Open;
    ShowSuccess(kGame, passed.won, {{this, [this] { way_ = Way::Back; }}, {this, [this] { way_ = Way::On; }}});
    while (way_ == Way::Open) co_await NextFrame();
    if (way_ == Way::On && next) {
      Collect();
      co_return next;
    }
    if (passed.first) co_await ShowChange();
    co_return nullptr;
  }

  RowRef<Config::MakeUp::Game> game_;
  std::vector<GroupRow> groups_;
  Ref<Node> stage_, touched_, told_;  // told: the scene of the current story, if it has its own
  Ref<Animator> role_;
  RunningTask visit_;
  GroupRow chosen_;
  Model::Passed passed_;
  enum class Way { Open, Back, On } way_{};  // chosen in the success window
  int32_t sound_ = -1;                       // of the current step
  bool playing_ = false, skipped_ = false, helped_ = false;
  bool played_ = false;                    // a group was begun in this visit
  bool booked_ = false, hurried_ = false;  // the last step is booked; the player skips what is left to see
  bool paid_ = true;                       // repeating groups is free, from the entry until the level is won

  Bound<Button> skip_{this, "SkipButton", &LevelUI::OnSkip};
  Bound<Button> help_{this, "HelpButton", &LevelUI::OnHelp};
};
GAME_VIEW(LevelUI);

using StateMakeUp = LevelState<LevelUI, kGame>;
GAME_STATE(StateMakeUp);

#ifdef GAME_DEVTOOLS
void PassGroup() {
  if (auto level = UIViewSystem::Instance()->Get<LevelUI>()) level->PassGroup();
  if (CloseDebugMenu) CloseDebugMenu();
}
[[maybe_unused]] const bool debug =
    AddDebugOptions("[小游戏]美妆", {Press("MakeUpPassCurrent", "通当前ASMR关", 0, &PassGroup)});
#endif

}  // namespace
}  // namespace MakeUp
