#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/activity.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "items/underway.h"
#include "liveops/framework/ending_popup.h"
#include "liveops/offers/crazy_box/crazy_box.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "modes/match/screens/prepare_view.h"
#include "ui/notices/help_popup.h"
#include "ui/rewards/reward_views.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"
#include "ui/widgets/countdown.h"

using namespace engine;

namespace {

CrazyBoxController& Box() { return *CrazyBoxController::Instance(); }

struct Look {
  const char* capsule;
  int32_t box;  // number of its picture in the reward windows
};
Look LookOf(const std::string& color) {
  if (color == "green") return {"CrazyBoxAtlas/capsule_green", 1};
  if (color == "blue") return {"CrazyBoxAtlas/capsule_blue", 2};
  if (color == "purple") return {"CrazyBoxAtlas/capsule_purple", 3};
  return {"CrazyBoxAtlas/capsule_gold", 5};
}

struct CrazyBoxMainParam : UIViewParam {
  CrazyBoxMainParam(bool IsPop, LobbyTurn turn) : UIViewParam(std::move(turn)), IsPop(IsPop) {}
  bool IsPop;
};
// Shows the machine and its task. A capsule opens by itself.
class CrazyBoxMainView : public EndingPopup {
 public:
  static constexpr Address<CrazyBoxMainView> kAddress{"Activities/CrazyBox/UICrazyBoxMain"};
  void OnViewOpen(ViewParam param) override {
    EndingPopup::OnViewOpen(param);
    auto own = std::dynamic_pointer_cast<CrazyBoxMainParam>(param);
    BiUtil::SendGameEvent(BiUtil::GameEventGachaponTaskPage, Box().Task().Config().Id, Box().TaskType(),
                          own && own->IsPop ? "pop" : "click");
    EventDispatcher::Instance().AddEventListener(EventName::CrazyBoxTaskUpdate, this, &CrazyBoxMainView::Refresh);
    if (!Box().CanClaim()) return;
    ShowTask();
    Draw().Detach();
  }

 protected:
  void Refresh() override {
    ShowTime();                       // a late payment may have added time
    if (!drawing_.Any()) ShowTask();  // while the capsule is drawn, keep showing the task that earned it
  }
  bool IsUsefulAt(uint64_t) override { return drawing_.Any() || Box().LeftMs() > 0 || Box().CanClaim(); }

 private:
  void ShowTime() override {
    if (const int64_t left = Box().LeftMs(); left > 0)
      time_->Until(int64_t(ServerTime::Get().NowMs()) + left, {this, &CrazyBoxMainView::ShowTime});
    else
      time_->SayOver();
  }
  // Fills the bar from the progress that the player saw last.
  void ShowTask() {
    constexpr float kGrows = 0.5f;  // seconds
    auto& task = Box().Task();
    plan_->SetActive(Box().HasTask());
    task_->SetText(task.Desc());
    capsule_->node()->SetActive(Box().CanClaim());
    const int32_t now = std::min(task.Current(), task.Target()), from = Box().TakeShown();
    if (from == now && grows_.Alive()) return;
    auto show = [this, target = task.Target()](float done) {
      bar_->SetValue(done / float(std::max(1, target)));
      count_->SetText(Format("{0}/{1}", int32_t(done), target));
    };
    show(float(from));
    if (from < now) grows_ = Count(float(from), float(now), kGrows, {this, show});
  }
  Task<> Draw() {
    TouchLock still;
    auto drawing = drawing_.Take();
    auto prize = Box().TryGetReward();
    if (!prize) co_return;
    const Underway gifts(prize->items);
    const Look look = LookOf(prize->color);
    capsule_->SetSprite(look.capsule);
    PlayUISound("YX_crazybox_work");
    for (float turn : {8.f, -8.f, 7.f, -7.f, 5.f, 0.f}) co_await RotateTo(machine_, {0, 0, turn}, 0.12f);
    PlayUISound("YX_crazybox_open");
    ShowGranted<UIGetGradeRewardView>(std::move(prize->items), {.reason = BiUtil::ItemChangeReason::GachaponTaskReward},
                                      {}, look.box);
    drawing.Release();
    Refresh();
  }
  void OnPlay() {
    DoViewClose();
    if (Box().HasTask()) UITMatchLevelPrepareView::TryToOpen(false, std::move(turn_));
  }
  void OnHelp() { HelpPopup::Show("Activities/CrazyBox/UICrazyBoxHelp"); }
  void OnClose() { DoViewClose(); }

  Holds drawing_;
  Tween grows_;
  Bound<Countdown> time_{this, "Root/Countdown"};
  Bound<Node> machine_{this, "Root/Machine"};
  Bound<Image> capsule_{this, "Root/Machine/Capsule"};
  Bound<Node> plan_{this, "Root/Plan"};
  Bound<Label> task_{this, "Root/Plan/Text"};
  Bound<Slider> bar_{this, "Root/Plan/Bar"};
  Bound<Label> count_{this, "Root/Plan/Bar/Text"};
  Bound<Button> play_{this, "Root/PlayButton", &CrazyBoxMainView::OnPlay};
  Bound<Button> help_{this, "Root/HelpButton", &CrazyBoxMainView::OnHelp};
  Bound<Button> close_{this, "Root/CloseButton", &CrazyBoxMainView::OnClose};
};
GAME_VIEW(CrazyBoxMainView);

class CrazyBoxGateView : public LobbyEntry {
 private:
  std::string_view RefreshEvent() override { return EventName::CrazyBoxTaskUpdate; }
  bool Shown() override { return Box().CanShow(); }
  LobbyFace Face() override {
    const float part = float(Box().Task().Current()) / float(std::max(1, Box().Task().Target()));
    return {.leftMs = Box().LeftMs(), .claim = Box().CanClaim(), .part = Box().CanClaim() ? 1 : part};
  }
  int32_t TakeGained() override { return Box().TakeGained(); }
  void OnTap() override { OpenCrazyBox(false); }
};

const bool joined = RegisterLobbyEntry({"ButtonCrazyBox", &kViewKind<CrazyBoxGateView>, kClassicPage | kTMatchPage,
                                        nullptr, "surprise", "blue"}) &&
                    JoinLobby({.name = "CrazyBox", .prize = &OfferCapsule});

}  // namespace

bool OfferCapsule(LobbyTurn turn) { return Box().CanShow() && Box().CanClaim() && OpenCrazyBox(true, std::move(turn)); }
bool OpenCrazyBox(bool bySelf, LobbyTurn turn) {
  return bool(
      UIViewSystem::Instance()->Open<CrazyBoxMainView>(std::make_shared<CrazyBoxMainParam>(bySelf, std::move(turn))));
}
