#pragma once
#include <cstdint>
#include <string>
#include <string_view>

enum class VersionStatus : int32_t { RELEASE, DEBUG, LOCAL };

// Settings that differ between test builds and release builds: addresses, secrets and switches.
struct ConfigurationController {
  VersionStatus version = VersionStatus::DEBUG;
  std::string API_Config_Class_Name;  // the only *_api.proto that may be used, such as "TeamAPIConfig"; empty: all
  std::string API_Server_URL_Release, API_Server_URL_Beta;        // with scheme and host, without a slash at the end
  std::string API_Server_Secret_Release, API_Server_Secret_Beta;  // shared with the server; never show or log it
  int32_t API_Server_Timeout_Release = 15, API_Server_Timeout_Beta = 15;  // seconds
  bool Socket_IO_Enabled = false;
  bool Server_Notification_Enabled = false;
  std::string Res_Server_URL_Release, Res_Server_URL_Beta;
  std::string Facebook_Graph_URL = "https://graph.facebook.com";  // for players' pictures
  std::string Chat_App_Id_Release, Chat_App_Id_Beta;
  bool kUserPermissionLoginToken = true;
  bool kUserPermissionBasicInfo = true;
  bool kUserPermissionPublish = false;
  bool kUserPermissionFriendList = true;
  std::string _AesKey;
  // Web pages for players. "{server}" is replaced by the address of the game server.
  std::string PrivacyPolicyURL;
  std::string TermsOfServiceURL;
  std::string RecallURL;  // support sends this link to bring a player back

  static ConfigurationController& Instance();

  bool Released() const { return version == VersionStatus::RELEASE; }
  const std::string& APIServerURL() const { return Released() ? API_Server_URL_Release : API_Server_URL_Beta; }
  const std::string& APIServerSecret() const { return Released() ? API_Server_Secret_Release : API_Server_Secret_Beta; }
  std::string AddressOf(std::string_view page) const;
  int32_t APIServerTimeout() const { return Released() ? API_Server_Timeout_Release : API_Server_Timeout_Beta; }
  const std::string& ResServerURL() const { return Released() ? Res_Server_URL_Release : Res_Server_URL_Beta; }
  const std::string& ChatAppId() const { return Released() ? Chat_App_Id_Release : Chat_App_Id_Beta; }
  const std::string& APIConfigClassName() const { return API_Config_Class_Name; }
  bool SocketIOEnabled() const { return Socket_IO_Enabled; }
  bool ServerNotificationEnabled() const { return Server_Notification_Enabled; }
};
