// The gift that a season pass brings the team of the player who unlocks it, and the offer of a pass to players who have
// claimed such a gift.
#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/services/season_pass_service.h"
#include "core/time/units.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "items/rewards.h"
#include "net/protocol/team_api.pb.h"
#include "social/team/chat.h"
#include "social/team/gift_requests.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "ui/fly/fly_system.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

constexpr int64_t kValid = 30 * kDayMs;
StorageTeam& Record() { return GetStorage<StorageTeam>(); }
int64_t Now() { return int64_t(ServerTime::Get().NowMs()); }

class PassGifts : public TeamGifts {
 public:
  int64_t offerFrom = 0;  // time of the offer in seconds: set by the first list after a claim; 0: no offer yet
  Task<> Ask() override {
    co_await TeamGifts::Ask();
    if (!claimed_ || offerFrom || !SeasonPass::Get().IsShopShow()) co_return;
    offerFrom = Now() / 1000 + 5;  // so that it is placed below the other rows
    Changed(true);
  }
  const char* Template(const ChatRow&) const override { return "Prefabs/UI/UIGuild/ChatPassGift"; }
  void Fill(Ref<Node> item, const ChatRow& row) override {
    TeamGifts::Fill(item, row);
    const auto* gift = GiftPosts().Find(row.id);
    const auto& pass = SeasonPass::Get();
    const bool known = gift && pass.IsRun(gift->event);  // gifts may be older than the present season
    item->FindDeep("Tips")->Get<Label>()->SetKey("&key." + (known ? pass.GetTeamPassGiftTerm() : "UI_bp_TeamGift"));
  }

 private:
  Task<std::optional<Gifts>> AskList() override { return ListGifts<wire::CGetPassGiftList>(); }
  Task<std::optional<TeamGift>> AskClaim(int64_t id) override { return ClaimGift<wire::CClaimTeamPassGift>(id); }
  bool IsValid(const TeamGift& gift) const override { return Now() - gift.posted < kValid; }
  bool IsLimitReached() const override {
    return Record().passGiftClaimTime / kDayMs == Now() / kDayMs &&
           Record().passGiftClaimCount >= GameConfigManager::Instance()->GlobalConfig().TeamPassDayLimit;
  }
  const char* LimitTip() const override { return "&key.UI_bp_limit_tips"; }
  void CountClaim() override {
    if (Record().passGiftClaimTime / kDayMs != Now() / kDayMs) Record().passGiftClaimCount = 0;
    Record().passGiftClaimTime = Now();
    ++Record().passGiftClaimCount;
    claimed_ = true;
  }
  std::vector<ItemData> Share(const TeamGift&) const override {
    const auto row = GameConfigManager::Instance()->GetGlobalReward("TeamPassGift");
    if (!row) return {};
    const auto drawn = CommonUtils::GetRandomRewardItemData(row->RewardID, row->RewardCnt, row->RewardRandom);
    return drawn ? std::vector{*drawn} : std::vector<ItemData>();
  }
  void ShowShare(std::vector<ItemData> share, const TeamGift& gift) override {
    ShowGranted<UIGuildPassGiftRewardView>(std::move(share), ReasonOf(gift));
    auto& team = TheTeam();
    BiUtil::SendGameEvent(BiUtil::GameEventBpTeamWards, team.TeamName(), team.MemberCount(), gift.from);
  }
  BiUtil::ItemChangeReasonArgs ReasonOf(const TeamGift& gift) const override {
    auto& team = TheTeam();
    return {.reason = BiUtil::ItemChangeReason::BpTeamWards,
            .data1 = team.TeamName(),
            .data2 = team.MemberCount(),
            .data3 = gift.name};
  }
  bool claimed_ = false;  // since the game was started
};
PassGifts& TheGifts() { return TeamChat::Instance()->Source<PassGifts>(); }

class TeamPassOffer : public ChatSource {
 public:
  void AddRows(std::vector<ChatRow>& to) const override {
    if (TheGifts().offerFrom && SeasonPass::Get().IsShopShow()) to.push_back({.seconds = TheGifts().offerFrom});
  }
  const char* Template(const ChatRow&) const override {
    address_ = "Prefabs/UI/" + SeasonPass::Get().GetTeamPassBuyPrefab();
    return address_.c_str();
  }
  void Fill(Ref<Node> item, const ChatRow&) override {
    auto button = item->FindDeep("BuyButton")->Get<Button>();
    button->Clicked.Clear();
    button->Clicked.Add({this, &TeamPassOffer::OnBuy});
  }

 private:
  void OnBuy() {
    if (SeasonPass::Get().IsActivityOpened()) {
      SeasonPass::Get().ShowBuyPopup(SeasonPassService::Source::Lives);
      return;
    }
    FlySystem::Instance().ShowTip(LocalizationManager::Instance().GetLocalizedString("&key.UI_pvp_end_desc"));
    Changed(false);
  }
  mutable std::string address_;
};

const bool joined =
    RegisterChatSource("PassGift", []() -> ChatSource& { return TheGifts(); }) &&
    RegisterChatSource("PassOffer", []() -> ChatSource& { return TeamChat::Instance()->Source<TeamPassOffer>(); });

}  // namespace
