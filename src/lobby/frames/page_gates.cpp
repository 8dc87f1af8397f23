#include <algorithm>

#include "core/event_dispatcher.h"
#include "core/services/texts_service.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "ui/red_points/red_point_center.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

using Type = UILobbyNavigationBarViewUIType;

// A button that opens a page as a window, because the lobby for both games has no tab for it. The button is hidden
// until the page is registered.
template <Type page>
class PageGate : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    EventDispatcher::Instance().Listen(this, &PageGate::OnRedPoint);
    LobbyEntry::OnViewOpen(std::move(param));
  }

 private:
  bool Shown() override { return FindLobbyPage(page) && FindLobbyPage(page)->popup; }
  LobbyFace Face() override {
    return {.text = Texts::Get().Get(page == Type::Team ? "&key.UI_lobby_team" : "&key.UI_lobby_top"),
            .claim = waits_ < 0,
            .stock = std::max(0, waits_)};
  }
  void OnTap() override { UIViewSystem::Instance()->Open(*FindLobbyPage(page)->popup); }
  void OnRedPoint(const RedPointEvent& point) {
    if (page != Type::Team || point.Index != RedPointEvent::kTeam) return;
    waits_ = point.Value;
    Refresh();
  }
  int32_t waits_ = 0;  // below 0: badge without a number
};

const bool joined =
    RegisterLobbyEntry({"ButtonTeam", &kViewKind<PageGate<Type::Team>>, kTMatchPage, nullptr, "team", "blue"}) &&
    RegisterLobbyEntry({"ButtonRank", &kViewKind<PageGate<Type::Rank>>, kTMatchPage, nullptr, "trophy", "orange"});

}  // namespace
