#include <map>

#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "core/services/next_level_service.h"
#include "core/text/enum_name.h"
#include "economy/purchase/iap_controller.h"
#include "engine/motion/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "lobby/guide/guide_sub_system.h"
#include "minigames/hub/little_game_manager.h"
#include "minigames/hub/screens.h"
#include "progress/clock.h"
#include "sdk/ads/ad_logic_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/notice.h"
#include "ui/rewards/item_view.h"

using namespace engine;

namespace {

constexpr float kRowHeight = 282;

}  // namespace

void AskToPlayOn(std::string text, Callback<void()> play) {
  OpenNotice({.text = std::move(text), .ok = "&key.UI_button_play", .onOk = std::move(play)});
}

void LittleGameScrollView::OnViewOpen(ViewParam param) {
  MiniGamePage::OnViewOpen(param);
  auto& page = static_cast<MiniGamePageParam&>(*param);
  model_ = page.model;
  slides_ = page.slides;
  canShowRv_ = model_->game.ad != eAdReward::Free && AdLogicManager::Instance().ShouldShowRV(model_->game.ad);
  table_->Init({.numberOfCells = {this, [this] { return int32_t(levels_.size()); }},
                .sizeOfIndex = {this, [](int32_t) { return kRowHeight; }},
                .transformOfIndex = {this, &LittleGameScrollView::MakeCell},
                .onInitCell = {this, &LittleGameScrollView::Fill}});
  EventDispatcher::Instance().Listen(this, &LittleGameScrollView::OnSale);
  // The free replays are reset at the same moment, but after this call. So refresh later.
  CrossDaysModel::Instance()->Register({this, [this] { CallLater(0, {this, &LittleGameScrollView::Refresh}); }});
}
void LittleGameScrollView::ShowTab(ELittleGameTabType tab) {
  // The statistics attribute purchases to the game that is shown.
  IAPController::Instance()->IapShopBiData3 = EnumName(model_->game.type);
  if (tab == tab_) return;
  tab_ = tab;
  levels_ = model_->Levels(tab);
  int32_t next = 0;  // the one after the last level that was won
  for (size_t i = 0; i < levels_.size(); ++i)
    if (model_->GetPassTimes(levels_[i]->Id) > 0) next = int32_t(i) + 1;
  next = std::min(next, std::max(0, int32_t(levels_.size()) - 1));
  static std::map<ELittleGameType, int32_t> shownLast;
  const bool slides = slides_ && tab == ELittleGameTabType::Normal;
  const int32_t last = slides ? std::min(std::exchange(shownLast[model_->game.type], next), next) : next;
  table_->ReloadData(TableView::ReloadType::ScrollToCorrection, last, true, true);
  if (last != next) table_->ScrollToTargetIndexCorrection(last, next);
}
int32_t LittleGameScrollView::MaxUnlock(ELittleGameTabType tab) const {
  int32_t last = 0;
  for (auto* level : model_->Levels(tab)) {
    const auto status = model_->GetLevelStatus(level->Id);
    const bool story = model_->game.type == ELittleGameType::Plot;  // after its last chapter, that one counts
    if (status == LevelStatus::UnLock || (story && status == LevelStatus::Passed)) last = level->Id;
  }
  return last;
}
Ref<TableViewCell> LittleGameScrollView::MakeCell(int32_t index) {
  return table_->CellFrom<LittleGameItemView>(
      Format("Prefabs/UI/UILittleGame/UILittleGameItem_{0}", EnumName(model_->game.type)), index);
}
void LittleGameScrollView::Fill(Ref<TableViewCell> cell, int32_t index) {
  static_cast<LittleGameItemView&>(*cell).SetData(model_, *levels_[size_t(index)],
                                                  canShowRv_ && tab_ == ELittleGameTabType::Normal);
}
void LittleGameScrollView::OnSale(const IAPSuccessEvent&) { Refresh(); }  // the first purchase opens the VIP levels
void LittleGameScrollView::CheckPlayBtnGuide() {
  const bool alone = LittleGameManager::Instance()->GetOpenedGameModels().size() == 1;
  if (!model_->IsFirstSelectGame() || !(alone || model_->game.type == ELittleGameType::Plot)) return;
  if (auto button = FirstPlayButton())
    GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::LittleGamePlayBtn, button);
}
Ref<Node> LittleGameScrollView::FirstPlayButton() const {
  for (auto& cell : table_->GetVisibleCells())
    if (auto* row = static_cast<LittleGameItemView*>(cell.get()); row && row->LevelId() == 1)
      return row->GuidePlayButton();
  return nullptr;
}

