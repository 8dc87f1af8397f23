#include "config/filled_text.h"
#include "core/composition.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/scene/template.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/common/level_state.h"
#include "minigames/findfriend/find_friend.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

namespace FindFriend {
namespace {

constexpr float kFade = 0.15f;

class FindFriendGameView : public LevelScreen {
 public:
  static constexpr Address<FindFriendGameView> kAddress{"UILittleGame/UILittleGameLevelMain"};
  static ViewParam Sample() {
    static const MiniGameLevel level{.Id = 1, .ResourceId = 2, .ShowLevel = "1"};
    return std::make_shared<LevelScreenParam>(kGame, level);
  }

 private:
  void Begin() override {
    level_ = Instantiate(Format("FindFriend/Level/Level_{0}", Level().ResourceId), &Board());
    if (!level_) throw std::runtime_error("no such level");
    game_.emplace(*level_);
    if (game_->GetAllTargets().empty()) throw std::runtime_error("nothing to look for");
    auto own = level_->Get<FindFriendLevel>();
    icon_->SetSprite(own && *own->icon ? *own->icon
                                       : *game_->GetAllTargets()[0]->node()->Find<Image>("Colored")->sprite);
    ShowCount();
    pen_->SetActive(false);
    area_->pressed = {this, &FindFriendGameView::OnTap};
    if (Level().ResourceId != 2) return;
    auto& guides = *GuideSubSystem::Instance();
    if (auto pumpkin = level_->FindDeep("Pumpkin_Guide"))
      guides.RegisterTarget(GuideTargetType::FindFriendGame, pumpkin, "Pumpkin_Guide");
    guides.Trigger(GuideTrigger::FindFriendFirstLevel);
  }
  bool MayRetry() const override { return false; }

  void OnTap(Vec2 at) {
    if (Won() || game_->IsComplete()) return;
    const Vec3 place = Board().ToWorld(Vec3(at));
    Ref<FindFriendTarget> target;
    const auto result = game_->FindTarget(place, target);
    if (result == FindFriendTargetResult::FoundNewTarget) return Found(target, place);
    if (result == FindFriendTargetResult::NonTarget && !busy_) ShowMistake(at, "YX_findfriend_unselected");
  }
  // The tap on the last target books the win. The pen, the colours and the flight to the counter only show it.
  void Found(Ref<FindFriendTarget> target, Vec3 place) {
    AudioSysManager::Instance()->PlaySound("YX_findfriend_selected");
    GuideSubSystem::Instance()->FinishCurrent(GuideTargetType::FindFriendGame);
    if (game_->IsComplete()) Win(1, 2);
    ++busy_;
    Ref<Node> pen = Copy(Ref<Node>(pen_));
    pen->SetWorldPosition(place);
    pen->SetActive(true);
    pen->SetScale(0.3f);
    ScaleTo(pen, 1, 0.25f).SetEase(Ease::OutBack).OnComplete({this, [this, target, pen] {
                                                                Color(target);
                                                                Destroy(pen);
                                                              }});
  }
  void Color(Ref<FindFriendTarget> target) {
    Shake();
    target->FadeOnColor(kFade);
    Ref<Node> thing = target->node();
    const Vec3 scale = thing->Scale();
    Sequence().Append(ScaleTo(thing, scale * 1.2f, 0.12f)).Append(ScaleTo(thing, scale, 0.18f).SetEase(Ease::OutBack));
    Ref<Node> flying = Copy(icon_->node());
    FlySystem::Instance().FlyObject(
        flying, {.from = thing->WorldPosition().xy(), .to = icon_->node()->WorldPosition().xy(), .time = 0.5f},
        {this, [this] {
           ++seen_;
           --busy_;
           ShowCount();
         }});
  }
  void ShowCount() { count_->SetText(ProgressText(seen_, game_->GetAllTargets().size())); }

  Ref<Node> level_;
  std::optional<FindFriendGame> game_;
  int32_t busy_ = 0, seen_ = 0;  // found targets that are still being shown; those that the counter includes

  Bound<DrawArea> area_{this, "Board"};
  Bound<Image> icon_{this, "GoalIcon"};
  Bound<Label> count_{this, "PlanText"};
  Bound<Node> pen_{this, "Pen"};
};
GAME_VIEW(FindFriendGameView);

using StateFindFriendGame = LevelState<FindFriendGameView, kGame>;
GAME_STATE(StateFindFriendGame);

}  // namespace
}  // namespace FindFriend
