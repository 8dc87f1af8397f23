#include "minigames/scene/scene_screen.h"

#include <algorithm>

#include "config/filled_text.h"
#include "decoration/transition.h"
#include "engine/data/text.h"
#include "engine/object/loop.h"
#include "ui/audio/audio_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/view_helpers.h"

using namespace engine;

void SceneScreen::OnViewOpen(ViewParam param) {
  if (part_) cells_ = {part_.get()};
  LevelScreen::OnViewOpen(std::move(param));
}
Task<bool> SceneScreen::PlayScene(Ref<Node> root, SceneScript script) {
  if (!root) co_return false;
  root_ = root;
  done_ = false;
  scene_ = New<ScriptedScene>(root, *area_, std::move(script), *this);
  CoinsOrSwitch(false);
  co_await scene_->Play();
  ShowFireworks(false);
  co_return true;
}
void SceneScreen::LeaveScene() {
  if (auto scene = std::exchange(scene_, nullptr)) Destroy(root_);
  CoinsOrSwitch(true);
  NoHand();
  for (auto& sound : std::exchange(sounds_, {})) AudioSysManager::Instance()->StopSoundById(sound.id);
  if (std::exchange(covered_, false)) UIViewSystem::Instance()->Close<LoadingTransitionController>();
  ShowFireworks(false);
  bar_->node()->SetActive(false);
  parts_.clear();
  cells_.Clear();
}
Task<> SceneScreen::OnViewClose() {
  LeaveScene();
  return LevelScreen::OnViewClose();
}
void SceneScreen::CoinsOrSwitch(bool coins) {
  if (!coins_) return;
  coins_->SetActive(coins);
  OfferVibrate(!coins);
}
bool SceneScreen::SkipEnding() {
  if (!scene_ || !done_) return false;
  scene_->Hurry();
  return true;
}

void SceneScreen::Progress(float part) {
  bar_->node()->SetActive(true);
  bar_->SetValue(part);
  int32_t left = StepsAt(part), index = 0;
  bool before = true;  // true while all previous parts are done
  cells_.UpdateWith(parts_, [&](const ScenePart& p, Node& cell) {
    const int32_t own = std::clamp(left, 0, p.steps);
    left -= own;
    ++index;
    const bool over = own == p.steps;
    cell.Find<Image>("Icon")->SetSprite(p.icon);
    cell.Find("Now")->SetActive(before && !over);
    cell.Find("Check")->SetActive(over);
    cell.Find<Label>("Text")->SetText(p.alone ? ProgressText(index, parts_.size()) : ProgressText(own, p.steps));
    before = over;
  });
  if (part >= 1 && !std::exchange(done_, true)) OnSceneDone();
}
std::vector<SceneScreen::ScenePart> SceneScreen::PartsOf(const SceneScript& script, const std::string& atlas) {
  std::vector<ScenePart> parts;
  for (size_t i = 0; i < script.groups.size(); ++i)
    parts.push_back({atlas + "/" + script.groups[i]->Icon, int32_t(script.steps[i].size())});
  return parts;
}
void SceneScreen::ShowParts(std::vector<ScenePart> parts) {
  if (part_) parts_ = std::move(parts);
}
int32_t SceneScreen::StepsAt(float part) const {
  int32_t all = 0;
  for (auto& p : parts_) all += p.steps;
  return int32_t(part * float(all) + 0.001f);
}

void SceneScreen::Hand(Vec3 place, float scale, std::optional<Vec3> second) {
  ShowHand(Board().ToLocal(place).xy(), scale);
  secondHand_->SetActive(second.has_value());
  if (!second) return;
  secondHand_->SetWorldPosition(*second);
  secondHand_->SetScale({-scale, scale, 1});  // a left hand
  CommonUtils::KeepOnParent(secondHand_);
}
void SceneScreen::NoHand() {
  HideHand();
  secondHand_->SetActive(false);
}

std::string SceneScreen::AddressOf(const std::string& sound) const {
  std::string bytes;
  const std::string own = ownSounds_ + sound;
  return !ownSounds_.empty() && ReadAssetBytes(SoundClip::kKind, own, bytes) ? own : sound;
}
void SceneScreen::Sound(const std::string& name, bool loop) {
  auto known = std::ranges::find_if(sounds_, [&](auto& s) { return s.name == name && s.loop == loop; });
  if (known == sounds_.end()) known = sounds_.insert(known, {name, AddressOf(name), loop});
  if (auto* going = loop ? AudioManager::Instance().GetAudio(known->id) : nullptr) return going->Resume();
  known->id = AudioSysManager::Instance()->PlaySound(known->address, loop);
}
void SceneScreen::StopSound(const std::string& name) {
  for (auto& sound : sounds_)
    if (sound.name == name) AudioSysManager::Instance()->StopSoundById(std::exchange(sound.id, -1));
}
void SceneScreen::PauseLoopingSounds() {
  for (auto& sound : sounds_)
    if (auto* going = sound.loop ? AudioManager::Instance().GetAudio(sound.id) : nullptr) going->Pause();
}
void SceneScreen::StopLoopingSounds() {
  for (auto& sound : sounds_)
    if (sound.loop) AudioSysManager::Instance()->StopSoundById(std::exchange(sound.id, -1));
}
// Hides the scene while it changes between two steps.
Task<> SceneScreen::Cover(bool on) {
  Sound("yx_common_sweep", false);
  covered_ = true;
  if (on) co_return co_await Curtain::Cover<LoadingTransitionController>();
  co_await Curtain::Uncover<LoadingTransitionController>();
  covered_ = false;
}
