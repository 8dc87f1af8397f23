#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/join_lobby.h"
#include "core/services/live_events_service.h"
#include "core/services/texts_service.h"
#include "engine/scene/template.h"
#include "engine/ui/ui_rect.h"
#include "items/rewards.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "lobby/mail/mail_model.h"
#include "progress/home_param.h"
#include "ui/notices/notice.h"
#include "ui/popup.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

// Shows one letter and claims its rewards.
class UIMailboxController : public UIPopup {
 public:
  static constexpr Address<UIMailboxController> kAddress{"UIMail/UIMailbox"};
  struct Data : UIViewParam {
    using UIViewParam::UIViewParam;
    MailModel::SystemMail MailData;
  };
  static ViewParam Sample() {
    auto data = std::make_shared<Data>();
    data->MailData = {"sample", "Thank you!", "Here is a little something from all of us.", true, {{1, 100}, {11, 2}}};
    return data;
  }
  static bool Open(LobbyTurn turn) {
    auto* mail = MailModel::Instance().PopMail();
    if (!mail) return false;
    auto data = std::make_shared<Data>(std::move(turn));
    data->MailData = *mail;
    return bool(UIViewSystem::Instance()->Open<UIMailboxController>(data));
  }

  void OnViewOpen(ViewParam param) override {
    UIPopup::OnViewOpen(param);
    mail_ = std::static_pointer_cast<Data>(param)->MailData;
    title_->SetKey(mail_.title);
    message_->SetText(mail_.message);
    FitFrame(*message_, 200);
    rewards_->SetActive(!mail_.rewards.empty());
    cell_->SetActive(false);
    for (auto& reward : mail_.rewards) {
      auto cell = Copy(cell_, rewards_);
      cell->SetActive(true);
      AddChildView<UIItemView>(cell, std::make_shared<ItemViewParam>(reward));
    }
    if (!mail_.rewards.empty()) claimText_->SetKey("&key.UI_mail_claim");
  }

 private:
  Task<> OnClaim() {
    button_->SetInteractable(false);
    // Disable the close button, otherwise the rewards could arrive unseen. But leave it enabled while the first list of
    // events is missing: ClaimMail waits for that list, and nobody knows how long.
    if (LiveEvents::Get().Listed().IsSet()) close_->SetInteractable(false);
    auto mail = mail_;
    mail.rewards = CommonUtils::AsGranted(mail.rewards);
    if (co_await MailModel::Instance().ClaimMail(mail.id)) {
      ShowGranted(mail.rewards, {.reason = BiUtil::ItemChangeReason::Mail}, std::move(turn_));
    } else {
      OpenNotice({.text = "&key.UI_store_common_offlineerr_text", .cross = false});
    }
    DoViewClose();
  }
  void OnButton() { OnClaim().Detach(); }
  void OnClose() { DoViewClose(); }
  MailModel::SystemMail mail_;
  Bound<Label> title_{this, "Root/MailGroup/TitleText"};
  Bound<Label> message_{this, "Root/MailGroup/Text"};
  Bound<Node> rewards_{this, "Root/MailGroup/RewardGroup"};
  Bound<Node> cell_{this, "Root/MailGroup/RewardGroup/UICommonItem"};
  Bound<Button> button_{this, "Root/MailGroup/Button", &UIMailboxController::OnButton};
  Bound<Label> claimText_{this, "Root/MailGroup/Button/Text"};
  Bound<Button> close_{this, "Root/CloseButton", &UIMailboxController::OnClose};
};
GAME_VIEW(UIMailboxController);

class UILobbyMainViewMailBoxButton : public LobbyEntry {
 private:
  std::string_view RefreshEvent() override { return RefreshMailEvent::kName; }
  bool Shown() override { return MailModel::Instance().PopMail(); }
  LobbyFace Face() override { return {.text = Texts::Get().Get("&key.UI_mail_button"), .claim = true}; }
  void OnTap() override { UIMailboxController::Open({}); }
};

// Requests the letters after a login. If the server couldn't be reached, tries again on each return home, because the
// player may have a connection by now.
bool AskServer(const FsmParamDecoration& from) {
  auto& mail = MailModel::Instance();
  if (from.FromStateType == FsmStateType::Login || !mail.Listed()) mail.RequestMailList();
  return false;
}
bool Pop(LobbyTurn turn) {
  auto* mail = MailModel::Instance().PopMail();
  return mail && mail->isPop && UIMailboxController::Open(std::move(turn));
}
const bool joined = RegisterLobbyEntry({"ButtonMailBox", &kViewKind<UILobbyMainViewMailBoxButton>,
                                        kClassicPage | kTMatchPage | kScrewPage, nullptr, "mail", "blue"}) &&
                    JoinLobby({.name = "Mail", .pages = kEveryPage, .onReturnHome = &AskServer, .prize = &Pop});

}  // namespace
