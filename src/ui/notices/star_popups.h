#pragma once
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "ui/popup.h"

struct LackStarsViewParam : UIViewParam {
  engine::Callback<void()> OkAction;
};
// Says that the player has too few stars to build something.
class LackStarsView : public UIPopup {
 public:
  static constexpr Address<LackStarsView> kAddress{"UILobbyMain/UILackStars"};
  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &LackStarsView::CloseOnClick}; }

 private:
  void OKOnClick();
  void CloseOnClick() { DoViewClose(); }
  std::shared_ptr<LackStarsViewParam> drivedParam_;
  Bound<engine::Button> closeButton_{this, "CloseButton", &LackStarsView::CloseOnClick};
  Bound<engine::Button> okButton_{this, "OKButton", &LackStarsView::OKOnClick};
};

// Explains how to get stars, and suggests what to do next.
class StarHelp : public UIPopup {
 public:
  static constexpr Address<StarHelp> kAddress{"UILobbyMain/UIStarsHelp"};
  // What the player can do next. Set by the home world, except for Play, which the lobby sets.
  enum class Suggestion : uint8_t { Nothing, Looks, TooDear, CanBuild };  // Looks: only those are left to buy
  static inline Suggestion (*Suggest)() = nullptr;
  static inline int32_t (*Affordable)() = nullptr;  // the building that the player's stars pay for now; 0: none
  static inline void (*Build)() = nullptr;          // takes the player to that building
  static inline void (*Play)() = nullptr;

  void OnViewOpen(ViewParam param) override;

 protected:
  engine::Callback<void()> EmptyCloseAction() override { return {this, &StarHelp::OnClose}; }

 private:
  void OnOkButtonClicked();
  void OnClose() { DoViewClose(); }
  Suggestion suggestion_ = Suggestion::Nothing;
  Bound<engine::Button> closeButton_{this, "CloseButton", &StarHelp::OnClose};
  Bound<engine::Button> okButton_{this, "OKButton", &StarHelp::OnOkButtonClicked};
  Bound<engine::Label> okButtonText_{this, "Root/OKButton/Text"};
  Bound<engine::Label> moreDescText_{this, "Root/MiddleGroup/DescText"};
};
