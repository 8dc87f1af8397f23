/*
 * Opens the catalogue popup as a directory, with its own start page and lists on top of the base
 * class. Open packs mode, source and area into a DirectoryParam, and Start reads it back to go
 * straight to one area or to show a list. PageOf swaps in three pages and leaves the others to the
 * base. Taps on the area list go through OpenAny, which chooses between the theme view and the
 * item view.
 */
#include "decoration/catalogue/directory.h"

#include "core/services/texts_service.h"
#include "decoration/manager.h"
#include "ui/notices/fly_notice.h"
#include "ui/view_system.h"

using namespace engine;

GAME_VIEW(UiDecorationDirectoryNoticeController);

namespace {

using enum DecorationSelectPopupViewMode;
constexpr int32_t kNeverListed = 120;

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
  // The casts fit members of this class into a Page, which holds pointers to base class members.
  static const Page areas{List(&Self::AllAreas), Tap(&Self::OpenAny), Area, true, false};
  static const Page festivals{&Self::Festivals, &Self::OpenActivity, Activity, true, false};
  static const Page looks{&Self::Themes, &Self::SelectTheme, Area, false, true};
  switch (mode) {
    case Area:
      return areas;
    case Activity:
      return festivals;
    case ActivityItem:
      return looks;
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
  // The enum used in this function has an Area of its own, hence the full name.
  SetViewMode(param.Mode == FestivalTheme ? Activity : DecorationSelectPopupViewMode::Area);
}

std::vector<DecorationSelectPopup::Entry> UiDecorationDirectoryNoticeController::AllAreas() {
  auto areas = Areas();
  // ThemeAreas also returns festivals and the first island, so entries that don't lead to a theme
  // area are dropped.
  for (auto& area : ThemeAreas())
    if (auto found = DecoManager::Instance()->FindArea(area.id); found && found->IsThemeArea()) areas.push_back(area);
  return areas;
}
void UiDecorationDirectoryNoticeController::OpenAny(int32_t id) {
  auto area = DecoManager::Instance()->FindArea(id);
  if (!area) return;
  area->IsThemeArea() ? OpenActivity(id) : OpenArea(id);
}

void UiDecorationDirectoryNoticeController::OnApplyAll() {
  // An unowned theme stops at the notice below and never reaches the base's season pass offer.
  if (mode_ == ActivityItemPro || OwnsTheme()) return DecorationSelectPopup::OnApplyAll();
  FlyNoticeView::Open(Texts::Get().Get("&key.UI_ decoration_lock"));
}
