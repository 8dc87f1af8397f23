#pragma once
#include "decoration/catalogue/select_popup.h"

struct DirectoryParam : DecorationSelectPopupParam {
  using ViewMode = UiDecorationDirectoryNoticeControllerViewMode;
  using OpenSource = UiDecorationDirectoryNoticeControllerOpenSource;
  ViewMode Mode = ViewMode::Area;
  OpenSource Source = OpenSource::ButtonClick;
  int32_t AreaId = 0;
};

// The catalogue as a directory: all areas, including those with themes, and the festivals with the buildings that
// belong to each.
class UiDecorationDirectoryNoticeController : public DecorationSelectPopup {
 public:
  static constexpr Address<UiDecorationDirectoryNoticeController> kAddress{"UIDecoration/UIDecorationSelection"};
  static ViewParam Sample() { return std::make_shared<DirectoryParam>(); }
  static void Open(DirectoryParam::ViewMode mode, DirectoryParam::OpenSource source, int32_t area);

 protected:
  void Start() override;
  bool LeadsBack() const override;
  void OnApplyAll() override;
  const Page& PageOf(ViewMode mode) const override;

 private:
  std::vector<Entry> AllAreas();
  void OpenAny(int32_t area);
};
