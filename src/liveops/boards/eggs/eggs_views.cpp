#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/join_lobby.h"
#include "core/services/next_level_service.h"
#include "core/services/texts_service.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "liveops/boards/eggs/eggs.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_entry.h"
#include "liveops/framework/event_intro.h"
#include "liveops/framework/last_chance.h"
#include "liveops/offers/pack_view.h"
#include "lobby/lobby_entries.h"
#include "ui/fly/fly_effect_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_slot.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

// Base of the windows and buttons, which exist for both copies of the event.
template <class Base>
class EggWindow : public Base {
 protected:
  const EggCopy& Copy() const { return CopyOf<EggCopy>(*this); }
  EggEvent& Eggs() const { return EggsOf(Copy()); }
  LiveEvent& Event() override { return Eggs(); }
  std::string Named(const char* event) const { return std::string(Copy().name) + event; }
};
using EggPopup = EggWindow<EventPopup>;

// Packs of hammers. Each can have a limit of purchases.
class Bundles : public EggPopup {
 public:
  static constexpr char kRole[] = "Bundle", kFile[] = "UISmashEggGiftPack";
  void OnViewOpen(ViewParam param) override {
    EggPopup::OnViewOpen(std::move(param));
    Ref<Node> pattern = rows_->Child(0);
    for (auto& row : Eggs().Bundles()) {
      auto node = engine::Copy(pattern, rows_);
      auto pack = std::make_shared<PackParam>();
      pack->pack = {.shopId = row.ShopId, .goods = ItemsOf(row.RewardIds, row.RewardCounts), .run = Eggs().Run().id};
      pack->bought = {this, [this, i = packs_.size()](const IAPSuccessEvent&) { OnBought(i); }};
      pack->arrived = {this, [this, i = packs_.size()] {
                         packs_[i]->Offer(Pack(packs_[i]->Offered()));
                         Show();
                       }};
      packs_.push_back(AddChildView<PackView>(node, pack));
    }
    pattern->SetActive(false);
    free_->node()->SetLast();
    Show();
  }

 private:
  void Show() {
    const auto rows = Eggs().Bundles();
    for (size_t i = 0; i < packs_.size() && i < rows.size(); ++i) {
      auto left = packs_[i]->SceneObject()->Find<Label>("Left");
      left->SetText(rows[i].Limit < 1 ? "" : Format("{0}/{1}", rows[i].Limit - Eggs().Bought(rows[i]), rows[i].Limit));
      if (!Eggs().Sells(rows[i])) packs_[i]->SoldOut();
    }
  }
  void OnBought(size_t i) {
    packs_[i]->Fly();
    Show();
  }
  void Refresh() override { free_->node()->SetActive(Eggs().HasTask()); }
  void OnFree();
  std::vector<Ref<PackView>> packs_;
  Bound<Node> rows_{this, "Root/Rows/Viewport/Content"};
  // Shown if a finished task has hammers to claim, so that the player needn't buy any.
  Bound<Button> free_{this, "Root/Rows/Viewport/Content/FreeButton", &Bundles::OnFree};
};

class Tasks : public EggPopup {
 public:
  static constexpr char kRole[] = "Task", kFile[] = "UISmashEggTask";
  void OnViewOpen(ViewParam param) override {
    EggPopup::OnViewOpen(std::move(param));
    Ref<Node> pattern = rows_->Child(0);
    for (auto& task : Eggs().Tasks()) {
      auto row = engine::Copy(pattern, rows_);
      row->SetName("Task" + std::to_string(task.Id));
      row->Find<Label>("DescText")
          ->SetText(Replace(Texts::Get().Get("&key." + task.Desc), "%s", std::to_string(task.TargetCount)));
      row->Find<Label>("Hammers/Text")->SetText("+" + std::to_string(task.HammerCount));
      row->Find<Button>("ClaimButton")->Clicked.Add({this, [this, task] { OnClaim(task); }});
      row->Find<Button>("GoButton")->Clicked.Add({this, &Tasks::OnGo});
    }
    pattern->SetActive(false);
    EventDispatcher::Instance().AddEventListener(Named("TaskRefresh"), this, &Tasks::Refresh);
  }

