/*
 * Runs the catalogue popup: one list whose content depends on the current mode, with a preview of
 * the choice on the map. PageOf gives for each mode the function that fills the list, the one that
 * a tap calls and the mode that back leads to. SetViewMode changes the mode and has Reload build
 * the cells, so area_ and festival_ must be set before it is called, because the list functions
 * read them. A preview lasts while preview_ is held, and OnApplyAll turns the choice into a
 * lasting one.
 */
#include "decoration/catalogue/select_popup.h"

#include <algorithm>

#include "config/filled_text.h"
#include "config/game_config_manager.h"
#include "core/event_dispatcher.h"
#include "core/events/decoration.h"
#include "core/join_lobby.h"
#include "core/services/currency_service.h"
#include "core/services/island_service.h"
#include "core/services/season_pass_service.h"
#include "core/services/texts_service.h"
#include "decoration/manager.h"
#include "decoration/map/area_pictures.h"
#include "decoration/map/deco_map.h"
#include "decoration/map/downloads.h"
#include "decoration/map/pinch_map.h"
#include "decoration/tables.h"
#include "engine/data/sort.h"
#include "engine/data/text.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "lobby/guide/guide_sub_system.h"
#include "storage/storage_manager.h"
#include "ui/fly/fly_system.h"
#include "ui/lobby_view.h"
#include "ui/sound_player.h"
#include "ui/view_helpers.h"
#include "ui/view_system.h"
#include "ui/widgets/looks.h"

using namespace engine;

GAME_VIEW(DecorationSelectPopup);

namespace {

using enum DecorationSelectPopupViewMode;
// Start falls back on this area if no shown area has the requested theme.
constexpr int32_t kCorner = 100;

DecorationConfigManager& Tables() { return DecorationConfigManager::Instance(); }
DecoManager& Home() { return *DecoManager::Instance(); }

std::shared_ptr<const Sprite> PictureOf(int32_t item) {
  auto found = Home().GetItem(item);
  return found ? DecoIcon(*found) : nullptr;
}
// Returns the stage of the theme that the player owns, or else its last one.
RowRef<TableActivityAreaStage> LookOf(int32_t area, int32_t theme) {
  RowRef<TableActivityAreaStage> last;
  auto place = Home().FindArea(area);
  // Also false if the area is unknown, which keeps place from being used below. With rows for
  // stages 1, 2 and 3 in this order and stage 2 reached, an owned theme gives row 2 and an unowned
  // one row 3. The first match is taken whatever its stage, so a theme that has rows here never
  // gives null.
  const bool owned = place && place->ThemeStageOwned(theme, 0);
  for (auto& row : Tables().ActivityAreaStageConfigList())
    if (row.areaId == area && row.themeid == theme && (!last || !owned || row.stageid <= place->ThemeStage(theme)))
      last = &row;
  return last;
}
RowRef<TableFestivalTheme> Festival(int32_t id) {
  for (auto& row : Tables().FestivalThemeList())
    if (row.id == id) return &row;
  return nullptr;
}
// Lessons point at the first cell.
GuideTargetType LessonOn(DecorationSelectPopupViewMode mode) {
  return mode == Area       ? GuideTargetType::DecorationArea
         : mode == AreaItem ? GuideTargetType::DecorationAreaItem
                            : GuideTargetType::None;
}
// While the second island's event runs, another choice wouldn't change what the home shows.
bool CanUseIsland(int32_t island) {
  return Home().HomeIsland() != island && !IslandSeasons::Get().IsOpen(kSecondIsland);
}
// A look without an activity name has nothing to download and is never far.
bool IsFar(const TableActivityAreaStage& look) {
  return !look.activityName.empty() &&
         !ActivityDecoDownloadManager::Instance().IsDownloadedActivityDecoRes(look.activityName);
}

}  // namespace

