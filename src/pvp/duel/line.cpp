#include "pvp/duel/line.h"

#include <cmath>
#include <set>

#include "config/t_match_config_manager.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/told.h"
#include "core/settings/configuration_controller.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "launch/detect_net_system.h"
#include "net/network_system.h"
#include "net/protocol/pvp_api.pb.h"
#include "pvp/duel/duel.h"
#include "pvp/event/duel_event.h"

using namespace engine;

namespace {
constexpr int kMostFrames = 100;  // in one message
constexpr size_t kMostToys = 300;
constexpr float kFarthest = 12;

template <class T>
T Read(const wire::CommonServerPushPackage& package) {
  T message;
  if (!message.ParseFromString(package.data())) LogFault("a duel's push can't be read: " + package.type());
  return message;
}
void Write(Vec3 from, wire::MatchVector3& to) {
  to.set_x(from.x);
  to.set_y(from.y);
  to.set_z(from.z);
}
Vec3 Read(const wire::MatchVector3& from) { return {from.x(), from.y(), from.z()}; }
bool Sound(Vec3 v, float most) {
  return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z) && v.Length() <= most;
}
// Returns null if the layout is impossible, for example because it contains an unknown toy or the same one twice.
std::shared_ptr<Places> ReadPlaces(const wire::PSyncLayoutInfo& message) {
  auto places = std::make_shared<Places>(Places{message.lvl_id(), {}});
  std::set<int32_t> uids;
  if (size_t(message.items_size()) > kMostToys) return nullptr;
  for (auto& item : message.items()) {
    const LaidToy toy{item.item_id(), item.game_object_id(), Read(item.pos()), Read(item.rot())};
    if (toy.uid < 1 || toy.uid > int32_t(kMostToys) || !uids.insert(toy.uid).second || !Sound(toy.at, kFarthest) ||
        !Sound(toy.angles, 1e4f) || !TMatchConfigManager::Instance()->GetItem(toy.id))
      return nullptr;
    places->toys.push_back(toy);
  }
  return places;
}
void Dispatch(const char* event) { EventDispatcher::Instance().DispatchEvent(event); }
void Say(const Message& message) { NetworkSystem::Instance()->Send(ESessionType::EST_C2Fight, message); }
}  // namespace

DuelLine::DuelLine(Duel& duel, const std::string& address)
    : duel_(duel), done_(std::make_unique<wire::CUploadFrames>()) {
  auto net = NetworkSystem::Instance();
  net->DestorySession(ESessionType::EST_C2Fight);  // the connection of the last duel
  DetectNetSystem::Instance()->Open(ESessionType::EST_C2Fight, "&key.UI_POPUP_EXIT_BUTTON_Exit",
                                    {this, [this] { duel_.Leave(); }});
  auto& session = net->CreateSession(ESessionType::EST_C2Fight, address,
                                     ConfigurationController::Instance().APIServerSecret(), "/socket.io/");
  session_ = &session;
  session.RegisterPushMsg({this, &DuelLine::OnPush});
  session.OnConnected.Add({this, &DuelLine::OnConnected});
  session.OnDisConnected.Add({this, &DuelLine::OnLost});
  session.OnReConnected.Add({this, &DuelLine::OnBack});
}
DuelLine::~DuelLine() {
  if (!session_ || !NetworkSystem::Instance()) return;
  Say(wire::CLeaveRoom());
  PVPActivityController::Instance()->CloseFight();
}

// --- sending

