#include "liveops/passes/season_pass/common_controller.h"

#include "config/game_config_manager.h"
#include "core/composition.h"
#include "core/enums/shop.h"
#include "core/event_dispatcher.h"
#include "core/events/economy.h"
#include "core/events/team.h"
#include "core/join_lobby.h"
#include "engine/data/text.h"
#include "engine/object/log.h"
#include "liveops/passes/season_pass/pass_view.h"
#include "lobby/guide/guide_sub_system.h"
#include "modes/match/level_lists.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"

using namespace engine;

template <class Controller, int number>
class PassSeason : public GlobalSystem<Controller, GoldenPassActivityModel> {
 public:
  PassSeason() : GlobalSystem<Controller, GoldenPassActivityModel>(kPassCopies[number - 1]) {}
};
class GoldenPassController : public PassSeason<GoldenPassController, 1> {};
class GoldenPass2Controller : public PassSeason<GoldenPass2Controller, 2> {};
class GoldenPass3Controller : public PassSeason<GoldenPass3Controller, 3> {};
class GoldenPass4Controller : public PassSeason<GoldenPass4Controller, 4> {};
class GoldenPass5Controller : public PassSeason<GoldenPass5Controller, 5> {};
class GoldenPass6Controller : public PassSeason<GoldenPass6Controller, 6> {};
class GoldenPass7Controller : public PassSeason<GoldenPass7Controller, 7> {};
class GoldenPass8Controller : public PassSeason<GoldenPass8Controller, 8> {};
class GoldenPass9Controller : public PassSeason<GoldenPass9Controller, 9> {};
class GoldenPass10Controller : public PassSeason<GoldenPass10Controller, 10> {};
class GoldenPass11Controller : public PassSeason<GoldenPass11Controller, 11> {};
class GoldenPass12Controller : public PassSeason<GoldenPass12Controller, 12> {};
GAME_SYSTEM(GoldenPassController);
GAME_SYSTEM(GoldenPass2Controller);
GAME_SYSTEM(GoldenPass3Controller);
GAME_SYSTEM(GoldenPass4Controller);
GAME_SYSTEM(GoldenPass5Controller);
GAME_SYSTEM(GoldenPass6Controller);
GAME_SYSTEM(GoldenPass7Controller);
GAME_SYSTEM(GoldenPass8Controller);
GAME_SYSTEM(GoldenPass9Controller);
GAME_SYSTEM(GoldenPass10Controller);
GAME_SYSTEM(GoldenPass11Controller);
GAME_SYSTEM(GoldenPass12Controller);
GAME_SYSTEM(GoldenPassCommonController);

void GoldenPassCommonController::Init() {
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &GoldenPassCommonController::OnSale);
  for (auto team : {TeamCreateEvent::kName, TeamJoinTeamSuccessEvent::kName})
    bus.AddEventListener(team, this, &GoldenPassCommonController::OnTeam);
}
GoldenPassActivityModel* GoldenPassCommonController::Serving() const {
  GoldenPassActivityModel* best = nullptr;
  auto rank = [](auto* pass) { return std::pair(pass->IsOpen(), pass->Listed()); };
  for (auto* pass : AllPasses())
    if (pass->HasTables() && (!best || rank(pass) > rank(best))) best = pass;
  return best;
}

// --- what concerns all seasons

static bool IsGoldenRow(const Shop& sold, const GoldenPassBase& base) {
  if (sold.Id == base.ShopId || sold.Id == base.ShopId2) return sold.Id == base.ShopId2;
  auto plain = GameConfigManager::Instance()->GetShopCfgById(base.ShopId);
  float price = 0, plainPrice = 0;
  return plain && ParseNumber(sold.Price, price) && ParseNumber(plain->Price, plainPrice) && price > plainPrice;
}

void GoldenPassCommonController::OnTeam() {
  for (auto* pass : AllPasses()) pass->Announce();
}
void GoldenPassCommonController::SetEnterDifficult(int32_t difficulty) {
  for (auto* pass : AllPasses()) pass->SetEnterDifficult(difficulty);
}
// A purchase may come from any window, and late. It belongs to the season whose tables name its row of the shop, or
// else to the present one. A player who has paid for the higher tier of another season gets the higher tier of this one
// or, if it has none, coins.
void GoldenPassCommonController::OnSale(const IAPSuccessEvent& sale) {
  if (!sale.shop || sale.shop->ShopType != int32_t(IAPShopType::GoldenPass)) return;
  GoldenPassActivityModel* owner = nullptr;
  for (auto* pass : AllPasses())
    if ((pass->IsOpen() || pass->InReward()) &&
        (pass->Base().ShopId == sale.shop->Id || pass->Base().ShopId2 == sale.shop->Id))
      owner = pass;
  if (!owner) owner = Serving();
  if (!owner || !(owner->IsOpen() || owner->InReward())) return;
  const bool golden = IsGoldenRow(*sale.shop, owner->Base());
  if (golden ? !owner->Copy().higherTier || owner->IsGolden() : owner->IsBought()) return;
  owner->BuySuccess(golden);
  sale.gains->unlocked = true;
  if (!sale.asker) OpenPassBought(owner->Copy());
}

// --- what the rest of the game asks

