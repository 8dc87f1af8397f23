#pragma once
#include <string>

#include "core/settings/configuration_controller.h"

// What is needed to pack and sign the app for a store. Kept in a file beside the sources of whoever packs it, never in
// the content: it holds passwords.
struct PackagingSettings {
  bool AndroidKeyStoreUseConfiguration = false;  // else the system's own signs
  std::string AndroidKeyStorePath, AndroidKeyStorePass, AndroidKeyStoreAlias, AndroidKeyStoreAliasPass;
  bool DebugBuildAppBundle = false, ReleaseBuildAppBundle = false;
  bool iOSAddPushNotification = false, iOSAddSignInWithApple = false;
  bool iOSAutomaticSigning = true;
  std::string iOSDebugCodeSignIdentity, iOSDebugManualProvisioningProfileID;
  std::string iOSReleaseCodeSignIdentity, iOSReleaseManualProvisioningProfileID;
  std::string AESToolPath, UPDATE_URL;

  static PackagingSettings Read(const std::string& path);

  // Of the present build, which ConfigurationController knows.
  bool BuildAppBundle() const { return Released() ? ReleaseBuildAppBundle : DebugBuildAppBundle; }
  const std::string& CodeSignIdentity() const {
    return Released() ? iOSReleaseCodeSignIdentity : iOSDebugCodeSignIdentity;
  }
  const std::string& IOSManualProvisioningProfileID() const {
    return Released() ? iOSReleaseManualProvisioningProfileID : iOSDebugManualProvisioningProfileID;
  }

 private:
  static bool Released() { return ConfigurationController::Instance().Released(); }
};
