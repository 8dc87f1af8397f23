#include "core/event_dispatcher.h"
#include "core/events/pvp.h"
#include "core/join_lobby.h"
#include "core/services/analytics_service.h"
#include "core/services/server_time_service.h"
#include "core/time/units.h"
#include "liveops/framework/event_entry.h"
#include "lobby/lobby_entries.h"
#include "progress/home_param.h"
#include "pvp/event/duel_event.h"
#include "pvp/event/ranks_view.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

// The lobby's button for duels. After the end, it leads to the prizes of the ranking.
class PVPGateView : public EventEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventEntry::OnViewOpen(std::move(param));
    RefreshOn(EventName::PVPClaimReward);
    Duels().ranks.Came.Add({this, &PVPGateView::Refresh});
  }

 private:
  static constexpr uint64_t kAgain = kMinuteMs;
  LiveEvent& Event() override { return Duels(); }
  std::string Icon() const override { return "duel"; }
  LobbyFace Face() override { return WithTime({.claim = Duels().HasReward()}); }
  // After the end, only shown once the ranking has arrived and lists the player.
  bool Shown() override {
    if (Duels().IsOpen()) return true;
    if (!Duels().InReward() || !Duels().Record()->inRank) return false;
    const uint64_t now = ServerTime::Get().NowMs();
    if (!Duels().ranks.HasOwn() && now - asked_ > kAgain) asked_ = now, Duels().ranks.List().Detach();
    return Duels().ranks.HasOwn();
  }
  void OnTap() override {
    if (!Duels().IsOpen()) return OpenDuelRanks(false);
    BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpPageClick);
    UIViewSystem::Instance()->Open("PvPMatchEntranceView");
  }
  uint64_t asked_ = 0;
};

bool ComesFromDuel(const FsmParamDecoration& from) {
  if (from.FromStateType != FsmStateType::PVP || !Duels().HasTables()) return false;
  OpenDuelRanks(true);
  return true;
}
bool ShowRanks(LobbyTurn turn) { return Duels().HasReward() && (OpenDuelRanks(false, std::move(turn)), true); }
const bool joined =
    RegisterLobbyEntry({"ButtonPVP", &kViewKind<PVPGateView>, kClassicPage | kTMatchPage, nullptr, "duel", "red"}) &&
    JoinLobby({.name = "PVP", .onReturnHome = &ComesFromDuel, .prize = &ShowRanks, .invites = [](LobbyTurn turn) {
                 return Duels().CheckPopUp(std::move(turn));
               }});

}  // namespace