bool GoldenPassCommonController::IsActivityOpened() const { return Serving() && Serving()->IsOpen(); }
bool GoldenPassCommonController::IsBuy() const { return IsActivityOpened() && Serving()->IsBought(); }
bool GoldenPassCommonController::IsShopShow() const { return IsActivityOpened() && !Serving()->IsBought(); }
int32_t GoldenPassCommonController::GetBuyShopId() const { return Serving() ? Serving()->Base().ShopId : 0; }
int32_t GoldenPassCommonController::GetEnergyMax() const {
  return Serving() ? Serving()->Base().EnergyMax : SeasonPassService::GetEnergyMax();
}
bool GoldenPassCommonController::ReviveCanShow() const { return Serving() && Serving()->ReviveCanShow(); }
void GoldenPassCommonController::SetLastReviveShowTime(std::string serverMs) {
  if (IsActivityOpened()) Serving()->Record()->lastReviveShowTime = std::move(serverMs);
}
bool GoldenPassCommonController::CanAddPoint() const { return Serving() && Serving()->CanAddPoint(); }
TMatchRewardItemData GoldenPassCommonController::GetAddRewardData() const {
  if (!Serving()) return {};
  return {"UIIconAllAtlas", Serving()->Copy().Emblem(), true, Serving()->GetAddNum()};
}
bool GoldenPassCommonController::IsHaveStageActivityReward(int32_t theme) const {
  return IsActivityOpened() && Serving()->Theme() == theme;
}
int32_t GoldenPassCommonController::GetDecoRewardThemeId() const {
  return IsActivityOpened() ? Serving()->Base().DecorationThemeId : 1;
}

// Templates that other screens include. Those with a view class of their own are shared by all seasons.
std::string GoldenPassCommonController::GetShopShowPrefabPath() const {
  return Serving() ? "Prefabs/UI/Activities/GoldenPass/UIShopGoldPass" : "";
}
std::string GoldenPassCommonController::GetRevivePrefabPath() const {
  return Serving() ? "Activities/GoldenPass/UIReviveGoldPass" : "";
}
std::string GoldenPassCommonController::GetTeamPassBuyPrefab() const {
  return Serving() ? Serving()->Copy().Folder() + "/UIGuildGoldPassShop" : SeasonPassService::GetTeamPassBuyPrefab();
}
std::string GoldenPassCommonController::GetLivesBankBuyPrefab() const {
  return Serving() ? Serving()->Copy().Folder() + "/UIGuildGoldPassLive" : SeasonPassService::GetLivesBankBuyPrefab();
}
std::string GoldenPassCommonController::Term(const char* name, std::string otherwise) const {
  return Serving() ? std::string("UI_") + Serving()->Copy().theme + "_" + name : otherwise;
}
std::string GoldenPassCommonController::GetTeamPassGiftTerm() const {
  return Term("TeamGift1", SeasonPassService::GetTeamPassGiftTerm());
}
bool GoldenPassCommonController::IsRun(const std::string& id) const { return Serving() && Serving()->Run().id == id; }
std::string GoldenPassCommonController::GetDecoTitleDesc() const {
  return Term("desc7", SeasonPassService::GetDecoTitleDesc());
}

// --- its windows

// Returns true if the player has claimed the first gift. The lesson leads to it, so whoever has found it already
// doesn't need the lesson.
static bool TookFirstGift(const GoldenPassActivityModel& pass) {
  return pass.HasTables() && pass.StatusOf(*pass.Ladder().rows[0], false) == GoldenPassRewardStatus::Received;
}
bool GoldenPassCommonController::TryToOpenPopup(LobbyTurn turn) {
  auto* pass = Serving();
  // The lesson must explain the pass before it is offered.
  if (!pass || (!GuideSubSystem::Instance()->IsFinished("GUIDE_1501") && !TookFirstGift(*pass))) return false;
  if (!pass->OffersToday() || !OpenPassShop(pass->Copy(), 0, std::move(turn))) return false;
  pass->MarkOffered();
  return true;
}
static bool LackSeason() { return Log("未拉取到正确的战令活动"), false; }
bool GoldenPassCommonController::ShowBuyPopup(Source from, LobbyTurn turn) {
  return Serving() ? OpenPassShop(Serving()->Copy(), int32_t(from), std::move(turn)) : LackSeason();
}
bool GoldenPassCommonController::ShowMainPopup() { return Serving() ? OpenPassMain(Serving()->Copy()) : LackSeason(); }
bool GoldenPassCommonController::TryToShowGuide(LobbyTurn turn) {
  if (!IsActivityOpened() || TookFirstGift(*Serving())) return false;
  return CommonUtils::ShowsTown() && !UIViewSystem::Instance()->HasPopup() &&
         GuideSubSystem::Instance()->Trigger(GuideTrigger::GoldenPass, "1", std::move(turn));
}

// Shows the gifts of an earlier season that weren't claimed, although a new one may be running. They expire two days
// after the end of their season.
static bool ShowLeft(LobbyTurn turn) {
  for (auto* pass : AllPasses())
    if (pass->InReward() && pass->TookPart() && pass->IsHaveRewardClaim())
      return OpenPassMain(pass->Copy(), std::move(turn));
  return false;
}
static const bool joined =
    JoinLobby({.name = "GoldenPass",
               .prize = &ShowLeft,
               .sells = [](LobbyTurn turn) { return SeasonPass::Get().TryToOpenPopup(std::move(turn)); },
               .teaches = [](LobbyTurn turn) { return SeasonPass::Get().TryToShowGuide(std::move(turn)); }}) &&
    RegisterLevelGain("GoldenPass", [](bool) {
      auto& pass = SeasonPass::Get();
      return pass.CanAddPoint() ? pass.GetAddRewardData() : TMatchRewardItemData();
    });
