#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include "core/item_data.h"
#include "core/lobby_turn.h"
#include "core/services/service.h"

// The season pass that is currently running, whichever copy it is. If none is running, the values are those of another
// copy or the defaults below.
class SeasonPassService {
 public:
  // The place where the pass was offered.
  enum class Source : int32_t { LobbyPopup = 0, TimeOut = 1, BarFull = 2, Theme = 3, Lives = 4, Shop = 5 };

  virtual ~SeasonPassService() = default;
  virtual bool IsActivityOpened() const { return false; }
  virtual bool IsBuy() const { return false; }
  virtual bool IsShopShow() const { return false; }  // available and not bought yet
  virtual int32_t GetBuyShopId() const { return 0; }
  virtual int32_t GetEnergyMax() const { return 5; }
  virtual bool ReviveCanShow() const { return false; }
  virtual void SetLastReviveShowTime(std::string /*serverMs*/) {}
  virtual bool CanAddPoint() const { return false; }
  virtual TMatchRewardItemData GetAddRewardData() const { return {}; }
  virtual void SetEnterDifficult(int32_t) {}
  virtual bool IsHaveStageActivityReward(int32_t /*theme*/) const { return false; }
  virtual int32_t GetDecoRewardThemeId() const { return 1; }
  // Template addresses of the parts of other screens that sell the pass, and keys of its texts.
  virtual std::string GetShopShowPrefabPath() const { return {}; }
  virtual std::string GetRevivePrefabPath() const { return {}; }
  virtual std::string GetTeamPassBuyPrefab() const { return "Activities/GoldenPass/UIGuildGoldPassShop"; }
  virtual std::string GetLivesBankBuyPrefab() const { return "UILivesBank/UIGuildGoldPassLive"; }
  virtual std::string GetTeamPassGiftTerm() const { return "UI_bp_TeamGift1"; }
  virtual bool IsRun(const std::string& /*id*/) const { return false; }  // true: the live event `id` is this pass
  virtual std::string GetDecoTitleDesc() const { return "UI_bp_desc7"; }
  virtual bool TryToOpenPopup(LobbyTurn) { return false; }
  virtual bool ShowBuyPopup(Source, LobbyTurn /*turn*/ = {}) { return false; }  // false: nothing opened
  virtual bool ShowMainPopup() { return false; }
  virtual bool TryToShowGuide(LobbyTurn) { return false; }
};
using SeasonPass = Service<SeasonPassService>;
