// The player earns coins for friends who join through the player's link and reach a certain level.
#include "assets/helpers/share_utils.h"
#include "config/filled_text.h"
#include "config/game_system_config_manager.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/debug_util.h"
#include "core/event_dispatcher.h"
#include "core/events/match.h"
#include "core/join_lobby.h"
#include "core/services/attribution_service.h"
#include "core/services/team_service.h"
#include "engine/data/text.h"
#include "engine/platform/platform.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "net/api_manager.h"
#include "net/protocol/account.pb.h"
#include "progress/clock.h"
#include "progress/match_model.h"
#include "progress/new_player.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "storage/taken.h"
#include "ui/popup.h"
#include "ui/view_system.h"
#include "ui/widgets/disable_briefly.h"

using namespace engine;

namespace {

const GameSystem::Global& Rules() { return GameSystemConfigManager::Instance()->GlobalConfig(); }
bool IsOpen() { return TMatchModel::GetMainLevel() >= Rules().InviteUnlock && ShareUtils::CanShare(); }

class InviteMainPopup : public UIPopup {
 public:
  static constexpr Address<InviteMainPopup> kAddress{"UIInvite/UIInviteMain"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    if (Rules().InviteReward1.size() > 1) reward_->SetText("x" + std::to_string(Rules().InviteReward1[1]));
    desc_->SetText(FilledText("&key.UI_invite_friends_desc2", Rules().InviteRewardLevel));
  }

 private:
  void OnInvite() {
    DisableBriefly(invite_, 1);
    const std::string tracker = Attribution::Get().TrackerUrl("Invite");
    if (!IsOpen() || tracker.empty()) return;
    auto& own = GetStorage<StorageCommon>();
    Platform::Get().Share({.text = tracker + Format("?network=Invite&campaign={0}&adgroup={1}&label={2}", *own.deviceId,
                                                    *own.adjustId, *own.playerId),
                           .title = LocalizationManager::Instance().GetLocalizedString("&key.UI_invite_friends_desc")});
  }
  Bound<Label> reward_{this, "NumberText"};
  Bound<Label> desc_{this, "DescText_1"};
  Bound<Button> invite_{this, "InviteButton", &InviteMainPopup::OnInvite};
};
GAME_VIEW(InviteMainPopup);

class InviteGateView : public LobbyEntry {
  bool Shown() override { return IsOpen(); }
  void OnTap() override { UIViewSystem::Instance()->Open<InviteMainPopup>(); }
  LobbyFace Face() override {
    return {.text = LocalizationManager::Instance().GetLocalizedString("&key.UI_invite_button")};
  }
};

class InviteController : public GlobalSystem<InviteController>, public IInitable {
 public:
  void Init() override {
    EventDispatcher::Instance().AddEventListener(EventName::TMATCH_GAME_WIN, this, &InviteController::OnGameWin);
  }
  bool TryPop(LobbyTurn turn) {
    auto& last = GetStorage<StorageGlobal>().inviteLastTime;
    return IsOpen() && IsNewPlayer() && HasCooledDown(last, Rules().InvitePopCd) &&
           OpenInTurn<InviteMainPopup>(std::move(turn)) && NoteNow(last);
  }

 private:
  enum : int32_t { kNone, kReached, kReported };  // StorageTaken::invitation
  static Stored<int32_t>& State() { return GetStorage<StorageTaken>().invitation; }
  void OnGameWin() {
    const bool reached = TMatchModel::GetMainLevel() == Rules().InviteRewardLevel;
    if (reached && State() == kNone && !GetStorage<StorageCommon>().inviteCode->empty()) State() = kReached;
    if (State() == kReached) Report().Detach();
  }
  // Tells the server that this player has reached the level, so that it pays the player who invited them. Repeated with
  // each won level until the server has answered.
  Task<> Report() {
    wire::CInviteFinished news;
    news.set_invite_code(*GetStorage<StorageCommon>().inviteCode);
    news.set_invitee_name(Team::Get().PlayerName());
    const auto answer = co_await APIManager::Instance().Ask(news);
    if (!answer)
      co_return DebugUtil::LogError("[Invite]上报服务器失败，erroCode:{0},errmsg:{1}", int32_t(answer.code),
                                    answer.text);
    State() = kReported;
  }
};
GAME_SYSTEM(InviteController);

const bool joined = RegisterLobbyEntry({"ButtonInvite", &kViewKind<InviteGateView>, kClassicPage | kTMatchPage, nullptr,
                                        "share", "green"}) &&
                    JoinLobby({.name = "Invite", .invites = [](LobbyTurn turn) {
                                 return InviteController::Instance()->TryPop(std::move(turn));
                               }});

}  // namespace
