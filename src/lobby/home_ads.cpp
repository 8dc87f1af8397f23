// Sometimes shows an interstitial ad when the player returns home. AdLogicManager decides when, by the rules of each
// placement. The lobby continues below the ad.
#include "core/join_lobby.h"
#include "progress/home_param.h"
#include "sdk/ads/ad_logic_manager.h"
#include "storage/screw.h"
#include "ui/view_helpers.h"

namespace {

eAdInterstitial PlaceOf(const FsmParamDecoration& from) {
  using enum FsmStateType;
  using enum eAdInterstitial;
  switch (from.FromStateType) {
    case TripleMatch:
      return from.PlayType == TMatchPlayType::Normal ? LevelFinish : Free;
    case ScrewGame:
      return Screw_LevelFinish;
    case FLG:
    case OneLine:
    case FindFriend:
    case Pipe:
    case LineDianDian:
    case MakeUp:
    case MiniCooking:
      if (from.brief) return Free;
      return CommonUtils::IsMixGamePlayer() && ScrewLobbyPage() == MixGamePlayType::ScrewGame
                 ? Screw_MiniGameToDecoration
                 : MiniGameToDecoration;
    default:
      return Free;
  }
}
const bool shows = JoinLobby({.name = "Interstitial", .onReturnHome = [](const FsmParamDecoration& from) {
                                if (auto place = PlaceOf(from); place != eAdInterstitial::Free)
                                  AdLogicManager::Instance().TryShowInterstitial(place);
                                return false;
                              }});

}  // namespace
