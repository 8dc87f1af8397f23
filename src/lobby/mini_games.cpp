#include "core/events/mini_games.h"
#include "config/filled_text.h"
#include "core/event_dispatcher.h"
#include "core/join_lobby.h"
#include "core/services/mini_games_service.h"
#include "core/services/server_time_service.h"
#include "core/services/texts_service.h"
#include "core/time/units.h"
#include "engine/data/preferences.h"
#include "lobby/guide/guide_sub_system.h"
#include "lobby/lobby_entries.h"
#include "lobby/lobby_entry.h"
#include "net/api_manager.h"
#include "progress/clock.h"
#include "ui/fly/fly_targets.h"
#include "ui/notices/fly_notice.h"

using namespace engine;
using CommonRes::AssetState;

namespace {

constexpr float kEachGame = 2.5f;  // seconds

// Opens games whose files may not be on the device yet. The first tap then downloads them.
template <class Games>
class GamesButton : public LobbyEntry {
 public:
  void OnViewOpen(ViewParam param) override {
    RefreshOn(EventName::MiniGameCoinRefresh);
    LobbyEntry::OnViewOpen(std::move(param));
    if (kHub) GuideSubSystem::Instance()->RegisterTarget(GuideTargetType::LittleGameLobbyEnter, SceneObject());
    std::erase_if(places, [](auto& place) { return !place; });
    places.push_back(SceneObject());
    ShowInTurn().Detach();
  }

  static inline std::vector<Ref<Node>> places;  // one on each page

 private:
  static constexpr bool kHub = std::is_same_v<Games, MiniGames>;
  bool Shown() override { return !Games::Get().Icons().empty(); }
  LobbyFace Face() override {
    LobbyFace face{.claim = Games::Get().IsReminder()};
    switch (Games::Get().AssetState()) {
      case AssetState::UnDownload:
        face.text = Texts::Get().Get("&key.UI_common_download");
        break;
      case AssetState::Downloading:
        face.part = Games::Get().DownloadPart();
        face.text = Percent(int32_t(face.part * 100));
        break;
      case AssetState::Downloaded:
        face.text = Texts::Get().Get(kHub ? "&key.UI_littlegame_enter" : "&key.UI_button_play");
    }
    return face;
  }
  void OnAppear() override { Games::Get().Prepare(); }
  void OnTap() override {
    auto& games = Games::Get();
    auto& guides = *GuideSubSystem::Instance();
    // The lesson about mini-games waits until there is something to play.
    if (kHub && games.AssetState() != AssetState::Downloaded) guides.PutOff(GuideTargetType::LittleGameLobbyEnter);
    if (games.AssetState() == AssetState::Downloading) return;
    if (games.AssetState() == AssetState::UnDownload) {
      if (!APIManager::Instance().HasNetwork()) return FlyNoticeView::Open(Texts::Get().Get("&key.UI_explain_fail"));
      games.StartDownload();
      return Refresh();
    }
    const bool guided = guides.IsShowingGuide();
    if (kHub) guides.FinishCurrent(GuideTargetType::LittleGameLobbyEnter);
    games.Open({}, guided);
  }
  // Shows the pictures of the open games in turn.
  Task<> ShowInTurn() {
    for (size_t next = 0;; ++next) {
      const auto icons = Games::Get().Icons();
      if (!icons.empty() && shown_ != icons[next % icons.size()]) {
        if (!shown_.empty()) co_await ScaleTo(icon_->node(), 0.6f, 0.12f);  // shrinks, but stays visible
        shown_ = icons[next % icons.size()];
        icon_->SetSprite(shown_);
        co_await ScaleTo(icon_->node(), 1, 0.3f).SetEase(Ease::OutBack);
      }
      co_await Seconds(kEachGame);
    }
  }
  std::string shown_;
  Bound<Image> icon_{this, "Icon"};
};

template <class Games>
Ref<Node> PlaceOf() {
  for (auto& place : GamesButton<Games>::places)
    if (place && place->Active()) return place;
  return nullptr;
}

// Lets the player choose their first mini-game if there are several. A player who closes the window can still choose
// through the mini-games' button, and is asked again after a week.
bool LetChoose(LobbyTurn turn) {
  constexpr char kAsked[] = "MiniGames.AskedOn";  // as a number of days since 1970
  constexpr int64_t kRests = 7;                   // days
  auto& preferences = Preferences::Get();
  const int64_t today = int64_t(ServerTime::Get().NowMs()) / kDayMs, asked = preferences.GetInt(kAsked, -kRests);
  auto& games = MiniGames::Get();
  if (!games.MayChoose() || games.AssetState() != AssetState::Downloaded ||
      (today < asked + kRests && !RanAhead(uint64_t(asked * kDayMs))) || !games.Open(std::move(turn)))
    return false;
  preferences.SetInt(kAsked, today);
  return true;
}

const bool joined = RegisterFlyTarget({&PlaceOf<MiniGames>, ItemType::MiniGameCoin}) &&
                    RegisterFlyTarget({&PlaceOf<TouchGame>, ItemType::MiniGameCoin, kFlyHome, 1}) &&
                    RegisterLobbyEntry({"btnLittleGame", &kViewKind<GamesButton<MiniGames>>,
                                        kClassicPage | kTMatchPage | kScrewPage, nullptr, "gamepad", "green"}) &&
                    RegisterLobbyEntry({"btnFLG", &kViewKind<GamesButton<TouchGame>>, kClassicPage | kTMatchPage,
                                        nullptr, "palette", "green"}) &&
                    JoinLobby({.name = "MiniGames", .invites = &LetChoose});

}  // namespace
