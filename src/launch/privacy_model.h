#pragma once
#include "core/manager.h"
#include "engine/object/task.h"
#include "engine/ui/button.h"
#include "ui/bound.h"

// Whether the player has accepted the privacy policy and the terms of service. It is kept on the device and in his
// save: either is enough.
class PrivacyModel : public engine::Object {
 public:
  static PrivacyModel& Instance();
  bool ShouldShowPrivacy() const;
  void SetPrivacyAgreed(bool agreed);
  engine::Task<> TryToShowPrivacyAsync();  // asks him, if need be, and waits as long as he takes

 private:
  engine::Ref<engine::Node> panel_;  // one for all who wait
};

// In the browser.
void OpenPrivacyPolicy();
void OpenTermsOfService();

// The panel with the question. It comes from what was built into the app, since there is nothing else yet.
class PrivacyPolicyController : public engine::Component, public Binds {
 public:
  void OnCreated() override;

 private:
  void OnOkButton();
  void OnBtnPrivacy() { OpenPrivacyPolicy(); }
  void OnBtnService() { OpenTermsOfService(); }
  Bound<engine::Button> agree_{this, "PrivacyPolicy/UI/AgreeButton", &PrivacyPolicyController::OnOkButton};
  Bound<engine::Button> privacy_{this, "PrivacyPolicy/UI/BtnPrivacyPolicy", &PrivacyPolicyController::OnBtnPrivacy};
  Bound<engine::Button> service_{this, "PrivacyPolicy/UI/BtnServicePolicy", &PrivacyPolicyController::OnBtnService};
};
