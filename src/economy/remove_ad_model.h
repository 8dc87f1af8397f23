#pragma once
#include "core/sub_system.h"
#include "ui/view.h"

// Who has paid to see no advertisements: of the triple match, of the screws, or of both. It also knows when to offer
// that unasked.
class RemoveAdModel : public GlobalSystem<RemoveAdModel>, public IInitable {
 public:
  void Init() override;

  bool IsRemoveAd();  // of the lobby's page that is shown
  void SetRemoveAd();
  void SetScrewRemoveAd();
  bool CanShow() const;  // the offer's button in the lobby
  bool CanScrewShow() const;
  bool IsUnlock() const;
  bool IsScrewUnlock() const;
  bool IsRemoveAdIgnore() const;  // it never opens by itself
  bool TryToAutoOpen(LobbyTurn turn);
  bool TryToAutoOpenScrew(LobbyTurn turn);
  int32_t GetRemoveAdPackShopId(int32_t idx) const;  // 0: the plain pack, else that with a reward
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
