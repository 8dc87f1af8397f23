#include <algorithm>
#include <cmath>

#include "assets/resources.h"
#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/events/mini_games.h"
#include "core/scene/cell_container.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/draw/texture.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/scene/template.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/common/level_state.h"
#include "minigames/cooking/cooking.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

namespace MiniCooking {
namespace {

constexpr float kSpeed = 520;  // of items, in units per second
constexpr float kIdle = 3;     // seconds until the hand shows where to tap
constexpr const char* kPictures = "MiniCookingAtlas/";

class UIGame : public LevelScreen {
 public:
  static constexpr Address<UIGame> kAddress{"UIMiniCooking/UICookingMain"};
  static ViewParam Sample() {
    return std::make_shared<LevelScreenParam>(kGame, Config::MiniCookingConfigManager::Instance()->LevelList().at(0));
  }

  void OnViewUpdate(float delta) override {
    LevelScreen::OnViewUpdate(delta);
    if (Won() || paused_) return;
    wait_ = std::max(0.f, wait_ - delta);
    const int32_t cooldown = kitchen_->Cooldown();
    ready_->part = cooldown > 0 ? 1 - wait_ / float(cooldown) : 1;
    if (wait_ <= 0 && !waiting_) waiting_ = PutItem();
    ShowWhereToTap(delta);
  }

 private:
  void Begin() override {
    kitchen_.emplace(Level());
    kitchen_->Enter();
    scene_ = Instantiate(Format("MiniCooking/Levels/{0}/Level", kitchen_->Config().Id), &Board());
    if (!scene_) throw std::runtime_error("no such kitchen");
    tune_ = AudioSysManager::Instance()->OverrideMusic("YX_cooking_bgm");
    ShowBackground();
    std::vector<Ref<Animator>> motions;
    scene_->CollectBelow(motions);
    for (auto& motion : motions) motion->SetSpeed(Tempo());
    pattern_ = scene_->Find("Item");
    ready_ = scene_->FindDeep("Progress")->Get<Image>();
    for (auto& node : scene_->Children())
      if (node->Name().starts_with("M0")) places_.push_back(node);
    for (size_t i = 0; i < places_.size(); ++i)
      places_[i]->Get<Button>()->Clicked.Add({this, [this, i] { OnPlace(int32_t(i)); }});
    tasks_ = {task_.get()};
    upgrades_ = {upgrade_.get(), [this, next = size_t(0)](Ref<Node> cell) mutable {
                   cell->Get<Button>()->Clicked.Add({this, [this, index = next++] { OnUpgrade(index); }});
                   return cell;
                 }};
    shownMoney_ = kitchen_->Money();
    waiting_ = PutItem();
    Refresh();
    Teach();
  }
  bool AsksToLeave() const override { return false; }
  bool MayRetry() const override { return false; }

  void ShowBackground() {
    auto& name = kitchen_->Config().BgRes;
    auto back = scene_->Find("Back");
    auto picture = back && !name.empty() ? LoadResource<Texture>("MiniCooking/Back_" + name) : nullptr;
    if (!picture) return;
    std::vector<Ref<RawImage>> parts;
    back->CollectBelow(parts);
    for (auto& part : parts) part->texture = picture;
  }

