#pragma once
#include <optional>
#include "config/hub/group_model.h"
#include "config/hub/modules.h"

// Whether the player has the screw puzzle, and with it the mix lobby.
namespace ScrewOpenConfig {
class Model : public GroupModel<Model, ScrewOpenConfigManager, ScrewOpen::Mapping, &ScrewOpen::Mapping::ScrewGroup,
                                ScrewOpen::Group, &ScrewOpen::Group::ScrewGroup> {
 public:
  void Init() override;
  void Dispose() override;
  // Decided once, after the login. Players who came before a set time follow their group, all others have it.
  bool IsOpenScrew();

 private:
  void OnLoginSuccess() { loginSuccess_ = true; }
  bool loginSuccess_ = false;
  std::optional<bool> isOpen_;
};
}  // namespace ScrewOpenConfig
