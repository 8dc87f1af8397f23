#pragma once
#include "core/sub_system.h"
#include "ui/view.h"

// Knows whether the player has paid to see no ads, in the triple match, in the screw game or in both. Also decides when
// the lobby offers that by itself.
class RemoveAdModel : public GlobalSystem<RemoveAdModel>, public IInitable {
 public:
  void Init() override;

  bool IsRemoveAd();  // for the game that is played or whose lobby page is shown
  void SetRemoveAd();
  void SetScrewRemoveAd();
  bool CanShow() const;  // whether the lobby shows the offer's button
  bool CanScrewShow() const;
  bool IsUnlock() const;
  bool IsScrewUnlock() const;
  bool IsRemoveAdIgnore() const;  // true: the offer never opens by itself
  bool TryToAutoOpen(LobbyTurn turn);
  bool TryToAutoOpenScrew(LobbyTurn turn);
  int32_t GetRemoveAdPackShopId(int32_t idx) const;  // 0: the plain pack; otherwise the one with a reward
  int32_t GetScrewRemoveAdPackShopId(bool hasReward) const;

 private:
  void Forget() { looked_ = false; }
  void LookAtStore();
  bool looked_ = false;
};

struct UIRemoveAdPopupData : UIViewParam {
  using UIViewParam::UIViewParam;
  int32_t purchaseId = 0;  // shop row
};
using UIScrewRemoveAdPopupData = UIRemoveAdPopupData;
