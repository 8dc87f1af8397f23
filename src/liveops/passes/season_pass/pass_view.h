#pragma once
#include "engine/ui/graphic.h"
#include "liveops/framework/copies.h"
#include "liveops/framework/event_popup.h"
#include "liveops/passes/season_pass/season_pass.h"

// Base class of a season's windows.
class PassPopup : public EventPopup {
 protected:
  const PassCopy& Copy() const { return CopyOf<PassCopy>(*this); }
  GoldenPassActivityModel& Pass() const { return PassOf(Copy()); }
  LiveEvent& Event() override { return Pass(); }
};
void NameSeason(const UIView& window);  // writes the season's name into the window's title
// Returns the key of the season's own text UI_<theme>_<name> or, if it has none, the common key.
std::string PassText(const PassCopy& copy, std::string_view name, std::string_view common);

bool OpenPassMain(const PassCopy& copy, LobbyTurn turn = {});
// from: the SeasonPassService::Source that has offered it; 0: the pass itself or the lobby.
bool OpenPassShop(const PassCopy& copy, int32_t from, LobbyTurn turn = {});
bool OpenPassBought(const PassCopy& copy, LobbyTurn turn = {});
void OpenPassLevelShop(const PassCopy& copy, int32_t level);
void OpenPassHelp(const PassCopy& copy);
