#include "lobby/guide/guide_target.h"

#include "core/text/enum_name.h"
#include "engine/ui/button.h"
#include "lobby/guide/guide_sub_system.h"

using namespace engine;

GAME_COMPONENT(GuideTarget);

bool ParseSetting(std::string_view text, GuideTargetType& value) { return ParseEnum(text, value); }

void GuideTarget::OnStarted() {
  if (auto guides = GuideSubSystem::Instance()) guides->RegisterTarget(Target, node(), *Param);
  if (auto button = node()->Get<Button>()) button->Clicked.Add({this, &GuideTarget::OnTap});
}
void GuideTarget::OnTap() {
  if (auto guides = GuideSubSystem::Instance()) guides->FinishCurrent(Target);
}
