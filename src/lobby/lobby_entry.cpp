#include "lobby/lobby_entry.h"

#include "assets/helpers/time_text.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/lobby.h"
#include "core/services/currency_service.h"
#include "economy/clock.h"
#include "ui/fly/fly_system.h"

void LobbyEntry::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  RefreshOn(ActivityUpdateEvent::kName);
  RefreshOn(EventName::LobbyRefreshShow);
  if (auto tick = TimeTickModel::Instance())
    tick->Register({this, &LobbyEntry::Refresh});
  else
    Refresh();
}
void LobbyEntry::RefreshOn(std::string_view event) {
  EventDispatcher::Instance().AddEventListener(event, this, &LobbyEntry::Refresh);
}

void LobbyEntry::Refresh() {
  const bool shown = Shown();
  SceneObject()->SetActive(shown);
  if (!shown) return;
  const int64_t left = LeftMs();
  std::string text = Text();
  if (text.empty() && left > 0) text = CommonUtils::FormatLongToTimeStr(left, false);
  if (text_) text_->SetText(text);
  if (badge_) badge_->SetActive(HasClaim());
}
void LobbyEntry::Tapped() {
  if (const int32_t level = OpensAt(); Currency::Get().MainLevel() < level)
    return FlySystem::Instance().ShowTip(LocalizationManager::Instance().GetLocalizedStringWithFormat(
        "&key.UI_common_function_locked_tip", std::to_string(level)));
  OnTap();
}
