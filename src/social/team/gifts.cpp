#include "social/team/gifts.h"

#include "config/localization_manager.h"
#include "engine/data/sort.h"
#include "items/rewards.h"
#include "items/taken.h"
#include "social/player_look.h"
#include "social/team/chat.h"
#include "social/team/chat_card.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"

using namespace engine;

bool TeamGift::IsClaimed() const { return std::ranges::count(claimed, int64_t(*GetStorage<StorageCommon>().playerId)); }

bool TeamGifts::IsClaimable(const TeamGift& gift) const {
  return !IsMe(gift.from) && gift.Left() > 0 && !gift.IsClaimed() && IsValid(gift);
}
Task<> TeamGifts::Ask() {
  auto listed = co_await AskList();
  if (!listed) co_return;
  for (auto& gift : *listed)
    if (gift.IsClaimed()) Grant(gift);  // the answer to the claim may have been lost
  std::erase_if(*listed, [](auto& gift) { return gift.IsClaimed() || TheTeam().IsPlayerBlock(gift.from); });
  StableSort(*listed, [](auto& a, auto& b) { return a.posted < b.posted; });
  if (posts_.Take(std::move(*listed))) Changed(false);
}
// Claims a share of a gift. It is granted here, even if the row has changed or gone in the meantime.
Task<> TeamGifts::Claim(int64_t id) {
  if (claiming_) co_return;
  if (IsLimitReached()) {
    FlySystem::Instance().ShowTip(LocalizationManager::Instance().GetLocalizedString(LimitTip()));
    co_return;
  }
  const auto* known = posts_.Find(id);
  if (!known) co_return;
  const TeamGift gift = *known;
  claiming_ = true;
  Changed(false);
  const auto now = co_await AskClaim(id);
  claiming_ = false;
  TeamChat::Instance()->AskSoon();
  if (!now) co_return Changed(false);
  // A total of 0 means that others were faster. The player gets a share anyway, because they have tapped in time.
  const bool late = now->total < 1;
  if (auto* held = posts_.Find(id)) {
    if (!late) held->claimed = now->claimed;
    if (late) held->claimed.resize(size_t(held->total));
  }
  if (late || now->IsClaimed()) Grant(gift);
  Changed(false);
}
void TeamGifts::Grant(const TeamGift& gift) {
  if (!RecordTeamGift(gift.id, gift.posted)) return;
  CountClaim();
  auto share = CommonUtils::AddRewards(Share(gift), ReasonOf(gift));
  ShowShare(std::move(share), gift);
}
void TeamGifts::Fill(Ref<Node> item, const ChatRow& row) {
  const auto* gift = posts_.Find(row.id);
  if (!gift) return;
  FillChatCard(item, row.from,
               {.name = gift->name,
                .look = gift->look,
                .done = gift->Left(),
                .of = gift->total,
                .open = !claiming_ && IsClaimable(*gift),
                .press = {this, [this, id = row.id] { Claim(id).Detach(); }}});
}
