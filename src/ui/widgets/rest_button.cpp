#include "ui/widgets/rest_button.h"

#include "engine/object/task.h"

using namespace engine;

namespace {
Task<> Rest(Ref<Button> button, float seconds) {
  button->SetInteractable(false);
  co_await Milliseconds(seconds * 1000);
  if (button) button->SetInteractable(true);
}
}  // namespace

void RestButton(Ref<Button> button, float seconds) { Rest(button, seconds).Forget(); }
