#include "modes/match/screens/losing_popup.h"

#include "engine/ui/label.h"
#include "modes/match/screens/difficulty_look.h"
#include "modes/match/screens/level_cells.h"
#include "ui/audio/audio_sys_manager.h"

using namespace engine;

void LosingPopup::OnViewOpen(ViewParam param) {
  UIPopup::OnViewOpen(param);
  DressForLevel(SceneObject());
  match_ = Match::Current();
  if (!match_ || match_->Kind().main)
    panels_ = FindLevelPanels(Reason() == LevelStop::Left ? LevelMoment::AtStake : LevelMoment::Lost);
}
void LosingPopup::ShowLosses() {
  pageTaps_.Restart();
  if (auto offer = SceneObject()->Find("Root/Offer")) offer->SetActive(false);
  auto losses = SceneObject()->Find("Root/Losses");
  losses->SetActive(true);
  // The text differs in the festival, because a win doesn't bring back the tickets that its levels cost.
  if (match_ && match_->Data()->playType == TMatchPlayType::ActivityHappyFood)
    losses->Find<Label>("LoseText")->SetKey("&key.UI_foodfes_lose");
  ShowLevelCells(losses->Find("Cells"), CellsOfLevel(false));
}
bool LosingPopup::ShowNextStake() {
  if (pageTaps_.Blocks()) return true;
  while (next_ < panels_.size()) {
    const LevelPanel& panel = *panels_[next_++];
    auto place = SceneObject()->Find("Root/Stake");
    auto param = std::make_shared<LevelPanelParam>();
    param->moment = LevelMoment::AtStake;
    param->reason = Reason();
    auto made = MakeChild(panel.view.address, place, panel.view.mixGame);
    if (!made) continue;
    if (shown_) {
      shown_->SceneObject()->SetActive(false);  // hide it now, because it is destroyed a frame later
      RemoveChildView(shown_);
    }
    shown_ = AddChild(panel.view, made, param);
    if (auto offer = SceneObject()->Find("Root/Offer")) offer->SetActive(false);
    SceneObject()->Find("Root/Losses")->SetActive(false);
    place->SetActive(true);
    pageTaps_.Restart();
    AudioSysManager::Instance()->PlaySound("Yx_Botton_tip");
    return true;
  }
  return false;
}
