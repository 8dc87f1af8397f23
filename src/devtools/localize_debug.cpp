/*
 * Adds two options to the debug menus, one of which opens a popup that lists the localized texts
 * as "key:text". The popup copies the texts and sorts them before it sets up the table, because
 * the table's callbacks find everything by position in that copy.
 */
#include "devtools/localize_debug.h"

#include <algorithm>

#include "config/locale_config_manager.h"
#include "config/localization_manager.h"
#include "config/localize_rich_text.h"
#include "core/debug_values.h"
#include "engine/data/text.h"
#include "engine/ui/label.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(LocalizeDebugController);
GAME_COMPONENT(LocalizeDebugCell);

// The constant exists for its initializer, which registers the options when the program starts.
// The lambdas run later, when an option is pressed.
static const bool listed = AddDebugOptions(
    "[常用]Common",
    {Press("ShowLocalizeList", "多语言列表", 0, [] { UIViewSystem::Instance()->Open<LocalizeDebugController>(); }),
     Press("ForceShowKey", "显示多语言的key", 0, [] {  // until the game is restarted
       LocalizationManager::Instance().ForceShowKey();
       Label::LanguageChanged();
     })});

void LocalizeDebugCell::OnCreated() {
  TableViewCell::OnCreated();
  contentText_->SetTerm("NAME");
}
void LocalizeDebugCell::Init(const std::string& key, const std::string& value) {
  contentText_->Term = std::string();  // otherwise the first frame would show NAME again
  contentText_->SetText(Format("{0}:{1}", key, value));
}

void LocalizeDebugController::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  // Copied into a vector, because the table asks for rows by index.
  for (auto& [key, text] : LocaleConfigManager::Instance().GetCurrenLocalFileDic()) texts_.emplace_back(key, text);
  std::ranges::sort(texts_);
  tableView_->Init({.numberOfCells = {this, &LocalizeDebugController::NumberOfCells},
                    .sizeOfIndex = {this, &LocalizeDebugController::SizeOfIndex},
                    .transformOfIndex = {this, &LocalizeDebugController::TransformOfIndex},
                    .onInitCell = {this, &LocalizeDebugController::OnInitCell},
                    .identifierOfIndex = {this, &LocalizeDebugController::IdentifierOfIndex}});
  tableView_->ReloadData(TableView::ReloadType::ScrollTo);
}
std::string LocalizeDebugController::IdentifierOfIndex(int32_t index) {
  // The range has to be checked first, since IfUseSmall accesses the text without a check.
  if (index < 0 || index >= NumberOfCells()) return "default.identifier";
  // Chooses by the same test as TransformOfIndex, so an identifier stands for one prefab.
  return IfUseSmall(index) ? "CELL_SMALL" : "CELL_BIG";
}
Ref<TableViewCell> LocalizeDebugController::TransformOfIndex(int32_t index) {
  return tableView_->CellFrom<LocalizeDebugCell>(
      IfUseSmall(index) ? "Prefabs/UI/Cooking/Debug/LocalizeCellSmall" : "Prefabs/UI/Cooking/Debug/LocalizeCellBig",
      index);
}
void LocalizeDebugController::OnInitCell(Ref<TableViewCell> cell, int32_t index) {
  // `index` must be below NumberOfCells; it isn't checked here.
  auto& [key, text] = texts_[size_t(index)];
  cell->node()->Get<LocalizeDebugCell>()->Init(key, text);
}
