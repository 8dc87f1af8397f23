#include "settings/language_popup.h"

#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/game.h"
#include "engine/draw/shaped_text.h"
#include "engine/scene/template.h"
#include "progress/home_param.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UIChooseLanguagePopup);

void UIChooseLanguageItemView::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(param);
  languageData_ = static_cast<UIChooseLanguageItemViewViewParam&>(*param).languageData;
  text_->SetLanguage(std::string(languageData_.LKey));  // each in its own script
  text_->SetText(languageData_.DisStr);
}
void UIChooseLanguageItemView::SetState(bool selected) {
  selectedImage_->SetActive(selected);
  selectedBG_->SetActive(selected);
}
void UIChooseLanguageItemView::OnClick() { clickAction_(languageData_); }

void UIChooseLanguagePopup::PrepareLetters() {
  ShapedText shaped;
  for (auto& language : Languages()) {
    if (!language.IsEnabled) continue;
    const TaggedText name = WithoutTags(language.DisStr);
    shaped.Shape(name, language.LKey, 0);
  }
}
void UIChooseLanguagePopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(std::move(param));
  for (auto& language : Languages()) {
    if (!language.IsEnabled) continue;
    auto cell = Copy(contentCell_);
    cell->SetActive(true);
    auto& view = itemViewList_.emplace_back(
        AddChildView<UIChooseLanguageItemView>(cell, std::make_shared<UIChooseLanguageItemViewViewParam>(language)));
    view->SetClickAction({this, &UIChooseLanguagePopup::ClickLanguageButton});
  }
  contentCell_->SetActive(false);
  Mark(LocalizationManager::Instance().GetCurrentLocale());
}
void UIChooseLanguagePopup::Mark(std::string_view code) {
  for (auto& view : itemViewList_) view->SetState(view->Data().LKey == code);
}

void UIChooseLanguagePopup::ClickLanguageButton(const Language& language) {
  Mark(language.LKey);
  auto& texts = LocalizationManager::Instance();
  if (texts.GetCurrentLocale() == language.LKey) return;
  GetStorage<StorageCommon>().locale = std::string(language.LKey);
  texts.SetCurrentLocale(language.LKey);
  texts.SaveLanguageCheckResult();  // so that the player isn't asked again
  // Reloads home, so that texts that were set by code and the names in the home world change, too.
  if (Main::Game() && Main::Game()->IsInDecoration()) GoHome(FsmStateType::Decoration);
  EventDispatcher::Instance().DispatchEvent(EventName::LANGUAGE_CHNAGE);
}