 private:
  bool StaysForClaims() override { return Eggs().HasTask(); }
  // Says nothing in the claim time, because the player can still smash eggs and open chests.
  void OnOver() override { Eggs().InReward() ? DoViewClose() : EggPopup::OnOver(); }
  // After the end, hides the tasks that can't be finished any more.
  void Refresh() override {
    for (auto& task : Eggs().Tasks()) {
      auto row = rows_->Find("Task" + std::to_string(task.Id));
      row->SetActive(Event().LeftMs() > 0 || Eggs().TaskWaits(task) || Eggs().TaskTaken(task));
      const int32_t done = Eggs().Progress(task);
      row->Find<Slider>("Slider")->SetValue(float(done) / float(task.TargetCount));
      row->Find<Label>("Slider/Text")->SetText(ProgressText(done, task.TargetCount));
      row->Find("ClaimButton")->SetActive(Eggs().TaskWaits(task));
      row->Find("GoButton")->SetActive(Event().LeftMs() > 0 && !Eggs().TaskWaits(task) && !Eggs().TaskTaken(task));
      row->Find("Claimed")->SetActive(Eggs().TaskTaken(task));
    }
  }
  void OnClaim(const SmashEggDailyTask& task) {
    auto& fly = FlySystem::Instance();
    if (Eggs().ClaimTask(task))
      fly.FlyItem_Flutter(Eggs().Base().ItemId, task.HammerCount,
                          fly.PlaceOf(rows_->Find("Task" + std::to_string(task.Id))));
    Refresh();
  }
  void OnGo();
  Bound<Node> rows_{this, "Root/Rows/Viewport/Content"};
};

void Bundles::OnFree() {
  UIViewSystem::Instance()->Open(CopyView<Tasks>(Copy()));
  Eggs().TellTasksShown("click");
  DoViewClose();
}

// The board. An egg's content is granted before the hammer falls.
class Main : public EggPopup {
 public:
  static constexpr char kRole[] = "Main", kFile[] = "UISmashEggMain";
  void OnViewOpen(ViewParam param) override {
    EggPopup::OnViewOpen(std::move(param));
    BiUtil::SendGameEvent(BiUtil::GameEventSmashEggPage, turn_ ? "pop" : "click", Eggs().Level(), Eggs().Hammers());
    for (size_t i = 0; i < boxes_->ChildCount(); ++i) {
      boxes_->Child(i)->SetActive(i < Eggs().Stages().size());
      if (i < Eggs().Stages().size())
        stages_.push_back(AddChildView<RewardSlot>(boxes_->Child(i), Stage(Eggs().Stages()[i])));
    }
    bar_->node()->SetActive(!stages_.empty());
    Lay();
    ShowProgress();
    EventDispatcher::Instance().AddEventListener(Named("HammerUpdate"), this, &Main::Refresh);
    EventDispatcher::Instance().AddEventListener(Named("TaskClaim"), this, &Main::OnTaskClaimed);
  }
  LobbyTurn TakeTurn() { return std::move(turn_); }
  Ref<Node> HammerPlace() const { return hammers_->node(); }

 private:
  // --- stages
  std::shared_ptr<RewardSlotParam> Stage(const SmashEggStageReward& row) {
    auto slot = std::make_shared<RewardSlotParam>();
    slot->items = ItemsOf(row.RewardID, row.RewardCnt);
    slot->box = row.Box;
    slot->state = Eggs().StageTaken(row)   ? RewardState::Claimed
                  : Eggs().StageWaits(row) ? RewardState::Ready
                                           : RewardState::Coming;
    slot->seconds = 2;
    slot->claim = {this, [this, row] {
                     ShowGranted<UIGetGradeRewardView>(
                         Eggs().ClaimStage(row), {.reason = BiUtil::ItemChangeReason::SmashEgg, .data1 = "level_gift"},
                         {}, row.Box);
                     ShowProgress();
                   }};
    return slot;
  }
  void ShowProgress() {
    const int32_t done = Eggs().Level() - 1;
    float part = 0;
    int32_t from = 0;
    for (size_t i = 0; i < stages_.size(); ++i) {
      auto& row = Eggs().Stages()[i];
      stages_[i]->Refresh(*Stage(row));
      auto level = boxes_->Child(i)->Find<Label>("Level");
      level->SetText(std::to_string(row.Level));
      level->node()->SetActive(!Eggs().StageTaken(row));
      const float share = float(std::clamp(done - from, 0, row.Level - from)) / float(std::max(1, row.Level - from));
      part += share / float(stages_.size());
      from = row.Level;
    }
    bar_->SetValue(part);
    done_->SetText(std::to_string(done));
  }
  void Refresh() override {
    hammers_->SetText(std::to_string(Eggs().Hammers()));
    spare_->SetActive(Eggs().Hammers() > 0);
    task_->node()->SetActive((Eggs().IsOpen() && !Eggs().Tasks().empty()) || Eggs().HasTask());
    taskMark_->SetActive(Eggs().HasTask());
    bundle_->node()->SetActive(!Eggs().Bundles().empty() && !Eggs().IsAllFinished());
  }

