#include "lobby/lobby_entry.h"

#include <algorithm>

#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/events/lobby.h"
#include "core/services/currency_service.h"
#include "core/time/time_text.h"
#include "engine/object/loop.h"
#include "engine/ui/touch.h"
#include "engine/ui/ui_rect.h"
#include "lobby/guide/guide_sub_system.h"
#include "progress/clock.h"
#include "progress/level_result.h"
#include "ui/fly/fly_system.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"

using namespace engine;

// When buttons last began to show a gain, in real time. One level may count for several of them.
static double gainedAt = -1000;

void LobbyEntry::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  RefreshOn(ActivityUpdateEvent::kName);
  RefreshOn(EventName::LobbyRefreshShow);
  if (!RefreshEvent().empty()) RefreshOn(RefreshEvent());
  if (auto tick = TimeTickModel::Instance())
    tick->Register({this, &LobbyEntry::Refresh});
  else
    Refresh();
}
void LobbyEntry::RefreshOn(std::string_view event) {
  EventDispatcher::Instance().AddEventListener(event, this, &LobbyEntry::Refresh);
}

// Logs a fault if the button has something to show, but its template has no node for it. Otherwise nobody would notice.
void LobbyEntry::Expect(bool shows, bool hasPlace, const char* place) {
  if (!shows || hasPlace || std::exchange(told_, true)) return;
  LogFault(Format("the template of {0} has no {1}", SceneObject()->Name(), place));
}

void LobbyEntry::Refresh() {
  if (!SceneObject()) return;  // its page has just been destroyed
  if (shown_ && LevelResult::IsUnseen()) return;
  const bool shown = Shown();
  if (SceneObject()->ActiveSelf() != shown) SceneObject()->SetActive(shown);
  if (!std::exchange(shown_, shown) && shown) OnAppear();
  if (!shown) return;
  LobbyFace face = Face();
  const bool locked = (face.level < 0 ? Currency::Get().MainLevel() : face.level) < face.opensAt;
  opensAt_ = locked ? face.opensAt : 0;
  if (locked) face = {.text = FilledText("&key.UI_SAVELADY_5", face.opensAt)};
  if (face.text.empty() && face.leftMs > 0) face.text = CommonUtils::FormatLongToTimeStr(face.leftMs, false);
  Expect(!face.text.empty(), bool(text_), "Time");
  if (plate_) plate_->SetActive(!face.text.empty());
  if (text_ && text_->Text() != face.text) text_->SetText(face.text);
  claims_ = face.claim;
  Expect(claims_, badge_ || claim_, "Badge");
  if (badge_) badge_->SetActive(claims_);
  if (claim_) claim_->SetActive(claims_);
  if (lock_) lock_->SetActive(locked);
  const std::string stock = face.rank > 0    ? "#" + std::to_string(face.rank)
                            : face.stock > 0 ? std::to_string(face.stock)
                                             : "";
  Expect(!stock.empty(), bool(stock_), "Stock");
  if (stock_) {
    stock_->SetActive(!stock.empty());
    if (!stock.empty()) {
      auto text = stock_->Find<Label>("Text");
      text->SetText(stock);
      constexpr float kLeast = 64, kAround = 32;
      auto& plate = RectOf(stock_);
      plate.SetSizeDelta({std::max(text->PreferredSize().x + kAround, kLeast), plate.SizeDelta().y});
    }
  }
  Expect(!face.tag.empty(), bool(tag_), "Tag");
  if (tag_) {
    tag_->node()->Parent()->SetActive(!face.tag.empty());
    if (tag_->Text() != face.tag) tag_->SetText(face.tag);
  }
  Expect(!face.next.empty(), bool(next_), "Next");
  if (next_) {
    next_->node()->SetActive(!face.next.empty());
    if (!face.next.empty()) next_->SetSprite(face.next);
  }
  Expect(face.part >= 0, bool(fill_), "Fill");
  // Keep progress back until the player can see it grow. While touches are locked, clouds may still cover the lobby.
  const bool seen = SceneObject()->Active() && !UIViewSystem::Instance()->IsTaken() && !TouchLock::Locked();
  if (seen || part_ < 0 || face.part < part_) ShowPart(face.part);
  if (!seen) return;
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
                      if (!fill_) return;  // the button has just been destroyed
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
void LobbyEntry::ShowNext() {
  if (!next_ || !next_->node()->Active()) return;
  constexpr float kLarge = 2.4f;
  KillTweens(next_->node());
  next_->node()->SetScale(0);
  Sequence look;
  look.Append(ScaleTo(next_->node(), kLarge, 0.25f).SetEase(Ease::OutBack))
      .Interval(0.5f)
      .Append(ScaleTo(next_->node(), 1, 0.25f));
  look.SetTarget(next_->node());
}
void LobbyEntry::ShowGained(int32_t gained) {
  if (!gained_) return;
  Ref<Node> label = gained_->node();
  if (std::exchange(gainedAt, Time().realNow) != Time().realNow) PlayUISound("GoldPass_Collect01");
  gained_->SetText("+" + std::to_string(gained));
  KillTweens(label);
  label->SetLast();  // in front of other tags that the button may have
  label->SetActive(true);
  label->SetScale(0);
  Sequence pop;
  pop.Append(ScaleTo(label, 1.15f, 0.2f))
      .Append(ScaleTo(label, 1, 0.1f))
      .Interval(0.7f)
      .Append(ScaleTo(label, 0, 0.15f));
  pop.SetTarget(label).OnComplete({this, [label] { label->SetActive(false); }});
}

bool LobbyEntry::ShowsGain() {
  constexpr double kRead = 0.8;  // seconds until the player has read it
  return Time().realNow - gainedAt < kRead;
}

void LobbyEntry::Replaces(Ref<LobbyEntry> before) {
  before_ = before;
  replacedAt_ = Time().realNow;
}
void LobbyEntry::Tapped() {
  constexpr double kReaction = 0.4;  // seconds
  // During a lesson, only its own button can be tapped.
  const bool moved =
      before_ && Time().realNow - replacedAt_ < kReaction && !GuideSubSystem::Instance()->IsShowingGuide();
  moved ? before_->Respond() : Respond();
}
void LobbyEntry::Respond() {
  Refresh();  // it may have been unlocked since, or have ended
  if (!shown_) return;
  opensAt_ > 0 ? OnLockedTap() : OnTap();
}
void LobbyEntry::OnLockedTap() {
  FlySystem::Instance().ShowTip(FilledText("&key.UI_common_function_locked_tip", opensAt_));
}
