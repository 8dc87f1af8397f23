#pragma once
#include <string>
#include "core/enums/guide.h"
#include "engine/scene/component.h"
#include "engine/scene/setting.h"

bool ParseSetting(std::string_view text, GuideTargetType& value);  // by its name: "LobbyLevelButton"

// Tutorials may point at this node while it lives, and a tap on its button does what they ask:
//   <Button add="GuideTarget" Target="LobbyLevelButton"/>
class GuideTarget : public engine::Component {
 public:
  engine::Setting<GuideTargetType> Target;
  engine::Setting<std::string> Param;
  void OnStarted() override;

 private:
  void OnTap();
};
