#include "minigames/findfriend/find_friend.h"

#include <algorithm>
#include <cmath>

#include "engine/motion/tween.h"
#include "minigames/hub/little_game_manager.h"

using namespace engine;

namespace FindFriend {

GAME_COMPONENT(FindFriendTarget);
GAME_COMPONENT(FindFriendLevel);

constexpr MiniGame kGame{
    .type = ELittleGameType::FindFriend,
    .state = FsmStateType::FindFriend,
    .ad = eAdReward::FindFriend,
    .enter = BiUtil::GameEventLookTroubleEnterLevel,
    .result = BiUtil::GameEventLookTroubleExitLevel,
    .head = BiUtil::GameEventLookTroubleHead,
    .reason = BiUtil::ItemChangeReason::LookTrouble,
    .key = "FindFriend",
    .icon = "FindFriend",
    .entry = "UIMain_Button_FindFriend_Icon",
    .name = "UI_littlegame_enter_findfriend",
    .atlas = "FindFriendAtlas",
    .next = GuideTargetType::FindFriendContinueBtn,
    .won = GuideTrigger::FindFriendSucOpen,
    .android = {&Game::Global::FindFriendInstallAtAndroid, &Game::Global::FindFriendInstallAndroidBefore},
    .ios = {&Game::Global::FindFriendInstallAtIos, &Game::Global::FindFriendInstallIosBefore},
    .includesEndTime = false,
    .remindsLocked = true};
static const bool joined = RegisterMiniGame<Model>(kGame);

namespace {

// Colours the objects violet, as if it were night. Those that are found light up.
std::shared_ptr<Material> Night() {
  [[maybe_unused]] static const bool known = AddShader("Night", "", R"(
    float light = dot(picture.rgb, vec3(0.30, 0.55, 0.15)) / max(picture.a, 0.001);
    return vec4(mix(vec3(0.33, 0.22, 0.62), vec3(0.84, 0.78, 1.0), light) * picture.a, picture.a);)");
  static const auto night = std::make_shared<Material>("Night");
  return night;
}

}  // namespace

void FindFriendTarget::Show(bool colored) {
  Look("Whited")->node()->SetActive(!colored);
  Look("Colored")->node()->SetActive(colored);
}
void FindFriendTarget::FadeOnColor(float seconds) {
  auto colored = Look("Colored");
  colored->node()->SetActive(true);
  colored->SetAlpha(0);
  Change(colored, &Graphic::Alpha, &Graphic::SetAlpha, 1, seconds).SetEase(Ease::Linear).OnComplete({this, [this] {
                                                                                                       Show(true);
                                                                                                     }});
}

FindFriendGame::FindFriendGame(Node& level) : level_(&level) {
  level.CollectBelow(targets_);
  level.CollectBelow(things_);
  std::ranges::reverse(things_);
  for (auto& thing : things_)
    if (thing->node()->Name() != "Colored") thing->material = Night();
  for (auto& target : targets_) target->Show(false);
}
Ref<Image> FindFriendGame::ThingAt(Vec3 at) const {
  for (auto& thing : things_) {
    // A picture without outlines is the background, which lets taps through.
    if (!thing->node()->ActiveSelf() || !*thing->sprite || (*thing->sprite)->outlines.empty()) continue;
    if (thing->Contains(thing->node()->ToLocal(at).xy())) return thing;
  }
  return nullptr;
}
Ref<FindFriendTarget> FindFriendGame::TargetAt(Vec3 at) const {
  auto thing = ThingAt(at);
  return thing ? thing->node()->GetAbove<FindFriendTarget>() : nullptr;
}
FindFriendTargetResult FindFriendGame::FindTarget(Vec3 at, Ref<FindFriendTarget>& target) {
  const auto found = [this](auto& one) { return std::ranges::find(found_, one) != found_.end(); };
  target = TargetAt(at);
  // A tap between the objects counts for a target close by, preferably for one that hasn't been found yet.
  if (!ThingAt(at))
    for (float away : {18.f, 34.f, 50.f})
      for (float turn = 0; turn < 360; turn += 30) {
        const Vec3 way{std::cos(turn / kDegrees) * away, std::sin(turn / kDegrees) * away, 0};
        if (auto near = TargetAt(level_->ToWorld(level_->ToLocal(at) + way)); near && (!target || found(target)))
          target = near;
      }
  if (!target) return FindFriendTargetResult::NonTarget;
  if (found(target)) return FindFriendTargetResult::AlreadyFoundTarget;
  found_.push_back(target);
  return FindFriendTargetResult::FoundNewTarget;
}

}  // namespace FindFriend
