#include "sdk/ads/own_ads.h"

#include <algorithm>
#include <cctype>

#include "assets/file_paths.h"
#include "core/debug_util.h"
#include "core/services/attribution_service.h"
#include "core/utils.h"
#include "engine/data/text.h"
#include "engine/files/files.h"
#include "engine/net/http_client.h"
#include "engine/object/completion.h"
#include "engine/object/guard.h"
#include "engine/platform/platform.h"
#include "engine/scene/camera.h"
#include "net/api_manager.h"
#include "net/protocol/ua_platform_api.pb.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr int32_t kTries = 5;
constexpr double kBetweenTries = 5000, kNoFilms = 600'000;  // ms
constexpr int64_t kMostBytes = 32 << 20;
constexpr double kLongestFetch = 600;        // seconds; slow networks need minutes for a film
constexpr float kRewarded = 30, kOther = 5;  // seconds

// Escapes a text in the form that the ad server expects: blanks as "+", and hexadecimal digits in lower case.
std::string Escaped(std::string_view text) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string out;
  for (unsigned char c : text)
    if (std::isalnum(c) || std::string_view(" -_.~()*").find(char(c)) != std::string_view::npos)
      out += c == ' ' ? '+' : char(c);
    else
      (out += '%') += {kDigits[c >> 4], kDigits[c & 15]};
  return out;
}

wire::CGetAdvertisement Question(AD_Type kind) {
  auto& device = Platform::Get();
  auto& save = GetStorage<StorageCommon>();
  wire::CGetAdvertisement ask;
  ask.set_app_store("2");
  ask.set_delivery_range(kind == AD_Type::RewardVideo ? "1" : "2");
  ask.set_player_id(int64_t(*save.playerId));
  ask.set_device_id(device.deviceId);
  ask.set_device_model(Escaped(device.model));
  ask.set_device_type("Handheld");
  ask.set_device_name(Escaped(device.model));
  ask.set_ad_id(Attribution::Get().TrackerId());
  ask.set_ga_id(Attribution::Get().AdvertisingId());
  ask.set_country(Escaped(*save.country));
  ask.set_region(Escaped(*save.region));
  ask.set_time_zone(Escaped(*save.timeZone));
  ask.set_view_width(int32_t(ScreenSize().x));
  ask.set_view_height(int32_t(ScreenSize().y));
  return ask;
}

// Adds the ids by which the tracking service recognises this device.
std::string WithIds(std::string link) {
  const std::string tracker = Attribution::Get().TrackerId(), device = Attribution::Get().AdvertisingId();
  std::string added;
  auto add = [&](const char* name, const std::string& value) {
    if (link.find(name) == link.npos && !value.empty()) added += (added.empty() ? "" : "&") + (name + value);
  };
  add("adid=", tracker);
  add("gps_adid=", device);
  return added.empty() ? link : link + (link.find('?') == link.npos ? '?' : '&') + added;
}

}  // namespace

bool OwnAds::IsReady(AD_Type kind) const { return std::ranges::count(films_, kind, &Film::kind) > 0; }

Task<bool> OwnAds::Load(AD_Type kind) {
  if (IsReady(kind)) co_return true;
  // The request and the videos' links need the tracker id.
  if (!page_ || !APIManager::Exists() || !StorageManager::Instance().Inited() || Attribution::Get().TrackerId().empty())
    co_return false;
  auto answer = co_await APIManager::Instance().Ask(Question(kind));
  if (!answer) co_return false;
  bool any = false;
  for (auto& ad : answer->advertisement()) {
    if (ad.ad_url().empty()) {
      DebugUtil::LogWarning("[UaSdk] Empty advertisement URL for {0}", ad.ad_id());
      continue;
    }
    if (unusable_.contains(ad.ad_url())) continue;
    any = true;
    std::string file = Platform::Get().dataFolder + "/ua/videos/" + Utils::GetMD5Hash(ad.ad_url()) + ".mp4";
    if (!co_await Fetch(ad.ad_url(), file)) continue;
    films_.push_back({kind,
                      {file, kind == AD_Type::RewardVideo ? kRewarded : kOther, WithIds(ad.adjust_view_url()),
                       WithIds(ad.adjust_click_url())}});
  }
  if (!any) co_await Milliseconds(kNoFilms);
  co_return IsReady(kind);
}

// Downloads one film at a time, so that the first one can be shown early. Storage services often don't know that a file
// is a video, so only texts are refused: they are error pages.
Task<bool> OwnAds::Fetch(std::string address, std::string file) {
  if (FileExists(file)) co_return true;
  co_await Until{[this] { return !fetching_; }};
  fetching_ = true;
  Guard over([this] { fetching_ = false; });
  if (FileExists(file)) co_return true;  // the server has also listed it for the other kind of ads
  if (!FilePathTools::HasRoom()) co_return false;
  MakeFolder(Platform::Get().dataFolder + "/ua/videos");
  for (int32_t tries = 0; tries < kTries && !unusable_.contains(address); ++tries) {
    if (tries) co_await Milliseconds(kBetweenTries);
    Completion<bool> kept;
    const HttpCall call = SendHttp({.address = address,
                                    .seconds = kLongestFetch,
                                    .mostBytes = kMostBytes,
                                    .onEnd = {this, [this, kept, address, file](const HttpResponse& film) {
                                                const bool text = film.Header("Content-Type").starts_with("text/");
                                                if (film.Good() && text) unusable_.insert(address);
                                                kept.Set(film.Good() && !text && !film.body.empty() &&
                                                         ReplaceFile(file, film.body) == FileResult::Done);
                                              }}});
    if (co_await kept) co_return true;
    if (call.Received() > kMostBytes) unusable_.insert(address);
  }
  co_return false;
}

Task<AdEnd> OwnAds::Play(AD_Type kind, std::string /*placement*/) {
  auto last = std::ranges::find(films_.rbegin(), films_.rend(), kind, &Film::kind);
  if (last == films_.rend()) co_return AdEnd::NotShown;
  auto film = std::move(last->film);
  films_.erase(std::next(last).base());
  const std::string file = film.file;
  if (!FileExists(file)) co_return AdEnd::NotShown;
  film.muted = muted_;
  page_->clicked = {this, [this, kind] { clicked(kind); }};
  shown(kind);
  const bool seen = co_await page_->Play(std::move(film));
  co_return kind == AD_Type::RewardVideo&& seen ? AdEnd::Earned : AdEnd::Left;
}
