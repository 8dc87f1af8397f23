#include "minigames/findfriend/find_friend.h"

#include <algorithm>

#include "engine/motion/tween.h"
#include "minigames/hub/little_game_manager.h"

using namespace engine;

namespace FindFriend {

GAME_COMPONENT(FindFriendTarget);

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
    .lastCounts = false,
    .remindsLocked = true};
static const bool joined = RegisterMiniGame<Model>(kGame);

namespace {

// Night lies over the shelf: all things are violet, until one is found and lights up.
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

FindFriendGame::FindFriendGame(Node& level) {
  level.CollectBelow(targets_);
  level.CollectBelow(things_);
  std::ranges::reverse(things_);
  for (auto& thing : things_)
    if (thing->node()->Name() != "Colored") thing->material = Night();
  for (auto& target : targets_) target->Show(false);
}
Ref<FindFriendTarget> FindFriendGame::TargetAt(Vec3 at) const {
  for (auto& thing : things_) {
    // What has no outlines lies behind all, and lets taps through.
    if (!thing->node()->ActiveSelf() || !*thing->sprite || (*thing->sprite)->outlines.empty()) continue;
    if (thing->Contains(thing->node()->ToLocal(at).xy())) return thing->node()->GetAbove<FindFriendTarget>();
  }
  return nullptr;
}
FindFriendTargetResult FindFriendGame::FindTarget(Vec3 at, Ref<FindFriendTarget>& target) {
  target = TargetAt(at);
  if (!target) return FindFriendTargetResult::NonTarget;
  if (std::ranges::find(found_, target) != found_.end()) return FindFriendTargetResult::AlreadyFoundTarget;
  found_.push_back(target);
  return FindFriendTargetResult::FoundNewTarget;
}

}  // namespace FindFriend
