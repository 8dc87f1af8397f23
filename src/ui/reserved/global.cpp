/*
 * Chooses nodes by the shape of the screen and sprites by the type of a sign, and moves or
 * translates nodes in place.
 */
#include "ui/reserved/global.h"

#include "config/localization_manager.h"
#include "engine/data/text.h"
#include "engine/scene/camera.h"
#include "engine/ui/label.h"

using namespace engine;

namespace Global {

// 1536 by 2048 is a pad, as 2048 < 2457.6; 1080 by 1920 isn't, as 1920 > 1728.
bool IsPadScreen() { return ScreenSize().y < 1.6f * ScreenSize().x; }
// Either node may be missing. The other is still switched, and the result is null if the missing
// one was the match.
Ref<Node> GetParObjByPlatform(Ref<Node> uiObj, std::string_view objNamePad, std::string_view objName) {
  auto pad = uiObj->Find(objNamePad), phone = uiObj->Find(objName);
  if (pad) pad->SetActive(IsPadScreen());
  if (phone) phone->SetActive(!IsPadScreen());
  return IsPadScreen() ? pad : phone;
}
// Moves from the current position, so every further call adds another offset.
void FitIphoneXTransform(Ref<Node> node) { node->SetPosition(node->Position() - IphoneXoffset); }

std::string GetSignResName(std::string_view typeStr) {
  return typeStr == "prize" ? "ui_public_pic_prize_bg" : typeStr == "new" ? "ui_public_pic_new_bg" : "";
}
// Takes the current text as the key, so call it while the labels still hold their keys.
void SetLocal(Ref<Node> obj) {
  std::vector<Ref<Label>> labels;
  obj->CollectBelow(labels);
  for (auto& label : labels) label->SetText(LocalizationManager::Instance().GetLocalizedString(Trim(label->Text())));
}

}  // namespace Global
