// The page with the team's chat: the team and the player, all messages and requests, and a field for new messages.
#include <cmath>

#include "core/event_dispatcher.h"
#include "core/events/team.h"
#include "core/time/time_text.h"
#include "economy/lives_bank_model.h"
#include "engine/ui/button.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "engine/ui/text_input.h"
#include "engine/ui/ui_rect.h"
#include "progress/clock.h"
#include "social/team/chat.h"
#include "social/team/helps.h"
#include "social/team/team_page.h"
#include "ui/lists/scroll_rect_table.h"
#include "ui/pools/game_object_pool_manager.h"
#include "ui/view_system.h"
#include "ui/widgets/disable_briefly.h"
#include "ui/widgets/looks.h"

using namespace engine;

namespace {

constexpr float kBelowLast = 16;
constexpr float kAtEnd = 0.01f;

class ChatPage : public TeamPage {
 public:
  void OnViewOpen(ViewParam param) override {
    TeamPage::OnViewOpen(std::move(param));
    table_ = content_->Add<ScrollRectTable>();
    table_->m_Item = content_->Find("Cell");
    table_->m_Axis = ScrollRectTable::Axis::Vertical;
    table_->m_Center = true;
    table_->m_Anchor = 1;
    table_->m_Elastic = 0.1f;
    table_->onRender = {this, &ChatPage::Render};
    table_->onRelease = {this, &ChatPage::Release};
    table_->onDragFront = {this, [this] { AskOlder().Detach(); }};
    line_->limit = int32_t(TeamChat::kLongest);
    line_->Entered.Add({this, [this](const std::string&) { OnSend(); }});
    ChatSource::Changed.Add({this, &ChatPage::Refresh});
    TheTeam().Changed.Add({this, &ChatPage::ShowHead});
    EventDispatcher::Instance().AddEventListener(TeamModifyPlayerNameSuccessEvent::kName, this, &ChatPage::ShowHead);
    TimeTickModel::Instance()->Register({this, &ChatPage::ShowAsk});
  }
  void OnShown() override {
    looks_ = TeamChat::Instance()->Show();
    TheTeam().AskOwn().Detach();
    ShowHead();
    Refresh(false);
  }
  void OnHidden() override { looks_.Release(); }
  void OnViewDestroy() override {
    rows_.clear();
    table_->SetData(0);  // its items go back to their pools
    TeamPage::OnViewDestroy();
  }

 private:
  // --- the messages. The row in focus keeps its place when others are added before it.
  void Refresh(bool toEnd) {
    if (!SceneObject()->ActiveSelf()) return;
    const float focus = table_->baseIndex();
    const bool atEnd = toEnd || rows_.empty() || table_->endIndex() > float(rows_.size()) - kAtEnd;
    const auto at = size_t(focus);
    const auto held = at < rows_.size() ? std::optional(rows_[at]) : std::nullopt;
    rows_ = TeamChat::Instance()->Rows();
    table_->SetData(int32_t(rows_.size()));
    if (atEnd)
      table_->SetIndex(float(rows_.size()));
    else if (const auto now = std::ranges::find(rows_, *held); now != rows_.end())
      table_->SetIndex(float(now - rows_.begin()) + focus - std::floor(focus));
    empty_->SetActive(TeamChat::Instance()->IsQuiet());
    if (TeamChat::Instance()->TakeArrived(line_->Text())) line_->SetText("");
    ShowShortcut();
  }
  void Render(int32_t index, Ref<Node> cell) {
    const auto& row = rows_[size_t(index)];
    auto item = GameObjectPoolManager::Instance().SpawnGameObject(row.source->Template(row));
    if (!item) return;
    item->SetParent(cell);
    item->SetLayer(cell->Layer(), true);  // otherwise it can't be touched
    item->SetScale(1);
    row.source->Fill(item, row);
    const Vec2 size = RectOf(item).Size();
    const bool last = index + 1 == int32_t(rows_.size());
    RectOf(cell).SetSize({size.x, size.y + (last ? kBelowLast : 0)});
    RectOf(item).Set({0.5f, 1}, {0.5f, 1}, {0.5f, 1}, {}, RectOf(item).SizeDelta());
    shortcutOld_ = true;
  }
  void Release(int32_t, Ref<Node> cell) {
    for (size_t i = cell->ChildCount(); i-- > 0;) GameObjectPoolManager::Instance().RecycleGameObject(cell->Child(i));
    shortcutOld_ = true;
  }
  void OnViewUpdate(float deltaTime) override {
    TeamPage::OnViewUpdate(deltaTime);
    if (std::exchange(shortcutOld_, false)) ShowShortcut();
  }
  Task<> AskOlder() { co_await TeamChat::Instance()->AskOlder(); }

