#pragma once
#include <vector>
#include "config/languages.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"

// One language in the list.
struct UIChooseLanguageItemViewViewParam : UIViewParam {
  explicit UIChooseLanguageItemViewViewParam(const Language& language) : languageData(language) {}
  Language languageData;
};
class UIChooseLanguageItemView : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void SetClickAction(engine::Callback<void(const Language&)> action) { clickAction_ = std::move(action); }
  void SetState(bool selected);
  const Language& Data() const { return languageData_; }

 private:
  void OnClick();
  Language languageData_;
  engine::Callback<void(const Language&)> clickAction_;
  Bound<engine::Button> button_{this, "", &UIChooseLanguageItemView::OnClick};
  Bound<engine::Node> selectedImage_{this, "Selected"};
  Bound<engine::Node> selectedBG_{this, "SelectedBG"};
  Bound<engine::Label> text_{this, "Text"};
};

// The list of languages. A tap on one changes all texts immediately.
class UIChooseLanguagePopup : public UIPopup {
 public:
  static constexpr Address<UIChooseLanguagePopup> kAddress{"UISetting/UISetLanguage"};
  static void PrepareLetters();  // called by the settings, so that this list opens quickly
  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &UIChooseLanguagePopup::DoViewClose}; }

 private:
  void ClickLanguageButton(const Language& language);
  void Mark(std::string_view code);
  std::vector<engine::Ref<UIChooseLanguageItemView>> itemViewList_;
  Bound<engine::Button> closeButton_{this, "CloseButton", &UIChooseLanguagePopup::DoViewClose};
  Bound<engine::Node> contentCell_{this, "LanguageButton"};
};
