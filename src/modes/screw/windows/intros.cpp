#include "modes/screw/windows/intros.h"

#include "config/game_config_manager.h"
#include "core/time/time_text.h"
#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"
#include "modes/screw/play/screw_level.h"
#include "modes/screw/windows/front.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/popup.h"
#include "ui/view_system.h"

using namespace engine;

// --- something new

namespace {

struct NewThing {
  std::string title, icon, text;
  int32_t gift = 0;  // how many the player has just been given; 0: shows no number
};
struct NewThingParam : UIViewParam {
  NewThingParam(NewThing thing, LobbyTurn turn) : UIViewParam(std::move(turn)), thing(std::move(thing)) {}
  NewThing thing;
};

class UIBoosterUnlockPopup_ScrewGame : public UIPopup {
 public:
  static constexpr Address<UIBoosterUnlockPopup_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_BoosterUnlockPopup"};
  static ViewParam Sample();
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    auto own = std::dynamic_pointer_cast<NewThingParam>(param);
    if (!own) return;
    title_->SetKey(own->thing.title);
    icon_->SetSprite(LoadShownSprite(own->thing.icon));
    text_->SetKey(own->thing.text);
    count_->SetText(own->thing.gift ? "x" + std::to_string(own->thing.gift) : "");
  }

 private:
  Bound<Label> title_{this, "Root/TitleText"};
  Bound<Image> icon_{this, "Root/BoosterIcon"};
  Bound<Label> count_{this, "Root/CountText"};
  Bound<Label> text_{this, "Root/TipText"};
  Bound<Button> play_{this, "Root/PlayButton", &UIBoosterUnlockPopup_ScrewGame::DoViewClose};
};
GAME_VIEW(UIBoosterUnlockPopup_ScrewGame);

struct FeatureLook {
  const char *title, *icon, *text;
};
constexpr FeatureLook kFeatures[] = {
    {"", "UIIconAllAtlas/screw", ""},
    {"&key.UI_screw_new_star", "ScrewAtlas/star-screw_green", "&key.UI_screw_new_shape_text"},
    {"&key.UI_screw_new_triangle", "ScrewAtlas/triangle-screw_blue", "&key.UI_screw_new_shape_text"},
    {"&key.UI_screw_new_diamond", "ScrewAtlas/diamond-screw_pink", "&key.UI_screw_new_shape_text"},
    {"&key.UI_screw_new_bomb", "UIIconAllAtlas/bomb", "&key.UI_screw_new_bomb_text"},
    {"&key.UI_screw_new_rope", "ScrewAtlas/rope", "&key.UI_screw_new_rope_text"},
    {"&key.UI_screw_new_ice", "ScrewAtlas/ice-2", "&key.UI_screw_new_ice_text"},
    {"&key.UI_screw_new_lock", "UIIconAllAtlas/lock", "&key.UI_screw_new_lock_text"},
    {"&key.UI_screw_new_shutter", "ScrewAtlas/shutter-closed", "&key.UI_screw_new_shutter_text"},
    {"&key.UI_screw_new_chain", "ScrewAtlas/chain-link", "&key.UI_screw_new_chain_text"},
};
const FeatureLook& LookOf(GameFeatureType feature) {
  return kFeatures[size_t(feature) < std::size(kFeatures) ? size_t(feature) : 0];
}
NewThing ThingOf(GameFeatureType feature) {
  auto& look = LookOf(feature);
  return {look.title, look.icon, look.text};
}
ViewParam UIBoosterUnlockPopup_ScrewGame::Sample() {
  return std::make_shared<NewThingParam>(ThingOf(GameFeatureType::IceBlocker), LobbyTurn());
}

}  // namespace

const char* FeatureIcon(GameFeatureType feature) { return LookOf(feature).icon; }
void OpenNewFeature(GameFeatureType feature, LobbyTurn turn) {
  UIViewSystem::Instance()->Open<UIBoosterUnlockPopup_ScrewGame>(
      std::make_shared<NewThingParam>(ThingOf(feature), std::move(turn)));
}
void OpenNewBooster(const ScrewBoosters::Kind& kind, LobbyTurn turn) {
  auto item = GameConfigManager::Instance()->GetItemByResourceId(kind.resource);
  if (!item) return;
  UIViewSystem::Instance()->Open<UIBoosterUnlockPopup_ScrewGame>(std::make_shared<NewThingParam>(
      NewThing{"&key." + item->Name, item->Atlas + "/" + item->Icon, "&key." + item->Desc, ScrewBoosters::kGift},
      std::move(turn)));
}

// --- a hard level

namespace {

class UIHardLevelPopup_ScrewGame : public UIPopup {
 public:
  static constexpr Address<UIHardLevelPopup_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_HardLevelPopup"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    Show().Detach();
  }

 private:
  Task<> Show() {
    co_await Seconds(0.35);
    AudioSysManager::Instance()->PlaySound("screw_level_difficulty");
    co_await Seconds(1.65);
    DoViewClose();
  }
};
GAME_VIEW(UIHardLevelPopup_ScrewGame);

}  // namespace
void OpenHardNotice(LobbyTurn turn) { OpenInTurn<UIHardLevelPopup_ScrewGame>(std::move(turn)); }

// --- a level with a clock

namespace {

class UITimeLevelOpen_ScrewGame : public UIPopup {
 public:
  static constexpr Address<UITimeLevelOpen_ScrewGame> kAddress{"UIScrewMain/UIScrewGame_TimerLevelPopup"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    auto level = ScrewLevel::Current();
    time_->SetText(CommonUtils::FormatPropItemTime(int64_t(level ? level->Row().seconds : 90) * 1000));
  }
  const char* CloseAnimStateName() const override { return ""; }

 private:
  void OnContinue() {
    if (!std::exchange(goes_, true)) FlyClock().Detach();
  }
  // Lets the clock fly to its place in the level.
  Task<> FlyClock() {
    constexpr float kFade = 0.4f, kFlight = 0.4f;
    clock_->SetParent(SceneObject(), Keep::World);
    auto fade = [](Ref<Node> node) {
      return Change(node->GetOrAdd<CanvasGroup>(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, kFade);
    };
    fade(dim_.get());
    co_await fade(root_.get());
    AudioSysManager::Instance()->PlaySound("screw_level_time");
    if (auto front = UIViewSystem::Instance()->Get<ScrewFront>()) {
      front->ShowClock();
      const float size = front->ClockPlace()->Rectangle()->Size().x / clock_->Rectangle()->Size().x;
      MoveWorldTo(clock_.get(), front->ClockPlace()->WorldPosition(), kFlight).SetEase(Ease::OutCubic);
      co_await ScaleTo(clock_.get(), size, kFlight);
    }
    DoViewClose();
  }
  bool goes_ = false;
  Bound<Node> dim_{this, "Dim"};
  Bound<Node> root_{this, "Root"};
  Bound<Node> clock_{this, "Root/AlarmClock"};
  Bound<Label> time_{this, "Root/TimeText"};
  Bound<Button> continue_{this, "Root/ContinueButton", &UITimeLevelOpen_ScrewGame::OnContinue};
};
GAME_VIEW(UITimeLevelOpen_ScrewGame);

}  // namespace
void OpenClockNotice(LobbyTurn turn) { OpenInTurn<UITimeLevelOpen_ScrewGame>(std::move(turn)); }
