#include "social/team/helps.h"

#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/item_types.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "net/api_manager.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/team_api.pb.h"
#include "social/player_look.h"
#include "social/team/chat.h"
#include "social/team/chat_card.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "storage/taken.h"
#include "ui/fly/fly_system.h"
#include "ui/sound_player.h"

using namespace engine;

namespace {

const bool joined =
    RegisterChatSource("Help", []() -> ChatSource& { return TeamChat::Instance()->Source<HelpRequests>(); });
int64_t Self() { return int64_t(*GetStorage<StorageCommon>().playerId); }
auto& Unpaid() { return GetStorage<StorageTaken>().unpaidHelps; }
TeamHelp Read(const wire::HelpInfo& info) {
  TeamHelp help{{info.help_id(), info.player_id(), info.timestamp()},
                info.player_name(),
                info.player_extra(),
                info.target_count(),
                {}};
  help.helpers.assign(info.helpers().begin(), info.helpers().end());
  return help;
}

}  // namespace

Task<> HelpRequests::Ask() {
  for (int64_t id : Unpaid().ConvertAll([](int64_t id) { return id; })) SendHelp(id, {}).Detach();
  wire::CGetHelpList ask;
  ask.set_team_id(TheTeam().TeamId());
  const int32_t moves = TheTeam().Moves();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!TheTeam().Counts(answer, moves)) co_return;
  std::vector<TeamHelp> listed;
  for (auto& info : answer->help_list()) listed.push_back(Read(info));
  TheTeam().SetCanHelp(
      int32_t(std::ranges::count_if(listed, [](auto& help) { return help.from != Self() && !help.IsHelped(Self()); })));
  if (posts_.Take(std::move(listed))) Changed(false);
}
Task<> HelpRequests::AskHelp() {
  if (!TheTeam().HasTeam()) co_return;
  wire::CAskHelp ask;
  ask.set_team_id(TheTeam().TeamId());
  const int32_t moves = TheTeam().Moves();
  const Guard waits = TheTeam().ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!TheTeam().Arrives(answer, moves) || !answer->has_help_info()) co_return;
  posts_.Replace(Read(answer->help_info()));
  TheTeam().SetNextAskHelp(answer->next_ask_help_timestamp());
  BiUtil::SendGameEvent(BiUtil::GameEventTeamAskLives, TheTeam().TeamName(), TheTeam().MemberCount());
  EventDispatcher::Instance().DispatchEvent(TeamAskHelpSuccessEvent());
  Changed(true);
  TeamChat::Instance()->AskSoon();
}
Task<> HelpRequests::SendHelp(int64_t id, std::optional<Vec2> from) {
  if (!TheTeam().HasTeam() || !sent_.insert(id).second) co_return;
  if (!Unpaid().Contains(id)) Unpaid().Add(id);
  Changed(false);
  wire::CSendHelp gift;
  gift.set_help_id(id);
  gift.set_player_name(TheTeam().PlayerName());
  const int32_t moves = TheTeam().Moves();
  const auto answer = co_await APIManager::Instance().Ask(gift);
  // If others were faster, the player is paid anyway, because they have tapped in time.
  const bool helped = answer || answer.code == wire::TEAM_ALREADY_HELPED_ERROR;
  if (!helped) sent_.erase(id);
  const bool decided = answer || answer.code >= wire::TEAM_NOT_EXIST_ERROR;  // otherwise the answer may have been lost
  const bool pays = decided && Unpaid().Remove(id) && helped;
  if (pays) {
    Currency::Get().Add(ResourceId::Coin, 1, {.reason = BiUtil::ItemChangeReason::Team});
    EventDispatcher::Instance().DispatchEvent(TeamSendHelpSuccessEvent());
  }
  if (!from) co_return Changed(false);  // the list that is requested at the same time shows the rest

  TeamChat::Instance()->AskSoon();  // there may be a message of thanks, or others were faster, or the answer was lost
  if (pays) {
    auto& fly = FlySystem::Instance();
    PlayUISound("Yx_Reward_coin");
    fly.FlyItem(kCoinItem, 1, *from, fly.PlaceOf(fly.GetTargetTransform(kCoinItem)), nullptr, false);
  }
  if (!TheTeam().Arrives(answer, moves)) co_return Changed(false);
  if (auto* help = posts_.Find(id)) {
    BiUtil::SendGameEvent(BiUtil::GameEventTeamHelpLives, TheTeam().TeamName(), TheTeam().MemberCount(),
                          help->helpers.size());
    help->helpers.push_back(Self());
    if (int32_t(help->helpers.size()) >= help->target) posts_.Close(id);
  }
  TheTeam().SetCanHelp(TheTeam().CanHelp() - 1);
  Changed(false);
}

void HelpRequests::Fill(Ref<Node> item, const ChatRow& row) {
  auto* help = posts_.Find(row.id);
  if (!help) return;
  FillChatCard(item, row.from,
               {.name = help->name,
                .look = help->look,
                .done = int32_t(help->helpers.size()),
                .of = help->target,
                .open = !help->IsHelped(Self()) && !sent_.contains(row.id),
                .press = {this, [this, id = row.id, item] {
                            SendHelp(id, item->FindDeep("CardButton")->WorldPosition().xy()).Detach();
                          }}});
}
