#include <algorithm>
#include <cmath>

#include "assets/helpers/view_helpers.h"
#include "config/feature_config_managers.h"
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/services/currency_service.h"
#include "economy/purchase/iap_controller.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/platform/platform.h"
#include "modes/match/screens/buy_booster.h"
#include "modes/screw/windows/windows.h"
#include "storage/screw.h"
#include "storage/storage_manager.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(ScrewFront);
GAME_VIEW(ScrewEndPopup);

namespace {
constexpr int32_t kLate = 10;  // seconds
}

void ScrewFront::OnViewOpen(ViewParam) {
  auto level = ScrewLevel::Current();
  const int32_t index = level ? level->Played().index : 1;
  level_->SetText(LocalizationManager::Instance().GetLocalizedStringWithFormat("UI_return_reward_help_target",
                                                                               std::to_string(index)));
  level_->node()->Parent()->SetActive(!level || !level->Special());
  for (size_t i = 0; i < ScrewBoosters::Kinds().size(); ++i)
    row_->Child(i)->Get<Button>()->Clicked.Add({this, [this, i] { OnBooster(i); }});
  if (level) level->GetBoosters().Changed.Add({this, &ScrewFront::Refresh});
  auto& bus = EventDispatcher::Instance();
  bus.AddEventListener(ResChangeEvent::kName, this, &ScrewFront::Refresh);
  bus.AddEventListener(GameItemChangeEvent::kName, this, &ScrewFront::Refresh);
  bus.AddEventListener(EventName::REFRESH_BUY_PROP_ADS, this, &ScrewFront::Refresh);
  if (level) {
    // Beside the area that screws wait in.
    constexpr Vec3 kBesideArea{5.15f, 0, 0};
    auto& board = level->GetBoard();
    const Vec3 pixels = board.GetCamera()->WorldToScreen(board.Area().node()->WorldPosition() + kBesideArea);
    auto root = UIRoot::Instance().mRoot;
    add_slot_->node()->SetWorldPosition(root->ToWorld(Vec3(CommonUtils::ScreenToCanvasPos(root, pixels.xy()))));
  }
  Refresh();
  if (level && !level->Plan().guide.empty()) {
    guide_->SetActive(true);
    guide_text_->SetKey("&key." + level->Plan().guide);
  }
  if (level && level->Row().Hard()) Announce().Forget();
}
void ScrewFront::OnViewUpdate(float delta) {
  UIView::OnViewUpdate(delta);
  auto level = ScrewLevel::Current();
  if (!level || level->Row().seconds <= 0) return;
  const auto left = int32_t(std::ceil(std::max(0.f, level->SecondsLeft())));
  if (left == shown_seconds_) return;
  const bool late = left <= kLate, runs = shown_seconds_ > left;
  shown_seconds_ = left;
  clock_->SetActive(true);
  time_->SetText(Format("{0:00}:{1:00}", left / 60, left % 60));
  time_->SetTextColor(late ? Color::Hex(0xFF8F7C) : Color::Hex(0xFFFFFF));
  if (!late || !runs) return;
  AudioSysManager::Instance()->PlaySound("sfx_count_down");
  CompleteTweens(clock_.get());
  clock_->SetScale(1.15f);
  ScaleTo(clock_.get(), 1, 0.4f);
}
// A hard level says so before the first screw is out.
Task<> ScrewFront::Announce() {
  hard_->SetActive(true);
  hard_->SetScale(0);
  AudioSysManager::Instance()->PlaySound("screw_level_difficulty");
  co_await ScaleTo(hard_.get(), 1, 0.35f).SetEase(Ease::OutBack);
  co_await Seconds(1.2);
  co_await ScaleTo(hard_.get(), 0.01f, 0.2f).SetEase(Ease::InBack);
  hard_->SetActive(false);
}
void ScrewFront::Refresh() {
  auto level = ScrewLevel::Current();
  const bool hammer = level && level->Rules().State() == ScrewGameState::InUseBooster;
  hammer_->SetActive(hammer);
  add_slot_->node()->SetActive(level && level->GetBoosters().OffersSlot());
  row_->SetActive(!hammer);
  for (size_t i = 0; level && i < ScrewBoosters::Kinds().size(); ++i) {
    auto& kind = ScrewBoosters::Kinds()[i];
    auto node = row_->Child(i);
    const bool open = level->GetBoosters().Opened(kind);
    const int64_t stock = level->GetBoosters().Stock(kind);
    node->Find("Normal")->SetActive(open);
    node->Find("Lock")->SetActive(!open);
    node->Find<Label>("Lock/Text")->SetText(Format("Lv.{0}", kind.opens));
    node->Find("Normal/Number")->SetActive(stock > 0);
    node->Find<Label>("Normal/Number/Text")->SetText(std::to_string(stock));
    node->Find("Normal/BuyIcon")->SetActive(stock == 0);
    node->Find("Normal/AdsIcon")->SetActive(stock == 0 && BoostersForVideos());
  }
}
void ScrewFront::OnBooster(size_t index) {
  auto level = ScrewLevel::Current();
  auto& kind = ScrewBoosters::Kinds()[index];
  if (!level || !level->GetBoosters().Ready(kind)) return;
  if (level->GetBoosters().Stock(kind) > 0) return void(level->GetBoosters().Use(kind));
  auto offer =
      std::make_shared<UITMatchBuyPropsData>(GameConfigManager::Instance()->GetItemByResourceId(kind.resource));
  offer->count = ScrewGameConfigManager::Instance()->GlobalConfig().ItemPurchaseNum;
  offer->ShowAds = BoostersForVideos();
  BiUtil::SendGameEvent(BiUtil::GameEventScrewTmBuyItemPop, kind.name, offer->ShowAds ? "True" : "False");
  UIViewSystem::Instance()->Open<UITMatchBuyProps>(offer);
}
void ScrewFront::OnAddSlot() {
  if (auto level = ScrewLevel::Current()) level->GetBoosters().EarnSlot().Forget();
}
void ScrewFront::PutHammerAway() {
  if (auto level = ScrewLevel::Current()) level->GetBoosters().PutHammerAway();
}
void ScrewFront::Pause() {
  auto level = ScrewLevel::Current();
  if (level && level->Rules().State() == ScrewGameState::InProgress) OpenScrewEnd(ScrewEnd::Leaving);
}

