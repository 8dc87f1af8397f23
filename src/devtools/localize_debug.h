/*
 * A debug popup with a table of texts, and the cell that shows one of them. The popup holds the
 * texts as pairs, and the table's callbacks refer to them by index, so the list must be filled
 * before the table is loaded.
 */
#pragma once
#include <string>
#include <utility>
#include <vector>
#include "engine/ui/button.h"
#include "ui/lists/table_view.h"
#include "ui/popup.h"

class LocalizeRichText;

class LocalizeDebugCell : public TableViewCell {
 public:
  void OnCreated() override;
  void Init(const std::string& key, const std::string& value);

 private:
  Bound<LocalizeRichText> contentText_{this, "contentText"};
};

// Shows all texts of the current language with their keys.
class LocalizeDebugController : public UIPopup {
 public:
  static constexpr Address<LocalizeDebugController> kAddress{"UIDebug/LocalizeDebug"};
  void OnViewOpen(ViewParam param) override;

 private:
  void OnCloseButtonClick() { DoViewClose(); }
  // The height, the prefab and the identifier of a row all depend on this test and must agree:
  // "ab" gets a small cell of 50, "a\nb" a big one of 150.
  bool IfUseSmall(int32_t index) const { return texts_[size_t(index)].second.find('\n') == std::string::npos; }
  int32_t NumberOfCells() { return int32_t(texts_.size()); }
  float SizeOfIndex(int32_t index) { return IfUseSmall(index) ? 50 : 150; }
  std::string IdentifierOfIndex(int32_t index);
  engine::Ref<TableViewCell> TransformOfIndex(int32_t index);
  void OnInitCell(engine::Ref<TableViewCell> cell, int32_t index);

  std::vector<std::pair<std::string, std::string>> texts_;  // by key
  Bound<engine::Button> closeButton_{this, "Button", &LocalizeDebugController::OnCloseButtonClick};
  Bound<TableView> tableView_{this, "Scroll View"};
};
