#include "lobby/show_later.h"

#include "core/join_lobby.h"
#include "items/unseen.h"
#include "ui/rewards/reward_views.h"

namespace {

const Unseen& Prizes() {
  static const Unseen prizes("EarlierRuns");
  return prizes;
}
const bool shown = JoinLobby({.name = "EarlierRuns", .pages = kEveryPage, .news = [](LobbyTurn turn) {
                                auto items = Prizes().Take();
                                if (items.empty()) return false;
                                ShowGranted(std::move(items), {}, std::move(turn));
                                return true;
                              }});

}  // namespace

void ShowLater(const std::vector<ItemData>& won) {
  for (auto& item : won) Prizes().Add(item);
}
void DontShowLater(const std::vector<ItemData>& won) { Prizes().Take(won); }