  // --- lessons stop the kitchen while they point at something that moves
  void Teach() {
    auto& guides = *GuideSubSystem::Instance();
    guides.RegisterTarget(GuideTargetType::MiniCookingUI, SceneObject(), "Root");
    guides.RegisterTarget(GuideTargetType::MiniCookingUI, money_->node()->Parent(), "Money");
    guides.RegisterTarget(GuideTargetType::MiniCookingUI, upgrade_->Parent(), "Devices");
    if (const int32_t goals = tasks_.Count(); goals > 0) {  // first the machines that it needs, at last the task itself
      guides.RegisterTarget(GuideTargetType::MiniCookingUI, tasks_.GetCellAt(goals - 1), "TargetProduct");
      if (goals > 1) guides.RegisterTarget(GuideTargetType::MiniCookingUI, tasks_.GetCellAt(0), "TargetDevice");
    }
    guides.RegisterTarget(GuideTargetType::MiniCookingUI, places_.at(0), "ProductPosition");
    EventDispatcher::Instance().Listen(this, &UIGame::OnGuideStart);
    EventDispatcher::Instance().Listen(this, &UIGame::OnGuideFinish);
    EventDispatcher::Instance().Listen(this, &UIGame::OnMoney);
    // A player who has chosen this as their first game comes from a lesson, so the hand is enough here.
    if (!Model().IsFirstSelectGame())
      guides.Trigger(GuideTrigger::MiniCookingLevelStart);
    else if (GetStorage<StorageMiniCooking>().enterTimes.Get(Level().Id) <= 1)
      idle_ = kIdle;
  }
  void OnGuideStart(const GuideStartEvent& lesson) {
    HideHand();
    const auto when = lesson.Config ? GuideTrigger(lesson.Config->TriggerPosition) : GuideTrigger{};
    paused_ |= when == GuideTrigger::MiniCookingDeviceWork || when == GuideTrigger::MiniCookingGetMoney;
  }
  void OnGuideFinish(const GuideFinishEvent& lesson) {
    paused_ = false;
    if (lesson.Config && lesson.Config->Id >= 2100 && lesson.Config->Id < 2200)
      BiUtil::SendGameEvent(BiUtil::GameEventMinicookingGuid, lesson.Config->GuideId);
  }

  // --- items
  Ref<Node> PutItem() {
    auto item = Copy(pattern_);
    item->SetActive(true);
    item->SetWorldPosition(places_.at(0)->WorldPosition());
    item->SetScale(0.2f);
    ScaleTo(item, 1, 0.25f).SetEase(Ease::OutBack);
    ShowPrice(*item, kitchen_->NewItem());
    return item;
  }
  static void ShowPrice(Node& node, const Item& item) {
    node.Find<Label>("Price/Text")->SetText(std::to_string(item.Price));
  }
  void OnPlace(int32_t place) {
    if (Won()) return;
    if (!kitchen_->HasPlace(place)) return kitchen_->BuyPlace(place) ? Refresh() : TellNoMoney();
    if (!waiting_ || wait_ > 0) return;
    AudioSysManager::Instance()->PlaySound("Yx_Botton_tip");
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MiniCookingUI);
    HideHand();
    idle_ = 0;
    wait_ = float(kitchen_->Cooldown());
    Travel(std::exchange(waiting_, nullptr)).Detach();
  }
  // Moves an item along the belt, past all devices, to the guest.
  engine::Task<> Travel(Ref<Node> node) {
    Item item = kitchen_->NewItem();
    for (auto& stop : scene_->Find("Path")->Children()) {
      co_await GoTo(node, stop);
      if (!node) co_return;
      int32_t device = 0;
      if (stop->Name().starts_with('m') && ParseNumber(stop->Name().substr(1), device)) Work(*node, item, device);
    }
    Serve(node, item);
  }
  engine::Task<> GoTo(Ref<Node> node, Ref<Node> stop) {
    while (node && stop) {
      const Vec3 way = stop->Position() - node->Position();
      const float left = way.Length(), step = Won() || paused_ ? 0 : Time().delta * kSpeed * Tempo();
      node->SetPosition(step >= left ? stop->Position() : node->Position() + way * (step / left));
      if (step >= left) co_return;
      co_await NextFrame();
    }
  }
  float Tempo() const { return float(kitchen_->Config().TimeScale) / 100; }
  void Work(Node& node, Item& item, int32_t device) {
    const int32_t id = kitchen_->Config().Id * 100 + device;
    if (kitchen_->LevelOf(id) < 1) return;
    kitchen_->Process(item, id);
    ShowPrice(node, item);
    PlaySoundOf(id);
    if (auto machine = DeviceNode(device)) {
      Move(*machine, "work");
      GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::MiniCookingDevice, machine);
      GuideSubSystem::Instance()->Trigger(GuideTrigger::MiniCookingDeviceWork);
    }
    if (auto part = node.Find(Format("Look/m{0}", device))) {
      part->SetActive(true);
      part->SetScale(1.5f);
      ScaleTo(part, 1, 0.25f).SetEase(Ease::OutBack);
    }
  }
  static void Move(Node& machine, const char* clip) {  // machines may lack animations
    if (auto motion = machine.Get<Animator>(); motion && motion->Has(clip)) motion->Play(clip);
  }
  void Serve(Ref<Node> node, const Item& item) {
    const bool done = kitchen_->Sell(item);
    PlaySoundOf(int32_t(AudioId::ItemFinish));
    if (auto guest = scene_->Find<Animator>("Guest")) guest->Play("eat");
    node->Find("Price/Coin")->SetActive(true);
    Sequence()
        .Append(ScaleTo(node->Find("Look"), 0, 0.2f).SetEase(Ease::InBack))
        .Append(MoveTo(node, node->Position() + Vec3{0, 130, 0}, 0.5f))
        .OnComplete({this, [node] { Destroy(node); }})
        .SetTarget(node);
    Refresh();
    if (MayBuy()) GuideSubSystem::Instance()->Trigger(GuideTrigger::MiniCookingGetMoney);
    if (!done) return;
    HideHand();
    PlaySoundOf(int32_t(AudioId::SuccessWindow));
    Win(0.2f, 1);
  }
  static void PlaySoundOf(int32_t id) {
    for (auto& row : Config::MiniCookingConfigManager::Instance()->AudioList())
      if (row.Id == id) AudioSysManager::Instance()->PlaySound(row.AudioRes);
  }
  void ShowWhereToTap(float delta) {
    if (!waiting_ || wait_ > 0 || GuideSubSystem::Instance()->IsShowingGuide()) return;
    if (!Touches::Down().empty()) {
      idle_ = 0;
      return HideHand();
    }
    idle_ += delta;
    if (idle_ >= kIdle) ShowHand(Board().ToLocal(places_.at(0)->WorldPosition()).xy());
  }

