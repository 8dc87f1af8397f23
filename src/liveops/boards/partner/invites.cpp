#include "liveops/boards/partner/invites.h"

#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/services/analytics_service.h"
#include "core/services/texts_service.h"
#include "items/player_info.h"
#include "liveops/boards/partner/partner.h"
#include "liveops/framework/contests.h"
#include "net/api_manager.h"
#include "net/protocol/error_code.pb.h"
#include "net/protocol/team_api.pb.h"
#include "social/player_look.h"
#include "social/team/chat.h"
#include "social/team/chat_card.h"
#include "social/team/team_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

namespace {

enum InviteState : int32_t { kNone, kSending, kInvited };

const bool joined = RegisterChatSource("Partner", []() -> ChatSource& { return PartnerInvites::Instance(); });
void Tip(const char* text) { FlySystem::Instance().ShowTip(Texts::Get().Get(text)); }
PartnerInvite Read(const wire::PartnerInviteInfo& info) {
  return {{info.invite_id(), info.player_id(), info.timestamp()}, info.player_name(), info.player_extra()};
}
PartnerInvite RobotFrom(const RobotLook& look) {
  StoragePlayerInfo info;
  info.avatarId = look.avatar;
  info.frameId = look.frame;
  std::string text = CommonUtils::SerializePlayerExtraInfo(info);
  text.insert(text.size() - 1, std::string(",") + PartnerActivityController::kRobotMark);
  return {{}, look.name, text};
}

}  // namespace

PartnerInvites& PartnerInvites::Instance() { return TeamChat::Instance()->Source<PartnerInvites>(); }

Task<> PartnerInvites::Ask() {
  if (!Pair().IsOnGoing()) {
    if (posts_.Take({})) Changed(false);
    co_return;
  }
  wire::CGetPartnerInviteList ask;
  ask.set_team_id(TheTeam().TeamId());
  ask.set_activity_id(Pair().Run().id);
  const int32_t moves = TheTeam().Moves();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!answer || moves != TheTeam().Moves()) co_return;
  std::vector<PartnerInvite> listed;
  auto record = Pair().Record();
  if (record->sendInviteState == kSending && !sends_)
    record->sendInviteState = kNone;  // the game was closed while sending
  for (auto& info : answer->invite_list()) {
    listed.push_back(Read(info));
    if (IsMe(info.player_id())) record->sendInviteState = kInvited;
  }
  if (posts_.Take(std::move(listed))) Changed(false);
}
void PartnerInvites::Forget() {
  posts_.Forget();
  if (Pair().HasTables() && !Pair().HasPartner()) Pair().Record()->sendInviteState = kNone;
}
Task<> PartnerInvites::Invite() {
  if (!TheTeam().HasTeam()) {
    Tip("&key.UI_partner_joinTeam");
    co_return;
  }
  if (!Pair().IsOnGoing() || Pair().Record()->sendInviteState != kNone) co_return;
  Pair().Record()->sendInviteState = kSending;
  sends_ = true;
  wire::CSendPartnerInvite invite;
  invite.set_activity_id(Pair().Run().id);
  const auto answer = co_await APIManager::Instance().Ask(invite);
  sends_ = false;
  Pair().Record()->sendInviteState = answer ? kInvited : kNone;
  if (!answer) co_return Tip("&key.UI_partner_inviteFailed");
  Tip("&key.UI_partner_sendTeam");
  posts_.Replace(Read(answer->info()));
  Changed(true);
  TeamChat::Instance()->AskSoon();
}

Completion<bool> PartnerInvites::Join(const PartnerInvite& who) {
  Completion<bool> done;
  if (!Pair().IsOnGoing() || Pair().HasPartner() || (who.id && !posts_.Find(who.id)))
    done.Set(false);
  else
    Accept(who, done).Detach();
  return done;
}
Task<bool> PartnerInvites::AcceptOn(const char* page, PartnerInvite who) {
  const bool paired = co_await Join(who);
  const std::string team = TheTeam().TeamName();
  BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationAcceptInvitation, team, who.from, page,
                        paired ? "success" : "fail");
  if (!paired && !Pair().HasPartner()) {
    const bool open = !who.id || std::ranges::count(posts_.Listed(), who.id);
    open ? Tip("&key.UI_partner_inviteFailed")
         : FlySystem::Instance().ShowTip(FilledText("&key.UI_partner_gone", who.name));
  }
  if (paired)
    BiUtil::SendGameEvent(BiUtil::GameEventTwoCooperationFormTeamSuccess, team, who.from, "accept_invitation");
  co_return paired;
}
Task<> PartnerInvites::AcceptInChat(PartnerInvite who) {
  if (co_await AcceptOn("team_page", std::move(who)))
    FlySystem::Instance().ShowTip(FilledText("&key.UI_Partner_teamInvitation_notice", Pair().Partner().name));
}
Task<> PartnerInvites::Accept(PartnerInvite who, Completion<bool> done) {
  if (who.id && !accepted_.insert(who.id).second) co_return done.Set(false);
  wire::CAcceptPartnerInvite accept;
  accept.set_activity_id(Pair().Run().id);
  accept.set_invite_id(who.id);
  if (!who.id) {
    accept.set_robot_name(who.name);
    accept.set_robot_extra(who.look);
  }
  const auto answer = co_await APIManager::Instance().Ask(accept);
  accepted_.erase(who.id);
  if (answer) Pair().SetPair(answer->info());
  if (answer || answer.code == wire::TEAM_PARTNER_INVITE_NOT_EXIST_ERROR) {
    if (who.id) posts_.Close(who.id);
    TeamChat::Instance()->AskSoon();
  }
  Changed(false);
  done.Set(bool(answer) && Pair().HasPartner());
}

const PartnerInvite* PartnerInvites::First() const {
  for (int64_t id : posts_.Listed())
    if (auto* invite = posts_.Find(id); !IsMe(invite->from)) return invite;
  return nullptr;
}
int32_t PartnerInvites::Count() const {
  return int32_t(std::ranges::count_if(posts_.Listed(), [&](int64_t id) { return !IsMe(posts_.Find(id)->from); }));
}
void PartnerInvites::AddRows(std::vector<ChatRow>& to) const {
  if (Pair().IsOnGoing()) posts_.AddRows(to);
}
void PartnerInvites::Fill(Ref<Node> item, const ChatRow& row) {
  auto* invite = posts_.Find(row.id);
  if (!invite) return;
  FillChatCard(item, row.from,
               {.name = invite->name,
                .look = invite->look,
                .open = !Pair().HasPartner() && !accepted_.contains(row.id),
                .press = {this, [this, who = *invite] {
                            AcceptInChat(who).Detach();
                            Changed(false);
                          }}});
}

// --- robots

PartnerInvite DrawPartnerRobot() {
  const auto drawn = DrawRobots(1);
  return drawn.empty() ? PartnerInvite() : RobotFrom(drawn[0]);
}
std::vector<PartnerOffer>& PartnerOffers() {
  static std::vector<PartnerOffer> offers;
  static uint64_t drawn = 0;
  const uint64_t now = ServerTime::Get().NowMs();
  if (!offers.empty() && now - drawn < uint64_t(std::max(0, Pair().Base().RobotCd)) * 1000) return offers;
  drawn = now;
  offers.clear();
  for (auto& look : DrawRobots(size_t(std::max(0, Pair().Base().RecommendCnt)))) offers.push_back({RobotFrom(look)});
  return offers;
}
