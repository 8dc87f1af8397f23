#pragma once
#include <string>

#include "core/settings/configuration_controller.h"

// Settings for packing and signing the app for a store. They contain passwords, so they are in a file outside of the
// content.
struct PackagingSettings {
  bool AndroidKeyStoreUseConfiguration = false;  // false: signed with the system's default key
  std::string AndroidKeyStorePath, AndroidKeyStorePass, AndroidKeyStoreAlias, AndroidKeyStoreAliasPass;
  bool DebugBuildAppBundle = false, ReleaseBuildAppBundle = false;
  bool iOSAddPushNotification = false, iOSAddSignInWithApple = false;
  bool iOSAutomaticSigning = true;
  std::string iOSDebugCodeSignIdentity, iOSDebugManualProvisioningProfileID;
  std::string iOSReleaseCodeSignIdentity, iOSReleaseManualProvisioningProfileID;
  std::string AESToolPath, UPDATE_URL;

  static PackagingSettings Read(const std::string& path);

  // For the current type of build, see ConfigurationController.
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