  void OnTaskClaimed() {
    Refresh();
    if (Eggs().CurrentLevel()) PointOut();  // the player's first hammer comes from a task
  }

  // --- the eggs
  void Lay() {
    const SmashEggLevel* level = Eggs().CurrentLevel();
    finished_->SetActive(!level);
    prize_->SetActive(level);
    layer_->node()->SetActive(level && Copy().hasLayers);
    hand_->SetActive(false);
    Ref<Node> pattern = eggs_->Child(0);
    pattern->SetActive(false);
    while (eggs_->ChildCount() > 1) DestroyNow(eggs_->Child(1));
    if (!level) return;
    level_ = level->Id;
    if (Copy().hasLayers)
      layer_->SetText(Replace(Texts::Get().Get("&key.UI_smashegg_layer"), "%s", std::to_string(level->Id)));
    ShowItem(prize_->Find("Item"), {level->RewardId, level->RewardCnt});
    constexpr const char* kHues[] = {"pink", "blue", "gold", "green"};
    const float room = eggs_->Rectangle()->Size().x, step = room / float(level->Size);
    for (int32_t i = 0; i < level->Size * level->Size; ++i) {
      auto egg = engine::Copy(pattern, eggs_);
      const int32_t x = i % level->Size, y = i / level->Size;
      egg->SetName("Egg" + std::to_string(i));
      egg->SetActive(true);
      egg->SetScale(3.f / float(level->Size + 1));
      egg->SetPosition({(float(x) + 0.5f) * step - room / 2, room / 2 - (float(y) + 0.5f) * step, 0});
      const std::string hue = kHues[size_t(x + y * 3) % 4];
      egg->Find<Image>("Whole")->SetSprite("SmashEggAtlas/egg_" + hue);
      egg->Find<Image>("Shell")->SetSprite("SmashEggAtlas/shell_" + hue);
      Show(egg, Eggs().IsSmashed(i));
      egg->Get<Button>()->Clicked.Add({this, [this, i] { OnEgg(i).Detach(); }});
    }
    PointOut();
  }
  void Show(Ref<Node> egg, bool open) {
    egg->Find("Whole")->SetActive(!open);
    egg->Find("Shell")->SetActive(open);
  }
  // Points at an egg until the player has smashed their first two.
  void PointOut() {
    int32_t smashed = Eggs().Level() == 1 ? 0 : 2;
    for (size_t i = 1; i < eggs_->ChildCount(); ++i) smashed += Eggs().IsSmashed(int32_t(i) - 1);
    hand_->SetActive(smashed < 2 && Eggs().Hammers() > 0);
    hand_->SetWorldPosition(eggs_->Child(Eggs().IsSmashed(0) ? 2 : 1)->WorldPosition());
  }
  Task<> OnEgg(int32_t i) {
    if (level_ != Eggs().Level() || Eggs().IsSmashed(i)) co_return;  // the egg is open, or the level is already won
    auto found = Eggs().Smash(i);
    if (!found) co_return OnNoHammer();
    hand_->SetActive(false);
    Ref<Node> egg = eggs_->Child(size_t(i) + 1);
    auto hammer = engine::Copy(hammer_, SceneObject());
    hammer->SetActive(true);
    hammer->SetWorldPosition(egg->WorldPosition());
    hammer->SetAngles({0, 0, -35});
    co_await RotateTo(hammer, {0, 0, 30}, 0.2f).SetEase(Ease::InQuad);
    Destroy(hammer);
    PlayUISound(found->isPrize ? "YX_Easter_smashegg1" : "YX_Easter_smashegg2");
    Show(egg, true);
    auto item = egg->Find("Item");
    item->SetActive(true);
    ShowItem(item, found->item);
    item->SetScale(0.2f);
    item->SetPosition({0, 0, 0});
    MoveTo(item, {0, found->isPrize ? 90.f : 50.f, 0}, 0.35f).SetEase(Ease::OutBack);
    co_await ScaleTo(item, found->isPrize ? 1.25f : 0.7f, 0.35f).SetEase(Ease::OutBack);
    if (found->isPrize)
      co_await ShowNext(i);
    else
      PointOut();
  }
  Task<> ShowNext(int32_t prize) {
    constexpr float kFlight = 0.5f;
    auto root = FlySystem::Instance().Root();
    FlyEffectManager::Instance().Fly({.from = eggs_->Child(size_t(prize) + 1)->Find("Item"),
                                      .to = done_->node(),
                                      .object = Instantiate("Particle/Prefabs/VFX_Trail_0", root),
                                      .parent = root,
                                      .duration = kFlight,
                                      .copies = false});
    co_await Seconds(kFlight);
    ShowProgress();
    FlySystem::Instance().PlayHintStarsEffect(done_->node()->WorldPosition().xy());
    for (size_t i = 1; i < eggs_->ChildCount(); ++i)
      if (int32_t(i) != prize + 1) ScaleTo(eggs_->Child(i), 0.f, 0.2f).SetDelay(0.02f * float(i));
    co_await Seconds(0.45f);
    co_await ScaleTo(eggs_, 0.f, 0.18f).SetEase(Ease::InQuad);
    Lay();
    ScaleTo(eggs_, 1.f, 0.3f).SetEase(Ease::OutBack);
  }
  void OnNoHammer() {
    if (Eggs().Hammers() > 0) return;
    if (Eggs().HasBundle()) return OnBundle();
    FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_smashegg_desc_nohammer"));
  }

