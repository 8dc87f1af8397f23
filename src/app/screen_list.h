#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "ui/lists/table_view.h"
#include "ui/view.h"

// All that can be opened: the classes of screens by name, then the addresses of the templates that came with the app.
std::vector<std::string> FindScreens();
// One of them, over what is open. A template alone shows without the code behind it. False: there is none of that name.
bool OpenScreen(std::string_view name);
// The screen on top goes. False: there was none but the list.
bool CloseTopScreen();

// Lists the screens until there is a lobby. A tap opens one, the back key closes it again.
class ScreenListView : public UIView {
 public:
  static constexpr Address<ScreenListView> kAddress{"Sample/ScreenList"};
  UIViewLayer ViewLayer() const override { return UIViewLayer::Lobby; }
  void OnViewOpen(ViewParam) override;

 private:
  int32_t Count() { return int32_t(screens_.size()); }
  float SizeOf(int32_t) { return 150; }
  engine::Ref<TableViewCell> MakeCell(int32_t index);
  void Fill(engine::Ref<TableViewCell> cell, int32_t index);
  std::vector<std::string> screens_;
  Bound<TableView> list_{this, "Frame/List"};
};
