#include "app/screen_list.h"

#include <algorithm>

#include "engine/files/bundle.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(ScreenListView);

namespace {

constexpr std::string_view kFolder = "prefabs/ui";

Ref<Node>& OpenTemplate() {
  static Ref<Node> open;
  return open;
}

}  // namespace

std::vector<std::string> FindScreens() {
  std::vector<std::string> screens;
  for (auto* kind : AllViewKinds())
    if (*kind->address && kind != &kViewKind<ScreenListView>) screens.emplace_back(kind->name);
  std::sort(screens.begin(), screens.end());
  std::string folder = Platform::Get().content_folder + "/assetpack/";
  for (auto& name : ListFiles(folder, true)) {
    auto bundle = name.starts_with(kFolder) ? Bundle::Open(folder + name) : nullptr;
    if (!bundle) continue;
    for (auto& entry : bundle->Entries())
      if (entry.kind == "template") screens.push_back(name.substr(0, name.size() - 3) + "/" + entry.name);
  }
  return screens;
}

bool OpenScreen(std::string_view name) {
  for (auto* kind : AllViewKinds())
    if (kind->name == name) return bool(UIViewSystem::Instance()->Open(*kind, kind->sample ? kind->sample() : nullptr));
  Ref<Node>& open = OpenTemplate();
  if (open) Destroy(open);
  open = Instantiate(name, UIRoot::Instance().ViewRoot());
  if (!open) return false;
  auto canvas = open->GetOrAdd<Canvas>();
  canvas->overrides = true;
  canvas->order = 10000;
  return true;
}
bool CloseTopScreen() {
  if (Ref<Node>& open = OpenTemplate()) return Destroy(open), true;
  auto views = UIViewSystem::Instance()->OpenViews();
  if (views.empty() || views.back()->ViewLayer() == UIViewLayer::Lobby) return false;
  UIViewSystem::Instance()->Close(views.back());
  return true;
}

void ScreenListView::OnViewOpen(ViewParam) {
  screens_ = FindScreens();
  list_->Init({.numberOfCells = {this, &ScreenListView::Count},
               .sizeOfIndex = {this, &ScreenListView::SizeOf},
               .transformOfIndex = {this, &ScreenListView::MakeCell},
               .onInitCell = {this, &ScreenListView::Fill}});
  list_->ReloadData();
}
Ref<TableViewCell> ScreenListView::MakeCell(int32_t index) {
  if (auto known = list_->DequeueReusabelCell(index)) return known;
  auto row = Instantiate("Prefabs/UI/Common/Button", list_->ScrollRect().Content());
  if (!row) return nullptr;
  RectOf(row).SetSize({860, 130});
  return row->GetOrAdd<TableViewCell>();
}
void ScreenListView::Fill(Ref<TableViewCell> cell, int32_t index) {
  std::string name = screens_[size_t(index)];
  cell->node()->Find<Label>("Text")->SetText(name.starts_with(kFolder) ? name.substr(kFolder.size() + 1) : name);
  auto button = cell->node()->Get<Button>();
  button->Clicked.Clear();
  button->Clicked.Add({this, [name] { OpenScreen(name); }});
}
