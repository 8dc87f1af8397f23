#include "ui/notices/notice.h"

#include <utility>

#include "config/languages.h"
#include "config/localization_manager.h"
#include "engine/object/log.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(NoticeController);
GAME_VIEW(TopNoticeController);
GAME_VIEW(UnfulfilledPaymentsNoticeController);
GAME_VIEW(NoticeContainNameController);
GAME_VIEW(LanguageNoticeController);

void NoticeUIData::OnNotOpened(const ViewKind& kind, const ViewParam& self) {
  auto views = UIViewSystem::Instance();
  views->Get(kind) ? views->OpenAfter(kind, self) : CloseCallback();
}

ViewParam NoticeController::Sample() {
  auto notice = std::make_shared<NoticeUIData>();
  notice->DescString = "&key.UI_quit_game_tips_text";
  notice->HasCancelButton = true;
  return notice;
}
void NoticeController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  data_ = std::dynamic_pointer_cast<NoticeUIData>(param);
  if (!data_) data_ = std::make_shared<NoticeUIData>();
  bool asks = data_->HasCancelButton;
  closeButton_->node()->SetActive(data_->HasCloseButton);
  cancelButton_->node()->SetActive(asks);
  oKButton_->node()->SetActive(asks);
  wholeOKButton_->node()->SetActive(!asks);
  titleText_->SetKey(data_->TitleString.empty() ? "&key.UI_common_box_tittle" : data_->TitleString);
  descText_->SetKey(data_->DescString);
  std::string ok = data_->OKButtonText.value_or("&key.UI_button_ok");
  oKButtonText_->SetKey(ok);
  wholeOKButtonText_->SetKey(ok);
  cancelButtonText_->SetKey(data_->CancelButtonText.value_or("&key.UI_button_no"));
  IsLockSystemBack = data_->IsLockSystemBack;
  FitFrame(*descText_, 240);
}
void NoticeController::OnOK() {
  // A question without a cross is a serious one. Ignore taps that come before anybody can have read it. If the back key
  // can't say "no", that is the serious answer, and "yes" only tries again.
  const bool serious = data_->HasCancelButton && !data_->HasCloseButton;
  if (serious && (data_->IsLockSystemBack ? earlyTaps_.Blocks() : earlyTaps_.BlocksUnread())) return;
  Guarded(Kind().name, [&] { data_->OKCallback(); });
  if (data_->closeForDefault) DoViewClose();
}
void NoticeController::OnCancel() {
  if (data_->IsLockSystemBack && earlyTaps_.BlocksUnread()) return;  // "no" is serious if the back key can't say it
  Guarded(Kind().name, [&] { data_->CancelCallback(); });
  if (data_->closeForDefault) DoViewClose();
}
Task<> NoticeController::OnViewClose() {
  IsLockSystemBack = false;
  if (data_) Guarded(Kind().name, [&] { data_->CloseCallback(); });
  co_await UIPopup::OnViewClose();
}

void CommonUtils::OpenCommonConfirmWindow(std::shared_ptr<NoticeUIData> data, bool topLayer) {
  auto views = UIViewSystem::Instance();
  if (topLayer)
    views->Open<TopNoticeController>(std::move(data));
  else
    views->Open<NoticeController>(std::move(data));
}

namespace {

std::shared_ptr<NoticeUIData> DataOf(NoticeWords& notice) {
  auto data = std::make_shared<NoticeUIData>();
  data->TitleString = std::move(notice.title);
  data->DescString = std::move(notice.text);
  if (!notice.ok.empty()) data->OKButtonText = std::move(notice.ok);
  if (!notice.no.empty()) data->CancelButtonText = std::move(notice.no);
  data->OKCallback = std::move(notice.onOk);
  data->CancelCallback = std::move(notice.onNo);
  data->HasCloseButton = notice.cross;
  return data;
}

}  // namespace

void OpenNotice(NoticeWords notice) { CommonUtils::OpenCommonConfirmWindow(DataOf(notice), notice.top); }
Completion<bool> Confirm(NoticeWords notice) {
  Completion<bool> answer;
  auto data = DataOf(notice);
  data->HasCancelButton = true;
  auto* owner = UIViewSystem::Instance().get();
  data->OKCallback = {owner, [answer, then = std::move(data->OKCallback)] {
                        answer.Set(true);
                        then();
                      }};
  data->CloseCallback = {owner, [answer] { answer.Set(false); }};
  CommonUtils::OpenCommonConfirmWindow(std::move(data), notice.top);
  return answer;
}

// --- languages

void LanguageNoticeController::OnViewOpen(ViewParam param) {
  NoticeController::OnViewOpen(param);
  auto data = std::dynamic_pointer_cast<LanguageNoticeUIData>(param);
  if (!data) return;
  oKButtonText_->SetLanguage(data->OkButtonFont);
  cancelButtonText_->SetLanguage(data->CancelButtonFont);
  descText_->SetLanguage(data->DescFont);
  titleText_->SetLanguage(data->TitleFont);
}

namespace {

void OfferLanguage(LanguageOffer offer) {
  auto notice = std::make_shared<LanguageNoticeUIData>();
  notice->TitleString = offer.title;
  notice->DescString = offer.text;
  notice->OKButtonText = LanguageName(offer.current);
  notice->HasCancelButton = true;
  notice->CancelButtonText = LanguageName(offer.device);
  notice->OkButtonFont = offer.current;
  notice->TitleFont = notice->DescFont = notice->CancelButtonFont = offer.device;
  auto answer = offer.Answer;
  notice->OKCallback = {&LocalizationManager::Instance(), [answer] { answer(false); }};
  notice->CancelCallback = {&LocalizationManager::Instance(), [answer] { answer(true); }};
  notice->CloseCallback = offer.Closed;
  UIViewSystem::Instance()->Open<LanguageNoticeController>(notice);
}
const bool offers = (LocalizationManager::OfferLanguage = &OfferLanguage, true);

}  // namespace
