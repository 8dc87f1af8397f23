#include "lobby/in_sight.h"

#include <cmath>
#include <optional>

#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "engine/ui/scroll_view.h"
#include "lobby/guide/guide_sub_system.h"
#include "ui/view_helpers.h"

using namespace engine;

namespace {

constexpr double kFlight = 2;  // seconds: the longest flight, and a moment to see where it ended

// Scrolls a column of the lobby back some time after BringIntoSight has moved it:
//   <ScrollView add="ComesBack"/>
class ComesBack : public Component {
 public:
  float At() const { return Content().AnchoredPosition().y; }
  void Leave(float place) {
    if (!away_ && !back_.Alive()) home_ = place;
    back_.Kill();
    away_ = At();
    since_ = Time().realNow;
  }
  void OnFrame(float) override {
    if (back_.Alive() && node()->Get<ScrollView>()->Dragging()) back_.Kill();
    if (!away_) return;
    if (std::abs(At() - *away_) > 1) return away_.reset();  // the player has scrolled it, or it has become shorter
    if (!GuideSubSystem::Instance()->GetCurGuideId().empty()) since_ = Time().realNow;
    if (Time().realNow - since_ < kFlight) return;
    away_.reset();
    back_ = Change(&Content(), &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition,
                   Vec2{Content().AnchoredPosition().x, home_}, 0.3f);
  }

 private:
  UIRect& Content() const { return RectOf(node()->Get<ScrollView>()->Content()); }
  std::optional<float> away_;  // where BringIntoSight has scrolled the column to; nullopt: it hasn't
  float home_ = 0;
  double since_ = 0;
  Tween back_;
};
GAME_COMPONENT(ComesBack);

}  // namespace

void BringIntoSight(const Ref<Node>& target) {
  auto list = target ? target->GetAbove<ScrollView>() : nullptr;
  if (!list) return;
  auto column = list->node()->Get<ComesBack>();
  const float before = column ? column->At() : 0;
  *list->vertical ? CommonUtils::ScrollToCenter(list, target) : CommonUtils::ScrollToCenter_W(list, target);
  if (column) column->Leave(before);
}
