#include "lobby/mail/mail_model.h"

#include <algorithm>

#include "config/game_config_manager.h"
#include "config/localization_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "core/events/told.h"
#include "core/services/live_events_service.h"
#include "engine/data/text.h"
#include "items/rewards.h"
#include "net/api_manager.h"
#include "net/protocol/mail.pb.h"
#include "storage/common.h"
#include "storage/global.h"
#include "storage/storage_manager.h"

using namespace engine;

namespace {

constexpr float kBetweenLists = 20;  // seconds
constexpr int32_t kClaimed = 1;
// Prefix of the keys under which the save keeps claims that the server hasn't answered yet: "MailClaim.<id>" =
// "item:count,item:count".
constexpr std::string_view kAsked = "MailClaim.";

auto& Record() { return GetStorage<StorageGlobal>(); }

std::string Write(const std::vector<ItemData>& items) {
  std::vector<std::string> parts;
  for (auto& item : items) parts.push_back(Format("{0}:{1}", item.id, item.cnt));
  return Join(parts, ",");
}
std::vector<ItemData> Read(std::string_view text) {
  std::vector<ItemData> items;
  for (auto part : Split(text, ',', false)) {
    auto pair = Split(part, ':');
    int32_t id = 0, count = 0;
    if (pair.size() == 2 && ParseNumber(pair[0], id) && ParseNumber(pair[1], count)) items.push_back({id, count});
  }
  return items;
}

MailModel::SystemMail Read(const wire::Mail& mail) {
  auto& texts = mail.locale_mail_infos();
  auto own = texts.find(LocalizationManager::Instance().GetCurrentLocale());
  if (own == texts.end()) own = texts.find("en");
  const auto& info = own == texts.end() ? mail.mail_info() : own->second;
  MailModel::SystemMail read{mail.mail_id(), info.title(), info.message(), mail.is_pop(), {}};
  for (auto& reward : mail.rewards()) {
    const int32_t item = int32_t(reward.reward_id());
    if (GameConfigManager::Instance()->GetItem(item)) read.rewards.push_back({item, int32_t(reward.reward_value())});
  }
  return read;
}

}  // namespace

void MailModel::OnFrame(float delta) {
  if (cooldown_ > 0) cooldown_ -= delta;
}
bool MailModel::Listed() const { return listed_ && language_ == LocalizationManager::Instance().GetCurrentLocale(); }
void MailModel::RequestMailList() {
  const uint64_t player = GetStorage<StorageCommon>().playerId;
  const std::string& language = LocalizationManager::Instance().GetCurrentLocale();
  if (player_ != player || language_ != language) {
    player_ = player;
    language_ = language;
    mails_.clear();  // they belong to another player, or are written in another language
    cooldown_ = 0;
    NotifyRefresh();
  }
  if (cooldown_ > 0) return NotifyRefresh();
  cooldown_ = kBetweenLists;
  List().Detach();
}
Task<> MailModel::List() {
  auto answer = co_await APIManager::Instance().Ask(wire::CListMail());
  listed_ = bool(answer);
  if (!answer) co_return;
  mails_.clear();
  std::string shows;
  for (auto& mail : answer->mails()) {
    if (Record().mail.mailState.Get(mail.mail_id(), 0) == kClaimed) continue;
    auto read = Read(mail);
    if (mail.rewards_size() > 0 && read.rewards.empty()) continue;  // a later version may know these items
    if (!Record().mail.mailState.ContainsKey(mail.mail_id())) Record().mail.mailState.Set(mail.mail_id(), 0);
    if (mail.mail_type() == wire::Mail::ANNOUNCEMENT || mail.is_pop()) shows = mail.mail_id();
    mails_.push_back(std::move(read));
  }
  if (!shows.empty()) EventDispatcher::Instance().DispatchEvent(PopAnnouncementEvent{.MailId = shows});
  NotifyRefresh();
  co_await FinishClaims();
}

// Completes claims whose answer was lost. If the server no longer lists such a letter, it has paid it already.
Task<> MailModel::FinishClaims() {
  std::vector<std::pair<std::string, std::string>> asked;
  for (auto [key, items] : Record().extension)
    if (std::string_view(key).starts_with(kAsked)) asked.emplace_back(key.substr(kAsked.size()), items);
  for (auto& [id, items] : asked) {
    co_await LiveEvents::Get().Listed();
    if (GetSystemMail(id)) continue;  // the claim never arrived, so the letter still waits for the player
    wire::CClaimMail claim;
    claim.set_mail_id(id);
    if (co_await APIManager::Instance().Ask(claim)) Done(id, Read(items));
  }
}

Task<bool> MailModel::ClaimMail(std::string id) {
  auto* mail = GetSystemMail(id);
  if (!mail) co_return false;
  const auto rewards = mail->rewards;
  if (!rewards.empty()) {
    Record().extension.Set(std::string(kAsked) + id, Write(rewards));
    StorageManager::Instance().SaveToLocal();
    wire::CClaimMail claim;
    claim.set_mail_id(id);
    if (!co_await APIManager::Instance().Ask(claim)) co_return false;
    co_await LiveEvents::Get().Listed();
  }
  Done(id, rewards);
  co_return true;
}

void MailModel::Done(const std::string& id, const std::vector<ItemData>& rewards) {
  if (Record().mail.mailState.Get(id, 0) == kClaimed) return;  // the answer came twice
  Record().mail.mailState.Set(id, kClaimed);
  Record().extension.Remove(std::string(kAsked) + id);
  CommonUtils::AddRewards(rewards, {.reason = BiUtil::ItemChangeReason::Mail});
  StorageManager::Instance().SaveToLocal();
  storageChanges.syncForceRemote = true;  // other devices won't see the letter, so they need this save
  std::erase_if(mails_, [&](auto& mail) { return mail.id == id; });
  NotifyRefresh();
}
void MailModel::NotifyRefresh() const {
  EventDispatcher::Instance().DispatchEvent(RefreshMailEvent{.MailCount = GetMailsCount()});
}

const MailModel::SystemMail* MailModel::PopMail() const { return mails_.empty() ? nullptr : &mails_.front(); }
const MailModel::SystemMail* MailModel::GetSystemMail(std::string_view id) const {
  auto at = std::find_if(mails_.begin(), mails_.end(), [&](auto& mail) { return mail.id == id; });
  return at == mails_.end() ? nullptr : &*at;
}
void MailModel::ResetMail() { Record().mail.mailState.Clear(); }