const char* DecorationSelectPopup::GetCurrentAssetAddress() {
  return IslandSeasons::Get().IsOpen(kSecondIsland) ? "UIDecoration/UIDecorationSelection2" : kAddress.path;
}
void DecorationSelectPopup::Show(std::shared_ptr<DecorationSelectPopupParam> param) {
  UIViewSystem::Instance()->Open<DecorationSelectPopup>(std::move(param), GetCurrentAssetAddress());
}
// The cast also matches derived popups, so an open directory is found as well.
Ref<DecorationSelectPopup> DecorationSelectPopup::Shown() {
  for (auto& view : UIViewSystem::Instance()->OpenViews())
    if (auto* popup = dynamic_cast<DecorationSelectPopup*>(view.get())) return popup;
  return nullptr;
}

const DecorationSelectPopup::Page& DecorationSelectPopup::PageOf(ViewMode mode) const {
  using P = DecorationSelectPopup;
  // The mode's value is the index, so the rows must keep the order of the enum. Each one holds the
  // list, the tap, the mode behind the back button, whether the tabs show and whether the apply
  // button shows. The table must be static because the click handlers made in Reload keep a
  // reference to their page.
  static constexpr Page pages[]{
      {&P::Areas, &P::OpenArea, Area, true, false},
      {&P::ThemeAreas, &P::OpenActivity, Activity, true, false},
      {&P::AreaItems, &P::SelectItem, Area, false, false},
      {&P::Themes, &P::SelectTheme, Activity, false, true},
      {&P::Islands, &P::SelectIsland, Activity, false, false},
      {&P::IslandItems, &P::SelectItem, ActivityItemPro, false, true},
  };
  static constexpr Page festival{&P::FestivalItems, &P::SelectItem, Activity, false, true};
  // ActivityItemPro serves two lists: the islands, or one festival's items while festival_ isn't
  // 0.
  if (mode == ActivityItemPro && festival_) return festival;
  return pages[size_t(mode)];
}

void DecorationSelectPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  param_ = std::static_pointer_cast<DecorationSelectPopupParam>(param);
  // Below this level the tabs stay hidden and items that need buying can't be selected.
  extras_ = Currency::Get().MainLevel() >= GameConfigManager::Instance()->GlobalConfig().ExtraDecorationUnlock;
  desc_->SetKey("&key." + SeasonPass::Get().GetDecoTitleDesc());
  if (auto map = DecoMap::Instance()) {
    // HideUI and OnViewClose give this hold back, and ShowUI takes it again.
    still_ = map->Still();
    map->ShowBubbles(false);
  }
  auto& bus = EventDispatcher::Instance();
  bus.DispatchEvent(LobbyMainShowStateEvent{.enable = false});
  bus.AddEventListener(EventName::DECORATION_UNLOCK_BUILDING, this, &DecorationSelectPopup::OnUnlockItem);
  bus.Listen(this, &DecorationSelectPopup::OnIAPSuccess);
  bus.Listen(this, &DecorationSelectPopup::OnLobbyShows);
  festivals_->Changed.Add({this, &DecorationSelectPopup::OnTab});
  // Comes last because Start, which subclasses override, already builds a list and needs param_
  // and extras_.
  Start();
}
void DecorationSelectPopup::Start() {
  if (param_->source == DecorationSelectPopupOpenSource::Lobby) {
    SetTitle("UI_catalog_title_festival");
    // Without the extras there are no tabs to switch with, so the popup begins with the theme
    // areas.
    return SetViewMode(extras_ ? Area : Activity);
  }
  theme_ = param_->defaultThemeId;
  int32_t area = kCorner;
  // The first shown area that has the theme wins; later rows aren't looked at.
  for (auto& row : Tables().ActivityAreaStageConfigList())
    if (row.isShowArea && row.themeid == theme_) {
      area = row.areaId;
      break;
    }
  // From kFirstIsland on, ids stand for islands, which have a list of their own instead of themes.
  if (area >= kFirstIsland) return OpenActivity(area);
  ShowThemes(area, theme_);
}
void DecorationSelectPopup::ShowThemes(int32_t area, int32_t theme) {
  area_ = area;
  if (auto row = Tables().GetAreaConfig(area)) SetTitle(row->areaName);
  SetViewMode(ActivityItem);
  // Follows SetViewMode because selecting marks and scrolls to a cell, which has to exist by then.
  if (LookOf(area, theme)) SelectTheme(theme);
}

