#include "lobby/frames/main_page.h"

#include <algorithm>
#include <cmath>

#include "config/game_system_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/lobby.h"
#include "engine/data/sort.h"
#include "engine/object/log.h"
#include "engine/ui/ui_rect.h"
#include "lobby/frames/level_button.h"
#include "progress/clock.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

namespace {

constexpr float kNearEnd = 0.02f;  // part of a column; closer to its end, the arrow that leads there is hidden
constexpr float kButton = 190;     // height, with the gap to the next button

// Returns the number of the page's left column in the table buttonorder. The right column has the next number.
int32_t FirstPlace(LobbyPages page) { return page == kScrewPage ? 3 : 1; }

}  // namespace

void LobbyMainPage::OnViewOpen(ViewParam param) {
  UIView::OnViewOpen(std::move(param));
  for (int side = 0; side < 2; ++side) {
    auto group = SceneObject()->FindDeep(side ? "RightGroup" : "LeftGroup");
    auto& column = columns_[side];
    column.view = group->Find<ScrollView>("ScrollView");
    column.content = column.view->Content();
    column.up = group->Find("ScrollView/ArrowTip/Up");
    column.down = group->Find("ScrollView/ArrowTip/Down");
    for (float end : {1.f, 0.f})
      (end > 0 ? column.up : column.down)->Get<Button>()->Clicked.Add({this, [view = column.view, end] {
                                                                         view->SetNormalized({0, end});
                                                                       }});
  }
  if (page_ == kScrewPage)
    levelButton_ = AddChildView<UIScrewLobbyMainLevelButton>(levelGroup_);
  else
    levelButton_ = AddChildView<UILobbyMainViewLevelButton>(levelGroup_);
  OpenEntries();
  TimeTickModel::Instance()->Register({this, &LobbyMainPage::Sort});  // some buttons change their place
  auto& bus = EventDispatcher::Instance();
  bus.Listen(this, &LobbyMainPage::OnShow);
  bus.AddEventListener(EventName::LobbyRefreshShow, this, &LobbyMainPage::Sort);
}

void LobbyMainPage::OpenEntries() {
  for (auto& slot : LobbyEntries()) {
    if (!(slot.pages & page_)) continue;
    auto node = SceneObject()->FindDeep(slot.name);
    if (!node) {
      const int32_t side = ColumnOf(slot.name);
      if (side < 0) {
        LogFault("Configs/GameSystem/buttonorder has no row for " + slot.name);
        continue;
      }
      node = MakeChild("Common/Entry", columns_[side].content, false);
      node->SetName(slot.name);
      node->Find<Image>("Icon")->SetSprite(std::string("UIIconAllAtlas/") + slot.icon);
      node->Find<Image>("Base")->SetSprite(std::string("Common01Atlas/entry_") + slot.hue);
    }
    entries_.emplace_back(dynamic_cast<LobbyEntry*>(AddChild(*slot.view, node, nullptr).get()));
  }
}
int32_t LobbyMainPage::ColumnOf(const std::string& button) const {
  for (int32_t side = 0; side < 2; ++side)
    for (auto& row : GameSystemConfigManager::Instance()->GetButtonOrders(FirstPlace(page_) + side))
      if (row->ButtonNameString == button) return side;
  return -1;
}

void LobbyMainPage::Sort() {
  auto takesSecond = [&](const std::string& name) {
    for (auto& slot : LobbyEntries())
      if (slot.name == name && slot.pages & page_) return slot.second && slot.second();
    return false;
  };
  for (int32_t side = 0; side < 2; ++side) {
    std::vector<std::pair<int32_t, std::string>> rows;
    for (auto& row : GameSystemConfigManager::Instance()->GetButtonOrders(FirstPlace(page_) + side))
      rows.emplace_back(row->Sort1 != row->Sort2 && takesSecond(row->ButtonNameString) ? row->Sort2 : row->Sort1,
                        row->ButtonNameString);
    StableSort(rows, [](auto& a, auto& b) { return a.first < b.first; });
    std::vector<std::string> order;
    for (auto& row : rows) order.push_back(std::move(row.second));
    auto& column = columns_[side];
    if (order == column.order) continue;
    for (auto& name : order)
      if (auto button = column.content->Find(name)) button->SetLast();
    column.order = std::move(order);
  }
}

Ref<LobbyEntry> LobbyMainPage::EntryOf(const Ref<Node>& button) const {
  const auto entry = std::ranges::find_if(entries_, [&](auto& one) { return one && one->SceneObject() == button; });
  return entry == entries_.end() ? nullptr : *entry;
}
// When a button comes or goes, those below it move under the player's finger.
void LobbyMainPage::WatchMoves(Column& column) {
  std::vector<Ref<Node>> buttons;
  for (auto& button : column.content->Children())
    if (button->ActiveSelf()) buttons.push_back(button);
  if (buttons == column.buttons) return;
  const auto before = std::exchange(column.buttons, std::move(buttons));
  for (size_t i = 0; i < std::min(before.size(), column.buttons.size()); ++i)
    if (auto moved = before[i] == column.buttons[i] ? nullptr : EntryOf(column.buttons[i]))
      moved->Replaces(EntryOf(before[i]));
}

bool LobbyMainPage::ClaimsBeyond(const Column& column, bool above) const {
  const auto middle = [](Node& node) {
    Vec3 corners[4];
    RectOf(&node).WorldCorners(corners);
    return (corners[0].y + corners[1].y) / 2;
  };
  Vec3 edges[4];
  RectOf(column.view->node()).WorldCorners(edges);
  return std::ranges::any_of(entries_, [&](auto& entry) {
    auto node = entry && entry->HasClaim() ? entry->SceneObject() : nullptr;
    if (!node || !node->ActiveSelf() || node->Parent() != column.content) return false;
    return above ? middle(*node) > edges[1].y : middle(*node) < edges[0].y;
  });
}

void LobbyMainPage::OnViewUpdate(float deltaTime) {
  if (!SceneObject()->Active()) return;
  UIView::OnViewUpdate(deltaTime);
  for (auto& column : columns_) {
    WatchMoves(column);
    // Show whole buttons only, because a button that is cut off would hide how long its event lasts.
    auto& view = RectOf(column.view->node());
    const float rest = std::fmod(RectOf(column.view->node()->Parent()).Size().y, kButton);
    if (view.OffsetMin().y != rest) view.SetOffsets({0, rest}, {});
    const bool longer = RectOf(column.content).Size().y > RectOf(column.view->node()).Size().y;
    const float place = longer ? column.view->Normalized().y : 0;
    column.view->SetEnabled(longer);
    for (bool above : {true, false}) {
      auto& arrow = above ? column.up : column.down;
      arrow->SetActive(longer && (above ? place < 1 - kNearEnd : place > kNearEnd));
      if (arrow->ActiveSelf()) arrow->Find("Badge")->SetActive(ClaimsBeyond(column, above));
    }
    if (auto& content = RectOf(column.content); !longer && content.AnchoredPosition().y > 0)
      content.SetAnchoredPosition({content.AnchoredPosition().x, 0});
  }
}

void LobbyMainPage::OnShow(const LobbyMainShowStateEvent& event) {
  if (!event.enable && page_ != kScrewPage) AudioSysManager::Instance()->PlaySound("sxf_ui_common_close");
}
