#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/app.h"
#include "core/join_lobby.h"
#include "core/services/team_service.h"
#include "core/time/time_text.h"
#include "items/rewards.h"
#include "liveops/framework/event_popup.h"
#include "liveops/offers/team_lives/team_lives_pack.h"
#include "lobby/lobby_entries.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr const char* kPack = "Activities/GuildLifeGiftPack/Pack";
GuildLifeController& Lives() { return *GuildLifeController::Instance(); }

// Shows all packs for the player's group, including those already bought.
class GuildLifeMainPopup : public EventPopup {
 public:
  static constexpr Address<GuildLifeMainPopup> kAddress{"Activities/GuildLifeGiftPack/UIGuildLifeGiftPack"};
  void OnViewOpen(ViewParam param) override {
    EventPopup::OnViewOpen(std::move(param));
    if (!Team::Get().HasTeam()) text_->SetKey("&key.UI_teamgift_join");
    for (auto row : Lives().Packs()) {
      auto pack = std::make_shared<TeamLivesParam>();
      pack->pack = row;
      pack->place = "energe_page";
      AddChildView<TeamLivesPack>(kPack, packs_, pack);
    }
  }

 private:
  LiveEvent& Event() override { return Lives(); }
  Bound<Label> text_{this, "Root/Text"};
  Bound<Node> packs_{this, "Root/Packs/Viewport/Content"};
};
GAME_VIEW(GuildLifeMainPopup);

const bool joined = RegisterLobbyEntry({"ButtonGuildLifeGiftPack", &kViewKind<OfferEntry<GuildLifeController>>,
                                        kClassicPage | kTMatchPage, nullptr, "heart", "red"}) &&
                    JoinLobby({.name = "GuildLife", .sells = [](LobbyTurn turn) {
                                 return OpenWhenDue<GuildLifeMainPopup>(Lives(), std::move(turn));
                               }});

}  // namespace

bool GuildLifeController::Open(LobbyTurn turn) { return OpenInTurn<GuildLifeMainPopup>(std::move(turn)); }

const char* HueOf(const GuildLifeController::Row& pack) {
  constexpr const char* kHues[] = {"blue", "purple", "gold"};
  return kHues[std::clamp(pack.Style, 1, 3) - 1];
}

void TeamLivesPack::OnViewOpen(ViewParam param) {
  param_ = std::static_pointer_cast<TeamLivesParam>(param);
  auto pack = std::make_shared<PackParam>();
  pack->bought = {this, &TeamLivesPack::OnBought};
  pack->arrived = {this, [this] { Show(param_->pack); }};
  PackView::OnViewOpen(pack);
  auto bubble = std::make_shared<DescBubbleViewParam>();
  bubble->Toggle = true;
  bubble->ToggleGroup = "TeamLivesPack";
  bubble_ = AddChildView<DescBubbleView>(bubbleButton_->node(), bubble);
  Lives().Changed.Add({this, &TeamLivesPack::Refresh});
  EventDispatcher::Instance().AddEventListener(ActivityUpdateEvent::kName, this, &TeamLivesPack::Refresh);
  Show(param_->pack);
}
void TeamLivesPack::Show(RowRef<GuildLifeController::Row> pack) {
  Offer({pack->ShopId, {}, Lives().Run().id});
  buy_->SetInteractable(true);  // it was disabled when the previous pack was bought
  card_->SetSprite(std::string("Common01Atlas/row_") + HueOf(*pack));
  if (auto life = GameConfigManager::Instance()->GetItem(pack->GuildRewrdId)) {
    const std::string lasts =
        CommonUtils::FormatPropItemTime(CommonUtils::RewardTimeMs(*life, {pack->GuildRewrdId, pack->GuildRewardCnt}));
    share_->SetText(lasts);
    bubble_->SetText(FilledText("&key.UI_teamgift_hint", lasts));
  }
  Refresh();
}
void TeamLivesPack::Refresh() {
  if (Lives().IsBought(Offered().shopId))
    SoldOut();
  else if (!Lives().IsOpen())
    Stop();
}
// The bubble covers the price, so taps on it must not buy anything.
void TeamLivesPack::OnBubble() {
  bubble_->Hide();
  buy_->node()->Get<BuyButton>()->Uncover();
}
void TeamLivesPack::OnBought(const IAPSuccessEvent& sale) {
  Fly();
  BiUtil::SendGameEvent(BiUtil::GameEventEnergyShopSuceed, sale.shop->Price, param_->place);
  param_->bought();
}

void TeamLivesBanner::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  const auto row = Lives().Cheapest();
  SceneObject()->SetActive(bool(row));
  if (!row) return;
  auto pack = std::make_shared<TeamLivesParam>();
  pack->pack = row;
  pack->place = "team_activity";
  pack->bought = {this, &TeamLivesBanner::Hide};
  AddChildView<TeamLivesPack>(kPack, SceneObject(), pack);
  EventDispatcher::Instance().AddEventListener(ActivityUpdateEvent::kName, this, &TeamLivesBanner::Refresh);
}
void TeamLivesBanner::Refresh() {
  if (!Lives().IsOpen()) Hide();
}
void TeamLivesBanner::Hide() {
  if (!SceneObject()->ActiveSelf()) return;
  SceneObject()->SetActive(false);
  Gone();
}
