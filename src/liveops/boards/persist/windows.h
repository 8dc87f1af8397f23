#pragma once
#include "engine/ui/scroll_view.h"
#include "liveops/boards/persist/persist.h"
#include "liveops/framework/event_popup.h"
#include "ui/rewards/item_view.h"

inline PersistController& Trail() { return *PersistController::Instance(); }

// Opens the present run, or the page that starts one. `from` is for the statistics; null: the player was there already.
bool OpenTrail(const char* from, LobbyTurn turn = {});
bool OpenTrailRun(LobbyTurn turn);
void OpenTrailPack(const char* why);

// The picture "box" or "open" in the colour of the level. Unknown colours become the nearest known one.
inline std::string BoxPictureOf(const PersistLevel& level, const char* part) {
  constexpr const char* kHues[] = {"teal", "blue", "purple", "red", "gold"};
  return std::string("PersistAtlas/") + part + "_" + kHues[std::clamp(level.BoxType, 1, 5) - 1];
}

// Shows all levels and the main prize.
class PersistTrack : public UIView {
 public:
  void OnViewOpen(ViewParam param) override;
  void Refresh();

 private:
  std::vector<engine::Ref<engine::Node>> cells_;
  Bound<engine::ScrollView> scroll_{this, "ScrollView"};
  Bound<engine::Node> content_{this, "ScrollView/Viewport/Content"};
  Bound<engine::Node> prize_{this, "Prize"};
};

// Base of the event's two large windows. They show the time until which lanterns can be used, and hand out free ones.
class PersistWindow : public EventPopup {
 public:
  void OnViewOpen(ViewParam param) override;
  engine::Ref<engine::Node> TokenPlace() const { return tokenIcon_.get(); }

 protected:
  LiveEvent& Event() override { return Trail(); }
  void ShowTime() override;
  void Refresh() override { free_->SetActive(Trail().IsOpen()); }
  void TakeFreeTokens(engine::Callback<void()> then = nullptr);
  engine::Ref<PersistTrack> track_;

 private:
  void OnPack() { OpenTrailPack("click"); }
  engine::Guard music_;
  Bound<engine::Node> trackPlace_{this, "Root/MiddleGroup"};
  Bound<engine::Node> free_{this, "Root/PersistSliderGroup"};
  Bound<Countdown> claim_{this, "Root/Countdown"};
  Bound<engine::Label> tokens_{this, "Root/CollectionsGroup/Text"};
  Bound<engine::Node> tokenIcon_{this, "Root/CollectionsGroup/Icon"};
  Bound<engine::Button> pack_{this, "Root/GiftEntranceButton", &PersistWindow::OnPack};
};
