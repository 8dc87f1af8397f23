#include "app/preview.h"

#include <algorithm>

#include "config/hub/modules.h"
#include "config/localization_manager.h"
#include "core/composition.h"
#include "core/fsm.h"
#include "core/game.h"
#include "engine/data/text.h"
#include "engine/files/bundle.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "launch/account/account_manager.h"
#include "launch/device_handlers.h"
#include "launch/launching.h"
#include "launch/sdk_events_handler.h"
#include "liveops/framework/activity_model.h"
#include "modes/screw/play/screw_level.h"
#include "ui/lists/table_view.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr std::string_view kFolder = "prefabs/ui/";

class PreviewGame : public Framework::Game {
  void OnInit() override {
    UIRoot::Instance();
    AddSubSystems(SubSystems());
    AddStates(Fsm());
    JoinHub();
    LocalizationManager::Instance();
    ReadStartTables();
  }
};
class PreviewMain : public Main {
  Own<Framework::Game> createGame() override {
    node()->Add<SDKEventsHandler>();
    node()->Add<OrientationHandler>();
    node()->Add<NativeMessageHandler>();
    return New<PreviewGame>();
  }
};

class ScreenList : public UIView {
 public:
  static constexpr Address<ScreenList> kAddress{"Sample/ScreenList"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::Lobby; }
  void OnViewOpen(ViewParam) override;

 private:
  int32_t Count() { return int32_t(screens_.size()); }
  float SizeOf(int32_t) { return 150; }
  Ref<TableViewCell> MakeCell(int32_t index);
  void Fill(Ref<TableViewCell> cell, int32_t index);
  void CloseLast();
  std::vector<std::string> screens_;
  Bound<TableView> list_{this, "List"};
};

void ScreenList::OnViewOpen(ViewParam) {
  screens_ = FindScreens();
  list_->Init({.numberOfCells = {this, &ScreenList::Count},
               .sizeOfIndex = {this, &ScreenList::SizeOf},
               .transformOfIndex = {this, &ScreenList::MakeCell},
               .onInitCell = {this, &ScreenList::Fill}});
  list_->ReloadData();
  Platform::Get().BackPressed.Add({this, &ScreenList::CloseLast});
}
Ref<TableViewCell> ScreenList::MakeCell(int32_t index) {
  auto row = list_->CellFrom("Prefabs/UI/Common/Button", index);
  if (row) row->RectTrans().SetSize({860, 130});
  return row;
}
void ScreenList::Fill(Ref<TableViewCell> cell, int32_t index) {
  std::string name = screens_[size_t(index)];
  cell->node()->Find<Label>("Text")->SetText(name.starts_with(kFolder) ? name.substr(kFolder.size()) : name);
  auto button = cell->node()->Get<Button>();
  button->Clicked.Clear();
  button->Clicked.Add({this, [name] { OpenScreen(name); }});
}
void ScreenList::CloseLast() {
  auto root = UIRoot::Instance().ViewRoot();
  auto views = UIViewSystem::Instance()->OpenViews();
  Node* last = root->Child(root->ChildCount() - 1);
  bool view = std::any_of(views.begin(), views.end(), [&](auto& v) { return v->SceneObject() == Ref<Node>(last); });
  if (last && !view) return Destroy(last);  // a template without a view
  if (views.back().get() != this) UIViewSystem::Instance()->Close(views.back());
}

std::vector<std::string> FindTemplates() {
  std::vector<std::string> addresses;
  std::string folder = Platform::Get().contentFolder + "/assetpack/";
  for (auto& name : ListFiles(folder, true)) {
    auto bundle = name.starts_with("prefabs/") ? Bundle::Open(folder + name) : nullptr;
    if (!bundle) continue;
    for (auto& entry : bundle->Entries())
      if (entry.kind == "template") addresses.push_back(name.substr(0, name.size() - 3) + "/" + entry.name);
  }
  return addresses;
}

}  // namespace

void StartPreview() { Node::Make("Main")->Add<PreviewMain>(); }

void OpenScreen(std::string_view name) {
  constexpr std::string_view kScrews = "screws";  // "screws12" plays level 12, without effect on the player's progress
  if (int32_t level = 1;
      name == kScrews || (name.starts_with(kScrews) && ParseNumber(name.substr(kScrews.size()), level))) {
    auto param = std::make_shared<FsmParamScrewGame>();
    param->LevelId = level;
    return Main::Game()->Fsm().ChangeState(FsmStateType::ScrewGame, param);
  }
  for (auto* kind : AllViewKinds())
    if (kind->name == name) return void(UIViewSystem::Instance()->Open(*kind, kind->sample ? kind->sample() : nullptr));
  auto screen = Instantiate(name, UIRoot::Instance().ViewRoot());
  if (!screen) return LogFault(Format("there is no screen {0}", name));
  auto canvas = screen->GetOrAdd<Canvas>();
  canvas->overrides = true;
  canvas->order = UIViewSystem::Instance()->OpenViews().empty() ? 0 : 10000;  // above all open views
}

Task<> OpenScreensWithEvents(std::vector<std::string> names) {
  co_await AccountManager::Instance().Login();
  ActivityModel::Instance().RequestActivityInfosFromServer();
  co_await ActivityModel::Instance().Answered();
  for (auto& name : names) OpenScreen(name);
}

void ShowScreenList() { UIViewSystem::Instance()->Open<ScreenList>(); }

std::vector<std::string> FindScreens() {
  std::vector<std::string> names, shown;
  for (auto* kind : AllViewKinds()) {
    if (!*kind->address) continue;
    names.emplace_back(kind->name);
    shown.push_back(std::string(kFolder) + LowerAscii(kind->address));
  }
  std::sort(names.begin(), names.end());
  for (auto& address : FindTemplates())
    if (!address.starts_with("prefabs/ui/common/") && std::find(shown.begin(), shown.end(), address) == shown.end())
      names.push_back(address);
  return names;
}
