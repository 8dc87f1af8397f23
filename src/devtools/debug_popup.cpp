#include "devtools/debug_popup.h"

#include <algorithm>
#include <array>

#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "engine/ui/label.h"
#include "engine/ui/text_input.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UIDebugPopup);

namespace {

// The order of the groups. Features register their options in no fixed order.
constexpr std::array<std::string_view, 7> kGroups{"常用", "活动", "常驻活动", "礼包", "战令", "小游戏", "其它"};
size_t PlaceOf(const DebugGroup& group) {
  return size_t(std::ranges::find(kGroups, std::string_view(group.name)) - kGroups.begin());
}

void RemoveAll(std::string& from, std::string_view what) {
  for (size_t at = 0; !what.empty() && (at = from.find(what, at)) != from.npos;) from.erase(at, what.size());
}
std::string GroupOf(const std::string& category) {
  size_t from = category.find('['), to = from == category.npos ? from : category.find(']', from);
  return to == category.npos ? "default" : category.substr(from + 1, to - from - 1);
}
std::string CaptionOf(std::string category, std::string_view group) {
  if (category.find('[') == category.npos) return category;
  RemoveAll(category, group);
  RemoveAll(category, "[");
  RemoveAll(category, "]");
  return category;
}

}  // namespace

std::vector<DebugGroup> SortDebugOptions(const std::vector<DebugCategory>& categories) {
  std::vector<DebugGroup> groups;
  for (auto& category : categories) {
    std::string name = GroupOf(category.name);
    auto group = std::ranges::find(groups, name, &DebugGroup::name);
    if (group == groups.end()) group = groups.insert(group, {name, {}});
    DebugMenu& menu = group->menus.emplace_back(category.name, CaptionOf(category.name, name), category.options);
    StableSort(menu.options, [](auto& a, auto& b) { return a.sort < b.sort; });
  }
  std::ranges::sort(groups, {}, [](auto& group) { return std::pair(PlaceOf(group), std::string_view(group.name)); });
  for (auto& group : groups) std::ranges::sort(group.menus, {}, &DebugMenu::category);
  return groups;
}

void UIDebugPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  CloseDebugMenu = [] { UIViewSystem::Instance()->Close<UIDebugPopup>(); };
  for (Ref<Node> pattern : {Ref<Node>(menuGroupItem_), Ref<Node>(menuItem_), Ref<Node>(debugItem_),
                            Ref<Node>(debugInput_), Ref<Node>(debugText_)})
    pattern->SetActive(false);
  options_ = SortDebugOptions(DebugCategories());
  AddMenuGroupBtn();
}

void UIDebugPopup::AddMenuGroupBtn() {
  for (size_t i = 0; i < options_.size(); ++i) {
    auto row = AddRow(menuGroupItem_, options_[i].name, groups_);
    auto choose = [this, i] {
      Select(groups_, i);
      AddMenuButton(options_[i]);
    };
    row->Get<Button>()->Clicked.Add({this, choose});
    if (options_[i].name == kGroups[0]) choose();
  }
}
void UIDebugPopup::AddMenuButton(const DebugGroup& group) {
  Clear(menus_);
  for (size_t i = 0; i < group.menus.size(); ++i) {
    auto choose = [this, i, &menu = group.menus[i]] {
      Select(menus_, i);
      RefreshDebugButtonShow(menu);
    };
    AddRow(menuItem_, group.menus[i].caption, menus_)->Get<Button>()->Clicked.Add({this, choose});
    if (i == 0) choose();
  }
}
void UIDebugPopup::RefreshDebugButtonShow(const DebugMenu& menu) {
  Clear(rows_);
  for (auto& option : menu.options) AddOption(option);
}
void UIDebugPopup::AddOption(const DebugOption& option) {
  if (option.press) {
    AddRow(debugItem_, option.label, rows_)->Get<Button>()->Clicked.Add({this, [press = option.press] { press(); }});
    return;
  }
  const std::string value = option.show ? option.show() : "";
  if (!option.set) {
    AddRow(debugText_, Format("{0}:{1}", option.label, value), rows_);
    return;
  }
  auto row = AddRow(debugInput_, option.label, rows_);
  auto input = row->GetBelow<TextInput>();
  input->SetText(value);
  row->GetBelow<Button>()->Clicked.Add({this, [input, set = option.set] { set(input->Text()); }});
}

Ref<Node> UIDebugPopup::AddRow(Ref<Node> pattern, std::string_view text, Rows& rows) {
  auto row = Copy(pattern);
  row->SetActive(true);
  row->GetBelow<Label>()->SetText(text);
  return rows.emplace_back(row);
}
void UIDebugPopup::Clear(Rows& rows) {
  for (auto& row : rows) Destroy(row);
  rows.clear();
}
void UIDebugPopup::Select(const Rows& rows, size_t chosen) {
  for (size_t i = 0; i < rows.size(); ++i) rows[i]->Find("Selected")->SetActive(i == chosen);
}