  // --- money, tasks, devices
  Ref<Node> DeviceNode(int32_t device) const { return scene_->Find(Format("Device{0}", device)); }
  void Refresh() {
    ShowMoney();
    ShowTasks();
    ShowDevices();
    for (size_t i = 0; i < places_.size(); ++i)
      if (auto lock = places_[i]->Find("Lock")) {
        lock->SetActive(!kitchen_->HasPlace(int32_t(i)));
        lock->Find<Label>("Text")->SetText(std::to_string(kitchen_->Config().ProductPosPrice));
      }
  }
  void OnMoney(const EventAddMoney&) { Refresh(); }
  void ShowMoney() {
    count_.Kill();
    const int32_t from = shownMoney_, to = kitchen_->Money();
    count_ = Count(0, 1, from == to ? 0 : 1.0f, {this, [this, from, to](float part) {
                                                   shownMoney_ = from + int32_t(std::lround(double(to - from) * part));
                                                   money_->SetText(std::to_string(shownMoney_));
                                                 }});
  }
  void ShowTasks() {
    const auto goal = kitchen_->Present();
    tasks_.Update([&](auto next) {
      for (auto [device, level] : goal.devices)
        if (auto row = Config::MiniCookingConfigManager::Instance()->GetDevice(device))
          ShowTask(*next(), row->Icon, kitchen_->LevelOf(device), level);
      if (!goal.task) return;
      Node& cell = *next();
      ShowTask(cell, goal.task->Icon, kitchen_->Done(), goal.target);
      cell.Find("Price")->SetActive(!EarnsMoney(*goal.task) && kitchen_->Done() < goal.target);
      cell.Find<Label>("Price/Text")->SetText(std::to_string(kitchen_->TargetPrice()));
    });
    progress_->SetText(Percent(kitchen_->Progress()));
  }
  static void ShowTask(Node& cell, const std::string& icon, int32_t now, int32_t target) {
    cell.Find<Image>("Icon")->SetSprite(kPictures + icon);
    cell.Find<Label>("Bar/Text")->SetText(ProgressText(now, target));
    cell.Find<Slider>("Bar")->SetValue(target > 0 ? std::min(1.f, float(now) / float(target)) : 1);
    cell.Find("Check")->SetActive(now >= target);
    cell.Find("Price")->SetActive(false);
  }
  void ShowDevices() {
    upgrades_.UpdateWith(kitchen_->Config().UpgradeDevices, [this](int32_t id, Node& cell) {
      ShowUpgrade(cell, *Config::MiniCookingConfigManager::Instance()->GetDevice(id));
      if (auto machine = DeviceNode(id % 100)) machine->SetActive(kitchen_->LevelOf(id) > 0);
    });
  }
  void ShowUpgrade(Node& cell, const DeviceUpgrade& row) {
    const int32_t level = kitchen_->LevelOf(row.Id), now = Kitchen::ValueAt(row, level),
                  next = Kitchen::ValueAt(row, level + 1);
    const bool max = kitchen_->IsMax(row), source = Kitchen::BringsItems(row.Id);
    auto& texts = LocalizationManager::Instance();
    const auto label = texts.GetLocalizedString(source ? "UI_cooking_machine_time" : "UI_cooking_machine_order");
    cell.Find<Image>("Face")->SetSprite("Common01Atlas/" + row.BgRes);
    cell.Find<Image>("Icon")->SetSprite(kPictures + row.Icon);
    cell.Find<Label>("TitleText")->SetText(texts.GetLocalizedString(row.Name));
    cell.Find<Label>("LvText")->SetText(level > 0 ? Format("Lv.{0}", level) : std::string());
    cell.Find("CurrencyItem2")->SetActive(!max);
    cell.Find("MaxText")->SetActive(max);
    cell.Find<Label>("CurrencyItem2/CountText")->SetText(std::to_string(kitchen_->PriceOf(row)));
    cell.Find<Image>("CurrencyItem2")->grey = max || kitchen_->Money() >= kitchen_->PriceOf(row) ? 0.f : 0.8f;
    const int32_t shown = max ? now : next;
    cell.Find<Label>("DescText")
        ->SetText(max || level == 0 ? Format(source ? "{1}{0}" : "+{0}/{1}", shown, label)
                  : source          ? Format("{0}{1}<color=green.shade>>>{2}</color>", label, now, next)
                                    : Format("+{0}<color=green.shade>>>+{1}</color>/{2}", now, next, label));
  }
  bool MayBuy() const {
    return std::ranges::any_of(kitchen_->Config().UpgradeDevices, [this](int32_t id) {
      const DeviceUpgrade& row = *Config::MiniCookingConfigManager::Instance()->GetDevice(id);
      return !kitchen_->IsMax(row) && kitchen_->Money() >= kitchen_->PriceOf(row);
    });
  }
  void OnUpgrade(size_t index) {
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::MiniCookingUI);
    const DeviceUpgrade& row =
        *Config::MiniCookingConfigManager::Instance()->GetDevice(kitchen_->Config().UpgradeDevices.at(index));
    if (Won() || kitchen_->IsMax(row)) return;
    if (!kitchen_->Buy(row)) return TellNoMoney();
    PlaySoundOf(int32_t(AudioId::UnlockOrUpdateTableDevice));
    PlaySoundOf(int32_t(AudioId::UnlockOrUpdateDevice));
    Shake();
    Refresh();
    if (auto machine = DeviceNode(row.Id % 100)) Move(*machine, kitchen_->LevelOf(row.Id) == 1 ? "position" : "scale");
    auto cell = upgrades_.GetCellAt(int32_t(index));
    KillTweens(cell);
    cell->SetScale(1.12f);
    ScaleTo(cell, 1, 0.35f).SetEase(Ease::OutBack);
  }
  void TellNoMoney() { FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_cooking_nocash")); }

  std::optional<Kitchen> kitchen_;
  Ref<Node> scene_, pattern_, waiting_;  // waiting: the item that can be sent next
  Ref<Image> ready_;
  std::vector<Ref<Node>> places_;
  CellContainerWrapper<> tasks_, upgrades_;
  float wait_ = 0, idle_ = 0;
  bool paused_ = false;
  int32_t shownMoney_ = 0;
  Tween count_;
  Guard tune_;

  Bound<Label> money_{this, "MoneyText"};
  Bound<Label> progress_{this, "ProgressText"};
  Bound<Node> task_{this, "TaskItem"};
  Bound<Node> upgrade_{this, "UICookingFacilityItem"};
};
GAME_VIEW(UIGame);

using StateMiniCooking = LevelState<UIGame, kGame>;
GAME_STATE(StateMiniCooking);

}  // namespace
}  // namespace MiniCooking