  void OnTask() {
    UIViewSystem::Instance()->Open(CopyView<Tasks>(Copy()));
    Eggs().TellTasksShown("click");
  }
  void OnBundle() { UIViewSystem::Instance()->Open(CopyView<Bundles>(Copy())); }
  void OnHelp() {
    HelpPopup::Show(Copy().Folder() + "/UISmashEggHelp");
    auto help = UIViewSystem::Instance()->Get<HelpPopup>();
    auto head = help ? help->SceneObject()->Find("Root/Content/HeadItem") : nullptr;
    if (!head) return;
    const int32_t frame = Eggs().FrameToWin();
    head->SetActive(frame);
    CommonUtils::ShowOwnHead(head);
    if (frame) CommonUtils::UpdateAvatarFrameShow(head, frame);
  }

  int32_t level_ = 0;  // the level whose eggs are shown
  std::vector<Ref<RewardSlot>> stages_;
  Bound<Node> boxes_{this, "Root/Boxes"};
  Bound<Slider> bar_{this, "Root/BoxSlider"};
  Bound<Label> done_{this, "Root/BoxItem0/NumText"};
  Bound<Node> eggs_{this, "Root/Eggs"};
  Bound<Node> finished_{this, "Root/EndText"};
  Bound<Node> spare_{this, "Root/EndText/Spare"};
  Bound<Node> prize_{this, "Root/RewGroup"};
  Bound<Label> layer_{this, "Root/LevelText"};
  Bound<Label> hammers_{this, "Root/PropGroup/NumText"};
  Bound<Node> hammer_{this, "Root/Hammer"};
  Bound<Node> hand_{this, "Root/hand"};
  Bound<Node> taskMark_{this, "Root/BtnTask/Tips"};
  Bound<Button> task_{this, "Root/BtnTask", &Main::OnTask};
  Bound<Button> bundle_{this, "Root/BtnPack", &Main::OnBundle};
  Bound<Button> help_{this, "Root/HelpButton", &Main::OnHelp};
};
Ref<Node> HammersOnBoard() {
  for (auto& copy : kEggs)
    if (auto main = UIViewSystem::Instance()->Get(CopyView<Main>(copy))) return static_cast<Main&>(*main).HammerPlace();
  return nullptr;
}
const bool target = RegisterFlyTarget({&HammersOnBoard, ItemType::SmashEgg});

void Tasks::OnGo() {
  LobbyTurn turn = std::move(turn_);
  if (auto main = UIViewSystem::Instance()->Get(CopyView<Main>(Copy()))) turn = static_cast<Main&>(*main).TakeTurn();
  UIViewSystem::Instance()->Close(CopyView<Main>(Copy()));
  DoViewClose();
  NextLevel::Get().Open(std::move(turn));
}

class Entrance : public EggWindow<EventIntro> {
 public:
  static constexpr char kRole[] = "Entrance", kFile[] = "UISmashEggEntrance";

 private:
  void OnPlay(LobbyTurn turn) override { OpenInTurn(CopyView<Main>(Copy()), std::move(turn)); }
};
// Converts left-over hammers into coins, whichever button closes it.
class PropConvert : public EggPopup {
 public:
  static constexpr char kRole[] = "PropConvert", kFile[] = "UISmashEggPropConvert";
  void OnViewOpen(ViewParam param) override {
    EggPopup::OnViewOpen(std::move(param));
    hammers_->SetText(std::to_string(Eggs().Hammers()));
    coins_->SetText(std::to_string(Eggs().Hammers() * Eggs().Base().ExchangeCount));
  }

