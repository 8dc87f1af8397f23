#pragma once
#include <cstdint>
#include <string>
#include <string_view>

enum class VersionStatus : int32_t { RELEASE, DEBUG, LOCAL };

// What differs between a build for tests and one for players: addresses, secrets and switches.
struct ConfigurationController {
  VersionStatus version = VersionStatus::DEBUG;
  std::string API_Config_Class_Name;  // of the one service that can be asked, as "TeamAPIConfig"; empty: all can
  std::string API_Server_URL_Release, API_Server_URL_Beta;        // with scheme and host, no slash at the end
  std::string API_Server_Secret_Release, API_Server_Secret_Beta;  // shared with the server; never shown or logged
  int32_t API_Server_Timeout_Release = 15, API_Server_Timeout_Beta = 15;  // seconds
  bool Socket_IO_Enabled = false;
  bool Server_Notification_Enabled = false;
  std::string Res_Server_URL_Release, Res_Server_URL_Beta;
  std::string Facebook_Graph_URL = "https://graph.facebook.com";  // players' pictures
  std::string Chat_App_Id_Release, Chat_App_Id_Beta;
  bool kUserPermissionLoginToken = true;
  bool kUserPermissionBasicInfo = true;
  bool kUserPermissionPublish = false;
  bool kUserPermissionFriendList = true;
  std::string _AesKey;  // of AESUtils
  // Pages for players; "{server}" stands for the game server.
  std::string PrivacyPolicyURL;
  std::string TermsOfServiceURL;
  std::string RecallURL;  // by which the support brings a player back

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
