#pragma once
#include "config/hub/group_model.h"
#include "config/hub/modules.h"
#include "engine/object/object.h"

class BaseEvent;

// Whether the player has the screw puzzle, and with it the mix lobby.
namespace ScrewOpenConfig {
class Model : public engine::Object,
              public GroupModel<Model, ScrewOpenConfigManager, ScrewOpen::Mapping, &ScrewOpen::Mapping::ScrewGroup,
                                ScrewOpen::Group, &ScrewOpen::Group::ScrewGroup> {
 public:
  void Init();
  // Decided once, after the login. Players who came before a set time follow their group, all others have it.
  bool IsOpenScrew();

 private:
  void OnLoginSuccess(const BaseEvent&) { loggedIn_ = true; }
  bool loggedIn_ = false;
  std::optional<bool> isOpen_;
};
}  // namespace ScrewOpenConfig
