#pragma once
#include <string>
#include "core/enums/guide.h"
#include "engine/scene/component.h"
#include "engine/scene/setting.h"

bool ParseSetting(std::string_view text, GuideTargetType& value);  // reads a name such as "LobbyLevelButton"

// Lets lessons point at this node. A tap on its button completes a lesson that points at it:
//   <Button add="GuideTarget" Target="LobbyLevelButton"/>
class GuideTarget : public engine::Component {
 public:
  engine::Setting<GuideTargetType> Target;
  engine::Setting<std::string> Param;
  void OnStarted() override;

 private:
  void OnTap();
};