namespace {
struct EndLook {
  const char *title, *icon, *text, *button;
};
constexpr EndLook kLooks[] = {
    {"&key.UI_tm_win", "UIIconAllAtlas/toolbox", "&key.UI_screw_won_text", "&key.UI_common_ok"},
    {"&key.UI_tm_spaceout", "UIIconAllAtlas/screw", "&key.UI_screw_lost_text", "&key.UI_tm_retry"},
    {"&key.UI_tm_quit_title", "UIIconAllAtlas/heart", "&key.UI_screw_leave_text", "&key.UI_tm_leave"},
};
// Lost in another way than by a full area.
const EndLook* LostLook(LevelFailReason reason) {
  constexpr const char* kRetry = "&key.UI_tm_retry";
  static constexpr EndLook kTime{"&key.UI_tm_timeout", "UIIconAllAtlas/clock", "&key.UI_tm_timeout_text", kRetry};
  static constexpr EndLook kBomb{"&key.UI_screw_lost_bomb", "UIIconAllAtlas/bomb", "&key.UI_screw_new_bomb_text",
                                 kRetry};
  static constexpr EndLook kStuck{"&key.UI_screw_lost_stuck", "UIIconAllAtlas/lock", "&key.UI_screw_lost_stuck_text",
                                  kRetry};
  switch (reason) {
    case LevelFailReason::CollectableArea:
    case LevelFailReason::ConnectFailed:
      return nullptr;
    case LevelFailReason::Timer:
      return &kTime;
    case LevelFailReason::BombFailed:
      return &kBomb;
    default:
      return &kStuck;
  }
}
// By the kinds of the table that tells in which level each comes first.
constexpr EndLook kNews[] = {
    {},
    {"&key.UI_screw_new_star", "ScrewAtlas/star_gold", "&key.UI_screw_new_shape_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_triangle", "ScrewAtlas/triangle_blue", "&key.UI_screw_new_shape_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_diamond", "ScrewAtlas/diamond_pink", "&key.UI_screw_new_shape_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_bomb", "UIIconAllAtlas/bomb", "&key.UI_screw_new_bomb_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_rope", "UIIconAllAtlas/screw", "&key.UI_screw_new_rope_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_ice", "ScrewAtlas/ice-2", "&key.UI_screw_new_ice_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_lock", "UIIconAllAtlas/lock", "&key.UI_screw_new_lock_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_shutter", "ScrewAtlas/shutter-closed", "&key.UI_screw_new_shutter_text", "&key.UI_common_ok"},
    {"&key.UI_screw_new_chain", "ScrewAtlas/chain-link", "&key.UI_screw_new_chain_text", "&key.UI_common_ok"},
};
struct EndParam : UIViewParam {
  explicit EndParam(ScrewEnd end, const EndLook* look = nullptr) : end(end), look(look ? look : &kLooks[size_t(end)]) {}
  ScrewEnd end;
  const EndLook* look;
};
}  // namespace

