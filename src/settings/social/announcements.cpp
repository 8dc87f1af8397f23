#include "settings/social/announcements.h"

#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/debug_util.h"
#include "core/device/device_helper.h"
#include "core/device/native_bridge.h"
#include "core/file_cache/network_file_io_manager.h"
#include "core/join_lobby.h"
#include "core/launch_steps.h"
#include "core/services/server_time_service.h"
#include "core/utils.h"
#include "engine/data/document.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/draw/picture.h"
#include "engine/draw/texture.h"
#include "launch/account/account_manager.h"
#include "lobby/guide/guide_sub_system.h"
#include "net/api_manager.h"
#include "net/protocol/others.pb.h"
#include "progress/match_model.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/notices/update_notice.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr const char* kAsked = "NEWEVENT_EXPIRE_TIME_V2";  // seconds since 1970
constexpr int kLongestWait = 30;                           // frames

const Game::Global& Rules() { return GameConfigManager::Instance()->GlobalConfig(); }
FileBytes PictureOf(const wire::Announcement& what) {
  return NetworkFileIOManager::Instance().GetFileBytesWithUrl(what.img_url());
}

// Returns true if the player meets the conditions. Those that aren't mentioned don't matter.
bool Concerns(const std::string& conditions) {
  if (conditions.empty()) return true;
  Document wanted;
  if (!Document::Parse(conditions, wanted)) return false;
  const auto& save = GetStorage<StorageCommon>();
  if (auto& created = wanted["createdTimeRange"]) {
    const auto installed = int64_t(*save.installedAt);
    if (installed < created.At(0).Integer() || installed > created.At(1).Integer()) return false;
  }
  if (auto& bound = wanted["isFacebook"];
      bound && bound.Bool() != AccountManager::Instance().IsBound(Provider::Facebook))
    return false;
  if (auto& paid = wanted["isPaid"]; paid && paid.Bool() != (save.revenueUSDCents != 0u)) return false;
  if (auto& platform = wanted["platform"]; platform && platform.Integer() != DeviceHelper::GetPlatform()) return false;
  auto& older = wanted["maxNativeVersion"][std::to_string(DeviceHelper::GetPlatform())];
  return !older || TavikNativeBridge::GetVersionCode() < older.Integer();
}

const bool joined = RegisterLaunchStep("Announcements", [] { NewEventModel::Instance().GetUpdateInfo().Detach(); }) &&
                    JoinLobby({.name = "Announcements", .news = [](LobbyTurn turn) {
                                 auto& news = NewEventModel::Instance();
                                 return TMatchModel::GetMainLevel() >= Rules().UpdateAnnouncement &&
                                        !GuideSubSystem::Instance()->IsShowingGuide() && news.GetOpenState() &&
                                        news.Pop(std::move(turn));
                               }});

}  // namespace

Task<bool> NewEventModel::GetUpdateInfo() {
  auto& preferences = Preferences::Get();
  int64_t asked = 0;
  const int64_t now = Utils::TotalSeconds();
  const bool known =
      ParseNumber(preferences.GetText(kAsked), asked) && asked <= now;  // if later, the clock was wrong then
  if (known && now < asked + Rules().SeverActivityDataFetchCD) co_return false;
  preferences.SetText(kAsked, std::to_string(now));  // also applies if the request fails
  const auto answer = co_await APIManager::Instance().Ask(wire::CListAnnouncements());
  if (!answer) co_return false;
  data_ = nullptr;
  for (auto& one : answer->announcement()) {
    data_ = std::make_shared<const wire::Announcement>(one);
    PictureOf(one);  // starts the download
    if (GetOpenState()) break;
  }
  co_return true;
}
bool NewEventModel::GetOpenState() const {
  if (!data_ || ServerTime::Get().NowMs() < lastPopWindowTime_ + data_->cd_seconds() * 1000) return false;
  return Concerns(data_->player_condition()) && PictureOf(*data_);
}
bool NewEventModel::Pop(LobbyTurn turn) {
  auto param = std::make_shared<UIUpdateNoticeParam>();
  param->turn = std::move(turn);
  param->text = GetCustomizeMsg();
  param->picture = GetImageTexture2D();
  if (!UIViewSystem::Instance()->Open<UIUpdateNoticeView>(param)) return false;
  lastPopWindowTime_ = ServerTime::Get().NowMs();
  return true;
}

std::string NewEventModel::GetCustomizeMsg() const {
  auto& texts = data_->locale_msg_infos();
  for (auto& language : {LocalizationManager::Instance().GetCurrentLocale(), std::string("en")})
    if (auto own = texts.find(language); own != texts.end()) return own->second;
  return data_->msg_text();
}
std::shared_ptr<Texture> NewEventModel::GetImageTexture2D() const {
  Picture picture;
  const auto bytes = PictureOf(*data_);
  if (!bytes || !ReadPicture(*bytes, picture)) return nullptr;
  return Texture::Make(picture.width, picture.height, std::move(picture.pixels));
}

Task<> NewEventModel::Show() {
  lastPopWindowTime_ = 0;
  Preferences::Get().Delete(kAsked);
  if (!co_await GetUpdateInfo() || !data_) co_return DebugUtil::LogError("there is no announcement");
  for (int i = 0; i < kLongestWait && !GetOpenState(); ++i) co_await NextFrame();
  if (!GetOpenState()) DebugUtil::LogError("an announcement isn't ready: {0}", data_->img_url());
  Pop();
}
