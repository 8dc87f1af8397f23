#include "app/preview.h"

#include <algorithm>

#include "core/game.h"
#include "engine/data/text.h"
#include "engine/files/bundle.h"
#include "engine/files/files.h"
#include "engine/object/log.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/ui_root.h"
#include "ui/view_system.h"

using namespace engine;

namespace {

constexpr std::string_view kFolder = "prefabs/ui/";
constexpr std::string_view kList = "Prefabs/UI/Sample/ScreenList";

class PreviewGame : public Framework::Game {
  void OnInit() override {
    SubSystems().AddGroup("Framework");
    SubSystems().AddSubSystem<UIViewSystem>();
  }
};
class PreviewMain : public Main {
  Own<Framework::Game> createGame() override { return New<PreviewGame>(); }
};

// Views by their class, and templates that no view shows.
std::vector<std::string> FindScreens() {
  std::vector<std::string> names, shown;
  for (auto* kind : AllViewKinds()) {
    if (!*kind->address) continue;
    names.emplace_back(kind->name);
    shown.push_back(std::string(kFolder) + LowerAscii(kind->address));
  }
  for (auto& address : FindTemplates()) {
    bool screen = address.starts_with(kFolder) && !address.starts_with("prefabs/ui/common/");
    if (screen && !EqualNoCase(address, kList) && std::find(shown.begin(), shown.end(), address) == shown.end())
      names.push_back(address);
  }
  return names;
}

class ScreenList : public Component {
 public:
  void OnCreated() override {
    auto content = node()->Find("Frame/List/Content");
    for (auto& name : FindScreens()) {
      auto row = Instantiate("Prefabs/UI/Common/Button", content);
      if (!row) return;
      RectOf(row).SetSize({860, 130});
      row->Find<Label>("Text")->SetText(name.starts_with(kFolder) ? name.substr(kFolder.size()) : name);
      row->Get<Button>()->Clicked.Add({this, [name] { OpenScreen(name); }});
    }
    Platform::Get().BackPressed.Add({this, &ScreenList::CloseLast});
  }

 private:
  void CloseLast() {
    auto root = UIRoot::Instance().ViewRoot();
    auto views = UIViewSystem::Instance()->OpenViews();
    if (!views.empty())
      UIViewSystem::Instance()->Close(views.back());
    else if (Node* last = root->Child(root->ChildCount() - 1); last != node())
      Destroy(last);
  }
};

}  // namespace

void StartPreview() { Node::Make("Main")->Add<PreviewMain>(); }

void OpenScreen(std::string_view name) {
  for (auto* kind : AllViewKinds())
    if (kind->name == name) return void(UIViewSystem::Instance()->Open(*kind));
  if (!Instantiate(name, UIRoot::Instance().ViewRoot())) LogFault(Format("there is no screen {0}", name));
}

void ShowScreenList() {
  if (auto list = Instantiate(kList, UIRoot::Instance().ViewRoot())) list->Add<ScreenList>();
}

std::vector<std::string> FindTemplates() {
  std::vector<std::string> addresses;
  std::string folder = Platform::Get().content_folder + "/assetpack/";
  for (auto& name : ListFiles(folder, true)) {
    auto bundle = name.starts_with("prefabs/") ? Bundle::Open(folder + name) : nullptr;
    if (!bundle) continue;
    for (auto& entry : bundle->Entries())
      if (entry.kind == "template") addresses.push_back(name.substr(0, name.size() - 3) + "/" + entry.name);
  }
  return addresses;
}
