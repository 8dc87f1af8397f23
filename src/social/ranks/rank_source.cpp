#include "social/ranks/rank_source.h"

#include <algorithm>

#include "core/game.h"
#include "core/services/team_service.h"
#include "engine/data/sort.h"
#include "items/player_info.h"

using namespace engine;

RankPlayerInfo OwnRankInfo(int32_t rank, int32_t score) {
  const auto look = CommonUtils::DeserializePlayerExtraInfo(Team::Get().PlayerLook());
  return {{Team::Get().PlayerName(), look.avatar, look.avatarFrame, look.badge, look.nameEffectEndTime}, rank, score};
}

const RankPlayerInfo& RankList::Own() const {
  static const RankPlayerInfo none;
  return own >= 0 && size_t(own) < rows.size() ? rows[size_t(own)] : none;
}
RankList Ranked(RankPlayerInfo own, std::vector<RankPlayerInfo> others) {
  StableSort(others, [](auto& a, auto& b) { return a.score > b.score; });
  const auto behind = std::ranges::find_if(others, [&](auto& other) { return other.score <= own.score; });
  const auto place = int32_t(behind - others.begin());
  others.insert(behind, std::move(own));
  int32_t rank = 0;
  for (auto& row : others) row.rank = ++rank;
  return {std::move(others), place};
}

Task<bool> RankSource::Open(std::reference_wrapper<const ViewKind> window, std::shared_ptr<RankViewParams> param) {
  auto atHome = [] { return Main::Game() && Main::Game()->IsInDecoration(); };
  auto busy = [] { return UIViewSystem::Instance()->IsTaken(); };
  const bool askedAtHome = atHome(), byItself = bool(param->turn) && !busy();
  auto list = co_await (param->turn ? Peek() : List());
  // Don't open over a level that the player has started in the meantime. A window that the lobby shows by itself must
  // not cover one that the player has opened, either.
  if (!list || (askedAtHome && !atHome()) || (byItself && busy())) co_return false;
  param->ranks = std::move(*list);
  co_return bool(UIViewSystem::Instance()->Open(window.get(), param));
}
