#pragma once
#include <string>
#include "core/manager.h"
#include "engine/object/task.h"
#include "engine/ui/button.h"
#include "ui/bound.h"

// Knows whether the player has accepted the privacy policy and the terms of service. This is stored on the device and
// in the save; either is enough.
class PrivacyModel : public engine::Object {
 public:
  static PrivacyModel& Instance();
  bool ShouldShowPrivacy() const;
  void SetPrivacyAgreed(bool agreed);
  engine::Task<> TryToShowPrivacyAsync();  // asks the player, if necessary, and waits for the answer

 private:
  engine::Ref<engine::Node> panel_;  // shared by all tasks that wait for the answer
};

// The addresses of the pages in the player's language.
std::string PrivacyPolicyAddress();
std::string TermsOfServiceAddress();
// These open the page in the browser.
void OpenPrivacyPolicy();
void OpenTermsOfService();

// The panel that asks for consent. Its template is built into the app, because nothing else is there yet.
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
