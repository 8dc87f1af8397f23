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

// The catalogue of the home world: looks with a price of their own by area, the themes of its corner, and the islands.
// It lies over the lower part of the map, where what is chosen shows at once.
class DecorationSelectPopup : public UIPopup {
 public:
  static constexpr Address<DecorationSelectPopup> kAddress{"UIDecoration/UIDecorationSelection"};
  static const char* GetCurrentAssetAddress();  // it has a look of its own while the second island is for sale
  static void Show(std::shared_ptr<DecorationSelectPopupParam> param);
  static ViewParam Sample() { return std::make_shared<DecorationSelectPopupParam>(); }
  void OnViewOpen(ViewParam param) override;
  engine::Task<> OnViewClose() override;

  static engine::Ref<DecorationSelectPopup> Shown();  // this, or one that derives from it

  // Out of sight while the player builds what he chose here; the lobby then brings this back instead of itself.
  bool IsHideUI = false;
  void HideUI();
  void ShowUI();

 protected:
  using ViewMode = DecorationSelectPopupViewMode;
  struct Entry {
    int32_t id = 0;
    std::string name;
    std::shared_ptr<const engine::Sprite> icon;
    int32_t price = 0, currency = 0;                                  // 0: none is asked
    bool owned = false, locked = false, tagged = false, far = false;  // far: to be fetched first
    std::string count;                                                // "3/12"
    bool present = false;                                             // stands there now
    bool whole = false;                                               // can be looked at as if all were built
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
  void OpenArea(int32_t area);
  void OpenActivity(int32_t area);
  void SelectItem(int32_t item);
  void SelectTheme(int32_t theme);
  void SelectIsland(int32_t area);
  void PreviewIsland(int32_t area);
  // The island, and then what is missing there, if its list is still open.
  engine::Task<> Visit(int32_t island, engine::Ref<DecoItem> missing);

  virtual void Start();                 // its first page
  virtual bool LeadsBack() const;       // from a later page to the one before; else that closes it
  engine::Task<> Fetch(int32_t theme);  // what it looks like
  void SetViewMode(ViewMode mode);
  void ShowThemes(int32_t area, int32_t theme);  // with that one chosen
  void SetTitle(const std::string& key);
  virtual void OnApplyAll();
  bool OwnsTheme() const;  // the chosen one
  void EndPreview();

  std::shared_ptr<DecorationSelectPopupParam> param_;
  ViewMode mode_ = ViewMode::Area;
  bool extras_ = false;  // he has played far enough for looks that cost extra
  int32_t area_ = 0, theme_ = 0, stage_ = 0;
  engine::Guard still_, preview_, away_;

 private:
  void Reload(engine::Vec2 place);
  engine::Ref<engine::Node> MarkChosen();  // none: the chosen theme isn't listed
  void Arrange(bool offersPass);
  void OnTab(bool festivals);
  void OnSelectActivity();
  void OnBack();
  void OnUnlockItem();
  void OnIAPSuccess(const IAPSuccessEvent&);
  void OnLobbyShows(const LobbyMainShowStateEvent& event);
  bool FromPass() const;

  std::vector<engine::Ref<engine::Node>> cells_;
  std::map<ViewMode, engine::Vec2> places_;  // where its list was left
  Bound<engine::Button> back_{this, "Root/CloseButton", &DecorationSelectPopup::OnBack};
  Bound<engine::Button> apply_{this, "Root/DecButton", &DecorationSelectPopup::OnApplyAll};
  Bound<engine::Node> tabs_{this, "Root/TwoTitle"};
  Bound<engine::Toggle> areas_{this, "Root/TwoTitle/LeftBtn"};
  Bound<engine::Toggle> festivals_{this, "Root/TwoTitle/Right"};
  Bound<engine::Label> title_{this, "Root/TitleText"};
  Bound<engine::Label> desc_{this, "Root/DesText"};
  Bound<engine::ScrollView> list_{this, "Root/ScrollView"};
};
