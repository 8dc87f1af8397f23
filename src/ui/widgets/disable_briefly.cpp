#include "ui/widgets/disable_briefly.h"

#include "engine/object/task.h"

using namespace engine;

namespace {
Task<> DisableFor(Ref<Button> button, float seconds) {
  button->SetInteractable(false);
  co_await Milliseconds(seconds * 1000);
  if (button) button->SetInteractable(true);
}
}  // namespace

void DisableBriefly(Ref<Button> button, float seconds) { DisableFor(button, seconds).Detach(); }
