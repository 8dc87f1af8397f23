#pragma once
#include <map>
#include <memory>
#include <vector>
#include "config/rows/decoration.h"
#include "core/enums/decoration.h"
#include "core/events/economy.h"
#include "core/events/lobby.h"
#include "engine/object/guard.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "ui/popup.h"

class DecoArea;
class DecoItem;
struct IAPSuccessEvent;

struct DecorationSelectPopupParam : UIViewParam {
  DecorationSelectPopupOpenSource source = DecorationSelectPopupOpenSource::Lobby;
  int32_t defaultThemeId = 0;  // shown first, unless the lobby opens it
};

// The catalogue of the home world: looks that are sold separately, by area, the themes of theme areas, the islands, and
// the looks that belong to festivals.
// It covers only the lower part of the map, so that the player sees at once what they have selected.
class DecorationSelectPopup : public UIPopup {
 public:
  static constexpr Address<DecorationSelectPopup> kAddress{"UIDecoration/UIDecorationSelection"};
  static const char* GetCurrentAssetAddress();  // there is another template while the second island is for sale
  static void Show(std::shared_ptr<DecorationSelectPopupParam> param);
  static ViewParam Sample() { return std::make_shared<DecorationSelectPopupParam>(); }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

  static engine::Ref<DecorationSelectPopup> Shown();  // the open one, also of a derived class

  // Hidden while the player builds what they have selected here. After that, this comes back instead of the lobby.
  bool IsHideUI = false;
  void HideUI();
  void ShowUI();

 protected:
  using ViewMode = DecorationSelectPopupViewMode;
  struct Entry {
    int32_t id = 0;
    std::string name;
    std::shared_ptr<const engine::Sprite> icon;
    int32_t price = 0, currency = 0;                                  // 0: no price
    bool owned = false, locked = false, tagged = false, far = false;  // far: not downloaded yet
    std::string count;                                                // "3/12"
    bool present = false;                                             // on the map now
    bool whole = false;                                               // has a preview with everything built
  };
  // What each mode lists, what a tap does, and where back leads.
  struct Page {
    std::vector<Entry> (DecorationSelectPopup::*list)();
    void (DecorationSelectPopup::*tap)(int32_t id);
    ViewMode back;
    bool tabs, apply;
  };
  virtual const Page& PageOf(ViewMode mode) const;
  std::vector<Entry> Areas();
  std::vector<Entry> ThemeAreas();
  std::vector<Entry> AreaItems();
  std::vector<Entry> Themes();
  std::vector<Entry> Islands();
  std::vector<Entry> IslandItems();
  std::vector<Entry> Festivals();  // those with looks; their IDs are negative, because areas are in the same list
  std::vector<Entry> FestivalItems();
  void OpenArea(int32_t area);
  void OpenActivity(int32_t area);  // or a festival
  void SelectItem(int32_t item);
  void SelectTheme(int32_t theme);
  void SelectIsland(int32_t area);
  void PreviewIsland(int32_t area);
  // Moves to the island and then, if its list is still open, to the building that is missing there.
  engine::Task<> Visit(int32_t island, engine::Ref<DecoItem> missing);

  virtual void Start();                 // opens the first page
  virtual bool LeadsBack() const;       // whether back leads to the previous page; false: it closes the popup
  engine::Task<> Fetch(int32_t theme);  // downloads its pictures
  void SetViewMode(ViewMode mode);
  void ShowThemes(int32_t area, int32_t theme);  // with this theme selected
  void SetTitle(const std::string& key);
  virtual void OnApplyAll();
  bool OwnsTheme() const;  // the selected one
  void EndPreview();

  std::shared_ptr<DecorationSelectPopupParam> param_;
  ViewMode mode_ = ViewMode::Area;
  bool extras_ = false;  // the player's level is high enough for looks that cost extra
  int32_t area_ = 0, theme_ = 0, stage_ = 0;
  int32_t festival_ = 0;  // whose looks are listed; 0: none
  engine::Guard still_, preview_, away_;

 private:
  std::vector<Entry> ItemsOf(const TableFestivalTheme& festival) const;
  void Reload(engine::Vec2 place);
  engine::Ref<engine::Node> MarkChosen();  // null: the selected theme isn't listed
  void Arrange(bool offersPass);
  void OnTab(bool festivals);
  void OnSelectActivity();
  void OnBack();
  void OnUnlockItem();
  void OnIAPSuccess(const IAPSuccessEvent&);
  void OnLobbyShows(const LobbyMainShowStateEvent& event);
  bool FromPass() const;

  std::vector<engine::Ref<engine::Node>> cells_;
  std::map<ViewMode, engine::Vec2> places_;  // where each list was scrolled to
  Bound<engine::Button> back_{this, "Root/CloseButton", &DecorationSelectPopup::OnBack};
  Bound<engine::Button> apply_{this, "Root/DecButton", &DecorationSelectPopup::OnApplyAll};
  Bound<engine::Node> tabs_{this, "Root/TwoTitle"};
  Bound<engine::Toggle> areas_{this, "Root/TwoTitle/LeftBtn"};
  Bound<engine::Toggle> festivals_{this, "Root/TwoTitle/Right"};
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Label> desc_{this, "Root/DesText"};
  Bound<engine::ScrollView> list_{this, "Root/ScrollView"};
};
