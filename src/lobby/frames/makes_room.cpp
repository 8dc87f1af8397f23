#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/ui/ui_rect.h"
#include "ui/lobby_view.h"

using namespace engine;

namespace {

// Moves its node off the screen while something else needs the room, such as a story or the panel for building, and
// back afterwards:
//   <Row add="MakesRoom" away="0 -462"/>
class MakesRoom : public Component {
 public:
  Setting<Vec2> away;

  void OnStarted() override {
    rest_ = RectOf(node()).AnchoredPosition();
    EventDispatcher::Instance().Listen(this, &MakesRoom::OnShow);
  }

 private:
  void OnShow(const LobbyMainShowStateEvent& event) {
    if (event.enable && IUILobbyView::staysAway.Any()) return;
    move_.Kill();
    move_ = Change(&RectOf(node()), &UIRect::AnchoredPosition, &UIRect::SetAnchoredPosition,
                   event.enable ? rest_ : rest_ + *away, 0.3f);
  }
  Vec2 rest_;
  Tween move_;
};
GAME_COMPONENT(MakesRoom);

}  // namespace