  // --- the button that scrolls to an important row
  void ShowShortcut() {
    shortcutRow_ = -1;
    std::string picture;
    for (size_t i = 0; i < rows_.size(); ++i) {
      auto leads = rows_[i].source->Shortcut(rows_[i]);
      if (leads.empty()) continue;
      if (table_->IsVisible(int32_t(i))) return shortcut_->node()->SetActive(false);
      if (shortcutRow_ < 0) shortcutRow_ = int32_t(i), picture = std::move(leads);
    }
    shortcut_->node()->SetActive(shortcutRow_ >= 0);
    if (shortcutRow_ >= 0) shortcut_->node()->Find<Image>("Icon")->SetSprite(picture);
  }
  void OnShortcut() {
    if (shortcutRow_ >= 0) table_->SetIndex(float(shortcutRow_ + 1));
  }

  // --- the team and the player
  void ShowHead() {
    badge_->SetSprite(TeamBadge(TheTeam().Badge()));
    teamName_->SetText(TheTeam().TeamName());
    playerName_->SetText(TheTeam().PlayerName());
    ShowAsk();
  }
  void OnRename() { UIViewSystem::Instance()->Open("UiPlayerNameModifyController"); }

  // --- asking for lives
  void ShowAsk() {
    const int64_t rest = TheTeam().NextAskHelp() - int64_t(ServerTime::Get().NowMs());
    ask_->node()->SetActive(rest <= 0);
    wait_->node()->SetActive(rest > 0);
    if (rest > 0) waitText_->SetText(CommonUtils::FormatPropItemTime(rest));
    GreyOutUnless(*ask_->node(), !LivesBankModel::Instance()->IsFull());
  }
  void OnAsk() {
    if (LivesBankModel::Instance()->IsFull()) return Say("&key.UI_team_tips4");
    DisableBriefly(ask_);
    TeamChat::Instance()->Source<HelpRequests>().AskHelp().Detach();
  }
  void OnWait() { Say("&key.UI_team_tips3"); }

  // --- sending a message
  void OnSend() {
    if (!line_->Text().empty()) Send(line_->Text()).Detach();
  }
  Task<> Send(std::string text) {
    line_->SetText("");
    DisableBriefly(send_);
    if (co_await TeamChat::Instance()->Say(text) || !line_->Text().empty()) co_return;
    line_->SetText(text);
    Refresh(false);  // the message may stand in the chat already
  }

  Ref<ScrollRectTable> table_;
  std::vector<TeamChat::Row> rows_;
  Guard looks_;
  int32_t shortcutRow_ = -1;
  bool shortcutOld_ = false;
  Bound<Node> content_{this, "Content"};
  Bound<Node> empty_{this, "Empty"};
  Bound<Button> shortcut_{this, "LifeGiftBox", &ChatPage::OnShortcut};
  Bound<Image> badge_{this, "Badge"};
  Bound<Label> teamName_{this, "TeamName"};
  Bound<Label> playerName_{this, "PlayerName"};
  Bound<Button> rename_{this, "EditButton", &ChatPage::OnRename};
  Bound<Button> ask_{this, "GuildHelpButton", &ChatPage::OnAsk};
  Bound<Button> wait_{this, "TimeButton", &ChatPage::OnWait};
  Bound<Label> waitText_{this, "Time", "TimeButton"};
  Bound<TextInput> line_{this, "ChatInput"};
  Bound<Button> send_{this, "SendButton", &ChatPage::OnSend};
};
const bool joined = RegisterTeamPage(TeamPageKind::Chat, {&kViewKind<ChatPage>, "UIGuild/PageChat"});

}  // namespace
