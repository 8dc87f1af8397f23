#include "lobby/lobby_entry.h"

#include <algorithm>

#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/lobby.h"
#include "core/services/currency_service.h"
#include "core/time_text.h"
#include "engine/ui/ui_rect.h"
#include "progress/clock.h"
#include "progress/level_result.h"
#include "ui/fly/fly_system.h"

using namespace engine;

void LobbyEntry::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  RefreshOn(ActivityUpdateEvent::kName);
  RefreshOn(EventName::LobbyRefreshShow);
  if (!ChangesOn().empty()) RefreshOn(ChangesOn());
  if (auto tick = TimeTickModel::Instance())
    tick->Register({this, &LobbyEntry::Refresh});
  else
    Refresh();
}
void LobbyEntry::RefreshOn(std::string_view event) {
  EventDispatcher::Instance().AddEventListener(event, this, &LobbyEntry::Refresh);
}

int32_t LobbyEntry::PlayerLevel() { return Currency::Get().MainLevel(); }

void LobbyEntry::Refresh() {
  if (!SceneObject()) return;  // its page has just gone
  if (shown_ && LevelResult::Unseen()) return;
  const bool shown = Shown();
  if (SceneObject()->ActiveSelf() != shown) SceneObject()->SetActive(shown);
  if (!std::exchange(shown_, shown) && shown) OnAppear();
  if (!shown) return;
  const bool locked = PlayerLevel() < OpensAt();
  const int64_t left = LeftMs();
  std::string text = locked ? LocalizationManager::Instance().GetLocalizedStringWithFormat(
                                  "&key.UI_return_reward_help_target", std::to_string(OpensAt()))
                            : Text();
  if (text.empty() && left > 0) text = CommonUtils::FormatLongToTimeStr(left, false);
  if (plate_) plate_->SetActive(!text.empty());
  if (text_ && text_->Text() != text) text_->SetText(text);
  const bool claim = !locked && HasClaim();
  if (badge_) badge_->SetActive(claim);
  if (claim_) claim_->SetActive(claim);
  if (lock_) lock_->SetActive(locked);
  if (const int32_t rank = locked ? 0 : Rank(), stock = locked ? 0 : Stock(); stock_) {
    stock_->SetActive(rank > 0 || stock > 0);
    if (rank > 0 || stock > 0)
      stock_->Find<Label>("Text")->SetText(rank > 0 ? "#" + std::to_string(rank) : std::to_string(stock));
  }
  if (const std::string tag = locked ? "" : Tag(); tag_) {
    tag_->node()->Parent()->SetActive(!tag.empty());
    if (tag_->Text() != tag) tag_->SetText(tag);
  }
  if (const std::string next = locked ? "" : Next(); next_) {
    next_->node()->SetActive(!next.empty());
    if (!next.empty()) next_->SetSprite(next);
  }
  // What grows is kept for when the player looks.
  if (!SceneObject()->Active()) return;
  ShowPart(locked ? -1 : Part());
  if (const int32_t gained = TakeGained(); gained > 0) ShowGained(gained);
}

void LobbyEntry::ShowPart(float part) {
  if (ring_) ring_->SetActive(part >= 0);
  if (!fill_ || part == part_) return;
  const float to = 0.1f + 0.8f * std::clamp(part, 0.f, 1.f);
  fills_.Kill();
  const bool climbs = part_ >= 0 && part > part_;
  if (spark_) spark_->SetActive(climbs);
  if (climbs)
    fills_ = Count(fill_->Part(), to, 0.4f,
                   {this,
                    [this](float now) {
                      fill_->SetPart(now);
                      if (spark_) spark_->SetAngles({0, 0, -360 * now});
                    }})
                 .OnComplete({this, [this] {
                                if (spark_) spark_->SetActive(false);
                              }});
  else
    fill_->SetPart(to);
  part_ = part;
}
void LobbyEntry::ShowGained(int32_t gained) {
  if (!gained_) return;
  Ref<Node> label = gained_->node();
  gained_->SetText("+" + std::to_string(gained));
  KillTweens(label);
  label->SetActive(true);
  label->SetScale(0);
  Sequence pop;
  pop.Append(ScaleTo(label, 1.15f, 0.2f))
      .Append(ScaleTo(label, 1, 0.1f))
      .Interval(0.7f)
      .Append(ScaleTo(label, 0, 0.15f));
  pop.SetTarget(label).OnComplete({this, [label] { label->SetActive(false); }});
}

void LobbyEntry::Tapped() { PlayerLevel() < OpensAt() ? OnLockedTap() : OnTap(); }
void LobbyEntry::OnLockedTap() {
  FlySystem::Instance().ShowTip(LocalizationManager::Instance().GetLocalizedStringWithFormat(
      "&key.UI_common_function_locked_tip", std::to_string(OpensAt())));
}