void DuelLine::Do(const Operation& operation) {
  auto& frame = *done_->add_frames();
  frame.set_frame(operation.frame);
  auto& command = *frame.add_cmd_list();
  command.set_cmd_type(operation.boost ? wire::COMMAND_TYPE_USE_ITEM : wire::COMMAND_TYPE_PICK);
  command.add_params(operation.boost ? operation.boost : operation.uid);
  if (done_->frames_size() >= kMostFrames) Update();
}
void DuelLine::Update() {
  if (!done_->frames_size()) return;
  Say(*done_);
  done_->clear_frames();
}
void DuelLine::SendPlaces(const Places& places, int32_t frame) {
  Update();  // first sends the operations before it
  wire::CSyncLayoutInfo message;
  message.set_lvl_id(places.source);
  message.set_frame(frame);
  for (auto& toy : places.toys) {
    auto& item = *message.add_items();
    item.set_item_id(toy.id);
    item.set_game_object_id(toy.uid);
    Write(toy.at, *item.mutable_pos());
    Write(toy.angles, *item.mutable_rot());
  }
  Say(message);
}
void DuelLine::SendReady() { Say(wire::CNotifyResLoadComplete()); }
void DuelLine::SendResult(DuelEnd end, int32_t frame) {
  Update();
  DebugUtil::Log("结束，发送比赛结果{0}, frame: {1}", int32_t(end), frame);
  wire::CNotifyMatchResult message;
  message.set_result_type(wire::MatchResultType(int32_t(end)));
  message.set_frame(frame);
  Say(message);
}

// --- receiving

void DuelLine::OnConnected(WebSocketSession&) {
  Say(wire::CEnterRoom());
  duel_.Hold(false);
  Dispatch(EventName::PVP_FIGHT_CONNECTED);
}
void DuelLine::OnLost(WebSocketSession&) {
  duel_.Hold(true);
  Dispatch(EventName::PVP_FIGHT_DISCONNECT);
}
void DuelLine::OnBack(WebSocketSession&) {
  duel_.Hold(false);
  Dispatch(EventName::PVP_FIGHT_RESCONNECT);
}
void DuelLine::OnPush(const wire::CommonServerPushPackage& package) {
  const uint64_t me = OwnInfo().playerId;
  const std::string& type = package.type();
  if (type != "PFrameDataSync") DebugUtil::Log("[FightSession] : {0}", type);  // those come with each tap
  if (type == "PEnterRoomSuccess") {
    const auto entered = Read<wire::PEnterRoomSuccess>(package);
    for (auto [id, state] : entered.player_state())
      if (id != me) return duel_.OnEnterRoom(state == wire::PLAYER_STATE_LEAVE, state == wire::PLAYER_STATE_INIT);
  } else if (type == "PResLoadComplete") {
    duel_.OnReady(Read<wire::PResLoadComplete>(package).timestamp());
  } else if (type == "PFrameDataSync") {
    const auto done = Read<wire::PFrameDataSync>(package);
    for (auto& frame : done.frames()) {
      if (frame.player_id() == me) continue;
      if (!frame.cmd_list_size() || !frame.cmd_list(0).params_size()) {
        LogFault(Format("operation {0} of player {1} is empty", frame.frame(), frame.player_id()));
        continue;
      }
      const int32_t what = frame.cmd_list(0).params(0);
      const bool boost = frame.cmd_list(0).cmd_type() == wire::COMMAND_TYPE_USE_ITEM;
      duel_.Rival().Add({frame.frame(), boost ? 0 : what, boost ? what : 0});
    }
  } else if (type == "PSyncLayoutInfo") {
    const auto layout = Read<wire::PSyncLayoutInfo>(package);
    if (layout.player_id() == me) return;
    if (auto places = ReadPlaces(layout))
      duel_.OnPlaces(places, layout.frame());
    else
      LogFault("a duel's layout is damaged");  // this device builds its own board after a while
  } else if (type == "PPlayerStateChange") {
    const auto change = Read<wire::PPlayerStateChange>(package);
    if (uint64_t(change.player_id()) != me)
      duel_.OnOtherState(change.state() == wire::PLAYER_STATE_OFFLINE, change.state() != change.pre_state());
  } else if (type == "PBattleOver") {
    const uint64_t winner = Read<wire::PBattleOver>(package).winner_id();
    DebugUtil::Log("收到战斗结束通知, 赢家ID为：{0}", winner);
    duel_.OnVerdict(winner == me, winner != me && winner != 0);
  } else if (type == "PRoomDeleted") {
    duel_.OnRoomDeleted();
  }
}
