#include "config/game_config_manager.h"
#include "core/services/analytics_service.h"
#include "core/services/currency_service.h"
#include "core/services/server_time_service.h"
#include "core/time/time_text.h"
#include "economy/purchase/iap_controller.h"
#include "engine/motion/tween.h"
#include "launch/detect_net_system.h"
#include "liveops/framework/event_popup.h"
#include "net/network_system.h"
#include "progress/clock.h"
#include "pvp/event/duel_event.h"
#include "pvp/event/ranks_view.h"
#include "pvp/screens/screens.h"
#include "ui/audio/audio_sys_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/widgets/head.h"

using namespace engine;

namespace {

constexpr uint64_t kSearch = 30000;  // ms
uint64_t Now() { return ServerTime::Get().NowMs(); }
void Tip(const char* text) { FlySystem::Instance().ShowTip(text); }

// The window in which the player searches for an opponent.
class PvPMatchEntranceView : public EventPopup {
 public:
  static constexpr Address<PvPMatchEntranceView> kAddress{"Activities/PvP/UIPvPMatchEntrance"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    ShowDuelist(own_, OwnInfo());
    reward_->SetText(std::to_string(Duels().Base().RewardCoin));
    cost_->SetText(std::to_string(Duels().Base().CostCoin));
    ShowState(State::Before);
    if (!Duels().HasTables() || Duels().Record()->popuped) return;
    Duels().Record()->popuped = true;
    BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpFirst);
  }
  void OnViewUpdate(float delta) override {
    EventPopup::OnViewUpdate(delta);
    const int32_t second = int32_t(Now() / 1000);
    if (second != std::exchange(second_, second)) Tick();
    if (state_ != State::Searching) return;
    if (waits_) Search();
    if ((turn_ += delta) > 0.1f) TurnHeads();
  }
  Task<> OnViewClose() override {
    if (state_ == State::Searching) Duels().CancelSearch();
    co_await EventPopup::OnViewClose();
  }

 protected:
  LiveEvent& Event() override { return Duels(); }
  bool IsUsefulAt(uint64_t) override { return state_ == State::Found || Event().LeftMs() > 0; }

 private:
  enum class State : uint8_t { Before, Searching, Found };
  void ShowState(State state) {
    state_ = state;
    before_->SetActive(state == State::Before);
    searching_->SetActive(state == State::Searching);
    unknown_->SetActive(state == State::Before);
    other_->Find("Head")->SetActive(state != State::Before);
    other_->Find("Name")->SetActive(state == State::Found);
    Tick();
  }
  void Tick() {
    const bool can = Duels().CanPlay(), another = Duels().HasAnother();
    play_->node()->SetActive(can);
    tomorrow_->node()->SetActive(!can && another);
    if (!can)
      rest_->SetText(CommonUtils::FormatLongToTimeStr(int64_t(CrossDaysModel::Instance()->GetTodayLeftTime()), true));
    if (state_ == State::Before && !another) help_->SetKey("&key.UI_BoxingDuel_end");
    if (state_ != State::Searching) return;
    if (Now() < until_) {
      left_->SetText(std::to_string((until_ - Now() + 999) / 1000));
      AudioSysManager::Instance()->PlaySound("YX_PVP_Matching");
      return;
    }
    const auto line = NetworkSystem::Instance()->GetSession(ESessionType::EST_C2Match);
    const bool online = line && line->State() == ESessionState::ESS_Connected;
    DetectNetSystem::Instance()->Close();  // otherwise the tip would cover its notice
    Tip(online ? "&key.UI_pvp_searching_failed" : "&key.UI_store_common_offlineerr_text");
    Duels().CancelSearch();
    ShowState(State::Before);
  }
  void TurnHeads() {
    turn_ = 0;
    auto faces = GameConfigManager::Instance()->GetRobotCanUseAvatars();
    if (!faces.empty())
      CommonUtils::UpdateAvatarShow(other_->Find("Head"), faces[++face_ % faces.size()]->Item_id, 0, 0);
  }
  void OnClickPlay() {
    if (!Duels().IsOpen()) {
      DoViewClose();
      return Tip("&key.UI_pvp_end_desc");
    }
    if (!Duels().CanPlay()) return Tip("&key.UI_pvp_cdtips");
    BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpJoin);
    const int64_t lacks = Duels().Base().CostCoin - Currency::Get().Amount(ResourceId::Coin);
    if (lacks > 0) return IAPController::Instance()->OpenPartPopup(int32_t(lacks), ShopPartSource::pvpmatch);
    until_ = Now() + kSearch;
    ShowState(State::Searching);
    Search();
  }
  // Waits if a search that the player has just cancelled is still ending.
  void Search() { waits_ = !Duels().Search({this, &PvPMatchEntranceView::OnFound}); }
  void OnFound() {
    ShowState(State::Found);
    const auto& found = Duels().Opponent();
    ShowDuelist(other_, found);
    Duels().Enter().Detach();
    BiUtil::SendGameEvent(BiUtil::GameEventBattlePvpJoinSucess, found.playerId, found.levelId,
                          (kSearch - (until_ - Now())) / 1000, Duels().Entry().number);
  }
  void OnClickRank() {
    if (state_ == State::Found) return;
    if (Duels().Record()->inRank) return OpenDuelRanks(false);
    Tip("&key.UI_pvp_rank_first");
  }
  void OnClickClose() {
    if (state_ != State::Found) DoViewClose();
  }
  State state_ = State::Before;
  bool waits_ = false;
  uint64_t until_ = 0;
  int32_t second_ = 0;
  size_t face_ = 0;
  float turn_ = 0;
  Bound<Node> own_{this, "Root/My"};
  Bound<Node> other_{this, "Root/Other"};
  Bound<Node> unknown_{this, "Root/Other/UnKnow"};
  Bound<Label> help_{this, "Root/Help"};
  Bound<Label> reward_{this, "Root/Reward/Text"};
  Bound<Node> before_{this, "Root/State2"};
  Bound<Node> searching_{this, "Root/State1"};
  Bound<Label> left_{this, "Root/State1/TimeText"};
  Bound<Button> play_{this, "Root/State2/PlayButton", &PvPMatchEntranceView::OnClickPlay};
  Bound<Label> cost_{this, "Root/State2/PlayButton/Price/Text"};
  Bound<Button> tomorrow_{this, "Root/State2/Tomorrow", &PvPMatchEntranceView::OnClickPlay};
  Bound<Label> rest_{this, "Root/State2/Tomorrow/Text"};
  Bound<Button> ranks_{this, "Root/ChartsButton", &PvPMatchEntranceView::OnClickRank};
  Bound<Button> close_{this, "Root/CloseButton", &PvPMatchEntranceView::OnClickClose};
};
GAME_VIEW(PvPMatchEntranceView);

}  // namespace