Task<> DecorationSelectPopup::OnViewClose() {
  EndPreview();
  still_.Release();
  if (auto map = DecoMap::Instance()) {
    // The player may have looked at the other island without choosing it.
    if (const int32_t island = Home().HomeIsland(); map->Island() != island) map->ShowIsland(island);
    map->ShowBubbles(true);
    map->GatherPictures();
  }
  EventDispatcher::Instance().DispatchEvent(IslandCoinShowEvent{});
  EventDispatcher::Instance().DispatchEvent(LobbyMainShowStateEvent{.enable = true});
  co_await UIPopup::OnViewClose();
}
// Releasing the handle is what ends a preview, so whoever replaces or applies a look must go
// through preview_.
void DecorationSelectPopup::EndPreview() { preview_.Release(); }
bool DecorationSelectPopup::FromPass() const {
  return param_->source == DecorationSelectPopupOpenSource::GoldenPass ||
         param_->source == DecorationSelectPopupOpenSource::GoldenPass2;
}

// --- lists

std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::Areas() {
  // Locked areas are listed too and carry a lock; theme areas and islands belong to the other tab.
  std::vector<Entry> areas;
  for (auto& area : Home().CurrentWorld()->Areas())
    if (area->Config().isShowArea && !area->IsThemeArea() && !area->IsIsland())
      areas.push_back(
          {.id = area->Id(), .name = area->Config().areaName, .icon = DecoIcon(*area), .locked = !area->IsUnlock()});
  return areas;
}
std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::ThemeAreas() {
  std::vector<Entry> areas;
  auto islands = Home().GetUnlockIslandAreas();
  for (auto& row : Tables().ActivityAreaStageConfigList()) {
    auto area = Home().FindArea(row.areaId);
    if (!row.isShowArea || !area || row.areaId > kFirstIsland) continue;
    // The first island stands for all of them: it is listed once it is unlocked, and a tap on it
    // opens the list of islands.
    if (row.areaId == kFirstIsland && std::ranges::find(islands, row.areaId) == islands.end()) continue;
    // The table has a row for each stage of each theme, so an area can come up many times; its
    // first row makes the entry.
    if (std::ranges::any_of(areas, [&](auto& e) { return e.id == row.areaId; })) continue;
    areas.push_back({.id = row.areaId, .name = area->Config().areaName, .icon = DecoIcon(*area)});
  }
  for (auto& festival : Festivals()) areas.push_back(festival);
  return areas;
}
std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::AreaItems() {
  std::vector<std::pair<int32_t, Entry>> sorted;
  if (auto area = Home().FindArea(area_))
    area->EachNode([&](DecoNode& node) {
      for (auto& item : node.Items()) {
        auto& row = item->Config();
        // Items without a price aren't offered in the catalogue.
        if (row.price <= 0) continue;
        const bool open = extras_ && node.IsOwned();
        // Items of built points come first, and among these the ones that the player can still buy.
        int32_t key = row.price + (node.IsOwned() ? 10000 : 0) - (item->IsOwned() ? 1000 : 0);
        // At a price of 300 the key is 10300 on a built point, 9300 there once the item is owned,
        // and 300 if neither is owned. The sort puts high keys first, so dearer items lead within
        // a group. The entry's price stays 0 unless the item can be bought now, and Reload then
        // hides the price.
        sorted.push_back({key,
                          {.id = row.id,
                           .name = row.name,
                           .icon = DecoIcon(*item),
                           .price = open && !item->IsOwned() ? row.price : 0,
                           .currency = row.openResource,
                           .owned = item->IsOwned(),
                           .locked = !open}});
      }
    });
  StableSort(sorted, [](auto& a, auto& b) { return a.first > b.first; });
  std::vector<Entry> items;
  for (auto& [key, entry] : sorted) items.push_back(std::move(entry));
  return items;
}
std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::Themes() {
  std::vector<Entry> themes;
  auto area = Home().FindArea(area_);
  for (auto& row : Tables().ActivityAreaStageConfigList()) {
    if (!area || row.areaId != area_ || !row.isShowArea) continue;
    if (std::ranges::any_of(themes, [&](auto& e) { return e.id == row.themeid; })) continue;
    // Theme 0 counts as owned without being unlocked, just as in OwnsTheme.
    const bool owned = row.themeid == 0 || area->ThemeStageOwned(row.themeid, 0);
    // For an owned theme with stages 1 to 3 of which 2 is reached, this gives 2 of 3. An unowned
    // theme has reached 0, and a theme with a single stage shows no count.
    int32_t stages = 0, reached = 0;
    for (auto& stage : Tables().ActivityAreaStageConfigList())
      if (stage.themeid == row.themeid) ++stages, reached += owned && stage.stageid <= area->ThemeStage(row.themeid);
    auto icon = AreaIcon(row.stageIcon);
    // A stage without a picture of its own borrows that of its first item.
    if (!icon && !row.item_group.empty()) icon = PictureOf(row.item_group.front());
    themes.push_back({.id = row.themeid,
                      .name = row.name,
                      .icon = icon,
                      .locked = !owned,
                      .tagged = SeasonPass::Get().IsHaveStageActivityReward(row.themeid),
                      .far = IsFar(row),
                      .count = stages > 1 ? ProgressText(reached, stages) : "",
                      .present = row.themeid == area->Theme()});
  }
  return themes;
}
std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::Islands() {
  std::vector<Entry> islands;
  for (int32_t id : Home().GetUnlockIslandAreas()) {
    auto area = Home().FindArea(id);
    if (!area) continue;
    // The total follows the configured ids, so an id for which the node has no item still counts
    // there, but not as owned.
    int32_t all = 0, owned = 0;
    area->EachNode([&](DecoNode& node) {
      for (int32_t item : node.Config().itemList) ++all, owned += node.Item(item) && node.Item(item)->IsOwned();
    });
    islands.push_back({.id = id,
                       .name = area->Config().areaName,
                       .icon = DecoIcon(*area),
                       .count = ProgressText(owned, all),
                       .present = id == Home().HomeIsland(),
                       .whole = true});
  }
  return islands;
}
// SelectIsland uses positions in this list as positions in cells_, so the order must stay the same
// from one call to the next.
std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::IslandItems() {
  std::vector<Entry> items;
  if (auto area = Home().FindArea(area_))
    area->EachNode([&](DecoNode& node) {
      for (int32_t id : node.Config().itemList)
        if (auto item = node.Item(id))
          items.push_back({.id = id,
                           .name = item->Config().name,
                           .icon = DecoIcon(*item),
                           .price = item->IsOwned() ? 0 : item->Config().price,
                           .currency = item->Config().openResource,
                           .owned = item->IsOwned()});
    });
  return items;
}

