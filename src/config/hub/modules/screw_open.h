#pragma once
#include <cstdint>
#include <optional>
#include "config/hub/config_module.h"
#include "config/hub/group_model.h"

namespace ScrewOpen {
// config_screwopen / mapping: only the first row is used.
struct Mapping {
  int32_t Id = 0;
  int32_t UserGroup = 0;
  int32_t ScrewGroup = 0;
};

// config_screwopen / group
struct Group {
  int32_t Id = 0;
  int32_t ScrewGroup = 0;
  bool IsOpen = false;  // for players who had the game before the screw mode
};
}  // namespace ScrewOpen

class ScrewOpenConfigManager : public ConfigModule<ScrewOpenConfigManager, 1, 1, ScrewOpen::Mapping, ScrewOpen::Group> {
};

// Tells whether the player has the screw puzzle, and with it the mix lobby.
namespace ScrewOpenConfig {
class Model : public GroupModel<Model, ScrewOpenConfigManager, ScrewOpen::Mapping, &ScrewOpen::Mapping::ScrewGroup,
                                ScrewOpen::Group, &ScrewOpen::Group::ScrewGroup> {
 public:
  void Init() override;
  void Dispose() override;
  // Decided for the whole run once the player has logged in. For players who installed the game before a certain time
  // their group decides; all others have the screw puzzle.
  bool IsOpenScrew();

 private:
  void OnLoginSuccess() { loginSuccess_ = true; }
  bool loginSuccess_ = false;
  std::optional<bool> isOpen_;
};
}  // namespace ScrewOpenConfig
