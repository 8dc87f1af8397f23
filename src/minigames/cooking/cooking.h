#pragma once
#include "config/hub/modules/mini_cooking.h"
#include "minigames/cooking/kitchen.h"
#include "minigames/hub/mini_game_model.h"

namespace MiniCooking {

extern const MiniGame kGame;

class Model : public TableGameModel<StorageMiniCooking, Config::MiniCookingConfigManager, MiniCookingConfig::Model> {
 public:
  using TableGameModel::TableGameModel;
  int32_t GetPassTimes(int32_t level) const override;
  void SendResultBi(std::string_view result) const override;
  std::string GetTitle(const MiniGameLevel& level) const override;  // the name of the kitchen
  std::string GetListTitle(const MiniGameLevel& level) const override;
  Progress GetProgress(const MiniGameLevel& level) const override;
  Feat GetFeat(const MiniGameLevel& level) const override;

 protected:
  void CountPass(int32_t level) override;
  int32_t EntryNumber(int32_t level) const override { return GetStorage<StorageMiniCooking>().enterTimes.Get(level); }
};

}  // namespace MiniCooking
