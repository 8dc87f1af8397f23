#include "sdk/desktop/test_ads.h"

#include <utility>

#include "engine/object/completion.h"
#include "engine/scene/template.h"
#include "sdk/desktop/cover.h"
#include "sdk/sdk.h"
#include "ui/ui_root.h"

using namespace engine;

Task<bool> TestAds::Load(AD_Type kind) {
  co_await Milliseconds(500);
  co_return ready_[size_t(kind)] = SDK::GetInstance().Word("ads") != "none";
}
Task<AdEnd> TestAds::Play(AD_Type kind, std::string /*placement*/) {
  auto word = SDK::GetInstance().Word("ads");
  if (!std::exchange(ready_[size_t(kind)], false) || word == "fail") co_return AdEnd::NotShown;
  shown(kind);
  bool pays = kind == AD_Type::RewardVideo;
  auto end = co_await ShowCover({.title = "Test ad",
                                 .text = pays ? "The reward is yours when the time is up." : "Nothing to win here.",
                                 .buttons = {"Close"},
                                 .seconds = pays ? 5.f : 0.f,
                                 .icon = "video"});
  if (word == "silent") co_await Completion<bool>();
  co_return pays&& end.waited ? AdEnd::Earned : AdEnd::Left;
}

void TestAds::ShowBanner(bool show) {
  if (show && !banner_) banner_ = Instantiate("Prefabs/UI/Desktop/Banner", UIRoot::Instance().mRootCanvas->node());
  if (banner_) banner_->SetActive(show);
}
float TestAds::BannerHeight() const { return banner_ && banner_->Active() ? 110 : 0; }

Task<bool> TestAdPage::Play(Film film) {
  auto end = co_await ShowCover({.title = "Own ad",
                                 .text = "A film about another game of ours.",
                                 .buttons = {"Close", "More"},
                                 .seconds = film.seconds,
                                 .icon = "gamepad"});
  if (end.button == 1) clicked();
  co_return end.waited;
}
