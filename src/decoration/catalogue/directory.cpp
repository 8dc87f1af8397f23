#include "decoration/catalogue/directory.h"

#include "core/services/currency_service.h"
#include "core/services/texts_service.h"
#include "decoration/manager.h"
#include "decoration/map/area_pictures.h"
#include "decoration/tables.h"
#include "ui/notices/fly_notice.h"
#include "ui/sound_player.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UiDecorationDirectoryNoticeController);

namespace {

using enum DecorationSelectPopupViewMode;
constexpr int32_t kNeverListed = 120;

DecorationConfigManager& Tables() { return DecorationConfigManager::Instance(); }
RowRef<TableFestivalTheme> Festival(int32_t id) {
  for (auto& row : Tables().FestivalThemeList())
    if (row.id == id) return &row;
  return nullptr;
}

}  // namespace

void UiDecorationDirectoryNoticeController::Open(DirectoryParam::ViewMode mode, DirectoryParam::OpenSource source,
                                                 int32_t area) {
  if (area == kNeverListed) return;
  auto param = std::make_shared<DirectoryParam>();
  param->Mode = mode;
  param->Source = source;
  param->AreaId = area;
  UIViewSystem::Instance()->Open<UiDecorationDirectoryNoticeController>(param);
}

const UiDecorationDirectoryNoticeController::Page& UiDecorationDirectoryNoticeController::PageOf(ViewMode mode) const {
  using List = std::vector<Entry> (DecorationSelectPopup::*)();
  using Tap = void (DecorationSelectPopup::*)(int32_t);
  using Self = UiDecorationDirectoryNoticeController;
  static const Page areas{List(&Self::AllAreas), Tap(&Self::OpenAny), Area, true, false};
  static const Page festivals{List(&Self::Festivals), Tap(&Self::OpenFestival), Activity, true, false};
  static const Page looks{&Self::Themes, &Self::SelectTheme, Area, false, true};
  static const Page items{List(&Self::FestivalItems), &Self::SelectItem, Activity, false, true};
  switch (mode) {
    case Area:
      return areas;
    case Activity:
      return festivals;
    case ActivityItem:
      return looks;
    case ActivityItemPro:
      return items;
    default:
      return DecorationSelectPopup::PageOf(mode);
  }
}
bool UiDecorationDirectoryNoticeController::LeadsBack() const {
  return static_cast<DirectoryParam&>(*param_).Source == DirectoryParam::OpenSource::ButtonClick;
}

void UiDecorationDirectoryNoticeController::Start() {
  using enum UiDecorationDirectoryNoticeControllerViewMode;
  auto& param = static_cast<DirectoryParam&>(*param_);
  if (param.AreaId && (param.Mode == AreaStage || param.Mode == Item)) return OpenAny(param.AreaId);
  SetTitle("UI_catalog_areas");
  SetViewMode(param.Mode == FestivalTheme ? Activity : DecorationSelectPopupViewMode::Area);
}

std::vector<DecorationSelectPopup::Entry> UiDecorationDirectoryNoticeController::AllAreas() {
  auto areas = Areas();
  for (auto& area : ThemeAreas())
    if (auto found = DecoManager::Instance()->FindArea(area.id); found && found->IsThemeArea()) areas.push_back(area);
  return areas;
}
void UiDecorationDirectoryNoticeController::OpenAny(int32_t id) {
  auto area = DecoManager::Instance()->FindArea(id);
  if (!area) return;
  area->IsThemeArea() ? OpenActivity(id) : OpenArea(id);
}

std::vector<DecorationSelectPopup::Entry> UiDecorationDirectoryNoticeController::Festivals() {
  std::vector<Entry> festivals;
  for (auto& row : Tables().FestivalThemeList())
    if (auto items = ItemsOf(row); !items.empty())
      festivals.push_back({.id = row.id, .name = row.name, .icon = items.front().icon});
  return festivals;
}
std::vector<DecorationSelectPopup::Entry> UiDecorationDirectoryNoticeController::FestivalItems() {
  auto festival = Festival(festival_);
  return festival ? ItemsOf(*festival) : std::vector<Entry>();
}
// Returns the festival's items in all areas except theme areas, whose looks only change as a whole.
std::vector<DecorationSelectPopup::Entry> UiDecorationDirectoryNoticeController::ItemsOf(
    const TableFestivalTheme& festival) const {
  std::vector<Entry> items;
  for (auto& area : DecoManager::Instance()->CurrentWorld()->Areas())
    if (!area->IsThemeArea())
      area->EachNode([&](DecoNode& node) {
        for (auto& item : node.Items()) {
          auto& row = item->Config();
          if (row.source != int32_t(ItemSourceType::Activity) || row.sourceParam != festival.keyId) continue;
          items.push_back({.id = row.id,
                           .name = row.name,
                           .icon = DecoIcon(*item),
                           .owned = item->IsOwned(),
                           .locked = !node.IsOwned()});
        }
      });
  return items;
}
void UiDecorationDirectoryNoticeController::OpenFestival(int32_t id) {
  festival_ = id;
  SetTitle(Festival(id)->name);
  SetViewMode(ActivityItemPro);
  std::vector<int32_t> looks;
  for (auto& item : FestivalItems()) looks.push_back(item.id);
  preview_ = DecoManager::Instance()->PreviewItemList(looks, 1);
}

void UiDecorationDirectoryNoticeController::OnApplyAll() {
  if (mode_ != ActivityItemPro) {
    if (OwnsTheme()) return DecorationSelectPopup::OnApplyAll();
    return FlyNoticeView::Open(Texts::Get().Get("&key.UI_ decoration_lock"));
  }
  EndPreview();
  std::vector<int32_t> ids;
  for (auto& item : FestivalItems()) ids.push_back(item.id);
  for (auto& area : DecoManager::Instance()->CurrentWorld()->Areas()) area->ApplyItemList(ids);
  PlayUISound("sfx_room_item_confirm");
}
