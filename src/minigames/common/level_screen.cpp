#include "minigames/common/level_screen.h"

#include "core/services/next_level_service.h"
#include "engine/motion/tween.h"
#include "engine/object/loop.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "progress/home_param.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/audio/common_set_model.h"
#include "ui/notices/notice.h"
#include "ui/shake_manager.h"
#include "ui/view_helpers.h"

using namespace engine;

void LevelScreen::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  param_ = std::static_pointer_cast<LevelScreenParam>(param);
  SetTitle(Model().GetTitle(Level()));
  for (auto* hidden : {&mistake_, &right_, &fireworks_, &hand_}) (*hidden)->SetActive(false);
  ShowVibrate();
  Begin();
  begun_ = true;
  RefreshCanvases();
  SetSortingOrder();
}
MiniGameModel& LevelScreen::Model() const { return ModelOf(param_->game); }

void LevelScreen::Win(float fireworks, float popup) {
  if (std::exchange(won_, true)) return;
  wonAt_ = Time().realNow;
  Shake();
  Model().SendResultBi("pass");
  rewards_ = Model().Win(Level().Id);
  Celebrate(fireworks, popup).Detach();
}
Task<> LevelScreen::Celebrate(float fireworks, float popup) {
  co_await WaitOrTap(fireworks);
  AudioSysManager::Instance()->PlaySound("YX_oneline_success");
  right_->SetActive(true);
  right_->SetScale(0.4f);
  ScaleTo(right_, 1, 0.25f).SetEase(Ease::OutBack);
  fireworks_->SetActive(true);
  co_await WaitOrTap(popup - fireworks);
  fireworks_->SetActive(false);
  ShowSuccess(param_->game, rewards_, WaysFromWin());
}
// A tap ends the wait early.
Task<> LevelScreen::WaitOrTap(float seconds) {
  const double from = Time().realNow;
  while (Time().realNow < from + seconds) {
    for (auto& touch : Touches::Down())
      if (touch.phase == TouchPhase::Began && touch.since > wonAt_) co_return;
    co_await NextFrame();
  }
}

void LevelScreen::ShowMistake(Vec2 at, const char* sound) {
  AudioSysManager::Instance()->PlaySound(sound);
  Model().Lose();
  KillTweens(mistake_.get());
  mistake_->SetWorldPosition(Board().ToWorld(Vec3(at)));
  mistake_->SetActive(true);
  mistake_->SetScale(0.3f);
  Sequence()
      .Append(ScaleTo(mistake_, 1, 0.2f).SetEase(Ease::OutBack))
      .Interval(0.6f)
      .Append(ScaleTo(mistake_, 0, 0.15f))
      .OnComplete({this, [this] { mistake_->SetActive(false); }})
      .SetTarget(mistake_.get());
}
void LevelScreen::Shake() { ShakeManager::Instance().Shake(10); }
void LevelScreen::ShowHand(Vec2 at, float scale) {
  hand_->SetScale(scale);
  hand_->SetWorldPosition(Board().ToWorld(Vec3(at)));
  CommonUtils::KeepOnParent(hand_);
  hand_->SetActive(true);
}

Task<> LevelScreen::ShowWay(Ref<DrawnLine> line, std::vector<Vec2> way, float seconds) {
  for (float part = 0; part < 1; co_await NextFrame()) {
    if (!line) co_return;
    part = std::min(1.f, part + Time().realDelta / seconds);
    const size_t seen = std::max<size_t>(1, size_t(part * float(way.size())));
    line->Follow(std::span(way).first(seen));
    ShowHand(way[seen - 1]);
  }
  if (line) HideHand();
}
void LevelScreen::TryAgain() {
  if (left_) return;
  if (Model().Replay(Level().Id)) return Retry();
  ShowFailed(param_->game, {this, &LevelScreen::Retry});
}

void LevelScreen::OnRetry() {
  if (!won_ && !left_ && MayRetry()) Retry();
}
void LevelScreen::OnVibrate() {
  CommonSetModel::Instance().SetShakeClose(!CommonSetModel::Instance().ShakeClose());
  ShowVibrate();
}
void LevelScreen::ShowVibrate() { vibrateOff_->SetActive(CommonSetModel::Instance().ShakeClose()); }
void LevelScreen::OnBack() {
  if (won_ || left_) return;
  AsksToLeave() ? AskToGoHome() : Leave();
}
void LevelScreen::AskToLeave(Callback<void()> leave, std::string title, std::string text, std::string stay,
                             std::string go) {
  Confirm({.title = std::move(title),
           .text = std::move(text),
           .ok = std::move(stay),
           .no = std::move(go),
           .onNo = std::move(leave)});
}
void LevelScreen::GoHomeThen(std::function<void()> then) {
  if (won_ || std::exchange(left_, true)) return;
  auto home = LittleGameManager::Instance()->WayHome(param_->game);
  home->OnEnterFinish = std::move(then);
  GoHome(home);
}
void LevelScreen::OfferToPlayOn(std::string text, bool opensLevel) {
  AskToPlayOn(std::move(text), {this, [this, opensLevel] {
                                  GoHomeThen([opensLevel] {
                                    if (opensLevel) NextLevel::Get().Open();
                                  });
                                }});
}
void LevelScreen::Leave() {
  if (won_ || std::exchange(left_, true)) return;
  GoHome(LittleGameManager::Instance()->WayHome(param_->game));
  Model().SendResultBi("quit");
}
