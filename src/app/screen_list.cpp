#include "app/screen_list.h"

#include "engine/files/bundle.h"
#include "engine/files/files.h"
#include "engine/platform/platform.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

using namespace engine;

namespace {

constexpr std::string_view kList = "Prefabs/UI/Sample/ScreenList";
constexpr std::string_view kFolder = "prefabs/ui/";

struct ScreenList : Component {
  Ref<Node> open;

  void OnCreated() override {
    auto content = node()->Find("Frame/List/Content");
    for (auto& address : FindScreens()) {
      bool part = address.starts_with("prefabs/ui/common/");
      if (part || !address.starts_with(kFolder) || address.ends_with("/screenlist")) continue;
      auto row = Instantiate("Prefabs/UI/Common/Button", content);
      if (!row) return;
      RectOf(row).SetSize({860, 130});
      row->Find<Label>("Text")->SetText(address.substr(kFolder.size()));
      row->Get<Button>()->Clicked.Add({this, [this, address] {
                                         Close();
                                         open = Instantiate(address, node()->Parent());
                                       }});
    }
    Platform::Get().BackPressed.Add({this, &ScreenList::Close});
  }
  void Close() {
    if (open) Destroy(open);
  }
};

}  // namespace

std::vector<std::string> FindScreens() {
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

void ShowScreenList(Ref<Node> canvas) {
  if (auto list = Instantiate(kList, canvas)) list->Add<ScreenList>();
}