void OpenScrewEnd(ScrewEnd end) {
  auto level = ScrewLevel::Current();
  auto* look = end == ScrewEnd::Lost && level ? LostLook(level->Rules().Reason()) : nullptr;
  UIViewSystem::Instance()->Open<ScrewEndPopup>(std::make_shared<EndParam>(end, look));
}

void OpenScrewNews(int32_t level) {
  const bool first = GetStorage<StorageScrew>().levelABGroup == 1;
  for (auto& row : ScrewGameConfigManager::Instance()->ScrewFeatureUnlockInfoList())
    if ((first ? row.UnlockLevel : row.UnlockLevelTB) == level && row.FeatureType > 0 &&
        row.FeatureType < int32_t(std::size(kNews)))
      return void(UIViewSystem::Instance()->Open<ScrewEndPopup>(
          std::make_shared<EndParam>(ScrewEnd::News, &kNews[size_t(row.FeatureType)])));
}

ViewParam ScrewEndPopup::Sample() { return std::make_shared<EndParam>(ScrewEnd::Lost); }
void ScrewEndPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  auto told = std::dynamic_pointer_cast<EndParam>(param);
  if (told) end_ = told->end;
  auto& look = told ? *told->look : kLooks[0];
  title_->SetKey(look.title);
  icon_->SetSprite(LoadShownSprite(look.icon));
  text_->SetKey(look.text);
  button_text_->SetKey(look.button);
  auto level = ScrewLevel::Current();
  const int32_t price = end_ == ScrewEnd::Lost && level ? level->ContinuePrice() : 0;
  continue_->node()->SetActive(price > 0);
  price_->SetText(std::to_string(price));
  if (price > 0) return;
  constexpr float kLower = 150;  // without the second button
  UIRect& frame = *SceneObject()->Find("Root")->Rectangle();
  frame.SetSizeDelta(frame.SizeDelta() - Vec2{0, kLower});
  SceneObject()->Find<Image>("Root/PlayButton/Face")->SetSprite(LoadShownSprite("Common01Atlas/button_green"));
  button_text_->SetStyle("button", "green");
}
// Who closes the window of a level that is over goes home.
void ScrewEndPopup::OnClose() {
  DoViewClose();
  if (auto level = ScrewLevel::Current(); level && Over()) level->Leave();
}
void ScrewEndPopup::OnContinue() {
  auto level = ScrewLevel::Current();
  if (!level) return;
  const int32_t price = level->ContinuePrice();
  if (level->Continue()) return DoViewClose();
  IAPController::Instance()->OpenPartPopup(int32_t(price - Currency::Get().Amount(201)), ShopPartSource::relive);
}
void ScrewEndPopup::OnButton() {
  DoViewClose();
  auto level = ScrewLevel::Current();
  if (!level || end_ == ScrewEnd::News) return;
  if (end_ == ScrewEnd::Lost)
    level->TryAgain();
  else
    level->Leave();
}
