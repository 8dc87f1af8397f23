#include "settings/settings_popup.h"

#include "settings/language_popup.h"
#include "ui/view_system.h"

// The settings in the colours of the screw puzzle, for players who open them from one of its levels.
namespace {

class UIScrewChooseLanguagePopup : public UIChooseLanguagePopup {
 public:
  static constexpr Address<UIScrewChooseLanguagePopup> kAddress{"UIScrewMain/UISetLanguage"};
};
GAME_VIEW(UIScrewChooseLanguagePopup);

class UIScrewSettingPopup : public UISettingPopup {
 public:
  static constexpr Address<UIScrewSettingPopup> kAddress{"UIScrewMain/UISetting"};

 protected:
  void OnLanguageButtonClicked() override { UIViewSystem::Instance()->Open<UIScrewChooseLanguagePopup>(); }
};
GAME_VIEW(UIScrewSettingPopup);

}  // namespace
