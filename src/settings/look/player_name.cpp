#include "settings/look/player_name.h"

#include "assets/helpers/text_checks.h"
#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/services/analytics_service.h"
#include "engine/data/text.h"
#include "engine/ui/button.h"
#include "engine/ui/text_input.h"
#include "lobby/guide/guide_sub_system.h"
#include "net/api_manager.h"
#include "net/protocol/team_api.pb.h"
#include "social/team/team_manager.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "ui/popup.h"
#include "ui/widgets/disable_briefly.h"

using namespace engine;

namespace {

StorageTeam& Record() { return GetStorage<StorageTeam>(); }
const char* Fault(const std::string& name) {  // null: it can be used
  const int32_t length = CommonUtils::GetStringLength(name);
  auto& rules = TheTeam().Rules();
  if (length < rules.playerNameMin || length > rules.playerNameMax) return "&key.UI_common_notice1";
  return TeamManager::FaultIn(name);
}

class UiPlayerNameModifyController : public UIPopup {
 public:
  static constexpr Address<UiPlayerNameModifyController> kAddress{"UIGuild/UIGuildRenaming"};
  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(std::move(param));
    NameInput->limit = TheTeam().Rules().playerNameMax;
    NameInput->SetText(before_);
    NameInput->Changed.Add({this, &UiPlayerNameModifyController::OnText});
    Touches::Select(NameInput->node());  // so that the player can type at once
    EventDispatcher::Instance().AddEventListener(TeamNetworkDisconnectEvent::kName, this,
                                                 &UiPlayerNameModifyController::Close);
  }

 protected:
  // A tap that was only meant to close the keyboard doesn't discard what the player has typed.
  Callback<void()> EmptyCloseAction() override {
    return {this, [this] {
              if (NameInput->Text() == before_) Close();
            }};
  }

 private:
  // The first letter replaces a name that was assigned automatically.
  void OnText(const std::string& text) {
    if (std::exchange(written_, true) || !text.starts_with(before_)) return;
    NameInput->SetText(std::string(text.substr(before_.size())));
  }
  void Close() {
    if (!GuideSubSystem::Instance()->IsShowingGuide()) DoViewClose();
  }
  void OnOk() {
    DisableBriefly(saveBtn);
    std::string name(Trim(NameInput->Text()));
    Close();  // a lesson keeps it open
    if (auto* fault = Fault(name)) return TheTeam().Notify(fault);
    PlayerNameModel::Instance().Rename(std::move(name));
  }
  const std::string before_ = Team::Get().PlayerName();
  bool written_ = Record().hasSetPlayerName;
  Bound<Button> close_{this, "Root/CloseButton", &UiPlayerNameModifyController::Close};
  Bound<TextInput> NameInput{this, "Root/InsideGroup/InputFieldBG"};
  Bound<Button> saveBtn{this, "Root/OKButton", &UiPlayerNameModifyController::OnOk};
};
GAME_VIEW(UiPlayerNameModifyController);

}  // namespace

Task<> PlayerNameModel::Ask(std::string name) {
  const std::string before = Team::Get().PlayerName();
  wire::CModifyPlayerName ask;
  ask.set_new_name(name);
  const Guard waits = TheTeam().ShowWait();
  const auto answer = co_await APIManager::Instance().Ask(ask);
  if (!TheTeam().Arrives(answer, TheTeam().Moves())) co_return;
  Record().playerName = name;
  auto& team = TheTeam();
  if (Record().hasSetPlayerName)
    BiUtil::SendGameEvent(BiUtil::GameEventTeamNameChange, team.TeamName(), team.MemberCount(), before, name);
  else
    BiUtil::SendGameEvent(BiUtil::GameEventTeamName, team.TeamName(), team.MemberCount(), name);
  Record().hasSetPlayerName = true;
  EventDispatcher::Instance().DispatchEvent(TeamModifyPlayerNameSuccessEvent());
}
