#include "social/team/chat.h"

#include <algorithm>
#include <limits>

#include "assets/helpers/bad_word_filter.h"
#include "config/filled_text.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/game.h"
#include "core/place_list.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/ui/label.h"
#include "items/player_info.h"
#include "net/api_manager.h"
#include "net/protocol/chat_api.pb.h"
#include "net/protocol/team_common.pb.h"
#include "progress/clock.h"
#include "social/player_look.h"
#include "social/team/team_manager.h"
#include "storage/common.h"
#include "storage/storage_manager.h"

using namespace engine;

GAME_SYSTEM(TeamChat);

namespace {

constexpr int64_t kAskEvery = 60, kAgainAfter = 5;  // seconds
constexpr int kTooMany = 20;  // if this many new messages follow the known ones, some may be missing in between

// The order of rows that came in the same second.
constexpr std::string_view kSources[] = {"Lines", "Help", "LifeGift", "LifeOffer", "PassGift", "PassOffer", "Partner"};
constinit PlaceList<ChatSource& (*)()> sources{"sources of the chat", kSources};

// The members' messages, and the server's notes about members.
class ChatLines : public ChatSource {
 public:
  ChatLines() { Forget(); }
  Task<> Ask() override { co_await Load(wire::FORWARD); }
  Task<bool> Load(wire::LoadChatsType type) {
    wire::CGetChannelChats ask;
    SetChannel(*ask.mutable_channel_id());
    ask.set_min_chat_id(first_);
    ask.set_max_chat_id(last_);
    ask.set_last_timestamp(timestamp_);
    ask.set_load_type(type);
    const int32_t moves = TheTeam().Moves();
    const auto answer = co_await APIManager::Instance().Ask(ask);
    if (!answer) TeamChat::Instance()->AskAgain();
    if (!TheTeam().Counts(answer, moves)) co_return false;
    const int came = Merge(answer->updated_contents()) + Merge(answer->added_contents());
    if (answer->updated_contents_size() || answer->added_contents_size()) timestamp_ = answer->timestamp();
    if (!std::exchange(read_, true) || came) Changed(false);
    // Load the team if it didn't arrive earlier or a new member has joined, so that everybody's look is known.
    const auto* team = TheTeam().Own();
    if (!team || std::ranges::any_of(answer->added_contents(), [team](auto& line) {
          return line.content_type() == wire::TEAM_JOIN && !team->Find(int64_t(line.user_id()));
        }))
      TheTeam().AskOwn().Detach();
    co_return came > 0;
  }
  Task<bool> Say(std::string text) {
    wire::CSendChannelChat ask;
    SetChannel(*ask.mutable_channel_id());
    ask.set_user_name(TheTeam().PlayerName());
    ask.set_user_head("0");
    ask.mutable_content()->set_user_id(*GetStorage<StorageCommon>().playerId);
    ask.mutable_content()->set_content(std::move(text));
    const uint64_t last = read_ ? last_ : std::numeric_limits<uint64_t>::max();
    const int32_t moves = TheTeam().Moves();
    if (!TheTeam().Arrives(co_await APIManager::Instance().Ask(ask), moves)) {
      sent_ = {ask.content().content(), last};
      TeamChat::Instance()->AskSoon();  // the message may have arrived anyway
      co_return false;
    }
    co_await Load(wire::FORWARD);  // the message itself comes from the server
    Changed(true);
    co_return true;
  }

  bool TakeArrived(std::string_view text) {
    if (sent_.text.empty()) return false;
    const auto sent = Trim(sent_.text);  // as the server keeps it
    for (auto line = lines_.upper_bound(sent_.after); line != lines_.end(); ++line)
      if (IsMe(int64_t(line->second.user_id())) && line->second.content() == sent)
        return text == std::exchange(sent_, {}).text;
    return false;
  }

  bool IsRead() const { return read_; }
  void Forget() override {
    read_ = false;
    lines_.clear();
    first_ = std::numeric_limits<uint64_t>::max();
    last_ = 0;
    timestamp_ = 1;
  }
  void AddRows(std::vector<ChatRow>& to) const override {
    for (auto& [id, line] : lines_)
      if (!TheTeam().IsPlayerBlock(int64_t(line.user_id())))
        to.push_back({int64_t(id), int64_t(line.user_id()), line.timestamp()});
  }
  const char* Template(const ChatRow& row) const override {
    if (lines_.at(uint64_t(row.id)).chat_type() != wire::USER_MESSAGE) return "Prefabs/UI/UIGuild/ChatNote";
    return IsMe(row.from) ? "Prefabs/UI/UIGuild/ChatMine" : "Prefabs/UI/UIGuild/ChatLine";
  }
  void Fill(Ref<Node> item, const ChatRow& row) override {
    auto& line = lines_.at(uint64_t(row.id));
    item->FindDeep("Text")->Get<Label>()->SetText(TextOf(line));
    if (line.chat_type() != wire::USER_MESSAGE) return;
    // Members who have left the team have no look any more.
    const auto* member = TheTeam().Own() ? TheTeam().Own()->Find(row.from) : nullptr;
    ShowPlayer(item, row.from, line.user_name(), member ? member->look : "");
  }

