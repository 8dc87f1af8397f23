#pragma once
#include "core/services/season_pass_service.h"
#include "core/sub_system.h"
#include "liveops/passes/season_pass/season_pass.h"

struct IAPSuccessEvent;

// Represents all seasons: the rest of the game asks this class, no matter which season runs, and it tells the seasons
// about levels and payments.
class GoldenPassCommonController : public GlobalSystem<GoldenPassCommonController>,
                                   public IInitable,
                                   public SeasonPassService {
 public:
  void Init() override;
  // Returns the open season that was listed last, or else the closed one that was listed last. Null if no season has
  // been listed yet.
  GoldenPassActivityModel* Serving() const;

  bool IsActivityOpened() const override;
  bool IsBuy() const override;
  bool IsShopShow() const override;
  int32_t GetBuyShopId() const override;
  int32_t GetEnergyMax() const override;
  bool ReviveCanShow() const override;
  void SetLastReviveShowTime(std::string serverMs) override;
  bool CanAddPoint() const override;
  TMatchRewardItemData GetAddRewardData() const override;
  void SetEnterDifficult(int32_t difficulty) override;
  bool IsHaveStageActivityReward(int32_t theme) const override;
  int32_t GetDecoRewardThemeId() const override;
  std::string GetShopShowPrefabPath() const override;
  std::string GetRevivePrefabPath() const override;
  std::string GetTeamPassBuyPrefab() const override;
  std::string GetLivesBankBuyPrefab() const override;
  std::string GetTeamPassGiftTerm() const override;
  bool IsRun(const std::string& id) const override;
  std::string GetDecoTitleDesc() const override;
  bool TryToOpenPopup(LobbyTurn turn) override;
  bool ShowBuyPopup(Source from, LobbyTurn turn) override;
  bool ShowMainPopup() override;
  bool TryToShowGuide(LobbyTurn turn) override;

 private:
  void OnTeam();
  void OnSale(const IAPSuccessEvent& sale);
  std::string Term(const char* name, std::string otherwise) const;
  Service<SeasonPassService> service_{this};
};