void LittleGameItemView::SetData(Ref<MiniGameModel> model, const MiniGameLevel& level, bool canShowRv) {
  if (opening_ && level_ != &level) opening_->SetActive(false);
  model_ = model;
  level_ = &level;
  canShowRv_ = canShowRv;
  vip_ = level.LevelType == int32_t(ELittleGameTabType::Vip);
  purchased_ = IAPController::Instance()->HasPurchased();
  status_ = model->GetLevelStatus(level.Id);
  RefreshUI();
}
void LittleGameItemView::RefreshUI() {
  gold_->SetActive(vip_);
  sign_->SetActive(status_ == LevelStatus::Passed);
  title_->SetText(model_->GetListTitle(*level_));
  if (new_) new_->SetActive(model_->IsNew(*level_));
  if (auto picture = CommonUtils::GetSprite(model_->game.atlas, level_->Icon)) icon_->SetSprite(picture);
  ShowLock();
  ShowButtons();
  ShowRewards();
  if (opening_ && model_->TakeOpened(*level_)) {
    opening_->SetActive(true);  // shows it as locked for another second
    CallLater(1, {this, [] { AudioSysManager::Instance()->PlaySound("sfx_ui_area_unlock"); }});
  }
  if (!bar_) return;
  const auto progress = model_->GetProgress(*level_);
  bar_->node()->SetActive(status_ != LevelStatus::Lock && !VipOnly());
  bar_->SetValue(progress.part);
  bar_->node()->Find<Label>("Text")->SetText(progress.text);
}
void LittleGameItemView::ShowLock() {
  const int32_t unlock = model_->GetUnlockLevel(*level_);
  const bool early = Currency::Get().MainLevel() < unlock;
  cover_->node()->SetActive(status_ == LevelStatus::Lock || VipOnly());
  lockTip_->node()->SetActive(status_ == LevelStatus::Lock && (!VipOnly() || unlock < 1));
  vipTip_->node()->SetActive(VipOnly() && unlock > 0);
  lockTip_->SetText(unlock < 1 ? Texts::Get().Get("&key.UI_ASMR_about_to_unlock")
                    : early    ? FilledText("UI_ASMR_level_locked", unlock)
                               : Texts::Get().Get(model_->WhyEarly()));
  vipTip_->SetText(early && status_ != LevelStatus::UnLock ? FilledText("UI_ASMR_7", unlock)
                                                           : Texts::Get().Get("&key.UI_ASMR_71"));
}
void LittleGameItemView::ShowButtons() {
  const bool passed = status_ == LevelStatus::Passed;
  const bool free = !passed || model_->CanEnterFree(level_->Id);
  const bool done = passed && !model_->PlaysAgain() && model_->GetProgress(*level_).part >= 1;  // nothing new in it
  const bool open = status_ != LevelStatus::Lock && !VipOnly() && !done;
  play_->node()->SetActive(open && free);
  watch_->node()->SetActive(open && !free && canShowRv_);
  gray_->node()->SetActive(open && !free && !canShowRv_);
  shop_->node()->SetActive(VipOnly() && model_->GetUnlockLevel(*level_) != 0);
  if (finished_) finished_->node()->SetActive(done);
}
void LittleGameItemView::ShowRewards() {
  const bool passed = status_ == LevelStatus::Passed, seen = !VipOnly() || model_->GetUnlockLevel(*level_) == 0;
  for (size_t i = 0; i < std::size(rewards_); ++i) {
    const bool has = seen && !passed && i < level_->LevelRewards.size() && i < level_->LevelRewardsAmount.size();
    rewards_[i]->SetActive(has);
    if (has) ShowItem(rewards_[i], {level_->LevelRewards[i], level_->LevelRewardsAmount[i]});
  }
  head_->SetActive(seen && passed && model_->PlaysAgain() && LittleGameManager::Instance()->MayRewardAvatar());
}

void LittleGameItemView::OnClickPlay() {
  for (auto target : {GuideTargetType::LittleGamePlayBtn, GuideTargetType::OnelineLevelList})
    GuideSubSystem::Instance()->FinishCurrent(target);
  model_->EnterLevel(level_->Id, LevelEntry::Play);
}
void LittleGameItemView::OnClickAdPlay() { model_->EnterByVideo(level_->Id).Detach(); }
// There was no video when the page opened. If one has loaded since, show its button instead of playing it unannounced.
void LittleGameItemView::OnClickGray() {
  canShowRv_ = AdLogicManager::Instance().ShouldShowRV(model_->game.ad, false);
  canShowRv_ ? ShowButtons() : OnClickAdPlay();
}
void LittleGameItemView::OnClickLock() {
  const int32_t unlock = model_->GetUnlockLevel(*level_);
  if (unlock > 0 && VipOnly()) return OnShop();
  if (unlock > 0 && Currency::Get().MainLevel() >= unlock)  // only the previous level is still to be won
    return FlySystem::Instance().ShowTip(Texts::Get().Get(model_->WhyEarly()));
  if (unlock > 0)
    return AskToPlayOn(FilledText("UI_ASMR_level_locked", unlock), {LittleGameManager::Instance().get(), [] {
                                                                      CloseHub();
                                                                      NextLevel::Get().Open();
                                                                    }});
  if (model_->game.type == ELittleGameType::Plot)
    return FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_ASMR_about_to_unlock"));
  OpenNotice({.text = "&key.UI_ASMR_about_to_unlock"});
}
void LittleGameItemView::OnClickFinished() { FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_asmr2_Finish")); }
void LittleGameItemView::OnShop() { IAPController::Instance()->OpenPartPopup(0, model_->game.shop); }
