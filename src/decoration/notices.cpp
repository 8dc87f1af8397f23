#include "decoration/notices.h"

#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/decoration.h"
#include "core/services/currency_service.h"
#include "decoration/map/deco_map.h"
#include "decoration/tables.h"
#include "engine/data/text.h"
#include "ui/fly/fly_system.h"
#include "ui/notices/star_popups.h"
#include "ui/sound_player.h"

using namespace engine;

GAME_VIEW(UiWorldComingSoonNoticeController);
GAME_VIEW(UiWorldNewAreaUnlockController);
GAME_VIEW(NoticeDownloadAreaController);
GAME_VIEW(NoticeLackOfKeyController);
GAME_COMPONENT(UIWorldMainDialogInformationController);

ViewParam UiWorldNewAreaUnlockController::Sample() {
  auto param = std::make_shared<NewAreaParam>();
  param->CurrentAreaId = 101;
  param->WillUnlcokAreaId = 102;
  return param;
}
void UiWorldNewAreaUnlockController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::static_pointer_cast<NewAreaParam>(param);
  if (auto area = DecorationConfigManager::Instance().GetAreaConfig(param_->WillUnlcokAreaId))
    name_->SetKey("&key." + area->areaName);
}
void UiWorldNewAreaUnlockController::OnContinue() {
  PlayUISound("sfx_ui_area_complete2");
  auto map = DecoMap::Instance();
  if (map && param_->WillUnlcokAreaId > 0) map->PlayAreaUnlockCameraAnimation(param_->WillUnlcokAreaId).Detach();
  DoViewClose();
}

void NoticeDownloadAreaController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  loading_->GetOrAdd<UIAreaLoadingComponent>()->Came.Add({this, &NoticeDownloadAreaController::Refresh});
  Refresh();
}
void NoticeDownloadAreaController::SetData(int32_t area, Callback<void()> closed, Callback<void()> complete,
                                           bool closeButton) {
  area_ = area;
  closed_ = std::move(closed);
  complete_ = std::move(complete);
  close_->node()->SetActive(closeButton);
  loading_->Get<UIAreaLoadingComponent>()->SetData(area);
  Refresh();
}
void NoticeDownloadAreaController::Refresh() {
  const bool missing = area_ == 0 || AssetCheckDecoration::IsMissing(area_);
  loading_->SetActive(missing);
  confirm_->node()->SetActive(!missing);
}
void NoticeDownloadAreaController::OnClose() {
  closed_();
  if (area_ && !AssetCheckDecoration::IsMissing(area_)) complete_();
  DoViewClose();
}

void NoticeLackOfKeyController::OnPlay() {
  DoViewClose();
  if (StarHelp::Play) StarHelp::Play();
}

void UIWorldMainDialogInformationController::OnCreated() {
  BindTo(node());
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &UIWorldMainDialogInformationController::OnChosen);
  bus.AddEventListener(EventName::REMOVE_BUILDING_INFO, this, &UIWorldMainDialogInformationController::Recycle);
}
void UIWorldMainDialogInformationController::Init(Ref<DecoItem> building) {
  building_ = building;
  auto& row = building->Config();
  name_->SetKey("&key." + row.name);
  if (AssetCheckDecoration::IsMissing(building->Node().Area().Id())) {
    download_->GetOrAdd<UIAreaLoadingComponent>()->SetData(building->Node().Area().Id());
    return ShowState(State::Downloading);
  }
  if (building->Node().Locked()) return ShowState(State::Waits);
  if (!building->NeedsBuying()) return ShowState(State::Name);
  amount_->SetText(std::to_string(row.price));
  amount_->SetColor(Currency::Get().CanAfford(row.openResource, row.price) ? Color{1, 1, 1} : Color::Hex(0xFF6A6A));
  if (auto item = GameConfigManager::Instance()->GetItemByResourceId(row.openResource))
    currency_->SetSprite(ItemSprite(*item));
  ShowState(State::Price);
}
void UIWorldMainDialogInformationController::ShowState(State state) {
  price_->SetActive(state == State::Price);
  desc_->node()->SetActive(state == State::Waits);
  download_->SetActive(state == State::Downloading);
}
void UIWorldMainDialogInformationController::OnChosen(const SelectItemEvent& event) {
  if (building_ && event.itemId != building_->Id()) Recycle();
}
