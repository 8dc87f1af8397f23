// Lives in the team's chat: gifts from the packs of members, and the offer of a pack for players who have taken some.
#include "config/game_config_manager.h"
#include "config/game_system_config_manager.h"
#include "config/localization_manager.h"
#include "core/text/enum_name.h"
#include "core/time/time_text.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "liveops/offers/team_lives/team_lives_pack.h"
#include "net/protocol/team_api.pb.h"
#include "progress/clock.h"
#include "social/team/chat.h"
#include "social/team/gift_requests.h"
#include "storage/storage_manager.h"
#include "storage/team.h"
#include "ui/rewards/reward_views.h"

using namespace engine;

namespace {

GuildLifeController& Lives() { return *GuildLifeController::Instance(); }
Stored<int32_t>& Taken() { return GetStorage<StorageTeam>().lifeGiftClaimCount; }
const bool daily = RegisterDayReset("TeamLives", [] { Taken() = 0; });

class LifeGifts : public TeamGifts {
 public:
  int64_t offerFrom = 0;  // server time in seconds; 0: no gift was taken since the game was started
  const char* Template(const ChatRow&) const override { return "Prefabs/UI/UIGuild/ChatLifeGift"; }
  void Fill(Ref<Node> item, const ChatRow& row) override {
    TeamGifts::Fill(item, row);
    const auto* gift = GiftPosts().Find(row.id);
    const auto share = gift ? Share(*gift) : std::vector<ItemData>();
    const auto life = share.empty() ? nullptr : GameConfigManager::Instance()->GetItem(share[0].id);
    item->FindDeep("Tips")->Get<Label>()->SetText(
        life ? LocalizationManager::Instance().GetLocalizedString(life->Name) + " " +
                   CommonUtils::FormatPropItemTime(CommonUtils::RewardTimeMs(*life, share[0]))
             : "");
  }
  std::string Shortcut(const ChatRow& row) const override {
    const auto* gift = GiftPosts().Find(row.id);
    return gift && IsClaimable(*gift) ? std::string("UIIconAllAtlas/lifegift_") + HueOf(*PackOf(*gift)) : "";
  }

 private:
  Task<std::optional<Gifts>> AskList() override {
    auto gifts = co_await ListGifts<wire::CGetTeamChatGiftList>();
    if (gifts) std::erase_if(*gifts, [this](auto& gift) { return !IsValid(gift); });
    co_return gifts;
  }
  Task<std::optional<TeamGift>> AskClaim(int64_t id) override { return ClaimGift<wire::CClaimTeamChatGift>(id); }
  bool IsValid(const TeamGift& gift) const override {
    return gift.type == EnumName(Lives().Run().kind) && gift.event == Lives().Run().id && Lives().IsOpen();
  }
  bool IsClaimable(const TeamGift& gift) const override { return TeamGifts::IsClaimable(gift) && !Share(gift).empty(); }
  bool IsLimitReached() const override {
    return Taken() >= GameSystemConfigManager::Instance()->GlobalConfig().TeamLifeDayLimit;
  }
  const char* LimitTip() const override { return "&key.UI_teamgift_limit_tips"; }
  void CountClaim() override { ++Taken(); }
  static RowRef<GuildLifeController::Row> PackOf(const TeamGift& gift) {
    int32_t shopId = 0;
    ParseNumber(gift.extra, shopId);
    return Lives().Find(shopId);
  }
  std::vector<ItemData> Share(const TeamGift& gift) const override {
    const auto row = PackOf(gift);
    return row ? std::vector<ItemData>{{row->GuildRewrdId, row->GuildRewardCnt}} : std::vector<ItemData>();
  }
  void ShowShare(std::vector<ItemData> share, const TeamGift& gift) override {
    // A time in the future places the offer below the other rows.
    const int64_t before = std::exchange(offerFrom, int64_t(ServerTime::Get().NowMs()) / 1000 + 5);
    ShowGranted(std::move(share), ReasonOf(gift), {}, 0, {this, [before] { Changed(!before && Lives().Shown()); }});
  }
  BiUtil::ItemChangeReasonArgs ReasonOf(const TeamGift& gift) const override {
    return {.reason = BiUtil::ItemChangeReason::EnergyTeamWards,
            .data1 = TheTeam().TeamName(),
            .data2 = TheTeam().MemberCount(),
            .data3 = std::to_string(gift.from)};
  }
};
LifeGifts& TheGifts() { return TeamChat::Instance()->Source<LifeGifts>(); }

// Holds the pack of a chat row, because the chat reuses its rows.
class ChatPack : public Component {
 public:
  void Show(RowRef<GuildLifeController::Row> row) {
    if (pack_) return pack_->Show(row);
    pack_ = New<TeamLivesPack>();
    pack_->SetupView(kViewKind<TeamLivesPack>, nullptr, node());
    auto param = std::make_shared<TeamLivesParam>();
    param->pack = row;
    param->place = "team";
    param->bought = {this, [] { ChatSource::Changed(false); }};
    pack_->OnViewOpen(param);
  }

 private:
  Own<TeamLivesPack> pack_;
};

class TeamLivesOffer : public ChatSource {
 public:
  void AddRows(std::vector<ChatRow>& to) const override {
    if (TheGifts().offerFrom && Lives().Shown()) to.push_back({.seconds = TheGifts().offerFrom});
  }
  const char* Template(const ChatRow&) const override { return "Prefabs/UI/Activities/GuildLifeGiftPack/ChatPack"; }
  void Fill(Ref<Node> item, const ChatRow&) override {
    auto pack = item->Get<ChatPack>();
    if (!pack) pack = item->Add<ChatPack>();
    if (auto row = Lives().Cheapest()) pack->Show(row);
  }
};

const bool joined =
    RegisterChatSource("LifeGift", []() -> ChatSource& { return TheGifts(); }) &&
    RegisterChatSource("LifeOffer", []() -> ChatSource& { return TeamChat::Instance()->Source<TeamLivesOffer>(); });

}  // namespace