 private:
  static void SetChannel(wire::ChannelID& id) {
    id.set_app_id("brimwell");
    id.set_channel_type(wire::TEAM);
    id.set_target_id(TheTeam().TeamId());
  }
  static bool IsShown(const wire::RecvContent& line) {
    // Newer versions of the game may add kinds that this one can't show.
    if (line.chat_type() > wire::SYSTEM_MESSAGE || line.content_type() > wire::TEAM_PARTNER_JOIN) return false;
    // That somebody has become a partner is only shown to their new partner.
    return line.chat_type() != wire::SYSTEM_MESSAGE || line.content_type() != wire::TEAM_PARTNER_JOIN ||
           IsMe(int64_t(line.user_id()));
  }
  template <class Lines>
  int Merge(const Lines& lines) {  // returns how many are new
    if (lines.empty()) return 0;
    uint64_t lowest = std::numeric_limits<uint64_t>::max();
    for (auto& line : lines) lowest = std::min(lowest, line.chat_id());
    if (lowest > last_ && lines.size() >= kTooMany) Forget();
    int came = 0;
    for (auto& line : lines) {
      first_ = std::min(first_, line.chat_id());
      last_ = std::max(last_, line.chat_id());
      if (IsShown(line)) came += lines_.insert_or_assign(line.chat_id(), line).second;
    }
    return came;
  }
  static std::string TextOf(const wire::RecvContent& line) {
    auto& texts = LocalizationManager::Instance();
    struct Words {
      int32_t note;
      const char* key;
      const std::string& (wire::RecvContent::*about)() const;
    };
    static constexpr Words kSaid[] = {
        {wire::TEAM_SEND_LIFE_GIFT, "&key.UI_teamgift_preview", nullptr},
        {wire::TEAM_SEND_PASS_GIFT, "&key.UI_bp_TeamGift2", nullptr},
        {wire::TEAM_CLAIM_PASS_GIFT, "&key.UI_bp_TeamGift3", &wire::RecvContent::user_head},
        {wire::TEAM_CLAIM_LIFE_GIFT, "&key.UI_teamgift_thinks", &wire::RecvContent::user_head}};
    static constexpr Words kTold[] = {
        {wire::TEAM_CREATE, "&key.UI_team_tips5", &wire::RecvContent::content},
        {wire::TEAM_JOIN, "&key.UI_team_tips6", &wire::RecvContent::content},
        {wire::TEAM_LEAVE, "&key.UI_team_tips7", &wire::RecvContent::content},
        {wire::TEAM_KICK, "&key.UI_team_removed", &wire::RecvContent::user_name},
        {wire::TEAM_NEW_LEADER, "&key.UI_team_leads", &wire::RecvContent::user_name},
        {wire::TEAM_PARTNER_JOIN, "&key.UI_Partner_teamInvitation_notice", &wire::RecvContent::user_name}};
    using Rows = std::span<const Words>;
    for (auto& words : line.chat_type() == wire::USER_MESSAGE ? Rows(kSaid) : Rows(kTold))
      if (words.note == line.content_type())
        return words.about ? FilledText(words.key, (line.*words.about)()) : texts.GetLocalizedString(words.key);
    return line.content();
  }

  std::map<uint64_t, wire::RecvContent> lines_;
  bool read_;
  uint64_t first_, last_;
  int64_t timestamp_;  // from the last answer; sent back unchanged
  struct {
    std::string text;
    uint64_t after = 0;  // the last line that was known before
  } sent_;               // the message whose answer was lost, until it turns up here
};
ChatLines& Lines() { return TeamChat::Instance()->Source<ChatLines>(); }
const bool joined = RegisterChatSource("Lines", []() -> ChatSource& { return Lines(); });

}  // namespace

bool RegisterChatSource(std::string_view name, ChatSource& (*source)()) { return sources.Fill(name, source); }

void TeamChat::Init() {
  team_ = TheTeam().TeamId();
  TimeTickModel::Instance()->Register({this, &TeamChat::OnTick});
  TheTeam().Changed.Add({this, &TeamChat::OnTeam});
}
void TeamChat::OnTeam() {
  if (std::exchange(team_, TheTeam().TeamId()) != TheTeam().TeamId()) {
    for (auto* known : sources) known->value().Forget();
    soon_ = true;
  }
  ChatSource::Changed(false);
}
void TeamChat::AskAgain() { ticks_ = -kAgainAfter; }
void TeamChat::OnTick() {
  if (!shown_.Any()) return;
  TheTeam().ReadChat();
  if (ticks_++ % kAskEvery == 0 || soon_) TryToAsk();
}
void TeamChat::TryToAsk() {
  const auto game = Main::Game();
  soon_ = !game || !game->IsInDecoration() || !TheTeam().IsConnected() || !TheTeam().HasTeam();
  if (soon_) return;
  for (auto* known : sources) known->value().Ask().Detach();
}

std::vector<TeamChat::Row> TeamChat::Rows() const {
  std::vector<Row> rows;
  std::vector<ChatRow> own;
  for (auto* known : sources) {
    own.clear();
    known->value().AddRows(own);
    for (auto& row : own) rows.push_back({row, &known->value()});
  }
  StableSort(rows, [](auto& a, auto& b) { return a.seconds < b.seconds; });
  return rows;
}

bool TeamChat::IsQuiet() const { return Lines().IsRead() && Rows().empty(); }
Task<bool> TeamChat::AskOlder() { return Lines().Load(wire::BACKWARD); }
bool TeamChat::TakeArrived(std::string_view text) { return Lines().TakeArrived(text); }
Task<bool> TeamChat::Say(std::string text) {
  text = CutUtf16(text, kLongest);
  if (text.empty() || !TheTeam().HasTeam()) co_return false;
  if (BadWordFilterManager::Instance().CensorText(text)) {
    TheTeam().Notify("&key.UI_sensitivewords_notice");
    co_return false;
  }
  co_return co_await Lines().Say(std::move(text));
}