std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::Festivals() {
  std::vector<Entry> festivals;
  // Festivals without items are left out, which also makes items.front() valid for the fallback
  // icon.
  for (auto& row : Tables().FestivalThemeList())
    if (auto items = ItemsOf(row); !items.empty()) {
      auto icon = AreaIcon(row.icon);
      // The id is negated so that festivals and areas can share a list: festival 3 becomes -3, and
      // OpenActivity turns it back.
      festivals.push_back({.id = -row.id, .name = row.name, .icon = icon ? icon : items.front().icon});
    }
  return festivals;
}
std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::FestivalItems() {
  auto festival = Festival(festival_);
  return festival ? ItemsOf(*festival) : std::vector<Entry>();
}
// Returns the festival's items in all areas except theme areas, whose looks only change as a whole.
std::vector<DecorationSelectPopup::Entry> DecorationSelectPopup::ItemsOf(const TableFestivalTheme& festival) const {
  std::vector<Entry> items;
  for (auto& area : Home().CurrentWorld()->Areas())
    if (!area->IsThemeArea())
      area->EachNode([&](DecoNode& node) {
        for (auto& item : node.Items()) {
          auto& row = item->Config();
          // Both must match: the source says that an activity gives the item, and the parameter
          // says which one.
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

// --- taps

void DecorationSelectPopup::OpenArea(int32_t area) {
  // The id must have a row in the area table, because the title is read from it directly.
  area_ = area;
  SetTitle(Tables().GetAreaConfig(area)->areaName);
  // Detached, so the list changes at once while the map is still moving.
  if (auto map = DecoMap::Instance(); map && Home().FindArea(area))
    map->PinchMap().FocusPosition(map->PlaceOf(*Home().FindArea(area)) - Vec2{0, 2}, 1, 0.5f).Detach();
  SetViewMode(AreaItem);
}
void DecorationSelectPopup::OpenActivity(int32_t area) {
  // An entry of -3 gives festival 3, while area 5 gives 0. The reset to 0 matters because PageOf
  // would otherwise go on showing the last festival's items.
  festival_ = std::max(-area, 0);
  if (auto festival = Festival(festival_)) {
    SetTitle(festival->name);
    SetViewMode(ActivityItemPro);
    std::vector<int32_t> looks;
    for (auto& item : FestivalItems()) looks.push_back(item.id);
    // Previews the whole festival, including items that the player doesn't own; OnApplyAll later
    // applies the owned ones alone.
    preview_ = Home().PreviewItemList(looks, festival->areaId);
    return;
  }
  if (auto there = Home().FindArea(area); there && area < kFirstIsland)
    return ShowThemes(area, there->Theme());  // selects the current one
  // Islands end up here, and with festival_ at 0 the mode below lists them.
  area_ = area;
  if (auto row = Tables().GetAreaConfig(area)) SetTitle(row->areaName);
  SetViewMode(ActivityItemPro);
}
void DecorationSelectPopup::SelectItem(int32_t id) {
  auto item = Home().GetItem(id);
  if (!item) return;
  // Items on islands skip this check. Elsewhere the point must be built, and an item that still
  // needs buying also requires the extras.
  if (!item->Node().Area().IsIsland() && (!item->Node().IsOwned() || (item->NeedsBuying() && !extras_)))
    return FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_build_area_unlock"));
  // The popup is hidden rather than closed, so its mode and list are still there when the lobby's
  // event brings it back.
  if (Home().Select(item->Node().Id(), id)) HideUI();
}
void DecorationSelectPopup::SelectTheme(int32_t theme) {
  auto look = LookOf(area_, theme);
  if (!look) return;
  // Fetch calls this method again once the files have arrived, so nothing is selected until then.
  if (IsFar(*look)) return void(Fetch(theme).Detach());
  // The old preview has to end first: the assignment below releases it only after the new one has
  // been made.
  EndPreview();
  theme_ = theme;
  stage_ = look->stageid;
  preview_ = Home().PreviewAreaStage(theme, stage_);
  SetTitle(look->name);
  // The extra line shows just for the theme that the pass advertised, and only until the pass is
  // bought.
  Arrange(FromPass() && theme == param_->defaultThemeId && !SeasonPass::Get().IsBuy());
  // OwnsTheme is false without an area, so the lookup behind it can't give null. A theme that is
  // already in use can't be applied again.
  GreyOutUnless(*apply_->node(), OwnsTheme() && theme != Home().FindArea(area_)->Theme());
  if (auto chosen = MarkChosen()) CommonUtils::ScrollToCenter_W(&*list_, chosen);
}
// Finds the cell by its name, which Reload sets to the entry's id. New cells carry no mark, so
// call this after the theme list has been rebuilt. Returns null if the theme isn't listed.
Ref<Node> DecorationSelectPopup::MarkChosen() {
  Ref<Node> chosen;
  for (auto& cell : cells_) {
    const bool is = cell->Name() == std::to_string(theme_);
    cell->Find("SelectBG")->SetActive(is);
    if (is) chosen = cell;
  }
  return chosen;
}
Task<> DecorationSelectPopup::Fetch(int32_t theme) {
  // Kept because the player can open another area during the download.
  const int32_t area = area_;
  const bool came =
      co_await ActivityDecoDownloadManager::Instance().DownloadActivityDecoRes(LookOf(area, theme)->activityName);
  if (!came) FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_explain_fail"));
  // The files stay useful, but the list and the selection must not change if the player has moved
  // on.
  if (!came || mode_ != ActivityItem || area != area_) co_return;
  // Rebuilds the cells so that the download mark goes away, and keeps the scroll position.
  Reload(list_->Normalized());
  SelectTheme(theme);
}
// Shows an island with the first item of each of its points. Neither area_ nor the mode changes,
// so the list stays, and OnViewClose brings the home island back.
void DecorationSelectPopup::PreviewIsland(int32_t id) {
  auto area = Home().FindArea(id);
  if (!area) return;
  EndPreview();
  Home().ShowIslandAreaByID(id);
  std::vector<int32_t> looks;
  area->EachNode([&](DecoNode& node) {
    if (!node.Config().itemList.empty()) looks.push_back(node.Config().itemList.front());
  });
  preview_ = Home().PreviewItemList(looks);
  Home().FocusIslandArea(id).Detach();
}
void DecorationSelectPopup::SelectIsland(int32_t area) {
  EndPreview();
  area_ = area;
  Home().ShowIslandAreaByID(area);
  SetTitle(Tables().GetAreaConfig(area)->areaName);
  SetViewMode(ActivityItemNode);
  // Has to follow SetViewMode, which enables the button for each new page.
  GreyOutUnless(*apply_->node(), CanUseIsland(area));
  const auto items = IslandItems();
  // Looks for the first item that the player lacks, to scroll to its cell and then visit its place
  // on the map.
  const auto missing = std::ranges::find(items, false, &Entry::owned);
  if (missing != items.end()) CommonUtils::ScrollToCenter_W(&*list_, cells_[size_t(missing - items.begin())]);
  Visit(area, missing == items.end() ? nullptr : Home().GetItem(missing->id)).Detach();
}
Task<> DecorationSelectPopup::Visit(int32_t island, Ref<DecoItem> missing) {
  co_await Home().FocusIslandArea(island);
  auto map = DecoMap::Instance();
  // The player may have gone back, chosen another island or hidden the popup during the wait; the
  // map then stays where it is.
  if (map && missing && mode_ == ActivityItemNode && area_ == island && !IsHideUI)
    co_await map->FocusNode(missing->Node().Id());
}

// --- the frame

void DecorationSelectPopup::SetTitle(const std::string& key) { title_->SetKey("&key." + key); }
void DecorationSelectPopup::SetViewMode(ViewMode mode) {
  // Stores the scroll position under the old mode, so this must come before mode_ changes. Without
  // cells there is no position worth keeping.
  if (!cells_.empty()) places_[mode_] = list_->Normalized();
  // The two top lists, and whatever follows an island's items, return to their stored position;
  // other lists start afresh.
  const bool comesBack = mode == Area || mode == Activity || mode_ == ActivityItemNode;
  mode_ = mode;
  const Page& page = PageOf(mode);
  const bool tabs = page.tabs && extras_;
  tabs_->SetActive(tabs);
  // The title and the tabs take turns in the same header.
  title_->node()->SetActive(!tabs);
  apply_->node()->SetActive(page.apply);
  // Enabled by default; Reload, SelectTheme and SelectIsland grey it out afterwards where it
  // doesn't apply.
  GreyOutUnless(*apply_->node(), true);
  Arrange(false);
  if (tabs) (mode == Area ? areas_ : festivals_)->SetOn(true, false);
  IslandCoinShowEvent coins;
  coins.isShow = mode == ActivityItemNode;
  coins.areaID = area_;
  EventDispatcher::Instance().DispatchEvent(coins);
  Reload(comesBack ? places_[mode] : Vec2());
}
// Makes the panel as high as its content.
void DecorationSelectPopup::Arrange(bool offersPass) {
  constexpr float kList = 500, kButton = 140, kLine = 60;
  const bool button = PageOf(mode_).apply;
  desc_->node()->SetActive(offersPass);
  // A theme list with the pass line is 500 + 140 + 60 = 700 high, and a plain item list 500.
  RectOf(SceneObject()->Find("Root")).SetSize({1056, kList + (button ? kButton : 0) + (offersPass ? kLine : 0)});
}

void DecorationSelectPopup::Reload(Vec2 place) {
  for (auto& cell : cells_) {
    cell->SetActive(false);  // so that it takes no room from the new cells
    Destroy(cell);
  }
  cells_.clear();
  const Page& page = PageOf(mode_);
  const auto entries = (this->*page.list)();
  // OnApplyAll uses the owned items alone, so without any there is nothing to apply.
  if (mode_ == ActivityItemPro && festival_)
    GreyOutUnless(*apply_->node(), std::ranges::any_of(entries, &Entry::owned));
  for (auto& entry : entries) {
    auto cell = Instantiate("Prefabs/UI/UIDecoration/DecoMainItem", list_->Content());
    if (!cell) continue;
    cell->SetName(std::to_string(entry.id));
    cell->Find<Label>("NameText")->SetKey("&key." + entry.name);
    auto icon = cell->Find<Image>("Icon");
    icon->SetSprite(entry.icon);
    icon->node()->SetActive(bool(entry.icon));
    cell->Find("Lock")->SetActive(entry.locked);
    cell->Find("Check")->SetActive(entry.owned || entry.present);
    cell->Find("Tag")->SetActive(entry.tagged);
    cell->Find("Download")->SetActive(entry.far);
    cell->Find("Help")->SetActive(entry.whole);
    // The id is copied because the entries are gone by the time of the click.
    if (entry.whole) cell->Find<Button>("Help")->Clicked.Add({this, [this, id = entry.id] { PreviewIsland(id); }});
    cell->Find("Stars")->SetActive(entry.price > 0);
    cell->Find<Label>("Stars/CountText")->SetText(std::to_string(entry.price));
    if (auto row = GameConfigManager::Instance()->GetItemByResourceId(entry.currency))
      cell->Find<Image>("Stars/Icon")->SetSprite(ItemSprite(*row));
    cell->Find<Label>("NumText")->SetText(entry.count);
    // Worked out now and kept by the handler, since the tap may change mode_ before the lesson is
    // finished.
    const auto lesson = LessonOn(mode_);
    if (cells_.empty() && lesson != GuideTargetType::None) GuideSubSystem::Instance()->RegisterTarget(lesson, cell);
    cell->Get<Button>()->Clicked.Add({this, [this, &page, lesson, id = entry.id] {
                                        (this->*page.tap)(id);
                                        if (lesson != GuideTargetType::None)
                                          GuideSubSystem::Instance()->FinishCurrent(lesson);
                                      }});
    cells_.push_back(cell);
  }
  // Set after the cells exist, because the position is relative to the content.
  list_->SetNormalized(place);
}

void DecorationSelectPopup::OnTab(bool festivals) { festivals ? OnSelectActivity() : SetViewMode(Area); }
void DecorationSelectPopup::OnSelectActivity() {
  // Coming back from a theme or a festival, its preview would otherwise stay on the map.
  EndPreview();
  SetTitle("UI_catalog_title_festival");
  SetViewMode(Activity);
}
bool DecorationSelectPopup::OwnsTheme() const {
  auto area = Home().FindArea(area_);
  return area && (theme_ == 0 || area->ThemeStageOwned(theme_, 0));
}
bool DecorationSelectPopup::LeadsBack() const { return param_->source == DecorationSelectPopupOpenSource::Lobby; }
void DecorationSelectPopup::OnBack() {
  const bool first = mode_ == Area || mode_ == Activity;
  // An island's items lead back to the list of islands even if the popup was opened from
  // elsewhere; other inner pages do so only if LeadsBack allows it, and otherwise the popup
  // closes.
  if (!first && (LeadsBack() || mode_ == ActivityItemNode)) {
    EndPreview();
    // This list needs its title set again, which SetViewMode doesn't do.
    if (PageOf(mode_).back == Activity) return OnSelectActivity();
    return SetViewMode(PageOf(mode_).back);
  }
  // Taken out before the popup closes, so that the pass's offer below can still receive it.
  auto turn = std::move(turn_);
  DoViewClose();
  if (param_->source == DecorationSelectPopupOpenSource::DecorationGiftPack)
    if (auto offer = FindLobbyFeature("DecorationGift").sells) return void(offer({}));
  auto& pass = SeasonPass::Get();
  if (!FromPass() || !pass.IsActivityOpened()) return;
  // GoldenPass returns to the pass's main popup; GoldenPass2 skips it. Either way the offer to buy
  // follows if the pass isn't bought.
  if (param_->source == DecorationSelectPopupOpenSource::GoldenPass) pass.ShowMainPopup();
  if (!pass.IsBuy()) pass.ShowBuyPopup(SeasonPassService::Source::LobbyPopup, std::move(turn));
}

void DecorationSelectPopup::OnApplyAll() {
  if (mode_ == ActivityItemNode) {
    if (!CanUseIsland(area_)) {
      // An island that is already the home needs no message; the tip is for a choice that the
      // running event holds back.
      if (area_ != Home().HomeIsland()) FlySystem::Instance().ShowTip("&key.UI_island_stays");
      return;
    }
    GetStorage<StorageDecoration>().currentIslandID = area_;
    PlayUISound("sfx_room_item_confirm");
    GreyOutUnless(*apply_->node(), false);
    return;
  }
  // Means a festival here: the list of islands shares this mode but has no apply button.
  if (mode_ == ActivityItemPro) {
    std::vector<int32_t> owned;
    for (auto& item : FestivalItems())
      if (item.owned) owned.push_back(item.id);
    if (owned.empty()) return FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_ decoration_lock"));
    EndPreview();
    // Each area gets the full list, as the festival's items are spread over several areas.
    for (auto& area : Home().CurrentWorld()->Areas()) area->ApplyItemList(owned);
    PlayUISound("sfx_room_item_confirm");
    return;
  }
  auto area = Home().FindArea(area_);
  if (!area || !LookOf(area_, theme_)) return;
  if (OwnsTheme()) {
    EndPreview();
    area->ChangeTheme(theme_, stage_);
    PlayUISound("sfx_room_item_confirm");
    GreyOutUnless(*apply_->node(), false);
    Reload(list_->Normalized());  // moves the tick to the new theme
    // Reload has just replaced the cells, and with them the mark.
    MarkChosen();
    return;
  }
  auto& pass = SeasonPass::Get();
  // The pass is offered only to players who came from the lobby; those who came from the pass get
  // the offer in OnBack. If the popup doesn't open, the tip below appears instead.
  if (pass.IsHaveStageActivityReward(theme_) && !pass.IsBuy() &&
      param_->source == DecorationSelectPopupOpenSource::Lobby && pass.ShowBuyPopup(SeasonPassService::Source::Theme))
    return;
  FlySystem::Instance().ShowTip(Texts::Get().Get("&key.UI_ decoration_lock"));
}

// Puts the popup aside while the player chooses on the map. It stays open as a view, and Visit
// checks IsHideUI so as not to move the map meanwhile.
void DecorationSelectPopup::HideUI() {
  IsHideUI = true;
  away_ = IUILobbyView::staysAway.Take();
  still_.Release();
  SceneObject()->SetActive(false);
}
void DecorationSelectPopup::ShowUI() {
  // OnViewClose sends the event that leads here after it has released still_; without this check a
  // visible popup could take the hold again.
  if (!IsHideUI) return;
  IsHideUI = false;
  away_.Release();
  if (auto map = DecoMap::Instance()) still_ = map->Still();
  SceneObject()->SetActive(true);
}
void DecorationSelectPopup::OnLobbyShows(const LobbyMainShowStateEvent& event) {
  if (event.enable) ShowUI();
}
void DecorationSelectPopup::OnUnlockItem() {
  // Themes don't depend on a single building, and a rebuild would drop the mark of the chosen one.
  if (mode_ != ActivityItem) Reload(list_->Normalized());
}
void DecorationSelectPopup::OnIAPSuccess(const IAPSuccessEvent&) {
  if (SeasonPass::Get().IsBuy()) Arrange(false);
  if (mode_ != ActivityItem) return;
  const Vec2 place = list_->Normalized();
  Reload(place);  // the player may have bought one of these themes
  // Once a theme has been applied there is no preview, and selecting would start one, so the mark
  // alone is restored.
  if (preview_)
    SelectTheme(theme_);  // they may own another stage than the preview shows
  else
    MarkChosen();
  // SelectTheme scrolls to the chosen cell, so the player's own position is put back.
  list_->SetNormalized(place);
}
