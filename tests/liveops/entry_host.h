#pragma once
#include <gtest/gtest.h>

#include "engine/scene/template.h"
#include "lobby/lobby_entries.h"
#include "ui/ui_root.h"
#include "ui/view.h"
#include "ui/view_system.h"

// A screen with nothing but buttons of the lobby, by the names under which they are registered:
//   EntryHost lobby{"ButtonCoinCollection"};
//   player.Tap("ButtonCoinCollection");
class EntryHost {
 public:
  explicit EntryHost(std::initializer_list<std::string> names, uint8_t pages = 0xff) {  // only buttons of these pages
    page_->SetupView(kViewKind<Page>, nullptr,
                     engine::Instantiate("Prefabs/UI/Common/Entry", UIRoot::Instance().ViewRoot()));
    float y = 0;
    for (auto& name : names)
      for (auto& slot : LobbyEntries())
        if (slot.name == name && (pages == 0xff || slot.pages & pages)) page_->Add(slot, y += 190);
  }
  ~EntryHost() {
    if (page_->SceneObject()) engine::DestroyNow(page_->SceneObject());
  }

 private:
  struct Page : UIView {
    // Some buttons have a template of their own on the page.
    void Add(const LobbySlot& slot, float y) {
      auto page = MakeChild("UILobbyMain/MainPage", SceneObject(), false);
      auto node = page->FindDeep(slot.name);
      if (node)
        node->SetParent(SceneObject());
      else
        node = MakeChild("Common/Entry", SceneObject(), false);
      engine::DestroyNow(page);
      node->SetName(slot.name);
      node->Rectangle()->SetAnchors({0.5f, 1}, {0.5f, 1});
      node->Rectangle()->SetAnchoredPosition({0, -y});
      AddChild(*slot.view, node, nullptr);
    }
  };
  engine::Own<Page> page_ = engine::New<Page>();
};
