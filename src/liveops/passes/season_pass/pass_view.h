#pragma once
#include "engine/ui/graphic.h"
#include "liveops/framework/event_popup.h"
#include "liveops/passes/season_pass/season_pass.h"

// A kind of screens that knows its season: twelve of them share one class, which names its role and its template.
//   UIViewSystem::Instance()->Open(PassView<GoldenPassMainPopup>(copy));
struct PassKind : ViewKind {
  const PassCopy* copy = nullptr;
  std::string itsName, itsAddress;
  PassKind(const ViewKind& kind, const PassCopy& season, const char* role, std::string_view file)
      : ViewKind(kind), copy(&season), itsName(season.Named("GoldenPass", role)) {
    if (!file.empty()) itsAddress = season.Named("Activities/GoldenPass", "/").append(file);
    name = itsName;
    address = itsAddress.c_str();
  }
  PassKind(const PassKind&) = delete;
};
template <class V>
const PassKind& PassView(const PassCopy& copy) {
  static const auto* kinds = [] {
    auto* all = new std::vector<std::unique_ptr<PassKind>>;
    for (auto& season : kPassCopies)
      all->push_back(std::make_unique<PassKind>(kViewKind<V>, season, V::kRole, V::kFile));
    return all;
  }();
  return *kinds->at(size_t(copy.number) - 1);
}
template <class V>
bool RegisterPassView() {
  for (auto& copy : kPassCopies) RegisterView(PassView<V>(copy));
  return true;
}

inline const PassCopy& CopyOf(const UIView& view) { return *static_cast<const PassKind&>(view.Kind()).copy; }

// The base of a season's windows.
class PassPopup : public EventPopup {
 protected:
  const PassCopy& Copy() const { return CopyOf(*this); }
  GoldenPassActivityModel& Pass() const { return PassOf(Copy()); }
  LiveEvent& Event() override { return Pass(); }
};
void NameSeason(const UIView& window);  // in its title

bool OpenPassMain(const PassCopy& copy);
// From: where it was offered. 0: the pass itself or the lobby.
bool OpenPassShop(const PassCopy& copy, int32_t from, LobbyTurn turn = {});
bool OpenPassBought(const PassCopy& copy, LobbyTurn turn = {});
void OpenPassLevelShop(const PassCopy& copy, int32_t level);
void OpenPassHelp(const PassCopy& copy);