 private:
  bool IsUsefulAt(uint64_t) override { return Eggs().Hammers() > 0; }  // it opens after the end, too
  void OnConfirm() {
    auto coins = Eggs().Convert();
    if (!coins.empty()) FlySystem::Instance().FlyItem(coins[0].id, coins[0].cnt, coins_->node());
    DoViewClose();
  }
  Bound<Label> hammers_{this, "Root/Hammers/Text"};
  Bound<Label> coins_{this, "Root/Coins/Text"};
  Bound<Button> confirm_{this, "Root/ContinueButton", &PropConvert::OnConfirm};
  Bound<Button> close_{this, "Root/CloseButton", &PropConvert::OnConfirm};
};

// --- the lobby

class GateView : public EggWindow<EventEntry> {
 public:
  static constexpr char kRole[] = "GateView", kFile[] = "";

 private:
  std::string Icon() const override { return "egg"; }
  bool Shown() override { return Eggs().IsOpen() || Eggs().InReward(); }
  LobbyFace Face() override {
    return WithTime(
        {.text = Eggs().InReward() ? Texts::Get().Get("&key.UI_smashegg_end") : "",
         .claim = !Eggs().IsIntroduced() || Eggs().HasStage() || Eggs().HasTask() || Eggs().CanFinishLevel(),
         .stock = Eggs().Hammers()});
  }
  void OnTap() override {
    if (Eggs().IsIntroduced() || !OpenWhenDue(Eggs(), {}, CopyView<Entrance>(Copy())))
      OpenInTurn(CopyView<Main>(Copy()), {});
  }
};
class BundleGateView : public EggWindow<EventEntry> {
 public:
  static constexpr char kRole[] = "BundleGateView", kFile[] = "";

 private:
  std::string Icon() const override { return "hammer"; }
  bool Shown() override { return Eggs().IsOpen() && Eggs().IsIntroduced() && Eggs().HasBundle(); }
  void OnTap() override { UIViewSystem::Instance()->Open(CopyView<Bundles>(Copy())); }
};

bool OpenMain(const EggCopy& copy, LobbyTurn turn) {  // with the tasks on top if one can be claimed
  if (!OpenInTurn(CopyView<Main>(copy), std::move(turn))) return false;
  if (!EggsOf(copy).HasTask()) return true;
  UIViewSystem::Instance()->Open(CopyView<Tasks>(copy));
  EggsOf(copy).TellTasksShown("pop");
  return true;
}
template <size_t place>
bool ShowLeftOver(LobbyTurn turn) {
  const EggCopy& copy = kEggs[place];
  EggEvent& eggs = EggsOf(copy);
  if (eggs.HasUselessHammers()) return OpenInTurn(CopyView<PropConvert>(copy), std::move(turn));
  return eggs.HasSomethingLeft() &&
         OpenWhenDue(LastChance(eggs), std::move(turn), [&](LobbyTurn its) { return OpenMain(copy, std::move(its)); });
}
template <size_t place>
bool Invite(LobbyTurn turn) {
  const EggCopy& copy = kEggs[place];
  EggEvent& eggs = EggsOf(copy);
  if (OpenWhenDue(eggs, turn, CopyView<Entrance>(copy))) return true;
  return eggs.IsOpen() && eggs.IsIntroduced() && eggs.HasTask() && OpenMain(copy, std::move(turn));
}
const bool joined = [] {
  RegisterCopyViews<Main>(kEggs);
  RegisterCopyViews<Tasks>(kEggs);
  RegisterCopyViews<Bundles>(kEggs);
  RegisterCopyViews<Entrance>(kEggs);
  RegisterCopyViews<PropConvert>(kEggs);
  for (auto& copy : kEggs) {
    const bool second = copy.hasLayers;
    RegisterLobbyEntry({std::string("Button") + copy.name, &CopyView<GateView>(copy), kClassicPage | kTMatchPage,
                        nullptr, "egg", second ? "blue" : "purple"});
    RegisterLobbyEntry({second ? "ButtonSmashEggGiftPack2" : "ButtonSmashEggGiftPack", &CopyView<BundleGateView>(copy),
                        kClassicPage | kTMatchPage, nullptr, "hammer", "orange"});
  }
  return JoinLobby({.name = "SmashEgg", .prize = &ShowLeftOver<0>, .invites = &Invite<0>}) &&
         JoinLobby({.name = "SmashEgg2", .prize = &ShowLeftOver<1>, .invites = &Invite<1>});
}();

}  // namespace
