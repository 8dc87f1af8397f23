#include "ui/widgets/rich_text_link.h"

#include "core/services/away_service.h"
#include "engine/platform/platform.h"
#include "engine/ui/label.h"

using namespace engine;

GAME_COMPONENT(RichTextLink);

void RichTextLink::OnClick(const Touch& touch) {
  auto label = node()->Get<Label>();
  std::string address = label ? label->LinkAt(touch.at) : "";
  if (address.empty()) return;
  if (!Platform::Get().IsOwnLink(address)) Away::Get().SetUrlOpening();
  Platform::Get().OpenAddress(address);
}
