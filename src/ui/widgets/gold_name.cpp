#include "ui/widgets/gold_name.h"

#include "core/services/server_time_service.h"
#include "storage/global.h"
#include "storage/storage_manager.h"
#include "ui/effects/shiny_effect.h"

using namespace engine;

namespace CommonUtils {

void TryToAddMyGoldNameEffect(Ref<Label> label, bool checkGold, bool tableViewModel) {
  TryToAddGoldNameEffect(label, GetStorage<StorageGlobal>().avatarData.nameEffEndTime, checkGold, tableViewModel);
}
void TryToAddGoldNameEffect(Ref<Label> label, uint64_t endTime, bool checkGold, bool tableViewModel) {
  if (!label || (endTime == 0 && !tableViewModel)) return;
  Node* plain = label->node();
  Ref<Label> gold = checkGold && plain->Parent() ? plain->Parent()->Find<Label>(plain->Name() + "_gold") : nullptr;
  if (gold) gold->SetText(label->Text());
  bool runs = ServerTime::Get().NowMs() < endTime;
  // Names with an outline have white letters, on which light can't be seen. So the letters themselves become golden.
  if (!gold && FindTextStyle(*label->font).outline > 0)
    label->SetTextColor(runs ? Color::Hex(0xFFE873) : Color(0, 0, 0, 0));
  Node* shining = gold ? gold->node() : plain;
  if (runs)
    AddShinyEffect(shining);
  else if (auto shine = plain->Get<ShinyEffect>())
    shine->SetEnabled(false);
  if (gold) gold->node()->SetActive(runs);
  plain->SetActive(!runs || !gold);
}
void AddShinyEffect(Ref<Node> object) {
  auto shine = object->GetOrAdd<ShinyEffect>();
  if (auto label = object->Get<Label>()) {
    const TextStyle style = FindTextStyle(*label->font);
    const bool outlined = style.outline > 0;
    shine->brightness = 1;  // more than usual, because letters are thin
    shine->dark = outlined ? 0 : 1;
    // The light is added to the colour of the letters. Those without an outline become golden in it, whatever their
    // colour, but stay dark enough to be read on a yellow row.
    const Color letters = (*label->text_color).a > 0 ? *label->text_color : style.color;
    shine->color = outlined ? Color() : Color::Hex(0xC87000) - letters;
  }
  shine->SetEnabled(true);
}

}  // namespace CommonUtils
